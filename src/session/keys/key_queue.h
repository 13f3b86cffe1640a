// The keys that wait for the session, in their order, whoever sent them: a window, a remote client, a program. Keys
// typed while APL computes are read when it asks for a line.
#pragma once

#include "session/interrupt.h"
#include "session/keys/key_commands.h"

#include <optional>
#include <string>
#include <string_view>

namespace zalvor {

inline unsigned evt_presses = 0; // of keys so far, wherever

struct queued_key {
    key_code code = keycmd::no_key;
    bool as_it_is = false;               // `code` or `text` is to be typed, and is no command
    std::u32string text = {};            // several characters, typed at once; or what goes with the command
    unsigned of_text = 0;                // number of the evt_push_text that it came by; 0: by none
    unsigned interrupts = rt_interrupts; // so far, when it came
    unsigned presses = evt_presses;      // likewise
};

void evt_push_input_key(key_code code, std::u32string text = {});
void evt_push_char_key(char32_t c); // a character that was typed; not one that is a command
void evt_push_text(std::u32string_view text, key_code line_end = keycmd::enter); // whole, as if it were typed

const queued_key* evt_peek_key();         // null: none waits
std::optional<queued_key> evt_read_key(); // takes it away
void evt_clear_keys();
void evt_drop_interrupted_keys();      // that came before the latest interrupt
void evt_drop_rest_of_text();          // of the evt_push_text that the latest line came by
std::u32string evt_text_typed_ahead(); // as far as it can be foreseen

// Lines typed since evt_presses was `presses` are not run: they will stand at the prompt until the user presses Enter.
void evt_hold_typed_lines(unsigned presses);

inline void (*evt_keys_came)() = nullptr; // whoever reads them is told

} // namespace zalvor
