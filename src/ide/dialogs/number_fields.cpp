/*
 * Guards an edit control by judging the text as it would be after a key or a paste, and dropping
 * the input if that could not become a number. dlg_only_numbers sets the guards; dlg_number_in is
 * separate and reads the finished text strictly.
 */
#include "ide/dialogs/number_fields.h"

#include "platform/windows/controls/controls.h"
#include "platform/windows/desktop/clipboard.h"
#include "platform/windows/window.h"
#include "runtime/text/text.h"
#include "runtime/text/unicode.h"
#include "session/keys/key_commands.h"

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
    // For a whole number no point is looked for, so one that is typed counts among the digits and
    // fails. As a decimal, "-12.34" splits into 12 and 34 and passes; "1.234" has three places and
    // fails.
    const std::size_t point = form == typed_number::decimal ? text.find(U'.') : text.npos;
    const std::u32string_view whole = text.substr(0, point);
    const std::u32string_view rest = point == text.npos ? std::u32string_view() : text.substr(point + 1);
    return std::ranges::all_of(whole, is_digit) && std::ranges::all_of(rest, is_digit) && rest.size() <= places;
}

// Puts the typed text in place of the selection in a copy; the control itself is not changed.
bool would_fit(window_id edit, std::u32string_view typed, typed_number form) {
    const text_range at = os_control<edit_control>(edit)->selection();
    std::u32string text = os_text(edit);
    text.replace(at.from, at.to - at.from, typed);
    return begins_number(text, form);
}

void paste(window_id edit, std::u32string_view copied, typed_number form) { // maybe with a blank beside the number
    const std::u32string_view text = rt_trim_blanks(copied, U" \t\n");
    if (would_fit(edit, text, form)) os_control<edit_control>(edit)->replace_selection(text);
}

} // namespace

void dlg_only_numbers(window_id edit, typed_number form) {
    os_push_procedure(edit, [form](message& m) {
        const auto* const press = m.as<msg::key_down>();
        // Pasting by key is done here entirely, and the key goes no further, or the control could
        // paste the text a second time.
        if (press && sess_command_for_key({press->code, press->shift}) == keycmd::paste) {
            paste(m.to, os_clipboard_text().value_or(U""), form);
            return reply{0};
        }
        // Keys without text, control characters and combinations with Control are not judged, so
        // moving and deleting still work.
        const bool types = press && !press->text.empty() && press->text.front() >= U' ' && !press->shift.control;
        return types && !would_fit(m.to, press->text, form) ? 0 : m.pass();
    });
    // Pasting by mouse is announced to the parent, hence a second procedure there. It answers for
    // its own field alone, so several fields can share a parent.
    os_push_procedure(os_parent(edit), [edit, form](message& m) {
        const auto* const by_mouse = m.as<msg::pasting>();
        if (!by_mouse || by_mouse->from != edit) return m.pass();
        paste(edit, by_mouse->text, form);
        return reply{true};
    });
}

std::optional<std::int32_t> dlg_number_in(std::u32string_view text) {
    std::string digits;
    // Characters beyond ASCII become '~', which stops the reading. Merely cut to eight bits,
    // U+0131 would turn into the digit 1.
    for (const char32_t c : text) digits += is_minus(c) ? '-' : char(std::min<char32_t>(c, '~'));
    // std::from_chars takes a minus but no plus.
    if (digits.starts_with('+')) digits.erase(0, 1);
    std::int32_t number = 0;
    const auto [end, fault] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    // Reading must reach the end: "12a" and "1.5" give nothing, as do an empty text and
    // 3000000000, which exceeds 32 bits.
    const bool is_whole = fault == std::errc() && end == digits.data() + digits.size();
    return is_whole ? std::optional(number) : std::nullopt;
}

} // namespace zalvor
