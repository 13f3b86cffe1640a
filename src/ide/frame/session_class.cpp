/*
 * Makes the session's window: a form holding a room for text and docked windows, with the bars and
 * the language bar around it. Creation goes from description to form to room to text, and from
 * then on fill_room divides the space again whenever the frame's size, a bar or a child changes.
 * The place on the screen is read from the settings before the form is made, and written back when
 * the frame is destroyed. The first showing adds what creation leaves out: icon, maximised state,
 * the step aside and the wanted rows and columns.
 */
#include "ide/frame/session_class.h"

#include "gui/bars/edge_bars.h"
#include "gui/forms/frame_class.h"
#include "gui/making/object_create.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "gui/places/places.h"
#include "gui/windows/placement.h"
#include "ide/frame/docking_methods.h"
#include "ide/frame/log_pane.h"
#include "ide/frame/session_values.h"
#include "ide/language_bar/bar_window.h"
#include "ide/panes/pane_fonts.h"
#include "ide/panes/text_pane.h"
#include "ide/session/captions.h"
#include "ide/session/quitting.h"
#include "ide/session/session_window.h"
#include "memory/values/pockutil.h"
#include "parts/docking/dock_site.h"
#include "parts/kept_places.h"
#include "parts/resources/img_resources.h"
#include "parts/scaling.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/screen.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/cmdline.h"
#include "runtime/settings/settings.h"
#include "session/log/line_reader.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

constexpr const char *remembered_place = "SessionWindow", *fills_screen = "SessionFillsScreen";

struct session_parts {
    window_id room = window_id::none; // what the bars leave: text and docked windows divide it
    window_id text = window_id::none, language_bar = window_id::none;
};

session_parts& parts_of(object_number session) { return gui_native<session_parts>(session); }

// The order is that of precedence: the form's bars first, then the language bar, and the room gets
// what area holds after that. Messages can ask for this while create is still at work, before
// there is a room; then nothing happens.
void fill_room(object_number session) {
    const session_parts& parts = parts_of(session);
    if (!os_is_window(parts.room)) return;
    rect area = gui_free_bar_area(session);
    sess_langbar_place(parts.language_bar, area);
    os_place_window(parts.room, area);
}

// What a screen has for a frame without its title and its menus, which stand above.
rect room_on(const rect& work_area) {
    constexpr int lines_above = 3;
    return work_area.shrunk(margins{.top = lines_above * swin_fonts().cell.height});
}

// As large as people like to work in, unless they have said otherwise. The language bar then has one row.
rect usual_place() {
    constexpr cell_count least{30, 100};
    const extent cell = swin_fonts().cell;
    const rect desk = room_on(os_screens().front().work_area);
    // The least size gives way to a small desk, never the other way round. Where two thirds and
    // three fifths exceed the least size, a desk of 1920 by 1000 gives 1280 by 600, with its
    // corner at 320, 133: centred across, and a third of the spare height above.
    const extent size{std::min(desk.width(), std::max(least.columns * cell.width, desk.width() * 2 / 3)),
                      std::min(desk.height(), std::max(least.rows * cell.height, desk.height() * 3 / 5))};
    const point corner{(desk.width() - size.width) / 2, (desk.height() - size.height) / 3};
    return rect::at(desk.corner() + corner, size);
}

// Where it was last, as far as that can still be seen: the screen may be another one.
rect first_place() {
    const rect place = win_kept_place(remembered_place).value_or(rect{});
    const rect desk = room_on(os_screen_nearest(place.centre()).work_area);
    // A place that was never kept arrives here as an empty rectangle and gets the usual one. So
    // does a place of which less than half the width is on the desk. Otherwise it is moved inside:
    // on a desk from 0 to 1920, a place 800 wide at 1500 still shows 420, so it is kept, but its
    // left side becomes 1120.
    if ((place & desk).width() * 2 < place.width() || place.empty()) return usual_place();
    const extent size{std::min(place.width(), desk.width()), std::min(place.height(), desk.height())};
    return rect::at({std::max(desk.left, std::min(place.left, desk.right - size.width)),
                     std::max(desk.top, std::min(place.top, desk.bottom - size.height))},
                    size);
}

// One beside others stands a little lower, so that the titles of all are seen.
point step_aside() {
    constexpr int step = 32;
    const int distance = win_dpi_scale_always(step) * sess_others_at_start;
    return {distance, distance};
}

// The step aside is taken off because the first showing adds it; without that, a session beside
// others would move further down at every start. The normal rectangle is kept even if the frame is
// maximised, and that state is stored by itself, so that a later return to normal size has a
// sensible place.
void remember_place(object_number session) {
    const rect is = gui_window_to_client_rect(session, os_normal_rect(gui_object_hwnd(session)));
    win_keep_place(rect::at(is.corner() - step_aside(), is.size()), remembered_place);
    cfg_set_int(fills_screen, os_state(gui_object_hwnd(session)) == window_state::maximised);
}

