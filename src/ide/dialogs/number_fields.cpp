#include "ide/dialogs/number_fields.h"

#include "platform/windows/controls/controls.h"
#include "platform/windows/window.h"
#include "runtime/text/unicode.h"

#include <algorithm>
#include <charconv>

namespace zalvor {

namespace {

constexpr std::u32string_view minus_signs = U"-¯−";

bool is_minus(char32_t c) { return minus_signs.find(c) != minus_signs.npos; }

// Also what may still become a number: nothing at all, or a sign alone.
bool begins_number(std::u32string_view text, typed_number form) {
    constexpr std::size_t places = 2;
    if (form == typed_number::zero_or_one) return text.empty() || text == U"0" || text == U"1";
    if (!text.empty() && (is_minus(text.front()) || text.front() == U'+')) text.remove_prefix(1);
    const std::size_t point = form == typed_number::decimal ? text.find(U'.') : text.npos;
    const std::u32string_view whole = text.substr(0, point);
    const std::u32string_view rest = point == text.npos ? std::u32string_view() : text.substr(point + 1);
    return std::ranges::all_of(whole, is_digit) && std::ranges::all_of(rest, is_digit) && rest.size() <= places;
}

bool would_fit(window_id edit, std::u32string_view typed, typed_number form) {
    const text_range at = os_control<edit_control>(edit)->selection();
    std::u32string text = os_text(edit);
    text.replace(at.from, at.to - at.from, typed);
    return begins_number(text, form);
}

} // namespace

void dlg_only_numbers(window_id edit, typed_number form) {
    os_push_procedure(edit, [form](message& m) {
        const auto* const press = m.as<msg::key_down>();
        const bool types = press && !press->text.empty() && press->text.front() >= U' ' && !press->shift.control;
        return types && !would_fit(m.to, press->text, form) ? 0 : m.pass();
    });
}

std::optional<std::int32_t> dlg_number_in(std::u32string_view text) {
    std::string digits;
    for (const char32_t c : text) digits += is_minus(c) ? '-' : char(std::min<char32_t>(c, '~'));
    if (digits.starts_with('+')) digits.erase(0, 1);
    std::int32_t number = 0;
    const auto [end, fault] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    const bool is_whole = fault == std::errc() && end == digits.data() + digits.size();
    return is_whole ? std::optional(number) : std::nullopt;
}

} // namespace zalvor
