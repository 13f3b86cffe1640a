/*
 * Translates key codes to and from the names that APL code uses, and commands into the keys that
 * users read. Names go through trans_parse_key_name and codes through trans_key_text; the io_
 * functions put APL values, single characters and errors around these two. Both directions look
 * commands up in the table and work out function and mode keys by subtraction.
 */
#include "session/keys/key_names.h"

#include "codes/err.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <charconv>

namespace zalvor {

namespace {

// Errors of the screen manager, whose way to write keys this is.
constexpr std::uint32_t key_code_unrecognised = 61, key_code_rank_error = 62, key_code_type_error = 63;

std::u32string numbered(const char* prefix, int number) { return utf32_from_utf8(prefix + std::to_string(number)); }

std::optional<int> trans_parse_number(std::u32string_view text) {
    constexpr int decimal = 10, hexadecimal = 16;
    const bool is_hex = text.starts_with(U"0x");
    const std::string digits = utf8_from_utf32(text.substr(is_hex ? 2 : 0));
    const char* const end = digits.data() + digits.size();
    int number;
    const auto [stop, error] = std::from_chars(digits.data(), end, number, is_hex ? hexadecimal : decimal);
    // The whole text must be a number: 0x41 gives 65, while 12a, an empty text, a negative number
    // and one too large for an int give nothing.
    if (error != std::errc{} || stop != end || number < 0) return {};
    return number;
}

std::optional<key_code> numbered_key(std::u32string_view name, char32_t letter, key_code first) {
    const std::optional<int> number = name.starts_with(letter) ? trans_parse_number(name.substr(1)) : std::nullopt;
    // F3 is -256 - 3 = -259. Beyond 255 the ranges would run into each other: F257 would be -513,
    // which is M1.
    if (!number || *number > UINT8_MAX) return {};
    return first - *number;
}

keystroke key_of_row(const keycmd_row* row, key_binding which) {
    if (!row) return {};
    const bool takes_chosen =
        which == key_binding::chosen || (which == key_binding::either && row->chosen != keystroke{});
    return takes_chosen ? row->chosen : row->usual;
}

} // namespace

std::optional<key_code> trans_parse_key_name(std::u32string_view name) {
    if (name.starts_with(U'-')) { // -M5 and - M5 are M5
        // After a lone minus sign, or one with only blanks behind it, nothing is found; min then
        // leaves an empty name, which is no key.
        name.remove_prefix(std::min(name.find_first_not_of(U' ', 1), name.size()));
        return numbered_key(name, U'M', keycmd::mode_key_0);
    }
    if (const keycmd_row* const row = sess_keycmd_row_by_name(name)) return row->code;
    if (const auto function_key = numbered_key(name, U'F', keycmd::function_key_0)) return function_key;
    if (const auto mode_key = numbered_key(name, U'M', keycmd::mode_key_0)) return mode_key;
    return trans_parse_number(name);
}

std::u32string trans_key_text(key_code code) {
    if (code >= 0) return {char32_t(code)};
    // Mode keys are tested first, because their codes also lie below function_key_0.
    if (code <= keycmd::mode_key_0) return numbered("M", keycmd::mode_key_0 - code);
    if (code <= keycmd::function_key_0) return numbered("F", keycmd::function_key_0 - code);
    const keycmd_row* const row = sess_keycmd_row_by_code(code);
    return std::u32string(row ? row->name : U"");
}

held io_keycode_to_text(key_code code) {
    // Otherwise unbound would come out as M86512 and no_key as character 32767.
    if (code == keycmd::no_key || code == keycmd::unbound) return pock_empty_text();
    return code >= 0 ? pock_char(char32_t(code)) : pock_from_utf8(utf8_from_utf32(trans_key_text(code)));
}

key_code io_keycode_from_text(held name) {
    constexpr word longest_name = 7;
    // Comes before the test of the type, so that an empty numeric vector is accepted too.
    if (name->is_array() && name->item_count() == 0) return keycmd::no_key;
    if (!name->is_character()) err_signal(key_code_type_error);
    if (name->rank() > 1) err_signal(key_code_rank_error);
    const std::u32string text = pock_to_u32(name.get());
    // One character stands for itself: '5' is 53, the code of that character, but '13' goes on to
    // the parser, which can read it as the number 13.
    if (text.size() == 1) return key_code(text.front());
    const std::optional<key_code> code = text.size() <= longest_name ? trans_parse_key_name(text) : std::nullopt;
    if (!code) err_signal(key_code_unrecognised);
    return *code;
}

std::u32string sess_command_key_text(key_code code, key_binding which) {
    return ctl_hotkey_text(key_of_row(sess_keycmd_row_by_code(code), which));
}

std::u32string sess_key_text_for_name(std::u32string_view name) {
    const keystroke bound = key_of_row(sess_keycmd_row_by_name(name), key_binding::either);
    return bound == keystroke{} ? U"" : ctl_hotkey_text(bound);
}

} // namespace zalvor
