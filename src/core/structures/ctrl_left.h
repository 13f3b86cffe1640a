// A jump, →5 for example, leaves the structures that the line doesn't lie in. A :Hold gives its tokens back, and a
// :With ends. A :Trap and a loop stay, since a later jump may lead back into them; until then the trap catches nothing.
#pragma once

#include "memory/layouts.h"
#include "spaces/structure_frames.h"
#include "syntax/keywords.h"

namespace zalvor {

// Whether a jump out of such a structure has an effect at once.
constexpr bool ctrl_ends_by_jump(unsigned opener) {
    return opener == control::trap || opener == control::hold || opener == control::with ||
           opener == control::disposable;
}

// Whether the line lies in a structure, of which `keyword` is any one but the opener: its :Else or its :End, for
// example. The opener's own line doesn't: a jump there begins the structure anew.
bool ctrl_holds_line(code_pocket* code, word keyword, word line);

// The innermost :Hold, :With or :Disposable that a jump to the line leaves; null: there is none.
structure_frame* ctrl_next_to_end(structure_frame* innermost, code_pocket* code, word line);
void ctrl_leave_by_jump(word line); // the running function jumps there: ends them all

} // namespace zalvor
