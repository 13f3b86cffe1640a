#include "gui/docking/dock_objects.h"

#include "gui/classes/codes/frame_codes.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/common/window_class.h"
#include "gui/docking/dock_conversion.h"
#include "gui/events/signalling.h"
#include "gui/events/sync_callbacks.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "gui/places/places.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/splitters/splitter_class.h"
#include "gui/windows/placement.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "parts/docking/dock_site.h"
#include "parts/splits/split_layout.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"
#include "runtime/text/text.h"

namespace zalvor {

namespace {

using c = gui_class;

struct docking_object {
    bool listens = false;
    object_number former_parent = 0; // while it is on its way to another
};

bool is_frame(object_number object) { return gui_is(object, c::form) || gui_is(object, c::sub_form); }
bool is_pane(object_number object) {
    return pock_object_record(object).settings.docked && split_holds(gui_object_hwnd(object));
}

// The events.

split_edge edge_in(held item, split_edge otherwise) {
    using enum split_edge;
    constexpr std::pair<split_edge, std::u16string_view> names[] = {
        {top, u"Top"}, {left, u"Left"}, {bottom, u"Bottom"}, {right, u"Right"}, {none, u"None"}, {unknown, u""}};
    for (const auto& [edge, name] : names)
        if (item->is_character() ? rt_wcsicmp(pock_to_u16(item.get()), name) == 0
                                 : item->is_numeric() && pock_item_int(item.get(), 0, 0) == int(edge))
            return edge;
    return otherwise;
}

// A message that comes back may have another edge, or another outline. False: it has taken the edge away.
bool take_answer(const slot& answer, object_number host, ctl_dock_placement& drop) {
    enum position : word { edge_position = 3, outline_position = 6, items };
    enum side : word { y, x, height, width, sides };
    if (!answer || !answer->is_nested() || answer->item_count() < items) return true;
    const window_id site = gui_object_hwnd(host);
    const rect proposed = drop.place;
    if (const held outline = answer->items()[outline_position];
        outline->is_numeric() && outline->item_count() == sides) {
        const auto at = [&](side i) { return float(pock_item_float(outline.get(), i, 0)); };
        drop.place = gui_normalised(gui_user_to_pixels(gui_inner_units(host), {at(x), at(y), at(width), at(height)}))
                         .moved(os_to_screen(site, {}));
    }
    const split_edge edge = edge_in(answer->items()[edge_position], drop.edge);
    if (std::exchange(drop.edge, edge) == edge) return true;
    if (drop.place == proposed && !drop.pane.empty()) drop.place = ctl_dock_usual_place(site, edge, drop.pane).place;
    return split_is_edge(edge);
}

bool win_dock_query(object_number object) { return evt_handle_event_action({gui_event::dock_start, object}); }

// DockMove, DockRequest or DockAccept. False: refused.
bool win_dock_record_drop(object_number host, object_number docked, gui_event::number event, ctl_dock_placement& drop) {
    const auto [object, other] = event == gui_event::dock_request ? std::pair(docked, host) : std::pair(host, docked);
    if (!gui_is_live(host) || !gui_is_live(docked)) return false;
    if (pock_event_action(object, event) != event_action::call) return true;
    const point origin = os_to_screen(gui_object_hwnd(host), {}), at = drop.cursor - origin;
    const gui_place place = gui_pixels_to_user(gui_inner_units(host), drop.place.moved(-origin));
    const double numbers[] = {place.y, place.x, place.height, place.width};
    temp_entry outline{pock_from_vector(element_type::float64, numbers, std::size(numbers))}, answer;
    const callback_outcome outcome =
        evt_run_callback_now({event, object, {drop.edge, at.y, at.x}, other, &outline}, answer);
    return outcome == callback_outcome::ran && gui_is_live(host) && gui_is_live(docked) &&
           evt_default_from_result(answer) && take_answer(answer, host, drop);
}

// The dockable object.

std::uint32_t flags_of(const gui_record& record) {
    using namespace dock_flag;
    const gui_settings& of = record.settings;
    const std::uint32_t always = no_above_session_item | (of.dockable == gui_dockable::always) * dockable;
    if (!is_frame(record.number) || of.dockable == gui_dockable::never) return always | no_caption | no_menu;
    const std::uint32_t hidden = !of.dock_show_caption * caption_hidden;
    if (of.docked) return always | hidden | buttons;
    const bool has_title = gui_has_title_bar(of);
    if (record.class_code == c::sub_form) return always | (has_title ? no_caption : hidden | close_button);
    if (!has_title) return always | no_caption | caption_hidden;
    return always | hidden | of.sys_menu * close_button | of.min_button * minimise_button |
           of.max_button * maximise_button;
}

void update_flags(object_number object) {
    constexpr std::uint32_t the_layers_own = dock_flag::vertical | dock_flag::docked | dock_flag::goes_with_window;
    const window_id window = gui_object_hwnd(object);
    if (const dock_record record = ctl_dock_record_of(window))
        ctl_dock_set_flags(window, (record->flags & the_layers_own) | flags_of(pock_object_record(object)));
}

void take_users_choice(object_number object) {
    gui_record& record = pock_object_record(object);
    const dock_record docked = ctl_dock_record_of(record.window);
    record.settings.dockable = docked->has(dock_flag::dockable) ? gui_dockable::always : gui_dockable::disabled;
    if (!docked->has(dock_flag::no_caption))
        record.settings.dock_show_caption = !docked->has(dock_flag::caption_hidden);
}

// False: refused.
bool win_dock_state_callback(object_number object, window_id site, ctl_dock_placement& to) {
    const bool floats = site == window_id::none;
    const object_number host = floats ? gui_floating_parent(object) : win_window_object(site);
    if (floats && host != root_object) to.edge = split_edge::none;
    for (const gui_event::number event : {gui_event::dock_request, gui_event::dock_accept})
        if (!win_dock_record_drop(host, object, event, to)) return false;
    // A ToolControl only tells of the drag, and stays where it is.
    if (gui_is(object, c::tool_control) || !gui_can_move_into(host, object)) return false;
    gui_native<docking_object>(object).former_parent = gui_parent_handle(object);
    const gui_class docked_as = gui_is(host, c::cool_bar) ? c::cool_band : c::sub_form;
    win_convert_object(object, floats ? c::form : docked_as, host);
    update_flags(object);
    return true;
}

void finish_placing(object_number object) {
    gui_record& record = pock_object_record(object);
    const object_number parent = record.parent;
    const object_number former = std::exchange(gui_native<docking_object>(object).former_parent, 0);
    record.settings.visible = true;
    record.settings.state = int(os_state(record.window));
    const raised_event end{gui_event::dock_end, object, {former ? former : parent, !gui_is(object, c::form)}, parent};
    constexpr bool is_new = false;
    if (former) evt_tell_now({gui_event::create, object, {is_new}});
    evt_signal_event(end);
}

// One that has never floated keeps its inside; a band takes what its control needs.
void choose_floating_size(object_number object, dock_msg::floating_size& size) {
    if (size.is || gui_is(object, c::tool_control)) return;
    msg::inside_wanted inside{gui_get_rect(object).size()};
    os_send(gui_object_hwnd(object), inside);
    const margins frame =
        margins::all(os_metric(metric::sizing_frame)) + margins{.top = os_metric(metric::caption_height)};
    size.is = rect::of(inside.is).grown(frame).size();
}

bool uses_ctrl_tab(object_number object) {
    const object_number user = gui_find_ancestor(gui_current_focus_object(), [](const gui_record& at) {
        return at.class_code == c::mdi_client || at.class_code == c::tab_control;
    });
    return gui_is_descendant(object, user);
}

// The site.

void propose_drop(object_number host, dock_msg::drop_position& asked) {
    const bool is_bar = gui_is(host, c::cool_bar);
    if (is_bar) {
        msg::band_at there{asked.drop.cursor, 0};
        os_send(gui_object_hwnd(host), there);
        asked.drop.place = gui_get_screen_rect(there.band ? there.band : host);
    }
    asked.is_target = win_dock_record_drop(host, win_window_object(asked.window), gui_event::dock_move, asked.drop) &&
                      (is_bar || (split_is_edge(asked.drop.edge) && !asked.drop.pane.empty()));
}

reply docking_procedure(message& m) {
    using namespace dock_msg;
    const object_number object = win_window_object(m.to);
    if (object == 0) return m.pass();
    return m.handle(
        [&](drag_starting& asked) { asked.refused = !win_dock_query(object); },
        [&](drag_cancelled&) { evt_tell_now({gui_event::dock_cancel, object}); },
        [&](floating_size& size) { choose_floating_size(object, size); },
        [&](changing_site& change) {
            change.done = win_dock_state_callback(object, change.site, change.to);
            change.refused = !change.done;
        },
        [&](placed&) { finish_placing(object); }, [&](flags_chosen&) { take_users_choice(object); },
        [&](cycling& asked) { asked.refused = uses_ctrl_tab(object); },
        [&](accepting& asked) { asked.accepted = gui_may_dock_in(object, win_window_object(asked.window)); },
        [&](drop_position& asked) { propose_drop(object, asked); });
}

// The routines.

void listen(object_number object) {
    if (!std::exchange(gui_native<docking_object>(object).listens, true))
        os_push_procedure(gui_object_hwnd(object), docking_procedure);
}

void win_set_dockable(object_number object) {
    const gui_record& record = pock_object_record(object);
    const window_id window = record.window;
    if (record.settings.docked && ctl_dock_record_of(window)) return update_flags(object); // the pane keeps its size
    const bool takes_part = record.settings.dockable != gui_dockable::never || record.settings.docked;
    if (!takes_part && !ctl_dock_record_of(window)) return;
    listen(object);
    gui_change_frame(object, [&] {
        if (takes_part) {
            ctl_dock_enable(window, object, flags_of(record));
            return update_flags(object);
        }
        ctl_dock_detach(window);
        os_frame_changed(window);
    });
}

void make_site(object_number object) {
    const held guests = gui_stored(object, prop::dock_children);
    if (!guests || guests->item_count() == 0) return;
    const bool is_bar = gui_is(object, c::cool_bar);
    listen(object);
    if (!is_bar) gui_install_layout(object);
    ctl_dock_make_site(gui_object_hwnd(object), {.id = dock_id(object), .places_them_itself = is_bar});
}

void docked_object_realised(const creation& made) {
    make_site(made.object);
    win_set_dockable(made.object);
}

void show(object_number object, bool visible) {
    if (gui_is_live(object) && is_pane(object)) split_hide_pane(gui_object_hwnd(object), !visible);
}

// The site has the last word on the place of a pane.
bool apply_to_docked_object(const property_change& change) {
    const object_number object = change.object;
    const window_id window = gui_object_hwnd(object);
    if (change.code == prop::dockable || change.code == prop::dock_show_caption) win_set_dockable(object);
    if (change.code == prop::dock_children) make_site(object);
    if (!gui_is_live(object) || !is_pane(object)) return false;
    if (change.code == prop::visible) show(object, change.given.visible); // the window itself appears later
    if (change.code == prop::size) {
        const gui_units units = gui_units_of(object);
        extent size = os_client_rect(window).size();
        if (gui_is_given(change.given.size_x)) size.width = units.across.length_to_pixels(change.given.size_x);
        if (gui_is_given(change.given.size_y)) size.height = units.down.length_to_pixels(change.given.size_y);
        split_size_pane(window, gui_client_to_window_rect(object, rect::of(size)).size());
    }
    return change.code == prop::size || change.code == prop::posn;
}

held get_of_docked_object(const property_request& request) {
    if (request.code != prop::state || !is_pane(request.object)) return {};
    return pock_from_int(int(ctl_dock_query_state(gui_object_hwnd(request.object))));
}

} // namespace

const class_routines docking_routines{.base = &window_routines,
                                      .realised = docked_object_realised,
                                      .show = show,
                                      .get = get_of_docked_object,
                                      .apply = apply_to_docked_object};

void gui_restore_docked(object_number object) {
    using enum split_edge;
    const window_id window = gui_object_hwnd(object), site = os_parent(window);
    if (!gui_is(object, c::sub_form) || !pock_object_record(object).settings.docked || split_holds(window)) return;
    const rect place = os_window_rect(window), room = os_client_rect(site);
    const point off_centre = place.centre() - room.centre();
    const bool is_upright = room.height() - place.height() < room.width() - place.width();
    const split_edge beside = off_centre.x > 0 ? right : left, above_or_below = off_centre.y > 0 ? bottom : top;
    const split_edge edge = is_upright ? beside : above_or_below;
    gui_install_layout(gui_parent_handle(object));
    ctl_dock_insert_in_site(window, ctl_dock_usual_place(site, edge));
    show(object, settings_of(object).visible);
}

} // namespace zalvor
