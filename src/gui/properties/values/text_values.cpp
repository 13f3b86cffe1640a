/*
 * Checks arrays that serve as texts and converts them to UTF-32 strings, row by row or joined into
 * one string. The checks belong before the conversions, which are more lenient: a value that is no
 * text has no rows and gives an empty string. The joined form is built from text_rows, except for
 * nested values, which are copied straight into one buffer.
 */
#include "gui/properties/values/text_values.h"

#include "gui/properties/values/value_readers.h"
#include "memory/values/chars.h"
#include "memory/values/pockutil.h"
#include "session/display/layout.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {
namespace {

bool is_matrix(held value) { return value->is_character() && value->rank() == 2; }

std::u32string matrix_row(const pocket* matrix, word row) {
    // Rows lie one after another: with a width of 5, row 2 takes the characters 10 to 14. The row
    // must be less than the number of rows.
    const word width = matrix->shape()[1];
    return with_chars(
        matrix, [&](const auto* all, word) { return std::u32string(all + row * width, all + (row + 1) * width); });
}

} // namespace

void text_check_text_value(held value, text_shape allowed) {
    if (value->is_character()) return gui_require_rank(value, 0, allowed == text_shape::one_row ? 1 : 2);
    gui_require(value->is_nested());
    gui_require_rank(value, 0, 1);
    gui_require(allowed != text_shape::one_row);
    for (const held item : pock_span<held>(value.get())) {
        if (item->is_character()) continue;
        // Each level down allows one step less structure, which also bounds the recursion. ('ab'
        // ('cd' 'ef')) passes as nested_rows but not as rows. A numeric item fails in the call for
        // it.
        text_check_text_value(item, allowed == text_shape::nested_rows ? text_shape::rows : text_shape::one_row);
    }
}

void text_check_text_arg(held value, text_shape allowed, word most_items) {
    if (!value) return;
    // The limit counts the items of a nested value; the rows of a matrix aren't counted. Where one
    // row is allowed, a nested value is left to the shape check below.
    if (value->is_nested() && allowed != text_shape::one_row) gui_require_items(value, 0, most_items);
    text_check_text_value(value, allowed);
}

word text_row_count(held value) {
    if (!value) return 0;
    if (value->is_nested()) return value->item_count();
    // A character scalar or vector is one row even when it is empty. Numbers and characters of
    // higher rank have none.
    return is_matrix(value) ? value->shape()[0] : value->is_character() && value->rank() < 2;
}

std::optional<std::u32string> text_item_chars(held value, word index) {
    if (!value) return {};
    if (value->is_character() && value->rank() < 2) return pock_to_u32(value.get());
    if (index >= text_row_count(value)) return {};
    if (is_matrix(value)) return matrix_row(value.get(), index);
    // For an item that is itself nested, its first text answers: index 1 of ('ab' ('cd' 'ef'))
    // gives 'cd'.
    held item = value->items()[index];
    while (item->is_nested()) item = item->items()[0];
    if (!item->is_character()) return {};
    return pock_to_u32(item.get());
}

std::vector<std::u32string> text_rows(held value) {
    std::vector<std::u32string> rows;
    for (word i = 0, count = text_row_count(value); i < count; ++i) {
        // Keeps out items for which text_item_chars would descend or find nothing, so the result
        // below can be dereferenced.
        gui_require(!value->is_nested() || value->items()[i]->is_character());
        rows.push_back(*text_item_chars(value, i));
    }
    return rows;
}

std::u32string text_array_to_wide(held value) {
    std::u32string text;
    if (value && value->is_nested()) { // each row from its place: there may be a million
        word length = 0;
        for (const held row : pock_span<held>(value.get())) {
            gui_require(row->is_character());
            length += row->item_count() + 1;
        }
        // Filled with line feeds beforehand, so the copy just skips one place after each row. 'ab'
        // 'c' needs 5 places and gives ab, a feed, c and a feed, the last of which is dropped at
        // the end.
        text.resize(length, U'\n');
        char32_t* end = text.data();
        for (const held row : pock_span<held>(value.get()))
            with_chars(row.get(), [&](const auto* all, word count) { end = std::copy_n(all, count, end) + 1; });
    } else {
        for (const std::u32string& row : text_rows(value)) (text += row) += U'\n';
    }
    if (!text.empty()) text.pop_back();
    return text;
}

std::optional<std::u32string> text_value_or_number_to_wide(held value) {
    if (value->is_character() && value->rank() < 2) return pock_to_u32(value.get());
    if (!value->is_numeric() || value->item_count() != 1) return {};
    const disp_line digits = disp_vector_text(value.get(), quad_pp());
    std::u32string text;
    // Goes through unsigned char so that codes above 127 don't turn negative and widen to huge
    // values.
    for (const unsigned char c : digits.view()) text += c;
    return text;
}

std::u32string text_cell_to_wide(const slot& matrix, word row, word column) {
    // The value must be a matrix, since both axes are read without a test of the rank. A cell
    // outside it is empty text.
    if (!matrix || row >= matrix->shape()[0] || column >= matrix->shape()[1]) return {};
    const temp_entry cell{pock_item_at(matrix, row * matrix->shape()[1] + column)};
    return text_value_or_number_to_wide(cell.value).value_or(U"");
}

std::u32string gui_stored_text(object_number object, prop::code code) {
    const held value = gui_stored(object, code);
    return value ? text_array_to_wide(value) : std::u32string();
}

} // namespace zalvor
