/*
 * Reads, compares, converts and builds character arrays whose items take one, two or four bytes.
 * Reading goes through with_chars, which hands a generic lambda a pointer of the array's own
 * width, so one loop serves all three. Functions that build an array allocate it at its final size
 * and then fill it. Where filling can fail, a temp_entry holds the new array before the error is
 * signalled.
 */
#include "memory/values/chars.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "runtime/text/casemap.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <limits>
#include <vector>

namespace zalvor {

namespace {

template <bool fold> int compare(const pocket* text, std::u16string_view with) {
    if (!text->is_character()) return -1;
    return with_chars(text, [&](const auto* chars, word count) {
        const std::size_t both = std::min<std::size_t>(count, with.size());
        for (std::size_t i = 0; i < both; ++i) {
            char32_t a = chars[i], b = with[i];
            if (a == b) continue;
            if (fold) a = case_upper(a), b = case_upper(b);
            if (a != b) return a < b ? -1 : 1;
        }
        // Equal over the common length, so the shorter one comes first: AB against ABC gives -1.
        if (count == with.size()) return 0;
        return count < with.size() ? -1 : 1;
    });
}

template <class To> void copy_chars(const pocket* from, To* to) {
    with_chars(from, [&](const auto* chars, word count) {
        // Narrowing checks the whole source before the first write: 0x20AC doesn't fit one byte
        // and ends in DOMAIN ERROR.
        if constexpr (sizeof *chars > sizeof *to)
            for (word i = 0; i < count; ++i)
                if (chars[i] > std::numeric_limits<To>::max()) err_signal(err::domain);
        std::copy_n(chars, count, to);
    });
}

} // namespace

char32_t rt_char_at(const pocket* text, word index) {
    if (text == nullptr || !text->is_character() || index >= text->item_count()) return 0;
    return with_chars(text, [&](const auto* chars, word) { return char32_t(chars[index]); });
}

int rt_pocket_strcmp(const pocket* text, std::u16string_view with) { return compare<false>(text, with); }

void rt_retype_chars(slot& s, element_type to, bool keep_type) {
    if (!s.is_pocket() || !s->is_character()) return;
    if (s->element() == to) {
        if (!keep_type || (s->type & type_flag::keep_type)) return;
        // Setting the flag on a shared pocket would change it for its other holders too.
        pock_unshare(s);
        s->type |= type_flag::keep_type;
        return;
    }
    const unsigned rank = s->rank();
    pocket* made = pock_new(to, rank, s->item_count());
    std::copy_n(s->shape(), rank, made->shape());
    // copy_chars may signal, so the new array is in a temp_entry by then, and s keeps the old one
    // until the end.
    temp_entry result{held(made)};
    if (keep_type) made->type |= type_flag::keep_type;
    switch (info_of(to).bytes) {
    case 4: copy_chars(s.get(), made->data<char32_t>()); break;
    case 2: copy_chars(s.get(), made->data<char16_t>()); break;
    default: copy_chars(s.get(), made->data<std::uint8_t>()); break;
    }
    s.take(result);
}

held rt_shaped_text(std::u32string_view text, unsigned rank, const word* shape) {
    char32_t widest = 0;
    // The OR has the same highest bit as the largest character, which is enough to compare with
    // powers of two: 0x41 and 0x20AC give 0x20ED, hence wchar16. Empty text gives 0 and becomes
    // wchar8.
    for (const char32_t c : text) widest |= c;
    element_type type = widest < 0x10000 ? element_type::wchar16 : element_type::wchar32;
    if (widest < 0x100) type = element_type::wchar8;
    pocket* const p = pock_new(type, rank, text.size());
    std::copy_n(shape, rank, p->shape());
    switch (type) {
    case element_type::wchar8: std::copy(text.begin(), text.end(), p->data()); break;
    case element_type::wchar16: std::copy(text.begin(), text.end(), p->data<char16_t>()); break;
    default: std::copy(text.begin(), text.end(), p->data<char32_t>()); break;
    }
    return p;
}

held rt_utf8_to_char_vector(std::string_view bytes) {
    // Counts the bytes that begin a character, leaving out continuation bytes (binary 10xxxxxx):
    // C3 A9 is one character.
    const auto count = std::count_if(bytes.begin(), bytes.end(), [](char c) { return (c & 0xC0) != 0x80; });
    pocket* made = pock_new(element_type::wchar32, 1, count);
    char32_t* to = made->data<char32_t>();
    const char* at = bytes.data();
    const char* const end = at + bytes.size();
    while (at < end) {
        const char32_t c = rt_utf8_decode(at, end);
        if (c == invalid_char) {
            temp_entry unfinished{held(made)};
            err_signal(err::domain, why::invalid_utf_8_sequence);
        }
        *to++ = c;
    }
    return made;
}

} // namespace zalvor
