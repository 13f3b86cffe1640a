/*
 * Turns mouse and key input on a list or tree into the messages of view_msg, and carries out the
 * default where the receiver doesn't refuse. `view_serve` wraps `serve` to compare the selection
 * before and after; `serve` hands presses, releases and keys to their own functions and sends
 * view_msg messages that reach it on to the parent. Any receiver may destroy the view or change
 * its items, which is why the window, and often the item number, is checked again after a message.
 */
#include "parts/views/view_input.h"

#include "platform/windows/input.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

// Kept from press to release: a click on a title is reported at the release with the press that
// began it, and a column's sizing needs the width from before.
struct last_press {
    view_hit hit;
    msg::mouse_down down = {};
    int column_width = 0;
};

list_view_control* list_of(window_id view) { return os_control<list_view_control>(view); }

// Opening and closing.

bool ask_to_expand(window_id view, int item, bool opens) { // false: there is nothing to do
    const tree_control* const tree = os_control<tree_control>(view);
    if (!tree || item == no_item || tree->state(item).expanded == opens) return false;
    // If the next item after its branch is item + 1, nothing lies beneath it. It can then be
    // opened only if marked `may_open`, so that the receiver of `expanding` has a chance to add
    // items.
    if (tree->after(item) == item + 1 && !tree->item(item).may_open) return false;
    if (os_send(view, view_msg::expanding{view, item, opens}) || !os_is_window(view)) return true;
    // The receiver may have removed items. The state too is read only now, so that changes it made
    // are not overwritten.
    if (item >= tree->count()) return true;
    item_state state = view_control_of(view).state(item);
    state.expanded = opens;
    view_control_of(view).set_state(item, state);
    return true;
}

bool folds(window_id view, key code) {
    const tree_control* const tree = os_control<tree_control>(view);
    const bool opens = code == key::right || code == key::pad_plus,
               closes = code == key::left || code == key::pad_minus;
    // If the item is already open or closed as asked, this is false and the key goes on to the
    // control.
    return tree && (opens || closes) && ask_to_expand(view, tree->current(), opens);
}

// Titles.

bool press_title(window_id view, const view_hit& hit, const msg::mouse_down& down) {
    // Only the second press of a double click is dealt with here; `release` reports a single click
    // on a title.
    if (!down.twice || !list_of(view)) return false;
    if (hit.part == view_part::title) {
        os_send(view, view_msg::title_clicked{view, hit.column, down});
        return true;
    }
    if (hit.part != view_part::divider) return false;
    constexpr bool with_title = true;
    if (!os_send(view, view_msg::column_fitting{view, hit.column}) && os_is_window(view))
        list_of(view)->fit_column(hit.column, with_title);
    return true;
}

void end_sizing(window_id view, const last_press& press) { // the width waits for the answer
    const int column = press.hit.column, width = list_of(view)->column_width(column);
    if (width == press.column_width) return;
    // The control has already taken the new width. After a drag from 80 to 120 the column goes
    // back to 80, the receiver is told 120, and only an answer of zero sets 120.
    list_of(view)->set_column_width(column, press.column_width);
    if (!os_send(view, view_msg::column_sized{view, column, width}) && os_is_window(view))
        list_of(view)->set_column_width(column, width);
}

// The mouse.

void press(message& m, const msg::mouse_down& down, view_habits habits) {
    const window_id view = m.to;
    const view_hit hit = view_control_of(view).hit(down.at);
    if (press_title(view, hit, down)) return;
    // Stored before the control gets the press, while the column still has its old width.
    os_data<last_press>(view) = {hit, down, list_of(view) ? list_of(view)->column_width(hit.column) : 0};
    const bool is_on_item = hit.part == view_part::label || hit.part == view_part::picture;
    // Without `one_click_opens` the second press of a double click toggles. With it the first
    // does, and the second must not, or it would undo that.
    const bool toggles = hit.part == view_part::button || (is_on_item && down.twice != habits.one_click_opens);
    if (hit.part == view_part::button) { // which selects nothing
        os_send(view, view_msg::item_pressed{view, hit, down});
        os_set_focus(view);
    } else {
        // Before `m.pass()`, which may change the selection that `view_note_press` looks at.
        if (habits.edits_labels) view_note_press(view, hit, down);
        m.pass();
        os_send(view, view_msg::item_pressed{view, hit, down});
    }
    if (down.which != button::left || !os_is_window(view)) return;
    if (is_on_item && down.twice && os_send(view, view_msg::item_activated{view, hit.item})) return;
    // The messages above may have shortened the view, so the item's number is checked again.
    if (toggles && os_is_window(view) && hit.item != no_item && hit.item < view_control_of(view).count())
        ask_to_expand(view, hit.item, !view_control_of(view).state(hit.item).expanded);
}

