// One call of a member of a served namespace: from its values to APL code and back.
#pragma once

#include "com/server/served_types.h"

namespace zalvor {

// The namespace is the current one. The answer is an HRESULT; APL's errors are the caller's fault report.
std::int32_t srv_invoke_member(object_number server, const served_member& member, zalvor_call& call);

} // namespace zalvor
