#include "gui/common/window_class.h"

#include "core/threads/scheduler.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/common/show_effects.h"
#include "gui/events/activation.h"
#include "gui/events/lost_control.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/input/dialog_keys.h"
#include "gui/input/focus_events.h"
#include "gui/input/key_events.h"
#include "gui/input/mouse_events.h"
#include "gui/making/object_life.h"
#include "gui/objects/object_inherit.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "gui/places/places.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/text_values.h"
#include "gui/shapes/shape_surface.h"
#include "gui/windows/initial_rect.h"
#include "gui/windows/object_look.h"
#include "gui/windows/placement.h"
#include "memory/values/pockutil.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/desktop/shade.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/screen.h"

namespace zalvor {

namespace {

struct window_traits {
    object_procedure own = nullptr;
    bool edge_follows = false; // Border and EdgeStyle
};

int window_count = 0;
bool exposing_on_request = false;

// What the events ask of windows.

gui_units units_for(object_number object, measured in) {
    return in == measured::in_object ? gui_inner_units(object) : gui_units_of(object);
}

unit_rect to_units(object_number object, rect pixels, measured in) {
    const gui_place place = gui_pixels_to_user(units_for(object, in), pixels);
    return {place.y, place.x, place.height, place.width};
}

rect to_pixels(object_number object, unit_rect units, measured in) {
    const gui_place place{float(units.x), float(units.y), float(units.width), float(units.height)};
    return gui_normalised(gui_user_to_pixels(units_for(object, in), place));
}

void count_window(int more) {
    gui_windows.to_units = to_units;
    gui_windows.to_pixels = to_pixels;
    gui_windows.activate = swin_bring_forward;
    gui_windows.accelerates = swin_accelerates;
    gui_windows.type_into_box = swin_type_into_box;
    gui_windows.enter_panel = swin_enter_panel;
    gui_windows.next_for_text = swin_next_for_text;
    window_count += more;
    thr_tick_always(window_count > 0); // they stay alive while APL code runs
}

// The procedure.

// A stock control tells its parent what the user does. The parent hands that back to the control's own window, where
// the control's class waits for it: so common_procedure has to list all messages of this sort that a class wants.
template <class... Notification> std::optional<reply> reflect(message& m) {
    window_id from = window_id::none;
    ((from = m.is<Notification>() ? m.as<Notification>()->from : from), ...);
    if (from == m.to || win_window_object(from) == 0) return {};
    return os_send_message({from, m.kind, m.body});
}

void gui_paint_object_window(object_number object, message& m, msg::paint& paint) {
    gfx_make_way(paint.on, m.to);
    gfx_paint_background_picture(object, paint.on);
    m.pass();
    if (!gfx_draws_on_glass(object)) gfx_paint_object(object, paint.on, paint.area);
    if (const rect box = paint.area.bounds(); !box.empty() && !exposing_on_request && gui_is_live(object))
        evt_signal_event({gui_event::expose, object, {box.top, box.left, box.height(), box.width()}});
}

void follow_window(object_number object, message& m) {
    m.pass();
    if (win_window_object(m.to) == 0) return;
    if (!gui_is_being_placed(object)) gui_sync_size(object);
    if (m.is<msg::sized>()) swin_layout_children(object);
}

void lose_window(object_number object) { // to another program, if the object is still whole
    count_window(-1);
    gui_record& record = pock_object_record(object);
    record.window = window_id::none;
    if (!record.dying) pock_close_object(object);
}

reply common_procedure(object_number object, message& m) {
    using namespace msg;
    if (const auto answer = reflect<clicked, text_changed, pasting, selection_changed, item_double_clicked,
                                    dropping_down, closed_up, entered_in_list, colour_picked, scrolled>(m))
        return *answer;
    return m.handle([&](paint& wanted) { gui_paint_object_window(object, m, wanted); },
                    [&](moved&) { follow_window(object, m); }, [&](sized&) { follow_window(object, m); },
                    [&](msg::shade_changed&) { gui_dress_window(object); },
                    [&](gone&) { m.pass(), lose_window(object); });
}

reply procedure_of_class(object_number object, message& m) {
    const object_procedure own = os_data<window_traits>(m.to).own;
    return own ? own(object, m) : m.pass();
}

procedure for_its_object(object_procedure run) {
    return [run](message& m) {
        const object_number object = win_window_object(m.to);
        return object ? run(object, m) : m.pass();
    };
}

// The routines.

border edge_of(const gui_record& record, window_kind kind) {
    using enum window_kind;
    const bool is_field = kind == line_edit || kind == text_edit || kind == rich_edit || kind == list ||
                          kind == tree_view || kind == list_view || kind == drop_list || kind == drop_edit ||
                          kind == edit_with_list;
    const bool is_slider = kind == scroll_bar || kind == track_bar;
    if ((record.class_code == gui_class::button || is_slider) && record.settings.border == gui_border::plain)
        return border::line;
    if (kind != plain && !is_field) return border::usual;
    if (gui_get_edge_style(record.number) == gui_edge_style::recess) return is_field ? border::usual : border::sunken;
    const bool has_lost_its_recess =
        is_field && record.settings.edge_style == gui_edge_style::recess; // in a flat parent
    return has_lost_its_recess || record.settings.border == gui_border::plain ? border::line : border::none;
}

void restyle(object_number object) {
    const gui_record& record = pock_object_record(object);
    window_style style = os_style(record.window);
    style.accepts_files = record.settings.accept_files;
    if (os_data<window_traits>(record.window).edge_follows) style.edge = edge_of(record, os_window_kind(record.window));
    os_set_style(record.window, style);
}

void check_window(const property_change& change) {
    if (change.code == prop::on_top && change.given.on_top > 1) err_signal(err::domain);
}

bool apply_to_window(const property_change& change) {
    const window_id window = gui_object_hwnd(change.object);
    switch (change.code) {
    case prop::caption: os_set_text(window, gui_stored_text(change.object, prop::caption)); break;
    case prop::accept_files:
    case prop::border: restyle(change.object); return true;
    case prop::edge_style: restyle(change.object); return false; // the base redraws the edges, also of what lies within
    case prop::on_top:
        if (change.given.on_top) os_raise_window(window);
        return true;
    default: return false;
    }
    os_invalidate(window);
    return true;
}

void show(object_number object, bool visible) {
    if (visible) return os_show_window(gui_object_hwnd(object), false);
    evt_note_loss(object);
    os_hide_window(gui_object_hwnd(object));
}

void enable(object_number object, bool enabled) {
    if (!enabled && !gui_is_desktop_window(pock_object_record(object))) evt_note_loss(object);
    os_enable_window(gui_object_hwnd(object), enabled);
}
void destroy(object_number object) { os_destroy_window(gui_object_hwnd(object)); }

void dying(object_number object) {
    evt_note_loss(object);
    pock_object_record(object).silenced = true;
    if (gui_coord_parent(object) == root_object) show(object, false); // it isn't seen to lose its controls one by one
}

void window_realised(const creation& made) {
    if (!pock_object_record(made.object).settings.active) enable(made.object, false);
}

void adopted(object_number object) {
    if (gui_coord_parent(object) == root_object) return;
    os_set_parent(gui_object_hwnd(object), gui_parent_window(object));
    gui_sync_size(object);
}

void expose(const method_call& call) {
    const window_id window = gui_object_hwnd(call.object);
    os_invalidate(window, evt_message_rect(call).value_or(os_client_rect(window)));
    struct meanwhile {
        ~meanwhile() { exposing_on_request = false; }
    } guard;
    exposing_on_request = true;
    os_update(window);
}

bool window_method(method_call& call) {
    if (call.number == gui_event::expose && call.made_by_nq) expose(call);
    if (call.number == gui_event::animate) gui_animate_method(call);
    return call.number == gui_event::expose || call.number == gui_event::animate;
}

window_id take_over(object_number object, const window_traits& traits, window_recipe recipe) {
    const window_id window = gui_object_hwnd(object);
    win_belongs_to(window, object);
    os_data<window_traits>(window) = traits;
    recipe.style.see_through = os_style(window).see_through;
    (recipe.top_level ? os_set_owner : os_set_parent)(window, gui_parent_window(object));
    os_set_style(window, recipe.style);
    gui_sync_size(object);
    if (!gui_is_live(object)) gui_creation_failed();
    return window;
}

} // namespace

const class_routines window_routines{.base = &keyboard_routines,
                                     .realised = window_realised,
                                     .check = check_window,
                                     .adopted = adopted,
                                     .show = show,
                                     .enable = enable,
                                     .dying = dying,
                                     .destroy = destroy,
                                     .apply = apply_to_window,
                                     .method = window_method};

window_id gui_create_window(object_number object, window_recipe recipe, object_procedure own) {
    gui_record& record = pock_object_record(object);
    const window_id parent = gui_parent_window(object);
    if (!os_can_make_windows() || (parent == window_id::none && !recipe.top_level)) gui_creation_failed();
    const bool has_frame = gui_is_placed_by_client_area(object);
    const bool edge_follows = recipe.style.edge == border::usual;
    if (edge_follows) recipe.style.edge = edge_of(record, recipe.kind);
    recipe.style.accepts_files = record.settings.accept_files;
    recipe.style.see_through |= !recipe.top_level && record.settings.bcol.mode == colour_spec::no_colour;
    const window_traits traits{own, edge_follows};
    if (record.window != window_id::none) return take_over(object, traits, recipe);
    const window_id window = os_create_window({.kind = recipe.kind,
                                               .parent = parent,
                                               .place = gui_initial_rect(object),
                                               .style = recipe.style,
                                               .text = gui_stored_text(object, prop::caption),
                                               .top_level = recipe.top_level,
                                               .follows_shade = recipe.follows_shade},
                                              nullptr);
    if (window == window_id::none) gui_creation_failed();
    record.window = window;
    count_window(1);
    win_belongs_to(window, object);
    os_data<window_traits>(window) = traits;
    for (const object_procedure layer :
         {procedure_of_class, swin_keyboard_procedure, swin_mouse_procedure, common_procedure})
        os_push_procedure(window, for_its_object(layer));
    gui_dress_window(object);
    if (has_frame) { // only its procedure knows how wide that is
        // This tells of the place that the window has so far, which would replace the one given in the settings.
        const gui_settings given = record.settings;
        os_frame_changed(window);
        record.settings = given;
        gui_move_object(object, gui_initial_rect(object, os_frame_widths(window)));
    }
    gui_sync_size(object);
    swin_layout_children(object);
    return window;
}

} // namespace zalvor
