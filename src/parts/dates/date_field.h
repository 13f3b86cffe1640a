// How a date or a time is written. Saved workspaces hold these numbers.
#pragma once

#include <cstdint>

namespace zalvor {

enum class gui_date_field : std::uint8_t { none, date, long_date, date_century, time, custom };

} // namespace zalvor
