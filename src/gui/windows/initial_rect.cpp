#include "gui/windows/initial_rect.h"

#include "gui/classes/align_sides.h"
#include "gui/classes/class_rows.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/fonts/object_fonts.h"
#include "gui/graphics/images/image_list_class.h"
#include "gui/objects/class_routines.h"
#include "gui/objects/object_inherit.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/tab_links.h"
#include "gui/places/edges.h"
#include "gui/places/places.h"
#include "gui/properties/values/text_values.h"
#include "gui/windows/object_look.h"
#include "gui/windows/placement.h"
#include "platform/windows/look.h"
#include "platform/windows/screen.h"

#include <optional>
#include <ranges>

namespace zalvor {

namespace {

using c = gui_class;

struct wanted_rect { // in pixels; what is empty has not been given
    std::optional<int> x, y, width, height;

    rect filled(rect usual) const {
        return rect::at({x.value_or(usual.left), y.value_or(usual.top)},
                        {width.value_or(usual.width()), height.value_or(usual.height())});
    }
    rect centred(extent usual, extent parent) const {
        const extent size = filled(rect::of(usual)).size();
        return filled(rect::at({(parent.width - size.width) / 2, (parent.height - size.height) / 2}, size));
    }
};

wanted_rect given_rect(const gui_record& record) {
    const gui_place place = gui_stored_place(record.settings);
    const rect pixels = gui_user_to_pixel_extent(gui_units_of(record.number), place);
    const auto given = [](float units, int n) { return gui_is_given(units) ? std::optional(n) : std::nullopt; };
    return {given(place.x, pixels.left), given(place.y, pixels.top), given(place.width, std::abs(pixels.width())),
            given(place.height, std::abs(pixels.height()))};
}

bool stands_upright(const gui_settings& of) { return gui_is_upright(of.align); }
bool in_tool_bar(const gui_record& record) { return gui_is(record.parent, c::tool_bar); }

extent text_size(object_number object, prop::code code, std::u32string_view otherwise = {}) {
    const std::u32string text = gui_stored_text(object, code);
    return win_font_or_usual(object)->measure(text.empty() ? otherwise : text, {.mnemonics = true});
}

// Sizes that follow from the contents.

extent caption_size(const gui_record& record) {
    const int margin = win_dpi_scale_always(10), mark = win_dpi_scale_always(13);
    const int split_arrow = win_dpi_scale_always(20);
    const extent link_arrow{win_dpi_scale_always(50), split_arrow};
    if (const image picture = gui_image_of(gui_stored(record.number, prop::picture))) return picture->size();
    const extent text = text_size(record.number, prop::caption, U"Default");
    const extent size{text.width + margin, text.height + margin};
    if (record.class_code != c::button) return size;
    switch (record.settings.style_code) {
    case gui_style::check:
    case gui_style::radio: return {size.width + mark, size.height};
    case gui_style::split: return {size.width + split_arrow, size.height};
    case gui_style::command_link: {
        const extent note = text_size(record.number, prop::note);
        return {std::max(size.width, note.width + margin) + link_arrow.width,
                size.height + note.height + link_arrow.height};
    }
    default: return size;
    }
}

struct character_count {
    int columns = 0, rows = 0;
};

character_count gui_array_rows_cols(held text, int rows_of_a_vector) {
    static constexpr word plenty = INT16_MAX;
    const auto count = [](word n) { return int(std::min(n, plenty)); };
    if (text.empty()) return {0, rows_of_a_vector};
    if (text->rank() == 0) return {1, 1};
    if (!text->is_nested() && text->rank() == 1) return {count(text->item_count()), rows_of_a_vector};
    word longest = 0;
    for (const std::u32string& row : text_rows(text)) longest = std::max<word>(longest, row.size());
    return {count(longest), text_row_count(text) > 0 ? count(text_row_count(text)) : rows_of_a_vector};
}

constexpr class_set edits{c::edit, c::rich_edit, c::spinner, c::button_edit}, combos{c::combo, c::combo_ex};

character_count characters_in(const gui_record& record) {
    constexpr int date_columns = 15, hot_key_columns = 25;
    const held text = gui_stored(record.number, prop::text), items = gui_stored(record.number, prop::items);
    if (edits.has(record.class_code)) return gui_array_rows_cols(text, record.settings.style_code == gui_style::single);
    if (combos.has(record.class_code)) {
        const character_count listed = gui_array_rows_cols(items, 0);
        return {std::max(listed.columns, gui_array_rows_cols(text, 0).columns), listed.rows};
    }
    switch (record.class_code) {
    case c::list: return gui_array_rows_cols(items, 0);
    case c::track_bar:
        return record.settings.hscroll == scrolling::with_bar ? character_count{0, 1} : character_count{1, 0};
    case c::date_time_picker: return {date_columns, 1};
    case c::hot_key_control: return {hot_key_columns, 1};
    default: return {};
    }
}

int content_height(const gui_record& record, int rows, int line) {
    constexpr double one_line_edit = 1.6, edit_of_lines = 1.2;
    const gui_class of = record.class_code;
    const bool single = record.settings.style_code == gui_style::single;
    if (of == c::date_time_picker || of == c::hot_key_control || (edits.has(of) && single && in_tool_bar(record)))
        return gui_combo_edit_height(record.number);
    if (combos.has(of)) return gui_combo_edit_height(record.number) + rows * (line + 1);
    if (edits.has(of)) return int(rows * line * (single ? one_line_edit : edit_of_lines));
    return (rows + (of == c::track_bar ? 2 : 0)) * line;
}

extent gui_default_size_fill(const gui_record& record, extent parent) {
    const gui_settings& settings = record.settings;
    const auto [columns, rows] = characters_in(record);
    const bool on_a_bar = in_tool_bar(record) || gui_is(record.parent, c::tool_control) ||
                          gui_ancestor_of_class(record.parent, c::cool_band);
    extent size{parent.width / 2, parent.height / 2};
    if (columns == 0 && rows == 0 && !on_a_bar) return size;
    const extent cell = gui_font_char_size(record.number);
    const bool is_edit = record.class_code == c::edit;
    const int bar = os_metric(metric::scroll_bar_width), spare_columns = is_edit ? settings.border != 0 : 2;
    const int width = cell.width * (columns + spare_columns) + (settings.vscroll == scrolling::with_bar ? bar : 0);
    const bool bar_below =
        is_edit && settings.style_code == gui_style::multi && settings.hscroll == scrolling::with_bar;
    const int height = content_height(record, rows, cell.height) + (bar_below ? bar : 0);
    if (columns > 0) size.width = std::min(parent.width, width);
    if (on_a_bar || rows > 0) size.height = on_a_bar ? height : std::min(size.height, height);
    return size;
}

// Bars, and what fills the space between them.

rect gui_attach_bar_rect(const gui_settings& bar, rect area, int thickness) {
    const auto [top, left, bottom, right] = bar.attach;
    if (bottom == gui_attachment::near_edge) area.bottom = area.top + thickness;
    if (top == gui_attachment::far_edge) area.top = area.bottom - thickness;
    if (right == gui_attachment::near_edge) area.right = area.left + thickness;
    if (left == gui_attachment::far_edge) area.left = area.right - thickness;
    return area;
}

constexpr int status_field = 18;

int status_field_height(object_number field_or_bar) { // whatever the font, its text is seen whole
    constexpr int edges = 2;
    return std::max(gui_dpi_scale_for(field_or_bar, status_field), gui_font_char_size(field_or_bar).height + edges);
}

std::optional<rect> area_as_page(object_number page) {
    const object_number tab = ctl_page_tab_of(page), parent = gui_parent_handle(page);
    const object_number holder = gui_is(parent, c::tab_control) ? parent : gui_parent_handle(tab);
    return gui_first_answer(holder, &class_routines::page_area, std::as_const(page));
}

rect gui_bar_default_rect(const gui_record& record, const wanted_rect& wanted, margins frame) {
    constexpr int tool_bar = 30, status_bar = 24, tab_bar = 25;
    const rect area = gui_free_bar_area(record.parent, record.number);
    if (!gui_is_bar(record.number)) return area_as_page(record.number).value_or(area).shrunk(frame);
    int usual = tool_bar;
    if (record.class_code == c::status_bar) usual = status_bar;
    if (record.class_code == c::tab_bar) usual = tab_bar;
    const std::optional<int> given = stands_upright(record.settings) ? wanted.width : wanted.height;
    int thickness = given.value_or(gui_dpi_scale_for(record.number, usual));
    if (!given && record.class_code == c::status_bar)
        thickness = std::max(thickness, status_field_height(record.number) + status_bar - status_field);
    return gui_attach_bar_rect(record.settings, area, thickness);
}

rect scroll_rect(const gui_record& record) {
    const rect area = gui_free_bar_area(record.parent, record.number);
    const int bar = os_metric(metric::scroll_bar_width);
    if (record.settings.vscroll == scrolling::with_bar)
        return rect::at({record.settings.align == gui_align::right ? area.right - bar : 0, 0}, {bar, area.bottom});
    return rect::at({0, record.settings.align == gui_align::top ? 0 : area.bottom - bar}, {area.right, bar});
}

// The children of a bar follow one another like words in a text. The row gap is measured down the screen and the column
// gap across it, in an upright bar, too. A negative gap lets tabs overlap, or puts a new row before the others.

struct flow {
    int row_gap, column_gap, wrap_start;
    point first;
};

flow flow_in(const gui_record& bar, extent size) {
    const int tab = gui_dpi_scale_for(bar.number, 22), overlap = gui_dpi_scale_for(bar.number, -24);
    if (bar.class_code == c::status_bar) return {.row_gap = 6, .column_gap = 7, .wrap_start = 3, .first = {3, 3}};
    if (bar.class_code == c::tool_bar && stands_upright(bar.settings))
        return {.row_gap = 0, .column_gap = 7, .wrap_start = 2, .first = {2, 2}};
    if (bar.class_code == c::tool_bar) return {.row_gap = 3, .column_gap = 0, .wrap_start = 2, .first = {2, 2}};
    switch (bar.settings.align) {
    case gui_align::top: return {-tab, overlap, 0, {0, size.height - tab}};
    case gui_align::left: return {overlap, -tab, 0, {size.width - tab, 0}};
    case gui_align::bottom: return {0, overlap, 0, {}};
    default: return {overlap, tab, 0, {}}; // at the right edge, two columns have room for another between them
    }
}

object_number positioned_before(object_number object) { // 0: it is the first
    do object = pock_object_record(object).prev_sibling;
    while (object && gui_object_pixel_rect(object).empty());
    return object;
}

bool gui_is_plain_push_button(object_number object) {
    return gui_is(object, c::button) && pock_object_record(object).settings.style_code == gui_style::push &&
           !gui_stored(object, prop::picture);
}

int gap_between_tools(object_number last, object_number next) {
    if (const int borders = gui_border_width(last) + gui_border_width(next); borders > 0) return borders + 1;
    const bool share_a_line = gui_is_plain_push_button(next) &&
                              (gui_is_plain_push_button(last) || pock_object_record(last).settings.border != 0);
    return share_a_line ? -1 : 0;
}

rect turned(rect r, bool turn) { return turn ? r.transposed() : r; }

// An upright bar is worked out as if it lay flat.
point gui_bar_child_posn(const gui_record& record, extent size) {
    const gui_record& bar = *gui_parent_record(record);
    const flow rules = flow_in(bar, gui_get_rect(bar.number).size());
    const object_number before = positioned_before(record.number);
    if (before == 0) return rules.first;
    const bool upright = stands_upright(bar.settings);
    const auto flat = [=](object_number other) { return turned(gui_object_pixel_rect(other), upright); };
    const auto at = [=](point corner) { return turned(rect::at(corner, {}), upright).corner(); };
    const auto [along, between_rows] =
        upright ? std::pair(rules.row_gap, rules.column_gap) : std::pair(rules.column_gap, rules.row_gap);

    const rect last = flat(before);
    const int next = last.right + along + (in_tool_bar(record) ? gap_between_tools(before, record.number) : 0);
    const bool fits = next + (upright ? size.height : size.width) <= turned(gui_get_rect(bar.number), upright).right;
    if (fits || (upright ? bar.settings.vscroll : bar.settings.hscroll) != scrolling::none) return at({next, last.top});

    const bool grows_backwards =
        bar.class_code == c::tab_bar && (bar.settings.align == gui_align::top || bar.settings.align == gui_align::left);
    // The new row goes beyond all others, each of which begins with a child at wrap_start.
    int edge = grows_backwards ? INT16_MAX : 0;
    for (object_number at = before; at; at = positioned_before(at))
        if (const rect other = flat(at); other.left <= rules.wrap_start && rules.wrap_start <= other.right)
            edge = grows_backwards ? std::min(edge, other.top) : std::max(edge, other.bottom);
    return at({rules.wrap_start, edge + between_rows});
}

// What was not given gives way, so that the object ends within its parent.
void gui_fit_rect_to_parent(int& start, int& end, int limit, bool start_given, bool length_given) {
    if (end <= limit || limit == 0) return;
    if (!start_given) start -= end - limit;
    if (!start_given || (!length_given && start < limit)) end = limit;
}

rect with_room_for_recess(rect place, const wanted_rect& wanted, bool may_move) {
    const int edge = os_metric(metric::edge), shift = may_move ? edge : 0;
    return wanted.filled(
        rect::at(place.corner() - point{shift, shift}, {place.width() + 2 * edge, place.height() + 2 * edge}));
}

// Above its place a form has a title bar, and maybe soon a menu bar. Both are to be seen.
rect with_room_above(rect place, const wanted_rect& wanted) {
    const rect desk = os_screen_nearest(place.centre()).work_area;
    const int highest = desk.top + os_metric(metric::caption_height) + os_metric(metric::menu_bar_height);
    return wanted.filled(rect::at({std::max(place.left, desk.left), std::max(place.top, highest)}, place.size()));
}

rect rect_by_class(const gui_record& record, const wanted_rect& wanted, extent parent, margins frame) {
    constexpr int field_width = 100;
    constexpr extent tab{80, 22};
    constexpr point first_field{7, 3};
    constexpr class_set captioned{c::button, c::label, c::up_down, c::color_button};
    constexpr class_set filling{c::mdi_client, c::sub_form, c::tab_control};
    const object_number object = record.number;
    const auto on_this_screen = [=](extent size) {
        return extent{gui_dpi_scale_for(object, size.width), gui_dpi_scale_for(object, size.height)};
    };
    if (wanted.x && wanted.y && wanted.width && wanted.height) return wanted.filled({});
    if (captioned.has(record.class_code)) return wanted.centred(caption_size(record), parent);
    if (gui_is_bar(object) || (filling.has(record.class_code) && !gui_is(record.parent, c::mdi_client)))
        return wanted.filled(gui_bar_default_rect(record, wanted, frame));
    switch (record.class_code) {
    case c::scroll: return wanted.filled(scroll_rect(record));
    case c::progress_bar: return wanted.centred({parent.width / 2, os_metric(metric::scroll_bar_width)}, parent);
    case c::tab_btn: return wanted.filled(turned(rect::of(on_this_screen(tab)), stands_upright(record.settings)));
    case c::status_field:
        return wanted.filled(
            rect::at(first_field, {gui_dpi_scale_for(object, field_width), status_field_height(object)}));
    default:
        return wanted.centred(gui_first_answer(object, &class_routines::usual_size, object)
                                  .value_or(gui_default_size_fill(record, parent)),
                              parent);
    }
}

} // namespace

rect gui_initial_rect(object_number object, margins frame) {
    constexpr class_set flowing{c::tool_bar, c::status_bar, c::tab_bar};
    const gui_record& record = pock_object_record(object);
    const gui_record& parent = pock_object_record(gui_coord_parent(object));
    const extent room = gui_get_rect(parent.number).size();
    wanted_rect wanted = given_rect(record);
    if (gui_is_drop_down(object)) wanted.height = gui_combo_edit_height(object);
    rect place = rect_by_class(record, wanted, room, frame);
    if (record.class_code == c::scroll || record.class_code == c::progress_bar) return place;

    if (flowing.has(parent.class_code) && !(wanted.x && wanted.y)) { // it may lie beyond the end: bars scroll
        place = wanted.filled(rect::at(gui_bar_child_posn(record, place.size()), place.size()));
    } else if (parent.class_code != c::mdi_client) {
        gui_fit_rect_to_parent(place.left, place.right, room.width, bool(wanted.x), bool(wanted.width));
        gui_fit_rect_to_parent(place.top, place.bottom, room.height, bool(wanted.y), bool(wanted.height));
    }
    const bool is_recessed = record.kind == record_kind::window && record.class_code != c::mdi_client &&
                             gui_get_edge_style(object) == gui_edge_style::recess;
    if (is_recessed) place = with_room_for_recess(place, wanted, !in_tool_bar(record));
    return record.class_code == c::form && gui_has_title_bar(record.settings) ? with_room_above(place, wanted) : place;
}

bool gui_is_drop_down(object_number object) {
    const gui_record& record = pock_object_record(object);
    return combos.has(record.class_code) && record.settings.style_code != gui_style::simple;
}

int gui_combo_edit_height(object_number object) {
    constexpr int frame_and_margins = 8;
    constexpr int round_a_picture = 6;
    const image picture = gui_is(object, c::combo_ex) ? img_list_picture(gui_object_image_list(object), 0) : nullptr;
    return std::max(win_font_or_usual(object)->metrics().height + frame_and_margins,
                    picture ? picture->size().height + round_a_picture : 0);
}

extent gui_font_char_size(object_number object) {
    const font face = win_font_or_usual(object);
    return {face->width(U"W"), face->metrics().height};
}

} // namespace zalvor
