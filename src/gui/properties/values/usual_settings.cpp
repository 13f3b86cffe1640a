/*
 * Builds the settings that an object starts with, from its class and its parent.
 * gui_default_settings fills in what is worked out alike for every class, then set_class_defaults
 * overrides single fields for the classes that differ. Small helpers hold what several classes
 * share, such as having no frame or filling the parent. A field that nobody sets keeps the initial
 * value that gui_settings gives it.
 */
#include "gui/properties/values/usual_settings.h"

#include "gui/classes/align_sides.h"
#include "gui/classes/class_tables.h"
#include "gui/objects/object_tree.h"
#include "gui/properties/values/keyword_lists.h"
#include "parts/dates/field_locale.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {
namespace {

using c = gui_class;

constexpr colour_spec button_face = colour_spec::of_system(15);
constexpr std::int32_t small_image = 16, tool_step = 10, tab_step = 24, bar_page = 22;
constexpr std::int32_t resizes_children = 1, drawn_on_top = 2;

// Sets both directions alike. A class that wants them to differ must assign the fields itself, as
// the track bar does with large_step.
void set_steps(gui_settings& s, std::int32_t small, std::int32_t large) {
    s.small_step = s.small_step_h = small;
    s.large_step = s.large_step_h = large;
}

void remove_frame(gui_settings& s) {
    s.moveable = s.sizeable = s.sys_menu = s.max_button = s.min_button = false;
    s.border = gui_border::none;
}

void fill_parent(gui_settings& s) {
    s.attach = attached_all_round;
    s.rows = 0;
    remove_frame(s);
}

// The alignment is set last and is the one thing in which bars differ here; the rest is a
// frameless object attached on all sides.
void make_bar(gui_settings& s, gui_align along) {
    fill_parent(s);
    s.bcol = button_face;
    s.align = along;
}

void gui_desc_reset_bar(gui_settings& s, object_number parent) {
    // A bar inside a CoolBar takes over the alignment of that CoolBar, and one outside goes to the
    // top.
    const gui_record* const cool_bar = pock_object_record_or_null(gui_ancestor_of_class(parent, c::cool_bar));
    make_bar(s, cool_bar ? cool_bar->settings.align : gui_align::top);
    s.auto_conf = resizes_children;
    s.image_height = s.image_width = small_image;
    set_steps(s, tool_step, bar_page);
}

void set_class_defaults(gui_settings& s, const gui_settings& parent, object_number parent_number) {
    switch (s.class_code) {
    case c::form:
    case c::html_renderer: s.moveable = s.sizeable = true; break;
    case c::sub_form:
        s.moveable = s.sizeable = true;
        // A SubForm stays movable and sizeable just inside an MDIClient. Elsewhere this undoes the
        // line above, so it must come after it, and takes away the border and the title buttons
        // too.
        if (parent.class_code != c::mdi_client) remove_frame(s);
        break;
    case c::mdi_client:
        fill_parent(s);
        // fill_parent sets the attachment but not this flag, so here the attachment counts as
        // given.
        s.attach_given = true;
        s.auto_conf = resizes_children;
        break;

    case c::tool_bar:
    case c::cool_bar:
    case c::tool_control: gui_desc_reset_bar(s, parent_number); break;
    case c::status_bar: make_bar(s, gui_align::bottom); break;
    case c::tab_bar:
        make_bar(s, gui_align::top);
        set_steps(s, tab_step, bar_page);
        break;
    case c::status_field: s.align = gui_align::top_left; break;
    // Depends on the parent's settings as they are at this moment; a later change of the parent's
    // alignment isn't followed here.
    case c::tab_btn: s.align = gui_opposite_align(parent.align); break;
    case c::cool_band: s.index = -1; break;

    case c::menu:
    case c::menu_item: s.align = gui_align::left; break;
    case c::separator:
        // Replaces the default style that gui_default_settings has already stored.
        if (parent.class_code == c::menu_bar) s.style_code = gui_style::vert;
        break;

    // Sets its alignment and then shares the first weekday of the locale with the calendar.
    case c::date_time_picker: s.align = gui_align::left; [[fallthrough]];
    case c::calendar: s.first_day = ctl_locale().first_weekday; break;

    case c::button: s.justify = gui_justify::none; break;
    case c::list:
    // Takes ⎕IO as it is when the settings are made.
    case c::file_box: s.index = quad_io(); break;
    case c::msg_box: s.is_default = 1; break;
    case c::rich_edit: s.wants_return = true; break;
    case c::property_sheet: s.help_button = true; break;
    case c::progress_bar: s.limit_min = s.thumb = 0; break;
    case c::track_bar:
        s.range = 20;
        s.large_step = 5;
        s.justify = gui_justify::right;
        break;
    // A spinner is aligned right and then gets the numeric field without decimals that an up_down
    // has.
    case c::spinner: s.align = gui_align::right; [[fallthrough]];
    case c::up_down:
        s.field_type = gui_field_type::numeric;
        s.decimals = 0;
        break;

    case c::font: s.coord = gui_coord_mode::pixel; break;
    case c::icon: s.image_height = s.image_width = 0; break;
    case c::image_list:
        s.coord = gui_coord_mode::real_pixel;
        s.image_height = s.image_width = small_image;
        break;
    case c::metafile:
        // Takes the parent's size, cut to whole numbers: a parent 200.7 high gives an image height
        // of 200.
        s.image_height = std::int32_t(parent.size_y);
        s.image_width = std::int32_t(parent.size_x);
        break;
    case c::locator:
        s.moveable = s.sizeable = true;
        set_steps(s, 1, 1);
        break;
    default: break;
    }
}

} // namespace

