// A field that shows a combination of keys, and takes the next that is pressed as its value: Tab and Enter too, so a
// dialog must leave it all keys. Backspace and a cross at its end clear it. It tells its parent `text_changed`.
#pragma once

#include "platform/windows/message.h"

namespace zalvor {

window_id ctl_hotkey_create(window_id parent, rect place, int id);
bool ctl_is_hotkey_field(window_id window);

keystroke ctl_hotkey_get(window_id field);
void ctl_hotkey_set(window_id field, keystroke value, bool notify = false);

} // namespace zalvor
