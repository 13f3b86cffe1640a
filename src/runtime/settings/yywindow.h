// Which century a year of two digits belongs to. The setting YY_WINDOW names the first year of a hundred, or the first
// and the last; one below 1000 counts from the present year: "1950", "-50", "1950,2000".
#pragma once

#include <optional>
#include <string_view>

namespace zalvor {

struct yy_window {
    int start = 1950, end = 2049;

    static std::optional<yy_window> parse(std::string_view text, int present_year);
    int expand(int two_digits, int present_year) const; // 0: the window has no such year
};

bool yy_window_init(); // false: the setting makes no sense, and is ignored
int yy_expand(int two_digits);

} // namespace zalvor
