// ⎕UCS: characters and their code points, plain or as the units of an encoding.
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "memory/heap/long_work.h"
#include "memory/values/chars.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "runtime/text/utf.h"
#include "scalar/scalsource.h"
#include "system/sysfns.h"

#include <algorithm>
#include <vector>

namespace zalvor {

namespace {

constexpr char32_t highest_code_point = 0x10FFFF;
constexpr unsigned most_units = 6; // that one character takes

// Numbers and characters of one width differ by their type only.
void retype_right(element_type type) {
    pock_unshare(reg.right);
    constexpr word replaced = 0xF00 | type_flag::squeezed | type_flag::keep_type;
    reg.right->type = (reg.right->type & ~replaced) | word(type) << 8;
    reg.result.take(reg.right);
}

template <class T> bool all_within(T low, T high) {
    const std::span<const T> items = pock_span<T>(reg.right.get());
    return std::all_of(items.begin(), items.end(), [=](T x) { return x >= low && x <= high; });
}

void numbers_to_chars() {
    switch (reg.right->element()) {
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
        if (!all_within<std::int32_t>(0, highest_code_point)) err_signal(err::domain);
        return retype_right(element_type::wchar32);
    }
}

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

char32_t next_unit(local_acc& units) {
    ws_work_on();
    units.next();
    if (units.int32 < 0) err_signal(err::domain);
    return char32_t(units.int32);
}

void utf16_to_chars() {
    std::u32string text;
    local_acc units(reg.right, value_type::int32);
    text.reserve(units.count);
    for (word left = units.count; left != 0; --left) {
        char32_t c = next_unit(units);
        if (c >= 0xD800 && c < 0xDC00) {
            const char32_t low = --left == 0 ? 0 : next_unit(units);
            if (low < 0xDC00 || low > 0xDFFF) err_signal(err::domain);
            c = 0x10000 + ((c - 0xD800) << 10) + (low - 0xDC00);
        }
        text += c;
    }
    reg.result.set(pock_from_u32str(text));
}

void utf8_to_chars() {
    std::string bytes;
    char32_t all_bits = 0;
    {
        local_acc units(reg.right, value_type::int32);
        bytes.reserve(units.count);
        for (word left = units.count; left != 0; --left) {
            const char32_t unit = next_unit(units);
            if (unit > 255) err_signal(err::domain);
            all_bits |= unit;
            bytes += char(unit);
        }
    }
    if (all_bits < 0x80) return reg.result.set(pock_from_bytes(bytes));
    std::u32string text;
    for (const char *at = bytes.data(), *const end = at + bytes.size(); at < end;) {
        ws_work_on();
        text += rt_utf8_decode(at, end);
        if (text.back() == invalid_char) err_signal(err::domain, why::invalid_utf_8_sequence);
    }
    reg.result.set(pock_from_u32str(text));
}

unsigned encode_utf16(char32_t c, std::int32_t* units) {
    if (c < 0x10000) {
        units[0] = std::int32_t(c);
        return 1;
    }
    units[0] = std::int32_t(0xD800 + ((c - 0x10000) >> 10));
    units[1] = std::int32_t(0xDC00 + ((c - 0x10000) & 0x3FF));
    return 2;
}
unsigned encode_utf8(char32_t c, std::int16_t* units) {
    if (c < 0x80) {
        units[0] = std::int16_t(c);
        return 1;
    }
    char bytes[most_units];
    const unsigned count = rt_utf8_encode(c, bytes);
    if (count == 0) err_signal(err::domain);
    for (unsigned i = 0; i < count; ++i) units[i] = std::uint8_t(bytes[i]);
    return count;
}

// The units are counted before there is a place for them.
template <class Unit> void chars_to_units(element_type type, unsigned (*encode)(char32_t, Unit*)) {
    const word characters = reg.right->item_count();
    word count = 0;
    const auto each_character = [characters](auto&& visit) {
        scal_in_stretches<char32_t>(reg.right, element_type::wchar32, 0, characters,
                                    [&](const char32_t* text, word, word n) {
                                        std::for_each_n(text, n, visit);
                                        return true;
                                    });
    };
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
    if (reg.left.empty()) {
        characters ? chars_to_numbers() : numbers_to_chars();
        return action::act_none;
    }
    if (!reg.left->is_character()) err_signal(err::domain);
    const std::u32string encoding = pock_to_u32(reg.left.get());
    if (encoding != U"UTF-32" && encoding != U"UTF-16" && encoding != U"UTF-8") err_signal(err::domain);
    if (reg.right->rank() > 1) err_signal(err::rank);
    if (encoding == U"UTF-32")
        characters ? chars_to_numbers() : numbers_to_chars();
    else if (encoding == U"UTF-16")
        characters ? chars_to_units(element_type::int32, encode_utf16) : utf16_to_chars();
    else
        characters ? chars_to_units(element_type::int16, encode_utf8) : utf8_to_chars();
    return action::act_none;
}

} // namespace zalvor
