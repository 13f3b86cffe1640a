// Calls of threads other than the first: a worker makes them, and the other threads go on.
#pragma once

#include "core/threads/worker.h"
#include "dotnet/net_messages.h"

#include <deque>
#include <functional>

namespace zalvor {

// Whether a worker makes the running thread's calls to this object. Otherwise the thread makes them itself, and all
// other threads have to wait. The first thread has a worker only for what may wait for others, such as the members of
// System.Threading: then `may_wait` is true. Data sources, controls and what is in controls are never left to a worker.
bool net_has_worker(held space, bool may_wait = false);
action net_route_first_thread(); // after 2520⌶1 the first thread has a worker for all members

// `finish` runs when the call has been made, and fetches the answer with net_answer_of_worker. That signals the error,
// or the exception, if the call has failed.
action net_call_on_worker(clr_operation operation, net_message& request, thread_state state, handler finish);
net_message net_answer_of_worker();

using net_messages = std::deque<net_message>; // one call after the other, of the same kind; the first error ends them
action net_calls_on_worker(clr_operation operation, net_messages& requests, thread_state state, handler finish);
net_messages net_answers_of_worker();

// Whether APL has given up this call while a worker was making it, after ⎕TKILL for example. What the call itself has
// called in APL is then unwanted, too: see callback_request.
bool net_is_unwanted(clr_job job);             // from any thread
std::function<bool()> net_end_of(clr_job job); // the same as a function; null: no worker makes it

} // namespace zalvor
