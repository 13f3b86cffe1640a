// Notices for the system's log. Off unless ZALVOR_EVENTLOGGINGLEVEL is 1 or more.
#pragma once

#include <string>

namespace zalvor {

void evt_log(int level, const std::string& text); // 1, 2 information, 3 warning, 4, 5 error

} // namespace zalvor
