/*
 * Places objects in their parents, keeps Posn and Size in step with the pixels, and lets children
 * follow when the parent changes size. A deliberate move goes through gui_move_object, which moves
 * the object and then has gui_sync_size remember the new place and the parent's size as the base
 * for later layouts. A resize goes from swin_layout_children through tell_children and
 * parent_resized to swin_place_child, which computes from that base and leaves it alone. Objects
 * with and without a window take the same path and part only in gui_move_window.
 */
#include "gui/windows/placement.h"

#include "gui/classes/codes/window_codes.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/events/sync_callbacks.h"
#include "gui/objects/object_inherit.h"
#include "gui/objects/object_tree.h"
#include "gui/places/edges.h"
#include "gui/places/places.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/value_makers.h"
#include "gui/windows/initial_rect.h"
#include "memory/values/items.h"
#include "parts/splits/split_layout.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/drawing/canvas.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

using enum gui_attachment;
// The index into settings.attach. Lists of four attachments in braces, as in
// gui_bar_attach_pattern, must keep this order, which differs from the left, top, right, bottom of
// a rect.
enum side { top, left, bottom, right }; // as Attach has them

// Every layout starts from where the object was last put on purpose, so that rounding errors never add up.
struct placement {
    // In pixels of the coordinate parent. It is written together with parent_then, and one without
    // the other would make follow compute from a size that doesn't belong to the edges.
    rect put;
    extent parent_then;
    extent laid_out_for;    // its own inside, as its children last heard of it
    bool is_placed = false; // not yet while its parent comes back from a file
    // Set by gui_change_frame; meanwhile swin_layout_children does nothing, so children don't
    // react to sizes that last only a moment.
    bool frame_changes = false;
};

// A child's place in a maximised form, and the room that there was: four numbers as Posn and Size have them, and width
// and height in pixels. No property has this code; making/saved/object_descriptions.cpp and docking/dock_store.cpp use
// those beside it.
constexpr prop::code saved_place = prop::code(prop::code_limit - 3);
// gui_place_as_saved ignores a stored value with any other number of items.
constexpr word saved_numbers = 6;

// Works as a stack because moves nest: moving a parent can move its children before the parent's
// own move has ended. An object can be in it more than once.
std::vector<object_number> being_placed;
struct placing_guard {
    explicit placing_guard(object_number object) { being_placed.push_back(object); }
    ~placing_guard() { being_placed.pop_back(); }
};

bool has_window(object_number object) { return gui_object_hwnd(object) != window_id::none; }
bool is_normal(object_number object) { return os_state(gui_object_hwnd(object)) == window_state::normal; }

// For a maximised or minimised window this is the place it will be restored to, converted from the
// outer window rectangle to the client area that Posn and Size describe.
rect normal_rect(object_number object) { // while it is neither maximised nor minimised
    return is_normal(object) ? gui_object_pixel_rect(object)
                             : gui_window_to_client_rect(object, os_normal_rect(gui_object_hwnd(object)));
}

gui_place gui_read_window_posn(object_number object) {
    return gui_pixels_to_user(gui_units_of(object), gui_object_pixel_rect(object),
                              gui_stored_place(pock_object_record(object).settings));
}

// Only notes the numbers in the settings; nothing moves on the screen.
void gui_store_posn_size(object_number object, gui_place place) {
    gui_settings& settings = pock_object_record(object).settings;
    std::tie(settings.posn_x, settings.posn_y) = std::pair(place.x, place.y);
    std::tie(settings.size_x, settings.size_y) = std::pair(place.width, place.height);
}

// Moves the object but leaves its layout base as it was. Callers that mean the new place to last
// go on to gui_sync_size, and swin_place_child relies on its absence here.
void gui_move_window(object_number object, rect to) {
    const placing_guard meanwhile(object);
    // Must come before the move, since it reads the present place: this clears the old spot, and
    // the second call below paints the new one.
    gui_invalidate_object_rect(object);
    if (has_window(object))
        os_set_normal_rect(gui_object_hwnd(object), gui_client_to_window_rect(object, to));
    else
        gui_native<drawn_place>(object).now = to;
    // The move can run event handlers, and one of them may have destroyed the object.
    if (gui_is_live(object)) gui_invalidate_object_rect(object);
    gui_run_routine(object, &class_routines::moved);
}

// Following the parent.

