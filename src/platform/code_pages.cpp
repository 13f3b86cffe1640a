/*
 * Decodes bytes through iconv, with a plain byte-to-letter copy as the quick way for ASCII and the
 * fallback for unknown pages.
 */
#include "platform/code_pages.h"

#include <algorithm>
#include <iconv.h>

namespace zalvor {

std::u32string os_decode_code_page(int page, std::string bytes) {
    constexpr int utf8_page = 65001;
    const auto failed = iconv_t(-1);
    std::u32string text(bytes.size(), 0);
    // Through unsigned char, as a signed 0xE9 would become U+FFFFFFE9.
    std::ranges::transform(bytes, text.begin(), [](unsigned char byte) { return byte; });
    if (std::ranges::all_of(text, isascii)) return text;
    const iconv_t decoder = iconv_open("WCHAR_T", (page == utf8_page ? "UTF-8" : "CP" + std::to_string(page)).c_str());
    if (decoder == failed) return text;

    text.clear();
    std::u32string piece(bytes.size(), 0);
    char* from = bytes.data();
    for (std::size_t left = bytes.size(); left > 0;) {
        char* to = reinterpret_cast<char*>(piece.data());
        std::size_t room = piece.size() * sizeof(char32_t);
        iconv(decoder, &from, &left, &to, &room);
        iconv(decoder, nullptr, nullptr, &to, &room); // some hold a letter back, in case an accent follows
        text.append(piece, 0, piece.size() - room / sizeof(char32_t));
        // iconv stopped at a byte it can't use. Skipping just that one lets decoding resume at the
        // next, and makes sure the loop ends.
        if (left > 0) text += U'\uFFFD', ++from, --left;
    }
    iconv_close(decoder);
    return text;
}

} // namespace zalvor
