// Deep copies of namespaces and of what names stand for, as ⎕NS and ⎕OR make them.
#pragma once

#include "spaces/records/class_records.h"

namespace zalvor {

held ns_clone_space(held source);     // with everything in it, below the current space; no name yet. One reference
held ns_clone_class(held definition); // a class, below the current space; no name yet. One reference

// While a namespace is copied, each space in it leads to its copy, once there is one.
// An instance never leads to a copy: its pinned_link is for the queue of instances whose destructors wait.
inline held ns_copy_of(const space_record* space) { // not counted
    return space && !(space->flags & space_flag::is_instance) ? space->pinned_link : held{};
}
void ns_refer_to_copies(slot& value); // where it refers to the originals

// Classes, and what lies within them, are copied last and all at once. `definitions` has references to the originals,
// the answer has references to their copies. `top` is the namespace that is being copied.
held ns_clone_definitions(const slot& definitions, const slot& top);

void ns_clone_into(const slot& source, const slot& target); // what the source holds joins what that space has

// A copy of what one name stands for, under another in the current space, which has no value. Functions that go by the
// first name go by the second then. If the copy is a namespace, gui_settle_copy makes the objects in it.
void ns_copy_value(const slot& source, const slot& target);
void ns_copy_name(const slot& source); // under the same name in the current space, which may have a value

} // namespace zalvor
