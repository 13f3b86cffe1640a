// Keys of colour schemes: while one is held down, all texts show in its scheme.
#pragma once

#include "ide/colours/schemes.h"
#include "platform/windows/controls/hot_key_field.h"
#include "runtime/version.h"

#include <string>

namespace zalvor {

inline const std::u32string schemes_caption = std::u32string(product_title) + U" Colour Schemes";

keystroke ide_hotkey_of(const std::u32string& scheme);
void ide_hotkey_store(const std::u32string& scheme, keystroke value); // none takes it away

// No two schemes have the same: the user is asked, and the other one loses it. False: leave all as it is.
bool ide_hotkey_check_conflict(window_id owner, const std::u32string& scheme, keystroke wanted);

// For whoever gets the session's keys, after its commands. True: it was for a scheme. The look ends with the key.
bool ide_hotkey_preview(const msg::key_down& press);

} // namespace zalvor
