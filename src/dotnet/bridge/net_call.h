// Calls into .NET. It is started when it is first needed.
#pragma once

#include "codes/action.h"
#include "dotnet/bridge/net_messages.h"

namespace zalvor {

bool net_load_bridge_library(); // false: it cannot run here, which the user has been told once

// An exception there is EXCEPTION here, and its object is ⎕EXCEPTION.
void net_call(clr_operation operation, const net_message& request, net_message& answer);

void net_release_handle(word number); // with the next call, for this may happen while a pocket is freed
void net_keep_handle(word number);    // it has come back before that

action net_bridge_status(); // 2250⌶: which runtime, whether it runs, and why not

} // namespace zalvor
