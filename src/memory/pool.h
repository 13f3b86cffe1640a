// One copy of each constant: names tables of functions refer to the nodes of this ordered pool.
#pragma once

#include "memory/regs.h"

namespace zalvor {

struct pool_node : pocket { held left, right, value; word balance; };   // class 1, 6 words and more

enum class pool_mode { find, insert };
pool_node* pool_intern(pool_mode mode, slot& value);   // the node is not counted for the caller
pocket* pool_node_release(pocket* node);
void pool_rebuild();
void pool_values();   // result register: every value in order

} // namespace zalvor
