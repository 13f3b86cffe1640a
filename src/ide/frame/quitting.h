// Leaving the session: what it asks, and what it keeps.
#pragma once

namespace zalvor {

void swin_ask_to_quit(); // the user closes the frame

} // namespace zalvor
