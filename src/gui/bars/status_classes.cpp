/*
 * Makes the windows of tool bars and status bars, and draws status fields as rectangles on their
 * parent. A bar's procedure paints its border and leaves other messages to the scroll strip. A
 * field that changes has its place painted again, and one that is moved or resized also has the
 * strips of its parent laid out anew.
 */
#include "gui/bars/status_classes.h"

#include "gui/bars/edge_bars.h"
#include "gui/bars/scroll_strip.h"
#include "gui/bars/status_styles.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/common/window_class.h"
#include "gui/dragging/object_dragging.h"
#include "gui/events/methods.h"
#include "gui/fonts/object_fonts.h"
#include "gui/objects/object_inherit.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "gui/places/edges.h"
#include "gui/places/places.h"
#include "gui/properties/values/colour_values.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/text_values.h"
#include "gui/windows/initial_rect.h"
#include "gui/windows/object_look.h"
#include "gui/windows/placement.h"
#include "platform/windows/look.h"

namespace zalvor {

namespace {

reply bar_procedure(object_number bar, message& m) {
    const auto* const paint = m.as<msg::paint>();
    if (!paint) return win_scroll_strip_procedure(bar, m);
    gfx_draw_3d_border(paint->on, gui_get_rect(bar), gui_get_border_style(bar));
    return 0;
}

void create_bar(const creation& made) { gui_create_window(made.object, {}, bar_procedure); }

colour ink_of(const gui_record& field) {
    // The bar's FCol serves a field that has none of its own. If the field has one, or neither
    // has, gui_object_fg_colour decides.
    const std::optional<colour> of_bar = gui_colour_of_spec(gui_parent_record(field)->settings.fcol);
    return of_bar && !gui_colour_of_spec(field.settings.fcol) ? *of_bar : gui_object_fg_colour(field.number);
}

// The Text follows the Caption.
void draw_texts(const gui_record& field, canvas& on, rect area) {
    constexpr text_layout in_one_line{.down = alignment::centre, .one_line = true};
    const text_style style{win_font_or_usual(field.number), ink_of(field)};
    const std::u32string caption = gui_stored_text(field.number, prop::caption);
    on.text(area, caption, style, in_one_line);
    // The Text starts where the Caption ends: a caption 40 wide in an area that starts at 2 puts
    // it at 42.
    on.text(area.shrunk({.left = style.face->width(caption)}), gui_stored_text(field.number, prop::text), style,
            in_one_line);
}

void win_draw_status_field(object_number object, canvas& on) {
    constexpr margins round_the_text{.left = 2, .right = 2};
    const gui_record& field = pock_object_record(object);
    const rect place = gui_object_pixel_rect(object), inside = rect::of(place.size());
    on.save();
    // From here on the field's corner is the origin. The clip keeps long texts and pictures off
    // the neighbouring fields, and the restore at the end undoes both.
    on.translate(place.corner());
    on.clip(inside);
    if (const std::optional<colour> ground = gui_colour_of_spec(field.settings.bcol)) on.fill(inside, *ground);
    gfx_paint_background_picture(object, on);
    // A border style whose width is 0 would otherwise leave no mark, so a line is drawn just
    // inside the field.
    if (field.settings.border != gui_border::none && gui_border_width(object) == 0)
        on.outline(inside, os_system_colour(system_colour::window_frame));
    draw_texts(field, on, inside.shrunk(round_the_text));
    on.restore();
}

void create_field(const creation& made) {
    gui_move_object(made.object, gui_initial_rect(made.object));
    evt_update_status_field(made.object);
}

void finish_field(object_number field, const gui_desc& given) {
    if (given.given(prop::style)) evt_update_status_field(field);
    gui_invalidate_object_rect(field);
    // A new edge style repaints the whole window of the parent, not just the field's own place.
    if (given.given(prop::edge_style)) os_invalidate(gui_parent_window(field));
    // The furthest edge among the children decides whether a strip shows and how far it scrolls,
    // and this field may have become that edge or ceased to be it.
    if (given.given(prop::posn) || given.given(prop::size)) win_layout_children(gui_parent_handle(field));
}

bool field_method(method_call& call) {
    if (call.number == gui_event::expose) evt_update_status_field(call.object);
    return call.number == gui_event::expose;
}

} // namespace

const class_routines tool_bar_routines{.base = &scrolling_bar_routines, .create = create_bar};

// The window must exist by now: create_bar makes it, reached through the base. Pushed afterwards,
// the size grip's procedure gets messages before bar_procedure does.
const class_routines status_bar_routines{.base = &tool_bar_routines, .create = [](const creation& made) {
                                             os_push_procedure(gui_object_hwnd(made.object), ctl_size_grip_procedure);
                                         }};

const class_routines status_field_routines{
    .base = &dragged_rectangles,
    .create = create_field,
    .finish = finish_field,
    .resource_changed = [](object_number field, object_number) { gui_invalidate_object_rect(field); },
    .draw = win_draw_status_field,
    .font_changed = gui_invalidate_object_rect,
    .method = field_method};

} // namespace zalvor
