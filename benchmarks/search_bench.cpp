// Searches of a million items among a million, beside the standard library's hash table and sort.
#include "codes/handlers.h"
#include "memory/values/pockutil.h"
#include "spaces/wsinit.h"

#include <algorithm>
#include <benchmark/benchmark.h>
#include <random>
#include <unordered_set>

using namespace zalvor;

namespace {

// Times index_of, membership and unique from handler_table on five kinds of lists, with
// std::unordered_set and std::sort as yardsticks. registered joins each list maker with each
// handler; search then makes two lists from seeds 1 and 2 before the timing and calls the handler
// through reg. The two standard benchmarks draw their own ints and use no workspace.
constexpr word million = 1000000;

template <class T> held random_items(element_type type, double high, unsigned seed) {
    std::mt19937_64 next(seed);
    pocket* const p = pock_new(type, 1, million);
    // The shift leaves 53 bits, which a double holds exactly, and the scaling brings them to at
    // least 0 and below high; integers then lose the fraction. A draw of 2^63 becomes 0.5, which
    // with high = 100 gives 50.
    for (word i = 0; i < million; ++i) p->data<T>()[i] = T(double(next() >> 11) * 0x1p-53 * high);
    return p;
}
held random_texts(unsigned seed) {
    std::mt19937_64 next(seed);
    temp_entry all{pock_new(element_type::nested, 1, million)};
    std::fill_n(all->items(), million, held());
    for (word i = 0; i < million; ++i) {
        // With 2000000 possible numbers, a text of one list is in the other with a chance of about
        // 39 percent, so searches both succeed and fail.
        const held text = pock_from_bytes(std::to_string(next() % (2 * million)));
        all->items()[i] = text;
    }
    return all.give();
}

void search(benchmark::State& state, held (*make)(unsigned seed), handler f) {
    static const bool started = (ws_init_workspace(), true);
    (void)started;
    temp_entry left{make(1)}, right{make(2)};
    for (auto _ : state) {
        // unique takes this path too, so reg.left is also set for a monadic handler.
        reg.left.share(left.value);
        reg.right.share(right.value);
        (void)f();
        reg.left.release();
        reg.right.release();
        reg.result.release();
    }
    state.SetItemsProcessed(state.iterations() * million);
}

void standard_set(benchmark::State& state) {
    const word n = million;
    std::mt19937 next(1);
    std::vector<int> a(n), b(n);
    for (word i = 0; i < n; ++i) a[i] = int(next()), b[i] = int(next());
    for (auto _ : state) {
        // Building and destroying the set are timed along with the lookups.
        const std::unordered_set<int> all(a.begin(), a.end());
        benchmark::DoNotOptimize(std::count_if(b.begin(), b.end(), [&](int x) { return all.count(x) != 0; }));
    }
}
void standard_sort(benchmark::State& state) {
    std::mt19937 next(1);
    std::vector<int> a(million);
    for (int& x : a) x = int(next());
    for (auto _ : state) {
        // Each pass sorts a fresh copy, or later ones would find the items already sorted; the
        // copying is timed too.
        std::vector<int> sorted = a;
        std::sort(sorted.begin(), sorted.end());
        benchmark::DoNotOptimize(std::unique(sorted.begin(), sorted.end()));
    }
}
BENCHMARK(standard_set)->Unit(benchmark::kMillisecond);
BENCHMARK(standard_sort)->Unit(benchmark::kMillisecond);

const bool registered = [] {
    struct {
        const char* name;
        held (*make)(unsigned);
    } const lists[] = {
        {"int8", [](unsigned s) { return random_items<std::int8_t>(element_type::int8, 100, s); }},
        {"int32_close", [](unsigned s) { return random_items<std::int32_t>(element_type::int32, 1e6, s); }},
        {"int32_far", [](unsigned s) { return random_items<std::int32_t>(element_type::int32, 2e9, s); }},
        {"float64", [](unsigned s) { return random_items<double>(element_type::float64, 1, s); }},
        {"texts", random_texts},
    };
    for (const auto& [name, make] : lists) {
        const auto add = [&, make = make](const char* what, handler f) {
            benchmark::RegisterBenchmark((std::string(what) + "/" + name).c_str(), search, make, f)
                ->Unit(benchmark::kMillisecond);
        };
        // The handlers are read from the table here, during static initialisation, so its entries
        // must be set by then.
        add("index_of", handler_table[token::iota].dyadic);
        add("membership", handler_table[token::epsilon].dyadic);
        add("unique", handler_table[token::unique].monadic);
    }
    return true;
}();

} // namespace
