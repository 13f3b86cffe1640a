// Triggers: defined functions that run after an assignment, before the next token is read. Fields and variables have
// one of their own; a table of names may have one for all its global names. Assignments queue records, and the latest
// runs first.
#pragma once

#include "core/exec.h"

namespace zalvor {

// False, with a word to the user, for an operator and for a function that takes several arguments.
bool trig_may_be_trigger(held function);

void trig_install(const slot& function);             // for all names of the current table
held trig_function_of_table(symtab_entry* sentinel); // not counted; empty: it has none, or none any more

// For one variable of the current table, a namespace's. It stays a plain variable with may_trigger, and need not have a
// value yet.
void trig_watch(std::u16string_view variable, const slot& function_name);
bool trig_watches(const symtab_entry* variable);
bool trig_is_watch(std::u16string_view name); // whether this is the hidden name that says who watches a variable

// A name with may_trigger has been assigned. `indexers`: positions counted from 1, or empty for the whole value. What
// the function itself assigns to the name that it runs for doesn't call it again. The old value is only for a variable
// that is watched.
void trig_queue_variable(const slot& entry, const slot& old_value, const slot& indexers);

// A field is about to get the value in the right-argument register. `trigger` is the name of its function.
void trig_queue_field(const slot& entry, held trigger, held old_value);

action trig_fire(action resume); // act_none: nothing is to run
action trig_run_next();          // a trigger function has ended
void trig_keep_waiting();        // one has been left: those that still wait run at the next token

void trig_prepare_indexers(slot& indexers, std::int32_t origin); // positions as APL code sees them
bool trig_suppress(bool suppressed);                             // in the running thread; answers the former setting

action trig_suppress_ibeam();
action trig_indexers_ibeam();

} // namespace zalvor
