// Web, mail and file addresses in any text.
#pragma once

#include <cstddef>
#include <functional>
#include <string_view>

namespace zalvor {

struct text_link {
    std::size_t start = 0, length = 0; // 0: there is none
};
text_link ed_link_at(std::u32string_view line, std::size_t column);

// Opens a web or mail address as the desktop does. A file may hold a program, so it goes to `open_text`, which shows
// what is in it. False: the text is no address, or nothing opens it.
using text_opener = std::function<bool(std::u32string_view path)>;
bool ed_launch_link(std::u32string_view link, const text_opener& open_text);

} // namespace zalvor
