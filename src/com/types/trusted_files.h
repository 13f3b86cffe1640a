// Files that make us run programs: only the user and the system may write them, or put others in their place.
#pragma once

#include <string>

namespace zalvor {

// The file that others may change, or the folder on the way to it, and why. Empty: nobody else can. The file itself may
// be missing.
std::string reg_distrust(const std::string& path);

} // namespace zalvor
