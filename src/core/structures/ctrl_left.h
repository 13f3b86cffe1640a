// A jump to a line leaves the structures that the line doesn't lie in: tokens are given back, a :With ends. A trap
// catches nothing until a jump leads back, for which loops and whatever else only keeps a value wait, too.
#pragma once

#include "memory/layouts.h"
#include "spaces/structure_frames.h"

#include <limits>

namespace zalvor {

constexpr unsigned ctrl_none_left = std::numeric_limits<unsigned>::max(); // deeper than all structures

// The structure of that keyword, which may be any of its own. A line begins at its start.
bool ctrl_holds_line(code_pocket* code, word keyword, word line);

unsigned ctrl_left_from(const structure_frame* innermost, code_pocket* code, word line); // the depth of the outermost
void ctrl_leave_by_jump(word line);

} // namespace zalvor
