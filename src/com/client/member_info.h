// What an OLEClient tells of its members: GetPropertyInfo, GetMethodInfo, GetEventInfo, GetTypeInfo; and
// OLEQueryInterface, which gives another view of its object. Of an OLEServer's functions GetMethodInfo tells what was
// declared.
#pragma once

#include "gui/events/methods.h"

namespace zalvor {

struct ole_client;

bool ocx_info_method(method_call& call, const ole_client& client); // false: it is another method
bool ocx_info_method(method_call& call);                           // of an OLEServer or ActiveXControl

} // namespace zalvor