// The options may want so many rows and columns of text, whatever the window's last size was.
void fit_to_wanted_cells(object_number session) {
    // Zero or less means that the option isn't set; if just one is set, the other count stays as
    // the pane has it now. The frame changes by the difference between wanted and present text
    // size: a frame of 900 around a text of 860 becomes 740 when the text wants 700. The desk is
    // the upper limit.
    const window_id frame = gui_object_hwnd(session), text = parts_of(session).text;
    const int rows = cfg_get_int("session_rows", 0), columns = cfg_get_int("session_cols", 0);
    if (rows <= 0 && columns <= 0) return;
    cell_count cells = pane_fit(text);
    if (rows > 0) cells.rows = rows;
    if (columns > 0) cells.columns = columns;
    const extent wanted = pane_size_for(text, cells), is = os_window_rect(text).size();
    const rect place = os_window_rect(frame), desk = os_screen_nearest(place.centre()).work_area;
    os_place_window(frame,
                    rect::at(place.corner(), {std::min(place.width() + wanted.width - is.width, desk.width()),
                                              std::min(place.height() + wanted.height - is.height, desk.height())}));
    fill_room(session); // only now the language bar knows how high it is
}

reply swin_session_frame_wndproc(object_number session, message& m) {
    // The message isn't passed on, so the frame doesn't close by itself; whether the session ends
    // is left to the question.
    if (m.is<msg::close_asked>()) {
        swin_ask_to_quit();
        return 0;
    }
    if (m.is<msg::focus_gained>()) {
        os_set_focus(parts_of(session).text);
        return 0;
    }
    // The frame must still have its rectangle and state here, so this comes before the form's own
    // handling, to which the message then goes on.
    if (m.is<msg::destroying>()) remember_place(session);
    if (m.is<langbar_msg::size_changed>()) {
        fill_room(session);
        return 0;
    }
    if (m.is<msg::bars_moved>()) fill_room(session);
    return swin_form_wndproc(session, m);
}

// A docked window that goes while it has the focus leaves it to the room.
reply lead_focus_to_text(message& m) {
    if (!m.is<msg::focus_gained>()) return m.pass();
    os_set_focus(swin_session_window());
    return 0;
}

reply follow_bars(message& m) { // above all others, since the bars follow the frame first
    const reply answer = m.pass();
    if (const object_number session = m.is<msg::sized>() ? win_window_object(m.to) : 0) fill_room(session);
    return answer;
}

void create(const creation& made) {
    const object_number session = made.object;
    win_create_form(session, swin_session_frame_wndproc);
    const window_id frame = gui_object_hwnd(session);
    os_push_procedure(frame, follow_bars);
    session_parts& parts = parts_of(session);
    // Each window needs the one before it: the room is a child of the frame, the text a child of
    // the room, and the dock site joins the two. The first division of the space waits until all
    // are there.
    parts.room = os_create_window({.kind = window_kind::plain, .parent = frame, .visible = true}, lead_focus_to_text);
    parts.text = swin_create_session_window(parts.room);
    if (parts.text == window_id::none) gui_creation_failed();
    parts.language_bar = sess_langbar_create(frame);
    ctl_dock_make_site(parts.room, {.client_child = parts.text});
    // What is held here is the room, not the outer frame. Docking works on it, and restoring the
    // layout at the start uses it too; destroy sets it back to none.
    ctl_dock_session_frame = parts.room;
    fill_room(session);
}

void child_changed(object_number session, gui_class, child_change) { fill_room(session); }

void finish(object_number session, const gui_desc&) { fill_room(session); }

void destroy(object_number) { ctl_dock_session_frame = window_id::none; }

} // namespace

const class_routines session_routines{.base = &frame_routines,
                                      .create = create,
                                      .finish = finish,
                                      .child_changed = child_changed,
                                      .destroy = destroy,
                                      .get = swin_session_value,
                                      .method = sess_docking_method};

bool swin_create_session_frame() {
    if (!os_can_make_windows()) return false;
    if (gui_current_form()) return true;
    const rect place = first_place();
    // The form is made on the space that ⎕SE holds at this moment, so what is to be in that space
    // has to be there before this call.
    temp_entry space{pock_share(*sysfn_sysvar_slot(sysvar::se))};
    gui_desc desc(gui_class::session, root_object);
    desc.class_code = gui_class::session;
    desc.coord = gui_coord_mode::pixel;
    desc.posn_x = float(place.left);
    desc.posn_y = float(place.top);
    desc.size_x = float(place.width());
    desc.size_y = float(place.height());
    desc.moveable = desc.sizeable = true;
    // When the program opens with something else, the frame is made all the same but stays hidden,
    // since ⎕SE must be an object in either case.
    desc.visible = rt_switches.opens == first_window::session;
    gui_finish_description(desc);
    gui_wc_make_object(space, desc);
    return true;
}

void swin_first_show_session() {
    constexpr int icon_size = 48;
    os_set_icon(swin_session_frame(), img_load_resource_icon(u"APLICON", icon_size));
    swin_update_session_caption();
    if (cfg_get_int(fills_screen, 0)) os_set_state(swin_session_frame(), window_state::maximised);
    const rect place = os_window_rect(swin_session_frame());
    os_place_window(swin_session_frame(), rect::at(place.corner() + step_aside(), place.size()));
    os_show_window(swin_session_frame());
    fit_to_wanted_cells(gui_current_form());
    fit_to_wanted_cells(gui_current_form()); // in a narrower window the bars have become higher
    os_set_focus(swin_session_window());
}

} // namespace zalvor
