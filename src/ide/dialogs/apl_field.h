// What makes any edit field, or one with a list, one for APL: a font with all symbols in one pitch, and the texts of
// function keys. Whoever owns the field may take keys first.
#pragma once

#include "platform/windows/drawing/font.h"
#include "platform/windows/message.h"

namespace zalvor {

using edit_key_hook = std::function<bool(const msg::key_down&)>;  // true: it has served the key
void ide_edit_subclass(window_id edit, edit_key_hook first = {}); // said again, it changes the hook
font ide_dialog_apl_font();

} // namespace zalvor
