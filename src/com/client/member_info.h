// What an OLEClient tells of its members: GetPropertyInfo, GetMethodInfo, GetEventInfo, GetTypeInfo; and
// OLEQueryInterface, which gives another view of its object.
#pragma once

#include "gui/events/methods.h"

namespace zalvor {

bool ocx_info_method(method_call& call); // false: it is another method

} // namespace zalvor
