// Which words of a pocket are pointers, and what happens when its last reference goes.
#pragma once

#include "memory/regs.h"

namespace zalvor {

using slot_visitor = void (*)(held& pointer);
using walker = void (*)(slot_visitor visit, pocket* p, bool include_immediates);
extern walker ws_walk_table[16]; // by pocket class

// The visitor gets every word that points to a pocket, and some that are empty or hold a code instead, such as that of
// a primitive. With `include_immediates` it gets all of these: in a file from a foreign machine their bytes are to be
// swapped, too.
inline void ws_walk_pocket(slot_visitor visit, pocket* p, bool include_immediates = false) {
    ws_walk_table[p->type & 15](visit, p, include_immediates);
}
void ws_walk_roots(slot_visitor visit, pocket* roots, bool include_immediates);
void ws_walk_root_block(slot_visitor visit, register_block& roots); // any such block; no temporaries, no accessors
void ws_walk_registers(slot_visitor visit);
extern void (*ws_walk_outside)(slot_visitor visit); // roots that are no part of a saved workspace, like the temporaries

// Owners of pocket kinds with a life of their own answer whether a pocket whose count fell may be freed now. The owner
// of a kind of cells is asked when the count falls to his threshold: 1 where he holds a reference himself.
using prerelease = pocket* (*)(pocket* p);                                        // the pocket: free it; null: it stays
extern prerelease sym_name_release_hook;                                          // symbol-table entries
extern prerelease ns_space_prerelease;                                            // namespaces
extern prerelease na_object_prerelease;                                           // native-call objects
extern prerelease pool_node_prerelease;                                           // the pool of constants
extern prerelease pock_mapped_release;                                            // blocks that live in mapped files
void pock_set_cell_finaliser(unsigned subtype, word threshold, prerelease owner); // indirect cells

// What finishes a record of entry::resource_pair when that goes: a routine for each of four kinds. It gets the record's
// slots but for its partner's, and the words behind the kind. No kind is in use.
using pair_operation = void (*)(word slots, word words, word* first, word* after);
extern pair_operation pock_pair_finaliser[4];

} // namespace zalvor
