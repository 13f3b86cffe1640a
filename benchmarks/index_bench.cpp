// Indexing by a vector and grade, each beside the plain loop over the same memory.
#include "arrays/search/grade.h"
#include "arrays/select/index.h"
#include "memory/values/pockutil.h"
#include "spaces/wsinit.h"

#include <algorithm>
#include <benchmark/benchmark.h>
#include <numeric>
#include <vector>

using namespace zalvor;

namespace {

// Times idx_select_cells and grade_monadic against a plain gather loop and std::stable_sort on
// pseudo-random items. fill starts its generator at state 1 for each array, so both sides of a
// comparison work on equal numbers. The library calls take their operands from reg and leave the
// result in reg.result, which is released on each pass, while the plain versions write to a vector
// allocated before the timing.
struct random_numbers {
    std::uint64_t state = 1;
    // The lowest six bits are dropped because they repeat after short periods in a generator
    // modulo a power of two. From state 1, below(1000) reduces 7806831264735756412 to
    // 3195145246308368508, divides by 64 and returns 257. n must not be 0.
    word below(word n) { return (state = state * 6364136223846793005u + 1442695040888963407u) % (1ull << 62) / 64 % n; }
};

template <class T> void fill(slot& s, element_type type, word n, word limit) {
    static const bool started = (ws_init_workspace(), true);
    (void)started;
    s.set(pock_new(type, 1, n));
    random_numbers random;
    // T(0.5) gives doubles a fraction, such as 257.5, and adds 0 to integers. limit must keep the
    // values within T: 1u << 31 allows at most 2147483647, which int32 just holds.
    for (word i = 0; i < n; ++i) s->data<T>()[i] = T(random.below(limit)) + T(0.5);
}

template <class T, element_type type> void index_by_vector(benchmark::State& state) {
    const word n = state.range(0);
    temp_entry items, positions;
    fill<T>(items, type, n, 1u << 31);
    fill<std::int32_t>(positions, element_type::int32, n, n);
    for (auto _ : state) {
        reg.left.share(items.value);
        reg.right.share(positions.value);
        idx_select_cells(0);
        reg.result.release();
    }
    state.SetItemsProcessed(state.iterations() * n);
}

template <class T, element_type type> void index_plain(benchmark::State& state) {
    const word n = state.range(0);
    temp_entry items, positions;
    fill<T>(items, type, n, 1u << 31);
    fill<std::int32_t>(positions, element_type::int32, n, n);
    std::vector<T> result(n);
    const T* const from = items->data<T>();
    const std::int32_t* const at = positions->data<std::int32_t>();
    for (auto _ : state) {
        for (word i = 0; i < n; ++i) result[i] = from[at[i]];
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * n);
}

template <class T, element_type type> void grade(benchmark::State& state) {
    const word n = state.range(0);
    temp_entry items;
    fill<T>(items, type, n, 1u << 31);
    for (auto _ : state) {
        reg.right.share(items.value);
        grade_monadic(grade_direction::up, 1);
        reg.result.release();
    }
    state.SetItemsProcessed(state.iterations() * n);
}

template <class T, element_type type> void grade_plain(benchmark::State& state) {
    const word n = state.range(0);
    temp_entry items;
    fill<T>(items, type, n, 1u << 31);
    std::vector<std::int32_t> indices(n);
    const T* const from = items->data<T>();
    for (auto _ : state) {
        // Every pass starts from 1, 2, 3 and so on, since the order left by the pass before would
        // already be sorted.
        std::iota(indices.begin(), indices.end(), 1);
        // Indices count from 1, hence a - 1. Stability keeps equal items in the order of their
        // indices: 5 3 5 gives 2 1 3.
        std::stable_sort(indices.begin(), indices.end(),
                         [=](std::int32_t a, std::int32_t b) { return from[a - 1] < from[b - 1]; });
    }
    state.SetItemsProcessed(state.iterations() * n);
}

#define SIZES Arg(1000)->Arg(1000000)->Arg(10000000)->Unit(benchmark::kMicrosecond)
BENCHMARK(index_by_vector<std::int32_t, element_type::int32>)->SIZES;
BENCHMARK(index_plain<std::int32_t, element_type::int32>)->SIZES;
BENCHMARK(index_by_vector<double, element_type::float64>)->SIZES;
BENCHMARK(index_plain<double, element_type::float64>)->SIZES;
BENCHMARK(grade<std::int32_t, element_type::int32>)->SIZES;
BENCHMARK(grade_plain<std::int32_t, element_type::int32>)->SIZES;
BENCHMARK(grade<double, element_type::float64>)->SIZES;
BENCHMARK(grade_plain<double, element_type::float64>)->SIZES;

} // namespace
