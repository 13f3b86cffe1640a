// One call of a member of a served namespace: from its values to APL code and back.
#pragma once

#include "com/server/served_types.h"

namespace zalvor {

// The current namespace is the served one; `server` is 0 if that is no OLEServer. The answer is an HRESULT. An APL
// error is told in call.fault.
std::int32_t srv_invoke_member(object_number server, const served_member& member, zalvor_call& call);

} // namespace zalvor
