/*
 * Runs the field in which an item's label is edited, from the click that asks for it to the
 * message that reports the text. A press notes the item, its release starts a timer, and the timer
 * asks the receiver before the field opens; a second press or a key in between calls that off. The
 * state lies in the view's window data, and an `item` other than no_item means that a field is
 * open.
 */
#include "parts/views/label_editing.h"

#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

constexpr int longest_label = 255;
constexpr int click_timer = 2;
constexpr double double_click_time = 0.5;

struct editing {
    window_id field = window_id::none;
    int item = no_item;    // in the field
    int clicked = no_item; // which is to be edited, unless another click follows
};

editing& editing_of(window_id view) { return os_data<editing>(view); }

enum class typed_text : bool { dropped, taken };

void end_editing(window_id view, typed_text typed) {
    if (!os_is_window(view) || editing_of(view).item == no_item) return;
    const editing was = editing_of(view);
    const std::u32string text = typed == typed_text::taken ? os_text(was.field) : view_control_of(view).label(was.item);
    // The text is read before this, because the field is destroyed here. The state is cleared here
    // too: the field then loses the focus and calls `end_editing` again, which finds no item and
    // returns, so the label is reported once.
    view_abandon_editing(view);
    const std::u32string kept = text.substr(0, longest_label);
    if (!os_send(view, view_msg::label_edited{view, was.item, kept}) && os_is_window(view))
        view_control_of(view).set_label(was.item, kept);
}

// On losing the focus the message is passed on first, since ending the editing destroys the field
// that it belongs to.
reply field_procedure(window_id view, message& m) {
    return m.handle(
        [&](msg::key_down& press) {
            if (press.code != key::enter && press.code != key::escape) return m.pass();
            end_editing(view, typed_text(press.code == key::enter));
            return reply(true);
        },
        [&](msg::focus_lost&) { m.pass(), end_editing(view, typed_text::taken); });
}

rect field_rect(window_id view, int item) {
    constexpr int room_to_type = 40, border_width = 2;
    const rect wanted = view_control_of(view).label_rect(item).grown(border_width).grown({.right = room_to_type});
    return wanted & os_client_rect(view);
}

void begin_by_click(window_id view) {
    // The timer would otherwise go on ticking; one tick is enough. If the focus has left the view
    // meanwhile, nothing is edited.
    os_kill_timer(view, click_timer);
    const int item = std::exchange(editing_of(view).clicked, no_item);
    if (item != no_item && os_focus() == view) view_ask_to_edit(view, item);
}

} // namespace

void view_ask_to_edit(window_id view, int item) {
    if (!os_send(view, view_msg::label_asked{view, item})) view_edit_label(view, item);
}

void view_edit_label(window_id view, int item) {
    if (item == no_item) return;
    end_editing(view, typed_text::taken);
    // Ending an earlier edit sends a message, and its receiver may have destroyed the view.
    if (!os_is_window(view)) return;
    // Revealing may scroll, so it comes before `field_rect` takes the label's place.
    view_control_of(view).reveal(item);
    const std::u32string label = view_control_of(view).label(item);
    const window_id field = os_create_window({.kind = window_kind::line_edit,
                                              .parent = view,
                                              .place = field_rect(view, item),
                                              .text = label,
                                              .visible = true},
                                             [view](message& m) { return field_procedure(view, m); });
    edit_control* const control = os_control<edit_control>(field);
    if (!control) return;
    editing_of(view) = {.field = field, .item = item};
    control->set_options({.longest = longest_label});
    control->select({0, int(label.size())});
    os_set_font(field, os_text_style(view).face);
    os_set_focus(field);
}

bool view_is_editing(window_id view) {
    const editing* const state = os_find_data<editing>(view);
    return state && state->item != no_item;
}

void view_abandon_editing(window_id view) {
    if (!os_find_data<editing>(view)) return;
    const window_id field = std::exchange(editing_of(view), {}).field;
    if (field != window_id::none && os_focus() == field) os_set_focus(view);
    os_destroy_window(field);
}

void view_follow_items(window_id view, int first, int end_before, int end_now) {
    if (!view_is_editing(view)) return;
    editing& now = editing_of(view);
    if (now.item >= first && now.item < end_before) return view_abandon_editing(view);
    // If items 2 to 4 give way to a single one (first 2, end_before 5, end_now 3), a field on item
    // 7 goes on with item 5, one on item 3 is abandoned, and one on item 1 keeps its number.
    if (now.item >= end_before) now.item += end_now - end_before;
    os_place_window(now.field, field_rect(view, now.item));
}

void view_note_press(window_id view, const view_hit& hit, const msg::mouse_down& press) {
    os_kill_timer(view, click_timer);
    const bool is_plain = press.which == button::left && !press.twice && press.shift == shift_state{};
    // The item must be the only one selected before the control sees this press; otherwise the
    // click that selects it would also begin to edit it.
    const bool asks = is_plain && hit.part == view_part::label && hit.column == 0 &&
                      view_control_of(view).selected() == std::vector{hit.item};
    editing_of(view).clicked = asks ? hit.item : no_item;
}

void view_note_release(window_id view, const view_hit& hit) {
    if (hit.item != no_item && hit.item == editing_of(view).clicked) os_set_timer(view, click_timer, double_click_time);
}

reply view_editing_procedure(message& m) {
    if (const auto* const tick = m.as<msg::timer>(); tick && tick->id == click_timer) {
        begin_by_click(m.to);
        return true;
    }
    // The timer may still tick after this, but then finds no item to edit.
    if (m.is<msg::key_down>()) editing_of(m.to).clicked = no_item;
    if (m.is<msg::mouse_wheel>() || m.is<msg::sized>()) end_editing(m.to, typed_text::taken); // the label moves away
    if (m.is<msg::destroying>()) editing_of(m.to) = {}; // or the field, losing the focus, would report its text
    return m.pass();
}

} // namespace zalvor
