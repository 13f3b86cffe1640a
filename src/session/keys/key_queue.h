// The keys that wait for the session, in their order, whoever sent them: a window, a remote client, a program. Keys
// typed while APL computes are read when it asks for a line.
#pragma once

#include "session/keys/key_commands.h"

#include <optional>
#include <string_view>

namespace zalvor {

struct queued_key {
    key_code code;
    bool as_it_is = false; // a character that means nothing else
};

void evt_push_input_key(key_code code);
void evt_push_char_key(char32_t c);           // a character that was typed; not one that is a command
void evt_push_text(std::u32string_view text); // whole, as if it were typed; '\n' is Enter

std::optional<queued_key> evt_peek_key();
std::optional<queued_key> evt_read_key(); // takes it away
void evt_clear_keys();
std::u32string evt_text_typed_ahead(); // as far as it can be foreseen

inline void (*evt_keys_came)() = nullptr; // whoever reads them is told

} // namespace zalvor
