// The shared objects with the halves of the window layer that need Qt. They lie beside the interpreter, or else in
// os_companion_folder().
#pragma once

#include <string>

namespace zalvor {

constexpr char qt_companion[] = "libzalvor-qt.so", web_companion[] = "libzalvor-web.so";

constexpr char qt_packages[] =
    "libqt6printsupport6, libxcb-xinput0 and qt6-qpa-plugins"; // of Debian, with all that they need

inline std::string (*os_companion_folder)() = nullptr; // ends with a slash; empty: there is no other folder
inline bool (*os_companion_fits)(const std::string& path) = nullptr; // else it is passed over: it is of another build

bool os_lacks_xwayland();
bool os_is_too_limited();
constexpr char is_too_limited[] = "Windows need more threads, memory or open files than the system allows this session";
bool os_allows_open_files(int more); // Qt and its browser end the process when one is refused
constexpr char xwayland_is_missing[] = "Debian's package xwayland is missing, which windows need on this desktop";
std::string os_missing_for_windows(); // what keeps us from making any, in words; empty: nothing

} // namespace zalvor
