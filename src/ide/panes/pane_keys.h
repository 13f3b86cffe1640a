// What a key means in a text pane.
#pragma once

#include "platform/windows/message.h"
#include "session/keys/key_commands.h"

namespace zalvor {

// Its command, else the characters that it types; none when it does nothing here.
std::vector<key_code> swin_key_codes(const msg::key_down& press);

} // namespace zalvor
