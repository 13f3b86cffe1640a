// The switch -PREVIEW: a window that shows what a workspace or a source file holds. None of it runs.
#pragma once

#include <string>

namespace zalvor {

bool ph_preview(const std::string& file); // until the user closes it. False: there is no display

} // namespace zalvor
