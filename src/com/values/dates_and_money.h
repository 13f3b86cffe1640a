// Dates, amounts of money and decimals, as objects exchange them. A date is a number of days since the beginning of 30
// December 1899, and an amount a whole number of ten-thousandths.
#pragma once

#include "com/component.h"
#include "numeric/decimal.h"

#include <array>
#include <cstdint>
#include <optional>

namespace zalvor {

// Year, month, day, hour, minute, second, and a 0 for the milliseconds.
using com_date_items = std::array<std::int32_t, 7>;

std::optional<double> com_date_from_items(const com_date_items& items); // nothing: no such month, hour and so on
std::optional<com_date_items> com_date_to_items(double date);           // nothing: no date of our calendar

// Rounded to what the form can hold, ties to even; nothing: too large.
std::optional<std::int64_t> com_decimal_to_currency(decimal_value amount);
decimal_value com_currency_to_decimal(std::int64_t amount);
bool com_decimal_to_variant_decimal(decimal_value number, zalvor_value& into); // false: too large
decimal_value com_decimal_from_variant_decimal(const std::uint64_t (&words)[2]);

} // namespace zalvor
