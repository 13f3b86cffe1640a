// A hot-key field in a dialog. Tab, Enter and Escape do there what they do everywhere; Enter first waits for a key, and
// then any can be chosen, these too.
#pragma once

#include "platform/windows/controls/hot_key_field.h"

namespace zalvor {

window_id dlg_make_key_field(window_id parent, int id);

// As options and schemes keep it: the key, and 256 times shift_state::number().
int dlg_key_number(keystroke value);
keystroke dlg_key_of(int number);

} // namespace zalvor
