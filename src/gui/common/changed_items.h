// A program that changes an item sets them all. While most of them stay, so do the selection and what is in view.
#pragma once

#include <algorithm>
#include <optional>

namespace zalvor {

struct changed_run { // from an item that may differ to behind the last
    int first, end_before, end_now;
};

// Nothing: these are other items. `same(i, k)` compares one of those before with one of now.
template <class Same> std::optional<changed_run> run_of_changes(int before, int now, Same same) {
    const int shorter = std::min(before, now);
    int first = 0, behind = 0;
    while (first < shorter && same(first, first)) ++first;
    while (behind < shorter - first && same(before - 1 - behind, now - 1 - behind)) ++behind;
    int kept = first + behind;
    for (int i = first; before == now && i < now - behind; ++i) kept += same(i, i);
    if (kept == 0 || 2 * kept < before) return {};
    return changed_run{first, before - behind, now - behind};
}

} // namespace zalvor
