// Texts that are open with changes when a session breaks. They are no part of the workspace, so its core file lacks
// them.
#pragma once

#include <string>

namespace zalvor {

std::string crash_keep_texts(const std::string& core); // the file that has them, beside the core; empty: there are none

} // namespace zalvor
