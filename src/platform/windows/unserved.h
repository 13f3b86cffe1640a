// Whether windows are only shown, and not served, since the interpreter computes or waits: see meanwhile.h.
#pragma once

namespace zalvor {

bool os_nobody_is_served(); // then a window that is sized leaves ⎕PW alone

} // namespace zalvor
