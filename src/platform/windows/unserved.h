// Whether windows are only shown, and not served, because the interpreter computes or waits: see meanwhile.h.
#pragma once

namespace zalvor {

bool os_nobody_is_served(); // then ⎕PW stays when the session's window is sized

} // namespace zalvor
