// The dialog in which users choose, change and keep colour schemes.
#pragma once

#include "platform/windows/message.h"

namespace zalvor {

void ide_colours_dialog(window_id owner); // returns at once; one that is open comes forward

} // namespace zalvor
