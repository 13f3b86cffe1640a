// The colours of one line of source.
#pragma once

#include "session/coloured_line.h"
#include "session/colouring/line_facts.h"

#include <functional>

namespace zalvor {

// What a name is where the line stands: `name`, `local_name`, `label` or a member of a GUI object. Names of system
// variables come with their ⎕, in upper case.
using name_judge = std::function<colour_code(std::u32string_view name)>;

struct line_context {
    source_kind kind = source_kind::function;
    bool is_first_line = true;
    std::size_t prompt_length = 0; // of the line, which only the session has
};

std::size_t sess_command_at(std::u32string_view text, std::size_t prompt_length); // its ) or ]; npos: the line has none

// A keyword without a partner gets the usual colour here. source_colours.h, which has the whole source, marks it.
std::vector<colour_code> sess_colour_line(std::u32string_view text, const line_facts& facts,
                                          const line_context& context, const name_judge& judge);

} // namespace zalvor
