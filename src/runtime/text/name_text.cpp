#include "runtime/text/name_text.h"

#include "runtime/text/unicode.h"

namespace zalvor {

namespace {

char32_t ascii_upper(char32_t c) { return c >= U'a' && c <= U'z' ? c - U'a' + U'A' : c; }

} // namespace

std::u32string_view text_extension_to_add(std::u32string_view name, std::u32string_view usual) {
    const std::u32string_view last_part = name.substr(name.find_last_of(U"/\\:") + 1);
    return last_part.empty() || last_part.find(U'.') != last_part.npos ? U"" : usual;
}

std::u32string_view trans_name_extension(std::u32string_view name) {
    return name == U"CLEAR WS" || name == U"CONTINUE" ? U"" : text_extension_to_add(name, U".");
}

bool trans_is_name_char(char32_t c, name_dots dots) {
    constexpr std::u32string_view others = U"⎕_∆⍙¯ÀÄÅÆÉÑÖØÜßàáâäåæçèéêëíîïñóôöøùúûüÁÂÃÇÈÊËÌÍÎÏÐÒÓÔÕÙÚÛÝþãìðòõ";
    if (c == U'.') return dots == name_dots::belong;
    c = ascii_upper(c);
    return (c >= U'0' && c <= U'9') || (c >= U'A' && c <= U'Z') || (c >= U'Ⓐ' && c <= U'Ⓩ') ||
           others.find(c) != others.npos;
}

bool trans_is_word_char(char32_t c, name_dots dots) { return trans_is_name_char(c, dots) || uc_is_letter(c); }

int trans_compare_nocase(const char32_t* a, const char32_t* b, std::size_t count) {
    for (std::size_t i = 0; i < count; ++i)
        if (ascii_upper(a[i]) != ascii_upper(b[i])) return ascii_upper(a[i]) < ascii_upper(b[i]) ? -1 : 1;
    return 0;
}

} // namespace zalvor
