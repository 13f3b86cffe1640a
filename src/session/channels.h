// Plain bytes to and from the outside, beside the session's lines of text.
#pragma once

#include "codes/action.h"

namespace zalvor {

action io_quad_arbout(); // channel ⎕ARBOUT data
action io_quad_arbin();  // channels terminators ⎕ARBIN data: what comes back

// Bytes that tell a driving program when the session waits for its next line: 8835⌶ sets them, the prompt writes them.
action io_turnaround_ibeam();
void io_write_turnaround();

} // namespace zalvor
