// One copy of each constant: name tables of functions refer to the nodes of this ordered pool.
#pragma once

#include "memory/regs.h"

namespace zalvor {

struct pool_node : pocket { // class 1, 6 words; its balance in the tree stands in the type word
    held left, right, value;

    static constexpr std::int64_t words_long = 6;
};
static_assert(sizeof(pool_node) == pool_node::words_long * 8);

// Name tables hold names and constants: is this one of the latter?
inline bool pool_is_node(held item) { return item->block_words() == pool_node::words_long; }

enum class pool_mode { find, insert };
pool_node* pool_intern(pool_mode mode, slot& value); // the value's node, not counted; null: `find` has found none
pocket* pool_node_release(pocket* node);             // for the heap, when the count falls to 1 or 0: see pool.cpp
void pool_init();                                    // an empty pool
held pool_loose_node(slot& value); // for a constant that isn't plain: a node outside the pool; one reference
void pool_take_in();               // the nodes of a workspace that was saved without its tree
void pool_check_order();           // ends the process if the tree is out of order
void pool_values();                // result register: every value in order
word pool_bytes();

} // namespace zalvor
