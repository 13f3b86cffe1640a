// Long lists are sorted by keys that are made once. What comes in order stays as it is, which names mostly do.
#pragma once

#include <algorithm>
#include <numeric>
#include <string>
#include <vector>

namespace zalvor {

std::u32string expl_without_case(std::u32string text);

// Which of them comes first, second and so on. Equal ones keep their order.
template <class Key> std::vector<int> expl_order_of(const std::vector<Key>& keys, bool descending) {
    std::vector<int> order(keys.size());
    std::iota(order.begin(), order.end(), 0);
    const auto comes_before = [&](int a, int b) { return descending ? keys[b] < keys[a] : keys[a] < keys[b]; };
    if (!std::ranges::is_sorted(order, comes_before)) std::ranges::stable_sort(order, comes_before);
    return order;
}

template <class Item> void expl_arrange(std::vector<Item>& items, const std::vector<int>& order) {
    if (std::ranges::is_sorted(order)) return;
    std::vector<Item> arranged;
    arranged.reserve(items.size());
    for (const int from : order) arranged.push_back(std::move(items[from]));
    items = std::move(arranged);
}

} // namespace zalvor
