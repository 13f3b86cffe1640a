// The beginning and the end of an instance: ⎕NEW, constructors and destructors.
#pragma once

#include "classes/oo_instance.h"
#include "codes/action.h"

#include <optional>

namespace zalvor {

action oo_sysfn_new();
action oo_new_under_name(const slot& name); // ⎕NEW for an instance that has this entry as its own
action oo_finish_construction();            // the constructor that ⎕NEW called has ended

// The steps of ⎕NEW, for the bytecode executor.
struct plain_construction {
    instance_plan plan;
    held constructor; // one of the class's own; empty: none is to run
};
// The argument may be missing. Nothing: there is more to do or to check, or the instance would have a destructor.
std::optional<plain_construction> oo_plain_construction(held of_class, held argument);
// The constructor is to be called next, at the place of its class in the instance: see spaces/levels.h.
void oo_begin_construction(const slot& instance, const slot& constructor, const slot& place);

bool oo_may_implement();           // the running function is a member or a trigger
bool oo_base_needs_construction(); // for the level in force, when its constructor names no argument for it

// The running function has come to its :Implements line, and goes on with the next token afterwards.
action oo_call_base_constructor();
action oo_base_constructor_step();

// The current space is an instance that has been taken from the queue of those to be destroyed. A detour, which keeps
// the interrupted statement (core/doors/detour.h), is on top. Starts the instance's first destructor, or after one has
// ended the next; act_none when there is none left.
action oo_run_destructor(bool first);

void oo_destroy_all_instances();       // the session ends
bool oo_destroy_workspace_instances(); // the workspace goes; what lives in ⎕SE stays. False: there were none

// A new instance, to fill an array with. An error in its constructor is the caller's.
held oo_instance_prototype(held of_class);

} // namespace zalvor
