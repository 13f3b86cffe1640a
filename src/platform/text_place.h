// A place in a text of several lines; both numbers count from 0.
#pragma once

#include <compare>

namespace zalvor {

struct text_place {
    int line = 0, column = 0;
    auto operator<=>(const text_place&) const = default;
};

struct text_range { // of columns or characters; `to` is behind the last
    int from = 0, to = 0;
    bool operator==(const text_range&) const = default;
};

} // namespace zalvor
