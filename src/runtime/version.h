// What this interpreter calls itself. Saved workspaces and core files carry the numbers.
#pragma once

#include <cstdint>

namespace zalvor {

constexpr const char* product_name = "Zalvor APL";
constexpr int version_major = 18, version_minor = 2, version_revision = 48839;

} // namespace zalvor
