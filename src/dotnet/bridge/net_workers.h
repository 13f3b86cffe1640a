// Calls of threads other than the first: a worker makes them, and the other threads go on.
#pragma once

#include "core/threads/worker.h"
#include "dotnet/bridge/net_messages.h"

namespace zalvor {

bool net_has_worker(); // the running thread; false: its calls are made at once

// `finish` runs when it has been made, and takes the answer. An exception, or an error, is signalled there.
action net_call_on_worker(clr_operation operation, net_message& request, thread_state state, handler finish);
net_message net_answer_of_worker();

} // namespace zalvor
