/*
 * Fills a user_locale from the C library's locale data, without changing the locale of the
 * process. A locale_reader combines the user's categories in one locale object and answers each
 * item in UTF-8. Names of days and months are read in any case; numbers, money and times only if
 * their category is more than the C locale, so that otherwise the defaults of the struct remain.
 */
#include "platform/user_locale.h"

#include <algorithm>
#include <climits>
#include <clocale>
#include <cstdint>
#include <iconv.h>
#include <langinfo.h>

namespace zalvor {

namespace {

// If the charset is unknown the text comes back as it is. The result is cut to what was written:
// three bytes of Latin-1 with one umlaut get room for 12, leave 8 unused and become 4 bytes.
std::string in_utf8(std::string text, const char* charset) {
    const iconv_t converter = iconv_open("UTF-8", charset);
    if (converter == iconv_t(-1)) return text;
    constexpr std::size_t most_bytes_for_one = 4;
    std::string converted(most_bytes_for_one * text.size(), 0);
    char *from = text.data(), *to = converted.data();
    std::size_t left = text.size(), room = converted.size();
    iconv(converter, &from, &left, &to, &room);
    iconv_close(converter);
    converted.resize(converted.size() - room);
    return converted;
}

// Each category is asked for by itself: one that isn't installed leaves the others alone, and each has its own charset.
class locale_reader {
  public:
    // The chosen_ that is passed in is used up when newlocale succeeds, and stays valid when it
    // fails. So it is replaced only by an answer that isn't null, and there is one object to free
    // at the end.
    locale_reader() {
        for (const int category : {LC_NUMERIC_MASK, LC_MONETARY_MASK, LC_TIME_MASK})
            if (const locale_t more = newlocale(category, "", chosen_)) chosen_ = more;
    }
    ~locale_reader() { freelocale(chosen_); }

    std::string number_text(nl_item item) const { return text(item, _NL_NUMERIC_CODESET); }
    std::string money_text(nl_item item) const { return text(item, _NL_MONETARY_CODESET); }
    std::string time_text(nl_item item) const { return text(item, _NL_TIME_CODESET); }
    // Such items are a single byte behind the address, not digits in a text.
    int number(nl_item item) const { return *nl_langinfo_l(item, chosen_); }
    // Of some items the C library answers a number in place of an address.
    std::uint32_t word(nl_item item) const { return std::uintptr_t(nl_langinfo_l(item, chosen_)); }
    // Takes LC_TIME and its like, not the masks that newlocale wants. C.UTF-8 counts as C too.
    bool has_own(int category) const {
        const std::string name = nl_langinfo_l(_NL_LOCALE_NAME(category), chosen_);
        return name != "C" && name != "POSIX" && !name.starts_with("C.");
    }

  private:
    std::string text(nl_item item, nl_item charset) const {
        return in_utf8(nl_langinfo_l(item, chosen_), nl_langinfo_l(charset, chosen_));
    }

