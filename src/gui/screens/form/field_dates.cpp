/*
 * Turns day numbers into text and typed text into day numbers, by patterns such as DD/MM/YYYY.
 * parts_of splits a pattern into parts, and formatting, measuring, masking and reading all walk
 * that same list, so they agree on what a pattern means. Typed text goes through date_reader,
 * which eats it from the front part by part and checks the date as a whole at the end. Names of
 * months and weekdays, like the patterns themselves, come from the session's format table.
 */
#include "gui/screens/form/field_dates.h"

#include "gui/screens/form/form_fields.h"
#include "runtime/day_numbers.h"
#include "runtime/settings/yywindow.h"
#include "runtime/text/casemap.h"
#include "runtime/text/text.h"
#include "session/streams/format_table.h"

#include <algorithm>
#include <vector>

namespace zalvor {

namespace {

constexpr std::size_t short_name = 3;
// The length is given because the second character is a null, at which a plain conversion of the
// literal would stop.
constexpr std::u32string_view blanks{U" \0", 2};

enum class part {
    literal,
    long_year,
    short_year,
    month_name,
    month_short,
    month,
    month_free,
    day_name,
    day_short,
    day,
    day_free
};

struct part_spelling {
    std::u32string_view letters;
    part is;
    int width; // 0: it varies
};
// For the same reason YYYY stands before YY and DAY* before DAY. The asterisk is an ordinary
// character of the pattern, no wildcard: a lone M matches nothing here and becomes a literal.
constexpr part_spelling spellings[] = {
    // the first that fits counts: so MON* comes before MON
    {U"YYYY", part::long_year, 4},  {U"YY", part::short_year, 2}, {U"MON*", part::month_name, 0},
    {U"MON", part::month_short, 3}, {U"MM", part::month, 2},      {U"M*", part::month_free, 0},
    {U"DAY*", part::day_name, 0},   {U"DAY", part::day_short, 3}, {U"DD", part::day, 2},
    {U"D*", part::day_free, 0},
};

// The literal is 0 in parts of any other kind. The reader and the input mask both rely on that.
struct pattern_part {
    part is;
    char32_t literal;
    int width;
};

std::vector<pattern_part> parts_of(std::u32string_view pattern) {
    std::vector<pattern_part> parts;
    while (!pattern.empty()) {
        const auto found =
            std::ranges::find_if(spellings, [&](const part_spelling& s) { return pattern.starts_with(s.letters); });
        const bool is_literal = found == std::end(spellings);
        parts.push_back(is_literal ? pattern_part{part::literal, pattern.front(), 1}
                                   : pattern_part{found->is, 0, found->width});
        pattern.remove_prefix(is_literal ? 1 : found->letters.size());
    }
    return parts;
}

// The entries are numbered downwards: March is format_month - 2.
std::u32string_view month_name(int month) { return trans_format_entry_text(format_month - (month - 1)); }
// The remainder picks the entry, so day numbers that are multiples of seven get the first one, and
// day 9 the one two below it.
std::u32string_view weekday_name(std::int32_t day) {
    return trans_format_entry_text(format_weekday - day % days_in_week);
}

// Pads but never cuts: 5 in width 2 becomes 05, while 123 stays 123.
std::u32string digits(std::int64_t value, std::size_t width) {
    const std::string text = std::to_string(value);
    std::u32string padded(text.size() < width ? width - text.size() : 0, U'0');
    return padded.append(text.begin(), text.end());
}

std::u32string text_of(const pattern_part& p, const calendar_date& date, std::int32_t day) {
    switch (p.is) {
    case part::literal: return {p.literal};
    case part::long_year: return digits(date.year, 4);
    case part::short_year: return digits(date.year % 100, 2);
    case part::month_name: return std::u32string(month_name(date.month));
    case part::month_short: return std::u32string(month_name(date.month).substr(0, short_name));
    case part::month: return digits(date.month, 2);
    case part::month_free: return digits(date.month, 1);
    case part::day_name: return std::u32string(weekday_name(day));
    case part::day_short: return std::u32string(weekday_name(day).substr(0, short_name));
    case part::day: return digits(date.day, 2);
    case part::day_free: return digits(date.day, 1);
    }
    return {};
}

// Reads a typed text part by part; the first that doesn't match ends it.
class date_reader {
    // What is still unread. It is a view, so the typed text must outlive the reader.
    std::u32string_view rest_;
    // A pattern without a year leaves -1, which the final check refuses. Without a day or month
    // the first counts: 05/2024 read by MM/YYYY is 1 May.
    calendar_date date_{-1, 1, 1};
    std::u32string_view weekday_; // as typed

    static bool same(char32_t a, char32_t b) { return case_lower(a) == case_lower(b); }
    // An empty text begins any name. That lets a pattern without a weekday through the last check,
    // and is why month asks for emptiness itself.
    static bool begins(std::u32string_view name, std::u32string_view typed) {
        return typed.size() <= name.size() && std::ranges::equal(typed, name.substr(0, typed.size()), same);
    }

