// The handler table: which routine runs a primitive or system function. A handler reads reg.left, reg.right and
// reg.axis and leaves its answer in reg.result; the dispatcher releases the arguments.
//
// To put a function into service, declare its handler in its own module's header and name it in handler_table.cpp.
#pragma once

#include "core/action.h"
#include "core/token_codes.h"

namespace zalvor {

constexpr unsigned handler_count = 230;   // primitives by token code, then system functions by function code

struct handler_pair { handler monadic, dyadic; };
extern const handler_pair handler_table[handler_count];

action exec_stub_needs_left();   // SYNTAX ERROR: The function requires a left argument
action exec_stub_no_left();      // SYNTAX ERROR: The function does not take a left argument
action exec_stub_not_built();    // NONCE ERROR

} // namespace zalvor
