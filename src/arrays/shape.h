// The primitives that read an array's shape, change it, or make an array by it.
#pragma once

#include "codes/action.h"

namespace zalvor {

action prim_reshape();
action prim_ravel();
action prim_table();
action prim_shape();
action prim_tally();
action prim_enclose();
action prim_index_generator();

} // namespace zalvor
