// Which kernels run on this processor. The modules with kernels are compiled once for each set of instructions, and
// fill the rows of its table. As the program starts, the table of the widest set that the processor has is chosen.
#include "kernels/kern_table.h"
#include "kernels/wide/kern_wide.h"

#include <cstdlib>
#include <string_view>

namespace zalvor::kernels {

// Finds out which sets of kernels the processor can run and joins the rows of each set into a
// whole table. At start-up chosen_set asks kern_set_runs for the widest set that the environment
// admits, and kern_rows_of answers with the table that is copied into kern_table. The baseline and
// avx2 tables come straight from their rows, while the avx512 one begins as a copy of the avx2
// table and then has groups of it replaced.
#define DECLARE_SET(set)                                                                                               \
    namespace set {                                                                                                    \
    extern const arith_rows arith;                                                                                     \
    extern const compare_rows compare;                                                                                 \
    extern const other_rows others;                                                                                    \
    extern const sum_rows sums;                                                                                        \
    extern const reduce_rows reduce;                                                                                   \
    extern const rounding_rows rounding;                                                                               \
    extern const move_rows move;                                                                                       \
    extern const elementary_rows elementary;                                                                           \
    extern const scan_rows scans;                                                                                      \
    extern const spread_rows spread;                                                                                   \
    extern const bit_rows bitwise;                                                                                     \
    extern const product_rows products;                                                                                \
    extern const circle_rows circle;                                                                                   \
    extern const complex_rows complex;                                                                                 \
    extern const logarithm_rows logarithms;                                                                            \
    extern const power_rows powers;                                                                                    \
    }
DECLARE_SET(baseline)
DECLARE_SET(avx2)
DECLARE_SET(avx512) // some modules only

#define ROWS_OF(set)                                                                                                   \
    {set::arith,   set::compare,  set::others,     set::sums,   set::reduce,     set::rounding,                        \
     set::move,    set::products, set::elementary, set::circle, set::logarithms, set::powers,                          \
     set::complex, set::scans,    set::spread,     set::bitwise}

bool kern_set_runs(kernel_set set) {
    // Needed because kern_table is filled while static objects are initialised, perhaps before the
    // runtime has gathered the processor's features.
    __builtin_cpu_init();
    const bool avx2 = __builtin_cpu_supports("avx2") && __builtin_cpu_supports("bmi2");
    // Includes the avx2 test, since the avx512 table keeps avx2 rows wherever nothing replaces
    // them.
    const bool avx512 = avx2 && __builtin_cpu_supports("avx512bw") && __builtin_cpu_supports("avx512vl") &&
                        __builtin_cpu_supports("avx512dq") && __builtin_cpu_supports("avx512vpopcntdq") &&
                        __builtin_cpu_supports("gfni") && __builtin_cpu_supports("pclmul");
    if (set == kernel_set::avx512) return avx512;
    return set == kernel_set::avx2 ? avx2 : true;
}

// Does not ask whether the set runs here: call kern_set_runs before using its kernels. The
// reference stays valid, as the tables are static.
const kernel_table& kern_rows_of(kernel_set set) {
    // The set's value is the index: baseline 0, avx2 1. ROWS_OF must name the rows in the order of
    // kernel_table's bases, because they are initialised by position.
    static const kernel_table tables[2] = {ROWS_OF(baseline), ROWS_OF(avx2)};
    if (set != kernel_set::avx512) return tables[unsigned(set)];
    static const kernel_table widest = [] {
        const kernel_table& narrower = tables[unsigned(kernel_set::avx2)];
        kernel_table rows = narrower;
        // Each cast assigns one base as a whole, so a null slot in the avx512 rows replaces the
        // avx2 kernel too.
        static_cast<arith_rows&>(rows) = avx512::arith;
        static_cast<other_rows&>(rows) = avx512::others;
        static_cast<circle_rows&>(rows) = avx512::circle;
        static_cast<logarithm_rows&>(rows) = avx512::logarithms;
        static_cast<power_rows&>(rows) = avx512::powers;
        static_cast<complex_rows&>(rows) = avx512::complex;
        static_cast<rounding_rows&>(rows) = avx512::rounding;
        static_cast<sum_rows&>(rows) = avx512::sums;
        // Comes last, as the assignments above would overwrite what it puts into those groups.
        kern_widen(rows, narrower);
        return rows;
    }();
    return widest;
}

namespace {

// ZALVOR_KERNELS=baseline or avx2 in the environment lets tests run a narrower set than the processor has.
kernel_set chosen_set() {
    const char* const setting = std::getenv("ZALVOR_KERNELS");
    // A string_view must not be made from the null pointer that getenv gives for an unset
    // variable.
    const std::string_view wanted = setting ? setting : "";
    // The setting can only narrow the choice: "avx2" on a processor without it still ends at
    // baseline, and an unknown word counts as no setting.
    if (wanted == "baseline" || !kern_set_runs(kernel_set::avx2)) return kernel_set::baseline;
    return wanted == "avx2" || !kern_set_runs(kernel_set::avx512) ? kernel_set::avx2 : kernel_set::avx512;
}

} // namespace

// Filled at run time, so initialisers of static objects in other sources must not count on it.
const kernel_table kern_table = kern_rows_of(chosen_set());

} // namespace zalvor::kernels
