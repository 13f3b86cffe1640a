#include "runtime/settings/yywindow.h"

#include "platform/process.h"
#include "runtime/settings/settings.h"

#include <charconv>

namespace zalvor {

namespace {

constexpr int century = 100, first_absolute_year = 1000;

yy_window chosen;

int this_year() { return os_local_time(os_system_time()).year; }
int resolved(int year, int present_year) { return year < first_absolute_year ? present_year + year : year; }

bool skip(std::string_view& text, char c) { // and blanks before it
    while (text.starts_with(' ')) text.remove_prefix(1);
    if (!text.starts_with(c)) return false;
    text.remove_prefix(1);
    return true;
}

std::optional<int> take_year(std::string_view& text) {
    constexpr std::size_t most_digits = 4;
    const bool negative = skip(text, '-');
    skip(text, ' ');
    unsigned year = 0;
    const std::size_t digits = std::from_chars(text.data(), text.data() + text.size(), year).ptr - text.data();
    if (digits == 0 || digits > most_digits) return {};
    text.remove_prefix(digits);
    return negative ? -int(year) : int(year);
}

bool is_blank(std::string_view text) { return text.find_first_not_of(' ') == text.npos; }

} // namespace

std::optional<yy_window> yy_window::parse(std::string_view text, int present_year) {
    const std::optional<int> start = take_year(text);
    if (!start) return {};
    skip(text, ',');
    if (is_blank(text)) return yy_window{*start, *start + century - 1};
    const std::optional<int> end = take_year(text);
    if (!end || !is_blank(text) || resolved(*end, present_year) - resolved(*start, present_year) >= century) return {};
    return yy_window{*start, *end};
}

int yy_window::expand(int two_digits, int present_year) const {
    const int first = resolved(start, present_year);
    const int year = first + ((two_digits - first) % century + century) % century;
    return year <= resolved(end, present_year) ? year : 0;
}

bool yy_window_init() {
    const std::string text = cfg_get_text("YY_WINDOW");
    const std::optional<yy_window> given = text.empty() ? yy_window{} : yy_window::parse(text, this_year());
    chosen = given.value_or(yy_window{});
    return given.has_value();
}

int yy_expand(int two_digits) { return chosen.expand(two_digits, this_year()); }

} // namespace zalvor
