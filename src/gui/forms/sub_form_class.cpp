/*
 * Gives a SubForm its window procedure and joins it to the MDIClient it may lie in. Messages about
 * activation, the frame and icons are dealt with here, and the others go on to swin_form_wndproc.
 * A press on the frame is remembered in title_press until the button is released, so that painting
 * can show it and the release can be compared with it. Creation, showing, hiding and dying call
 * the gui_mdi functions, which do nothing for a SubForm outside an MDIClient, so few places here
 * need to ask.
 */
#include "gui/forms/sub_form_class.h"

#include "gui/classes/codes/frame_codes.h"
#include "gui/docking/dock_objects.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/forms/document_menus.h"
#include "gui/forms/frame_class.h"
#include "gui/forms/frame_parts.h"
#include "gui/forms/mdi_client_class.h"
#include "gui/forms/mdi_scrolling.h"
#include "gui/input/input_messages.h"
#include "gui/menus/menu_display.h"
#include "gui/objects/document_links.h"
#include "gui/objects/object_tree.h"
#include "gui/places/coords.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/tabs/tab_pages.h"
#include "platform/windows/drawing/canvas.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"

namespace zalvor {

namespace {

// The value zone::frame stands for no button being held down.
struct title_press {
    zone on = zone::frame;
};

// Outside an MDIClient there is no active document to compare with, so the frame is painted as
// active.
bool looks_active(object_number frame) {
    return !gui_is_mdi_child(frame) || gui_mdi_active_child(gui_parent_handle(frame)) == frame;
}

void toggle_state(object_number frame, window_state state) {
    gui_ask_state(frame, os_state(gui_object_hwnd(frame)) == state ? window_state::normal : state);
}

// The icon is taken to be as wide as the caption is high. Without an icon, that part belongs to
// the caption.
bool is_on_icon(object_number frame, const msg::frame_mouse_down& press) {
    const int from_left = os_from_screen(gui_object_hwnd(frame), press.on_screen).x;
    return press.in == zone::caption && from_left < os_metric(metric::caption_height) && gui_frame_icon(frame);
}

void press_frame(object_number frame, message& m, const msg::frame_mouse_down& press) {
    gui_mdi_activate(frame);
    // Activating raises events, and a handler may have destroyed the frame. This test must
    // therefore come before its record is read.
    if (!gui_is_live(frame) || press.which != button::left) return;
    const gui_settings& settings = pock_object_record(frame).settings;
    const window_state state = os_state(m.to);
    if (is_on_icon(frame, press)) return gui_show_window_menu(frame, os_to_screen(m.to, {}));
    os_data<title_press>(m.to).on = press.in;
    os_invalidate_frame(m.to);
    // A single press on the caption is passed on only if the form can be moved and is not
    // maximised; otherwise it ends here. A double press brings a minimised or maximised form back
    // to normal, and maximises a normal one if it has a max_button.
    if (press.in != zone::caption || (!press.twice && settings.moveable && state != window_state::maximised))
        m.pass();
    else if (press.twice && state != window_state::normal)
        gui_ask_state(frame, window_state::normal);
    else if (press.twice && settings.max_button)
        gui_ask_state(frame, window_state::maximised);
}

void release_frame(object_number frame, window_id window, const msg::frame_mouse_up& release) {
    if (release.which == button::right) {
        const point at = os_from_screen(window, release.on_screen);
        // The event gets the row before the column. The window menu follows only on the caption,
        // and only if the event did not return true.
        if (!evt_signal_event({gui_event::frame_context_menu, frame, {at.y, at.x}}) && release.in == zone::caption)
            gui_show_window_menu(frame, release.on_screen);
        return;
    }
    os_invalidate_frame(window);
    // A button acts only if it is released in the zone where it was pressed, so sliding off it
    // cancels the press. The exchange clears the press in either case.
    if (std::exchange(os_data<title_press>(window).on, zone::frame) != release.in) return;
    if (release.in == zone::close_button) gui_ask_close(frame);
    if (release.in == zone::minimise_button) toggle_state(frame, window_state::minimised);
    if (release.in == zone::maximise_button) toggle_state(frame, window_state::maximised);
}

// Stored in the user's units as IconPosn, which makes arrange_icons leave the icon alone when the
// client changes size.
void remember_icon_place(object_number frame, point corner) {
    gui_settings& settings = pock_object_record(frame).settings;
    const gui_place place = gui_pixels_to_user(gui_units_of(frame), rect::at(corner, {}));
    settings.icon_posn_y = place.y;
    settings.icon_posn_x = place.x;
}

reply sub_form_procedure(object_number frame, message& m) {
    // This comes before the returns below, so that the bars also follow a document that is no
    // longer live or whose message a tab page takes.
    if (m.is<msg::moved>() || m.is<msg::sized>() || m.is<msg::shown>()) gui_mdi_update_bars(gui_parent_handle(frame));
    if (ctl_page_message(frame, m)) return true;
    if (!gui_is_live(frame)) return m.pass();
    // This and the next line do not end the handling: the message still goes through the branches
    // below.
    if (m.is<msg::converting>()) gui_mdi_pass_on(frame);
    if (m.is<msg::listed_document_chosen>()) gui_mdi_activate(frame);
    if (const auto* const it = m.as<msg::document_key>()) return gui_mdi_key(frame, it->press);
    // Only a hit that is still plain frame is divided further; the answer goes back in the message
    // itself.
    if (auto* const test = m.as<msg::hit_test>(); test && test->is == zone::frame)
        test->is = gui_frame_zone_at(frame, test->at);
    else if (const auto* const paint = m.as<msg::paint_frame>())
        gui_paint_frame(frame, paint->on, paint->outer, looks_active(frame), os_data<title_press>(m.to).on);
    else if (const auto* const press = m.as<msg::frame_mouse_down>())
        press_frame(frame, m, *press);
    else if (const auto* const release = m.as<msg::frame_mouse_up>())
        release_frame(frame, m.to, *release);
    else if (m.is<msg::mouse_down>())
        gui_mdi_activate(frame);
    else if (m.is<msg::user_placing>() && os_state(m.to) == window_state::minimised)
        remember_icon_place(frame, os_window_rect(m.to).corner());
    else
        return swin_form_wndproc(frame, m);
    return 0;
}

// Hidden documents count as well. The limit holds for each client by itself, and with 100 there
// the next is refused.
void prepare_sub_form(gui_desc& desc) {
    constexpr int most_documents = 100;
    const auto is_document = [](object_number child) { return gui_is(child, gui_class::sub_form); };
    if (gui_is(desc.parent, gui_class::mdi_client) &&
        std::ranges::count_if(gui_children(desc.parent), is_document) >= most_documents)
        gui_creation_failed();
}

// A document that comes back from storage becomes active only if none of those already there
// belongs before it. A new one becomes active at once if it is visible.
void sub_form_realised(const creation& made) {
    if (!made.given && !gui_mdi_take_saved_depth(made.object)) return;
    if (pock_object_record(made.object).settings.visible) gui_mdi_activate(made.object);
}

// Showing a document does not take the active place from another; it becomes active only where
// there is none.
void show(object_number frame, bool visible) {
    if (!visible) return gui_mdi_pass_on(frame);
    if (gui_mdi_active_child(gui_parent_handle(frame)) == 0) gui_mdi_activate(frame);
}

// A new IconPosn moves the icon at once if the form is minimised. The result is false even then,
// so the change is not reported as dealt with.
bool apply_to_sub_form(const property_change& change) {
    const bool is_icon = os_state(gui_object_hwnd(change.object)) == window_state::minimised;
    if (change.code == prop::icon_posn && is_icon) gui_place_icon(change.object);
    return false;
}

bool sub_form_method(method_call& call) {
    if (call.number == gui_event::frame_context_menu && !call.made_by_nq) {
        gui_show_window_menu(call.object, os_pointer());
        return true;
    }
    if (call.number != gui_event::mdi_activate) return false;
    // When change_active raises this event, the document is active already and nothing is left to
    // do. Only a call made by NQ has to bring the change about.
    if (call.made_by_nq) gui_mdi_activate(call.object);
    return true;
}

// Being constexpr, it has its value before any code runs, so the pointer to it in
// sub_form_routines is good from the start.
constexpr class_routines page_routines = tab_page_routines::on(frame_routines);

} // namespace

const class_routines sub_form_routines{
    .base = &page_routines,
    .prepare = prepare_sub_form,
    .create = [](const creation& made) { win_create_form(made.object, sub_form_procedure); },
    .realised = sub_form_realised,
    .store = gui_mdi_save_depth,
    .show = show,
    .dying = gui_mdi_pass_on,
    .apply = apply_to_sub_form,
    .method = sub_form_method};

} // namespace zalvor
