// Calls into .NET. It is started when it is first needed.
#pragma once

#include "codes/action.h"
#include "dotnet/bridge/net_messages.h"

namespace zalvor {

bool net_load_bridge_library(); // false: it cannot run here, which the user has been told once

// An exception there is EXCEPTION here, and its object is ⎕EXCEPTION.
void net_call(clr_operation operation, const net_message& request, net_message& answer);

// The same in parts, for who makes the call on another thread.
void net_prepare_call();
void net_check_status(std::int32_t status, net_message& answer);

void net_count_handle(word number);   // it has come from .NET, which holds its object as often
void net_release_handle(word number); // all of that, with the next call: this may happen while a pocket is freed

void net_forget_functions(); // that .NET was given to call: their workspace has gone

action net_bridge_status(); // 2250⌶: which runtime, whether it runs, and why not

} // namespace zalvor
