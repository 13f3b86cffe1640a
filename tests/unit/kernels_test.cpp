// Every kernel of every instruction set against the plain definition, item by item.
#include "kernels/kern_table.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <functional>
#include <gtest/gtest.h>
#include <numeric>
#include <random>
#include <vector>

using namespace zalvor::kernels;

namespace {

constexpr std::size_t lengths[] = {0, 1, 7, 8, 9, 130, 40000};
// A result fits integer type t if it is at least -half_range[t] and less than half_range[t], so
// -128 fits type 2 and 128 does not. Type 5, the double, has no entry, so it must be told apart
// before this is indexed.
constexpr double half_range[] = {0, 1, 128, 32768, 2147483648.0}; // by type code
constexpr std::size_t bytes_of[] = {0, 1, 1, 2, 4, 8};

// An array kept twice: as doubles, from which the expected results are worked out, and packed in
// its own type, as the kernels read and write it. Only put keeps the two in step; what a kernel
// writes is seen through get.
struct operand {
    unsigned type;
    std::size_t count;
    std::vector<double> values;
    std::vector<std::uint8_t> data; // with a guard after the last item

    // Eight bytes an item suffice for every type, and what has not been written shows as 0xA5.
    operand(unsigned type, std::size_t count) : type(type), count(count), values(count), data(count * 8 + 16, 0xA5) {}