// The user ticks the item under the mouse, or a selected one with the space bar.
reply pass_and_note_ticks(message& m, std::vector<int> items) {
    const window_id view = m.to;
    std::erase(items, no_item);
    const auto ticks = [&] {
        return std::ranges::count_if(items, [=](int item) { return view_control_of(view).state(item).checked; });
    };
    // The control changes the ticks while it handles the message, so they are counted on both
    // sides of that call.
    const auto before = ticks();
    const reply answer = view_editing_procedure(m);
    if (os_is_window(view) && ticks() != before) os_send(view, view_msg::ticked{view});
    return answer;
}

reply release(message& m, const msg::mouse_up& up) {
    const window_id view = m.to;
    const last_press press = std::exchange(os_data<last_press>(view), {});
    const view_hit hit = view_control_of(view).hit(up.at);
    view_note_release(view, hit);
    os_send(view, view_msg::item_released{view, hit, up});
    if (!os_is_window(view)) return true;
    const reply answer = pass_and_note_ticks(m, {hit.item});
    if (!os_is_window(view) || !list_of(view)) return answer;
    // Comes after the control has had the release, so that `end_sizing` reads the width at which
    // the drag ended.
    if (press.hit.part == view_part::divider) end_sizing(view, press);
    if (press.hit.part == view_part::title && hit.part == view_part::title && hit.column == press.hit.column)
        os_send(view, view_msg::title_clicked{view, hit.column, press.down});
    return answer;
}

reply take_key(message& m, const msg::key_down& press, view_habits habits) {
    const window_id view = m.to;
    if (folds(view, press.code)) return true;
    if (press.code == key::space) return pass_and_note_ticks(m, view_control_of(view).selected());
    // Enter is used up only if one item is selected and the receiver answers with non-zero;
    // otherwise it goes on to the control.
    if (const std::vector<int> selected = view_control_of(view).selected();
        press.code == key::enter && selected.size() == 1 &&
        os_send(view, view_msg::item_activated{view, selected.front()}))
        return true;
    if (press.code == key::f2 && press.shift == shift_state{} && habits.edits_labels) {
        const std::vector<int> selected = view_control_of(view).selected();
        if (selected.size() == 1) view_ask_to_edit(view, selected.front());
        return true;
    }
    return view_editing_procedure(m);
}

template <class... Told> bool is_any_of(message& m) { return (m.is<Told>() || ...); }

// These go on to the parent if none of the view's upper procedures answers: a new message of view_msg has to join them.
bool is_told(message& m) {
    using namespace view_msg;
    return is_any_of<item_pressed, item_released, item_activated, expanding, ticked, selection_moved, title_clicked,
                     column_fitting, column_sized, label_asked, label_edited>(m);
}

reply serve(message& m, view_habits habits) {
    if (const auto* const down = m.as<msg::mouse_down>()) {
        press(m, *down, habits);
        return true;
    }
    if (const auto* const up = m.as<msg::mouse_up>()) return release(m, *up);
    if (const auto* const typed = m.as<msg::key_down>()) return take_key(m, *typed, habits);
    if (is_told(m)) return os_send_message({os_parent(m.to), m.kind, m.body});
    return view_editing_procedure(m);
}

bool may_select(message& m) {
    const auto* const move = m.as<msg::mouse_move>();
    const bool drags = move && move->held != 0; // the selection follows a pressed mouse
    return drags || is_any_of<msg::mouse_down, msg::mouse_up, msg::key_down>(m);
}

struct known_selection { // of the view's owner
    std::vector<int> items;
};

} // namespace

reply view_serve(message& m, view_habits habits) {
    const window_id view = m.to;
    if (!habits.tells_selection || !may_select(m)) return serve(m, habits);
    // Under a pressed mouse the view also scrolls by itself, and selects on: the next move, or the release, tells that.
    std::vector<int>& known = os_data<known_selection>(view).items;
    // Read afresh at a press or key, so that a selection the program has changed in between is not
    // reported as the user's. Moves and releases compare with the stored one and so also catch
    // what was selected between messages.
    if (is_any_of<msg::mouse_down, msg::key_down>(m)) known = view_control_of(view).selected();
    const reply answer = serve(m, habits);
    // `exchange` returns the old selection and stores the new one, so the comparison is between
    // old and new.
    if (os_is_window(view) && std::exchange(known, view_control_of(view).selected()) != known)
        os_send(view, view_msg::selection_moved{view});
    return answer;
}

reply view_procedure(message& m) { return view_serve(m, os_data<view_habits>(m.to)); }

} // namespace zalvor
