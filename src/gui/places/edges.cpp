/*
 * Works out how wide an object's three-dimensional border is and paints it in the system's
 * highlight and shadow colours. The edge style settles the usual width and which colour comes
 * first, and it decides between nested bevel rings and an etched frame. gfx_draw_child_border
 * joins the two for a parent that paints around its child.
 */
#include "gui/places/edges.h"

#include "gui/classes/class_rows.h"
#include "gui/objects/object_inherit.h"
#include "gui/places/places.h"
#include "platform/windows/look.h"

namespace zalvor {

namespace {

void draw_bevel(canvas& on, rect r, system_colour top_left, system_colour bottom_right) {
    on.fill({r.left, r.top, r.right, r.top + 1}, os_system_colour(top_left));
    on.fill({r.left, r.top, r.left + 1, r.bottom}, os_system_colour(top_left));
    // Painted after the top and left strips, so the top right and bottom left corners take this
    // colour.
    on.fill({r.left, r.bottom - 1, r.right, r.bottom}, os_system_colour(bottom_right));
    on.fill({r.right - 1, r.top, r.right, r.bottom}, os_system_colour(bottom_right));
}

// Outlines of one size, each a pixel further down and to the right.
void draw_etched_frame(canvas& on, rect outer, int width, system_colour first, system_colour second) {
    // For width 4 the outline is 3 pixels smaller; steps 0 and 1 take the first colour, 2 and 3
    // the second, and the last one ends at the far corner of outer. An odd width loses one step,
    // so both colours get equally many.
    const rect outline = outer.shrunk({0, 0, width - 1, width - 1});
    for (int step = 0; step < width / 2 * 2 && !on.is_abandoned(); ++step)
        on.outline(outline.moved({step, step}), os_system_colour(step < width / 2 ? first : second));
}

} // namespace

int gui_edge_width(gui_edge_style style) {
    using enum gui_edge_style;
    return style == groove || style == ridge ? 2 : style == plinth || style == recess || style == shadow;
}

int gui_border_width(object_number object) { return gui_edge_width(gui_get_border_style(object)); }

int gui_outer_border_width(object_number object) {
    using enum gui_class;
    constexpr class_set with_their_own{form, sub_form, group, tool_bar, status_bar, tab_btn};
    return with_their_own.has(pock_object_record(object).class_code) ? 0 : gui_border_width(object);
}

void gfx_draw_3d_border(canvas& on, rect outer, gui_edge_style style, int width) {
    constexpr system_colour light = system_colour::button_highlight, dark = system_colour::button_shadow;
    const bool rises = style == gui_edge_style::plinth || style == gui_edge_style::ridge;
    const auto [first, second] = rises ? std::pair(light, dark) : std::pair(dark, light);
    if (width == 0) width = gui_edge_width(style);
    if (gui_edge_width(style) > 1)
        return draw_etched_frame(on, outer, std::max(width, etched_line_width), first, second);
    // Each ring lies one pixel further in, and the loop ends early once a small rectangle has no
    // room left.
    for (int ring = 0; ring < width && !outer.shrunk(ring).empty() && !on.is_abandoned(); ++ring)
        draw_bevel(on, outer.shrunk(ring), first, second);
}

void gfx_draw_child_border(canvas& of_parent, object_number child) {
    // A width of 0 must not be passed on: gfx_draw_3d_border would take it as the style's own and
    // draw a border round a container as well.
    if (const int width = gui_outer_border_width(child); width > 0)
        gfx_draw_3d_border(of_parent, gui_object_pixel_rect(child).grown(width), gui_get_border_style(child));
}

} // namespace zalvor
