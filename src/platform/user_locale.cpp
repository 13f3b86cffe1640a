#include "platform/user_locale.h"

#include <algorithm>
#include <clocale>
#include <cstdint>
#include <langinfo.h>

namespace zalvor {

namespace {

class locale_reader {
  public:
    locale_reader() {
        if (!chosen_) chosen_ = newlocale(LC_ALL_MASK, "C", nullptr);
    }
    ~locale_reader() { freelocale(chosen_); }

    std::string text(nl_item item) const { return nl_langinfo_l(item, chosen_); }
    int number(nl_item item) const { return *nl_langinfo_l(item, chosen_); }
    std::uint32_t word(nl_item item) const { return std::uintptr_t(nl_langinfo_l(item, chosen_)); }
    bool has_own(int category) const {
        const std::string name = text(_NL_LOCALE_NAME(category));
        return name != "C" && name != "POSIX" && !name.starts_with("C.");
    }

  private:
    locale_t chosen_ = newlocale(LC_ALL_MASK, "", nullptr);
};

// From a format of strftime. Empty unless it is a day, a month and a year, in any order. Words between them, which
// could not be typed, become a slash.
std::string date_pattern(std::string_view format) {
    constexpr int parts_of_a_date = 3;
    constexpr std::pair<std::string_view, const char*> fields[] = {{"%d", "dd"}, {"%-d", "d"},  {"%e", "d"},
                                                                   {"%m", "mm"}, {"%-m", "m"},  {"%b", "mmm"},
                                                                   {"%y", "yy"}, {"%Y", "yyyy"}};
    if (format == "%F") return "yyyy-mm-dd";
    std::string pattern;
    int parts = 0;
    for (std::size_t at; (at = format.find('%')) != format.npos; ++parts) {
        const std::string_view gap = format.substr(0, at);
        if (parts > 0) pattern += gap.find_first_not_of(" /-,.") == gap.npos ? gap : "/";
        format.remove_prefix(at);
        const auto field = std::ranges::find_if(fields, [&](auto& one) { return format.starts_with(one.first); });
        if (field == std::end(fields)) return {};
        pattern += field->second;
        format.remove_prefix(field->first.size());
    }
    return parts == parts_of_a_date ? pattern : "";
}

std::string money_pattern(bool symbol_first, bool apart) {
    const std::string gap = apart ? " " : "";
    return symbol_first ? "$" + gap + "#" : "#" + gap + "$";
}

void read_money(const locale_reader& from, user_locale& to) {
    enum sign_position { in_parentheses, before_all, after_all };
    to.currency = from.text(CURRENCY_SYMBOL);
    to.currency_digits = std::max(0, from.number(FRAC_DIGITS));
    to.positive_money = money_pattern(from.number(P_CS_PRECEDES), from.number(P_SEP_BY_SPACE) == 1);
    const std::string amount = money_pattern(from.number(N_CS_PRECEDES), from.number(N_SEP_BY_SPACE) == 1);
    const int sign = from.number(N_SIGN_POSN);
    to.negative_money = sign == after_all ? amount + "-" : "-" + amount;
    if (sign == in_parentheses) to.negative_money = "(" + amount + ")";
}

// The locale counts it from 1, and from a day that it names by its date: a certain Sunday or the Monday after it.
int first_weekday(const locale_reader& from) {
    constexpr int week = 7;
    constexpr std::uint32_t a_sunday = 1997'11'30;
    const int counted_from = from.word(_NL_TIME_WEEK_1STDAY) == a_sunday ? week - 1 : 0;
    return (counted_from + std::max(from.number(_NL_TIME_FIRST_WEEKDAY), 1) - 1) % week;
}

void read_times(const locale_reader& from, user_locale& to) {
    if (const std::string pattern = date_pattern(from.text(D_FMT)); !pattern.empty()) to.short_date = pattern;
    to.long_date = to.short_date.starts_with('m') ? "dddd', 'mmmm' 'd', 'yyyy" : "dddd' 'd' 'mmmm' 'yyyy";
    to.first_weekday = first_weekday(from);
    const std::string time = from.text(T_FMT);
    to.has_24_hours = to.pm.empty() || time.find("%T") != time.npos || time.find("%H") != time.npos;
    if (to.has_24_hours) to.am = to.pm = "";
    if (time.starts_with("%H.")) to.time_separator = ".";
}

} // namespace

user_locale os_user_locale() {
    const locale_reader from;
    user_locale to;
    for (std::size_t day = 0; day < to.days.size(); ++day) {
        const int from_sunday = (day + 1) % to.days.size();
        to.days[day] = from.text(DAY_1 + from_sunday);
        to.short_days[day] = from.text(ABDAY_1 + from_sunday);
    }
    for (std::size_t month = 0; month < to.months.size(); ++month) {
        to.months[month] = from.text(MON_1 + month);
        to.short_months[month] = from.text(ABMON_1 + month);
    }
    to.am = from.text(AM_STR);
    to.pm = from.text(PM_STR);
    if (from.has_own(LC_NUMERIC)) to.thousands = from.text(THOUSEP), to.point = from.text(RADIXCHAR);
    if (from.has_own(LC_MONETARY)) read_money(from, to);
    if (from.has_own(LC_TIME)) read_times(from, to);
    return to;
}

} // namespace zalvor
