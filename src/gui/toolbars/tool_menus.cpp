/*
 * Drops menus from the tools of a bar and moves between them by mouse, arrow key or mnemonic. The
 * shared state is the control's shown_tools: `open` is the tool whose menu is down, `current` the
 * title the keyboard is on, and `focus_before` the window that had the focus earlier. Keys come in
 * through ctl_menubar_key and ctl_menubar_keyboard_activate, the messages of an open menu through
 * ctl_menubar_wndproc, and both routes open menus with ctl_menubar_track_popup. `open` is set once
 * a menu is up and cleared by note_closed when no other has taken its place.
 */
#include "gui/toolbars/tool_menus.h"

#include "gui/bars/edge_bars.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/box_waiting.h"
#include "gui/input/dialog_keys.h"
#include "gui/input/key_events.h"
#include "gui/menus/menu_display.h"
#include "gui/menus/menu_entries.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_windows.h"
#include "gui/toolbars/shown_tools.h"
#include "platform/windows/input.h"
#include "platform/windows/window.h"
#include "runtime/text/casemap.h"

namespace zalvor {

namespace {

bool opens_a_menu(const tool& one) { return gui_is(one.object, gui_class::menu) && ctl_tool_is_active(one); }

// It goes round. From none it is the first; 0: there is no other.
object_number ctl_menubar_next_menu_button(object_number control, object_number from, bool forwards) {
    // A copy, since it is reordered below and the bar's own order must stay.
    std::vector<tool> tools = ctl_tools_of(control).tools;
    if (!forwards) std::ranges::reverse(tools);
    // Puts `from` at the front so that the search wraps round. With titles A B C, going back from
    // B: reversed C B A, rotated B A C, so A is next. If `from` is not found, nothing moves and
    // the search starts at the end it goes from.
    std::ranges::rotate(tools, std::ranges::find(tools, from, &tool::object));
    const auto next =
        std::ranges::find_if(tools, [=](const tool& one) { return one.object != from && opens_a_menu(one); });
    return next == tools.end() ? 0 : next->object;
}

object_number ctl_toolbar_find_mnemonic(object_number control, char32_t letter) {
    // A small i may stand for a dotted or a plain capital, so the dotted one is tried first. The
    // inner call gets another letter and so goes no deeper.
    if (const object_number turkish = letter == U'i' ? ctl_toolbar_find_mnemonic(control, U'İ') : 0) return turkish;
    for (const tool& one : ctl_tools_of(control).tools)
        if (one.kind == tool_kind::menu_title && ctl_tool_is_active(one) &&
            gui_caption_mnemonic(one.object) == case_upper(letter))
            return one.object;
    return 0;
}

bool has_keyboard(object_number control) {
    // Both are needed: `current` outlives a loss of the focus, and the focus alone names no title.
    return gui_is(ctl_tools_of(control).current, gui_class::menu) && os_focus() == gui_object_hwnd(control);
}

void make_current(object_number control, object_number title) {
    // 0 leaves the current title as it is, so an arrow key with no other title to go to changes
    // nothing.
    if (title) ctl_tools_of(control).current = title;
    os_invalidate(gui_object_hwnd(control));
}

void give_keyboard_back(object_number control) {
    if (!has_keyboard(control)) return;
    shown_tools& strip = ctl_tools_of(control);
    // Cleared before the focus moves, so that has_keyboard is already false for whatever the move
    // sets off.
    strip.current = 0;
    os_set_focus(os_takes_input(strip.focus_before) ? strip.focus_before : os_top_level(gui_object_hwnd(control)));
}

bool take_keyboard(object_number control) {
    const object_number first = ctl_menubar_next_menu_button(control, 0, true);
    if (first == 0) return false;
    // Must be read before the focus moves to the bar, or the bar would be remembered as its own
    // predecessor.
    ctl_tools_of(control).focus_before = os_focus();
    make_current(control, first);
    os_set_focus(gui_object_hwnd(control));
    return true;
}

void ctl_menubar_switch_to(object_number control, object_number title, opened_by by) {
    const object_number open = ctl_tools_of(control).open;
    // Moves on only from an open menu title. With nothing open, or with the popup of a button
    // down, a neighbour does not open by itself.
    if (title == 0 || title == open || !gui_is(open, gui_class::menu)) return;
    os_close_pop_ups();
    ctl_menubar_track_popup(control, title, by);
}

void follow_mouse(object_number control, msg::mouse_beside_menu& mouse) {
    const std::optional<tool> under = ctl_tool_at(control, os_from_screen(gui_object_hwnd(control), mouse.on_screen));
    if (!under) return;
    // Written back into the message: over the tool whose menu is open, a press is to close that
    // menu and not open it again.
    mouse.only_closes = under->object == ctl_tools_of(control).open;
    if (!mouse.pressed && opens_a_menu(*under)) ctl_menubar_switch_to(control, under->object, opened_by::mouse);
}

void note_closed(object_number control) {
    if (os_pop_up_is_open()) return; // its neighbour is, by now
    ctl_tools_of(control).open = 0;
    os_invalidate(gui_object_hwnd(control));
}

} // namespace

void ctl_menubar_track_popup(object_number control, object_number object, opened_by by) {
    const std::optional<tool> one = ctl_find_tool(control, object);
    if (!one || !gui_user_is_there()) return;
    const bool is_title = one->kind == tool_kind::menu_title;
    const object_number shown = is_title ? object : pock_object_of_value(gui_stored(object, prop::popup));
    if (!gui_is(shown, gui_class::menu)) return;
    // Keeps the keyboard's title in step when the menu opened is another one's.
    if (is_title && has_keyboard(control)) make_current(control, object);
    const window_id window = gui_object_hwnd(control);
    const menu model = menu_model_of(shown);
    model->highlights_first = by == opened_by::keys;
    const point corner = ctl_bar_is_upright(control) ? point{one->place.right, one->place.top}
                                                     : point{one->place.left, one->place.bottom};
    // The window is checked again after the call, and the strip is fetched only then, so no
    // reference is held across it.
    if (!os_pop_up_menu(window, model, os_to_screen(window, corner)) || !os_is_window(window)) return;
    shown_tools& strip = ctl_tools_of(control);
    strip.open = object;
    strip.hot = 0;
    os_invalidate(window);
}

reply ctl_menubar_wndproc(message& m) {
    const object_number control = win_window_object(m.to);
    if (control == 0) return m.pass();
    if (m.is<msg::destroying>() && ctl_tools_of(control).open) os_close_pop_ups();
    // The tests are not exclusive, and after them the message still goes on to swin_menu_event.
    if (m.is<msg::menu_closed>()) note_closed(control);
    if (m.is<msg::menu_chosen>()) give_keyboard_back(control);
    if (auto* const mouse = m.as<msg::mouse_beside_menu>()) follow_mouse(control, *mouse);
    if (const auto* const arrow = m.as<msg::menu_sideways>())
        ctl_menubar_switch_to(control,
                              ctl_menubar_next_menu_button(control, ctl_tools_of(control).open, arrow->forwards),
                              opened_by::keys);
    return swin_menu_event(m);
}

bool ctl_menubar_keyboard_activate(object_number control, char32_t letter) {
    if (letter == 0) {
        // Letter 0 is a toggle: it takes the keyboard if the bar lacks it and otherwise gives it
        // back.
        if (!has_keyboard(control)) return take_keyboard(control);
        give_keyboard_back(control);
        return true;
    }
    const object_number title = ctl_toolbar_find_mnemonic(control, letter);
    // A title that is a plain item has no menu to drop, so it is selected at once. The focus goes
    // back first, so the selection runs with the bar out of the way.
    if (gui_is(title, gui_class::menu_item)) {
        give_keyboard_back(control);
        evt_select(title);
        return true;
    }
    if (title) ctl_menubar_track_popup(control, title, opened_by::keys);
    return title != 0;
}

bool ctl_menubar_key(object_number control, const msg::key_down& press) {
    const object_number current = ctl_tools_of(control).current;
    switch (press.code) {
    case key::enter:
    case key::down: ctl_menubar_track_popup(control, current, opened_by::keys); return true;
    case key::escape: give_keyboard_back(control); return true;
    case key::left:
    case key::right:
        make_current(control, ctl_menubar_next_menu_button(control, current, press.code == key::right));
        return true;
    // The test for empty text must come first, as front() of an empty string is undefined.
    default: return !press.text.empty() && ctl_menubar_keyboard_activate(control, press.text.front());
    }
}

} // namespace zalvor
