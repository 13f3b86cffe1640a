// What a name stands for, shown while somebody points at it. No code of the user's runs for it, and whatever takes
// longer than a moment is given up.
#pragma once

#include "session/coloured_line.h"
#include "spaces/space.h"

#include <optional>

namespace zalvor {

struct column_span {
    std::size_t start = 0, end = 0;
};
// The name at the column, from the first segment of its dotted name up to the one that is pointed at.
std::optional<column_span> sess_name_at(std::u32string_view line, std::size_t column);
// The name at a caret, which often stands just behind the one that is meant.
std::optional<column_span> sess_name_at_caret(std::u32string_view line, std::size_t column);
// Or a system variable, which has no tip but can be edited and made local.
std::optional<column_span> sess_variable_at_caret(std::u32string_view line, std::size_t column);

struct value_tip {
    column_span name;
    name_class is;
    colour_code colour; // of the value's text
    std::vector<std::u32string> lines;
};
struct tip_limits {
    std::size_t rows = 32, columns = 256;
};
constexpr tip_limits scrolled_tip{512, 1024}; // for whoever can show a part of it
// None for what has no value, and for system names. Names are looked up in the current space.
std::optional<value_tip> sess_vtip_remote(std::u32string_view line, std::size_t column, tip_limits limits = {});

colour_code sess_value_token_kind(held value);

} // namespace zalvor
