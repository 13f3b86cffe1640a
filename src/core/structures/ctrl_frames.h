// The control structures that the running function is in: see spaces/structure_frames.h.
#pragma once

#include "spaces/doors/frame_doors.h"
#include "spaces/structure_frames.h"

namespace zalvor {

// All of these are about the running function. `depth` is the nesting depth of a structure's keywords, and `keyword`
// the offset of any of them but the opener: each leads to the others.

// A structure begins. One of that depth, and all that are deeper, were left by a jump, and go first.
structure_frame* ctrl_push_frame(word keyword, unsigned depth, structure_size size);
// The same, and it keeps the value, which leaves its slot.
void ctrl_keep_value(slot& value, word keyword, unsigned depth, structure_size size = structure_frame::value_size);

// These three, too, first drop the structures that are deeper.
structure_frame* ctrl_find_frame(unsigned depth);   // the innermost one that remains; null: there is none
structure_frame* ctrl_structure_of(unsigned depth); // the one of just that depth; null: there is none
structure_frame* ctrl_structure_of(unsigned depth, structure_size size); // null, too, if it is of another kind

void ctrl_pop_frame();                      // the innermost structure ends
void ctrl_leave_structures(unsigned depth); // all of that depth and deeper end
// A jump has left the structure: what a :With, :Hold or :Disposable has done is undone. Its frame stays, and so do the
// structures within it.
void ctrl_end_effect(structure_frame* s);

// A function's local names go with it into the space of a :With, and out again. A session line has none. `previous` is
// that of ns_switch_with_previous.
void ctrl_change_space(held space, held previous);

} // namespace zalvor
