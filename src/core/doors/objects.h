// What the executor asks of classes. Each hook is set by the code that first makes something that needs
// it, and is only asked about such a thing.
#pragma once

#include "core/exec.h"

namespace zalvor {

struct object_hooks {
    // What a name means among the members of the current space, which has a class_info; token_state::next: nothing.
    // Asked first in a member context, else for undefined names that aren't localised and for names of properties.
    // The entry may move.
    answer<token_state> (*member)(symtab_entry* entry) = nullptr;

    // The current space is an instance that has been taken from the queue, and a detour of entry::destructor is on top.
    // Starts its first destructor, or after one has ended the next; act_none when there is none left.
    action (*destroy)(bool first) = nullptr;
};
inline object_hooks exec_objects;

} // namespace zalvor
