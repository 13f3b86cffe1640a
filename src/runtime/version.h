// What this interpreter calls itself. Saved workspaces and core files carry the numbers.
#pragma once

#include <cstdint>

namespace zalvor {

constexpr char32_t product_name[] = U"Zalvor APL";
constexpr char32_t product_title[] = U"Zalvor Tembor-64"; // with its edition
constexpr int version_major = 18, version_minor = 2, version_revision = 48839;

} // namespace zalvor
