// The numbered code pages in which other programs keep their texts.
#pragma once

#include <string>

namespace zalvor {

// Bytes that mean nothing there become U+FFFD. A page that the system lacks is taken for Latin-1.
std::u32string os_decode_code_page(int page, std::string bytes);

} // namespace zalvor
