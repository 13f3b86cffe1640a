// What the converters share on the side of arrays: looking at arguments without allocating, and gathering results.
#pragma once

#include "memory/values/heldlist.h"

#include <optional>
#include <span>
#include <string>
#include <vector>

namespace zalvor {

inline bool is_text_vector(held value) { return value->is_character() && value->rank() <= 1; } // or scalar
inline bool is_number_scalar(held value) { return value->is_numeric() && value->rank() == 0; }
inline bool is_nested_vector(held value) { return value->is_nested() && value->rank() == 1; }

// DOMAIN ERROR for the wrong kind of array, then RANK ERROR for more than a vector.
void require_text_vector(held value, std::uint32_t message, source_place where = source_place::here());
void require_numeric_vector(held value, std::uint32_t message, source_place where = source_place::here());

// Each must be a text vector. WS FULL if the answer would be larger than the workspace, as it may be when an array
// holds the same long text many times.
std::vector<std::string> utf8_texts(std::span<const held> texts, std::uint32_t message);

// An item of a numeric array; nothing when it is complex, too large, or not whole.
std::optional<double> real_item(const pocket* numbers, word index);
std::optional<std::int32_t> whole_item(const pocket* numbers, word index);
std::optional<std::int32_t> whole_scalar(held value); // nothing, too, for what is no numeric scalar

char32_t option_letter(held value, std::u32string_view letters); // a scalar, and one of these
char32_t line_end_char();                                        // of formatted JSON and of XML: ⎕AVU tells

held narrowest_number(double x);
held empty_nested(held prototype); // a vector; takes over the reference

// Many small pockets are on their way: the heap makes room for them at once, and not in many steps that each visit all.
void expect_pockets(std::size_t bytes);

} // namespace zalvor
