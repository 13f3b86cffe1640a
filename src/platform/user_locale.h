// How the user writes numbers, money, dates and times.
#pragma once

#include <array>
#include <string>

namespace zalvor {

// All texts are UTF-8. What stands here holds when no locale has been chosen.
struct user_locale {
    std::string thousands = ",", point = ".";
    int inner_group = 3; // digits between two marks; behind the last mark there are always three
    std::string currency = "$", positive_money = "$#", negative_money = "-$#"; // # is the number, $ the symbol
    int currency_digits = 2;

    std::string short_date = "dd/mm/yyyy", long_date = "dddd' 'dd' 'mmm' 'yyyy";
    std::array<std::string, 7> short_days, days;                   // from Monday
    std::array<std::string, 12> short_months, months, lone_months; // lone: without a day, which some languages mind
    int first_weekday = 0;                                         // of a calendar, from Monday

    std::string time_separator = ":", am, pm;
    bool hours_have_zero = true, has_24_hours = false;
};

user_locale os_user_locale(); // the process itself stays in the C locale

} // namespace zalvor
