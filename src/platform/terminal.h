// The terminal: what it is set to, how large it is. Whatever changes its mode, the mode found first comes back.
#pragma once

namespace zalvor {

bool os_is_terminal(int stream);

struct terminal_size { int rows, columns; };   // zeros when it cannot be told
terminal_size os_terminal_size();

void os_terminal_prepare();        // remembers the mode; from here on Backspace takes whole UTF-8 characters
bool os_terminal_raw();            // from here on keys arrive one by one, without echo; Ctrl+C still interrupts
void os_terminal_restore();        // safe at any time, in signal handlers too

} // namespace zalvor
