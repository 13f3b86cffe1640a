// The line reader for terminals: keys, screen and the lines typed earlier.
#pragma once

#include "session/io.h"

namespace zalvor {

bool io_console_is_there(); // somebody sits at a terminal that can move its cursor
line_read io_console_read_line(const line_request& asked);
bool io_console_step_aside();  // a paused line leaves the screen, and is offered again later; false: there is none
void io_console_drop_pasted(); // what is left of the latest paste
stream_answer io_console_read_byte(std::uint8_t& byte, double seconds); // the terminal hands over whole lines

} // namespace zalvor
