// What the cells of a Grid say, and how their types make them look.
#include "gui/classes/class_rows.h"
#include "gui/classes/class_tables.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/grid_codes.h"
#include "gui/classes/codes/shape_codes.h"
#include "gui/fields/field_values.h"
#include "gui/fonts/font_class.h"
#include "gui/fonts/object_fonts.h"
#include "gui/grid/view/grid_view.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_tree.h"
#include "gui/pickers/picker_classes.h"
#include "gui/properties/values/colour_values.h"
#include "gui/properties/values/text_values.h"
#include "gui/windows/object_look.h"
#include "memory/heap/memory1.h"
#include "memory/values/items.h"
#include "session/display/disp.h"

#include <unordered_map>

namespace zalvor {

namespace {

using c = gui_class;
// An Input object of another class is passed over by input_for_type, as if the type had none.
constexpr class_set input_classes{c::button,    c::edit,       c::label,        c::combo,
                                  c::track_bar, c::spinner,    c::color_button, c::date_time_picker,
                                  c::combo_ex,  c::net_control};
constexpr class_set field_classes{c::edit, c::label, c::spinner};
// In ascending order without gaps, since room_gauge takes whatever lies between the first and the
// last of them for a digit.
constexpr std::u32string_view digits = U"0123456789";

// Gives 0 for no array, for numbers and for an empty name. A nested array has an item for each
// type: of three items, type 1 gets the second, but type 5 the first again. An array that isn't
// nested is one object, which serves every type.
object_number object_for_type(held objects, word type) { // the first serves for the types beyond them
    if (objects.empty() || objects->is_numeric()) return 0;
    if (objects->is_nested()) objects = objects->items()[type < objects->item_count() ? type : 0];
    return objects->is_array() && objects->item_count() == 0 ? 0 : pock_object_of_value(objects);
}

// An object that is being destroyed counts as none, so a number other than 0 stands for a record
// that could be used at the time of the call.
object_number input_for_type(const grid_state& g, int type) {
    const gui_record* const input = pock_object_record_or_null(object_for_type(g.stored(prop::input), type));
    return input && !input->dying && input_classes.has(input->class_code) ? input->number : 0;
}

// Later sources override earlier ones: the input's own field format, then the date type of a date
// picker, then the type's row of FormatString. An empty row leaves what the input has given.
// Beyond the rows the last one serves, not the first as with objects: of two rows, type 4 gets row
// 1. Without rows it returns early, as there would be no last one to take.
field_format grid_cell_format(const grid_state& g, object_number input, word type) {
    field_format format;
    if (input && field_classes.has(pock_object_record(input).class_code)) format = gui_field_format(input);
    if (gui_is(input, c::date_time_picker)) format.type = gui_field_type::date;
    const held formats = g.stored(prop::format_string);
    if (text_row_count(formats) == 0) return format;
    std::u32string own = text_item_chars(formats, std::min(type, text_row_count(formats) - 1)).value_or(U"");
    if (!own.empty()) format.specification = std::move(own);
    return format;
}

// A register that the interrupted statement may need again.
class borrowed_register {
    slot& register_;
    temp_entry former_;

