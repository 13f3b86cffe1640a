/*
 * Adds values into an array at given positions, which may repeat. It first bounds the largest sum
 * that could arise, picks int32 or float64 from that, and only then converts and writes, so the
 * loop of additions needs no checks.
 */
#include "operators/fast/scatter_add.h"

#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "operators/operands/whole_arrays.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <cfloat>
#include <cmath>

namespace zalvor {

namespace {

using enum element_type;

// Of the items that are selected. The cost follows their number, however large the array is.
double largest_selected(const pocket* array, std::span<const word> positions) {
    // Scanning the whole array is no dearer here. It may overestimate, which only makes the choice
    // of type more cautious.
    if (array->item_count() <= positions.size()) return op_largest_magnitude(array);
    double largest = 0;
    // 0 stands for no item: p - 1 is then far beyond the end of the array, and counts as 0.
    for (const word p : positions) largest = std::max(largest, std::fabs(pock_item_float(array, p - 1, 0)));
    return largest;
}

// The value advances at position 0 too, to stay in step: positions 2 0 2 with 5 6 7 add 12 to the
// second item. A single value has step 0 and is used throughout.
template <class T> void add_at(pocket* array, std::span<const word> positions, const pocket* value) {
    T* const items = array->data<T>();
    const T* added = value->data<T>();
    const word step = value->item_count() != 1;
    for (const word p : positions) {
        if (p != 0) items[p - 1] += *added;
        added += step;
    }
}

} // namespace

bool op_modassign_scatter_add(slot& array, bool in_place, const slot& positions, const slot& value) {
    if (!op_has_real_items(array.get()) || !op_has_real_items(value.get())) return false;
    const auto places = [&] { return pock_span<word>(positions.get()); };
    if (array->item_count() == 0 || places().empty() || array->type & type_flag::mapped) return false;
    // The worst case is that all additions hit one item: 3 positions, items up to 100 and values
    // up to 50 give 250.
    const double bound =
        largest_selected(array.get(), places()) + double(places().size()) * op_largest_magnitude(value.get());
    const element_type type = std::max({bound <= INT32_MAX ? int32 : float64, array->element(), value->element()});
    if (type == float64 && (decimal_arithmetic() || bound > DBL_MAX / 2)) return false;

    // A reference of its own, so that the conversion leaves the caller's slot alone.
    temp_entry added{pock_share(value.value)};
    pock_coerce_slot(added, type);
    if (array->element() != type)
        pock_coerce_slot(array, type);
    else if (!in_place)
        pock_unshare(array);
    array->type &= ~type_flag::squeezed;
    (type == int32 ? add_at<std::int32_t> : add_at<double>)(array.get(), places(), added.get());
    return true;
}

} // namespace zalvor
