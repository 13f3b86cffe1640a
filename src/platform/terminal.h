// The terminal: what it is set to, how large it is. Whatever changes its mode, the mode found first comes back.
#pragma once

#include "platform/stream.h"

namespace zalvor {

bool os_is_terminal(int stream);

struct terminal_size {
    int rows, columns;
}; // zeros when it cannot be told
terminal_size os_terminal_size();

void os_terminal_prepare(); // remembers the mode; from here on Backspace takes whole UTF-8 characters
// From here on keys arrive one by one, without echo, and pasted text between marks; Ctrl+C still interrupts.
bool os_terminal_raw();
bool os_terminal_had_input(); // when os_terminal_raw was called something had been typed, and was echoed
bool os_terminal_is_raw();    // it may have been restored meanwhile: whoever is stopped gives the terminal back
void os_terminal_usual_mode();
// The second screen of a terminal, for what fills it all. The first one stays as it was.
void os_terminal_other_screen(bool on);
bool os_terminal_on_other_screen(); // false also when the process was stopped meanwhile
void os_terminal_restore();         // mode and screen. Safe at any time, in signal handlers too

unsigned os_character_columns(char32_t c); // 0: it joins the character before it

} // namespace zalvor
