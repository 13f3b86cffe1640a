/*
 * Connects Splitter objects to the bars of a split layout that lives in their parent's window.
 * Creating a splitter installs the layout if need be, chooses a place and inserts a bar; later
 * changes look that bar up again by the splitter's number, so no handle is kept here. In the other
 * direction the layout sends messages to the parent's window, and these become events or moves of
 * the objects in the panes. The parent must have its window before a bar can be made, and a
 * splitter that comes without one waits for gui_restore_splitter.
 */
#include "gui/splitters/splitter_class.h"

#include "codes/err.h"
#include "gui/classes/codes/bar_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/objects/object_inherit.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "gui/places/places.h"
#include "gui/properties/values/colour_values.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/value_makers.h"
#include "gui/windows/object_look.h"
#include "gui/windows/placement.h"
#include "parts/splits/split_layout.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

constexpr prop::code sides[] = {prop::split_obj1, prop::split_obj2};

// The result is window_id::none while the splitter has no bar, which is what gui_restore_splitter
// tests.
window_id bar_of(object_number splitter) { return split_find_bar(gui_parent_window(splitter), splitter); }
rect bar_rect(object_number splitter) { return os_window_rect(bar_of(splitter)); }
// The saved place is in these units, whatever coordinates the splitter itself uses.
// gui_store_splitter_place writes with them and gui_restore_splitter reads with them, so the two
// must stay alike.
gui_units stored_units(object_number splitter) {
    return gui_units_in(gui_parent_handle(splitter), gui_coord_mode::prop);
}

// The container.

void place_pane(split_msg::placing_pane& asked) {
    const object_number pane = win_window_object(asked.pane);
    // The assignment is meant: `done` tells the layout whether an object took the placing over. It
    // stays false for a pane whose window belongs to no object.
    if ((asked.done = pane != 0)) swin_configure_child(pane, gui_window_to_client_rect(pane, asked.to));
}

void tell_of_move(const split_msg::bar_moved& move) {
    // Any kind of move but dragging is reported as the end. The numbers go out as top, left,
    // height, width, the order in which splitter_method reads them back.
    const auto event = move.how == split_move::dragging ? gui_event::splitting : gui_event::end_split;
    evt_signal_event({event, move.id, {move.to.top, move.to.left, move.to.height(), move.to.width()}});
}

reply swin_splitter_message(message& m) {
    const object_number container = win_window_object(m.to);
    if (container == 0) return m.pass();
    return m.handle([&](split_msg::free_area& area) { area.is = gui_free_bar_area(container); },
                    [](split_msg::placing_pane& asked) { place_pane(asked); },
                    [](split_msg::bar_pressed& bar) { evt_signal_event({gui_event::start_split, bar.id}); },
                    [](split_msg::bar_moved& move) { tell_of_move(move); },
                    [](split_msg::bar_cursor& bar) {
                        const cursor own = gui_object_cursor(bar.id);
                        // The cursor that came with the message is replaced only if the splitter
                        // has a shape or a picture of its own.
                        if (own.shape != cursor_shape::inherited || own.picture) bar.is = own;
                    });
}

// The two objects.

void check_split_object(held value, object_number parent) {
    // No value is accepted, as a side may be empty. Otherwise it must name an existing object of
    // the window kind whose coordinates are counted in the splitter's own parent; all else is a
    // domain error.
    if (!value) return;
    const gui_record* const pane = pock_object_record_or_null(pock_object_of_value(value));
    if (!pane || pane->kind != record_kind::window || gui_coord_parent(pane->number) != parent) err_signal(err::domain);
}

// Besides finding the window this changes the pane: it stops following its parent's size, since
// from now on the layout sizes it. An object with another parent than the splitter's gives no
// window and is left unchanged.
window_id pane_of(object_number splitter, prop::code side) {
    const held value = gui_stored(splitter, side);
    const object_number pane = value ? pock_object_of_value(value) : 0;
    if (gui_parent_handle(pane) != gui_parent_handle(splitter)) return window_id::none;
    pock_object_record(pane).settings.auto_conf &= ~follows_parent;
    return gui_object_hwnd(pane);
}

void gui_set_split_objects(object_number splitter) {
    // Both sides are read anew even if only one was set, because split_set_panes takes the pair.
    const window_id first = pane_of(splitter, prop::split_obj1), second = pane_of(splitter, prop::split_obj2);
    split_set_panes(bar_of(splitter), first, second);
}

// Its place.

