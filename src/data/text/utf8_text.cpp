/*
 * Measures and checks UTF-8 text, copies it into character arrays and splits it into lines. An
 * array is made in steps over the same text: the narrowest element type, the length in characters,
 * then the store, which checks no bounds and so relies on the first two. The three prefix routines
 * share one loop and differ in the characters they let through. They take any bytes, while the
 * other routines count on well-formed text.
 */
#include "data/text/utf8_text.h"

#include "memory/values/chars.h"
#include "runtime/files/file_names.h"

#include <algorithm>

namespace zalvor {

namespace {

// Indexed by the number of a line_ending, so the order must stay that of the enum.
constexpr std::string_view line_ending_texts[] = {"",         "\r\n", "\r",     "\n",     "\r\n",
                                                  "\xC2\x85", "\f",   "\u2028", "\u2029", "\v"};
// C2 leads U+0085, and E2 leads U+2028 and U+2029.
constexpr signed char nel_lead = '\xC2', separator_lead = '\xE2';

// The test sees each character beyond ASCII and the number of its bytes.
template <class Test> std::size_t well_formed_prefix(std::string_view bytes, Test allowed) {
    const char* at = bytes.begin();
    while ((at += ascii_prefix({at, bytes.end()})) != bytes.end()) {
        const char* next = at;
        const char32_t c = rt_utf8_decode(next, bytes.end());
        // The bytes used must equal the leading one bits of the first byte. As at moves only after
        // the tests, the answer ends before a refused character, not within it.
        if (c == invalid_char || next - at != std::countl_one(std::uint8_t(*at)) || !allowed(c)) break;
        at = next;
    }
    return at - bytes.begin();
}

// Must not be asked at the end, because a character is decoded first. A CR that is the last byte
// counts as cr.
line_ending ending_at(const char* at, const char* end) {
    switch (utf8_first(at)) {
    case '\n': return line_ending::lf;
    case '\r': return at + 1 != end && at[1] == '\n' ? line_ending::crlf : line_ending::cr;
    case '\v': return line_ending::vt;
    case '\f': return line_ending::ff;
    case next_line: return line_ending::nel;
    case line_separator: return line_ending::ls;
    case paragraph_separator: return line_ending::ps;
    default: return line_ending::none;
    }
}

template <class Char> void store_chars(std::string_view text, Char* to) {
    for (const char* at = text.begin(); at != text.end();) *to++ = Char(utf8_next(at));
}

} // namespace

std::size_t utf8_length(std::string_view text) {
    const std::size_t plain = ascii_prefix(text);
    // Behind the ASCII bytes, each continuation byte is one byte that starts no character: a and é
    // take three bytes, less one continuation, so two characters.
    return text.size() - std::count_if(text.begin() + plain, text.end(), is_continuation);
}

std::size_t utf8_wide_prefix(std::string_view bytes) {
    return well_formed_prefix(bytes, [](char32_t) { return true; });
}

std::size_t utf8_unicode_prefix(std::string_view bytes) {
    // A plain zero byte does not come to this test, since it belongs to the ASCII prefix.
    return well_formed_prefix(bytes, [](char32_t c) { return c != 0 && is_unicode_scalar(c); }); // 0: in a long form
}

std::size_t utf8_names_prefix(std::string_view bytes) {
    return well_formed_prefix(bytes, [](char32_t c) { return c != 0 && (is_unicode_scalar(c) || is_raw_byte(c)); });
}

// The highest byte decides, as continuation bytes end at BF, below both limits. U+00FF is C3 BF
// and fits eight bits, U+0100 is C4 80 and needs sixteen, U+10000 starts with F0.
element_type utf8_char_type(std::string_view text) {
    constexpr std::uint8_t first_lead_of_16_bits = 0xC4, first_lead_of_32_bits = 0xF0;
    std::uint8_t highest = 0;
    for (const char byte : text.substr(ascii_prefix(text))) highest = std::max(highest, std::uint8_t(byte));
    if (highest < first_lead_of_16_bits) return element_type::wchar8;
    return highest < first_lead_of_32_bits ? element_type::wchar16 : element_type::wchar32;
}

// The array needs room for the whole text from first on, and a type wide enough, or the cast cuts
// characters short.
void utf8_store_chars(std::string_view text, pocket* array, word first) {
    switch (array->element()) {
    case element_type::wchar32: return store_chars(text, array->data<char32_t>() + first);
    case element_type::wchar16: return store_chars(text, array->data<char16_t>() + first);
    default: return store_chars(text, array->data() + first);
    }
}

held rx_chars_from_text(std::string_view text) {
    if (text.empty()) return pock_empty_text();
    pocket* vector;
    if (is_ascii(text)) {
        vector = pock_new(element_type::wchar8, 1, text.size());
        std::memcpy(vector->data(), text.data(), text.size());
    } else {
        vector = pock_new(utf8_char_type(text), 1, utf8_length(text));
        utf8_store_chars(text, vector, 0);
    }
    // The type chosen above is already the narrowest.
    vector->type |= type_flag::squeezed;
    return vector;
}

std::string_view line_ending_text(line_ending kind) { return line_ending_texts[unsigned(kind)]; }

// Moves rest behind the ending: ab CR LF cd answers ab with crlf and leaves cd. Without an ending
// rest becomes empty.
ended_line take_line(std::string_view& rest) {
    const auto may_end_line = [](auto b) {
        return ((b >= '\n') & (b <= '\r')) | (b == nel_lead) | (b == separator_lead);
    };
    const char *const start = rest.begin(), *const end = rest.end();
    // The byte test is coarse, since C2 and E2 lead other characters too, such as £ and €.
    // ending_at decides, and after none the search goes on one byte further.
    for (const char* at = start; (at = find_byte(at, end, may_end_line)) != end; ++at)
        if (const line_ending kind = ending_at(at, end); kind != line_ending::none) {
            rest = {at + line_ending_text(kind).size(), end};
            return {{start, at}, kind};
        }
    rest = {end, end};
    return {{start, end}, line_ending::none};
}

} // namespace zalvor