int follow(int edge, gui_attachment to, int from_length, int to_length) {
    // With an edge at 80 and a parent growing from 100 to 150, far_edge gives 130, near_edge
    // leaves 80, and an unattached edge keeps its share, 120. If the parent had no length then,
    // there is no share to compute and the edge stays, which also avoids a division by zero.
    if (to == far_edge) return edge + to_length - from_length;
    return to == near_edge || from_length == 0 ? edge : gui_round_to_pixel(double(edge) * to_length / from_length);
}

// Computes from the remembered base and not from where the child is now, so shrinking the parent
// and growing it back returns the child to the same pixels.
rect gui_attach_child_rect(object_number child, extent parent) {
    const gui_settings& settings = pock_object_record(child).settings;
    const rect put = gui_native<placement>(child).put;
    const extent then = gui_native<placement>(child).parent_then;
    // Edges can cross in a small parent: left 10 held near and right 90 held far, in a width of
    // 100, become 10 and -5 at a width of 5. gui_normalised puts them in order again.
    rect to = gui_normalised({follow(put.left, settings.attach[left], then.width, parent.width),
                              follow(put.top, settings.attach[top], then.height, parent.height),
                              follow(put.right, settings.attach[right], then.width, parent.width),
                              follow(put.bottom, settings.attach[bottom], then.height, parent.height)});
    // A drop-down keeps the height it was put with, whatever its attachments say.
    if (gui_is_drop_down(child)) to.bottom = to.top + put.height();
    // A Button with a Picture isn't stretched but centred where it would have been. If 40 by 20
    // would have become 60 by 30 at 0, 0, it lies at 10, 5 in its old size.
    if (gui_is(child, gui_class::button) && gui_stored(child, prop::picture))
        return rect::at(to.centre() - rect::of(put.size()).centre(), put.size());
    return to;
}

// False: the child's Configure event has refused it.
bool may_be_moved(object_number child, rect& to) {
    // Without a Configure action the move goes ahead; ignore refuses it without a call, and
    // otherwise the callback decides.
    const event_action action = evt_event_action(child, gui_event::configure);
    if (action == event_action::by_default) return true;
    return action != event_action::ignore && evt_configure_now(child, to) != verdict::stop;
}

void swin_place_child(object_number child, extent parent) {
    rect to = gui_attach_child_rect(child, parent);
    // Compared first, so that a Configure event isn't raised for a child that stays where it is.
    if (to != gui_object_pixel_rect(child) && may_be_moved(child, to)) gui_move_window(child, to);
    // Stored even if the child hasn't moved, as its numbers can depend on the parent's size.
    // gui_sync_size must not be used here: it would replace the base with rounded results.
    if (gui_is_live(child)) gui_store_posn_size(child, gui_read_window_posn(child));
}

// With a new XRange or YRange, Posn and Size keep their numbers and the pixels change. Other
// coordinate modes don't depend on the range and are left alone.
void gui_apply_range_change(object_number child) {
    if (gui_get_coord(child) != gui_coord_mode::user) return;
    const gui_place place = gui_stored_place(pock_object_record(child).settings);
    gui_move_object(child, gui_user_to_pixels(gui_units_of(child), place));
    // gui_move_object has just stored numbers read back from whole pixels, so the exact ones are
    // put back.
    if (gui_is_live(child)) gui_store_posn_size(child, place); // not as rounded to pixels
}

void parent_resized(object_number child, extent from, extent to) {
    const gui_record& record = pock_object_record(child);
    // A child whose coordinates are measured from another object than its parent isn't affected,
    // and one that hasn't been placed yet has no base to follow from.
    if (gui_coord_parent(child) != record.parent || !gui_native<placement>(child).is_placed) return;
    if (from == to) return gui_apply_range_change(child); // the parent has another XRange or YRange
    const window_id window = record.window;
    // A maximised child fills the parent's inside, whatever its Attach says.
    if (os_state(window) == window_state::maximised) {
        os_place_window(window, rect::of(to));
    } else if (is_normal(child) && gui_follows_parent(record) && !split_holds(window)) {
        swin_place_child(child, to);
    } else {
        // A child that stays put, or that a splitter places, takes its present place and the
        // parent's new size as its base. If it starts to follow later, it does so from here
        // without a jump.
        gui_sync_size(child);
    }
}

// Equal sizes are a message of their own: parent_resized takes them as a change of range, not of
// size.
void tell_children(object_number object, extent from, extent to) {
    for (const object_number child : gui_children(object))
        if (gui_parent_handle(child) == object) gui_run_routine(child, &class_routines::parent_resized, from, to);
}

// Properties.

