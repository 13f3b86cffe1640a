/*
 * Turns the mouse and keyboard messages of a ToolControl into clicks, menus and docking drags.
 * What is going on is kept in the control's shown_tools: a press notes the tool and captures the
 * mouse, and the release clicks it if the mouse is still over it. Losing the capture, for whatever
 * reason, ends the press. Keys act on the current tool instead. Mouse and keys meet in
 * ctl_toolbutton_click, which sets the button's state before it reports the selection.
 */
#include "gui/toolbars/tool_input.h"

#include "gui/input/dialog_keys.h"
#include "gui/input/hints.h"
#include "gui/input/input_messages.h"
#include "gui/input/key_events.h"
#include "gui/menus/menu_display.h"
#include "gui/objects/object_tree.h"
#include "gui/toolbars/shown_tools.h"
#include "gui/toolbars/tool_menus.h"
#include "parts/docking/dock_drag.h"
#include "platform/windows/input.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

void set_hot(object_number control, object_number hot) {
    // Most mouse moves stay within one tool and end here, without a repaint or a new tip. Zero
    // stands for no tool, and takes tip and hint away.
    if (std::exchange(ctl_tools_of(control).hot, hot) == hot) return;
    const window_id window = gui_object_hwnd(control);
    os_invalidate(window);
    gui_offer_tip(window, hot);
    gui_show_hint(hot);
}

void follow_mouse(object_number control, point at) {
    const std::optional<tool> under = ctl_tool_at(control, at);
    const object_number pressed = ctl_tools_of(control).pressed;
    // While one tool is held down no other lights up, and the held one does so just while the
    // mouse is over it.
    set_hot(control, under && (pressed == 0 || pressed == under->object) ? under->object : 0);
}

bool drops_as_a_whole(const tool& one) {
    return gui_is(one.object, gui_class::menu) || (one.kind == tool_kind::drop_down && one.arrow.empty());
}

void press(object_number control, point at) {
    const window_id window = gui_object_hwnd(control);
    const std::optional<tool> under = ctl_tool_at(control, at);
    gui_offer_tip(window, 0);
    // ctl_tool_at passes over separators, controls and inactive buttons, so a press on those parts
    // of the strip drags the bar as its empty ground does.
    if (!under) return void(ctl_dock_begin_drag(window, os_to_screen(window, at), grasped_by::caption));
    // Menus open on the press itself. Nothing is noted as pressed, so the release that follows
    // finds nothing to do.
    if (drops_as_a_whole(*under) || under->arrow.contains(at))
        return ctl_menubar_track_popup(control, under->object, opened_by::mouse);
    shown_tools& strip = ctl_tools_of(control);
    strip.pressed = strip.hot = under->object;
    os_invalidate(window);
    // With the capture the release arrives here even if the mouse has left the window.
    os_set_capture(window);
}

void release(object_number control, point at) {
    // Read before the capture is given up, because that brings capture_lost, and let_go then
    // clears it.
    const object_number pressed = ctl_tools_of(control).pressed;
    const std::optional<tool> under = ctl_tool_at(control, at);
    if (pressed == 0) return;
    os_set_capture(window_id::none);
    if (!under || under->object != pressed) return;
    // Titles that are Menus have opened on the press; one that gets here is an entry without a
    // menu, and is selected.
    if (under->kind == tool_kind::menu_title) return evt_select(pressed);
    ctl_toolbutton_click(pressed);
}

void let_go(object_number control) {
    ctl_tools_of(control).pressed = 0;
    os_invalidate(gui_object_hwnd(control));
}

bool ctl_toolcontrol_key(object_number control, const msg::key_down& press) {
    const std::optional<tool> current = ctl_find_tool(control, ctl_tools_of(control).current);
    // The list is from the last layout and the current tool may have gone since; then no key is
    // taken, nor is one with a modifier held.
    if (!current || press.shift != shift_state{}) return false;
    if (current->kind == tool_kind::menu_title) return ctl_menubar_key(control, press);
    if (press.code == key::down && current->kind == tool_kind::drop_down) {
        ctl_menubar_track_popup(control, current->object, opened_by::keys);
        return true;
    }
    if (press.code != key::enter && press.code != key::space) return false;
    ctl_toolbutton_click(current->object);
    return true;
}

// With ButtonsAcceptFocus each button has its turn in the Tab order; the window with the focus is the ToolControl's.
bool ctl_toolbutton_is_enabled(object_number button) {
    const object_number control = gui_parent_handle(button);
    const std::optional<tool> one = ctl_find_tool(control, button);
    return one && pock_object_record(control).settings.buttons_accept_focus && ctl_tool_is_active(*one);
}

