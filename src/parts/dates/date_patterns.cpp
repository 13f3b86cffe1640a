/*
 * Splits a date or time pattern into pieces, writes a date_time through them, steps single fields
 * and reads typed text back into a date. ctl_date_pattern makes the pieces that the other
 * functions walk along. ctl_read_date first shares the typed characters out among the fields, then
 * turns the text of each field into a value and lays it over the earlier date. bounds_of, value_of
 * and with_value each choose by the field's letter and have to agree on its meaning.
 */
#include "parts/dates/date_patterns.h"

#include "parts/dates/field_locale.h"
#include "platform/process.h"
#include "runtime/settings/yywindow.h"

#include <algorithm>
#include <functional>
#include <utility>

namespace zalvor {

namespace {

constexpr std::size_t two_digits = 2, abbreviated = 3, in_full = 4; // lengths of a run
constexpr int noon = 12, midnight = 24, last_minute = 59, century = 100, first_year = 1601, last_year = 9999;

struct bounds {
    int lowest, highest;
};

// The days of a month depend on `at`: in February 2025 they end at 28. The year's upper end rises
// with `at` if that lies beyond 9999, so the bounds always include a later year that is already
// shown.
bounds bounds_of(char32_t letter, date_time at) {
    const calendar_date date = ctl_date_of(at.day);
    switch (letter) {
    case U'd': return {1, days_in_month(date.year, date.month)};
    case U'M': return {1, months_in_year};
    case U'y': return {first_year, std::max(last_year, int(date.year))};
    case U'h':
    case U'H': return {0, midnight - 1};
    case U't': return {0, 1};
    default: return {0, last_minute};
    }
}

int value_of(char32_t letter, date_time at) {
    switch (letter) {
    case U'd': return ctl_date_of(at.day).day;
    case U'M': return ctl_date_of(at.day).month;
    case U'y': return int(ctl_date_of(at.day).year);
    // Hour 0 gives (0 + 11) % 12 + 1 = 12, hour 12 gives 12 too, and 13 gives 1.
    case U'h': return (at.hour + noon - 1) % noon + 1;
    case U'H': return at.hour;
    case U't': return at.hour / noon;
    case U'm': return at.minute;
    default: return at.second;
    }
}

date_time with_value(char32_t letter, date_time at, int value) {
    calendar_date date = ctl_date_of(at.day);
    switch (letter) {
    case U'd': date.day = value; break;
    case U'M': date.month = value; break;
    case U'y': date.year = value; break;
    case U'h': // before noon it may be one of the afternoon
        // 1 to 11 stay in the half of the day that `at` is in: 3 over 14:00 gives 12 + 3 = 15.
        // Other values are the hour itself, so 12 is noon, until an AM field behind it makes 12 %
        // 12 = 0 of it.
        at.hour = value > 0 && value < noon ? at.hour / noon * noon + value : value;
        break;
    case U'H': at.hour = value; break;
    case U't': at.hour = at.hour % noon + value * noon; break;
    case U'm': at.minute = value; break;
    default: at.second = value;
    }
    // A new month or year may be too short for the old day: month 2 over 31 January 2025 gives 28
    // February. If the result has no day number, the day remains as it was.
    date.day = std::min(date.day, days_in_month(date.year, date.month));
    at.day = ctl_ymd_to_day_number(date).value_or(at.day);
    return at;
}

// Some locales have no names for the halves of the day. Without these substitutes the field would
// be blank there, and no typed letter could match it.
std::u32string half_day_name(bool afternoon) {
    const std::u32string& own = afternoon ? ctl_locale().pm : ctl_locale().am;
    if (!own.empty()) return own;
    return afternoon ? U"PM" : U"AM";
}

// The beginning of a name is enough. Morning is tried first, so a beginning that both halves share
// gives 0. Fields other than M and t have no names to type.
std::optional<int> value_named(char32_t letter, std::u32string_view start) {
    if (letter == U'M') return ctl_locale().month_starting(start);
    for (const bool afternoon : {false, true})
        if (letter == U't' && ctl_starts_alike(half_day_name(afternoon), start)) return afternoon;
    return {};
}

bool begins_century(std::u32string_view year) { return year.starts_with(U"19") || year.starts_with(U"20"); }

std::u32string usual_letters(gui_date_field kind) {
    const ctl_locale_formats& locale = ctl_locale();
    if (kind == gui_date_field::time) {
        const std::u32string hour(locale.hours_have_zero ? two_digits : 1, locale.has_24_hours ? U'H' : U'h');
        return hour + locale.time_separator + U"mm" + locale.time_separator + (locale.has_24_hours ? U"ss" : U"ss tt");
    }
    std::u32string letters = kind == gui_date_field::long_date ? locale.long_date : locale.short_date;
    // The locale writes months with a small m, which would mean minutes in the pieces.
    std::ranges::replace(letters, U'm', U'M');
    // Fills the year up to four letters: with a year_width of 2, dd/MM/yy gets two more and
    // becomes dd/MM/yyyy. With 4, nothing is inserted.
    if (const std::size_t year = letters.find(U'y'); kind == gui_date_field::date_century && year != letters.npos)
        letters.insert(year, in_full - locale.year_width, U'y');
    return letters;
}

} // namespace

date_time ctl_date_time_now() {
    const local_time now = os_local_time(os_system_time());
    // A leap second would lie outside the range that bounds_of gives for seconds, so it is shown
    // as 59.
    return {ctl_ymd_to_day_number({now.year, now.month, now.day}).value_or(0), now.hour, now.minute,
            std::min(now.second, last_minute)};
}

std::u32string pattern_piece::text_for(date_time shown) const {
    if (is_literal) return letters;
    const ctl_locale_formats& locale = ctl_locale();
    const std::size_t run = letters.size();
    const int value = value_of(letters[0], shown);
    if (letters[0] == U't') return half_day_name(value).substr(0, run == 1 ? 1 : letters.npos);
    // 2005 is 5 for y, 05 for yy, and 2005 for any longer run.
    if (letters[0] == U'y') return run <= two_digits ? ctl_padded(value % century, run) : ctl_padded(value, in_full);
    if (letters[0] == U'd' && run >= abbreviated)
        return (run == abbreviated ? locale.short_days : locale.days)[ctl_weekday(shown.day)];
    const std::vector<std::u32string>& months_in_full = is_lone_month ? locale.lone_months : locale.months;
    if (letters[0] == U'M' && run >= abbreviated)
        return (run == abbreviated ? locale.short_months : months_in_full)[value - 1];
    return ctl_padded(value, std::min(run, two_digits));
}

bool pattern_piece::can_be_changed() const {
    return !is_literal && (letters[0] != U'd' || letters.size() <= two_digits);
}

date_time pattern_piece::stepped(date_time from, int steps) const {
    const char32_t letter = letters[0] == U'h' ? U'H' : letters[0]; // from the morning into the afternoon
    const auto [lowest, highest] = bounds_of(letter, from);
    const int count = highest - lowest + 1, wanted = value_of(letter, from) + steps;
    // Adding count before the second remainder keeps it from being negative. One step back from
    // January: (0 - 1) % 12 = -1, then 11, and 1 + 11 is December. Years don't go round but stop
    // at their bounds.
    const int round = lowest + ((wanted - lowest) % count + count) % count;
    return with_value(letter, from, letter == U'y' ? std::clamp(wanted, lowest, highest) : round);
}

std::optional<int> pattern_piece::value_typed(std::u32string_view typed) const {
    constexpr int longest_month = 31;
    if (typed.empty()) return {};
    if (!is_digit(typed[0])) return value_named(letters[0], typed);
    if (letters[0] == U't' || typed.find_first_not_of(ctl_digits) != typed.npos) return {};
    int value = ctl_leading_number(typed).value_or(0);
    // This has to precede the check of the range, which ends at 23.
    if (is_hour() && value == midnight) value = 0;
    if (letters[0] == U'y' && typed.size() == two_digits) value = yy_expand(value);
    // A day is only held against 31, since the month may be typed after it; ctl_read_date fits it
    // in at the end. An h field has the range of H, so 15 is accepted there as well.
    const auto [lowest, highest] = letters[0] == U'd' ? bounds{1, longest_month} : bounds_of(letters[0], {});
    return value < lowest || value > highest ? std::nullopt : std::optional(value);
}

// `typed` must have at least one character. Letters may go on only in a month, as long as some
// month's name begins with them.
bool pattern_piece::may_go_on(std::u32string_view typed) const {
    if (!is_digit(typed[0])) return letters[0] == U'M' && value_named(letters[0], typed);
    if (letters[0] == U't') return false;
    // In a yy field, 20 may still become 2025, but 25 is full. A run of three or more takes up to
    // four digits whatever they begin with.
    const bool may_have_century = letters.size() > two_digits || begins_century(typed);
    return typed.find_first_not_of(ctl_digits) == typed.npos &&
           typed.size() < (letters[0] == U'y' && may_have_century ? in_full : two_digits);
}

date_pattern ctl_date_pattern(gui_date_field kind, std::u32string_view custom) {
    const std::u32string all =
        kind == gui_date_field::custom && !custom.empty() ? std::u32string(custom) : usual_letters(kind);
    date_pattern pieces;
    bool is_quoted = false;
    for (std::size_t at = 0; at < all.size(); ++at) {
        const char32_t next = all[at];
        // Behind the last character, all[at + 1] is the string's terminating null, so a quote at
        // the very end counts as a single one.
        if (next == U'\'' && all[at + 1] != U'\'') {
            is_quoted = !is_quoted;
            continue;
        }
        if (next == U'\'') ++at; // two stand for one
        const bool is_literal = is_quoted || !ctl_is_among(next, U"dMyhHmst");
        // A piece ends where text turns into a field or back, and between two different letters:
        // HHmm makes two pieces, while d 'de' MMMM makes three, with " de " in the middle. The
        // test for an empty list comes first, which keeps at - 1 from being read at 0.
        if (pieces.empty() || pieces.back().is_literal != is_literal || (!is_literal && all[at - 1] != next))
            pieces.push_back({{}, is_literal});
        pieces.back().letters += next;
    }
    const auto is_field = [](char32_t letter) {
        return [=](const pattern_piece& piece) { return !piece.is_literal && piece.letters[0] == letter; };
    };
    // The name of a weekday counts as a day here too. MMMM yyyy has no d at all, so its month is
    // taken from lone_months.
    if (std::ranges::none_of(pieces, is_field(U'd')))
        for (pattern_piece& piece : pieces) piece.is_lone_month = is_field(U'M')(piece);
    return pieces;
}

namespace {

// "14 . 2" has one separator, and so has "14  2".
bool is_beside_separator(std::u32string_view text, std::size_t blank) {
    const auto is_one = [&](std::size_t at) { return at < text.size() && ctl_is_separator(text[at]); };
    // Of two blanks, the first has a separator behind it and is passed over; the second has only a
    // blank before it and counts. For a blank at 0, blank - 1 wraps round to an index that is_one
    // turns down.
    return text[blank] == U' ' && (is_one(blank + 1) || (is_one(blank - 1) && text[blank - 1] != U' '));
}

// A lone 7 makes 2027 of 2026, as people mend it in January.
bool ends_year(const pattern_piece& piece, std::u32string_view typed) {
    return piece.letters[0] == U'y' && typed.size() == 1;
}
int year_ending_in(std::u32string_view digit, date_time before) {
    constexpr int decade = 10;
    const int year = value_of(U'y', before);
    // The decade remains that of the earlier date: 9 over 2030 gives 2039, not 2029.
    return year - year % decade + int(digit[0] - U'0');
}

// Where that goes which the field can't take: the 3 of 830, and the p of 9 pm. -1: nowhere.
int field_for(const date_pattern& pattern, int field, char32_t next) {
    // In H:mm, 8 may go on, but 83 is no hour, so the 3 begins the minutes. In a field other than
    // an hour, such a digit makes the whole text unreadable.
    if (is_digit(next)) return pattern[field].is_hour() ? ctl_next_date_field(pattern, field) : -1;
    // The search only goes forward, over minutes and seconds, to a half of the day whose name
    // begins with the letter.
    while ((field = ctl_next_date_field(pattern, field)) >= 0 &&
           (pattern[field].letters[0] != U't' || !pattern[field].value_typed({&next, 1})));
    return field;
}

} // namespace

int ctl_next_date_field(const date_pattern& pattern, int piece) {
    const auto next =
        std::find_if(pattern.begin() + piece + 1, pattern.end(), std::mem_fn(&pattern_piece::can_be_changed));
    return next == pattern.end() ? -1 : int(next - pattern.begin());
}

std::optional<date_reading> ctl_read_date(const date_pattern& pattern, int first, const date_reading& over,
                                          std::u32string_view text) {
    if (first < 0) return {}; // there is only the day's name, perhaps
    std::vector<std::u32string> typed(pattern.size());
    int field = first;
    bool has_led_on = false; // a full field has marked the next one: a separator behind it leads no further
    for (std::size_t at = 0; at < text.size(); ++at) {
        const char32_t next = text[at];
        if (ctl_is_separator(next)) {
            // In dd.MM, 15 fills the day and marks the month at once, so the dot behind it only
            // clears has_led_on. A blank that is passed over leaves the flag alone, for the
            // separator beside it.
            if (is_beside_separator(text, at) || std::exchange(has_led_on, false)) continue;
            field = ctl_next_date_field(pattern, field);
            if (field < 0) return {};
            continue;
        }
        const std::u32string longer = typed[field] + next;
        // Either is enough: the 0 of 08 is no month yet but may go on, and 12 can't go on but is a
        // month.
        if (!pattern[field].may_go_on(longer) && !pattern[field].value_typed(longer))
            field = field_for(pattern, field, next);
        if (field < 0) return {};
        typed[field] += next;
        const int following = ctl_next_date_field(pattern, field);
        has_led_on = !pattern[field].may_go_on(typed[field]) && following >= 0;
        if (has_led_on) field = following;
    }
    // The day typed earlier is carried along, even if the month shown since then was too short for
    // it.
    date_reading found{.value = over.value, .day = over.day, .field = field, .typed = typed[field]};
    for (std::size_t i = 0; i < pattern.size(); ++i) {
        const std::optional<int> value =
            ends_year(pattern[i], typed[i]) ? year_ending_in(typed[i], over.value) : pattern[i].value_typed(typed[i]);
        if (value && pattern[i].letters[0] == U'd')
            found.day = *value;
        else if (value)
            found.value = with_value(pattern[i].letters[0], found.value, *value);
        // In a yyyy field, 20 already gives a year through yy_expand, but it may also be the start
        // of 2025, so the reading counts as begun. In a yy field it is complete.
        const bool is_century =
            pattern[i].letters.starts_with(U"yyy") && typed[i].size() == two_digits && begins_century(typed[i]);
        const bool begins_hour = int(i) == field && pattern[i].is_hour() && typed[i] == U"0";
        found.is_begun |= is_century || ends_year(pattern[i], typed[i]) || begins_hour;
    }
    // The day goes in last, when month and year are settled. In 31.05 over 15.04.2025, the 31
    // would be cut to 30 if it were applied while April still stood there. Without a typed day,
    // the earlier one comes back, in case a month on the way has shortened it.
    found.value = with_value(U'd', found.value, found.day ? found.day : ctl_date_of(over.value.day).day);
    return found;
}

std::u32string ctl_format_date_time(const date_pattern& pattern, date_time shown) {
    std::u32string text;
    for (const pattern_piece& piece : pattern) text += piece.text_for(shown);
    return text;
}

} // namespace zalvor
