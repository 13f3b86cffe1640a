// Vector kernels beside plain loops over the same memory.
#include "kernels/kern_table.h"

#include <benchmark/benchmark.h>
#include <string>
#include <vector>

using namespace zalvor::kernels;

namespace {

// Registers timings of kern_table entries and of plain loops on int8, int32 and float64.
// measure_type chooses the operations and hands each loop to measure, which makes the inputs and
// registers a benchmark of three sizes. PLAIN gives its functions AVX2 and O3 whatever flags the
// rest is built with, and noinline keeps their bodies out of the caller.
#define PLAIN __attribute__((target("avx2"), optimize("O3"), noinline))

template <class R, class T> PLAIN void plain_plus(R* __restrict out, const T* a, const T* b, std::size_t n) {
    for (std::size_t i = 0; i < n; ++i) out[i] = a[i] + b[i];
}
template <class R, class T> PLAIN void plain_times(R* __restrict out, const T* a, const T* b, std::size_t n) {
    for (std::size_t i = 0; i < n; ++i) out[i] = a[i] * b[i];
}
template <class R, class T> PLAIN void plain_maximum(R* __restrict out, const T* a, const T* b, std::size_t n) {
    for (std::size_t i = 0; i < n; ++i) out[i] = a[i] > b[i] ? a[i] : b[i];
}
// The division is done in doubles, so integers keep their fraction: 7 / 2 gives 3.5.
template <class R, class T> PLAIN void plain_divide(R* __restrict out, const T* a, const T* b, std::size_t n) {
    for (std::size_t i = 0; i < n; ++i) out[i] = double(a[i]) / b[i];
}
template <class R, class T> PLAIN void plain_less(R* __restrict out, const T* a, const T* b, std::size_t n) {
    for (std::size_t i = 0; i < n; ++i) out[i] = a[i] < b[i];
}

template <class T, class R, class Loop> void measure(const std::string& name, Loop loop) {
    // run holds its own copy of loop, because the benchmark runs after measure has returned.
    const auto run = [loop](benchmark::State& state) {
        const std::size_t n = state.range(0);
        std::vector<T> a(n + 8), b(n + 8);
        std::vector<R> out(n + 8);
        // a holds 0 to 11 and b 1 to 9, so no divisor is 0 and int8 does not overflow: the largest
        // product, at i = 17, is 11 * 9 = 99.
        for (std::size_t i = 0; i < n; ++i) a[i] = T(i * 7 % 12), b[i] = T(i % 9 + 1);
        for (auto _ : state) {
            loop(out.data(), a.data(), b.data(), n);
            benchmark::ClobberMemory();
        }
        state.SetItemsProcessed(state.iterations() * n);
    };
    benchmark::RegisterBenchmark(name.c_str(), run)->Arg(1000)->Arg(1000000)->Arg(10000000);
}

template <class T> void measure_type(const std::string& name, unsigned t) {
    // op and t are copied, and the table is read at each call rather than at registration, which
    // happens during static initialisation. t must be at least 2, or t - 2 wraps round: int8 has t
    // = 2 and uses [1][0], float64 has t = 5 and uses [4][3].
    const auto direct = [=](arith_op op) {
        return
            [=](T* out, const T* a, const T* b, std::size_t n) { kern_table.direct[op][t - 1][t - 2](out, a, b, n); };
    };
    measure<T, T>(name + " + kernel", direct(op_plus));
    measure<T, T>(name + " + plain", plain_plus<T, T>);
    measure<T, T>(name + " x kernel", direct(op_times));
    measure<T, T>(name + " x plain", plain_times<T, T>);
    measure<T, T>(name + " max kernel", direct(op_maximum));
    measure<T, T>(name + " max plain", plain_maximum<T, T>);
    measure<T, double>(name + " / kernel", [=](double* out, const T* a, const T* b, std::size_t n) {
        kern_table.divide[divide_arrays][t - 2][t - 2](out, a, b, n, false);
    });
    measure<T, double>(name + " / plain", plain_divide<double, T>);
    // Equality is timed without a plain loop beside it.
    for (const compare_op op : {op_less, op_equal})
        measure<T, std::uint8_t>(name + (op == op_less ? " < kernel" : " = kernel"),
                                 [=](std::uint8_t* out, const T* a, const T* b, std::size_t n) {
                                     kern_table.compare[op][t - 1][t - 2](out, a, b, n, 1e-14);
                                 });
    measure<T, std::uint8_t>(name + " < plain", plain_less<std::uint8_t, T>);
}

const bool registered = [] {
    measure_type<std::int8_t>("int8", 2);
    measure_type<std::int32_t>("int32", 4);
    measure_type<double>("float64", 5);
    return true;
}();

} // namespace
