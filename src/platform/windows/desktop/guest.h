// A window that another library has made, in one of ours: a control of .NET.
#pragma once

#include "platform/windows/message.h"

#include <cstdint>

namespace zalvor {

namespace msg {
struct guest_pressed {};    // with a mouse button, or the wheel. The guest hears of it from the desktop, too
struct guest_presses_told { // the answer to os_ask_whether_presses_are_told
    int asked_about;
};
} // namespace msg

// It fills the client area from now on, and goes with the window. By its number on the display; false: this display has
// none.
bool os_embed_window(window_id host, std::uint64_t guest);
// .NET gets a click by itself, and holds it until guest_pressed tells of it, too. For some clicks that never comes. So
// the one that is held is asked about, by its number. The answer, guest_presses_told with the same number, comes behind
// every guest_pressed for an earlier press: if the click is still held then, nobody will tell of it.
void os_ask_whether_presses_are_told(window_id host, int about);

} // namespace zalvor
