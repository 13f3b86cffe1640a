// A window that another library has made, in one of ours: a control of .NET.
#pragma once

#include "platform/windows/message.h"

#include <cstdint>

namespace zalvor {

namespace msg {
struct guest_pressed {};    // with a mouse button, or the wheel. The guest hears of it from the desktop, too
struct guest_presses_told { // an answer: of all that the guest had heard of when that was asked
    int asked_about;
};
} // namespace msg

// It fills the client area from now on, and goes with the window. By its number on the display; false: this display has
// none.
bool os_embed_window(window_id host, std::uint64_t guest);
// Once guest_presses_told has come in answer, no guest_pressed is still on its way for a press before the question.
void os_ask_whether_presses_are_told(window_id host, int about);

} // namespace zalvor