// What is not given stays as in the rectangle.
rect with_given(rect place, const gui_units& units, gui_place given) {
    // For a bar at 100, 50 that is 6 by 6, giving only x moves the left edge and keeps 50 and both
    // lengths. Lengths lose their sign, so units that run backwards still give a proper size.
    point corner = place.corner();
    extent size = place.size();
    if (gui_is_given(given.x)) corner.x = units.across.position_to_pixels(given.x);
    if (gui_is_given(given.y)) corner.y = units.down.position_to_pixels(given.y);
    if (gui_is_given(given.width)) size.width = std::abs(units.across.length_to_pixels(given.width));
    if (gui_is_given(given.height)) size.height = std::abs(units.down.length_to_pixels(given.height));
    return rect::at(corner, size);
}

// The description is read, changed and written back whole, so what `change` does not touch keeps
// its value.
template <class Change> void change_bar(object_number splitter, Change change) {
    const window_id bar = bar_of(splitter);
    split_bar as = split_bar_of(bar);
    change(as);
    split_change_bar(bar, as);
}

void gui_set_splitter_rect(object_number splitter, gui_place given) {
    const window_id bar = bar_of(splitter);
    const rect asked = with_given(os_window_rect(bar), gui_units_of(splitter), given);
    // Transposing lets one piece of code serve both directions. A horizontal bar at left 0, top
    // 120, 400 wide and 5 high becomes left 120 and width 5: its position and its thickness. What
    // is given along the bar has no effect.
    const rect to = split_bar_of(bar).vertical ? asked : asked.transposed();
    change_bar(splitter, [&](split_bar& as) { as.width = to.width(); });
    split_set_position(bar, to.left);
}

void gui_store_splitter_place(object_number splitter) {
    gui_settings& settings = pock_object_record(splitter).settings;
    const gui_place place = gui_pixels_to_user(stored_units(splitter), bar_rect(splitter), gui_stored_place(settings));
    std::tie(settings.posn_x, settings.posn_y) = std::pair(place.x, place.y);
    std::tie(settings.size_x, settings.size_y) = std::pair(place.width, place.height);
}

// Bars aligned to an edge keep to that edge, near for top and left, far for bottom and right.
// Without such an alignment they go by proportion.
split_anchor anchor_of(gui_align align) {
    if (align == gui_align::top || align == gui_align::left) return split_anchor::near_edge;
    return align == gui_align::bottom || align == gui_align::right ? split_anchor::far_edge : split_anchor::proportion;
}

bool is_docked(const split_node& node) {
    const object_number pane = win_window_object(node.pane.window);
    return pane && settings_of(pane).docked;
}

// Unless it is told otherwise, it halves the room that one of its objects has from an earlier Splitter, or else what
// docked windows leave.
rect room_to_divide(window_id container, const split_description& wanted) {
    // The first object is tried before the second, and only one that already is a pane of the
    // layout counts.
    for (const window_id pane : {wanted.first, wanted.second})
        if (split_holds(pane)) return os_window_rect(pane);
    const split_tree& tree = split_tree_of(container);
    const int free = tree.find([](const split_node& node) { return node.is_leaf && !is_docked(node); });
    // The whole layout serves if nothing is docked, and also if docked windows have left no free
    // leaf.
    return tree.find(is_docked) == tree.nowhere || free == tree.nowhere ? split_layout_rect(container)
                                                                        : tree[free].area;
}

bool is_in_docked_window(window_id container, point at) {
    const split_tree& tree = split_tree_of(container);
    return std::ranges::any_of(tree.nodes(),
                               [=](const split_node& node) { return is_docked(node) && node.area.contains(at); });
}

void win_create_splitter(object_number splitter, const gui_units& units) {
    const object_number parent = gui_parent_handle(splitter);
    const window_id container = gui_object_hwnd(parent);
    const gui_settings settings = pock_object_record(splitter).settings;
    const bool vertical = settings.style_code == gui_style::vert;
    // This must come before the tree is read below and before the bar is inserted, since both need
    // the layout in the container.
    gui_install_layout(parent);

    split_description wanted{.bar = {.id = splitter,
                                     .vertical = vertical,
                                     .anchor = anchor_of(settings.align),
                                     .hidden = !settings.visible,
                                     .disabled = !settings.active,
                                     .ink = gui_colour_of_spec(settings.bcol)},
                             .position = 0,
                             .in = {},
                             .first = pane_of(splitter, prop::split_obj1),
                             .second = pane_of(splitter, prop::split_obj2)};
    // The usual place is a square as wide as a bar is thick, with its corner at the centre of the
    // room. If the room is 400 by 300 at 0, 0 and no place is given, a vertical bar gets position
    // 200 and a horizontal one 150.
    const rect usual = rect::at(room_to_divide(container, wanted).centre(), {wanted.bar.width, wanted.bar.width});
    const rect place = with_given(usual, units, gui_stored_place(settings));
    wanted.bar.width = vertical ? place.width() : place.height();
    wanted.position = vertical ? place.left : place.top;
    // A corner inside a docked window is not used to say which area is divided; the usual corner
    // is passed instead. The position asked for stays as it was.
    wanted.in = is_in_docked_window(container, place.corner()) ? usual.corner() : place.corner();
    if (split_insert(container, wanted) == window_id::none) gui_creation_failed();
}