constexpr class_set bars{gui_class::tool_bar, gui_class::status_bar, gui_class::tab_bar, gui_class::cool_bar,
                         gui_class::tool_control};

// A TabBtn isn't stretched along its side of the bar, as a bar is in its form, but keeps its size in this corner.
gui_align corner_of_tab(gui_align side) {
    if (side == gui_align::top || side == gui_align::left) return gui_align::top_left;
    if (side == gui_align::right) return gui_align::top_right;
    return side == gui_align::bottom ? gui_align::bottom_left : side;
}

// Gives a bar the Attach that fits its Align. A tool bar at the top gets near, near, near, far:
// its height is fixed and its right edge goes with the parent's.
void gui_bar_attach_pattern(gui_settings& of) {
    using c = gui_class;
    constexpr class_set aligned{bars, c::scroll, c::status_field, c::tab_btn};
    if (!aligned.has(of.class_code)) return;
    constexpr gui_attachment near = gui_attachment::near_edge, far = gui_attachment::far_edge,
                             none = gui_attachment::none;
    // The ends of a Scroll are unattached, so it keeps its share of the side, while the others
    // reach from end to end.
    const bool stretches = of.class_code != c::scroll;
    const gui_attachment start = stretches ? near : none, end = stretches ? far : none;
    switch (of.class_code == c::tab_btn ? corner_of_tab(of.align) : of.align) {
    case gui_align::top: of.attach = {near, start, near, end}; break;
    case gui_align::left: of.attach = {start, near, end, near}; break;
    case gui_align::right: of.attach = {start, far, end, far}; break;
    case gui_align::bottom: of.attach = {far, start, far, end}; break;
    case gui_align::top_left: of.attach = {near, near, near, near}; break;
    case gui_align::top_right: of.attach = {near, far, near, far}; break;
    case gui_align::bottom_left: of.attach = {far, near, far, near}; break;
    case gui_align::bottom_right: of.attach = {far, far, far, far}; break;
    default: of.attach = {};
    }
}

void prepare_placement(gui_desc& desc) {
    // An Attach given by the user goes before the pattern.
    if (!desc.attach_given) gui_bar_attach_pattern(desc);
    if (gui_is(desc.parent, gui_class::grid)) desc.visible = false; // until it edits a cell
}

void gui_apply_posn_size(const property_change& change) {
    const bool with_posn = change.given.given(prop::posn);
    // Posn and Size set together come as two changes. The one for Posn applies both in a single
    // move, so the one for Size has only to record the result.
    if (change.code == prop::size && with_posn) return gui_sync_size(change.object); // it went with that
    const gui_units units = gui_units_of(change.object);
    const rect now = normal_rect(change.object);
    // Starts from the present place in the units of the settings before the change, so a
    // coordinate that wasn't given stays as it is. Setting only the x of Posn leaves y, width and
    // height.
    gui_place place = gui_pixels_to_user(units, now, gui_stored_place(change.before));
    const auto take = [](float given, float& into) { into = gui_is_given(given) ? given : into; };
    if (with_posn) take(change.given.posn_x, place.x), take(change.given.posn_y, place.y);
    if (change.given.given(prop::size)) take(change.given.size_x, place.width), take(change.given.size_y, place.height);
    // Put in order before the drop-down rule below, which counts the height down from the top edge
    // and so needs the real top.
    rect to = gui_normalised(gui_user_to_pixels(units, place));
    if (gui_is_drop_down(change.object)) to.bottom = to.top + now.height();
    gui_move_object(change.object, to);
}

bool apply_placement(const property_change& change) {
    const object_number object = change.object;
    switch (change.code) {
    case prop::posn:
    case prop::size: gui_apply_posn_size(change); return true;
    case prop::coord: gui_change_coord(object, change.before.coord); return true;
    // A new Attach moves nothing at once. The present place becomes the base, and the next resize
    // of the parent follows the new rule from here.
    case prop::attach: gui_sync_size(object); return true;
    case prop::y_range:
    case prop::x_range: tell_children(object, gui_get_rect(object).size(), gui_get_rect(object).size()); return true;
    default: return false;
    }
}

// Reads the live pixels and not the stored settings, so the answer is right even if the window was
// moved by other means. Pairs are given with y before x and height before width.
held get_placement(const property_request& request) {
    if (request.code != prop::posn && request.code != prop::size) return {};
    const gui_place place = gui_read_window_posn(request.object);
    return request.code == prop::posn ? gui_double_pair(place.y, place.x) : gui_double_pair(place.height, place.width);
}

