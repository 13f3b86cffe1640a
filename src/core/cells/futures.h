// Futures: cells that stand for the result of a function which another thread runs. They are stored and passed about
// like values; whoever needs the value itself waits for it. In an isolate, f& answers one in place of a thread number.
#pragma once

#include "codes/action.h"
#include "codes/event.h"
#include "memory/regs.h"

namespace zalvor {

action thr_spawn();               // & as an operator: answers the thread's number, or in an isolate a future
action thr_resolve_future();      // answers the value of the future in the right-argument register; waits for it
held fut_ready_value(slot& cell); // the value, one reference. NONCE ERROR when it would have to be waited for
bool fut_are_within(held value);  // it is one, or has some among its items at any depth
// The right-argument register holds the entry of a variable. Waits for all futures in the variable's value, and puts
// their values in their places.
action fut_settle_variable();
action fut_settle_operands(); // the same for the operands of the derived function that a detour has put aside
action fut_ibeam();           // 702⌶'name': values, states and errors of the futures in a variable, without waiting
void fut_ws_event(ws_event event);

} // namespace zalvor
