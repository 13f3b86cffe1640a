// A place in a text of several lines; both numbers count from 0.
#pragma once

#include <compare>

namespace zalvor {

struct text_place {
    int line = 0, column = 0;
    auto operator<=>(const text_place&) const = default;
};

} // namespace zalvor
