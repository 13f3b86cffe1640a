// Instances that .NET may still call: they live as long as .NET's half of them does.
#pragma once

#include "memory/regs.h"
#include "platform/clr/clr.h"

namespace zalvor {

void net_keep_instance(const slot& instance); // .NET has been given it
void net_hold_instance(word object);          // by .NET's number of its half; nothing if it isn't one
void net_let_instance_go(word object);        // as often as it was held
void net_forget_instances();                  // their workspace has gone
void net_forget_instances(clr_domain domain); // this one has

} // namespace zalvor
