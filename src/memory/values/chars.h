// Character arrays: reading them whatever their width, changing their width, and building them from text.
#pragma once

#include "memory/values/acc.h"

#include <string>
#include <string_view>

namespace zalvor {

// Calls f(first character, count) with the data of a character array in its own width.
template <class F> decltype(auto) with_chars(const pocket* text, F&& f) {
    switch (info_of(text->element()).bytes) {
    case 4: return f(text->data<char32_t>(), text->item_count());
    case 2: return f(text->data<char16_t>(), text->item_count());
    default: return f(text->data<std::uint8_t>(), text->item_count());
    }
}

char32_t rt_char_at(const pocket* text, word index); // 0 beyond the end, or when it isn't text

// Text against a counted string, code point by code point: -1, 0 or 1; -1 for anything but a character array.
int rt_pocket_strcmp(const pocket* text, std::u16string_view with);

// Changes the element type of a character array, marking it to keep the new one. DOMAIN ERROR when a character
// doesn't fit. Other values stay as they are.
void rt_retype_chars(slot& s, element_type to, bool keep_type);

// Text of the given shape as an array in the narrowest character type.
held rt_shaped_text(std::u32string_view text, unsigned rank, const word* shape);

held rt_utf8_to_char_vector(std::string_view bytes); // wchar32; DOMAIN ERROR for malformed text

} // namespace zalvor
