// A jump to a line leaves the structures that the line doesn't lie in: tokens are given back, a :With ends. A trap
// catches nothing until a jump leads back, for which loops and whatever else only keeps a value wait, too.
#pragma once

#include "memory/layouts.h"
#include "spaces/structure_frames.h"
#include "syntax/keywords.h"

namespace zalvor {

constexpr bool ctrl_ends_by_jump(unsigned opener) {
    return opener == control::trap || opener == control::hold || opener == control::with ||
           opener == control::disposable;
}

// The structure of that keyword, which may be any of its own. A line begins at its start.
bool ctrl_holds_line(code_pocket* code, word keyword, word line);

structure_frame* ctrl_next_to_end(structure_frame* innermost, code_pocket* code, word line); // null: no more
void ctrl_leave_by_jump(word line);

} // namespace zalvor
