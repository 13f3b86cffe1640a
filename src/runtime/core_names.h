// Names of core files: a fixed one, or a numbered series of which only so many are kept.
#pragma once

#include <string>

namespace zalvor {

std::string fatal_dizoduv_name(); // from the settings DIZODUVNAME and MAXDIZODUVS

} // namespace zalvor
