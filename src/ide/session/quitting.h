// Leaving the session: what it asks, and what it keeps. Nothing that was typed is dropped unasked.
#pragma once

namespace zalvor {

void swin_ask_to_quit();  // the user closes the frame, perhaps while APL computes
bool swin_user_stays();   // the system wants to end the session: asks about changed texts. True: the user stays
void swin_display_lost(); // keeps the changed texts in a file, and asks for the session's end

// The desktop's session ends. A callback for ExitWindows and the user may hold that up, until it is settled.
bool swin_may_log_out();
void swin_logged_out();

} // namespace zalvor
