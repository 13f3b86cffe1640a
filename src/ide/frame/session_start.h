// The session in a window, from the switch +s on.
#pragma once

namespace zalvor {

bool ide_open_session(); // false: there is no display, and the session stays on the terminal

} // namespace zalvor
