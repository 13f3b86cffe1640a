// Leaving the session: what it asks, and what it keeps. Nothing that was typed is dropped unasked.
#pragma once

namespace zalvor {

void swin_ask_to_quit();    // the user closes the frame, perhaps while APL computes
void swin_quit_at_prompt(); // where texts can be fixed
bool swin_user_stays();     // the system wants the session to end, but a changed text is still wanted

} // namespace zalvor
