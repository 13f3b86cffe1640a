// Arrays as the texts of windows. A text is a character scalar or vector (one row), a character matrix, or a vector of
// character arrays (a row for each).
#pragma once

#include "gui/objects/object.h"

#include <optional>
#include <string>
#include <vector>

namespace zalvor {

// How much structure a text may have.
enum class text_shape {
    one_row,
    rows,
    nested_rows, // each item may be rows again
};
void text_check_text_value(held value, text_shape allowed); // DOMAIN or RANK ERROR
// Also LENGTH ERROR for too many items. No value passes.
void text_check_text_arg(held value, text_shape allowed, word most_items = ~word(0));

word text_row_count(held value);                                             // 0 for no value, and for what is no text
std::optional<std::u32string> text_item_chars(held value, word index);       // a single row answers for every index
std::vector<std::u32string> text_rows(held value);                           // DOMAIN ERROR for an item that is no text
std::u32string text_array_to_wide(held value);                               // the rows, with a line feed between two
std::optional<std::u32string> text_value_or_number_to_wide(held value);      // of one row, or of one number by ⎕PP
std::u32string text_cell_to_wide(const slot& matrix, word row, word column); // a text or a number; else empty
std::u32string gui_stored_text(object_number object, prop::code code);       // as the object keeps it

} // namespace zalvor
