// The shadow of a small window that lies over its parent: two black strips, at its right and below it.
#pragma once

#include "platform/windows/message.h"

namespace zalvor {

void win_add_drop_shadow(window_id window);  // from now on they move, show, hide and die with it
void win_move_drop_shadow(window_id window); // also brings them to the front: for after os_raise_window

} // namespace zalvor
