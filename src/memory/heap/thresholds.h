// Some kinds of pocket are referred to by their own parts, and may be garbage before their count is 0.
#pragma once

#include "memory/pocket.h"

#include <array>

namespace zalvor {

// By pocket class: when the count falls to this, the pocket is freed, or its owner is asked whether it may be.
inline constexpr auto pock_thresholds = [] {
    std::array<word, 16> of{};
    of[word(pocket_class::name)] = 2;
    of[word(pocket_class::record)] = ~word(0); // whatever the count, its owner is asked
    of[word(pocket_class::native_call)] = of[word(pocket_class::cell)] = 1;
    return of;
}();

// True: one reference may be taken away, and the pocket stays without anybody being asked.
inline bool pock_is_held_elsewhere(const pocket* p) { return p->count - 1 > pock_thresholds[word(p->kind())]; }
extern bool (*ns_space_is_held_elsewhere)(const pocket* space_or_reference); // the same, which no count alone tells

} // namespace zalvor
