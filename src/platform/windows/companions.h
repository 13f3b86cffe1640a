// The shared objects with the halves of the window layer that need Qt. They lie beside the interpreter, or else here.
#pragma once

#include <string>

namespace zalvor {

inline std::string os_companion_folder; // ends with a slash; empty: there is no other folder

} // namespace zalvor
