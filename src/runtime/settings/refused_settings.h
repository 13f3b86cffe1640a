// Settings that nobody can read. A session in a window starts with the usual values all the same, and tells the user;
// scripts, programs and sessions in a terminal end with the reasons, which follow "because".
#pragma once

#include <string>
#include <vector>

namespace zalvor {

void rt_refuse_settings(const std::vector<std::string>& reasons);

} // namespace zalvor
