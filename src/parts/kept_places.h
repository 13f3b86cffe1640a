// Where windows stood when they were closed, and how large they were. A denser screen shows them as large as before.
#pragma once

#include "platform/windows/geometry.h"

#include <optional>
#include <string>

namespace zalvor {

void win_keep_place(const rect& place, const std::string& window);
std::optional<rect> win_kept_place(const std::string& window);

} // namespace zalvor
