// Opens pages and letters with the desktop's programs.
#pragma once

#include <functional>
#include <string>

namespace zalvor {

// http, https, mailto or file. False: it is nothing of that kind, or there is no program to ask. If that has nothing
// that opens it, `refused` is called a moment later.
bool ide_open_link(const std::u32string& address, const std::function<void()>& refused = {});
std::string ide_percent_encoded(std::u32string_view text); // for a part of an address

} // namespace zalvor
