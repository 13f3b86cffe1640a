// Function keys that type what ⎕PFKEY has given them, wherever lines are edited.
#pragma once

#include "codes/action.h"
#include "session/keys/key_commands.h"

#include <optional>

namespace zalvor {

action sysfn_pfkey(); // keys ⎕PFKEY number, or ⎕PFKEY number: what it types

bool ed_pfkey_is_defined(key_code function_key);
bool ed_pfkey_play(key_code function_key); // false: it types nothing, or is playing already
std::optional<key_code> ed_pfkey_next();   // comes before all other keys
void ed_pfkey_stop();

} // namespace zalvor