    // Takes as many digits as it may: of 123, a free day takes 12 and leaves the 3 to the next
    // part. With too few digits nothing is consumed or stored.
    bool number(std::size_t least, std::size_t most, auto& into) {
        std::size_t count = 0;
        int value = 0;
        for (; count < most && count < rest_.size() && rest_[count] >= '0' && rest_[count] <= '9'; ++count)
            value = value * 10 + int(rest_[count] - '0');
        if (count < least) return false;
        rest_.remove_prefix(count);
        into = value;
        return true;
    }
    // The character that ends the word stays unread, for the literal part that follows. If it
    // isn't found, the word is all that is left.
    std::u32string_view word(std::size_t size, char32_t until) { // size 0: up to that character
        const std::size_t end = size != 0 ? size : rest_.find(until);
        const std::u32string_view typed = rest_.substr(0, end);
        rest_.remove_prefix(typed.size());
        return typed;
    }
    // The first month that fits wins, so with English names Ma means March and Ju means June.
    bool month(std::u32string_view typed) {
        for (date_.month = 1; date_.month <= months_in_year; ++date_.month)
            if (!typed.empty() && begins(month_name(date_.month), typed)) return true;
        return false;
    }
    // Goes by the value, not the digits typed: 0024 in a four-digit year is expanded just as 24 is
    // in a short one.
    bool year(std::size_t width) {
        if (!number(width, width, date_.year)) return false;
        if (date_.year < 100) date_.year = yy_expand(int(date_.year));
        return true;
    }

    bool read(const pattern_part& p, char32_t next_literal) {
        switch (p.is) {
        case part::literal:
            if (rest_.empty() || !same(rest_.front(), p.literal)) return false;
            rest_.remove_prefix(1);
            return true;
        case part::long_year: return year(4);
        case part::short_year: return year(2);
        case part::month_name: return month(word(0, next_literal));
        case part::month_short: return month(word(short_name, 0));
        case part::month: return number(2, 2, date_.month);
        case part::month_free: return number(1, 2, date_.month);
        // The weekday can only be checked once the whole date is known, so here it is just kept.
        case part::day_name: weekday_ = word(0, next_literal); return !weekday_.empty();
        case part::day_short: weekday_ = word(short_name, 0); return !weekday_.empty();
        case part::day: return number(2, 2, date_.day);
        case part::day_free: return number(1, 2, date_.day);
        }
        return false;
    }

  public:
    explicit date_reader(std::u32string_view text) : rest_(text) {}

    // A part of varying width needs to know where to stop, so each is read with the literal after
    // it, or 0 if none follows directly.
    std::optional<std::int32_t> read(const std::vector<pattern_part>& parts) {
        for (std::size_t i = 0; i < parts.size(); ++i)
            if (!read(parts[i], i + 1 < parts.size() ? parts[i + 1].literal : U'\0')) return {};
        // Leftover text makes the date invalid, as does a day that its month lacks, such as 31
        // April. This comes before the conversion to a day number.
        if (!rest_.empty() || date_.year < 1900 || !ctl_is_valid_day_of_month(date_)) return {};
        const std::optional<std::int32_t> day = ctl_ymd_to_day_number(date_);
        // A typed weekday must be that of the date, though its beginning is enough: Mon or M will
        // do for a Monday.
        if (!day || *day > last_day_number || !begins(weekday_name(*day), weekday_)) return {};
        return day;
    }
};

} // namespace

// Also numbered downwards: type 90 has the entry format_pattern, type 91 the one below.
std::u32string_view scr_date_pattern(int type) {
    return trans_format_entry_text(format_pattern - (type - first_date_type));
}

// A fraction of a day is dropped: 45000.75 shows the date of 45000.
std::u32string scr_format_date(double day_number, std::u32string_view pattern) {
    if (day_number == 0) return {};
    const auto day = std::int32_t(day_number);
    const calendar_date date = *ctl_day_number_to_ymd(day);
    std::u32string text;
    for (const pattern_part& p : parts_of(pattern)) text += text_of(p, date, day);
    return text;
}

int scr_date_width(std::u32string_view pattern) {
    std::size_t longest_month = 0, longest_day = 0;
    for (int month = 1; month <= months_in_year; ++month)
        longest_month = std::max(longest_month, month_name(month).size());
    for (int day = 0; day < days_in_week; ++day) longest_day = std::max(longest_day, weekday_name(day).size());
    constexpr int free_number = 2;
    const auto width_of = [&](const pattern_part& p) {
        if (p.width != 0) return p.width;
        if (p.is == part::month_name) return int(longest_month);
        return p.is == part::day_name ? int(longest_day) : free_number;
    };
    int width = 0;
    for (const pattern_part& p : parts_of(pattern)) width += width_of(p);
    return width;
}

// Blanks go first, since the reader refuses text that no part of the pattern accounts for.
std::optional<std::int32_t> scr_typed_date(std::u32string_view text, std::u32string_view pattern) {
    return date_reader(rt_trim_blanks(text, blanks)).read(parts_of(pattern));
}

std::u32string scr_date_input_mask(std::u32string_view pattern) {
    std::u32string mask;
    for (const pattern_part& p : parts_of(pattern)) {
        // After a part of varying width no later place is certain, so there is no mask at all.
        if (p.width == 0) return {};
        mask.append(std::size_t(p.width), p.literal);
    }
    return mask;
}

} // namespace zalvor
