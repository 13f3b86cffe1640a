/*
 * Sets, copies and shows the properties of GUI objects by way of one constant table, whose rows
 * say how a property is read, where it lives and what is checked afterwards. Setting looks up the
 * row by code and class, stores the value in the gui_desc as an array or in fields of its
 * settings, lets the class judge it and marks the property as given. Properties that the class
 * treats as style choices bypass their rows and go to the style words instead. The other functions
 * use the same lookup, so that setting, copying and showing agree on where a value is.
 */
#include "gui/properties/setter.h"

#include "codes/messages/object_messages.h"
#include "gui/classes/codes/bar_codes.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/foreign_codes.h"
#include "gui/classes/codes/frame_codes.h"
#include "gui/classes/codes/grid_codes.h"
#include "gui/classes/codes/media_codes.h"
#include "gui/classes/codes/net_codes.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/picker_codes.h"
#include "gui/classes/codes/print_codes.h"
#include "gui/classes/codes/scroll_codes.h"
#include "gui/classes/codes/session_codes.h"
#include "gui/classes/codes/shape_codes.h"
#include "gui/classes/codes/view_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/objects/class_routines.h"
#include "gui/objects/object_names.h"
#include "gui/properties/bindings.h"
#include "gui/properties/style_words.h"
#include "gui/properties/values/array_forms.h"
#include "gui/properties/values/graphic_forms.h"
#include "gui/properties/values/print_forms.h"
#include "gui/properties/values/setting_forms.h"

#include <algorithm>

namespace zalvor {
namespace {

using s = gui_settings;
using c = gui_class;

// How a property is handled.
struct handling {
    // Stays none for rows made with `by`: they may fill fields, but gui_home_of names neither the
    // settings nor an array as their place.
    property_home home = property_home::none;
    // A plain function pointer, not a std::function, so that the whole table can be constexpr.
    // Lambdas without captures convert to it. It is null where `array` does the checking.
    void (*parse)(gui_desc&, slot& value) = nullptr;
    // Copies just the fields named in the row. What `then` changes besides, such as the height
    // that Rows clears, is not copied along with the property.
    void (*copy)(const s& from, s& to) = nullptr;
    // Null for arrays and for routines of their own, for which gui_setting_value returns an empty
    // result.
    held (*show)(const s&) = nullptr;
    // When this is set, gui_set_property checks and keeps the value as an array and looks at
    // neither `parse` nor `then`.
    const array_form* array = nullptr;
    // Runs only after `parse`, so a step attached to a `kept` row would never be called.
    void (*then)(gui_desc&) = nullptr; // what else is checked, or follows, once it is parsed