    void put(std::size_t i, double v) {
        values[i] = v;
        switch (type) {
        // Clears the bit and sets it anew, leaving its neighbours; item 0 is the highest bit of
        // the first byte.
        case 1: data[i / 8] = (data[i / 8] & ~(0x80 >> i % 8)) | (v != 0 ? 0x80 >> i % 8 : 0); break;
        case 2: store<std::int8_t>(i, v); break;
        case 3: store<std::int16_t>(i, v); break;
        case 4: store<std::int32_t>(i, v); break;
        case 5: store<double>(i, v); break;
        }
    }
    // Copied as bytes because the buffer is one of bytes and is not to be read or written through
    // a pointer to another type.
    template <class T> void store(std::size_t i, double v) {
        const T t = T(v);
        std::memcpy(&data[i * sizeof t], &t, sizeof t);
    }
    template <class T> double load(std::size_t i) const {
        T t;
        std::memcpy(&t, &data[i * sizeof t], sizeof t);
        return double(t);
    }
    double get(std::size_t i) const {
        switch (type) {
        case 1: return data[i / 8] >> (7 - i % 8) & 1;
        case 2: return load<std::int8_t>(i);
        case 3: return load<std::int16_t>(i);
        case 4: return load<std::int32_t>(i);
        default: return load<double>(i);
        }
    }
    // Bits round up to whole bytes: 9 of them end in the second byte, so the guard is looked for
    // from the third. Bits left over in the last byte are not checked.
    bool guard_intact() const {
        const std::size_t end = type == 1 ? (count + 7) / 8 : count * bytes_of[type];
        return data[end] == 0xA5 && data[end + 1] == 0xA5;
    }
};

std::mt19937 random_bits(1);

// Small numbers, so that most results fit; with `wild`, now and then the ends of the range and what lies near them.
operand sample(unsigned type, std::size_t n, bool wild) {
    operand o(type, n);
    for (std::size_t i = 0; i < n; ++i) {
        // One random number decides both the kind and the value. Ordinary integers run from -10 to
        // 10; about one in 50 wild ones is an extreme, for type 2 either 127, -127 or -128. Three
        // in four doubles are whole, the others sevenths, and wild makes no difference to them.
        const unsigned r = random_bits();
        if (type == 1)
            o.put(i, r & 1);
        else if (type == 5)
            o.put(i, r % 4 ? double(int(r % 23) - 11) : (int(r % 1000) - 500) / 7.0);
        else if (wild && r % 50 == 0)
            o.put(i, (r & 64 ? 1 : -1) * (half_range[type] - 1) - (r & 128 ? 1 : 0) * !(r & 64));
        else
            o.put(i, int(r % 21) - 10);
    }
    return o;
}

double plain_arith(unsigned op, double a, double b) {
    switch (op) {
    case op_plus: return a + b;
    case op_minus: return a - b;
    case op_times: return a * b;
    case op_reversed_minus: return b - a;
    case op_maximum: return a > b ? a : b;
    default: return a < b ? a : b;
    }
}

// The difference is measured against the larger magnitude: with 1e-14, 100 and 100 + 5e-13 are
// equal, as the limit is 1e-12. A tolerance of 0 leaves exact equality.
bool tolerantly_equal(double a, double b, double t) {
    return std::fabs(a - b) <= t * std::fmax(std::fabs(a), std::fabs(b));
}
// Equality is settled first, and less and greater exclude it, so two numbers within the tolerance
// are not also less or greater.
bool plain_compare(unsigned op, double a, double b, double t) {
    const bool same = tolerantly_equal(a, b, t);
    switch (op) {
    case op_less: return a < b && !same;
    case op_less_equal: return a < b || same;
    case op_equal: return same;
    case op_greater_equal: return a > b || same;
    case op_greater: return a > b && !same;
    default: return !same;
    }
}

// Runs one arithmetic kernel and compares everything it promises. The reference is exact below 2^53, and beyond it the
// result is a float rounded in the same way.
void check_arith(arith_kernel kernel, unsigned op, const operand& first, const operand& second, unsigned result_type,
                 std::size_t n, bool first_repeats, bool second_repeats) {
    operand out(result_type, n);
    // One result outside the range makes the kernel answer false for the whole array, and then the
    // items are not compared. The guard must be intact either way. For doubles this stays true.
    bool fits = true;
    std::vector<double> expected(n);
    for (std::size_t i = 0; i < n; ++i) {
        expected[i] = plain_arith(op, first.values[first_repeats ? 0 : i], second.values[second_repeats ? 0 : i]);
        if (result_type < 5) fits &= expected[i] >= -half_range[result_type] && expected[i] < half_range[result_type];
    }
    ASSERT_EQ(kernel(out.data.data(), first.data.data(), second.data.data(), n), fits);
    ASSERT_TRUE(out.guard_intact());
    for (std::size_t i = 0; fits && i < n; ++i)
        if (out.get(i) != expected[i]) FAIL() << out.get(i) << " for " << expected[i] << ", item " << i << " of " << n;
}

// Runs each test once per instruction set and skips it where the processor lacks the set.
class kernels : public testing::TestWithParam<kernel_set> {
  protected:
    void SetUp() override {
        if (!kern_set_runs(GetParam())) GTEST_SKIP() << "not on this processor";
    }
    const kernel_table& table = kern_rows_of(GetParam());
};

TEST_P(kernels, arithmetic_of_two_arrays) {
    for (const std::size_t n : lengths)
        for (unsigned t1 = 1; t1 <= 5; ++t1)
            for (unsigned t2 = t1 > 2 ? t1 : 2; t2 <= 5; ++t2)
                for (const bool wild : {false, true}) {
                    // The second type is at least as wide as the first and at least 2, which is
                    // why the table is indexed by t1 - 1 and t2 - 2. The result has the second
                    // type, or the next wider one in the widening kernels.
                    const operand a = sample(t1, n, wild), b = sample(t2, n, wild);
                    for (unsigned op = 0; op < 6; ++op) {
                        SCOPED_TRACE(testing::Message() << "op " << op << " types " << t1 << " " << t2);
                        check_arith(table.direct[op][t1 - 1][t2 - 2], op, a, b, t2, n, false, false);
                        if (op < 4 && t2 < 5)
                            check_arith(table.direct_widen[op][t1 - 1][t2 - 2], op, a, b, t2 + 1, n, false, false);
                        // An ASSERT or FAIL in check_arith leaves only that function, so the loops
                        // have to look for it themselves.
                        if (HasFatalFailure()) return;
                    }
                }
}

TEST_P(kernels, arithmetic_with_a_single_item) {
    constexpr arith_op ops[] = {op_plus, op_minus, op_times};
    for (const std::size_t n : lengths)
        for (unsigned s = 2; s <= 5; ++s)
            for (unsigned t = 2; t <= 5; ++t)
                for (const bool wild : {false, true}) {
                    SCOPED_TRACE(testing::Message() << "types " << s << " " << t);
                    // Kept small, so that overflow comes from the extremes in the array.
                    operand single = sample(s, 1, false);
                    const operand array = sample(t, n, wild);
                    // The result is as wide as the wider operand, or one step wider where w is 1
                    // and there is such a type.
                    const unsigned wide = std::max(s, t);
                    for (unsigned op = 0; op < 3; ++op)
                        for (unsigned w = 0; w < 2 && wide + w <= 5; ++w)
                            check_arith(table.single_arith[op][s - 2][t - 2][w], ops[op], single, array, wide + w, n,
                                        true, false);
                    // Maximum and minimum give a result in the type of the single item, so it must
                    // be the array's type or a double. The first four kernels take equal types;
                    // those for a double against integers follow from index 4.
                    if (s == t || s == 5)
                        for (unsigned op = 0; op < 2; ++op)
                            check_arith(table.single_maxmin[op][s == t ? t - 2 : t + 2],
                                        op == 0 ? op_maximum : op_minimum, single, array, s, n, true, false);
                    if (HasFatalFailure()) return;
                }
}

TEST_P(kernels, largest_products_are_told_from_overflows) {
    // Pairs on both sides of the limits: 11 x 11 = 121 fits a byte and 132 does not, 181 x 181 =
    // 32761 just fits 16 bits, and 46341 x 46341 = 2147488281 just misses 32. The range is not
    // symmetric: -65536 x 32768 is exactly the lowest number, while the same product without the
    // sign is one too many.
    struct {
        unsigned type;
        double a, b;
        bool fits;
    } cases[] = {
        {2, 11, 11, true},        {2, 12, 11, false},       {2, -128, -1, false},          {2, -16, 8, true},
        {3, 181, 181, true},      {3, -32768, -1, false},   {3, -32768, 1, true},          {4, 46341, 46340, true},
        {4, 46341, 46341, false}, {4, -65536, 32768, true}, {4, -2147483648.0, -1, false}, {4, 65536, 32768, false},
    };
    for (const auto& c : cases) {
        operand a(c.type, 9), b(c.type, 9), out(c.type, 9);
        // The case stands in the ninth item behind eight harmless ones, so a kernel that works in
        // groups of eight meets it in what is left over.
        for (int i = 0; i < 9; ++i) a.put(i, i == 8 ? c.a : 1), b.put(i, i == 8 ? c.b : 1);
        EXPECT_EQ(table.direct[op_times][c.type - 1][c.type - 2](out.data.data(), a.data.data(), b.data.data(), 9),
                  c.fits)
            << c.a << " x " << c.b;
        if (c.fits) {
            EXPECT_EQ(out.get(8), c.a * c.b);
        }
    }
}

TEST_P(kernels, comparisons) {
    for (const std::size_t n : lengths)
        for (unsigned row = 0; row < 9; ++row)
            for (unsigned t2 = 2; t2 <= 5; ++t2) {
                // Rows 0 to 4 take a first array of type 1 to 5, rows 5 to 8 a single item of type
                // 2 to 5.
                const bool single = row > 4;
                const unsigned t1 = single ? row - 3 : row + 1;
                // Two arrays are compared only with the narrower type first; the other pairs have
                // no kernel, and the table says so with a null pointer.
                ASSERT_EQ(table.compare[op_less][row][t2 - 2] == nullptr, !single && t1 > t2);
                if (!single && t1 > t2) continue;
                const operand first = sample(t1, single ? 1 : n, true);
                operand second = sample(t2, n, true);
                // Every third item differs from its partner by 0, 6e-15 or 12e-15 of its size.
                // With a tolerance of 1e-14 the middle one is equal and the last is not.
                if (t2 == 5) // values within and just outside the tolerance
                    for (std::size_t i = 0; i < n; i += 3)
                        second.put(i, first.values[single ? 0 : i] * (1 + (int(i % 5) - 2) * 6e-15));
                for (const double tolerance : {0.0, 1e-14})
                    for (unsigned op = 0; op < 6; ++op) {
                        operand out(1, n);
                        table.compare[op][row][t2 - 2](out.data.data(), first.data.data(), second.data.data(), n,
                                                       tolerance);
                        ASSERT_TRUE(out.guard_intact());
                        for (std::size_t i = 0; i < n; ++i) {
                            const double a = first.values[single ? 0 : i], b = second.values[i];
                            // Where neither side is a double the comparison is exact, whatever
                            // tolerance was passed.
                            if (out.get(i) != plain_compare(op, a, b, t1 == 5 || t2 == 5 ? tolerance : 0))
                                FAIL() << a << " op " << op << " " << b << " types " << t1 << " " << t2 << " row "
                                       << row;
                        }
                    }
            }
}

TEST_P(kernels, single_items_beyond_the_range_of_the_array) {
    // The array holds -127, 0 and 127. The single items are doubles near or far beyond the ends of
    // a byte, so turning them into bytes first would go wrong: 127.5 is greater than 127, and
    // 1e300 has no such form.
    operand array(2, 3);
    for (int i = 0; i < 3; ++i) array.put(i, i * 127 - 127);
    for (const double v :
         {-1e300, -40000.0, -129.0, -128.5, -128.0, -127.5, 126.5, 127.0, 127.5, 128.0, 1e300, __DBL_MAX__})
        for (unsigned op = 0; op < 6; ++op) {
            operand out(1, 3);
            table.compare[op][8][0](out.data.data(), &v, array.data.data(), 3, 1e-14);
            for (int i = 0; i < 3; ++i)
                EXPECT_EQ(out.get(i), plain_compare(op, v, array.values[i], 1e-14))
                    << v << " op " << op << " item " << i;
        }
}

TEST_P(kernels, division_settles_zeros) {
    for (const std::size_t n : lengths)
        for (unsigned form = 0; form < 3; ++form)
            for (unsigned l = 2; l <= 5; ++l)
                for (unsigned r = 2; r <= 5; ++r)
                    for (const bool zero : {false, true}) {
                        const operand a = sample(l, form == divide_single_left ? 1 : n, false);
                        const operand b = sample(r, form == divide_single_right ? 1 : n, false);
                        // One item more than needed, and its 77 must survive.
                        std::vector<double> out(n + 1, 77);
                        table.divide[form][l - 2][r - 2](out.data(), a.data.data(), b.data.data(), n, zero);
                        ASSERT_EQ(out[n], 77);
                        for (std::size_t i = 0; i < n; ++i) {
                            // An operand with as many items as the result is read item by item, a
                            // single one again and again. With n at 1 both come to the same.
                            const double x = a.values[a.count == n ? i : 0], y = b.values[b.count == n ? i : 0];
                            // With zero set, anything divided by 0 gives 0. Without it 0÷0 gives
                            // 1, and other numbers over 0 give the infinity of the plain division.
                            if (out[i] != (y == 0 && zero ? 0 : y == 0 && x == 0 ? 1 : x / y)) FAIL() << x << "÷" << y;
                        }
                    }
}

TEST_P(kernels, narrowest_type) {
    // Codes change exactly at the ends of the ranges: 127 is still 2 and 128 is 3. A negative zero
    // counts as 0 and so as a boolean, while 3e9 is whole but beyond 32 bits and stays a double.
    struct {
        double value;
        unsigned code;
    } cases[] = {
        {0, 1},    {1, 1},     {-1, 2},     {2, 2},     {127, 2},    {-128, 2},       {128, 3},
        {-129, 3}, {32767, 3}, {-32768, 3}, {32768, 4}, {-32769, 4}, {2147483647, 4}, {2147483648.0, 5},
        {2.5, 5},  {-0.0, 1},  {NAN, 5},    {3e9, 5},
    };
    for (const std::size_t n : {1, 2, 9, 5000})
        for (const auto& c : cases)
            for (unsigned type = std::max(c.code, 2u); type <= 5; ++type) {
                operand o(type, n);
                // Only the last item carries the value and the rest are 0 and 1, so a kernel that
                // stops early or skips the remainder reports 1.
                for (std::size_t i = 0; i < n; ++i) o.put(i, i == n - 1 ? c.value : i % 2);
                EXPECT_EQ(table.narrowest_type[type - 2](o.data.data(), n), c.code) << c.value << " in type " << type;
            }
    // For text the code follows the largest character: 233 is below 256 and gives 7, 40000 fits 16
    // bits and gives 8, and 70000 needs 9.
    const char32_t text[] = {65, 233, 40000, 70000};
    EXPECT_EQ(table.narrowest_type[6](text, 2), 7u);
    EXPECT_EQ(table.narrowest_type[6](text, 3), 8u);
    EXPECT_EQ(table.narrowest_type[6](text, 4), 9u);
    EXPECT_EQ(table.narrowest_type[5](u"aé", 2), 7u);
    EXPECT_EQ(table.narrowest_type[5](u"aα", 2), 8u);
}

TEST_P(kernels, booleans) {
    for (const std::size_t n : lengths)
        for (unsigned t = 2; t <= 5; ++t) {
            const operand bits = sample(1, n, false), items = sample(t, n, true);
            // Two items longer than the result, because this buffer also supplies the two values
            // to choose from.
            operand zero(t, n), one(t, n), chosen(t, n + 2);
            table.bool_or_zero[t - 2](zero.data.data(), bits.data.data(), items.data.data(), n);
            table.bool_or_one[t - 2](one.data.data(), bits.data.data(), items.data.data(), n);
            chosen.put(0, 3), chosen.put(1, 7);
            // The result is written over the 3 and the 7 themselves, so the kernel has to fetch
            // both before it stores anything.
            table.bool_select[t - 2](chosen.data.data(), bits.data.data(), chosen.data.data(), n);
            for (std::size_t i = 0; i < n; ++i) {
                ASSERT_EQ(zero.get(i), bits.values[i] ? items.values[i] : 0);
                ASSERT_EQ(one.get(i), bits.values[i] ? items.values[i] : 1);
                ASSERT_EQ(chosen.get(i), bits.values[i] ? 7 : 3);
            }
            if (t == 5) continue;
            operand flags(t, n), negated(1, n);
            for (std::size_t i = 0; i < n; ++i) flags.put(i, bits.values[i]);
            ASSERT_TRUE(table.bool_not[t - 2](negated.data.data(), flags.data.data(), n));
            for (std::size_t i = 0; i < n; ++i) ASSERT_EQ(negated.get(i), !bits.values[i]);
            if (n == 0) continue;
            // Neither 0 nor 1, so the negation must be refused. The low byte of 256 is 0, and a
            // kernel that looked at low bytes alone would let it pass.
            flags.put(n - 1, t == 2 ? 2 : 256);
            ASSERT_FALSE(table.bool_not[t - 2](negated.data.data(), flags.data.data(), n));
        }
}

TEST_P(kernels, functions_of_two_booleans) {
    // The low four bits pair up as 00, 01, 10 and 11 from the highest down, so the result spells
    // the number of the function: and gives 0001, which is 1, and exclusive or gives 0110, which
    // is 6. The fifth word repeats the first, to reach what is left after a group of four.
    const std::uint64_t a[5] = {0b0011, 1, 2, 3, 0b0011}, b[5] = {0b0101, 1, 2, 3, 0b0101};
    for (unsigned truth = 0; truth < 16; ++truth) {
        std::uint64_t out[5];
        table.bool_pair[truth](out, a, b, 5);
        EXPECT_EQ(out[0] & 15, truth);
        EXPECT_EQ(out[4] & 15, truth);
    }
}

TEST_P(kernels, square_roots_and_products_for_powers) {
    // Results must equal these short ways to the last bit, not merely come close as a general
    // power function might.
    const struct {
        double exponent;
        double (*power)(double);
    } short_ways[] = {{0.5, [](double x) { return std::sqrt(x); }},
                      {3, [](double x) { return x * x * x; }},
                      {-2, [](double x) { return 1 / (x * x); }}};
    for (const std::size_t n : lengths)
        for (const auto& way : short_ways) {
            std::vector<double> x(n + 1), out(n + 1, 77);
            for (std::size_t i = 0; i < n; ++i) x[i] = 0.1 * double(1 + i % 100);
            ASSERT_TRUE(table.power(out.data(), x.data(), &way.exponent, n, repeats::right));
            ASSERT_EQ(out[n], 77);
            for (std::size_t i = 0; i < n; ++i) ASSERT_EQ(out[i], way.power(x[i]));
            if (n == 0 || way.exponent > 1) continue;
            // One bad item at the end makes the kernel answer false. An exponent of 3 has no such
            // item, which is why the loop goes on before this.
            x[n - 1] = way.exponent < 0 ? 0 : -1; // has no such power, or a complex one
            ASSERT_FALSE(table.power(out.data(), x.data(), &way.exponent, n, repeats::right));
        }
}

TEST_P(kernels, residues_and_rounding) {
    // The residue takes the sign of the left number: 3|-7 is -7 + 9 = 2 and -3|7 is -2. With 0 at
    // the left the right number comes back. 0.3÷0.1 falls just short of 3 but is tolerantly whole,
    // so nothing remains. 2^50 leaves 1 when divided by 3, which needs an exact reduction of a
    // large quotient.
    struct {
        double left, right, residue;
    } const cases[] = {{3, -7, 2},      {-3, 7, -2},        {0, 5, 5},      {-1, 9, 0},     {4, -3, 1},
                       {2.5, -1, 1.5},  {0.1, 0.3, 0},      {1e15, 1, 1},   {1e15, 0.5, 0}, {3, 0x1p50, 1},
                       {7, -0x1p50, 3}, {1e-300, 1e300, 0}, {-2.5, 1, -1.5}};
    for (const std::size_t n : {1, 9, 130})
        for (const auto& c : cases)
            for (unsigned t = 2; t <= 5; ++t) {
                // Integer types get only the cases with small numbers and a whole left one; the
                // others run in doubles alone.
                const bool fits = std::max(std::fabs(c.left), std::fabs(c.right)) < 100 && c.left == std::floor(c.left);
                if (t < 5 && !fits) continue;
                operand a(t, n), b(t, n), out(t, n);
                for (std::size_t i = 0; i < n; ++i) a.put(i, c.left), b.put(i, c.right);
                // All items of an operand are alike, so reading one side as a single item must not
                // change the result.
                for (const repeats single : {repeats::none, repeats::left, repeats::right}) {
                    ASSERT_TRUE(table.residue[t - 2](out.data.data(), a.data.data(), b.data.data(), n, single, 1e-14));
                    ASSERT_EQ(out.get(n - 1), c.residue) << c.left << "|" << c.right;
                }
            }
    // Numbers a hair away from 3 and -2 count as whole in both directions, and 1e300 has to come
    // through unchanged although it fits no integer type.
    const double x[] = {2.9999999999999996, 5.5, -0.5, -2.0000000000000004, 1e300}, down[] = {3, 5, -1, -2, 1e300},
                 up[] = {3, 6, 0, -2, 1e300};
    double floor[5], ceiling[5];
    table.floor(floor, x, 5, 1e-14);
    table.ceiling(ceiling, x, 5, 1e-14);
    for (int i = 0; i < 5; ++i) {
        EXPECT_EQ(floor[i], down[i]);
        EXPECT_EQ(ceiling[i], up[i]);
    }
}

TEST_P(kernels, in_place_and_windowed) {
    std::vector<std::int16_t> x(5000), expected;
    for (std::size_t i = 0; i < x.size(); ++i) x[i] = std::int16_t(random_bits() % 1000);
    expected = x;
    for (std::size_t i = 0; i + 2 < x.size(); ++i) expected[i] = std::max(x[i], x[i + 2]);
    // The result overwrites the first operand, and the second lies two items further on in the
    // same memory. Each item must be read before the store that covers it, or a new maximum would
    // be taken for an old item. The last two items stay as they were.
    table.direct[op_maximum][2][1](x.data(), x.data(), x.data() + 2, x.size() - 2);
    EXPECT_EQ(x, expected);
}

TEST_P(kernels, exponentials_have_the_digits_of_the_library) {
    for (const double size : {1e-9, 1.0, 30.0, 709.0}) {
        // With the largest size the range goes down to about -751, where the result fades through
        // the smallest doubles to 0, and up to 709, just below overflow.
        std::uniform_real_distribution<double> between(-1.06 * size, size);
        std::vector<double> x(500001);
        for (double& v : x) v = between(random_bits);
        std::vector<double> made = x;
        // Works in place; x keeps the arguments for the comparison, which is exact.
        ASSERT_TRUE(table.exponential(made.data(), made.data(), x.size()));
        for (std::size_t i = 0; i < x.size(); ++i) ASSERT_EQ(made[i], std::exp(x[i])) << x[i];
        // The exponential of 710 is beyond the largest double, and this one item makes the kernel
        // answer false.
        x[3] = 710;
        EXPECT_FALSE(table.exponential(made.data(), x.data(), x.size()));
    }
}

TEST_P(kernels, floats_are_added_one_after_the_other) {
    std::normal_distribution<double> around_0;
    std::uniform_real_distribution<double> positive;
    // Adding floats in another order rounds differently, so a kernel that regroups must still give
    // the sum of the plain loop. These kinds of numbers make a difference in order show, or lead
    // to the edges of the format.
    const std::function<double()> kinds[] = {
        [&] { return positive(random_bits); },
        [&] { return around_0(random_bits); },
        [&] { return std::exp(20 * around_0(random_bits)); },           // of all sizes
        [&] { return 0.5 * double(random_bits() % 64); },               // exact sums
        [&] { return -1 - 0x1p-36 * double(random_bits() % 1024); },    // many lie between two roundings
        [&] { return 0x1p-1060 * double(random_bits() % (1 << 20)); }}; // hardly more than nothing
    for (const auto& next : kinds)
        for (const std::size_t n : {0, 5, 2176, 3001, 60004}) {
            std::vector<double> x(2 * n);
            for (double& v : x) v = next();
            // The sums start from values of their own, so the kernel must add to what it finds;
            // with no items they stay unchanged.
            double one = 3, two[] = {0, -7}, expected_one = one, expected[] = {two[0], two[1]};
            for (std::size_t i = 0; i < 2 * n; ++i) expected_one += x[i], expected[i % 2] += x[i];
            table.add_in_order[0](&one, x.data(), 2 * n);
            // Adds up two sums side by side: items at even places go to the first, those at odd
            // places to the second.
            table.add_in_order[1](two, x.data(), 2 * n);
            EXPECT_EQ(one, expected_one);
            EXPECT_EQ(two[0], expected[0]);
            EXPECT_EQ(two[1], expected[1]);
        }
}

TEST_P(kernels, long_runs_may_begin_and_end_anywhere) {
    std::vector<std::int32_t> x(600000);
    for (std::int32_t& v : x) v = std::int32_t(random_bits());
    // Among random numbers a running maximum soon stops changing. In this sorted stretch it
    // changes at nearly every item, and the run that begins at 103 starts inside it.
    std::sort(x.begin() + 100, x.begin() + 200);
    const auto bits = reinterpret_cast<const std::uint8_t*>(x.data());
    const auto bit = [](const std::uint8_t* of, std::size_t i) { return of[i / 8] >> (7 - i % 8) & 1; };
    for (const auto& [first, n] : {std::pair{0, 16}, {1, 64}, {103, 513}, {5, 4097}, {14, 599983}}) {
        const std::int32_t* const from = x.data() + first;
        // Added up in 64 bits, since a few random 32-bit numbers already exceed their own type.
        EXPECT_EQ(table.sum[2](from, n), std::accumulate(from, from + n, std::int64_t(0)));

        std::vector<std::int32_t> made(n + 1), expected(n + 1);
        // The scan is made in two pieces, the first of even length: 513 items split into 256 and
        // 257. The true in the second call makes it carry on from the item just before its output.
        const int half = n / 2 & ~1; // and goes on from there
        table.scan[fold_maximum][2](made.data() + 1, from, 1, half, 1, false);
        table.scan[fold_maximum][2](made.data() + 1 + half, from + half, 1, n - half, 1, true);
        std::partial_sum(from, from + n, expected.begin() + 1, [](auto a, auto b) { return std::max(a, b); });
        EXPECT_EQ(made, expected);

        std::int64_t ones = 0;
        for (int i = 0; i < n; ++i) ones += bit(bits, first + i);
        EXPECT_EQ(table.count_ones(bits, first, n), ones);

        // Uses the memory of the scan again, as its 32 bits an item are far more than the one bit
        // needed here.
        const auto parities = reinterpret_cast<std::uint8_t*>(made.data());
        // With complement the result is a running equality instead of a running exclusive or. For
        // the bits 1 0 the loop starts at 1, stays 1 after the first and becomes 0 after the
        // second, just as 1=0 is 0.
        const bool complement = first % 2;
        table.running_parity(parities, bits, n, complement);
        for (int i = 0, so_far = complement; i < n; ++i)
            ASSERT_EQ(bit(parities, i), so_far ^= bit(bits, i) ^ complement);
    }
}

// Indexed by the number of the set, so the order must be that of kernel_set. The names become part
// of the test names.
constexpr const char* set_names[] = {"baseline", "avx2", "avx512"};
INSTANTIATE_TEST_SUITE_P(sets, kernels, testing::Values(kernel_set::baseline, kernel_set::avx2, kernel_set::avx512),
                         [](const auto& info) { return set_names[unsigned(info.param)]; });

} // namespace
