// The words for dates and times in the languages that are built in.
#pragma once

#include <string_view>

namespace zalvor {

enum class dt_list : unsigned {
    months,
    short_months,
    weekdays, // from Sunday
    short_weekdays,
    halves_of_day, // the afternoon first
    ordinals,      // the suffix of each day of the month
    count
};

struct dt_language {
    std::u32string_view code;
    // Words parted by a blank. The last one, which may be empty, stands for all that follow.
    std::u32string_view lists[unsigned(dt_list::count)];

    std::u32string_view word(dt_list list, unsigned index) const;
};
const dt_language* dt_find_language(std::u32string_view code); // null: it is not built in

} // namespace zalvor
