// Small questions about names: of files, and of APL as a search sees them.
#pragma once

#include <string_view>

namespace zalvor {

// Nothing for a name that is empty, has an extension, or ends in a separator; else the usual extension.
std::u32string_view text_extension_to_add(std::u32string_view name, std::u32string_view usual);
// What messages put behind the name of a workspace: a "." if it has no extension, and nothing behind CLEAR WS and
// CONTINUE. With no WSEXT )WSID shows "abc."
std::u32string_view trans_name_extension(std::u32string_view name);

enum class name_dots { belong, separate };
bool trans_is_name_char(char32_t c, name_dots dots);
bool trans_is_word_char(char32_t c, name_dots dots); // words have letters that no name may hold

int trans_compare_nocase(const char32_t* a, const char32_t* b, std::size_t count); // -1, 0 or 1; only a-z are folded

} // namespace zalvor
