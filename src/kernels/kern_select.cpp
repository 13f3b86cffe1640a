#include "kernels/kern_table.h"

#include <cstdlib>
#include <string_view>

namespace zalvor::kernels {

#define DECLARE_SET(set)                                                                                               \
    namespace set {                                                                                                    \
    extern const arith_rows arith;                                                                                     \
    extern const compare_rows compare;                                                                                 \
    extern const other_rows others;                                                                                    \
    extern const reduce_rows reduce;                                                                                   \
    extern const rounding_rows rounding;                                                                               \
    extern const move_rows move;                                                                                       \
    extern const elementary_rows elementary;                                                                           \
    extern const scan_rows scans;                                                                                      \
    extern const spread_rows spread;                                                                                   \
    extern const bit_rows bitwise;                                                                                     \
    extern const product_rows products;                                                                                \
    }
DECLARE_SET(baseline)
DECLARE_SET(avx2)

#define ROWS_OF(set)                                                                                                   \
    {                                                                                                                  \
        set::arith, set::compare, set::others, set::reduce, set::rounding, set::move, set::products, set::elementary,  \
            set::scans, set::spread, set::bitwise                                                                      \
    }

bool kern_set_runs(kernel_set set) {
    __builtin_cpu_init();
    return set == kernel_set::baseline || (__builtin_cpu_supports("avx2") && __builtin_cpu_supports("bmi2"));
}

const kernel_table& kern_rows_of(kernel_set set) {
    static const kernel_table tables[2] = {ROWS_OF(baseline), ROWS_OF(avx2)};
    return tables[unsigned(set)];
}

namespace {

// ZALVOR_KERNELS=baseline in the environment lets tests run the narrow set on any processor.
kernel_set chosen_set() {
    const char* const wanted = std::getenv("ZALVOR_KERNELS");
    const bool narrow = wanted && std::string_view(wanted) == "baseline";
    return !narrow && kern_set_runs(kernel_set::avx2) ? kernel_set::avx2 : kernel_set::baseline;
}

} // namespace

const kernel_table kern_table = kern_rows_of(chosen_set());

} // namespace zalvor::kernels
