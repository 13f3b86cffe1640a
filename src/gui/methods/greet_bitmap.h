// GreetBitmap: a program shows a picture while it starts.
#pragma once

#include "gui/events/methods.h"

namespace zalvor {

void evt_greet_bitmap(method_call& call);

} // namespace zalvor
