// ListView.
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/grid_codes.h"
#include "gui/classes/codes/view_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/common/window_class.h"
#include "gui/events/methods.h"
#include "gui/properties/style_words.h"
#include "gui/properties/values/colour_values.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/text_values.h"
#include "gui/properties/values/value_makers.h"
#include "gui/properties/values/value_readers.h"
#include "gui/views/item_groups.h"
#include "gui/views/list_view_input.h"
#include "gui/views/view_classes.h"
#include "gui/views/view_items.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

// store_list_view writes the column widths under this private code and create_list_view reads them
// back, so both must use the same one.
constexpr prop::code saved_widths = prop::code(kept::first_private + 1); // the first is taken: see view_items.cpp
enum image_list_place : word { large_pictures, small_pictures, state_pictures };

list_layout layout_of(gui_view view) {
    switch (view) {
    case gui_view::small_icon: return list_layout::small_icons;
    case gui_view::list: return list_layout::list;
    case gui_view::report: return list_layout::report;
    case gui_view::tile: return list_layout::tiles;
    default: return list_layout::icons;
    }
}

// Begins with the options shared with trees and adds the list's own, then hands the control the
// whole set at once. A change to one property therefore reads the others afresh from the settings
// too.
void lv_apply_styles(object_number list) {
    const gui_settings& of = pock_object_record(list).settings;
    list_view_options options{lvtv_options(list)};
    options.layout = layout_of(of.view);
    options.several = of.style_code == gui_style::multi;
    options.grid_lines = win_style_flag(of, prop::grid_lines);
    options.titles = of.header;
    options.titles_are_buttons = of.col_title_3d;
    options.wrap = of.wrap;
    options.arranged = of.auto_arrange;
    options.from_the_left = of.align == gui_align::left;
    lv_control(list).set_options(options);
}

// Tries first to put the new texts into the items that stand. Where lvtv_change_labels refuses, as
// it does when the number of rows differs, an open label field is given up before set_items
// replaces the items, since a number may then mean another item.
void text_set_listview_items(object_number list) {
    std::vector<std::u32string> labels = text_rows(gui_stored(list, prop::items));
    if (!lvtv_change_labels(list, int(labels.size()), [&](int i) -> const std::u32string& { return labels[i]; })) {
        view_abandon_editing(gui_object_hwnd(list));
        return lv_control(list).set_items(std::move(labels));
    }
    lv_control(list).set_groups({}); // as set_items does: new Items belong to no group
}

// The report.

int columns_of(held matrix) { return matrix && gui_rank_of(matrix) == 2 ? int(matrix->shape()[1]) : 0; }

// Flattens the matrix row by row: with 3 columns, cell 7 is row 2, column 1. Anything but a matrix
// has 0 columns, which makes the count 0 too, so the division is not reached and the control gets
// empty details.
void lv_set_report_info(object_number list) {
    const temp_entry matrix{pock_share(gui_stored(list, prop::report_info))};
    view_cells<std::u32string> texts{columns_of(matrix.value)};
    for (word i = 0, count = texts.columns ? matrix->item_count() : 0; i < count; ++i)
        texts.all.push_back(text_cell_to_wide(matrix, i / texts.columns, i % texts.columns));
    lv_control(list).set_details(std::move(texts));
}

void set_cell_colours(object_number list) {
    const temp_entry matrix{pock_share(gui_stored(list, prop::report_b_col))};
    view_cells<std::optional<colour>> colours{columns_of(matrix.value)};
    if (colours.columns > 0)
        gui_each_item(matrix, [&](slot& one) { colours.all.push_back(gui_colour_of_spec(gui_parse_colour(one))); });
    lv_control(list).set_cell_colours(std::move(colours));
}

// Reduces the codes to three places across: the right side and its corners give end, top, bottom
// and both spellings of centre give centre, and the rest, such as left, give start.
alignment alignment_of(gui_align code) {
    using enum gui_align;
    if (code == right || code == top_right || code == bottom_right) return alignment::end;
    return code == top || code == bottom || code == center || code == centre ? alignment::centre : alignment::start;
}

// The number of titles decides the number of columns. Alignments and indexes beyond it are
// ignored, and a column they do not reach keeps its defaults.
void text_build_columns(object_number list) {
    constexpr int sorted_up = -1, sorted_down = -2; // as they are given
    const std::vector<int> alignments = lvtv_stored_ints(list, prop::col_title_align);
    const std::vector<int> indexes = lvtv_stored_ints(list, prop::header_image_index);
    const std::vector<image> pictures = lvtv_pictures(list, prop::header_image_list);
    const held titles = gui_stored(list, prop::report_col_titles);
    std::vector<view_column> columns(text_row_count(titles));
    for (std::size_t i = 0; i < columns.size(); ++i) {
        view_column& column = columns[i];
        column.title = text_item_chars(titles, i).value_or(U"");
        // One alignment serves for the columns after the first, as k stays 0; with several, column
        // 2 takes number 2. Column 0 is left out and keeps the default of view_column.
        if (const std::size_t k = alignments.size() == 1 ? 0 : i; i > 0 && k < alignments.size())
            column.across = alignment_of(gui_align(alignments[k]));
        if (i >= indexes.size()) continue;
        // The cast turns a negative index into a huge one, so the codes for the arrows fail this
        // test and do not reach the pictures.
        if (std::size_t(indexes[i]) < pictures.size()) column.picture = pictures[indexes[i]];
        // The stored indexes have the origin taken off, so it is added again before the
        // comparison: with origin 1 a given -1 is stored as -2, and -2 + 1 is the arrow up.
        if (indexes[i] + quad_io() == sorted_up) column.sorted = view_column::arrow::up;
        if (indexes[i] + quad_io() == sorted_down) column.sorted = view_column::arrow::down;
    }
    lv_control(list).set_columns(std::move(columns));
}

