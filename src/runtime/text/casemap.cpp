#include "runtime/text/casemap.h"

#include <algorithm>
#include <array>
#include <cstdint>

namespace zalvor {

namespace {

struct case_run {
    char32_t first, last;
    std::uint8_t step;
    std::int32_t difference;
};
#include "runtime/text/casemap_tables.inc"

template <std::size_t N> constexpr char32_t search(const case_run (&runs)[N], char32_t c) {
    const case_run* const run =
        std::lower_bound(runs, runs + N, c, [](const case_run& r, char32_t x) { return r.last < x; });
    const bool mapped = run != runs + N && c >= run->first && (c - run->first) % run->step == 0;
    return mapped ? c + run->difference : c;
}

using latin_table = std::array<char16_t, 256>;
template <std::size_t N> constexpr latin_table latin_part(const case_run (&runs)[N]) {
    latin_table table{};
    for (char32_t c = 0; c < 256; ++c) table[c] = char16_t(search(runs, c));
    return table;
}
constexpr latin_table latin_upper = latin_part(upper_runs), latin_lower = latin_part(lower_runs),
                      latin_fold = latin_part(fold_runs);

} // namespace

char32_t case_upper(char32_t c) { return c < 256 ? latin_upper[c] : search(upper_runs, c); }
char32_t case_lower(char32_t c) { return c < 256 ? latin_lower[c] : search(lower_runs, c); }
char32_t case_fold(char32_t c) { return c < 256 ? latin_fold[c] : search(fold_runs, c); }

} // namespace zalvor
