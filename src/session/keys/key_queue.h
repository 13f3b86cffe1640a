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
    bool as_it_is = false;               // characters that mean nothing else
    std::u32string text = {};            // of a line, typed at once; or what goes with the code
    unsigned of_text = 0;                // that several lines came in; 0: none
    unsigned interrupts = rt_interrupts; // so far, when it came
    unsigned presses = evt_presses;
};

void evt_push_input_key(key_code code, std::u32string text = {});
void evt_push_char_key(char32_t c); // a character that was typed; not one that is a command
void evt_push_text(std::u32string_view text, key_code line_end = keycmd::enter); // whole, as if it were typed

const queued_key* evt_peek_key();         // null: none waits
std::optional<queued_key> evt_read_key(); // takes it away
void evt_clear_keys();
void evt_drop_interrupted_keys();      // that came before the latest interrupt
void evt_drop_rest_of_text();          // whose latest line was taken
std::u32string evt_text_typed_ahead(); // as far as it can be foreseen

// Those typed since then stand at the prompt until their user runs them.
void evt_hold_typed_lines(unsigned presses);

inline void (*evt_keys_came)() = nullptr; // whoever reads them is told

} // namespace zalvor
