// Scalar functions as the executor calls them: two numbers, and whole arrays beside plain loops (kernels_bench.cpp).
#include "codes/handlers.h"
#include "memory/values/pockutil.h"
#include "scalar/scal.h"
#include "spaces/wsinit.h"

#include <benchmark/benchmark.h>
#include <string>

using namespace zalvor;

namespace {

// Times handlers from handler_table on pairs of numbers and on vectors. The benchmarks are
// registered during static initialisation, but the workspace starts when the first of them runs,
// once only and before it makes its values. Each pass goes through apply, which puts the operands
// into reg and calls the dyadic handler.
void start_workspace() {
    static const bool started = [] {
        ws_init_workspace();
        return true;
    }();
    (void)started;
}

void apply(unsigned code, const slot& left, const slot& right) {
    reg.left.share(left.value);
    reg.right.share(right.value);
    (void)handler_table[code].dyadic();
    // Releasing all three registers leaves nothing of this pass in them for the next. This and the
    // sharing are part of the measured time.
    reg.left.release();
    reg.right.release();
    reg.result.release();
}

void two_numbers(benchmark::State& state, unsigned code, double a, double b) {
    start_workspace();
    // Whole numbers become integers and others floats: 3 goes to pock_from_int, 2.5 to
    // pock_from_float. v must lie within the range of int for the cast.
    const auto number = [](double v) { return v == int(v) ? pock_from_int(int(v)) : pock_from_float(v); };
    temp_entry left(number(a)), right(number(b));
    for (auto _ : state) apply(code, left, right);
}
BENCHMARK_CAPTURE(two_numbers, small_plus, token::plus, 3, 4);
BENCHMARK_CAPTURE(two_numbers, int32_plus, token::plus, 100000, 4);
BENCHMARK_CAPTURE(two_numbers, float_plus, token::plus, 2.5, 4.25);
BENCHMARK_CAPTURE(two_numbers, float_less, token::less, 2.5, 4.25);
BENCHMARK_CAPTURE(two_numbers, small_less, token::less, 3, 4);
BENCHMARK_CAPTURE(two_numbers, power, token::power, 3, 4);

template <class T> void arrays(benchmark::State& state, element_type type, unsigned code) {
    start_workspace();
    const word n = state.range(0);
    temp_entry a(pock_new(type, 1, n)), b(pock_new(type, 1, n));
    // a holds 1 to 12 and b 1 to 9, so divide and residue meet no 0 on either side.
    for (word i = 0; i < n; ++i) a->data<T>()[i] = T(i * 7 % 12 + 1), b->data<T>()[i] = T(i % 9 + 1);
    for (auto _ : state) apply(code, a, b);
    state.SetItemsProcessed(state.iterations() * n);
}

const bool registered = [] {
    struct {
        const char* name;
        unsigned code;
    } const functions[] = {
        {"plus", token::plus}, {"times", token::times}, {"divide", token::divide}, {"max", token::ceiling},
        {"less", token::less}, {"equal", token::equal}, {"residue", token::stile}, {"power", token::power},
    };
    for (const auto& f : functions) {
        // RegisterBenchmark returns a pointer to the benchmark, and auto takes it without naming
        // its type.
        const auto sizes = [](auto* b) { b->Arg(1000)->Arg(1000000)->Arg(10000000); };
        sizes(benchmark::RegisterBenchmark((std::string("array int32 ") + f.name).c_str(), arrays<std::int32_t>,
                                           element_type::int32, f.code));
        sizes(benchmark::RegisterBenchmark((std::string("array float64 ") + f.name).c_str(), arrays<double>,
                                           element_type::float64, f.code));
    }
    return true;
}();

} // namespace
