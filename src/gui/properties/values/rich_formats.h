// The formats of rich text: CharFormat, WordFormat and ParaFormat. What a value leaves empty stays as it is.
// Lengths are in twips, 20 to a point.
#pragma once

#include "gui/classes/gui_choices.h"
#include "memory/regs.h"

#include <optional>
#include <string>
#include <vector>

namespace zalvor {

namespace char_effect {
enum : std::uint32_t { bold = 1, italic = 2, underline = 4, strikeout = 8, protect = 16, auto_colour = 32 };
}

struct char_format {
    std::uint32_t effects = 0, effects_given = 0;
    std::optional<std::u32string> face;
    std::optional<std::int32_t> height, offset;
    std::optional<colour_spec> colour;
};

struct para_format {
    std::optional<gui_justify> alignment;
    std::optional<std::int32_t> start_indent, offset, right_indent, numbering;
    std::optional<std::vector<std::int32_t>> tab_stops;
};

char_format gui_parse_char_format(const slot& value);
para_format gui_parse_para_format(const slot& value);
held gui_char_format_value(const char_format& format);
held gui_para_format_value(const para_format& format);

} // namespace zalvor
