/*
 * Turns the system's bytes into characters and back without loss. Bytes that are no proper UTF-8
 * become single characters from raw_byte on, which nf_system_text turns into the same bytes again.
 */
#include "runtime/files/file_names.h"

#include "runtime/text/utf.h"

#include <algorithm>

namespace zalvor {

namespace {

char32_t next_character(const char*& at, const char* end) {
    const char* const first = at;
    char shortest[6];
    // Encoding the character again and comparing lengths turns away forms longer than needed: C0
    // AF read as a slash would need 1 byte, not 2. Then just the first byte is taken, as U+DCC0,
    // and decoding resumes at the second.
    if (const char32_t c = rt_utf8_decode(at, end);
        is_unicode_scalar(c) && rt_utf8_encode(c, shortest) == unsigned(at - first))
        return c;
    at = first + 1;
    return raw_byte + std::uint8_t(*first);
}

} // namespace

std::u32string nf_apl_text(std::string_view bytes) {
    std::u32string text;
    for (const char *at = bytes.data(), *end = at + bytes.size(); at != end;) text += next_character(at, end);
    return text;
}

std::u32string nf_apl_name(std::string_view path) {
    std::u32string name = nf_apl_text(path);
    std::ranges::replace(name, U'\\', raw_byte + U'\\');
    return name;
}

std::string nf_system_text(std::u32string_view text) {
    std::string bytes;
    for (const char32_t c : text)
        if (is_raw_byte(c))
            bytes += char(c - raw_byte);
        else
            utf8_append(bytes, c);
    return bytes;
}

std::string nf_system_path(std::u32string_view name) {
    std::u32string with_slashes(name);
    std::ranges::replace(with_slashes, U'\\', U'/');
    return nf_system_text(with_slashes);
}

bool nf_is_too_long(std::string_view path) {
    // A name never has more characters than bytes, so the conversion is needed only from 4096
    // bytes on.
    return path.size() >= file_name_limit && nf_apl_name(path).size() >= file_name_limit;
}

// With nothing but blanks npos + 1 is 0, and the whole name goes.
std::u32string nf_without_trailing_blanks(std::u32string name) { return name.erase(name.find_last_not_of(U' ') + 1); }

std::u16string nf_name_text(std::u32string_view name) {
    constexpr std::size_t longest_shown = 259;
    std::u32string shown(name.substr(0, longest_shown));
    for (char32_t& c : shown)
        if (c == raw_byte + U'\\')
            c = U'\\';
        else if (c == 0 || !is_unicode_scalar(c))
            c = replacement_char;
    return utf16_from_utf32(shown);
}

} // namespace zalvor
