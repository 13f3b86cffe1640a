/*
 * Decides, character by character, whether an insertion may enter a field. Text fields take
 * anything; the others limit the length and refuse control characters, and outside dates and times
 * also letters, except an exponent or, for money, those of the currency.
 */
#include "gui/fields/field_filters.h"

#include "parts/dates/field_locale.h"
#include "runtime/text/casemap.h"

#include <algorithm>

namespace zalvor {

namespace {

bool is_of_symbol(char32_t c) { return std::ranges::count(ctl_locale().currency, case_upper(c), case_upper); }

// 1E5 without its letter would be 15.
bool is_exponent(char32_t c, char32_t previous) {
    return ctl_is_among(c, U"Ee") && (is_digit(previous) || ctl_is_among(previous, U".,"));
}

} // namespace

bool ctl_field_filter_insert(std::u32string_view text, std::size_t at, std::u32string_view more,
                             const field_format& format) {
    constexpr std::size_t longest_value = 1024;
    const field_contents contents = format.contents();
    if (contents == field_contents::text) return true;
    if (text.size() + more.size() > longest_value) return false;
    const bool has_words = contents == field_contents::date || contents == field_contents::time;
    // Each character is judged with the one before it, at first the one left of the insertion: E5
    // may follow 12 but not begin a number.
    char32_t previous = at > 0 ? text[at - 1] : 0;
    return std::ranges::all_of(more, [&](char32_t c) {
        const char32_t before = std::exchange(previous, c);
        return c >= U' ' && (has_words || !uc_is_letter(c) || is_exponent(c, before) ||
                             (contents == field_contents::money && is_of_symbol(c)));
    });
}

} // namespace zalvor
