#include "runtime/text/stream_encodings.h"

#include "platform/terminal.h"
#include "runtime/text/utf.h"

#include <algorithm>

namespace zalvor {

namespace {

using encoding = rt_text_input::encoding;

constexpr struct codec {
    std::string_view name;
    encoding is;
    bool only_ascii = false;
} codecs[] = {{"UNKNOWN", encoding::utf8},       {"ASCII", encoding::utf8, true},
              {"UTF-8", encoding::utf8},         {"UTF-16LE", encoding::utf16_little},
              {"UTF-16BE", encoding::utf16_big}, {"UTF-32LE", encoding::utf32_little},
              {"UTF-32BE", encoding::utf32_big}};

constexpr std::u32string_view line_ends[] = {U"\n", U"\n", U"\r\n", U"\x85", U""}; // by line_end_style

struct stream_record {
    const codec* chosen = nullptr;
    std::u32string_view line_end;
};
constexpr int stream_count = 10;
stream_record streams[stream_count];

template <class Unit> void append_unit(std::string& bytes, Unit unit, bool big) {
    for (unsigned i = 0; i < sizeof unit; ++i) bytes += char(unit >> 8 * (big ? sizeof unit - 1 - i : i));
}

void append_character(std::string& bytes, char32_t c, const codec& as) {
    constexpr char32_t last_ascii = 0x7F;
    if (as.is == encoding::utf8) return utf8_append(bytes, as.only_ascii && c > last_ascii ? U'?' : c);
    if (as.is == encoding::utf32_little || as.is == encoding::utf32_big)
        return append_unit(bytes, c, as.is == encoding::utf32_big);
    for (const char16_t unit : utf16_from_utf32({&c, 1})) append_unit(bytes, unit, as.is == encoding::utf16_big);
}

} // namespace

bool rt_stdio_select_encoding(int descriptor, std::string_view name, int style) {
    const codec* const named = std::ranges::find(codecs, name, &codec::name);
    if (named == std::end(codecs) || descriptor < -1 || descriptor >= stream_count ||
        unsigned(style) >= std::size(line_ends))
        return false;
    for (int each = 0; each < stream_count; ++each)
        if ((descriptor == -1 || descriptor == each) && !os_is_terminal(each))
            streams[each] = {named, line_ends[style]};
    return true;
}

std::optional<encoding> rt_stdio_chosen_encoding(int descriptor) {
    const codec* const chosen = descriptor >= 0 && descriptor < stream_count ? streams[descriptor].chosen : nullptr;
    return chosen ? std::optional(chosen->is) : std::nullopt;
}

void rt_stdio_append(int descriptor, std::string& bytes, std::u32string_view text) {
    const stream_record& stream = streams[descriptor];
    if (!stream.chosen) return utf8_append(bytes, text);
    for (const char32_t& c : text)
        for (const char32_t written : c == U'\n' ? stream.line_end : std::u32string_view(&c, 1))
            append_character(bytes, written, *stream.chosen);
}

} // namespace zalvor
