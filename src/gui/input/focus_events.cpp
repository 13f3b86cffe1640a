/*
 * Turns the focus messages of a window into GotFocus, LostFocus and Change, and carries them out
 * or undoes them once a callback has answered. The messages enter through swin_focus_procedure,
 * while Tab, ⎕NQ and the program move the focus through swin_give_focus and swin_lead_to. An edit
 * by the user marks the field and leaves it in evt_pending_change. The mark is spent by
 * swin_report_change, either when the focus goes or earlier through gui_windows.raise_change.
 */
#include "gui/input/focus_events.h"

#include "gui/classes/class_tables.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/dragging/drag_handles.h"
#include "gui/events/activation.h"
#include "gui/events/lost_control.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/input/dialog_keys.h"
#include "gui/input/input_messages.h"
#include "gui/input/mouse_events.h"
#include "gui/input/object_focus.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "parts/dialogs/guided_keys.h"
#include "parts/mnemonics.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/typed_ahead.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

// Another object's event may come before the focus goes. Then both would report the same.
struct change_report {
    // Cleared when the focus comes and at each edit, set by the first report. A later report of
    // the same text returns at once.
    bool is_made = false;
};

struct text_selection {
    // The first holds for one visit: swin_lead_to reads it and clears it. The second ends when the
    // focus comes again.
    bool is_of_program = false, is_at_work = false; // the user, since the focus has come
};

// False when the focus only moves between an object's own windows.
bool is_another(object_number object, window_id other) { return gui_object_of_window(other) != object; }

// A field has no caption: the Label before it says what it is for. In a Grid both are cells.
void name_after_label(object_number field) {
    if (!gui_is(field, gui_class::edit) && !gui_is(field, gui_class::combo) && !gui_is(field, gui_class::list)) return;
    if (gui_parent_is(field, gui_class::grid)) return;
    const std::vector<object_number> siblings = gui_children(gui_parent_handle(field));
    const auto at = std::ranges::find(siblings, field);
    // The first child is turned away before at[-1] is read, since nothing precedes it.
    if (at == siblings.begin() || at == siblings.end() || !gui_is(at[-1], gui_class::label)) return;
    os_set_spoken_name(gui_object_hwnd(field), swin_without_mnemonic(os_text(gui_object_hwnd(at[-1]))));
}

void swin_control_got_focus(object_number object, window_id from) {
    if (!is_another(object, from)) return;
    name_after_label(object);
    // A new visit may report again. This and the selection are settled before the event, because
    // its callback can run any code.
    gui_native<change_report>(object).is_made = false;
    evt_note_focus(object);
    ctl_select_object(object);
    if (!gui_is(object, gui_class::group))
        evt_signal_event({gui_event::got_focus, object, {}, gui_object_of_window(from)});
}

void swin_control_lost_focus(object_number object, window_id to) {
    // An object that is being destroyed reports neither Change nor LostFocus.
    if (!is_another(object, to) || pock_object_record(object).dying) return;
    const object_number next = gui_object_of_window(to);
    // Change comes before LostFocus, so a callback on LostFocus finds the new text already
    // validated and reported.
    swin_report_change(object, next);
    evt_signal_event({gui_event::lost_focus, object, {}, next});
}

bool focus_method(method_call& call) {
    switch (call.number) {
    case gui_event::got_focus:
    case gui_event::lost_focus:
        // After a real focus message the focus has already moved and nothing is left to do. An
        // event from ⎕NQ has moved nothing yet, so the move is made here.
        if (call.made_by_nq)
            call.number == gui_event::got_focus ? swin_lead_to(call.object) : swin_give_focus(evt_related_object(call));
        return true;
    case gui_event::change: pock_object_record(call.object).settings.changed = false; return true;
    case gui_event::select:
        if (gui_is(call.object, gui_class::form) || gui_is(call.object, gui_class::property_sheet))
            os_set_focus(gui_object_hwnd(call.object));
        return true;
    default: return false;
    }
}

// Undoes what had happened before the callback said no. A refused GotFocus sends the focus back to
// the object it came from, a refused LostFocus brings it back to this one, and a refused Change
// leaves the field marked as changed.
bool refused(method_call& call) {
    switch (call.number) {
    case gui_event::got_focus: swin_give_focus(evt_related_object(call)); return true;
    case gui_event::lost_focus: os_set_focus(gui_object_hwnd(call.object)); return true;
    case gui_event::change: pock_object_record(call.object).settings.changed = true; return true;
    default: return false;
    }
}

void end_pending_change(object_number object) {
    // The change that is pending may belong to another field, which must keep it.
    if (evt_pending_change == object) evt_pending_change = 0;
}

} // namespace

