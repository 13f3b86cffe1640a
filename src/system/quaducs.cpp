// ⎕UCS: characters and their code points, plain or as the units of an encoding.
#include "codes/err.h"
#include "memory/heap/memory1.h"
#include "memory/values/chars.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "runtime/text/utf.h"
#include "system/sysfns.h"

#include <algorithm>
#include <vector>

namespace zalvor {

namespace {

constexpr char32_t highest_code_point = 0x10FFFF;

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

void utf16_to_chars() {
    const std::vector<std::int64_t> units = pock_ints(reg.right);
    std::u32string text;
    for (std::size_t i = 0; i < units.size(); ++i) {
        ws_meet_interrupt();
        if (units[i] < 0 || units[i] > INT32_MAX) err_signal(err::domain);
        char32_t c = char32_t(units[i]);
        if (c >= 0xD800 && c < 0xDC00) {
            if (++i == units.size() || units[i] < 0xDC00 || units[i] > 0xDFFF) err_signal(err::domain);
            c = 0x10000 + ((c - 0xD800) << 10) + char32_t(units[i] - 0xDC00);
        }
        text += c;
    }
    reg.result.set(pock_from_u32str(text));
}

void chars_to_utf16() {
    std::vector<std::int32_t> units;
    for (const char32_t c : pock_to_u32(reg.right.get())) {
        ws_meet_interrupt();
        if (c >= 0x10000) {
            units.push_back(std::int32_t(0xD800 + ((c - 0x10000) >> 10)));
            units.push_back(std::int32_t(0xDC00 + ((c - 0x10000) & 0x3FF)));
        } else {
            units.push_back(std::int32_t(c));
        }
    }
    reg.result.set(pock_from_vector(element_type::int32, units.data(), units.size()));
}

void utf8_to_chars() {
    std::string bytes;
    for (const std::int64_t unit : pock_ints(reg.right)) {
        ws_meet_interrupt();
        if (unit < 0 || unit > 255) err_signal(err::domain);
        bytes += char(unit);
    }
    std::u32string text;
    for (const char *at = bytes.data(), *const end = at + bytes.size(); at < end;) {
        ws_meet_interrupt();
        text += rt_utf8_decode(at, end);
        if (text.back() == invalid_char) err_signal(err::domain, msg::invalid_utf_8_sequence);
    }
    reg.result.set(pock_from_u32str(text));
}

void chars_to_utf8() {
    std::vector<std::int16_t> units;
    for (const char32_t c : pock_to_u32(reg.right.get())) {
        ws_meet_interrupt();
        char bytes[6];
        const unsigned count = rt_utf8_encode(c, bytes);
        if (count == 0) err_signal(err::domain);
        for (unsigned i = 0; i < count; ++i) units.push_back(std::uint8_t(bytes[i]));
    }
    reg.result.set(pock_from_vector(element_type::int16, units.data(), units.size()));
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
        characters ? chars_to_utf16() : utf16_to_chars();
    else
        characters ? chars_to_utf8() : utf8_to_chars();
    return action::act_none;
}

} // namespace zalvor