  public:
    explicit borrowed_register(slot& which) : register_(which) { former_.take(which); }
    // This runs on every way out of display_text, also when the formatting throws.
    ~borrowed_register() { register_.take(former_); }
};

// Tries the cheapest forms first: a simple text or number, an empty array, then a nested array
// whose items are all texts of rank 0 or 1, which become lines. What remains, such as a numeric
// matrix or deeper nesting, is formatted as the session would display it.
std::u32string display_text(const slot& value) {
    if (std::optional<std::u32string> text = text_value_or_number_to_wide(value.value)) return std::move(*text);
    if (value->is_array() && value->item_count() == 0) return {};
    const auto is_text = [](held item) { return item->is_character() && item->rank() < 2; };
    if (value->is_nested() && std::ranges::all_of(pock_span<held>(value.get()), is_text))
        return text_array_to_wide(value.value);
    // disp_format_array works on these two registers. The text that is returned is made from the
    // result before the destructors give both their former values back.
    const borrowed_register right(reg.right), result(reg.result);
    reg.right.share(value.value);
    disp_format_array(disp_mode::matrix);
    return text_array_to_wide(reg.result.value);
}

// Returns nothing when the value is not for a number format, and the caller then falls back on
// display_text. It takes one item; only a format that holds a date admits more, and of those the
// first is formatted.
std::optional<std::u32string> formatted_number(const slot& value, field_format format, text_form form) {
    const bool is_date_time = format.holds_date() && value->item_count() > 1;
    if (value->item_count() != 1 && !is_date_time) return {};
    if (form == text_form::to_edit) format = format.plain();
    if (!format.specification.empty()) format.type = gui_field_type::numeric;
    if (!format.holds_number()) return {};
    return ctl_field_format_value(ctl_field_number(temp_entry{pock_item_at(value, 0)}), format);
}

// With the mark '.', "12.50" gives 2, and so does "12", whose mark would follow its last digit.
// "abc" has neither mark nor digit and gives npos.
std::size_t grid_align_char_pos(std::u32string_view text, char32_t mark) { // or else behind the last digit
    const std::size_t at = text.find(mark), last_digit = text.find_last_of(digits);
    return at != text.npos || last_digit == text.npos ? at : last_digit + 1;
}

// The mark belongs to the second part: "12.50" is measured as "12" and ".50". A text without a
// place to align at adds nothing to either side.
template <class Measure> aligned_widths widths_by(const grid_state& g, std::u32string_view text, Measure measure) {
    const std::size_t at = grid_align_char_pos(text, g.settings().align_char);
    return at == text.npos ? aligned_widths{} : aligned_widths{measure(text.substr(0, at)), measure(text.substr(at))};
}

// The room for a text in one font. Each digit gets that of the widest, so a column of numbers has little to measure.
class room_gauge {
  public:
    explicit room_gauge(const font& face)
        : face(face), widest_digit(std::ranges::max(digits, {}, [&](char32_t d) { return face->width({&d, 1}); })) {}

    // If 8 is the widest digit, "17.5" and "42.9" both turn into "88.8" and share one measurement.
    int operator()(std::u32string_view text) {
        pattern = text;
        std::ranges::replace_if(
            pattern, [](char32_t c) { return c >= digits.front() && c <= digits.back(); }, widest_digit);
        // Emptied before the entry is made, since clearing afterwards would leave the entry
        // dangling.
        if (known.size() > most_known) known.clear();
        const auto [entry, is_new] = known.try_emplace(pattern);
        return is_new ? entry->second = face->width(pattern) : entry->second;
    }

