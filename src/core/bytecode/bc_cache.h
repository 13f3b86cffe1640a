// The programs that have been made of code in the workspace. An entry holds its code, so that no other can take its
// place unnoticed; all go when the session's line ends.
#pragma once

#include "core/bytecode/bc_program.h"
#include "memory/heap/release.h"

namespace zalvor {

struct bc_cache_entry {
    held code;
    word body = 0; // which direct function in it; 0: the code as a whole
    std::unique_ptr<bc_program> program;
};

constexpr unsigned bc_cache_size = 1024;
extern bc_cache_entry bc_cache[bc_cache_size];

bc_cache_entry* bc_find_program(held code, word body);
// A new entry, still without its program. It may take the place of another one: call this only while no program runs.
bc_cache_entry& bc_keep_program(held code, word body);
void bc_set_program(bc_cache_entry& entry, std::unique_ptr<bc_program> program); // of the code that runs
// Whether translated code uses the name without making it local, as {x+⍵} does x. Then no caller may keep an x of its
// own in a cell, where nobody else finds it. `name` is a place in the name table of the code that runs.
bool bc_is_sought(unsigned name);
bool bc_has_become_hot(held code, word body); // counts one more statement
void bc_walk_cache(slot_visitor visit);

} // namespace zalvor
