// The colour schemes that are always there. Each exists for a light and for a dark desktop.
#pragma once

#include "ide/colours/schemes.h"

namespace zalvor {

bool ide_desktop_is_dark();
const colour_set& ide_built_in_colours(bool dark);
bool ide_is_dark(colour ground);

// Their names. `following_scheme` is light or dark as the desktop is.
constexpr std::u32string_view following_scheme = U"Colours", light_scheme = U"Light", dark_scheme = U"Dark";

} // namespace zalvor