const class_routines focus_routines{
    .base = &mouse_routines, .destroy = end_pending_change, .method = focus_method, .refused = refused};

reply swin_focus_procedure(object_number object, message& m) {
    if (const auto* const gained = m.as<msg::focus_gained>()) {
        if (swin_is_toolbar_button(object)) {
            // Such a button hands the focus straight back, or to its top-level window if the
            // former one takes no input. Returning here keeps GotFocus from being signalled, and
            // the test below does the same for LostFocus.
            os_set_focus(os_takes_input(gained->from) ? gained->from : os_top_level(m.to));
            return 0;
        }
        gui_native<text_selection>(object).is_at_work = false;
        swin_control_got_focus(object, gained->from);
    }
    if (const auto* const lost = m.as<msg::focus_lost>(); lost && !swin_is_toolbar_button(object))
        swin_control_lost_focus(object, lost->to);
    return m.pass();
}

bool swin_can_take_focus(object_number object) {
    return gui_can_take_focus(object) && !gui_is(object, gui_class::group) && !swin_is_toolbar_button(object) &&
           !gui_disabled_ancestor(object, focus_reach::siblings);
}

bool swin_give_focus(object_number object) {
    if (!swin_can_take_focus(object)) return false;
    // A ToolButton has no window to focus, so the window that shows it is told instead.
    if (gui_is(object, gui_class::tool_button))
        os_send(gui_parent_window(object), msg::part_gets_focus{object});
    else
        os_set_focus(gui_object_hwnd(object));
    return true;
}

bool swin_lead_to(object_number object) {
    // Must be read before the focus is given, as afterwards the object has it in either case.
    const bool is_kept_there = gui_current_focus_object() == object && os_act == place_id::none; // by a Timer, say
    if (!swin_give_focus(object)) return false;
    swin_goes_on_where_he_is();
    // A copy, because the next line uses up the program's mark. If the program has selected two
    // letters, the first Tab into the field leaves them selected, and the next one selects the
    // whole text.
    const text_selection now = gui_native<text_selection>(object);
    gui_native<text_selection>(object).is_of_program = false;
    const bool stays_as_it_is = is_kept_there || now.is_of_program || now.is_at_work || os_user_has_gone_on();
    if (!stays_as_it_is) keys_select_text(gui_object_hwnd(object));
    return true;
}

void swin_note_work(object_number field) { gui_native<text_selection>(field).is_at_work = true; }

void swin_keep_selection(object_number field) { gui_native<text_selection>(field).is_of_program = true; }

bool swin_is_toolbar_button(object_number object) {
    if (!gui_is(object, gui_class::button)) return false;
    // SubForms are looked through, so a Button in a SubForm on a ToolBar counts as one of the
    // bar's own.
    const auto is_no_sub_form = [](const gui_record& at) { return at.class_code != gui_class::sub_form; };
    const object_number holder = gui_find_ancestor(gui_parent_handle(object), is_no_sub_form);
    return gui_is(holder, gui_class::tool_bar) || gui_is(holder, gui_class::status_bar);
}

void swin_bring_forward(object_number object) {
    if (os_is_showing(gui_object_hwnd(object))) os_activate(gui_object_hwnd(object));
}

void swin_note_change(object_number field) {
    swin_tell_page_of_change(field); // first: its event would report the change before the field is left
    pock_object_record(field).settings.changed = true;
    // New text makes a report due again, even if one was made since the focus came.
    gui_native<change_report>(field).is_made = false;
    swin_note_work(field);
    // Lets the change be reported before the focus goes, when another event has to come after it.
    gui_windows.raise_change = swin_report_change;
    evt_pending_change = field;
}

void swin_forget_change(object_number field) {
    pock_object_record(field).settings.changed = false;
    end_pending_change(field);
}

void swin_report_change(object_number field, object_number next) {
    end_pending_change(field);
    // Marked before anything is sent, since validation or a callback may move the focus and lead
    // here again.
    if (std::exchange(gui_native<change_report>(field).is_made, true)) return;
    // Bad text keeps its changed mark. The field may also have been destroyed while it was
    // validated, so its record is read only after this test.
    if (os_send(gui_object_hwnd(field), msg::validate{next}) || !gui_is_live(field)) return;
    bool& changed = pock_object_record(field).settings.changed;
    const bool tells = changed && gui_class_events(pock_object_record(field).class_code).has(gui_event::change);
    // The mark stays only when the event is held back. It is cleared without an event where the
    // class has no Change.
    if (!tells || !evt_signal_event({gui_event::change, field, {}, next})) changed = false;
}

} // namespace zalvor