    // Gives a copy with the step attached, which lets a row read as form, then check. There is
    // room for one step: a second >> would replace the first, so two checks have to be joined in
    // one function, as height_follows_rows does.
    constexpr handling operator>>(void (*next)(gui_desc&)) const { return {home, parse, copy, show, array, next}; }
};

// Without fields the fold is empty and the function does nothing, which is why both parameters may
// be unused. Arrays without companion fields get this form.
template <auto... Field> void copy_fields([[maybe_unused]] const s& from, [[maybe_unused]] s& to) {
    ((to.*Field = from.*Field), ...);
}

// In these fields of the settings.
template <class Form, auto... Field>
constexpr handling in{property_home::settings, [](gui_desc& desc, slot& value) { Form::read(value, desc.*Field...); },
                      copy_fields<Field...>, [](const s& of) { return Form::show(of.*Field...); }};

// The yes-or-no case of `in`, short because so many rows need it.
template <auto Field> constexpr handling flag = in<form::boolean, Field>;
// For a state that can be read but not stored by setting. With `parse` and `copy` null,
// gui_set_property changes no field, though it still marks the property as given, and
// gui_setting_value reads the field as for any flag.
template <auto Field> constexpr handling shown_flag{property_home::settings, nullptr, nullptr, flag<Field>.show};

// As an array, whose check may also fill these fields.
template <auto... Field> constexpr handling kept(const array_form& form) {
    // The array itself is kept in the gui_desc under the property's code. The fields are those
    // that the form's check fills from the value; they are named here so that gui_copy_setting
    // takes them along. For the Caption that is text_is_matrix.
    return {property_home::array, nullptr, copy_fields<Field...>, nullptr, &form};
}

// By a routine of its own, which may fill these fields.
template <auto... Field> constexpr handling by(void (*parse)(gui_desc&, slot&)) {
    // The home stays none and nothing is shown, so gui_setting_value gives an empty result for
    // such a property. Fields that the routine fills must be named, or gui_copy_setting would
    // leave them behind.
    return {property_home::none, parse, copy_fields<Field...>};
}

// Has the signature of `parse`, so that a row can refuse every value with an error of its choice.
// DevCaps is a DOMAIN ERROR this way, TextSize a NONCE ERROR.
template <err::number Error> void refusal(gui_desc&, slot&) { err_signal(Error); }

// The name of an OCXClass makes one of its controls.
bool is_class_of_controls(gui_desc& desc, const slot& value) {
    const object_number named = pock_object_of_value(value.value);
    // Only a new object can become a control this way. The name of a built-in class wins over an
    // OCXClass object of the same name, so such an object can't hide the class.
    if (desc.object || !gui_is(named, c::ocx_class) || gui_find_class(pock_to_u16(value.value.get()))) return false;
    temp_entry class_name{pock_share(gui_stored(named, prop::class_name))};
    gui_desc_reset(desc, c::ocx_control);
    // Kept only after the reset, so that the reset can't touch it.
    desc.keep(prop::class_name, class_name);
    return true;
}

// Type decides which rows apply to all later properties, since they are looked up with the class
// found here. A text is first tried as the name of an OCXClass; if it is one, the class is settled
// there and the value isn't parsed as a type.
void set_type(gui_desc& desc, slot& value) {
    if (value->is_character() && is_class_of_controls(desc, value)) return;
    // Classes that can't be asked for by their type name. An OCXControl comes about through the
    // name of its OCXClass, in the step above.
    constexpr class_set not_by_name{c::session, c::name_space, c::ocx_control, c::vbx_control};
    const gui_class named = gui_parse_type(value.value);
    gui_require(!not_by_name.has(named));
    // For an existing object the value is still parsed and checked, but has no further effect.
    if (!desc.object) gui_desc_reset(desc, named); // an object that exists keeps its class
}

void bind_events(gui_desc& desc, slot& value) { gui_set_event_prop(desc.bindings, value, desc.object); }

// Replaces the bindings as a whole, where bind_events works on those already there. An empty value
// therefore leaves the object without any.
void bind_all_events(gui_desc& desc, slot& value) {
    desc.bindings.release();
    if (!gui_is_empty(value.value)) bind_events(desc, value);
}

// Anything that isn't an object of the class Of gives 0, for no active child, and no error. The
// name and the object form of the property share this routine and the same field.
template <gui_class Of> void set_active_child(gui_desc& desc, slot& value) {
    const object_number named = pock_object_of_value(value.value);
    desc.active_child = gui_is(named, Of) ? named : 0;
}

// Cell coordinates make sense only inside a Grid. The check reads the parent from the gui_desc, so
// the parent must be set there before Coord is.
void check_coord(gui_desc& desc) { gui_require(desc.coord != gui_coord_mode::cell || gui_is(desc.parent, c::grid)); }

// FontCoord is read with the same words into the same field as Coord, but only the three kinds of
// pixels are allowed, so the others are refused here after the reading.
void check_pixel_coord(gui_desc& desc) {
    using enum gui_coord_mode;
    gui_require(desc.coord == pixel || desc.coord == scaled_pixel || desc.coord == real_pixel);
}

// AlignWords holds the words of several classes, so each row names the ones its class accepts; the
// fold is true if the value equals one of them. A MenuItem, for example, takes left and right
// only.
template <gui_align... Allowed> void aligned(gui_desc& desc) { gui_require(((desc.align == Allowed) || ...)); }

// A dialog frame changes the defaults of the buttons, the sizing and the edge, but never what the
// program gave itself. A Sizeable set before Border is marked as given and is left alone; one set
// after Border simply overwrites the default. The result is the same in either order.
void frame_follows_border(gui_desc& desc) {
    if (desc.border != gui_border::dialog_frame) return;
    if (!desc.given(prop::min_button)) desc.min_button = false;
    if (!desc.given(prop::max_button)) desc.max_button = false;
    if (!desc.given(prop::sizeable)) desc.sizeable = false;
    if (!desc.given(prop::edge_style)) desc.edge_style = gui_edge_style::dialog;
}

void height_follows_rows(gui_desc& desc) {
    // The order decides which error is raised: ¯40000 is outside 16 bits and gets a LIMIT ERROR,
    // while ¯5 passes this line and is refused by the next one.
    gui_require(desc.rows >= -INT16_MAX && desc.rows <= INT16_MAX, err::limit);
    gui_require(desc.rows >= 0);
    // The number of rows now determines the height, so a height given earlier is dropped. A Size
    // that is set after Rows fills the field again, so here the order of the two matters.
    desc.size_y = coordinate_not_given;
}

// The field is a template argument, so that one check serves both directions. The highest value is
// the same for all classes, but the lowest differs: a Grid goes by bar_always, the others by
// without_bar.
template <auto Field> void check_scrolling(gui_desc& desc) {
    const std::int32_t lowest = desc.class_code == c::grid ? scrolling::bar_always : scrolling::without_bar;
    if (desc.*Field < lowest || desc.*Field > scrolling::none)
        err_signal(err::domain, why::scroll_property_out_of_range);
}

// Equal ends are allowed: 5 5 passes and 6 5 is refused. Outside the spinners, Limits keeps its
// upper end in `range`, the field that Range fills too, so whichever of the two is set last holds.
template <auto Low, auto High> void ascending(gui_desc& desc) { gui_require(desc.*Low <= desc.*High); }

// Only the distance counts, not the direction, so a range may run backwards: 10 0 passes, while 1
// 1 is refused. The comparison is with a small number rather than zero, so ends that differ by
// 1e-15 count as equal.
template <auto Start, auto End> void apart(gui_desc& desc) {
    constexpr double least = 1e-14;
    gui_require(std::abs(desc.*End - desc.*Start) > least);
}

// Runs on the values as the index form has stored them, where 0 is the lowest allowed for either
// one.
void check_cell_index(gui_desc& desc) { gui_require(desc.index_row >= 0 && desc.index_col >= 0); }

// Ties a code, and if need be a set of classes, to a handling. The two constructors let the table
// leave out the set; `only` is then empty and the row fits every class. Several rows may share a
// code, and they are tried in the order in which they stand.
struct property_row {
    constexpr property_row(prop::code property, handling as) : code(property), how(as) {}
    constexpr property_row(prop::code property, class_set of, handling as) : code(property), only(of), how(as) {}
    prop::code code;
    std::optional<class_set> only;
    handling how;
};

// These classes work with real numbers in fields of their own, so they have separate rows for
// Thumb, Step and Limits.
constexpr class_set spinners{c::up_down, c::spinner};

namespace table {
using namespace form;
using form::colour, form::cursor, form::font, form::index;

// By ascending code; the first row that fits the class holds. To set a property without a row is a NONCE ERROR.
// clang-format off
constexpr property_row rows[] = {
    {prop::type, by(set_type)},
    {prop::caption, kept<&s::text_is_matrix>(caption)},
    {prop::split_obj1, kept(object)},
    {prop::split_obj2, kept(object)},
    {prop::html, kept(html)},
    {prop::values, kept(any_matrix)},
    {prop::p_name, kept(one_row)},
    {prop::base_class, kept(one_row)},
    {prop::class_name, kept(class_name)},
    {prop::constructor_args, kept(anything)},
    {prop::interfaces, kept(interface_names)},
    {prop::interval, in<milliseconds, &s::interval>},
    {prop::items, kept<&s::items_are_matrix>(list_items)},
    {prop::spinner_items, kept(spinner_items)},
    {prop::text, {c::text}, kept(any_text)},
    {prop::text, kept<&s::text_is_matrix>(shown_text)},
    {prop::posn, in<up_to_two<coordinate>, &s::posn_y, &s::posn_x>},
    {prop::points, kept(points)},
    {prop::marker_style, kept(marker_styles)},
    {prop::size, {c::ellipse, c::rect}, kept(pairs)},
    {prop::size, {c::marker}, kept(lengths)},
    {prop::size, {c::font}, in<int16, &s::font_height>},
    {prop::size, in<pair<length>, &s::size_y, &s::size_x>},
    {prop::url, kept(url)},
    {prop::current_color, in<colour, &s::current_color>},
    {prop::default_colors, kept(colour_matrix)},
    {prop::custom_colors, kept(custom_colours)},
    {prop::radius, {c::rect}, kept(corner_pairs)},
    {prop::radius, kept(reals_or_zero)},
    {prop::shape_f_col, kept(shape_colours)},
    {prop::shape_b_col, kept(shape_colours)},
    {prop::start, kept(reals_or_zero)},
    {prop::end, kept(reals_or_zero)},
    {prop::arc_mode, kept(reals_or_zero)},
    {prop::l_style, {c::locator}, in<whole<0, 6>, &s::line_style>},
    {prop::l_style, kept(reals_or_zero)},
    {prop::l_width, kept(line_widths)},
    {prop::f_style, kept(fill_styles)},
    {prop::fill_col, kept(fill_colours)},
    {prop::dev_caps, by(refusal<err::domain>)},
    {prop::v_align, kept(vertical_alignments)},
    {prop::h_align, kept(reals_or_zero)},
    {prop::directory, kept(directory)},
    {prop::target, kept(directory)},
    {prop::start_in, kept(directory)},
    {prop::filters, kept(file_filters)},
    {prop::file, kept(file)},
    {prop::bits, kept(colour_indexes)},
    {prop::c_map, kept(colour_table)},
    {prop::mask, kept(mask)},
    {prop::hot_spot, in<pair<count16>, &s::hot_spot_y, &s::hot_spot_x>},
    {prop::file_mode, in<keyword<file_mode_words>, &s::file_mode>},
    {prop::style, in<class_style, &s::class_code, &s::style_code>},
    {prop::btns, kept<&s::buttons>(button_words)},
    {prop::keep_bits, flag<&s::keep_bits>},
    {prop::image_size, in<pair<count16>, &s::image_height, &s::image_width>},
    {prop::coord, in<keyword<coord_words>, &s::coord> >> check_coord},
    {prop::real_size, in<pair<int32>, &s::real_height, &s::real_width>},
    {prop::rows, in<int32, &s::rows> >> height_follows_rows},
    {prop::align, {c::menu, c::menu_item, c::date_time_picker},
     in<keyword<align_words>, &s::align> >> aligned<gui_align::left, gui_align::right>},
    {prop::align, {c::edit},
     in<keyword<align_words>, &s::align> >> aligned<gui_align::none, gui_align::center, gui_align::centre>},
    {prop::align, in<keyword<align_words>, &s::align>},
    {prop::state, {c::form, c::sub_form, c::session}, in<whole<0, gui_state::maximised>, &s::state>},
    {prop::state, in<whole<0, 1>, &s::state>},
    {prop::is_default, {c::msg_box}, in<whole<1, 3>, &s::is_default>},
    {prop::is_default, in<whole<0, 1>, &s::is_default>},
    {prop::cancel, flag<&s::cancel>},
    {prop::border, {c::form}, in<whole<0, gui_border::tool_frame>, &s::border> >> frame_follows_border},
    {prop::border, {c::sub_form}, in<whole<0, gui_border::dialog_frame>, &s::border> >> frame_follows_border},
    {prop::border, in<whole<0, gui_border::plain>, &s::border>},
    {prop::justify, in<keyword<justify_words>, &s::justify>},
    {prop::active, flag<&s::active>},
    {prop::visible, flag<&s::visible>},
    {prop::local_addr, kept(any_text)},
    {prop::local_port, kept(anything)},
    {prop::remote_addr, kept(any_text)},
    {prop::remote_port, kept(anything)},
    {prop::socket_style, kept(any_text)},
    {prop::event, {c::net_client, c::net_control}, kept(named_handlers)},
    {prop::event, by(bind_events)},
    {prop::all_events, by(bind_all_events)},
    {prop::local_addr_name, kept(any_text)},
    {prop::local_port_name, kept(any_text)},
    {prop::remote_addr_name, kept(any_text)},
    {prop::remote_port_name, kept(any_text)},
    {prop::drag_items, flag<&s::drag_items>},
    {prop::view, in<keyword<view_words>, &s::view>},
    {prop::auto_arrange, flag<&s::auto_arrange>},
    {prop::header, flag<&s::header>},
    {prop::wrap_labels, flag<&s::wrap>},
    {prop::depth, kept(depths)},
    {prop::indents, kept(counts)},
    {prop::has_lines, in<whole<0, 2>, &s::has_lines>},
    {prop::has_buttons, flag<&s::has_buttons>},
    {prop::edit_labels, flag<&s::edit_labels>},
    {prop::image_list_obj, kept(objects)},
    {prop::report_info, kept(any_matrix)},
    {prop::report_col_titles, kept(titles)},
    {prop::image_indexes, kept(indexes)},
    {prop::sel_image_index, kept(indexes)},
    {prop::report_image_index, kept(index_matrix)},
    {prop::report_b_col, kept(colour_matrix)},
    {prop::header_image_list, kept(objects)},
    {prop::header_image_index, kept(index_vector)},
    {prop::has_apply, flag<&s::has_apply>},
    {prop::has_help, flag<&s::has_help>},
    {prop::page_active, by<&s::active_child>(set_active_child<c::property_page>)},
    {prop::page_active_object, by<&s::active_child>(set_active_child<c::property_page>)},
    {prop::first_day, in<unless_empty<whole<0, 6>>, &s::first_day>},
    {prop::max_sel_count, in<positive16, &s::max_sel_count>},
    {prop::sel_date, in<up_to_two<or_empty<day>>, &s::sel_date, &s::sel_date_end>},
    {prop::date_time, kept(form::date_time)},
    {prop::min_date, in<day, &s::min_date>},
    {prop::max_date, in<day, &s::max_date>},
    {prop::calendar_cols, kept(calendar_colours)},
    {prop::today, in<or_empty<day>, &s::today>},
    {prop::has_today, flag<&s::has_today>},
    {prop::circle_today, flag<&s::circle_today>},
    {prop::week_numbers, flag<&s::week_numbers>},
    {prop::month_delta, in<or_empty<int16>, &s::month_delta>},
    {prop::date_field_type, in<keyword<date_field_words>, &s::date_field_type>},
    {prop::custom_format, kept(format_texts)},
    {prop::thumb, {c::scroll, c::track_bar}, in<int16, &s::thumb>},
    {prop::thumb, {c::progress_bar}, in<int32, &s::thumb>},
    {prop::thumb, spinners, in<real, &s::spin_thumb>},
    {prop::thumb, in<pair<int32, positive16>, &s::thumb, &s::thumb_h>},
    {prop::range, {c::scroll}, in<count16, &s::range>},
    {prop::range, in<pair<count16, positive16>, &s::range, &s::range_h>},
    {prop::step, {c::scroll, c::track_bar, c::locator}, in<pair<int16>, &s::small_step, &s::large_step>},
    {prop::step, {c::progress_bar}, in<int32, &s::small_step>},
    {prop::step, spinners, in<real, &s::spin_step>},
    {prop::step,
     in<items<4, int16, int16, int16, int16>, &s::small_step, &s::large_step, &s::small_step_h, &s::large_step_h>},
    {prop::v_scroll, in<int16, &s::vscroll> >> check_scrolling<&s::vscroll>},
    {prop::h_scroll, in<int16, &s::hscroll> >> check_scrolling<&s::hscroll>},
    {prop::wrap, flag<&s::wrap>},
    {prop::limits, spinners,
     in<items<1, real, real>, &s::spin_min, &s::spin_max> >> ascending<&s::spin_min, &s::spin_max>},
    {prop::limits, {c::progress_bar},
     in<pair<count32>, &s::limit_min, &s::range> >> ascending<&s::limit_min, &s::range>},
    {prop::limits, in<pair<int32>, &s::limit_min, &s::range> >> ascending<&s::limit_min, &s::range>},
    {prop::sel_items, kept(item_selection)},
    {prop::sel_text, kept(text_selection)},
    {prop::sel_range, in<pair<int32>, &s::sel_start, &s::sel_end>},
    {prop::sizeable, flag<&s::sizeable>},
    {prop::moveable, flag<&s::moveable>},
    {prop::sys_menu, flag<&s::sys_menu>},
    {prop::max_button, flag<&s::max_button>},
    {prop::min_button, flag<&s::min_button>},
    {prop::help_button, flag<&s::help_button>},
    {prop::ok_button, flag<&s::ok_button>},
    {prop::sip_mode, in<whole<0, 1>, &s::sip_mode>},
    {prop::sip_resize, flag<&s::sip_resize>},
    {prop::checked, flag<&s::checked>},
    {prop::dragable, in<whole<0, 2>, &s::dragable>},
    {prop::font_obj, kept(font)},
    {prop::fixed, flag<&s::fixed>},
    {prop::italic, flag<&s::italic>},
    {prop::underline, flag<&s::underline>},
    {prop::weight, in<int16, &s::font_weight>},
    {prop::rotate, in<radians, &s::font_rotate>},
    {prop::char_set, in<int16, &s::font_charset>},
    {prop::font_coord, in<keyword<coord_words>, &s::coord> >> check_pixel_coord},
    {prop::f_col, in<colour, &s::fcol>},
    {prop::b_col, in<colour, &s::bcol>},
    {prop::picture, {c::image}, kept(fill_styles)}, // as an FStyle: objects, or ¯1 for none
    {prop::picture, kept<&s::picture_mode>(picture)},
    {prop::on_top, in<int16, &s::on_top>},
    {prop::btn_pix, kept(button_pictures)},
    {prop::icon_obj, kept(objects)},
    {prop::cursor_obj, kept(cursor)},
    {prop::auto_conf, in<whole<0, 3>, &s::auto_conf>},
    {prop::index, {c::grid}, in<pair<index<int32>>, &s::index_row, &s::index_col> >> check_cell_index},
    {prop::index, in<int32, &s::index>},
    {prop::y_range, in<pair<real>, &s::y_start, &s::y_end> >> apart<&s::y_start, &s::y_end>},
    {prop::x_range, in<pair<real>, &s::x_start, &s::x_end> >> apart<&s::x_start, &s::x_end>},
    {prop::data, kept(anything)},
    {prop::attach, in<noted<attachments>, &s::attach_given, &s::attach>},
    {prop::clipboard_text, kept(form::rows)},
    {prop::clipboard_bits, kept(colour_numbers)},
    {prop::clipboard_c_map, kept(colour_table)},
    {prop::clipboard_c_bits, kept(colour_numbers)},
    {prop::metafile_obj, kept(object)},
    {prop::clipboard_picture, kept(object)},
    {prop::array, kept(anything)},
    {prop::text_size, by(refusal<err::nonce>)},
    {prop::yield, in<int32, &s::yield>},
    {prop::edge_style, in<keyword<edge_style_words>, &s::edge_style>},
    {prop::mdi_menu, kept(object_or_any)},
    {prop::handle, by(refusal<err::nonce>)},
    {prop::orientation, kept(orientation)},
    {prop::copies, in<positive16, &s::copies>},
    {prop::print_range, kept(page_range)},
    {prop::collate, flag<&s::collate>},
    {prop::paper_size, kept(paper_size)},
    {prop::paper_source, kept(paper_source)},
    {prop::color_mode, flag<&s::color_mode>},
    {prop::resolution, kept(resolution)},
    {prop::duplex, kept(duplex)},
    {prop::mdi_active, by<&s::active_child>(set_active_child<c::sub_form>)},
    {prop::mdi_active_object, by<&s::active_child>(set_active_child<c::sub_form>)},
    {prop::hint, kept(one_row)},
    {prop::hint_obj, kept(object)},
    {prop::tip, kept(form::rows)},
    {prop::tip_obj, kept(object)},
    {prop::tab_obj, kept(object_or_any)},
    {prop::field_type, in<keyword<field_type_words>, &s::field_type>},
    {prop::max_length, in<int32, &s::max_length>},
    {prop::decimals, in<whole<-1, 34>, &s::decimals>},
    {prop::password, in<character, &s::password_char>},
    {prop::valid_if_empty, flag<&s::valid_if_empty>},
    {prop::read_only, flag<&s::read_only>},
    {prop::format_string, kept(format_texts)},
    {prop::changed, flag<&s::changed>},
    {prop::rtf_text, kept(rtf_text)},
    {prop::row_titles, kept(titles)},
    {prop::col_titles, kept(titles)},
    {prop::cur_cell, in<pair<index<int32>>, &s::cur_row, &s::cur_col>},
    {prop::title_width, kept(numbers)},
    {prop::cell_heights, kept(numbers)},
    {prop::cell_widths, kept(numbers)},
    {prop::title_height, kept(numbers)},
    {prop::cell_fonts, kept(cell_fonts)},
    {prop::input, kept(cell_inputs)},
    {prop::value, kept(field_value)},
    {prop::cell_types, kept(cell_types)},
    {prop::auto_expand, in<pair<boolean>, &s::expand_rows, &s::expand_cols>},
    {prop::cell_select, in<cell_selection, &s::cell_select>},
    {prop::resize_rows, kept(flags)},
    {prop::resize_cols, kept(flags)},
    {prop::resize_row_titles, flag<&s::resize_row_titles>},
    {prop::resize_col_titles, flag<&s::resize_col_titles>},
    {prop::clip_cells, flag<&s::clip_cells>},
    {prop::input_mode_key, in<key_and_shift, &s::input_mode_key, &s::input_mode_shift>},
    {prop::input_mode, in<keyword<input_mode_words>, &s::input_mode>},
    {prop::grid_f_col, in<colour, &s::fcol>},
    {prop::grid_b_col, in<colour, &s::bcol>},
    {prop::show_input, kept(numbers_or_zero)},
    {prop::cell_set, kept(flag_matrix)},
    {prop::row_title_f_col, kept(colour_list)},
    {prop::col_title_f_col, kept(colour_list)},
    {prop::row_title_depth, kept(title_depths)},
    {prop::col_title_depth, kept(title_depths)},
    {prop::row_title_align, kept(alignments)},
    {prop::col_title_align, kept(alignments)},
    {prop::overflow_char, in<narrow_character, &s::overflow_char>},
    {prop::align_char, in<narrow_character, &s::align_char>},
    {prop::grid_line_f_col, kept(line_colours)},
    {prop::grid_line_width, kept(counts)},
    {prop::row_line_types, kept(counts)},
    {prop::col_line_types, kept(counts)},
    {prop::enter_read_only_cells, flag<&s::enter_read_only_cells>},
    {prop::col_title_3d, flag<&s::col_title_3d>},
    {prop::row_title_b_col, kept(colour_list)},
    {prop::col_title_b_col, kept(colour_list)},
    {prop::row_tree_depth, kept(title_depths)},
    {prop::row_tree_style, in<keyword<tree_style_words>, &s::row_tree_style>},
    {prop::row_tree_images, kept(objects)},
    {prop::col_sort_images, kept(objects)},
    {prop::selection_color, kept(one_colour)},
    {prop::selection_color_alpha, kept(byte_pair)},
    {prop::selection_border_width, kept(byte_pair)},
    {prop::highlight_headers, flag<&s::highlight_headers>},
    {prop::translate, in<keyword<translate_words>, &s::translate>},
    {prop::drawn_size, kept(pairs)},
    {prop::accelerator, in<key_and_shift, &s::accelerator_key, &s::accelerator_shift>},
    {prop::popup, kept(object)},
    {prop::icon_posn, in<pair<icon_coordinate>, &s::icon_posn_y, &s::icon_posn_x>},
    {prop::tick_align, in<keyword<align_words>, &s::align>},
    {prop::tick_spacing, in<int16, &s::tick_spacing>},
    {prop::has_ticks, flag<&s::has_ticks>},
    {prop::show_thumb, flag<&s::show_thumb>},
    {prop::char_format, kept(characters_format)},
    {prop::word_format, kept(characters_format)},
    {prop::para_format, kept(paragraph_format)},
    {prop::page_width, in<int32, &s::page_width>},
    {prop::masked, in<whole<0, 3>, &s::masked>},
    {prop::map_cols, flag<&s::map_cols>},
    {prop::accept_files, flag<&s::accept_files>},
    {prop::wants_return, flag<&s::wants_return>},
    {prop::multi_column, flag<&s::multi_column>},
    {prop::column_width, in<int16, &s::column_width>},
    {prop::socket_type, kept(any_text)},
    {prop::socket_number, kept(anything)},
    {prop::target_state, kept(any_text)},
    {prop::exported_fns, kept(any_text)},
    {prop::exported_vars, kept(any_text)},
    {prop::class_id, kept(class_id)},
    {prop::keep_on_close, flag<&s::keep_on_close>},
    {prop::help_file, kept(text_vector)},
    {prop::toolbox_bitmap, kept(object)},
    {prop::moniker, kept(text_vector)},
    {prop::type_lib_id, by(refusal<err::domain>)},
    {prop::type_lib_file, by(refusal<err::domain>)},
    {prop::server_version, in<pair<int32>, &s::server_major, &s::server_minor>},
    {prop::last_error, kept(anything)},
    {prop::run_mode, kept(one_row)},
    {prop::show_session, flag<&s::show_session>},
    {prop::locale, in<count32, &s::locale>},
    {prop::draw_mode, in<count16, &s::draw_mode>},
    {prop::radius_mode, in<noted<whole<-1, 1>>, &s::radius_mode_given, &s::radius_mode>},
    {prop::queue_events, flag<&s::queue_events>},
    {prop::c_bits, kept(colour_numbers)},
    {prop::tab_size, in<pair<small_real>, &s::tab_height, &s::tab_width>},
    {prop::show_captions, flag<&s::show_captions>},
    {prop::dockable, in<keyword<dockable_words>, &s::dockable>},
    {prop::docked, shown_flag<&s::docked>},
    {prop::dock_show_caption, flag<&s::dock_show_caption>},
    {prop::dock_children, kept(row_vector)},
    {prop::undocks_to_root, flag<&s::undocks_to_root>},
    {prop::menu_image_list_obj, kept(objects)},
    {prop::image_index, in<index<int16>, &s::image_index>},
    {prop::mask_col, in<colour, &s::mask_col>},
    {prop::alpha_blend, in<int16, &s::alpha_blend>},
    {prop::redraw, in<int16, &s::redraw>},
    {prop::hot_key, in<pair<count32>, &s::hot_key, &s::hot_key_shift>},
    {prop::rules, in<count16, &s::rules>},
    {prop::default_modifier, in<count16, &s::default_modifier>},
    {prop::time_units, kept(format_texts)},
    {prop::repeat, flag<&s::repeat>},
    {prop::mm_cur_pos, in<or_empty<int32>, &s::mm_cur_pos>},
    {prop::zoom, in<count32, &s::zoom>},
    {prop::volume, in<count32, &s::volume>},
    {prop::timers, in<pair<or_empty<count16>>, &s::active_timer, &s::inactive_timer>},
    {prop::instance_mode, in<keyword<instance_mode_words>, &s::instance_mode>},
    {prop::sort_items, flag<&s::sort_items>},
    {prop::base, by(refusal<err::domain>)},
    {prop::input_properties, kept(any_text)},
    {prop::tab_index, in<index<int32>, &s::tab_index>},
    {prop::marquee_interval, in<int16, &s::marquee_interval>},
    {prop::item_groups, kept(anything)},
    {prop::item_group_metrics, kept(anything)},
    {prop::font_spacing, in<pair<int32>, &s::font_spacing_y, &s::font_spacing_x>},
    {prop::encoding, kept(any_text)},
    {prop::page_size, {c::scroll}, in<whole<INT32_MIN, INT16_MAX>, &s::page_size>},
    {prop::page_size, in<pair<count16>, &s::page_size, &s::page_size_h>},
    {prop::elevated, flag<&s::elevated>},
    {prop::note, kept(one_row)},
    {prop::cue, kept(one_row)},
    {prop::show_cue_when_focused, flag<&s::show_cue_when_focused>},
    {prop::buttons_accept_focus, flag<&s::buttons_accept_focus>},
    {prop::late_bind, flag<&s::late_bind>},
    {prop::has_clear_button, flag<&s::has_clear_button>},
    {prop::as_child, flag<&s::as_child>},
    {prop::intercepted_urls, kept(intercepted_urls)},
    {prop::html_caption, kept(one_row)},
    {prop::fire_once, in<whole<0, 2>, &s::fire_once>},
    {prop::corner_title_b_col, kept(enclosed_colour)},
    {prop::allow_context_menu, flag<&s::allow_context_menu>},
};
// clang-format on
} // namespace table
// The binary search in handling_of relies on this order. Rows with equal codes pass in any order,
// so the assertion doesn't notice a row for all classes standing before one for a few; the general
// row must come last, or it would hide the others.
static_assert(std::ranges::is_sorted(table::rows, {}, &property_row::code), "the rows stand in the order of the codes");

// The result refers to the constant table or to the constant below, so it stays valid even if the
// class in the gui_desc changes while it is in use, as it does when Type is set.
const handling& handling_of(prop::code code, gui_class of) {
    // Static, because a reference to it is returned.
    static constexpr handling not_built = by(refusal<err::nonce>);
    // Takes all rows of the code and returns the first that fits. Size for a Font passes over the
    // rows for shapes and for the Marker and ends at the one that reads font_height; for a Form it
    // falls through to the last, a pair of lengths.
    for (const property_row& row :
         std::ranges::equal_range(table::rows, gui_modern_property(code), {}, &property_row::code))
        if (!row.only || row.only->has(of)) return row.how;
    return not_built;
}

// Depends on the class as well as the code: the same property may be a style choice in one class
// and have an ordinary row in another. Setting, copying, showing and gui_home_of all ask this
// before they use the row.
bool is_style_choice(prop::code code, gui_class of) { return gui_class_props(code, of) & access_bit::style; }

} // namespace

// Sets one property in the gui_desc, not in a live object's window. The stages build on each
// other: the value is stored, then checked together with other fields, then judged by the class,
// and only then marked as given. An error at any stage leaves by exception, so the property isn't
// marked.
void gui_set_property(gui_desc& desc, prop::code code, slot& value) {
    // Replaced for the whole function, so that the array, the judging and the mark all go by the
    // same code, whichever one the caller used.
    code = gui_modern_property(code);
    const handling& how = handling_of(code, desc.class_code);
    // Comes before the row, so for such a class the form in the table isn't used, even if there is
    // one.
    if (is_style_choice(code, desc.class_code)) {
        win_style_property_set(desc.class_code, code, value, desc.style_words);
    } else if (how.array) {
        // The check comes first, so a value it refuses is never kept. It gets the slot itself and
        // the gui_desc, where it can fill the companion fields that the row names.
        how.array->check(desc, value);
        desc.keep(code, value);
    } else if (how.parse) {
        how.parse(desc, value);
        // The step sees the new values already in their fields, because it compares them with each
        // other or with the parent. If it refuses them, they are in the gui_desc when the error
        // leaves.
        if (how.then) how.then(desc);
    }
    // The class is looked up again here, because setting Type may have changed it since the row
    // was found; the routines are then those of the new class. Both the routines and their `judge`
    // are optional.
    if (const class_routines* const of = gui_routines_of(desc.class_code); of && of->judge)
        of->judge(code, desc.value(code));
    // Stands last for two reasons: a refused value must not count as given, and for Type the mark
    // must go into the gui_desc after its reset. The steps that fill in defaults, such as
    // frame_follows_border, rely on these marks.
    desc.mark_given(code);
}

// Tells a caller where to look for the value: in the settings, in an array, or in neither. Style
// choices count as settings whatever their row says, since their words are part of the settings.
property_home gui_home_of(prop::code code, gui_class of) {
    return is_style_choice(code, of) ? property_home::settings : handling_of(code, of).home;
}

// Copies the part of one property that lies in the settings. For an array that is only its
// companion fields; the array itself has to be moved by the caller. The row is chosen by the class
// of the target, so both sides should be of the same class. A row without `copy` changes nothing.
void gui_copy_setting(prop::code code, const gui_settings& from, gui_settings& to) {
    if (is_style_choice(code, to.class_code)) return win_style_property_copy(code, from, to);
    if (const auto copy = handling_of(code, to.class_code).copy) copy(from, to);
}

// Builds the value from the fields, the reverse of `parse`. An empty result means that the
// settings can't show this property, which is so for arrays and for rows made with `by`.
held gui_setting_value(prop::code code, const gui_settings& of) {
    if (is_style_choice(code, of.class_code)) return win_style_property_get(of.class_code, code, of.style_words);
    const auto show = handling_of(code, of.class_code).show;
    return show ? show(of) : held{};
}

// The counterpart for arrays: turns what is kept into what a program gets to see, in place. An
// empty slot gets the value of an unset property and skips `restore`, which thus always has a
// value to work on. A form without `restore` is shown just as it is kept.
void gui_show_kept(prop::code code, gui_class of, slot& value) {
    const array_form* const form = handling_of(code, of).array;
    if (value.empty()) return value.set(gui_unset_value(code, of));
    if (form && form->restore) form->restore(value);
}

// Each array form knows its own value for a property that was never set; a property that isn't
// kept as an array gets an empty text. No object is needed, only the code and the class.
held gui_unset_value(prop::code code, gui_class of) {
    const array_form* const form = handling_of(code, of).array;
    return form ? form->unset() : pock_empty_text();
}

} // namespace zalvor