// The routines.

void prepare_splitter(gui_desc& desc) {
    // The splitter is only being described here, so its parent comes from the description.
    // check_splitter does the same test later with the parent of the existing object.
    for (const prop::code side : sides) check_split_object(desc.value(side), desc.parent);
}

// One from a file gets its bar with its parent's layout: until then its objects must keep the sizes that they had.
void create_splitter(const creation& made) {
    if (made.given) win_create_splitter(made.object, gui_units_of(made.object));
}

void check_splitter(const property_change& change) {
    if (std::ranges::count(sides, change.code))
        check_split_object(change.given.value(change.code), gui_parent_handle(change.object));
}

held get_of_splitter(const property_request& request) {
    if (request.code != prop::posn && request.code != prop::size) return {};
    // The answer is measured on the bar itself, not taken from the settings, so it is right after
    // the user has dragged it. The vertical number comes first.
    const gui_place place = gui_pixels_to_user(gui_units_of(request.object), bar_rect(request.object));
    return request.code == prop::posn ? gui_double_pair(place.y, place.x) : gui_double_pair(place.height, place.width);
}

bool apply_to_splitter(const property_change& change) {
    constexpr float stays = coordinate_not_given;
    const gui_desc& given = change.given;
    switch (change.code) {
    case prop::posn: gui_set_splitter_rect(change.object, {given.posn_x, given.posn_y, stays, stays}); return true;
    case prop::size: gui_set_splitter_rect(change.object, {stays, stays, given.size_x, given.size_y}); return true;
    case prop::b_col:
        change_bar(change.object, [&](split_bar& as) { as.ink = gui_colour_of_spec(given.bcol); });
        return true;
    // The two objects are not applied here: finish_splitter passes them to the layout.
    default: return false;
    }
}

void finish_splitter(object_number splitter, const gui_desc& desc) {
    if (desc.given(prop::split_obj1) || desc.given(prop::split_obj2)) gui_set_split_objects(splitter);
}

bool splitter_method(method_call& call) {
    enum item : word { y = 3, x, height, width };
    if (call.number != gui_event::splitting && call.number != gui_event::end_split) return false;
    const auto given = [&](item k) { return float(evt_message_float(call, k, coordinate_not_given)); };
    // Only a call made by NQ moves the bar; for others the event counts as dealt with and nothing
    // moves. Items that are missing become coordinate_not_given, and with_given leaves those parts
    // alone.
    if (call.made_by_nq) gui_set_splitter_rect(call.object, {given(x), given(y), given(width), given(height)});
    return true;
}

void show(object_number splitter, bool visible) {
    change_bar(splitter, [=](split_bar& as) { as.hidden = !visible; });
}

void enable(object_number splitter, bool enabled) {
    change_bar(splitter, [=](split_bar& as) { as.disabled = !enabled; });
}

void destroy(object_number splitter) {
    const gui_record* const parent = gui_parent_record(pock_object_record(splitter));
    // A bar is taken out only while the parent lives on; a dying parent's layout is not rearranged
    // for each splitter in turn.
    if (parent && !parent->dying) split_remove_bar(bar_of(splitter));
}

} // namespace

const class_routines splitter_routines{.prepare = prepare_splitter,
                                       .create = create_splitter,
                                       .check = check_splitter,
                                       .finish = finish_splitter,
                                       .store = gui_store_splitter_place,
                                       .show = show,
                                       .enable = enable,
                                       .destroy = destroy,
                                       .get = get_of_splitter,
                                       .apply = apply_to_splitter,
                                       .method = splitter_method};

// Calling it again does no harm, since a splitter that has its bar is passed over.
void gui_restore_splitter(object_number object) {
    if (gui_is(object, gui_class::splitter) && bar_of(object) == window_id::none)
        win_create_splitter(object, stored_units(object));
}

void gui_install_layout(object_number container) {
    struct installed {};
    const window_id window = gui_object_hwnd(container);
    // The empty type serves as a mark on the window. Without it each further splitter would push
    // the procedure and install the layout once more.
    if (os_find_data<installed>(window)) return;
    os_data<installed>(window);
    os_push_procedure(window, swin_splitter_message);
    split_install(window);
}

} // namespace zalvor
