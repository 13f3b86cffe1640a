/*
 * Works out the edge style and the coordinate mode that really apply to an object, by climbing
 * through its parents at each call. Nothing is stored back in the records, so a change higher up
 * shows at the next question. What Pixel means is one choice for the whole process, held in
 * pixel_type, which gui_pixel_type reads and gui_set_pixel_type exchanges.
 */
#include "gui/objects/object_inherit.h"

#include "codes/err.h"
#include "gui/objects/object_tree.h"
#include "memory/values/pockutil.h"
#include "runtime/settings/settings.h"

namespace zalvor {

namespace {

constexpr std::string_view scaled_name = "ScaledPixel", real_name = "RealPixel";

// Reads the configuration once, at the first use; any value but the exact "ScaledPixel" means
// RealPixel. It returns a reference so that the choice can be replaced later.
gui_coord_mode& pixel_type() {
    static gui_coord_mode type =
        cfg_get_setting("ZALVOR_PIXEL_TYPE") == scaled_name ? gui_coord_mode::scaled_pixel : gui_coord_mode::real_pixel;
    return type;
}

// Works for any setting whose type has an `inherit` value. Null when the climb meets no other
// value.
template <class Value> const gui_record* first_with_own(object_number object, Value gui_settings::* setting) {
    return pock_object_record_or_null(
        gui_find_ancestor(object, [=](const gui_record& at) { return at.settings.*setting != Value::inherit; }));
}

// The nearest window, Printer or Metafile decides. The comparison of kinds relies on the order of
// record_kind: what stands up to `window` counts as a window. True also when the climb finds
// nothing.
bool prn_on_window(object_number object) {
    const object_number surface = gui_find_ancestor(object, [](const gui_record& at) {
        return at.kind <= record_kind::window || at.class_code == gui_class::printer ||
               at.class_code == gui_class::metafile;
    });
    return !gui_is(surface, gui_class::printer) && !gui_is(surface, gui_class::metafile);
}

} // namespace

gui_edge_style gui_get_edge_style(object_number object) {
    // The climb ends at the first `none`, at a Session or at the top. A Form with `none` thus
    // suppresses the recess of a Button in it, while nothing above a Session has a say.
    const gui_record* const last = pock_object_record_or_null(gui_find_ancestor(object, [](const gui_record& at) {
        return at.settings.edge_style == gui_edge_style::none || at.class_code == gui_class::session || !at.parent;
    }));
    if (!last || last->settings.edge_style == gui_edge_style::none) return gui_edge_style::none;
    return pock_object_record(object).settings.edge_style;
}

gui_edge_style gui_get_border_style(object_number object) {
    const gui_edge_style edge = gui_get_edge_style(object);
    if (edge == gui_edge_style::by_default) return gui_edge_style::none;
    // A recess on an object with a window of its own adds nothing outside it; a Group is the
    // exception and keeps it, as do objects without a window.
    const bool has_its_own = edge == gui_edge_style::recess && pock_object_record(object).kind == record_kind::window &&
                             !gui_is(object, gui_class::group);
    return has_its_own ? gui_edge_style::none : edge;
}

gui_coord_mode gui_get_coord(object_number object) {
    const gui_record* const owner = first_with_own(object, &gui_settings::coord);
    if (!owner) return gui_coord_mode::prop;
    const gui_coord_mode coord = gui_pixel_type(owner->settings.coord);
    // The surface is judged from the object that sets the mode, not from the one asked about.
    // ScaledPixel set below a Printer or Metafile counts as RealPixel.
    return coord == gui_coord_mode::scaled_pixel && !prn_on_window(owner->number) ? gui_coord_mode::real_pixel : coord;
}

gui_coord_mode gui_pixel_type(gui_coord_mode coord) { return coord == gui_coord_mode::pixel ? pixel_type() : coord; }

action gui_set_pixel_type() {
    if (!reg.right->is_character()) err_signal(err::domain);
    if (reg.right->rank() != 1) err_signal(err::rank);
    const std::string name = pock_to_utf8(reg.right.get());
    if (name != scaled_name && name != real_name) err_signal(err::domain);
    // Both names were checked above, so whatever is not ScaledPixel is RealPixel here. The
    // exchange yields the former choice for the answer.
    const gui_coord_mode former =
        std::exchange(pixel_type(), name == scaled_name ? gui_coord_mode::scaled_pixel : gui_coord_mode::real_pixel);
    return give(pock_from_bytes(former == gui_coord_mode::scaled_pixel ? scaled_name : real_name));
}

} // namespace zalvor
