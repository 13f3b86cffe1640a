/*
 * Turns the presses, moves and releases in one pane into clicks, selections, pastes and drops on
 * its source. A plain press of the left or right button starts a task, takes the capture and sets
 * the scroll timer; moves and timer ticks then both go through `follow`, which extends the
 * selection or moves the drop mark. The task ends with the release of the same button, a cancel or
 * a drag out of the program. `wanted` is the selection asked for, counted in lines from `oldest`,
 * and must be shifted by `stay_on_lines` before it is used again.
 */
#include "ide/panes/pane_mouse.h"

#include "gui/objects/object_windows.h"
#include "gui/properties/session_actions.h"
#include "gui/toolbars/shown_tools.h"
#include "ide/panes/link_marks.h"
#include "ide/panes/pane_fonts.h"
#include "ide/panes/text_painter.h"
#include "platform/process.h"
#include "platform/windows/desktop/clipboard.h"
#include "platform/windows/input.h"
#include "platform/windows/pump.h"
#include "platform/windows/screen.h"

namespace zalvor {

namespace {

constexpr int near_by = 5;                            // pixels
constexpr std::int64_t triple_click_time = 5'000'000; // of 100 ns

// Both axes must be near: 4 pixels off in each still counts, 5 in either doesn't.
bool is_near(point a, point b) { return std::abs(a.x - b.x) < near_by && std::abs(a.y - b.y) < near_by; }

bool selection_contains(const text_selection& selection, text_place at) {
    // With `most` as the length, a place behind the text of a line that is selected to its end
    // counts as inside. The end column doesn't: columns 3 to 7 hold 3, 4, 5 and 6.
    const text_range columns = swin_selected_columns(selection, at.line, text_lines::most);
    return columns.from <= at.column && at.column < columns.to;
}

// A button or tool that is bound to the session's command for it.
bool copies_what_is_dropped(window_id under, point on_screen) {
    object_number object = gui_object_of_window(under);
    if (gui_is(object, gui_class::tool_control)) {
        // One window holds many tools, so the one under the pointer decides.
        const std::optional<tool> one = ctl_tool_at(object, os_from_screen(under, on_screen));
        object = one ? one->object : 0;
    }
    const session_action* const action = object ? gui_object_action(object) : nullptr;
    return action && action->name == u"[Copy]";
}

} // namespace

text_place pane_mouse::place_at(point at) const {
    const extent cell = swin_fonts().cell;
    // Half a cell more rounds to the nearest gap: in cells of 8 pixels, x = 3 gives column 0 and x
    // = 4 column 1. An underline stands below a character, not in a gap, so there the cell that
    // was hit counts.
    const int half = source.shape() == caret_shape::underline ? 0 : cell.width / 2;
    const int column = source.left_column() + (at.x - source.margin() + half) / cell.width;
    const int line = source.line_seen_at(std::max(0, at.y) / cell.height);
    return {std::clamp(line, 0, std::max(0, source.lines() - 1)), std::max(0, column)};
}

// The third in a row comes as a single one.
int pane_mouse::count_clicks(const msg::mouse_down& press) {
    const bool nearby = is_near(press.at, pressed_at);
    const std::int64_t now = os_steady_time();
    if (press.twice && nearby) {
        last_double_click = now;
        return 2;
    }
    // Within half a second of the double click this is the third. The exchange forgets that double
    // click, so a fourth press starts again at one.
    return nearby && now - std::exchange(last_double_click, 0) < triple_click_time ? 3 : 1;
}

void pane_mouse::press(const msg::mouse_down& press) {
    // Another press during a drag only ends the drag.
    if (is_busy()) return cancel();
    os_set_focus(pane);
    if (press.at.x < source.margin())
        return source.press_margin(press, std::max(0, press.at.y) / swin_fonts().cell.height);
    const bool is_on_link = !(swin_marked_link(pane, place_at(press.at).line) == text_range{});
    if (is_on_link && press.which == button::left && press.shift.control && swin_open_link()) return;
    const int clicks = press.which == button::left ? count_clicks(press) : 1;
    // Double and triple clicks keep the place of the first press, from which nearness is measured.
    if (clicks == 1) pressed_at = press.at;
    const text_place at = place_at(press.at);
    if (press.which == button::middle) return source.paste_at(at, os_selected_text());
    if (clicks == 2) return source.click(at, 2);
    if (clicks == 3) return sess_sel_select_line(at.line);
    sess_sel_begin_mouse(press);
}

void pane_mouse::sess_sel_begin_mouse(const msg::mouse_down& press) {
    const text_place at = place_at(press.at);
    const bool by_right = press.which == button::right;
    const bool inside = selection_contains(source.selection(), at);
    held = press.which;
    last = press.at;
    // A right press anywhere keeps an existing selection, so that the menu asked for at its
    // release can work on it.
    doing = inside || (by_right && !source.selection().empty()) ? task::drag_selection : task::select;
    if (doing == task::select) {
        oldest = source.oldest_number();
        // With Shift the selection runs from the cursor to the pointer, so the click that would
        // move the cursor is left out below. The right button or Alt selects columns.
        wanted = {press.shift.shift ? source.cursor() : at, at, by_right || press.shift.alt};
        if (!press.shift.shift) source.click(at, 1);
        source.select(wanted);
    }
    constexpr double scroll_period = 0.025;
    os_set_capture(pane);
    os_set_timer(pane, scroll_timer, scroll_period);
}

void pane_mouse::stay_on_lines() {
    const std::int64_t now = source.oldest_number();
    const int gone = int(now - std::exchange(oldest, now));
    for (int* const line : {&wanted.anchor.line, &wanted.end.line}) *line = std::max(0, *line - gone);
}

void pane_mouse::sess_sel_extend_to(point at) {
    // Before the new end is set, which already counts by the present lines.
    stay_on_lines();
    wanted.end = place_at(at);
    if (!(wanted == source.selection())) source.select(wanted);
}

void pane_mouse::sess_sel_select_line(int line) {
    const bool is_last = line + 1 >= source.lines();
    // Up to the start of the next line, so that the line end is included; the last line has no
    // next one.
    wanted = {{line, 0}, is_last ? text_place{line, text_lines::most} : text_place{line + 1, 0}};
    source.select(wanted);
    tell_selection();
}

void pane_mouse::follow(point at) {
    last = at;
    if (doing == task::select) sess_sel_extend_to(at);
    if (doing == task::drag_selection && held == button::left && !is_near(at, pressed_at)) {
        if (os_window_at(os_to_screen(pane, at)) == window_id::none) return drag_out();
        os_set_overriding_cursor({cursor_shape::arrow});
        set_drop_mark(place_at(at));
    }
}

void pane_mouse::drag_out() { // to another program, or back into a text as if it came from one
    // The task ends first, as text that comes back arrives as `msg::text_dropped` and is pasted
    // like any other.
    sess_sel_end_capture();
    os_update(pane); // nothing is painted meanwhile
    os_drag_text(source.selected_text());
}

void pane_mouse::scroll_on() {
    const rect inside = os_client_rect(pane);
    const auto step = [&](direction along, bool back, bool on) {
        if (!back && !on) return;
        const int first = source.reach(along).first;
        source.scroll(along, back ? scroll_action::step_back : scroll_action::step_on, first + (back ? -1 : 1));
    };
    if (!is_busy() || inside.contains(last)) return;
    step(direction::vertical, last.y < inside.top, last.y >= inside.bottom);
    step(direction::horizontal, last.x < inside.left, last.x >= inside.right);
    // Other text now lies under the resting pointer, so the selection grows without a move of the
    // mouse.
    follow(last);
}

void pane_mouse::release(const msg::mouse_up& release) {
    if (!is_busy() || release.which != held) return;
    const bool moved = !is_near(release.at, pressed_at);
    // Kept, because ending the capture resets `doing`; `held` survives it.
    const task done = doing;
    if (done == task::select && !(release.at == last)) { // else the text may have moved
        sess_sel_extend_to(release.at);
    } else if (done == task::select && !wanted.empty()) { // what was printed may have dropped it
        stay_on_lines();
        source.select(wanted);
    }
    sess_sel_end_capture();
    if (held == button::right && (done == task::drag_selection || source.selection().empty()))
        return source.ask_menu(os_to_screen(pane, release.at));
    if (done == task::drag_selection && moved) return drop(release.at, release.shift.control);
    // A left press on the selection that never became a drag is a plain click after all.
    if (done == task::drag_selection) source.click(place_at(release.at), 1);
    tell_selection();
}

// At once, so that the next click can paste it, unless the source has yet to select it.
void pane_mouse::tell_selection() { pane_selection_changed(pane, source.selection() == wanted); }

// Into another pane the text is copied; in this one it moves, unless Ctrl is held.
void pane_mouse::drop(point at, bool copies) {
    const window_id under = os_window_at(os_to_screen(pane, at));
    if (under == pane) {
        const text_place place = place_at(at);
        // Dropped on itself, the selection stays as it is.
        if (!selection_contains(source.selection(), place)) source.drop_selection(place, copies);
        return;
    }
    if (copies_what_is_dropped(under, os_to_screen(pane, at)))
        return os_set_clipboard({.text = source.selected_text(), .others = {{apl_text_type, "1"}}});
    if (!pane_source_of(under)) return os_beep();
    // The target reads the point in its own coordinates, not in those of this pane.
    msg::text_dropped dropped{source.selected_text(), os_from_screen(under, os_to_screen(pane, at)), {}};
    os_send(under, dropped);
}

void pane_mouse::cancel() {
    if (is_busy()) sess_sel_end_capture();
}

void pane_mouse::sess_sel_end_capture() {
    // Before the capture is given up: the loss of it can call `cancel`, which must then find
    // nothing to do.
    doing = task::nothing;
    set_drop_mark({});
    os_kill_timer(pane, scroll_timer);
    os_set_overriding_cursor({});
    if (os_capture() == pane) os_set_capture(window_id::none);
}

void pane_mouse::set_drop_mark(std::optional<text_place> at) {
    if (at == mark) return;
    // The old place loses the mark and the new one gets it, so both are painted again.
    for (const std::optional<text_place>& changed : {std::exchange(mark, at), at})
        if (changed) os_invalidate(pane, pane_cell_rect(pane, *changed).grown(near_by));
}

} // namespace zalvor
