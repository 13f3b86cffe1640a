// The greeting: a picture in the middle of the screen while an application starts.
#pragma once

#include "platform/windows/drawing/bitmap.h"

namespace zalvor {

void win_show_greeting(const image& picture); // unless one shows
void win_end_greeting();

} // namespace zalvor