gui_edge_style gui_default_edge_style(gui_class of, gui_class parent) {
    constexpr class_set by_default{c::form,        c::metafile,     c::mdi_client,       c::status_bar,
                                   c::tab_btn,     c::tab_bar,      c::session,          c::grid,
                                   c::cool_bar,    c::cool_band,    c::property_sheet,   c::property_page,
                                   c::tab_control, c::tool_control, c::active_x_control, c::button};
    // Used twice: for the exception inside a Grid and as part of the recessed classes. A class
    // added here changes both.
    constexpr class_set fields{c::edit,     c::combo,       c::rich_edit,       c::spinner,
                               c::combo_ex, c::button_edit, c::date_time_picker};
    constexpr class_set recessed{fields, c::list, c::sm, c::status_field};
    constexpr class_set raised{c::msg_box, c::file_box, c::printer, c::tool_bar};
    // Must come first, because these classes also appear in the sets tested below. An Edit is
    // recessed on a Form but has no edge in a Grid.
    if (parent == c::grid && (of == c::button || fields.has(of))) return gui_edge_style::none;
    if (by_default.has(of)) return gui_edge_style::by_default;
    if (recessed.has(of)) return gui_edge_style::recess;
    if (raised.has(of)) return gui_edge_style::plinth;
    return of == c::group ? gui_edge_style::groove : gui_edge_style::none;
}

gui_settings gui_default_settings(gui_class of, std::int32_t parent) {
    // Stands in for the parent's settings when there is no parent record. It is static so that the
    // reference below stays valid.
    static constexpr gui_settings of_no_parent;
    const gui_record* const owner = pock_object_record_or_null(parent);
    const gui_settings& above = owner ? owner->settings : of_no_parent;
    gui_settings s;
    s.class_code = of;
    s.style_code = gui_default_style(of);
    s.edge_style = gui_default_edge_style(of, above.class_code);
    s.on_top = gui_is_graphic(of) ? drawn_on_top : 0;
    s.dock_show_caption = of != c::cool_band && of != c::tool_control;
    s.undocks_to_root = parent == root_object;
    // Must come last: it switches on the class code set above, and its overrides, such as the
    // style of a separator, would otherwise be overwritten.
    set_class_defaults(s, above, parent);
    return s;
}

} // namespace zalvor
