// What the user should know before the session has a window that can tell it. It stands on standard error at once, and
// comes in a box as soon as one can be shown.
#pragma once

#include <string>
#include <vector>

namespace zalvor {

void rt_tell_later(const std::string& text);
std::string rt_take_untold(); // the oldest; empty: nothing waits

// Settings that nobody can read. A session in a window starts with the usual values all the same, and tells the user;
// scripts, programs and sessions in a terminal end with the reasons, which follow "because".
void rt_refuse_settings(const std::vector<std::string>& reasons);

} // namespace zalvor
