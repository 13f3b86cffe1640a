/*
 * Rewrites the press of a key chosen for a character in place: it keeps no key code, only the
 * character as text, and then goes on to its window.
 */
#include "parts/character_keys.h"

#include "platform/windows/pump.h"
#include "session/keys/key_commands.h"

namespace zalvor {

bool evt_type_chosen_character(queued_message& taken) {
    auto* const press = taken.as<msg::key_down>();
    const keystroke pressed = press ? keystroke{press->code, press->shift} : keystroke{};
    if (pressed.code == key::none || sess_shortcut_entry(pressed)) return false; // commands come first
    if (const keycmd_row* const chosen = sess_charkey_for_key(pressed))
        *press = {.code = key::none, .text = {char32_t(chosen->code)}};
    return false;
}

} // namespace zalvor
