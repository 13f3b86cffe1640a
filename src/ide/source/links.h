// Opens pages and letters with the desktop's programs.
#pragma once

#include <functional>
#include <string>

namespace zalvor {

// http, https, mailto or file. False: the address is of another kind, or xdg-open is missing. If xdg-open finds no
// program for the address, `refused` is called a moment later.
bool ide_open_link(const std::u32string& address, const std::function<void()>& refused = {});
std::string ide_percent_encoded(std::u32string_view text); // for a part of an address

} // namespace zalvor
