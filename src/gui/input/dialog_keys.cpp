#include "gui/input/dialog_keys.h"

#include "gui/classes/class_tables.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/lost_control.h"
#include "gui/events/signalling.h"
#include "gui/input/focus_events.h"
#include "gui/input/input_messages.h"
#include "gui/input/key_events.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "gui/objects/tab_links.h"
#include "gui/properties/values/text_values.h"
#include "parts/mnemonics.h"
#include "platform/windows/controls/view_controls.h"
#include "platform/windows/input.h"
#include "platform/windows/menu.h"
#include "platform/windows/typed_ahead.h"
#include "platform/windows/window.h"
#include "runtime/text/casemap.h"

#include <algorithm>
#include <optional>
#include <set>
#include <utility>

namespace zalvor {

namespace {

using c = gui_class;

constexpr class_set taking_text{c::edit,        c::combo,    c::rich_edit,        c::spinner,         c::ocx_control,
                                c::button_edit, c::combo_ex, c::date_time_picker, c::hot_key_control, c::net_control};
constexpr class_set taking_letters{taking_text, c::list, c::tree_view, c::list_view, c::grid};
constexpr class_set holding_others{c::form, c::sub_form, c::property_sheet, c::property_page, c::group, c::mdi_client};
constexpr class_set keeping_keys{c::net_control, c::html_renderer}; // those that they want
constexpr class_set taking_arrows{taking_letters, c::track_bar, c::scroll, c::calendar, c::up_down, c::tab_control};
constexpr class_set without_mnemonic{c::form,     c::sub_form,   c::menu,         c::menu_item,      c::msg_box,
                                     c::file_box, c::browse_box, c::status_field, c::property_sheet, c::property_page};

focus_direction way_of(bool backwards) { return backwards ? focus_direction::backward : focus_direction::forward; }

bool is_in_reach(object_number object) {
    const auto hides_or_ends = [](const gui_record& at) {
        return !at.settings.visible || !at.settings.active || gui_is_desktop_window(at);
    };
    const object_number last = gui_find_ancestor(object, hides_or_ends);
    return (!last || (settings_of(last).visible && settings_of(last).active)) &&
           !gui_disabled_ancestor(object, focus_reach::form) &&
           (!gui_is(object, c::tab_btn) || ctl_tab_enabled(object));
}

void invoke(object_number object) {
    const window_id window = gui_object_hwnd(object);
    if (window == window_id::none) return swin_invoke_part(object);
    if (!os_send(window, msg::invoked{}) && !swin_give_focus(object))
        swin_tab_to_next(object, focus_direction::forward);
}

bool swin_press_button(object_number button) {
    if (button && !gui_disabled_ancestor(button, focus_reach::form)) invoke(button);
    return button != 0;
}

// A form without one uses that of the form around it.
object_number nearest_button(object_number inside, object_number (*find)(object_number)) {
    for (object_number form = gui_owning_form(inside); form != root_object && form != 0;) {
        if (const object_number button = find(form)) return button;
        if (gui_is_desktop_window(pock_object_record(form))) break;
        form = gui_owning_form(gui_parent_handle(form));
    }
    return 0;
}

char32_t mnemonic_of(object_number object) {
    return without_mnemonic.has(settings_of(object).class_code) ? 0 : gui_caption_mnemonic(object);
}

bool may_answer(object_number object, char32_t letter) {
    return gui_is(object, c::net_control) || mnemonic_of(object) == case_upper(letter);
}

// What he types behind the letter of a box goes on where he was. But a Tab right behind it leads on from the box, and
// so do Up and Down from a radio button, if the field where he is has no use for them.
struct {
    object_number box = 0, while_in = 0;
} ticked;

bool leads_on_from(object_number box, key pressed, object_number while_in) {
    const bool steps = (pressed == key::up || pressed == key::down) && gui_is(while_in, c::edit) &&
                       settings_of(while_in).style_code != gui_style::multi;
    return pressed == key::tab || (steps && settings_of(box).style_code == gui_style::radio);
}

bool answers(object_number object, char32_t letter) {
    if (gui_is(object, c::net_control)) return os_send(gui_object_hwnd(object), msg::offered_letter{letter});
    invoke(object);
    if (gui_is(object, c::button) && !gui_can_be_default(object)) ticked = {object, gui_current_focus_object()};
    return true;
}

// For a form without a menu bar of its own.
bool tool_menus_take(object_number form, char32_t letter) {
    const window_id frame = gui_object_hwnd(form);
    if (os_menu_bar(frame)) return false;
    return std::ranges::any_of(gui_tree_of(form), [=](object_number below) {
        const window_id window = gui_object_hwnd(below);
        return gui_is(below, c::tool_control) && os_takes_input(window) && os_top_level(window) == frame &&
               os_send(window, msg::menu_letter{letter});
    });
}

// A letter with Alt, or F10, may be meant for the menus of a ToolControl.
bool tool_menu_key(object_number object, const msg::key_down& press) {
    const object_number form = gui_ancestor_of_class(object, c::form);
    if (press.code == key::f10) return press.shift == shift_state{} && tool_menus_take(form, 0);
    return press.shift.alt && !press.text.empty() && tool_menus_take(form, press.text.front());
}

bool document_key(object_number object, const msg::key_down& press) {
    const object_number around = gui_find_ancestor(
        object, [](const gui_record& at) { return gui_is_mdi_child(at.number) || at.class_code == c::form; });
    return gui_is_mdi_child(around) && os_send(gui_object_hwnd(around), msg::document_key{press});
}

void tab_to(object_number next, focus_reach reach) {
    const bool is_radio = gui_is(next, c::button) && settings_of(next).style_code == gui_style::radio;
    if (!swin_give_focus(next)) return;
    if (is_radio && reach == focus_reach::siblings) swin_press_button(next);
    const window_id focus = os_last_focus(os_top_level(gui_object_hwnd(next)));
    if (os_contains(gui_object_hwnd(next), focus)) keys_select_text(focus);
}

void swin_next_form(object_number object, bool backwards) {
    std::vector<object_number> forms = gui_children(root_object);
    if (backwards) std::ranges::reverse(forms);
    std::ranges::rotate(forms, std::ranges::find(forms, gui_top_object(object)));
    for (const object_number form : std::span(forms).subspan(1))
        if (os_takes_input(gui_object_hwnd(form))) return os_activate(gui_object_hwnd(form));
}

void turn_page(object_number object, focus_direction way) {
    for (window_id window = gui_object_hwnd(object); window != window_id::none; window = os_parent(window))
        if (os_send(window, msg::turn_page{way})) return;
    swin_tab_to_next(object, way);
}

bool control_key(object_number object, const msg::key_down& press) {
    const gui_settings& of = settings_of(object);
    const bool has_lines =
        (of.class_code == c::edit || of.class_code == c::rich_edit) && of.style_code == gui_style::multi;
    switch (press.code) {
    case key::tab:
        if (has_lines) return document_key(object, press);
        turn_page(object, way_of(press.shift.shift));
        return true;
    case key::f6:
        if (!document_key(object, press)) swin_next_form(object, press.shift.shift);
        return true;
    default: return document_key(object, press);
    }
}

// A TabControl may have the focus in place of a page that has been turned.
bool stands_for_others(object_number object) {
    return holding_others.has(settings_of(object).class_code) ||
           (gui_is(object, c::tab_control) && evt_lost_control(object));
}

bool is_filled(object_number object) { return gui_is(object, c::grid) || !os_text(gui_object_hwnd(object)).empty(); }

bool has_choice(object_number object) {
    const auto* const list = os_control<list_control>(gui_object_hwnd(object));
    const auto* const view = os_control<view_control>(gui_object_hwnd(object));
    return (list && !list->selected().empty()) || (view && !view->selected().empty());
}

// The next control that takes such keys, in the order of Tab. It is counted from the one that the user was typing in,
// if a callback has switched that off, hidden or erased it (see lost_control.h), else from the form. But text that was
// meant for a lost field never goes into a filled one that lies before it, or that he has just left by Shift+Tab, and
// text behind a button only if he was in no field before it, and the press has changed one.
object_number next_that_takes(object_number form, const class_set& wanted) {
    const object_number lost = evt_lost_control(form);
    const std::vector<object_number> order = gui_tree_of(gui_top_object(form));
    const std::optional<lost_push_button> button = evt_lost_push_button(form);
    const bool may_replace = !button || (button->has_changed_any_field && !button->typed_before);
    const auto may_have_it = [&](object_number object) {
        if (&wanted == &taking_arrows) return true;
        if (settings_of(object).read_only) return false;
        const bool is_behind = evt_has_lost_field(form) && object != evt_lost_by_change_of(form) &&
                               std::ranges::find(order, lost) < std::ranges::find(order, object);
        if (!may_replace) return !is_filled(object) && !has_choice(object);
        return is_behind || !evt_has_lost_field(form) || !is_filled(object);
    };
    std::set<object_number> met;
    object_number at = lost ? lost : form;
    while ((at = swin_next_stop(at, focus_direction::forward)) && met.insert(at).second)
        if (wanted.has(settings_of(at).class_code) && may_have_it(at)) return at;
    return 0;
}

void hand_on_within(object_number form, const msg::key_down& press) {
    const object_number taker = gui_object_of_window(os_last_focus(os_top_level(gui_object_hwnd(form))));
    if (taker && taker != form) swin_hand_key_on(taker, press);
}

// False: there is no such button, or no place for it.
bool type_on_behind_button(object_number holder, const msg::key_down& press) {
    const std::optional<lost_push_button> button = evt_lost_push_button(holder);
    if (!button) return false;
    if (case_upper(button->pressed_by) == case_upper(press.text.front()))
        return true; // it is off: that presses nothing
    object_number next = button->next;
    if (!next && (button->has_changed_any_field || !button->typed_before)) next = swin_next_for_text(holder);
    if (!next && !button->typed_before) return false;
    next ? tab_to(next, focus_reach::form) : void(swin_give_focus(button->typed_before));
    hand_on_within(holder, press);
    return true;
}

// Where letters press buttons only with Alt. A button that was made anew has the focus: its own letter presses it, and
// those of others press them, too, unless he types on in an empty field.
bool takes_letter(object_number object, char32_t letter) {
    if (!gui_is(object, c::button))
        return taking_letters.has(settings_of(object).class_code) || stands_for_others(object);
    const std::optional<lost_push_button> before = evt_lost_push_button(object);
    if (!before || mnemonic_of(object) == case_upper(letter)) return false;
    const object_number field = before->next ? before->next : before->typed_before;
    return field && !is_filled(field);
}

// What is typed while nothing in a form has the focus is meant for the next control that has a use for it. A program
// that takes the form's keys itself wants none of them there.
bool give_to_first_control(object_number form, const msg::key_down& press, const class_set& wanted) {
    if (!stands_for_others(form) || evt_is_bound(form, gui_event::key_press)) return false;
    if (evt_is_typed_blindly(form)) return true;
    if (&wanted == &taking_letters && type_on_behind_button(form, press)) return true;
    const bool is_text = evt_lost_control(form) && &wanted == &taking_letters;
    object_number first = is_text ? swin_next_for_text(form) : 0;
    if (!first) first = next_that_takes(form, wanted);
    if (!first) return false;
    tab_to(first, focus_reach::form);
    hand_on_within(form, press);
    return true;
}

bool arrow_key(object_number object, const msg::key_down& press, bool backwards) {
    const gui_class of = settings_of(object).class_code;
    if (taking_arrows.has(of)) return false;
    if (const object_number lost = evt_lost_control(object); gui_is(lost, c::button)) {
        swin_tab_to_next(lost, way_of(backwards)); // among its siblings it would press a radio button
        return true;
    }
    if (give_to_first_control(object, press, taking_arrows)) return true;
    if (ctl_page_tab_of(object)) {
        if (press.code == key::left || press.code == key::right)
            os_send(gui_object_hwnd(object), msg::turn_page{way_of(backwards)});
        return true;
    }
    swin_tab_to_next(object, way_of(backwards),
                     of == c::form || of == c::sub_form ? focus_reach::form : focus_reach::siblings);
    return true;
}

} // namespace

void swin_goes_on_where_he_is() { ticked = {}; }

// The first that has a use for the key gets it: a control that keeps keys, the PropertySheet around it, the menus of
// ToolControls, captions that mark the letter, and at last the form, where Tab, Enter, Escape and arrows have their
// usual meaning. With Ctrl only pages and documents come behind the PropertySheet.
bool swin_dialog_key(object_number object, const msg::key_down& press) {
    const auto [box, while_in] = std::exchange(ticked, {});
    const bool is_plain = !press.shift.control && !press.shift.alt;
    if (is_plain && while_in == object && gui_is_live(box) && leads_on_from(box, press.code, while_in)) object = box;
    const gui_settings& of = settings_of(object);
    if (of.class_code == c::sm) return false;
    if (keeping_keys.has(of.class_code) && os_send(gui_object_hwnd(object), msg::offered_key{press})) return true;
    if (os_send(gui_object_hwnd(gui_owning_form(object)), msg::sheet_key{object, press})) return true;
    if (press.shift.control) return !press.shift.alt && control_key(object, press);
    if ((of.class_code == c::tool_control && os_send(gui_object_hwnd(object), msg::offered_key{press})) ||
        tool_menu_key(object, press))
        return true;
    if (!press.text.empty() && press.text.front() > U' ') {
        const char32_t letter = press.text.front();
        return ((press.shift.alt || !takes_letter(object, letter)) && swin_mnemonic_key(object, letter)) ||
               (!press.shift.alt && (give_to_first_control(object, press, taking_letters) ||
                                     (of.class_code == c::button && type_on_behind_button(object, press))));
    }
    if (press.shift.alt) return false;
    switch (press.code) {
    case key::tab:
        if (!swin_tab_to_next(evt_lost_control(object), way_of(press.shift.shift)))
            swin_tab_to_next(object, way_of(press.shift.shift));
        return true;
    case key::enter: return !of.wants_return && swin_press_button(swin_default_button(object));
    case key::escape: return swin_press_button(swin_cancel_button(object));
    case key::space: // a second space, for a button that the first has switched off, is no text
        return (of.class_code == c::button && swin_press_button(object)) ||
               (evt_lost_control(object) && !evt_has_lost_field(object)) ||
               give_to_first_control(object, press, taking_letters);
    case key::page_up:
    case key::left:
    case key::up: return arrow_key(object, press, true);
    case key::page_down:
    case key::right:
    case key::down: return arrow_key(object, press, false);
    case key::home:
    case key::end:
        return gui_is(evt_lost_control(object), c::button) || give_to_first_control(object, press, taking_arrows);
    default: return false;
    }
}

char32_t gui_caption_mnemonic(object_number object) { return swin_mnemonic_of(gui_stored_text(object, prop::caption)); }

// The search begins at the object itself, and goes on in the pages and forms around its own. İ is the Turkish capital
// of i: captions that mark it go first, here as in menus.
bool swin_mnemonic_key(object_number object, char32_t letter) {
    if (letter == U'i' && swin_mnemonic_key(object, U'İ')) return true;
    for (object_number within = object; within; within = gui_focus_container(gui_parent_handle(within))) {
        for (const object_number candidate : gui_tree_of(within))
            if (may_answer(candidate, letter) && is_in_reach(candidate) &&
                gui_find_ancestor(candidate, gui_is_desktop_window) ==
                    gui_find_ancestor(object, gui_is_desktop_window) &&
                answers(candidate, letter))
                return true;
        if (gui_is(within, c::form) || gui_is_mdi_child(within)) break;
    }
    return false;
}

object_number swin_next_stop(object_number from, focus_direction way, focus_reach reach) {
    std::set<object_number> met{from};
    for (object_number at = from; (at = gui_move_focus(at, way, reach)) && met.insert(at).second;)
        if (!gui_is(at, c::scroll) && swin_can_take_focus(at)) return at;
    return 0;
}

bool swin_enter_panel(object_number panel) {
    const object_number first = swin_next_stop(panel, focus_direction::forward);
    if (!gui_is_descendant(panel, first)) return false;
    const focus_stays_behind in_its_form;
    tab_to(first, focus_reach::form);
    return true;
}

object_number swin_next_for_text(object_number holder) { return next_that_takes(holder, taking_text); }

bool swin_tab_to_next(object_number from, focus_direction way, focus_reach reach) {
    const object_number next = swin_next_stop(from, way, reach);
    tab_to(next, reach);
    return next != 0;
}

bool gui_can_be_default(object_number object) {
    if (!gui_is(object, c::button)) return false;
    using enum gui_style;
    const gui_style style = settings_of(object).style_code;
    return style == push || style == def_push || style == command_link || style == split;
}

object_number swin_default_button(object_number inside) {
    const bool stands_in = gui_can_be_default(inside) && gui_current_focus_object() == inside;
    return stands_in ? inside : nearest_button(inside, gui_find_default_button);
}

object_number swin_cancel_button(object_number inside) { return nearest_button(inside, gui_find_cancel_button); }

} // namespace zalvor
