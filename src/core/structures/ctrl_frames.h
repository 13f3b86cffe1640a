// The control structures that the running function is in: see spaces/structure_frames.h.
#pragma once

#include "spaces/doors/frame_doors.h"
#include "spaces/structure_frames.h"

namespace zalvor {

// Those of the running function. `keyword` may be any one of the structure's but its opener: each leads to the others.
structure_frame* ctrl_push_frame(word keyword, unsigned depth, structure_size size);
void ctrl_keep_value(slot& value, word keyword, unsigned depth, structure_size size = structure_frame::value_size);
structure_frame* ctrl_find_frame(unsigned depth);                        // the innermost one of that depth or less
structure_frame* ctrl_structure_of(unsigned depth);                      // null: there is none
structure_frame* ctrl_structure_of(unsigned depth, structure_size size); // or a jump has left another kind there
void ctrl_pop_frame();
void ctrl_leave_structures(unsigned depth); // of that depth and deeper
void ctrl_end_effect(structure_frame* s);   // but those within it stay

// A function's local names go with it into the space of a :With, and out again. A session line has none.
void ctrl_change_space(held space, held previous);

} // namespace zalvor
