// Shift+Pause interrupts the process even while it takes no messages: a thread watches it with a connection of its own.
#pragma once

#include <cstdint>

struct xcb_connection_t;

namespace zalvor::qt {

void watch_interrupt_key(void (*pressed)()); // once is enough; the thread ends with the display

// Another thread hears every Ctrl+C at once, and tells of those in the session's windows that none of ours takes for a
// moment.
void watch_ctrl_c(void (*pressed)(), void (*display_has_gone)());
void note_key_taken(std::uint32_t when); // by the display's clock

// From now on the connection hears of every key that is pressed or let go, whichever window gets it. Answers the number
// of the extension whose events tell of that; 0: the display doesn't offer it, as one of another machine may not.
std::uint8_t ask_for_all_keys(xcb_connection_t& x);

} // namespace zalvor::qt
