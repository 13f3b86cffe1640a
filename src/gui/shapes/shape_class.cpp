/*
 * Connects the shapes to the object system: their properties are turned into figures, which are
 * then drawn, hit-tested, moved and scaled. gfx_class_pass makes the figures and thereby finds
 * errors in the values, so checks run it too and throw the result away. gfx_pixel_cache_prepare
 * keeps the figures and their common box with the object. Drawing and hit testing read only what
 * is kept there, so a change of values or surroundings shows only after that call. Stored numbers
 * must therefore be converted or scaled before it, not after.
 */
#include "gui/shapes/shape_class.h"

#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/shape_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/fonts/object_fonts.h"
#include "gui/graphics/images/image_classes.h"
#include "gui/objects/object_inherit.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_tree.h"
#include "gui/places/places.h"
#include "gui/printing/printer_class.h"
#include "gui/properties/values/value_readers.h"
#include "gui/shapes/figure.h"
#include "gui/shapes/shape_reader.h"
#include "gui/shapes/shape_surface.h"
#include "gui/windows/placement.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "platform/windows/window.h"

#include <cmath>

namespace zalvor {

namespace {

using c = gui_class;

// OnTop runs from 0 to this.
constexpr int top_layer = 2;
// The properties through which a shape can refer to a resource. shape_resource_changed looks at
// these alone.
constexpr prop::code naming_pictures[] = {prop::f_style, prop::marker_style, prop::picture};
// Setting only these neither checks the figures nor makes them again. A property that shows in the
// drawing must not be listed here.
constexpr prop::code invisible[] = {prop::event,       prop::all_events,    prop::data,
                                    prop::dragable,    prop::cursor_obj,    prop::auto_conf,
                                    prop::accelerator, prop::keep_on_close, prop::accept_files};

// The figures that belong to one object, in the order in which they are drawn.
struct drawing {
    figures items;
};

// What the shape's properties draw. Fails if they don't go together, and so also serves to check them.
figures gfx_class_pass(const shape_reader& shape) {
    // Poly, Rect and the others can rely on Points being there. Ellipse and Circle share the
    // default case.
    shape.required(prop::points);
    switch (shape.settings.class_code) {
    case c::poly: return gfx_poly_object(shape);
    case c::rect: return gfx_rect_object(shape);
    case c::marker: return gfx_marker_items(shape);
    case c::text: return gfx_text_object(shape);
    case c::image: return gfx_image_items(shape);
    default: return gfx_ellipse_object(shape);
    }
}

// Marks the shape's area for redrawing, but only for a shape with a name of its own. An unnamed
// one leaves no trace to be drawn again.
void gfx_invalidate_object(object_number shape) {
    if (pock_object_record(shape).name == naming::own)
        os_invalidate(gfx_surface_of(gui_parent_handle(shape)), gfx_object_box(shape));
}

// The area is marked twice, first where the shape was and then where it is now. Box and figures
// are emptied before the new ones are made, so after an error the shape has no figures left, and
// gfx_draw_object draws nothing.
void gfx_pixel_cache_prepare(object_number shape) {
    const ws_uninterrupted whole;
    gfx_invalidate_object(shape);
    rect& box = gui_native<shape_box>(shape).bounds = {};
    figures& items = gui_native<drawing>(shape).items;
    items.clear(); // that may fail
    items = gfx_class_pass(shape_reader(shape));
    for (const auto& item : items) box = box | item->bounds;
    gfx_invalidate_object(shape);
}

// For what happens round a shape. If its values no longer make sense it is not drawn.
void follow_surroundings(object_number shape) {
    err_guard([=] { gfx_pixel_cache_prepare(shape); });
}

// The first figure decides for all of them whether DrawMode counts. Saving and restoring the
// canvas keeps the mode from whatever is drawn next.
void gfx_draw_object(object_number shape, canvas& on) {
    const figures& items = gui_native<drawing>(shape).items;
    if (items.empty()) return;
    on.save();
    if (items.front()->takes_draw_mode()) on.mix(raster_op(pock_object_record(shape).settings.draw_mode));
    gfx_draw_likeness(shape, on);
    on.restore();
}

void gfx_draw_now(object_number shape) {
    const object_number parent = gui_parent_handle(shape);
    if (!pock_object_record(shape).settings.visible) return;
    const auto draw = [=](canvas& on) {
        gfx_heed_interrupts(on);
        gfx_draw_object(shape, on);
        // The canvas may outlive this call, and must not keep what gfx_heed_interrupts has put
        // there.
        on.gives_up = nullptr; // a printer's page lasts
    };
    if (gui_is(parent, c::bitmap)) return img_draw_on_bitmap(parent, draw);
    if (gui_is(parent, c::metafile)) return pane_draw_in_metafile(parent, gfx_object_box(shape), draw);
    if (gui_is(parent, c::printer)) return draw(prn_begin_document(parent).page());
    // Whether the shape still lives is asked only once the canvas is there, as draw reads the
    // shape's record.
    if (const window_canvas on = os_draw(gfx_surface_of(parent)); on && gui_is_live(shape)) draw(*on);
}

// It goes before the first of its siblings that lies in a higher layer.
void gfx_set_ontop(object_number shape) {
    const object_number parent = gui_parent_handle(shape);
    const int layer = pock_object_record(shape).settings.on_top;
    // First made the last child, then the walk goes back over the siblings until a shape of the
    // same or a lower layer. Other kinds of objects are stepped over. After siblings of layers 0,
    // 1 and 2, a new shape of layer 1 goes back past the 2 and is put before it. In the top layer
    // it simply stays last.
    gui_link_last_child(parent, shape);
    object_number higher = 0;
    for (const gui_record* other = &pock_object_record(shape); layer < top_layer && other->prev_sibling;) {
        other = &pock_object_record(other->prev_sibling);
        if (!gfx_is_shape(other->number)) continue;
        if (other->settings.on_top <= layer) break;
        higher = other->number;
    }
    if (higher) gui_insert_child_at(shape, gui_position_of(higher));
}

shape_units units_of(object_number shape) {
    return gfx_choose_converters(gui_parent_handle(shape), gui_get_coord(shape));
}

// Its life.

void check_layer(const gui_desc& given) { gui_require(given.on_top >= 0 && given.on_top <= top_layer); }

// Writes the root's RadiusMode into the circle, so a later change at the root doesn't alter it. As
// the mode then counts as given, circle_box also rounds the centre.
void settle_radius_mode(gui_desc& circle) {
    if (!circle.radius_mode_given) circle.radius_mode = pock_object_record(root_object).settings.radius_mode;
    circle.radius_mode_given = true;
}

void settle_marker_size(object_number marker) { // as high as a letter
    const shape_axis down = units_of(marker).down;
    const double size = down.to_units(win_font_or_usual(root_object)->metrics().height, measure::length);
    // The axis may run upwards, which would make the height negative, hence std::abs. On a parent
    // without any height the conversion has no meaning and 0 is stored, which marker_figure draws
    // at its least size.
    temp_entry value{pock_from_float(down.pixels == 0 ? 0 : std::abs(size))};
    gui_store(marker, prop::size, value);
}

// Works on the description alone, before create_shape gets the object. The figures are thrown
// away, as only the errors that arise while they are made matter here.
void gfx_prepare_graphic(gui_desc& desc) {
    check_layer(desc);
    if (desc.class_code == c::circle) settle_radius_mode(desc);
    gfx_class_pass(shape_reader(desc));
}

void create_shape(const creation& made) {
    const object_number shape = made.object;
    // The marker's usual size must be stored before the figures are made, since they read it.
    if (gui_is(shape, c::marker) && !gui_stored(shape, prop::size)) settle_marker_size(shape);
    gfx_pixel_cache_prepare(shape);
    if (made.given) gfx_set_ontop(shape);
    // An unnamed shape, or one on a parent that keeps what is drawn, is drawn at once. The others
    // appear when their marked area is next redrawn.
    const bool is_drawn_once =
        pock_object_record(shape).name == naming::none || gfx_keeps_what_is_drawn(gui_parent_handle(shape));
    if (is_drawn_once && (made.given || made.joins_parent)) gfx_draw_now(shape);
}

void shape_resource_changed(object_number shape, object_number resource) {
    const auto names_it = [=](prop::code code) {
        // A property that isn't stored is sorted out before its value is looked into.
        return gui_stored(shape, code) && pock_value_refers_to(gui_stored(shape, code), resource);
    };
    if (std::ranges::any_of(naming_pictures, names_it)) follow_surroundings(shape);
}

void gfx_rescale_geometry(object_number shape, double across, double down) {
    const shape_units units = units_of(shape);
    gui_convert_object_points(shape, [&](double value, direction along, measure what, double) {
        // Positions are scaled about the origin of their axis, lengths as they are. With the
        // origin at 100 and a factor of 2, position 150 becomes 200 and length 50 becomes 100.
        const double origin = what == measure::position ? units[along].origin : 0;
        return origin + (value - origin) * (along == direction::horizontal ? across : down);
    });
}

// Numbers in pixels are scaled when the shape is to follow its parent's size, relative ones when it is not.
void gfx_resize_object(object_number shape, extent from, extent to) {
    const gui_coord_mode coord = gui_get_coord(shape);
    const bool is_relative = coord == gui_coord_mode::prop || coord == gui_coord_mode::user;
    const bool lies_on_cells = gui_parent_is(shape, c::grid); // which keep their size
    // In the other two cases the numbers are right as they stand: pixels of a shape that stays
    // put, and relative numbers of one that follows. If the parent grows from 200 to 400, a pixel
    // position of 50 that follows becomes 100. A relative 25 that is to stay where it is becomes
    // 12.5, which is why from and to are swapped below.
    const bool is_scaled = !lies_on_cells && gui_follows_parent(pock_object_record(shape)) != is_relative;
    // An empty size would lead to a division by 0, or to numbers that no later size could bring
    // back.
    if (is_scaled && from != to && !rect::of(from).empty() && !rect::of(to).empty()) {
        if (is_relative) std::swap(from, to);
        const double across = double(to.width) / from.width;
        gfx_rescale_geometry(shape, across, double(to.height) / from.height);
        if (is_relative) gfx_rescale_line_width(shape, across);
    }
    // Made again even if no number has changed, since the same relative numbers now mean other
    // pixels.
    follow_surroundings(shape);
}

void convert_from(object_number shape, gui_coord_mode coord, const std::function<bool(prop::code)>& leave_alone = {}) {
    // The object must already have its new mode, as units_of asks for it; the old one comes in as
    // coord. Numbers go from the old units to pixels and from there to the new ones. That needs a
    // parent with some width and height, and is left out if the mode is the same but for its kind
    // of pixels.
    const shape_units old = gfx_choose_converters(gui_parent_handle(shape), coord), units = units_of(shape);
    if (gui_pixel_type(coord) == gui_get_coord(shape) || units.across.pixels == 0 || units.down.pixels == 0) return;
    // Lengths are measured from the points. If the points were given anew they are in the new
    // units already, and must be read with those even while the lengths are still in the old.
    const shape_units& of_points = leave_alone && leave_alone(prop::points) ? units : old;
    const auto convert = [&](double value, direction along, measure what, double anchor) {
        // The anchor in pixels is turned into both units, so that a length is measured from the
        // same place before and after.
        const double start = of_points[along].to_pixels(anchor, measure::position);
        const double pixels = old[along].to_pixels(value, what, old[along].to_units(start, measure::position));
        return units[along].to_units(pixels, what, units[along].to_units(start, measure::position));
    };
    gui_convert_object_points(shape, convert, leave_alone);
}

void coord_changed(object_number shape, gui_coord_mode from) {
    convert_from(shape, from);
    follow_surroundings(shape);
}

// Properties.

// Whether a given property shows in the drawing. Only those with codes below `before` count.
bool changes_drawing(const gui_desc& given, prop::code before = prop::code(prop::code_limit)) {
    // check_shape passes the code of the property it is called for, and so learns whether one with
    // a lower code has already had everything checked.
    for (unsigned code = 0; code < before; ++code)
        if (given.given(prop::code(code)) && !std::ranges::count(invisible, code)) return true;
    return false;
}

// Called for each of the given properties; the first one that changes the drawing has all of them checked together.
void check_shape(const property_change& change) {
    if (change.code == prop::on_top) check_layer(change.given);
    // The first is the given property with the lowest code among those that show. The reader takes
    // the new values together with the stored ones, so a change of Points and Size is judged as a
    // whole and not halfway.
    const bool is_first = !std::ranges::count(invisible, change.code) && !changes_drawing(change.given, change.code);
    if (is_first && gui_parent_is(change.object, c::metafile)) err_signal(err::nonce); // what is recorded stays
    if (is_first) gfx_class_pass(shape_reader(change.object, &change.given));
}

void gui_set_coord(const property_change& change) { // what is given with it is in the new units already
    const gui_coord_mode inherited = gui_get_coord(gui_parent_handle(change.object)), was = change.before.coord;
    if (change.given.coord == was) return;
    // The parent's mode is stored in place of inherit, so the numbers keep their meaning if the
    // parent changes later. It has to happen before convert_from, which reads the new mode from
    // the record.
    if (change.given.coord == gui_coord_mode::inherit) pock_object_record(change.object).settings.coord = inherited;
    convert_from(change.object, was == gui_coord_mode::inherit ? inherited : was,
                 [&](prop::code code) { return change.given.given(code); });
}

bool apply_to_shape(const property_change& change) {
    if (change.code == prop::coord) gui_set_coord(change);
    if (change.code == prop::on_top) gfx_set_ontop(change.object);
    return true;
}

// A Bitmap keeps what was drawn on it. A shape that changes is drawn there again only if OnTop is set to 2.
void finish_shape(object_number shape, const gui_desc& given) {
    // The figures are made first, so that a Bitmap gets the changed shape and not the former one.
    if (changes_drawing(given)) gfx_pixel_cache_prepare(shape);
    if (given.given(prop::on_top) && given.on_top == top_layer && gui_parent_is(shape, c::bitmap)) gfx_draw_now(shape);
}

// 12.6 reads back as 13, but the stored number keeps its fraction. An empty result leaves other
// properties and modes to the usual way of reading.
held gfx_get_property(const property_request& request) { // real pixels read back as whole numbers
    if (!std::ranges::count(gfx_geometry, request.code) || gui_get_coord(request.object) != gui_coord_mode::real_pixel)
        return {};
    return gui_convert_coord_value(request.object, request.code,
                                   [](double n, direction, measure, double) { return std::round(n); });
}

// One figure under the point is enough. The figures lie in the parent's pixels, so the point must
// be in them too.
bool hit(const point_query& query) {
    return std::ranges::any_of(gui_native<drawing>(query.object).items,
                               [&](const auto& item) { return item->covers(query.at); });
}

} // namespace

// create, finish and the routines for changed surroundings make the figures anew, whereas draw and
// hit only read them. destroy merely marks the area, so that what lay behind the shape is drawn
// again.
const class_routines shape_routines{.prepare = gfx_prepare_graphic,
                                    .create = create_shape,
                                    .check = check_shape,
                                    .finish = finish_shape,
                                    .resource_changed = shape_resource_changed,
                                    .draw = gfx_draw_object,
                                    .parent_resized = gfx_resize_object,
                                    .coord_changed = coord_changed,
                                    .font_changed = follow_surroundings,
                                    .destroy = gfx_invalidate_object,
                                    .get = gfx_get_property,
                                    .apply = apply_to_shape,
                                    .hit = hit};

// The box without the room for the outline. A shape with no width or height has nothing left after
// that, and its whole box is given instead.
rect gfx_object_body(object_number shape) {
    rect body;
    for (const auto& item : gui_native<drawing>(shape).items) body = body | item->bounds.shrunk(item->pen_room);
    return body.empty() ? gfx_object_box(shape) : body;
}

// Sets no DrawMode; gfx_draw_object does so before it calls this. Drawing that was given up stops
// between two figures.
void gfx_draw_likeness(object_number shape, canvas& on) {
    for (const auto& item : gui_native<drawing>(shape).items)
        if (!on.is_abandoned()) item->draw(on);
}

// Moves the stored numbers by a distance in pixels, whatever units they are in. A parent without
// width or height leaves nothing to convert with, so the shape stays. The moved shape also goes to
// the end of its layer.
void gfx_move_object_by(object_number shape, point by) {
    const shape_units units = units_of(shape);
    if (units.across.pixels == 0 || units.down.pixels == 0) return;
    gui_convert_object_points(shape, [&](double value, direction along, measure what, double anchor) {
        return units[along].moved(value, what, anchor, along == direction::horizontal ? by.x : by.y);
    });
    gfx_set_ontop(shape);
    gfx_pixel_cache_prepare(shape);
}

} // namespace zalvor