// Pictures.

void lv_set_imagelists(object_number list) {
    lv_control(list).set_state_pictures(lvtv_pictures(list, prop::image_list_obj, state_pictures));
    lv_control(list).set_pictures(lvtv_pictures(list, prop::image_list_obj, large_pictures),
                                  lvtv_pictures(list, prop::image_list_obj, small_pictures));
}

// A single index is spread over the items the control has now, so this must run after the items
// are set: with 4 items, 2 becomes 2 2 2 2.
void refresh_list_pictures(object_number list) {
    std::vector<int> of_items = lvtv_stored_ints(list, prop::image_indexes);
    if (of_items.size() == 1) of_items.resize(lv_control(list).count(), int(of_items[0]));
    const int columns = columns_of(gui_stored(list, prop::report_image_index));
    lv_control(list).set_item_pictures(std::move(of_items),
                                       {columns, lvtv_stored_ints(list, prop::report_image_index)});
}

// The routines.

void create_list_view(const creation& made) {
    // The window comes first because the steps find the control through it. The items precede
    // their pictures, which need the count, and the columns are built before the saved widths are
    // put on them. A list without saved widths skips that loop.
    const object_number list = made.object;
    gui_create_window(list, {.kind = window_kind::list_view}, lv_procedure);
    for (const auto step : {lv_apply_styles, text_build_columns, text_set_listview_items, lv_set_report_info,
                            set_cell_colours, lv_set_imagelists, refresh_list_pictures})
        step(list);
    int column = 0;
    for (const int width : lvtv_stored_ints(list, saved_widths)) lv_control(list).set_column_width(column++, width);
}

void store_list_view(object_number list) {
    std::vector<int> widths(lv_control(list).column_count());
    for (int column = 0; column < int(widths.size()); ++column) widths[column] = lv_control(list).column_width(column);
    lvtv_store_ints(list, saved_widths, widths);
}

bool apply_to_list_view(const property_change& change) {
    const object_number list = change.object;
    switch (change.code) {
    // New items go on to the pictures, because a single index has to be spread over the new count.
    case prop::items: text_set_listview_items(list); [[fallthrough]];
    case prop::image_indexes:
    case prop::report_image_index: refresh_list_pictures(list); return true;
    case prop::image_list_obj: lv_set_imagelists(list); return true;
    case prop::report_info: lv_set_report_info(list); return true;
    case prop::report_b_col: set_cell_colours(list); return true;
    case prop::report_col_titles:
    case prop::col_title_align:
    case prop::header_image_list:
    case prop::header_image_index: text_build_columns(list); return true;
    case prop::view:
    case prop::header:
    case prop::auto_arrange:
    case prop::wrap_labels:
    case prop::check_boxes:
    case prop::full_row_select:
    case prop::grid_lines:
    case prop::always_show_selection: lv_apply_styles(list); return true;
    default: return false;
    }
}

// An image list can serve the items or the titles, and which of them uses this one isn't looked
// up, so both are renewed. Without a window there is no control to renew.
void list_view_resource_changed(object_number list, object_number resource) {
    if (!gui_is(resource, gui_class::image_list) || gui_object_hwnd(list) == window_id::none) return;
    lv_set_imagelists(list);
    text_build_columns(list);
}

held item_position(object_number list, int item) {
    if (item == no_item) return pock_empty_numeric();
    const rect box = lv_control(list).item_rect(item);
    return gui_int_pair(box.top, box.left);
}

bool list_view_method(method_call& call) {
    // Places in the message: size and y share 4 since they belong to different events, and x
    // follows as 5.
    enum message_item : word { size = 4, y = 4, x };
    const object_number list = call.object;
    switch (call.number) {
    case gui_event::get_item_position: return call.answer(item_position(list, lvtv_given_item(call)));
    case gui_event::set_item_position:
        if (const int item = lvtv_given_item(call); item != no_item)
            lv_control(list).move_item(item, {evt_message_int(call, x, 0), evt_message_int(call, y, 0)});
        return true;
    case gui_event::set_col_size:
        lv_set_column_size(list, lvtv_given_index(call), evt_message_float(call, size, fit_contents));
        return true;
    case gui_event::update: return true; // it is never behind
    default: return false;
    }
}

} // namespace

const class_routines list_view_routines{.base = &item_group_routines,
                                        .create = create_list_view,
                                        .store = store_list_view,
                                        .resource_changed = list_view_resource_changed,
                                        .apply = apply_to_list_view,
                                        .method = list_view_method};

} // namespace zalvor
