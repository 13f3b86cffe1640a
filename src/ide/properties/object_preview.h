// A picture of a GUI object, in a small window that follows the object as it draws itself anew.
#pragma once

#include "memory/object_table.h"
#include "platform/windows/message.h"

namespace zalvor {

bool win_can_preview(object_number object);
window_id win_create_preview(window_id parent, int id, object_number object);

} // namespace zalvor
