/*
 * Keeps values in a nested vector and hands out their indices as numbers. `free_` lists the unused
 * ones, and the vector grows when none is left.
 */
#include "dotnet/bridge/numbered_values.h"

#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "spaces/levels.h"

namespace zalvor {

// Grows from 0 to 100 places, then to 300. New numbers are pushed from the highest down, so the
// lowest is given out first.
void numbered_values::make_room() {
    constexpr word fewest = 100;
    const temp_entry old{pock_share(root_)};
    const word count = old ? old->item_count() : 0;
    const temp_entry longer{pock_vector_of(
        2 * count + fewest, [&](word i) { return i < count ? pock_share(old->items()[i]) : pock_bool_zero(); })};
    for (word number = longer->item_count(); number-- > count;) free_.push_back(number);
    held before = std::exchange(root_, pock_share(longer.value));
    pock_release(before);
}

word numbered_values::add(const slot& value) {
    if (free_.empty()) make_room();
    const word number = free_.back();
    free_.pop_back();
    pock_install(root_->items()[number], value.value);
    return number;
}

// The place holds zero before the value is released, so whatever the release sets off finds the
// vector in order.
void numbered_values::drop(word number) {
    free_.push_back(number);
    held value = std::exchange(root_->items()[number], pock_bool_zero());
    pock_release(value); // a destructor runs in time
}

void numbered_values::clear() {
    free_.clear();
    pock_release(root_);
}

} // namespace zalvor
