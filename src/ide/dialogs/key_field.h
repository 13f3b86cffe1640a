// A hot-key field in a dialog: the key that is pressed becomes its value. Tab and Escape do what they do in the whole
// dialog. After Enter the field waits, and takes the next key whatever it is, so that these three can be chosen, too.
#pragma once

#include "platform/windows/controls/hot_key_field.h"

namespace zalvor {

window_id dlg_make_key_field(window_id parent, int id);

// As options and schemes keep it: the key, and 256 times shift_state::number().
int dlg_key_number(keystroke value);
keystroke dlg_key_of(int number);

} // namespace zalvor
