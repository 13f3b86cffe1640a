// Dates in the fields of a form: day numbers, shown and typed by the pattern of the field's type.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace zalvor {

constexpr int first_date_type = 90;
constexpr std::int32_t last_day_number = 2958464; // 31 December 9999

std::u32string_view scr_date_pattern(int type);                                 // empty: the type has none
std::u32string scr_format_date(double day_number, std::u32string_view pattern); // 0: empty
int scr_date_width(std::u32string_view pattern);

std::optional<std::int32_t> scr_typed_date(std::u32string_view text, std::u32string_view pattern);

// The characters that every text of that pattern has, with 0 in all other places: the two slashes of DD/MM/YYYY. Empty
// where a part varies in width, such as the D* of D*/MM.
std::u32string scr_date_input_mask(std::u32string_view pattern);

} // namespace zalvor