object_number ctl_toolcontrol_hot_object(object_number control) {
    const object_number current = ctl_tools_of(control).current;
    // The current tool can also be a menu title, or a button that has gone or belongs elsewhere;
    // none of these is reported.
    return gui_is(current, gui_class::tool_button) && gui_parent_handle(current) == control ? current : 0;
}

void ctl_toolcontrol_set_hot_object(object_number button) {
    const object_number control = gui_parent_handle(button);
    ctl_tools_of(control).current = button;
    // Needed because a window that already has the focus gets no focus_gained, which would repaint
    // it.
    os_invalidate(gui_object_hwnd(control));
    os_set_focus(gui_object_hwnd(control));
}

} // namespace

reply ctl_toolcontrol_wndproc(object_number control, message& m) {
    if (const auto* const down = m.as<msg::mouse_down>(); down && down->which == button::left) {
        press(control, down->at);
        return true;
    }
    if (const auto* const up = m.as<msg::mouse_up>(); up && up->which == button::left) {
        release(control, up->at);
        return true;
    }
    return m.handle([&](msg::paint& paint) { ctl_toolcontrol_paint(control, paint.on, paint.area); },
                    [&](msg::sized&) { ctl_toolcontrol_autosize(control); },
                    [&](msg::mouse_move& move) { follow_mouse(control, move.at); },
                    [&](msg::mouse_left&) { set_hot(control, 0); }, [&](msg::capture_lost&) { let_go(control); },
                    [&](msg::focus_gained&) { os_invalidate(m.to); }, [&](msg::focus_lost&) { os_invalidate(m.to); },
                    [&](msg::menu_bar_changed&) { ctl_toolcontrol_autosize(control); },
                    [&](msg::offered_key& it) { return reply(ctl_toolcontrol_key(control, it.press)); },
                    [&](msg::menu_letter& it) { return reply(ctl_menubar_keyboard_activate(control, it.letter)); },
                    [&](msg::part_invoked& it) {
                        const bool is_tool = gui_is(it.part, gui_class::tool_button);
                        if (is_tool) ctl_toolbutton_click(it.part);
                        return reply(is_tool);
                    },
                    [&](msg::part_takes_focus& it) { return reply(ctl_toolbutton_is_enabled(it.part)); },
                    [&](msg::part_gets_focus& it) { ctl_toolcontrol_set_hot_object(it.part); },
                    [&](msg::part_with_focus&) { return reply(ctl_toolcontrol_hot_object(control)); });
}

void ctl_toolbutton_click(object_number button) {
    const object_number control = gui_parent_handle(button);
    const std::optional<tool> one = ctl_find_tool(control, button);
    // Asked again here, as the click may come from a key or from part_invoked, without the test in
    // ctl_tool_at.
    if (!one || !ctl_tool_is_active(*one)) return;
    if (drops_as_a_whole(*one)) return ctl_menubar_track_popup(control, button, opened_by::keys);
    // A radio button stays down when clicked again, while a check button flips.
    if (one->kind == tool_kind::radio) ctl_toolbutton_set_state(button, true);
    if (one->kind == tool_kind::check) ctl_toolbutton_set_state(button, !pock_object_record(button).settings.state);
    // Comes last: the handler finds the new state in place, and may delete the button without harm
    // to this function.
    evt_select(button);
}

void ctl_toolbutton_set_state(object_number button, bool down) {
    const object_number control = gui_parent_handle(button);
    const std::vector<tool>& tools = ctl_tools_of(control).tools;
    const auto own = std::ranges::find(tools, button, &tool::object);
    // A run is an unbroken row of radio buttons, ended by any other tool. In radio, radio,
    // separator, radio, radio, setting the last raises the fourth, and leaves the first two alone.
    const auto raise_run = [](auto from, auto end) {
        for (; from != end && from->kind == tool_kind::radio; ++from)
            if (gui_is_live(from->object)) settings_of(from->object).state = 0;
    };
    if (down && own != tools.end() && own->kind == tool_kind::radio) {
        raise_run(own, tools.end());
        // The reversed iterator starts at the tool before own, so the two calls cover the run on
        // both sides.
        raise_run(std::reverse_iterator(own), tools.rend());
    }
    // After the raising, which includes the button itself. Letting a radio button up touches no
    // other, so a run may have none down.
    pock_object_record(button).settings.state = down;
    os_invalidate(gui_object_hwnd(control));
}

} // namespace zalvor
