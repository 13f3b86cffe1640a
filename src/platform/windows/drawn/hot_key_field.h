// A field that shows a combination of keys, and takes the next that is pressed as its value: Tab and Enter too, so a
// dialog must leave it all keys. Backspace and a cross at its end clear it. It tells its parent `text_changed`.
#pragma once

#include "platform/windows/message.h"

namespace zalvor {

struct hot_key {
    key code = key::none;
    shift_state shift = {};
    bool operator==(const hot_key&) const = default;
};

window_id ctl_hotkey_create(window_id parent, rect place, int id);
bool ctl_is_hotkey_field(window_id window);

hot_key ctl_hotkey_get(window_id field);
void ctl_hotkey_set(window_id field, hot_key value, bool notify = false);

std::u32string ctl_hotkey_text(hot_key value); // as in "Control+Shift+A"

} // namespace zalvor
