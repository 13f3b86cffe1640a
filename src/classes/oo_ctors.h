// The beginning and the end of an instance: ⎕NEW, constructors and destructors.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

namespace zalvor {

action oo_sysfn_new();
action oo_new_under_name(const slot& name); // the same, for an instance that has this entry as its own
action oo_finish_construction();            // the constructor that ⎕NEW called has ended

bool oo_may_implement(); // the running function is a member or a trigger

// The running function has come to its :Implements line, and goes on with the next token afterwards.
action oo_call_base_constructor();
action oo_base_constructor_step();

// The current space is an instance that has been taken from the queue, and a detour of entry::destructor is on top.
// Starts its first destructor, or after one has ended the next; act_none when there is none left.
action oo_run_destructor(bool first);

void oo_destroy_all_instances();       // the session ends
bool oo_destroy_workspace_instances(); // the workspace goes; what lives in ⎕SE stays. False: there were none

// A new instance, to fill an array with. An error in its constructor is the caller's.
held oo_instance_prototype(held of_class);

} // namespace zalvor
