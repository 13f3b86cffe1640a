// Opens pages and letters with the desktop's programs.
#pragma once

#include <string>

namespace zalvor {

bool ide_open_link(const std::u32string& address); // http, https, mailto or file; false: it is nothing of that kind
std::string ide_percent_encoded(std::u32string_view text); // for a part of an address

} // namespace zalvor