// Notes the child's place together with the form's inside, which gui_place_as_saved needs to work
// out where the child belongs in a form of another size. If the form isn't maximised, the empty
// entry replaces any older note.
void store_room_around(object_number object) {
    const object_number form = gui_parent_handle(object);
    temp_entry kept;
    if (gui_is_live(form) && os_state(gui_object_hwnd(form)) == window_state::maximised) {
        const gui_place place = gui_stored_place(settings_of(object));
        const extent room = gui_get_rect(form).size();
        const double numbers[] = {place.x, place.y, place.width, place.height, double(room.width), double(room.height)};
        kept.set(pock_from_vector(element_type::float64, numbers, saved_numbers));
    }
    gui_store(object, saved_place, kept);
}

// It comes back where it would be restored to, and a bar comes back unscrolled.
void store_placement(object_number object) {
    const object_number parent = gui_parent_handle(object);
    rect place = normal_rect(object).moved(gui_is_bar(parent) ? gui_native<scrolled_children>(parent).by : point{});
    if (split_holds(gui_object_hwnd(object)) && gui_get_rect(object).empty()) // its children have not followed it there
        place = rect::at(place.corner(), gui_native<placement>(object).laid_out_for);
    // Must come before store_room_around, which reads the numbers stored here.
    gui_store_posn_size(object, gui_pixels_to_user(gui_units_of(object), place, gui_stored_place(settings_of(object))));
    store_room_around(object);
}

// Returns true for each Configure, even one that moves nothing. A message without a rectangle is
// dropped, and so is one that wasn't made by NQ for a window that is maximised or minimised.
bool placement_method(method_call& call) {
    if (call.number != gui_event::configure) return false;
    const std::optional<rect> to = evt_message_rect(call);
    if (to && (call.made_by_nq || is_normal(call.object))) gui_move_object(call.object, *to);
    return true;
}

// The pixels stay the same; only Posn and Size are written anew in the units of the new Coord.
void coord_changed(object_number object, gui_coord_mode) { gui_store_posn_size(object, gui_read_window_posn(object)); }
void show_object(object_number object, bool) { gui_invalidate_object_rect(object); }
bool hit(const point_query& query) { return gui_object_pixel_rect(query.object).contains(query.at); }

} // namespace

// On destroy the object's rectangle is invalidated, so that the parent paints over the spot it
// leaves.
const class_routines placed_routines{.prepare = prepare_placement,
                                     .store = store_placement,
                                     .show = show_object,
                                     .parent_resized = parent_resized,
                                     .coord_changed = coord_changed,
                                     .destroy = gui_invalidate_object_rect,
                                     .get = get_placement,
                                     .apply = apply_placement,
                                     .method = placement_method,
                                     .hit = hit};

// For a place chosen on purpose: it becomes the new base for following the parent, unlike one that
// comes from swin_place_child.
void gui_move_object(object_number object, rect to) {
    gui_move_window(object, gui_normalised(to));
    gui_sync_size(object);
}

// Restores the base that held in the maximised form and lays the child out for the form's present
// size. A child with its left and right edges held far, saved at left 900 in a room 1000 wide,
// comes to 500 in a form 600 wide.
void gui_place_as_saved(object_number child) {
    const held kept = gui_is_live(child) ? gui_stored(child, saved_place) : held{};
    if (!kept || !kept->is_numeric() || kept->item_count() != saved_numbers) return;
    const auto number = [kept](word i) { return float(pock_item_float(kept.get(), i, 0)); };
    const gui_place place{number(0), number(1), number(2), number(3)};
    const extent room{int(number(4)), int(number(5))};
    const gui_coord_mode coord = gui_get_coord(child);
    // Posn and Size in these modes already grow with the form, so such a child needs no
    // correction.
    const bool is_share_of_form = coord == gui_coord_mode::prop || coord == gui_coord_mode::user;
    if (is_share_of_form || !is_normal(child) || !gui_follows_parent(pock_object_record(child))) return;
    gui_native<placement>(child).put = gui_normalised(gui_user_to_pixels(gui_units_of(child), place));
    gui_native<placement>(child).parent_then = room;
    swin_place_child(child, gui_get_rect(gui_parent_handle(child)).size());
}

// Asks the child's Configure event first, then moves it for good, so that the result becomes its
// new base.
void swin_configure_child(object_number child, rect to) {
    if (gui_is_live(child) && may_be_moved(child, to)) gui_move_object(child, to);
}

