// What the user should know while the session has no window that can tell it: not yet, or not any more. It stands on
// standard error, and comes in a box as soon as one can be shown.
#pragma once

#include <string>

namespace zalvor {

void rt_tell_without_session(const std::string& text);
inline void (*rt_show_box)(const std::string& text) = nullptr; // set when the window is there, and good until the end
std::string rt_take_untold();                                  // the oldest; empty: nothing waits

} // namespace zalvor
