// Notices for the system's log. Off unless ZALVOR_EVENTLOGGINGLEVEL is 1 or more.
#pragma once

#include "platform/process.h"
#include <string>

namespace zalvor {

void evt_log(event_level level, const std::string& text);

} // namespace zalvor
