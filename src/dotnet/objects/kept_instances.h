// Instances of APL classes that .NET may still call. One that .NET has been given is kept until .NET's half of it has
// gone; one that a :Disposable block is to dispose of is held until that is done, though nobody else may have it.
#pragma once

#include "memory/regs.h"
#include "platform/clr/clr.h"

namespace zalvor {

void net_keep_instance(const slot& instance); // .NET has been given it
void net_hold_instance(word object);          // `object` is .NET's number; nothing happens if that is no instance
void net_let_instance_go(word object);        // as often as it was held
void net_forget_instances();                  // their workspace has gone
void net_forget_instances(clr_domain domain); // this one has

} // namespace zalvor
