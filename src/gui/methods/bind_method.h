// The method by which APL code makes a program of the workspace.
#pragma once

#include "gui/events/methods.h"

namespace zalvor {

void evt_bind(method_call& call);

} // namespace zalvor