void swin_layout_children(object_number object) {
    const rect inside = gui_get_rect(object);
    // An empty inside, as of a minimised form, isn't passed on and laid_out_for keeps the last
    // real size. Going from 400 by 300 to nothing and back therefore leaves the children
    // untouched.
    if (!gui_is_live(object) || gui_native<placement>(object).frame_changes || inside.empty()) return;
    const extent from = std::exchange(gui_native<placement>(object).laid_out_for, inside.size());
    // The check is needed for more than speed: with equal sizes parent_resized would take the call
    // for a change of range.
    if (inside.size() != from) tell_children(object, from, inside.size());
}

// Runs a change that alters the frame and keeps the client area where it was. While the window is
// maximised or minimised, it is the place to restore to that is kept.
void gui_change_frame(object_number object, const std::function<void()>& change) {
    if (!is_normal(object)) { // its size is for later
        const rect later = normal_rect(object);
        change();
        if (gui_is_live(object) && !is_normal(object)) gui_move_window(object, later);
        return;
    }
    const rect client = gui_object_pixel_rect(object);
    // Clears the flag however the function is left, even by an exception, and only if the change
    // hasn't destroyed the object. It outlives the last move, so the children hear nothing of the
    // sizes in between.
    struct unchanged_meanwhile {
        object_number object;
        ~unchanged_meanwhile() {
            if (gui_is_live(object)) gui_native<placement>(object).frame_changes = false;
        }
    } guard{object};
    gui_native<placement>(object).frame_changes = true;
    change();
    if (gui_is_live(object)) gui_move_object(object, client);
}

// Makes the present place the one that counts: it stores Posn and Size and renews the base for
// following the parent.
void gui_sync_size(object_number object) {
    if (!gui_is_live(object)) return;
    gui_store_posn_size(object, gui_read_window_posn(object));
    placement& remembered = gui_native<placement>(object);
    // Set before the early return, so that a child that starts out maximised still hears of its
    // parent's resizing.
    remembered.is_placed = true;
    // The place of a maximised or minimised window is no base to follow from, and an object
    // directly under the Root has no parent's size to follow.
    if (!is_normal(object) || gui_coord_parent(object) == root_object) return;
    remembered.put = gui_object_pixel_rect(object);
    remembered.parent_then = gui_get_rect(gui_coord_parent(object)).size();
}

// Both must agree: the child has to follow, and the parent has to move its children. The child
// must have a parent, as its record is read unasked.
bool gui_follows_parent(const gui_record& child) {
    return child.settings.auto_conf & follows_parent && gui_parent_record(child)->settings.auto_conf & moves_children;
}

bool gui_is_being_placed(object_number object) { return std::ranges::count(being_placed, object); }

// The outer border lies on the parent, so the area is widened by it. A window without such a
// border has nothing there to repaint.
void gui_invalidate_object_rect(object_number object) {
    const int border = gui_outer_border_width(object);
    if (border > 0 || !has_window(object))
        os_invalidate(gui_object_hwnd(gui_coord_parent(object)), gui_object_pixel_rect(object).grown(border));
}

bool gui_is_bar_class(gui_class of) { return bars.has(of); }
bool gui_is_bar(object_number object) { return gui_is_live(object) && bars.has(pock_object_record(object).class_code); }

// The room left by the visible bars that come before the given child. In 400 by 300, a top bar 30
// high and a bottom bar 20 high leave the rows from 30 to 280. If before_child isn't among the
// children, all visible bars count.
rect gui_free_bar_area(object_number container, object_number before_child) {
    rect area = gui_get_rect(container);
    for (const object_number child : gui_children(container)) {
        // The order of the children decides who gives way: a bar takes its room from those after
        // it, not from those before.
        if (child == before_child) break;
        const gui_settings& settings = pock_object_record(child).settings;
        if (!gui_is_bar(child) || !settings.visible) continue;
        const rect bar = gui_object_pixel_rect(child);
        // The attachments tell which side a bar holds: a left edge held far means that it sits at
        // the right, so the room ends where the bar begins. With min and max, bars that overlap
        // never widen the room again.
        if (settings.attach[left] == far_edge) area.right = std::min(area.right, bar.left);
        if (settings.attach[top] == far_edge) area.bottom = std::min(area.bottom, bar.top);
        if (settings.attach[right] == near_edge) area.left = std::max(area.left, bar.right);
        if (settings.attach[bottom] == near_edge) area.top = std::max(area.top, bar.bottom);
    }
    return area;
}

} // namespace zalvor
