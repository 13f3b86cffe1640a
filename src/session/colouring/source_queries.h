// What colours tell about the place where the cursor is.
#pragma once

#include "session/colouring/source_colours.h"

#include <optional>

namespace zalvor {

// The bracket that belongs to the one at `column`, on the same line.
std::optional<std::size_t> sess_find_matching_bracket(std::u32string_view line, const std::vector<colour_code>& codes,
                                                      std::size_t column);

struct matching_part {
    text_place place;
    int length;
    bool operator==(const matching_part&) const = default;
};
// The bracket before the cursor and its partner, or all keywords of the control structure that the cursor is in.
std::vector<matching_part> sess_match_at_cursor(source_colours& colours, const text_lines& lines, text_place cursor);

} // namespace zalvor
