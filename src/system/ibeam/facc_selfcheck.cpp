/*
 * Runs the conversion kernels and count readers on chosen values and compares status and result
 * with what is expected. The checker carries the numbers of its current group and check; expect
 * moves the check number on after success and raises an error on failure, so the two numbers stay
 * at the failing place. facc_selfcheck_ibeam catches that error and returns the pair, or 0 if the
 * run gets to its end or wasn't asked for.
 */
#include "system/ibeam/facc_selfcheck.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "memory/values/convert.h"
#include "memory/values/fastacc.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"

#include <cfloat>
#include <optional>

namespace zalvor {

namespace {

using enum element_type;
using enum facc_status;
using std::optional;

constexpr double near = 1e-15, far = 1e-13; // from a whole number
constexpr std::uint8_t some_bits[] = {0xFB, 0x56};

struct checker {
    std::int16_t group = 0, number = 0;

    void begin_group() { ++group, number = 1; }

    void expect(bool holds) { // a failure ends the run as an error does
        if (!holds) err_signal(err::internal);
        ++number;
    }

    // Calls check(type, address of the item) for the number in each type that has fractions.
    template <class Check> static void in_each_type(double x, Check check) {
        const decimal_value decimal = dec_from_double(x);
        // The tiny imaginary part has to be ignored, so the complex item must be read as the same
        // number as x.
        const complex_value z{x, near};
        check(unsigned(float64), &x), check(unsigned(decf_bid), &decimal), check(unsigned(cmpx), &z);
    }

    void expect_count(unsigned type, const void* item, optional<std::int64_t> wanted) {
        optional<std::int64_t> read;
        // A reader that refuses an item raises an error; the guard stops it here and read stays
        // empty, which equals an empty wanted.
        err_guard([&] { read = facc_count_readers[type](item, 0); });
        expect(read == wanted);
    }

    void facc_selfcheck_readers() {
        for (word i = 0; i < 8 * sizeof some_bits; ++i)
            expect(facc_double_readers[unsigned(boolean)](some_bits, i) == bit_at(some_bits, i));
        // Doubles just above 2 are about 4.4e-16 apart, so 2 + near really differs from 2. Around
        // 100 the step is about 1.4e-14, so the last row uses a larger offset. With three types
        // for each row, these are checks 17 to 49 of group 1, after the 16 for single bits.
        const std::pair<double, optional<std::int64_t>> counts[] = {
            {near, 0}, {-near, 0}, {2 + near, 2}, {2 - near, 2}, {127, 127},          {0x1p51, std::int64_t(1) << 51},
            {far, {}}, {-far, {}}, {2 + far, {}}, {2 - far, {}}, {100 + 10 * far, {}}};
        for (const auto& row : counts)
            in_each_type(row.first, [&](unsigned type, const void* item) { expect_count(type, item, row.second); });
        constexpr double too_large = 0x1p54;
        expect_count(unsigned(float64), &too_large, {});
        for (const complex_value z : {complex_value{0, far}, {127, 1}, {127, -1}}) expect_count(unsigned(cmpx), &z, {});
    }

    template <class Out, class Kernel, class... More>
    void expect_converted(Kernel* kernel, const void* item, facc_status status, optional<Out> wanted, More... more) {
        Out out{};
        // Without a wanted value, out is compared with itself, so the status alone decides.
        expect(kernel(&out, item, 1, more...) == status && out == wanted.value_or(out));
    }

    template <element_type E> void check_integers() {
        using limits = std::numeric_limits<convert::item_of<E>>;
        for (const convert::item_of<E> x :
             {limits::min(), convert::item_of<E>(-1), convert::item_of<E>(0), limits::max()}) {
            expect_converted<std::int32_t>(facc_int32_kernels[unsigned(E)], &x, converted, x);
            // A negative number has no unsigned form: for int8, -128 and -1 must give too_low,
            // while 0 and 127 convert.
            expect_converted<word>(facc_uint64_kernels[unsigned(E)], &x, x < 0 ? too_low : converted,
                                   x < 0 ? optional<word>() : x);
        }
    }

