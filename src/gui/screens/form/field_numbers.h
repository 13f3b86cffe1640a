// Numbers in the fields of a form that ⎕SM describes: one layout for all rows, each class of field with its own signs.
#pragma once

#include "gui/screens/form/form_fields.h"

#include <optional>
#include <string_view>

namespace zalvor {

struct number_signs {
    char32_t point = '.', group = 0; // 0: digits are not grouped
};
number_signs scr_class_chars(int type);

// A type of two digits is a class and the number of decimals: 6 is the class with groups, and 62 shows 1,234.50.
constexpr int fixed_types = 10;
inline std::optional<int> fixed_decimals(int type) {
    return type < fixed_types ? std::nullopt : std::optional(type % 10);
}

number_layout scr_number_format(const std::vector<field_item>& items, int type, int precision);

// A field without fixed decimals shows fewer of them when it is narrow. FIELD SIZE ERROR when it has no room for
// digits.
void scr_fit_numbers(form_field& field, int precision);
std::u32string scr_draw_number(const form_field& field, std::size_t row, int precision); // all asterisks: no room

// A text as the user typed it. Nothing: it is no number.
std::optional<double> scr_typed_number(std::u32string_view text, int type);

} // namespace zalvor
