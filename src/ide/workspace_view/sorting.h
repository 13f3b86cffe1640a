// Long lists are sorted so that whatever comes in order already, or in a few parts that are, takes little time. Names
// mostly do.
#pragma once

#include "runtime/text/casemap.h"

#include <algorithm>
#include <numeric>
#include <string>
#include <vector>

namespace zalvor {

std::u32string expl_without_case(std::u32string text);

template <class Text> bool expl_precedes(const Text& a, const Text& b) { // whatever their case
    return std::ranges::lexicographical_compare(a, b, {}, case_fold, case_fold);
}

// Which of so many items comes first, second and so on. Equal ones keep their order.
template <class Precedes> std::vector<int> expl_order_by(std::size_t count, bool descending, Precedes precedes) {
    const auto comes_before = [&](int a, int b) { return descending ? precedes(b, a) : precedes(a, b); };
    std::vector<int> order(count);
    std::iota(order.begin(), order.end(), 0);
    std::vector<std::vector<int>::iterator> parts{order.begin()}; // where they begin, and the last one's end
    while (parts.back() != order.end()) {
        auto at = parts.back() + 1;
        const bool falls = at != order.end() && comes_before(*at, *(at - 1));
        while (at != order.end() && comes_before(*at, *(at - 1)) == falls) ++at;
        if (falls) std::reverse(parts.back(), at);
        parts.push_back(at);
    }
    while (parts.size() > 2) { // each with the next one
        std::size_t kept = 1;
        for (std::size_t i = 0; i + 1 < parts.size(); i += 2) {
            const auto end = parts[std::min(i + 2, parts.size() - 1)];
            std::inplace_merge(parts[i], parts[i + 1], end, comes_before);
            parts[kept++] = end;
        }
        parts.resize(kept);
    }
    return order;
}

template <class Key> std::vector<int> expl_order_of(const std::vector<Key>& keys, bool descending) {
    return expl_order_by(keys.size(), descending, [&](int a, int b) { return keys[a] < keys[b]; });
}

template <class Item> void expl_arrange(std::vector<Item>& items, const std::vector<int>& order) {
    if (std::ranges::is_sorted(order)) return;
    std::vector<Item> arranged;
    arranged.reserve(items.size());
    for (const int from : order) arranged.push_back(std::move(items[from]));
    items = std::move(arranged);
}

} // namespace zalvor
