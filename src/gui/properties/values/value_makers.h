// Small arrays that properties read back as.
#pragma once

#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "platform/windows/geometry.h"

namespace zalvor {

inline held gui_empty_matrix() { return pock_new_matrix(element_type::int16, 0, 0); }
inline held gui_two_empty_vectors() { return pock_strand(pock_empty_numeric, pock_empty_numeric); } // a pair not set

// An empty nested array still has a place for one item, which holds its prototype, so items() is
// written although the count is 0. The prototype is made first and kept in a temp_entry until
// give() hands it over to the array.
template <class Maker> held gui_empty_of(Maker make_prototype) {
    temp_entry prototype{make_prototype()};
    pocket* const none = pock_new(element_type::nested, 1, 0);
    *none->items() = prototype.give();
    return none;
}

inline held gui_int_pair(std::int32_t first, std::int32_t second) {
    const std::int32_t pair[] = {first, second};
    return pock_from_vector(element_type::int32, pair, std::size(pair));
}

inline held gui_double_pair(double first, double second) {
    const double pair[] = {first, second};
    return pock_from_vector(element_type::float64, pair, std::size(pair));
}

constexpr int true_colour = -1; // as a number of colours
// Both extents go in as height before width, as rows come before columns: a screen 1920 wide and
// 1080 high gives 1080 1920. The result has four items, two pairs and two numbers.
inline held gfx_devcaps(extent pixels, extent millimetres, int colours, int percentage) {
    return pock_strand([=] { return gui_int_pair(pixels.height, pixels.width); },
                       [=] { return gui_int_pair(millimetres.height, millimetres.width); },
                       [=] { return pock_from_int(colours); }, [=] { return pock_from_int(percentage); });
}

} // namespace zalvor