    void facc_selfcheck_vectors() {
        constexpr word bits = 10;
        std::int32_t narrow[bits];
        word wide[bits];
        expect(facc_int32_kernels[unsigned(boolean)](narrow, some_bits, bits) == converted);
        expect(facc_uint64_kernels[unsigned(boolean)](wide, some_bits, bits) == converted);
        for (word i = 0; i < bits; ++i) expect(narrow[i] == bit_at(some_bits, i) && wide[i] == bit_at(some_bits, i));
        check_integers<int8>(), check_integers<int16>(), check_integers<int32>();

        const auto as_int32 = facc_int32_kernels[unsigned(float64)];
        const auto as_uint64 = facc_uint64_kernels[unsigned(float64)];
        for (const int whole : {-1, 0, 1})
            for (const double beside : {0.0, near, -near, DBL_MIN, far, -far}) {
                // Added to 1 or -1, DBL_MIN is lost in rounding; added to 0, it leaves a tiny
                // number that must still count as 0.
                const double x = whole + beside;
                const bool is_whole = std::abs(beside) < far;
                expect_converted<std::int32_t>(as_int32, &x, is_whole ? converted : not_whole,
                                               is_whole ? whole : optional<int>());
                // A number such as -1 + far is both negative and not whole, so two statuses would
                // fit; the unsigned kernel isn't asked about it.
                if (is_whole)
                    expect_converted<word>(as_uint64, &x, whole < 0 ? too_low : converted, {});
                else if (whole >= 0)
                    expect_converted<word>(as_uint64, &x, not_whole, {});
            }
        // Both signs expect too_high; the sign shows only in the value, which is clipped to
        // INT32_MIN or INT32_MAX.
        for (const double x : {DBL_MAX, -DBL_MAX})
            expect_converted<std::int32_t>(as_int32, &x, too_high, x < 0 ? INT32_MIN : INT32_MAX);
    }

    void facc_selfcheck_index() {
        // Valid indices are 1 and 2, for positions 0 and 1; index 0 is too low and 3 is too high.
        constexpr std::uint32_t origin = 1, bound = 2;
        const auto expect_index = [&](unsigned type, const void* item, facc_status status,
                                      optional<std::uint32_t> position = {}) {
            expect_converted<std::uint32_t>(facc_index_kernels[type], item, status, position, origin, bound);
        };
        expect_index(unsigned(boolean), some_bits, converted, 0);
        const std::int8_t indices[] = {0, 1, 2, 3};
        expect_index(unsigned(int8), indices, too_low);
        expect_index(unsigned(int8), indices + 1, converted, 0);
        expect_index(unsigned(int8), indices + 2, converted, 1);
        expect_index(unsigned(int8), indices + 3, too_high);
        for (const double x : {1 + near, 1 - near})
            in_each_type(x, [&](unsigned type, const void* item) { expect_index(type, item, converted, 0); });
        for (const double x : {1 + far, 1 - far, 100 + 10 * far})
            in_each_type(x, [&](unsigned type, const void* item) { expect_index(type, item, not_whole); });
        for (const complex_value z : {complex_value{1, far}, {1, -100}}) expect_index(unsigned(cmpx), &z, not_whole);
    }

    void facc_selfcheck_run() {
        begin_group(), facc_selfcheck_readers();
        begin_group(), facc_selfcheck_vectors();
        begin_group(), facc_selfcheck_index();
    }
};

} // namespace

action facc_selfcheck_ibeam() {
    checker checks;
    const bool asked =
        pock_require_numeric_singleton(reg.right.value, INT32_MIN, INT32_MAX, why::invalid_right_argument);
    // err_guard gives 0 when no error was raised. The checker lives outside the guarded call, so
    // its numbers outlast the error: a failure in the first index check gives 3 1.
    if (!asked || err_guard([&] { checks.facc_selfcheck_run(); }) == 0) return give(pock_bool_zero());
    const std::int16_t place[] = {checks.group, checks.number};
    return give(pock_from_vector(int16, place, 2));
}

} // namespace zalvor
