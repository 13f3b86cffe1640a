// Calls of threads other than the first: a worker makes them, and the other threads go on.
#pragma once

#include "core/threads/worker.h"
#include "dotnet/net_messages.h"

#include <deque>
#include <functional>

namespace zalvor {

// Whether the running thread has one for this object; else its calls are made at once, as all are of controls and what
// is in them. The first thread has one for members that may wait for others.
bool net_has_worker(held space, bool may_wait = false);
action net_route_first_thread(); // after 2520⌶1 the first thread has one for all members

// `finish` runs when it has been made, and takes the answer. An exception, or an error, is signalled there.
action net_call_on_worker(clr_operation operation, net_message& request, thread_state state, handler finish);
net_message net_answer_of_worker();

using net_messages = std::deque<net_message>; // one call after the other, of the same kind; the first error ends them
action net_calls_on_worker(clr_operation operation, net_messages& requests, thread_state state, handler finish);
net_messages net_answers_of_worker();

// Whether a call of a worker was ended before it was done, and with it what it had set going. For callback_request.
bool net_is_unwanted(clr_job job);             // from any thread
std::function<bool()> net_end_of(clr_job job); // null: it is no such call

} // namespace zalvor
