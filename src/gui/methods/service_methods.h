// The methods by which APL code that runs as a service reads and sets its status.
#pragma once

#include "gui/events/methods.h"

namespace zalvor {

held svc_status_vector(); // one reference for the caller
void svc_set_state_method(method_call& call);

} // namespace zalvor
