// The shared objects with the halves of the window layer that need Qt. They lie beside the interpreter, or else here.
#pragma once

#include <string>

namespace zalvor {

constexpr char qt_companion[] = "libzalvor-qt.so", web_companion[] = "libzalvor-web.so";

inline std::string (*os_companion_folder)() = nullptr; // ends with a slash; empty: there is no other folder

} // namespace zalvor
