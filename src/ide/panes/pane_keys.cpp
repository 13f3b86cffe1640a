/*
 * Turns a key press into codes: a command bound to the key comes first, else the typed characters
 * from the space upwards, unless Alt or Ctrl is held.
 */
#include "ide/panes/pane_keys.h"

#include "session/keys/desktop_keys.h"

namespace zalvor {

std::vector<key_code> swin_key_codes(const msg::key_down& press) {
    if (press.code != key::none)
        if (const key_code command = sess_key_in_window({press.code, press.shift}); command != keycmd::unbound)
            return {command};
    std::vector<key_code> typed;
    if (press.shift.alt || press.shift.control) return typed;
    for (const char32_t c : press.text)
        if (c >= U' ') typed.push_back(key_code(c));
    return typed;
}

} // namespace zalvor
