// Interfaces that are no objects of ours: a table of functions of which only the first three are known. Such a view of
// an object is held in one of ours, whose members are called through the table.
#pragma once

#include "com/client/com_calls.h"

namespace zalvor {

com_object com_new_bare_interface(void* interface); // takes over the reference

// The function at the member's place. Not of a bare interface, or without a place: ZALVOR_E_NOTIMPL.
std::int32_t com_call_vtable(const com_object& object, const tlib_member* member, zalvor_call& call);

} // namespace zalvor
