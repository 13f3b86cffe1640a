/*
 * Runs the frame of a Form or SubForm: its style, its State, its closing, and moves and sizes by
 * the user. Window messages enter through swin_form_wndproc, which hands them to the document
 * menus, the scrolling and the frame drawing, or handles them here. A change that the user asks
 * for is signalled first and carried out only if the event leaves it to us; gui_set_state then
 * does the work without asking. The State in the object's settings and the state of its window may
 * differ while an event waits in the queue, and a later method call or refusal brings them
 * together.
 */
#include "gui/forms/frame_class.h"

#include "gui/bars/edge_bars.h"
#include "gui/classes/codes/frame_codes.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/events/sync_callbacks.h"
#include "gui/forms/document_menus.h"
#include "gui/forms/frame_parts.h"
#include "gui/forms/frame_scrolling.h"
#include "gui/forms/mdi_client_class.h"
#include "gui/making/object_life.h"
#include "gui/menus/menu_display.h"
#include "gui/objects/document_links.h"
#include "gui/objects/object_tree.h"
#include "gui/places/places.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/windows/placement.h"
#include "parts/docking/dock_windows.h"
#include "parts/splits/split_layout.h"
#include "platform/windows/drawing/canvas.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"

namespace zalvor {

namespace {

// A frame that can be docked gets no title bar from the desktop, whatever its own settings say.
// OnTop counts for Forms only.
window_style win_creation_style(const gui_settings& of) {
    return {.edge = border::none,
            .horizontal_bar = of.hscroll == scrolling::with_bar,
            .vertical_bar = of.vscroll == scrolling::with_bar,
            .title_bar = gui_has_title_bar(of) && of.dockable == gui_dockable::never,
            .sizeable = of.sizeable,
            .close_button = of.sys_menu,
            .minimise_button = of.min_button,
            .maximise_button = of.max_button,
            .help_button = of.help_button,
            .tool = of.border == gui_border::tool_frame,
            .on_top = of.class_code == gui_class::form && of.on_top != 0};
}

// Builds the whole style anew from the settings, so whatever the settings don't tell must be
// carried over from the window, or it would be lost: see_through and dialog are such. Files are
// accepted according to the settings, which win_creation_style leaves out.
void restyle(object_number frame) {
    const gui_record& record = pock_object_record(frame);
    const window_id window = record.window;
    window_style style = win_creation_style(record.settings);
    style.see_through = os_style(window).see_through;
    style.dialog |= os_style(window).dialog;
    style.accepts_files = record.settings.accept_files;
    gui_change_frame(frame, [&] {
        os_set_style(window, style);
        os_frame_changed(window);
    });
}

// True for an event that is ignored, and for one that ends the ⎕DQ. The latter is queued, but neither gets its default
// processing later.
bool is_held_back_for_good(object_number frame, gui_event::number event) {
    const event_action action = evt_event_action(frame, event);
    return action == event_action::ignore || action == event_action::end_dq;
}

// Settles where the user may put the frame, while the desktop still waits for the answer in
// `asked`.
void user_places(object_number frame, msg::placing& asked) {
    const window_id window = gui_object_hwnd(frame);
    // The same size means a move, which Moveable can forbid. A drag that changes the size is not
    // stopped by Moveable, even if it shifts the top left corner.
    const bool only_moves = asked.to.size() == os_window_rect(window).size();
    asked.refused = only_moves && !pock_object_record(frame).settings.moveable;
    // Configure is for a normal window only: a maximised or minimised one has a place that follows
    // from its state.
    if (asked.refused || os_state(window) != window_state::normal) return;
    if (evt_event_action(frame, gui_event::configure) == event_action::by_default) return;
    // Looked up before the event is signalled, because a callback may set another action for it.
    const bool held_back = is_held_back_for_good(frame, gui_event::configure);
    rect place = gui_window_to_client_rect(frame, asked.to);
    asked.refused = evt_configure_now(frame, place) == verdict::stop || held_back;
    // Configure speaks of the client area and the desktop of the whole window, so the rectangle is
    // converted on the way in and back on the way out. The way back also takes along what the
    // event made of the place.
    asked.to = gui_client_to_window_rect(frame, place);
}

// Of a size that follows from the State, and is not for a callback to choose.
void report_size(object_number frame) {
    // The frame may have been closed by a callback before we get here, so it is checked first.
    if (!gui_is_live(frame) || evt_event_action(frame, gui_event::configure) == event_action::by_default) return;
    rect place = gui_object_pixel_rect(frame);
    evt_configure_now(frame, place);
}

// The desktop has done it already, so a refusal undoes it.
void desktop_changed_state(object_number frame, const msg::state_changed& change) {
    // There are three outcomes. If the event leaves it to us, the new State is stored. If the
    // event is ignored or ends the ⎕DQ, the window goes back. Otherwise the event is queued: the
    // window stays in its new state while the settings keep the old one, until frame_method stores
    // the new or `refused` restores the old.
    const bool held_back = is_held_back_for_good(frame, gui_event::state_change);
    if (!evt_signal_event({gui_event::state_change, frame, {change.to}}))
        pock_object_record(frame).settings.state = int(change.to);
    else if (held_back)
        os_set_state(gui_object_hwnd(frame), change.from);
}

// Two steps up: the parent of a document is its MDIClient, and the parent of that is the form.
object_number form_around(object_number document) { return gui_parent_handle(gui_parent_handle(document)); }

void focus_active_document(object_number frame) { gui_mdi_activate(gui_mdi_active_child(gui_mdi_client_child(frame))); }

void frame_realised(const creation& made) {
    gui_record& record = pock_object_record(made.object);
    if (record.settings.docked) return; // its site knows its state
    // Giving a new frame its first State is not a change that the program should hear of, so the
    // object is silenced just for this call.
    record.silenced = true;
    gui_set_state(made.object, window_state(record.settings.state));
    record.silenced = false;
}

void finish_frame(object_number frame, const gui_desc& given) {
    // The caption of a document may be part of its form's title, so it is the form's title that is
    // made again.
    if (given.given(prop::caption)) gui_show_form_title(gui_is_mdi_child(frame) ? form_around(frame) : frame);
}

// A new or vanished MDIClient affects the menu bar, and a bar affects the room that is left for
// others.
void frame_child_changed(object_number frame, gui_class of, child_change) {
    if (of == gui_class::mdi_client) swin_set_frame_menu(frame);
    if (gui_is_bar_class(of)) ctl_bars_changed(frame);
}

bool apply_to_frame(const property_change& change) {
    switch (change.code) {
    case prop::state: gui_set_state(change.object, window_state(change.given.state)); return true;
    case prop::dockable:
    case prop::moveable:
    case prop::sizeable:
    case prop::on_top: restyle(change.object); return false;
    case prop::caption:
    case prop::icon_obj: os_invalidate_frame(gui_object_hwnd(change.object)); return false;
    default: return false;
    }
}

bool frame_method(method_call& call) {
    constexpr word state_item = 3;
    if (call.number == gui_event::select) os_set_focus(gui_object_hwnd(call.object));
    if (call.number != gui_event::state_change) return call.number == gui_event::select;
    // A State outside normal to maximised changes nothing, but the call still counts as served.
    const int state = evt_message_int(call, state_item, gui_state::minimised);
    if (state >= gui_state::normal && state <= gui_state::maximised) gui_set_state(call.object, window_state(state));
    return true;
}

// The settings still hold the State from before the user's change, so setting it again takes the
// window back. A docked frame has nothing to take back.
bool refused(method_call& call) {
    if (call.number != gui_event::state_change) return false;
    if (pock_object_record(call.object).settings.docked) return true;
    gui_set_state(call.object, window_state(pock_object_record(call.object).settings.state));
    return true;
}

} // namespace

const class_routines frame_routines{.base = &frame_scrolling_routines,
                                    .realised = frame_realised,
                                    .finish = finish_frame,
                                    .child_changed = frame_child_changed,
                                    .apply = apply_to_frame,
                                    .method = frame_method,
                                    .refused = refused};

// The settings are read for the style before there is a window; the scroll ranges come after it,
// because they are given to the window's own scroll bars.
void win_create_form(object_number frame, object_procedure own) {
    const gui_settings& settings = pock_object_record(frame).settings;
    gui_create_window(frame,
                      {.style = win_creation_style(settings),
                       .top_level = !gui_is(frame, gui_class::sub_form),
                       .follows_shade = gui_is(frame, gui_class::session)},
                      own);
    win_sync_scroll_ranges(frame);
}

reply swin_form_wndproc(object_number frame, message& m) {
    return m.handle([&](msg::close_asked&) { gui_ask_close(frame); },
                    [&](msg::state_changed& change) { desktop_changed_state(frame, change); },
                    [&](msg::focus_gained&) { focus_active_document(frame); },
                    [&](msg::activated& change) { // another document may have become active since the focus left
                        // Only if the focus was last inside the MDIClient does it go to the active
                        // document. If it was on another child of the form, such as a control
                        // beside the MDIClient, it is left alone.
                        if (change.now &&
                            os_contains(gui_object_hwnd(gui_mdi_client_child(frame)), os_last_focus(m.to)))
                            focus_active_document(frame);
                        return m.pass();
                    },
                    [&](msg::bars_moved&) { gui_fit_mdi_client(frame); },
                    [&](dock_msg::state_asked& asked) { asked.done = true, gui_ask_state(frame, asked.to); },
                    [&](msg::menu_bar_comes& it) { gui_merge_document(frame, it.bar); },
                    [&](msg::menu_opening& it) { gui_fill_window_menu(*it.which); },
                    [&](msg::menu_chosen& it) { gui_run_window_command(it.id); },
                    [&](msg::scrolled& asked) { swin_scroll_message(frame, asked); },
                    [&](msg::measure_frame& measure) { measure.widths = gui_frame_widths(frame); },
                    [&](msg::paint_frame& paint) { gui_paint_frame(frame, paint.on, paint.outer, true, zone::frame); },
                    [&](msg::placing& asked) {
                        if (asked.by_user) user_places(frame, asked);
                    },
                    [&](msg::sized&) {
                        // Covers maximising and later changes of a maximised frame's size. The
                        // return to normal is reported by gui_set_state.
                        if (os_state(m.to) == window_state::maximised) report_size(frame);
                    });
}

// Can be called with the state that the window already has: then only the stored State is brought
// up to date, which is what a queued StateChange needs after the desktop has done the rest.
void gui_set_state(object_number frame, window_state to) {
    gui_record& record = pock_object_record(frame);
    const window_id window = record.window;
    record.settings.state = int(to);
    const window_state from = os_state(window);
    // A docked frame has no state of its own. The wish goes to the split bar that holds it, and
    // the stored State remains normal.
    if (record.settings.docked) {
        record.settings.state = gui_state::normal;
        return split_pin_bar(window, to);
    }
    if (from == to) return;
    os_set_state(window, to);
    // A document that becomes maximised, or stops being so, gives its buttons to the form's menu
    // bar or takes them back.
    if (gui_is_mdi_child(frame)) swin_set_frame_menu(form_around(frame));
    if (to == window_state::minimised && gui_is(frame, gui_class::sub_form)) gui_place_icon(frame);
    if (to == window_state::normal && from == window_state::maximised) report_size(frame);
    os_invalidate_frame(window);
}

void gui_ask_state(object_number frame, window_state to) {
    if (!evt_signal_event({gui_event::state_change, frame, {to}})) gui_set_state(frame, to);
}

void gui_ask_close(object_number frame) {
    // Without a callback that takes over, the object is closed at once, so callers must not use
    // the frame afterwards.
    if (!evt_signal_event({gui_event::close, frame})) pock_close_object(frame);
}

} // namespace zalvor
