// Names with their codes, sorted so that they are found whatever their case. Several codes may bear one name.
#pragma once

#include <algorithm>
#include <span>
#include <string_view>
#include <vector>

namespace zalvor {

template <class Code> class name_index {
  public:
    struct row {
        std::u16string_view name;
        Code code;
    };

    explicit name_index(std::vector<row> unsorted) : rows(std::move(unsorted)) {
        std::ranges::stable_sort(rows, before, &row::name);
    }
    std::span<const row> named(std::u16string_view name) const {
        return std::ranges::equal_range(rows, name, before, &row::name);
    }

  private:
    // The names are ASCII. Lengths decide most comparisons.
    static bool before(std::u16string_view a, std::u16string_view b) {
        const auto lower = [](char16_t c) { return c >= u'A' && c <= u'Z' ? c + (u'a' - u'A') : c; };
        if (a.size() != b.size()) return a.size() < b.size();
        return std::ranges::lexicographical_compare(a, b, {}, lower, lower);
    }

    std::vector<row> rows;
};

} // namespace zalvor