    locale_t chosen_ = newlocale(LC_ALL_MASK, "C", nullptr);
};

// From a format of strftime. Empty unless it is a day, a month and a year, in any order. Words between them, which
// could not be typed, become a slash. A year has all its digits: of 35 nobody could tell whether it is 1935.
std::string date_pattern(std::string_view format) {
    constexpr int parts_of_a_date = 3;
    constexpr std::pair<std::string_view, const char*> fields[] = {{"%d", "dd"},   {"%-d", "d"},  {"%e", "d"},
                                                                   {"%m", "mm"},   {"%-m", "m"},  {"%b", "mmm"},
                                                                   {"%y", "yyyy"}, {"%Y", "yyyy"}};
    if (format == "%F") return "yyyy-mm-dd";
    std::string pattern;
    int parts = 0;
    for (std::size_t at; (at = format.find('%')) != format.npos; ++parts) {
        const std::string_view gap = format.substr(0, at);
        // What stands before the first field or behind the last is dropped. So %d.%m.%y gives
        // dd.mm.yyyy, and a year, month and day with a word after each give yyyy/mm/dd.
        if (parts > 0) pattern += gap.find_first_not_of(" /-,.") == gap.npos ? gap : "/";
        format.remove_prefix(at);
        const auto field = std::ranges::find_if(fields, [&](auto& one) { return format.starts_with(one.first); });
        // A weekday or any other field makes the whole format useless here, and the caller keeps
        // its default.
        if (field == std::end(fields)) return {};
        pattern += field->second;
        format.remove_prefix(field->first.size());
    }
    return parts == parts_of_a_date ? pattern : "";
}

void read_numbers(const locale_reader& from, user_locale& to) {
    to.thousands = from.number_text(THOUSEP);
    to.point = from.number_text(RADIXCHAR);
    const std::string sizes = from.number_text(GROUPING); // of the groups, from the last one
    // Each byte is the size of one group. With 3 and 2 the inner groups have two digits, as in
    // 12,34,567. A single byte holds for all groups, and CHAR_MAX ends the grouping; both leave
    // the default.
    if (sizes.size() > 1 && sizes[1] > 0 && sizes[1] < CHAR_MAX) to.inner_group = sizes[1];
}

std::string money_pattern(bool symbol_first, bool apart) {
    const std::string gap = apart ? " " : "";
    return symbol_first ? "$" + gap + "#" : "#" + gap + "$";
}

void read_money(const locale_reader& from, user_locale& to) {
    enum sign_position { in_parentheses, before_all, after_all };
    to.currency = from.money_text(CURRENCY_SYMBOL);
    to.currency_digits = std::max(0, from.number(FRAC_DIGITS));
    // Only 1 means a space between symbol and number; 2 speaks of the sign, and counts as no gap.
    to.positive_money = money_pattern(from.number(P_CS_PRECEDES), from.number(P_SEP_BY_SPACE) == 1);
    const std::string amount = money_pattern(from.number(N_CS_PRECEDES), from.number(N_SEP_BY_SPACE) == 1);
    const int sign = from.number(N_SIGN_POSN);
    // The other positions, next to the symbol, are treated like before_all. An amount of "# $"
    // becomes "-# $", "# $-" or, by the next line, "(# $)".
    to.negative_money = sign == after_all ? amount + "-" : "-" + amount;
    if (sign == in_parentheses) to.negative_money = "(" + amount + ")";
}

// The locale counts it from 1, and from a day that it names by its date: a certain Sunday or the Monday after it.
int first_weekday(const locale_reader& from) {
    constexpr int week = 7;
    constexpr std::uint32_t a_sunday = 1997'11'30;
    const int counted_from = from.word(_NL_TIME_WEEK_1STDAY) == a_sunday ? week - 1 : 0;
    // The answer counts from Monday as 0. Counted from the Sunday, day 1 gives (6 + 1 - 1) % 7 =
    // 6, a Sunday, and day 2 gives 7 % 7 = 0, a Monday. A missing day, 0, is taken for 1.
    return (counted_from + std::max(from.number(_NL_TIME_FIRST_WEEKDAY), 1) - 1) % week;
}

// Needs to.pm to be filled in already: a language without a word for the afternoon gets 24 hours.
// The long date follows the short one, so that must be settled first.
void read_times(const locale_reader& from, user_locale& to) {
    if (const std::string pattern = date_pattern(from.time_text(D_FMT)); !pattern.empty()) to.short_date = pattern;
    to.long_date = to.short_date.starts_with('m') ? "dddd', 'mmmm' 'd', 'yyyy" : "dddd' 'd' 'mmmm' 'yyyy";
    to.first_weekday = first_weekday(from);
    const std::string time = from.time_text(T_FMT);
    to.has_24_hours = to.pm.empty() || time.find("%T") != time.npos || time.find("%H") != time.npos;
    if (to.has_24_hours) to.am = to.pm = "";
    if (time.starts_with("%H.")) to.time_separator = ".";
}

} // namespace

user_locale os_user_locale() {
    const locale_reader from;
    user_locale to;
    for (std::size_t day = 0; day < to.days.size(); ++day) {
        // The C library's names begin with Sunday, ours with Monday: day 0 asks for item 1, and
        // day 6 for item 0.
        const int from_sunday = (day + 1) % to.days.size();
        to.days[day] = from.time_text(DAY_1 + from_sunday);
        to.short_days[day] = from.time_text(ABDAY_1 + from_sunday);
    }
    for (std::size_t month = 0; month < to.months.size(); ++month) {
        to.months[month] = from.time_text(MON_1 + month);
        to.lone_months[month] = from.time_text(ALTMON_1 + month);
        to.short_months[month] = from.time_text(ABMON_1 + month);
    }
    to.am = from.time_text(AM_STR);
    to.pm = from.time_text(PM_STR);
    if (from.has_own(LC_NUMERIC)) read_numbers(from, to);
    if (from.has_own(LC_MONETARY)) read_money(from, to);
    if (from.has_own(LC_TIME)) read_times(from, to);
    return to;
}

} // namespace zalvor
