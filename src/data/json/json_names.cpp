/*
 * Turns member names into APL names and back, and tells which characters JSON5 takes in names
 * without quotes. A valid APL name without the mark in front passes unchanged. In any other, the
 * characters that are neither letters nor digits become numbers between marks, and so does the
 * mark itself.
 */
#include "data/json/json_names.h"

#include "codes/token_codes.h"
#include "data/text/utf8_text.h"
#include "runtime/text/unicode.h"

#include <optional>

namespace zalvor {

namespace {

// Gives nothing if a number has no closing mark, has a character that is no digit, or passes the
// last code point. Testing at every digit also keeps the sum from overflowing.
std::optional<std::u32string> unescaped(std::u32string_view text) {
    std::u32string plain;
    for (std::size_t i = 0; i < text.size(); ++i) {
        char32_t c = text[i];
        if (c == json_name_mark)
            for (c = 0; ++i == text.size() || text[i] != json_name_mark;)
                if (i == text.size() || !is_decimal_digit(text[i]) || (c = 10 * c + text[i] - U'0') > last_unicode)
                    return {};
        plain += c;
    }
    return plain;
}

} // namespace

// The name a-b becomes ⍙a⍙45⍙b, and 1a becomes ⍙1a.
std::u32string json_name_to_apl(std::u32string_view name) {
    if (!name.empty() && name[0] != json_name_mark && tok_name_length(name) == name.size()) return std::u32string(name);
    std::u32string made(1, json_name_mark);
    for (const char32_t c : name) {
        const unsigned kind = tok_char_token(c);
        if (c != json_name_mark && (kind == char_class::letter || kind == char_class::digit))
            made += c;
        else
            (made += json_name_mark).append(utf32_digits(c)) += json_name_mark;
    }
    return made;
}

std::u32string json_name_from_apl(std::u32string_view name) {
    // Making the name again proves that it came from json_name_to_apl. ⍙⍙⍙ reads as character 0,
    // for example, but that would be written ⍙⍙0⍙, so it stays as it is.
    if (name.starts_with(json_name_mark))
        if (const auto plain = unescaped(name.substr(1)); plain && json_name_to_apl(*plain) == name) return *plain;
    return std::u32string(name);
}

bool json_starts_identifier(char32_t c) {
    const uc_category kind = uc_general_category(c);
    return c == '$' || c == '_' || (kind >= uc_category::Lu && kind <= uc_category::Lo) || kind == uc_category::Nl;
}

bool json_continues_identifier(char32_t c) {
    using enum uc_category;
    constexpr char32_t zero_width_non_joiner = 0x200C, zero_width_joiner = 0x200D;
    const uc_category kind = uc_general_category(c);
    return json_starts_identifier(c) || c == zero_width_non_joiner || c == zero_width_joiner || kind == Mn ||
           kind == Mc || kind == Nd || kind == Pc;
}

} // namespace zalvor