  private:
    static constexpr std::size_t most_known = 1000;
    const font face;
    const char32_t widest_digit;
    std::u32string pattern;
    std::unordered_map<std::u32string, int> known;
};

// Finds the widest part on each side of the mark on its own, so the two may come from different
// rows. Rows are remembered because grid_realign must know whether a change has touched the widest
// text.
column_alignment widest_in(const grid_state& g, grid_block block) {
    column_alignment most;
    std::map<font, room_gauge> gauges;
    grid_each_cell_text(g, block, [&](grid_cell cell, const cell_style& style, const std::u32string& text) {
        room_gauge& gauge = gauges.try_emplace(style.face, style.face).first->second;
        // Passed by reference, so that the widths it learns serve the following cells; a copy
        // would forget them.
        const aligned_widths own = widths_by(g, text, std::ref(gauge));
        if (own.before > most.before.width) most.before = {own.before, cell.row};
        if (own.after > most.after.width) most.after = {own.after, cell.row};
    });
    return most;
}

} // namespace

object_number grid_cell_input_object(const grid_state& g, grid_cell cell) {
    return g.has(cell) ? input_for_type(g, grid_cell_type(g, cell)) : 0;
}

std::optional<colour> grid_colour_item(const grid_state& g, prop::code list, int index) {
    return gui_colour_of_spec(gui_parse_colour_item(temp_entry{pock_share(g.stored(list))}, index));
}

colour grid_colour_item(const grid_state& g, prop::code list, int index, colour otherwise) {
    return grid_colour_item(g, list, index).value_or(otherwise);
}

font grid_cell_font(const grid_state& g, int type) {
    const font own = win_font_of(object_for_type(g.stored(prop::cell_fonts), type));
    return own ? own : win_font_or_usual(g.object);
}

// Depends on the type alone, not on the cell, which is what lets style_cache keep one style for
// all cells of a type. An input is shown in its cells only if this Grid is its parent and
// ShowInput asks for it; one with another parent still lends its format and alignment.
cell_style grid_type_style(const grid_state& g, int type) {
    const object_number input = input_for_type(g, type);
    return {.input = input,
            .shows_input = input && gui_parent_handle(input) == g.object && g.stored_int(prop::show_input, type, 0),
            .face = grid_cell_font(g, type),
            .ink = grid_colour_item(g, prop::shape_f_col, type, os_system_colour(system_colour::window_text)),
            .ground = grid_colour_item(g, prop::shape_b_col, type, os_system_colour(system_colour::window)),
            .format = grid_cell_format(g, input, type)};
}

cell_style grid_cell_style(const grid_state& g, grid_cell cell) { return grid_type_style(g, grid_cell_type(g, cell)); }

cell_text grid_cell_text(const grid_state& g, grid_cell cell, const cell_style& style, text_form form) {
    const temp_entry value{grid_cell_value(g, cell)};
    if (value.empty()) return {};
    // If the picker has no text for the value, the general formatting below takes over.
    if (style.shows_input && gui_is(style.input, c::date_time_picker))
        if (std::optional<std::u32string> text = ctl_datetime_text(style.input, value)) return {std::move(*text)};
    cell_text said{.is_numeric = value->is_numeric()};
    // is_numeric is set before the guard, so a number that fails to format leaves an empty text
    // but is still aligned as a number.
    err_guard([&] { // what cannot be shown leaves its cell empty
        std::optional<std::u32string> text =
            said.is_numeric ? formatted_number(value, style.format, form) : std::nullopt;
        said.text = text ? std::move(*text) : display_text(value);
        // Only numbers from display_text need this. In a text the high minus is the user's own
        // character and stays.
        if (said.is_numeric && !text) std::ranges::replace(said.text, U'¯', U'-');
    });
    return said;
}

alignment grid_cell_alignment(const cell_style& style, bool is_numeric) {
    if (const gui_record* const input = pock_object_record_or_null(style.input))
        return gui_alignment_of(input->settings.justify);
    return is_numeric ? alignment::end : alignment::start;
}

bool grid_cell_is_checked(const grid_state& g, grid_cell cell) {
    const temp_entry value{grid_cell_value(g, cell)};
    return value && value->is_numeric() && value->item_count() == 1 && pock_item_int(value.get(), 0, 0) != 0;
}

// Measures the text as it is, while the widths of the column come from a gauge that counts each
// digit as the widest.
aligned_widths grid_aligned_widths(const grid_state& g, const font& face, std::u32string_view text) {
    return widths_by(g, text, [&](std::u32string_view part) { return face->width(part); });
}

// The first call for a column walks all its rows; later ones use the stored result until
// grid_realign drops it.
aligned_widths grid_column_align_offset(grid_state& g, int column) {
    if (!g.alignments.contains(column)) g.alignments.emplace(column, widest_in(g, g.line(grid_axis::columns, column)));
    return {g.alignments[column].before.width, g.alignments[column].after.width};
}

// A column is measured again only when its widest text has shrunk.
void grid_realign(grid_state& g, grid_block changed) {
    // Walks a copy, because entries are erased and put back on the way.
    for (auto [column, most] : std::map(g.alignments)) {
        if (!changed.covers(grid_axis::columns, column)) continue;
        // Erased before measuring: if that is broken off by an exception, the column is measured
        // afresh later and no outdated width remains.
        g.alignments.erase(column);
        const column_alignment now = widest_in(g, {{changed.first.row, column}, {changed.last.row, column}});
        // Say the widest part is 40 pixels, in row 7. If the changed block now has 45 at most,
        // that becomes the widest. If it has 25 and leaves out row 7, the 40 still hold. If it
        // includes row 7, an unchanged row may now be the widest, and the entry stays erased.
        const auto is_known = [&](widest_text& of_column, widest_text of_block) {
            if (of_block.width < of_column.width) return !changed.covers(grid_axis::rows, of_column.row);
            of_column = of_block;
            return true;
        };
        if (is_known(most.before, now.before) && is_known(most.after, now.after)) g.alignments[column] = most;
    }
}

// A style is made at the first request and not refreshed, so a cache should not be kept across a
// change of the Grid's properties.
const cell_style& style_cache::of(grid_cell cell) {
    const int type = grid_cell_type(g, cell);
    const auto known = styles.find(type);
    return known != styles.end() ? known->second : styles.emplace(type, grid_type_style(g, type)).first->second;
}

// Goes row by row, with both ends of the block included. The styles live in a local cache, so a
// visitor must copy what it wants to keep of one after the walk.
void grid_each_cell_text(const grid_state& g, grid_block block, const cell_text_visitor& visit) {
    style_cache styles{g};
    for (grid_cell cell = block.first; cell.row <= block.last.row; ++cell.row)
        for (cell.column = block.first.column; cell.column <= block.last.column; ++cell.column) {
            ws_meet_interrupt();
            const cell_style& style = styles.of(cell);
            visit(cell, style, grid_cell_text(g, cell, style).text);
        }
}

} // namespace zalvor
