#include "ide/source/links.h"

#include "platform/programs/children.h"
#include "runtime/text/utf.h"

#include <algorithm>

namespace zalvor {

bool ide_open_link(const std::u32string& address) {
    constexpr std::u32string_view schemes[] = {U"http://", U"https://", U"mailto:", U"file://"};
    const auto begins_with = [&](std::u32string_view scheme) { return address.starts_with(scheme); };
    return std::ranges::any_of(schemes, begins_with) && os_start_detached({"xdg-open", utf8_from_utf32(address)}) > 0;
}

std::string ide_percent_encoded(std::u32string_view text) {
    constexpr char digits[] = "0123456789ABCDEF";
    constexpr std::string_view plain = "-_.~";
    std::string encoded;
    for (const std::uint8_t byte : utf8_from_utf32(text)) {
        if (std::isalnum(byte) || plain.find(char(byte)) != plain.npos)
            encoded += char(byte);
        else
            encoded += {'%', digits[byte / 16], digits[byte % 16]};
    }
    return encoded;
}

} // namespace zalvor
