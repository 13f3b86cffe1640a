// What programs ask of the session's window.
#pragma once

#include "codes/action.h"

namespace zalvor {

action ibeam_refresh_session();  // 2022⌶: caption and windows show what holds now, though a program runs
action ibeam_drop_typed_ahead(); // 2328⌶: whether keys that wait are dropped when the log loses the focus
action ibeam_search_state();     // 4454⌶: what is sought, what comes in its place, and in which way
action ibeam_select_file();      // 10001⌶'/home/': the user chooses a file; answers 1 and its name, or 0 and ⍵

inline bool swin_drops_typed_ahead = false;

} // namespace zalvor
