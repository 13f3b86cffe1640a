// Replicate, compress and expand.
#pragma once

#include "codes/action.h"

namespace zalvor {

// By the left argument, along an axis of the right argument counted from 0.
void prim_replicate_expand(unsigned axis, bool expand);

action prim_replicate_last(); // /
action prim_replicate_first();
action prim_expand_last(); // as a backslash
action prim_expand_first();

} // namespace zalvor
