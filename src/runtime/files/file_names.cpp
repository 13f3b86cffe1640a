#include "runtime/files/file_names.h"

#include "runtime/text/code_points.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

constexpr char32_t raw_byte = first_low_surrogate; // no character has these numbers, so bytes that are none may

bool is_raw_byte(char32_t c) { return c >= raw_byte && c <= raw_byte + 0xFF; }

} // namespace

std::string nf_system_path(std::u32string_view name) {
    std::string path;
    for (const char32_t c : name)
        if (is_raw_byte(c))
            path += char(c - raw_byte);
        else
            utf8_append(path, c == U'\\' ? U'/' : c);
    return path;
}

std::u32string nf_apl_name(std::string_view path) {
    std::u32string name;
    for (const char *at = path.data(), *end = at + path.size(); at != end;) {
        const char* const first = at;
        const char32_t c = rt_utf8_decode(at, end);
        char shortest[6];
        if (is_unicode_scalar(c) && c != U'\\' && rt_utf8_encode(c, shortest) == at - first) {
            name += c;
        } else {
            name += char32_t(raw_byte + std::uint8_t(*first));
            at = first + 1;
        }
    }
    return name;
}

bool nf_is_too_long(std::string_view path) {
    return path.size() >= file_name_limit && nf_apl_name(path).size() >= file_name_limit;
}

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
