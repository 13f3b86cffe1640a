// Methods of the Session that put its tools where a layout wants them: they name windows by their titles.
#pragma once

#include "gui/events/methods.h"

namespace zalvor {

bool sess_docking_method(method_call& call);

} // namespace zalvor
