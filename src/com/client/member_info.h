// What an OLEClient tells of its members: GetPropertyInfo, GetMethodInfo, GetEventInfo, GetTypeInfo; of an OLEServer's
// functions GetMethodInfo tells what was declared; and
// OLEQueryInterface, which gives another view of its object.
#pragma once

#include "gui/events/methods.h"

namespace zalvor {

bool ocx_info_method(method_call& call); // false: it is another method

} // namespace zalvor
