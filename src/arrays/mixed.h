// The services that most structural functions need: enclosing, reshaping.
//
// The engines work from the right-argument register to the result register. An argument that nobody else needs becomes
// the result where that saves a copy; otherwise it stays for the caller to release.
#pragma once

#include "memory/values/acc.h"

namespace zalvor {

void prim_enclose_ref_in_slot(slot& s); // a namespace becomes a scalar that holds it; DOMAIN ERROR for other non-arrays
void prim_enclose_in_slot(slot& s);     // simple scalars and namespaces stay as they are

void prim_reshape_to(unsigned rank, const word* shape);         // the shape lies outside the heap
void prim_reshape_keep_items(unsigned rank, const word* shape); // for as many items as there are

// The array's own block takes on another rank and count, when nobody else needs it and there is room; the caller writes
// the shape.
bool prim_recut(slot& s, unsigned rank, word count);

// A result of the right argument's type that begins with its items, as many as there is room for; the caller writes the
// others. True when it is the argument's own block, whose references to its items are counted already. False: a
// copy, whose references the caller has yet to count by items_share.
bool prim_begin_with_items(unsigned rank, const word* shape);

word prim_result_count(unsigned rank, const word* shape); // LIMIT ERROR above the highest rank

} // namespace zalvor
