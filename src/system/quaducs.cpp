// ⎕UCS: characters and their code points, plain or as the units of an encoding.
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "memory/heap/long_work.h"
#include "memory/values/chars.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "runtime/text/code_points.h"
#include "runtime/text/utf.h"
#include "scalar/scalsource.h"
#include "system/sysfns.h"

#include <algorithm>
#include <utility>

namespace zalvor {

namespace {

constexpr unsigned most_units = 6; // that one character takes

// Numbers and characters of one width differ by their type only.
void retype_right(element_type type) {
    // The type is changed in place, so the array must not be shared: other holders would see their
    // numbers turn into characters.
    pock_unshare(reg.right);
    // The element type lies in bits 8 to 11. The flags go too, as they were set for the old type.
    // The items are untouched: an int8 65 becomes the wchar8 A.
    constexpr word replaced = 0xF00 | type_flag::squeezed | type_flag::keep_type;
    reg.right->type = (reg.right->type & ~replaced) | word(type) << 8;
    reg.result.take(reg.right);
}

// T must be the type in which the items are stored, as they are read directly. An empty argument
// passes.
template <class T> bool all_within(T low, T high) {
    const std::span<const T> items = pock_span<T>(reg.right.get());
    return std::all_of(items.begin(), items.end(), [=](T x) { return x >= low && x <= high; });
}

void numbers_to_chars() {
    switch (reg.right->element()) {
    // No character type matches booleans, so they become int8; the second switch reads the type
    // afresh for that reason.
    case element_type::boolean: pock_coerce_slot(reg.right, element_type::int8); break;
    case element_type::int8:
    case element_type::int16:
    case element_type::int32: break;
    default: pock_coerce_slot(reg.right, element_type::int32);
    }
    switch (reg.right->element()) {
    case element_type::int8:
        if (!all_within<std::int8_t>(0, INT8_MAX)) err_signal(err::domain);
        return retype_right(element_type::wchar8);
    case element_type::int16:
        if (!all_within<std::int16_t>(0, INT16_MAX)) err_signal(err::domain);
        return retype_right(element_type::wchar16);
    default:
        // Only at this width can a number lie beyond the last code point, so the upper limit
        // matters here; at the narrower widths the test is for negative numbers.
        if (!all_within<std::int32_t>(0, last_unicode)) err_signal(err::domain);
        return retype_right(element_type::wchar32);
    }
}

// Integers are signed and characters are not, so a width fits only if the top bit is free in each
// item. Otherwise the text is widened one step and tried again: é (233) becomes int16, and U+FF21
// (65313) becomes int32.
void chars_to_numbers() {
    if (info_of(reg.right->element()).bytes == 1) {
        if (reg.right->element() == element_type::wchar8 && all_within<std::uint8_t>(0, INT8_MAX))
            return retype_right(element_type::int8);
        rt_retype_chars(reg.right, element_type::wchar16, false);
    }
    if (reg.right->element() == element_type::wchar16) {
        if (all_within<char16_t>(0, INT16_MAX)) return retype_right(element_type::int16);
        rt_retype_chars(reg.right, element_type::wchar32, false);
    }
    retype_right(element_type::int32);
}

// Calls visit(units, position of the first, count) for one stretch of the argument after the other.
template <class Visit> void each_stretch_of_units(Visit visit) {
    // Stretches are read as int32, so wider types are converted beforehand.
    if (reg.right->element() > element_type::int32) pock_coerce_slot(reg.right, element_type::int32);
    scal_in_stretches<std::int32_t>(reg.right, element_type::int32, 0, reg.right->item_count(),
                                    [&](const std::int32_t* units, word first, word count) {
                                        ws_work_on();
                                        visit(units, first, count);
                                        return true;
                                    });
}

void utf16_to_chars() {
    constexpr char32_t none = 0;
    std::u32string text;
    // Kept outside the visitor, since a pair may be split between two stretches. 0 can mean none
    // because it is no high surrogate. Example: 55357 waits here until 56832 arrives, and together
    // they give U+1F600.
    char32_t high = none; // half of a character, the other half of which is to follow
    text.reserve(reg.right->item_count());
    each_stretch_of_units([&](const std::int32_t* units, word, word count) {
        std::for_each_n(units, count, [&](std::int32_t unit) {
            if (unit < 0) err_signal(err::domain);
            const char32_t c = char32_t(unit);
            if (high != none) {
                if (!is_low_surrogate(c)) err_signal(err::domain);
                text += join_surrogates(std::exchange(high, none), c);
            } else if (is_high_surrogate(c)) {
                high = c;
            } else {
                text += c;
            }
        });
    });
    // The argument ended in the middle of a pair.
    if (high != none) err_signal(err::domain);
    reg.result.set(pock_from_u32str(text));
}

void utf8_to_chars() {
    std::string bytes(reg.right->item_count(), '\0');
    // The bits of all units are gathered so that one test at the end covers the whole argument: a
    // negative unit sets the top bit and so also exceeds 255.
    std::uint32_t all_bits = 0;
    word characters = 0; // each begins with a byte that continues none
    each_stretch_of_units([&](const std::int32_t* units, word first, word count) {
        std::uint32_t bits = 0, begun = 0;
        char* const to = bytes.data() + first;
        for (word i = 0; i < count; ++i) {
            bits |= std::uint32_t(units[i]);
            // Continuation bytes have 10 as their top two bits. For 226 130 172, the euro sign,
            // only 226 counts, which makes one character.
            begun += (units[i] & 0xC0) != 0x80;
            to[i] = char(units[i]);
        }
        all_bits |= bits;
        characters += begun;
    });
    // Must come before decoding, because the units have already been cut down to bytes.
    if (all_bits > 255) err_signal(err::domain);
    // With no unit above 127 each byte is a character, and no decoding is needed.
    if (all_bits < 0x80) return reg.result.set(pock_from_bytes(bytes));
    char32_t* to = pock_new_shaped(reg.result, element_type::wchar32, 1, &characters)->data<char32_t>();
    for (const char *at = bytes.data(), *const end = at + bytes.size(); at < end;) {
        ws_work_on();
        // Either branch moves `at` past what it has read; the loop has no step of its own.
        const char32_t c = std::uint8_t(*at) < 0x80 ? char32_t(*at++) : rt_utf8_decode(at, end);
        if (c == invalid_char) err_signal(err::domain, why::invalid_utf_8_sequence);
        *to++ = c;
    }
}

// Gives the number of units written, one or two: U+1F600 becomes 55357 56832.
unsigned encode_utf16(char32_t c, std::int32_t* units) {
    if (c < first_pair) {
        units[0] = std::int32_t(c);
        return 1;
    }
    units[0] = std::int32_t(high_surrogate_of(c));
    units[1] = std::int32_t(low_surrogate_of(c));
    return 2;
}
// Units go up to 255, more than an int8 can hold, hence int16. Each continuation carries six bits:
// é (233) becomes 0xC0 | 3 = 195 and 0x80 | 41 = 169.
[[gnu::always_inline]] inline unsigned encode_utf8(char32_t c, std::int16_t* units) {
    const auto continuation = [c](unsigned shift) { return std::int16_t(0x80 | (c >> shift & 0x3F)); };
    if (c < 0x80) {
        units[0] = std::int16_t(c);
        return 1;
    }
    if (c < 0x800) {
        units[0] = std::int16_t(0xC0 | c >> 6);
        units[1] = continuation(0);
        return 2;
    }
    if (c < 0x10000) {
        units[0] = std::int16_t(0xE0 | c >> 12);
        units[1] = continuation(6);
        units[2] = continuation(0);
        return 3;
    }
    char bytes[most_units];
    const unsigned count = rt_utf8_encode(c, bytes);
    if (count == 0) err_signal(err::domain);
    // Through an unsigned byte, or units above 127 could come out negative where char is signed.
    for (unsigned i = 0; i < count; ++i) units[i] = std::uint8_t(bytes[i]);
    return count;
}

// The units are counted before there is a place for them.
template <class Unit, auto encode> void chars_to_units(element_type type) {
    const word characters = reg.right->item_count();
    word count = 0;
    const auto each_character = [characters](auto&& visit) {
        scal_in_stretches<char32_t>(reg.right, element_type::wchar32, 0, characters,
                                    [&](const char32_t* text, word, word n) {
                                        std::for_each_n(text, n, visit);
                                        return true;
                                    });
    };
    // The first walk encodes into a scratch array just to count, so a character that cannot be
    // encoded is refused before the result exists. The second walk must meet the same text, as the
    // result has exactly `count` places.
    each_character([&](char32_t c) {
        Unit units[most_units];
        count += encode(c, units);
    });
    Unit* to = pock_new_shaped(reg.result, type, 1, &count)->data<Unit>();
    each_character([&](char32_t c) { to += encode(c, to); });
}

} // namespace

action sysfn_quad_ucs() {
    if (!reg.right->is_plain()) err_signal(err::domain);
    const bool characters = reg.right->is_character();
    // Without an encoding the shape is kept and any rank is allowed.
    if (reg.left.empty()) {
        characters ? chars_to_numbers() : numbers_to_chars();
        return action::act_none;
    }
    if (!reg.left->is_character()) err_signal(err::domain);
    const std::u32string encoding = pock_to_u32(reg.left.get());
    if (encoding != U"UTF-32" && encoding != U"UTF-16" && encoding != U"UTF-8") err_signal(err::domain);
    // An encoding may change the number of items, so only scalars and vectors are accepted. A
    // scalar euro sign in UTF-8 gives the vector 226 130 172.
    if (reg.right->rank() > 1) err_signal(err::rank);
    // In UTF-32 a unit is a code point, so this is the same work as without a left argument.
    if (encoding == U"UTF-32")
        characters ? chars_to_numbers() : numbers_to_chars();
    else if (encoding == U"UTF-16")
        characters ? chars_to_units<std::int32_t, encode_utf16>(element_type::int32) : utf16_to_chars();
    else
        characters ? chars_to_units<std::int16_t, encode_utf8>(element_type::int16) : utf8_to_chars();
    return action::act_none;
}

} // namespace zalvor
