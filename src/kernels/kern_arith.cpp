// Plus, minus, times, maximum and minimum.
#include "kernels/kern_loops.h"

namespace zalvor::kernels::KERNEL_SET {
namespace {

// Combines two arrays, or one value and an array, item by item, and tells whether the results
// fitted their type. The table made at compile time leads to direct or single, which choose the
// types and whether to check, then pass the work to run, or to run_words for a few whole words.
// The operator structs supply both the operation and its overflow test. After an answer of false,
// out already holds some results, wrapped ones among them, so it can't be taken as a partial
// answer.
template <class R> struct wider_of;
template <> struct wider_of<std::int8_t> {
    using type = std::int16_t;
};
template <> struct wider_of<std::int16_t> {
    using type = std::int32_t;
};
template <> struct wider_of<std::int32_t> {
    using type = std::int64_t;
};
template <class R> using wider = typename wider_of<R>::type;

// apply gives the result modulo the width of R. The values of check for all items, or-ed together, tell overflowed
// whether a true result did not fit R.
struct plus {
    template <class R> static R apply(R a, R b) {
        if constexpr (std::is_floating_point_v<R>)
            return a + b;
        else
            return R(std::make_unsigned_t<R>(a) + std::make_unsigned_t<R>(b));
    }
    // The sign bit is set just when both operands differ in sign from the result. With 8 bits, 100
    // + 100 wraps to -56, and both exclusive-ors are negative; 100 + -100 gives 0, and the first
    // one is not.
    template <class R> static R check(R a, R b, R r) { return (a ^ r) & (b ^ r); }
    template <class R> static bool overflowed(R checks) { return checks < 0; }
};
struct minus {
    template <class R> static R apply(R a, R b) {
        if constexpr (std::is_floating_point_v<R>)
            return a - b;
        else
            return R(std::make_unsigned_t<R>(a) - std::make_unsigned_t<R>(b));
    }
    // A difference can leave the range only if the operands differ in sign, and then the wrapped
    // result has lost the sign of a: with 8 bits, -100 - 100 wraps to 56.
    template <class R> static R check(R a, R b, R r) { return (a ^ b) & (a ^ r); }
    template <class R> static bool overflowed(R checks) { return checks < 0; }
};
struct reversed_minus {
    // Only the operands change places; the check must swap them as well, since it compares the
    // result with the number subtracted from.
    template <class R> static R apply(R a, R b) { return minus::apply(b, a); }
    template <class R> static R check(R a, R b, R r) { return minus::check(b, a, r); }
    template <class R> static bool overflowed(R checks) { return checks < 0; }
};
struct times {
    template <class R> static R apply(R a, R b) {
        if constexpr (std::is_floating_point_v<R>)
            return a * b;
        else
            return R(wider<R>(wider<R>(a) * b));
    }
    template <class R>
    static auto check(R a, R b, R) { // moved up by half the range, a fitting product has no high bits
        // For 8-bit items half is 128: products from -128 to 127 become 0 to 255, with an empty
        // high byte, while 128 becomes 256 and -129 becomes 65535 as unsigned. Or-ing keeps every
        // such high bit, so one shift at the end finds them all.
        constexpr wider<R> half = wider<R>(1) << (sizeof(R) * 8 - 1);
        return std::make_unsigned_t<wider<R>>(wider<R>(a) * b + half);
    }
    template <class W> static bool overflowed(W checks) { return checks >> (sizeof(W) * 4) != 0; }
};
// On ties and for values that do not compare, the second operand is the answer.
struct maximum {
    template <class R> static R apply(R a, R b) { return a > b ? a : b; }
};
struct minimum {
    template <class R> static R apply(R a, R b) { return a < b ? a : b; }
};

template <class Op> constexpr bool can_overflow = !std::is_same_v<Op, maximum> && !std::is_same_v<Op, minimum>;

template <class Op, class R, bool Checked, class First, class Second>
bool run(R* out, const First& first, const Second& second, size_t n) {
    // Overflow is tested once after each chunk, which keeps the inner loop free of branches yet
    // stops soon after a misfit.
    for (size_t start = 0; start < n; start += chunk) {
        const size_t count = chunk_at(start, n);
        const auto a = first.at(start, count);
        const auto b = second.at(start, count);
        R* const r = out + start;
        if constexpr (Checked && can_overflow<Op> && !std::is_floating_point_v<R>) {
            decltype(Op::check(R(), R(), R())) checks = 0;
#pragma GCC ivdep
            // The loop is promised to have independent steps, so out must not overlap an input at
            // a shifted position.
            for (size_t i = 0; i < count; ++i) {
                const R x = a[i], y = b[i], z = Op::template apply<R>(x, y);
                checks |= Op::check(x, y, z);
                r[i] = z;
            }
            if (Op::overflowed(checks)) return false;
        } else {
#pragma GCC ivdep
            for (size_t i = 0; i < count; ++i) r[i] = Op::template apply<R>(R(a[i]), R(b[i]));
        }
    }
    return true;
}

// A few whole words of items: longer loops would take more time to begin.
constexpr size_t few_words = 4;
template <class Op, class R> bool run_words(void* out, const void* first, const void* second, size_t words) {
    using items = vector_of<std::make_unsigned_t<R>, 8>;
    using signed_items = vector_of<R, 8>;
    // Stays zero for maximum and minimum, whose answer is then true.
    items checks{};
    for (size_t i = 0; i < words; ++i) {
        const items a = static_cast<const items*>(first)[i], b = static_cast<const items*>(second)[i];
        if constexpr (!can_overflow<Op>) {
            static_cast<signed_items*>(out)[i] = Op::apply(signed_items(a), signed_items(b));
        } else {
            // Unsigned items wrap without undefined behaviour. Anything but plus is taken as a
            // difference here, so times and reversed_minus must not come this way.
            const items r = std::is_same_v<Op, plus> ? a + b : a - b;
            checks |= Op::check(a, b, r);
            static_cast<items*>(out)[i] = r;
        }
    }
    // For 8-bit items this is 0x0101010101010101; moved up by 7 it becomes 0x8080808080808080, the
    // sign bits of all items, so a single mask tests the whole word.
    constexpr std::uint64_t lowest = ~std::uint64_t(0) / std::make_unsigned_t<R>(~R(0)); // bit of each item
    std::uint64_t all;
    __builtin_memcpy(&all, &checks, sizeof all);
    return (all & lowest << (8 * sizeof(R) - 1)) == 0;
}

template <class Op, unsigned T1, unsigned T2, unsigned Result>
bool direct(void* out, const void* first, const void* second, size_t n) {
    using R = item<Result>;
    constexpr bool has_words = std::is_same_v<Op, plus> || std::is_same_v<Op, minus> || !can_overflow<Op>;
    // All three types must agree, as words are combined without conversion. Twelve 16-bit items
    // make 24 bytes and go as three words; five make 10 bytes and take the general loop.
    if constexpr (has_words && T1 == T2 && T2 == Result && Result < 5)
        if (const size_t bytes = n * sizeof(R); bytes <= 8 * few_words && bytes % 8 == 0)
            return run_words<Op, R>(out, first, second, bytes / 8);
    return with_array<T1>(first, [=](auto a) {
        // direct_pair lets T1 be at most T2, so a result of type T2 may overflow and is checked;
        // the next wider type needs no check.
        constexpr bool same_type = Result == T2;
        return run<Op, R, same_type>(static_cast<R*>(out), a, array_of<item<T2>>{static_cast<const item<T2>*>(second)},
                                     n);
    });
}

template <class Op, unsigned Single, unsigned Array, unsigned Result>
bool single(void* out, const void* value, const void* array, size_t n) {
    using R = item<Result>;
    const repeated<R> one{R(*static_cast<const item<Single>*>(value))};
    const array_of<item<Array>> items{static_cast<const item<Array>*>(array)};
    constexpr bool checked = Result == (Single > Array ? Single : Array);
    // The value comes first for minus, which makes it value minus item. For maximum and minimum it
    // comes second, so an item that is NaN gives way to the value.
    if constexpr (can_overflow<Op>)
        return run<Op, R, checked>(static_cast<R*>(out), one, items, n);
    else
        return run<Op, R, checked>(static_cast<R*>(out), items, one, n);
}

template <class Op, unsigned T1, unsigned T2> constexpr void direct_pair(arith_rows& rows, unsigned op) {
    // Pairs with the wider type first keep their empty entries. The row for reversed_minus serves
    // a difference whose left side is the wider one, with the operands handed over swapped.
    if constexpr (T1 <= T2) {
        rows.direct[op][T1 - 1][T2 - 2] = direct<Op, T1, T2, T2>;
        if constexpr (can_overflow<Op> && T2 < 5) rows.direct_widen[op][T1 - 1][T2 - 2] = direct<Op, T1, T2, T2 + 1>;
    }
}
template <class Op, unsigned T2> constexpr void direct_column(arith_rows& rows, unsigned op) {
    direct_pair<Op, 1, T2>(rows, op);
    direct_pair<Op, 2, T2>(rows, op);
    direct_pair<Op, 3, T2>(rows, op);
    direct_pair<Op, 4, T2>(rows, op);
    direct_pair<Op, 5, T2>(rows, op);
}
template <class Op> constexpr void direct_row(arith_rows& rows, unsigned op) {
    direct_column<Op, 2>(rows, op);
    direct_column<Op, 3>(rows, op);
    direct_column<Op, 4>(rows, op);
    direct_column<Op, 5>(rows, op);
}

template <class Op, unsigned S, unsigned A> constexpr void single_pair(arith_rows& rows, unsigned op) {
    constexpr unsigned wide = S > A ? S : A;
    // The last index chooses the result: 0 for the wider of both types, with a check, and 1 for
    // the type after it, without.
    rows.single_arith[op][S - 2][A - 2][0] = single<Op, S, A, wide>;
    if constexpr (wide < 5) rows.single_arith[op][S - 2][A - 2][1] = single<Op, S, A, wide + 1>;
}
template <class Op, unsigned S> constexpr void single_column(arith_rows& rows, unsigned op) {
    single_pair<Op, S, 2>(rows, op);
    single_pair<Op, S, 3>(rows, op);
    single_pair<Op, S, 4>(rows, op);
    single_pair<Op, S, 5>(rows, op);
}
template <class Op> constexpr void single_row(arith_rows& rows, unsigned op) {
    single_column<Op, 2>(rows, op);
    single_column<Op, 3>(rows, op);
    single_column<Op, 4>(rows, op);
    single_column<Op, 5>(rows, op);
}

template <class Op> constexpr void maxmin_row(arith_rows& rows, unsigned op) {
    // The first four entries have equal types, the next three a value of type 5 with a narrower
    // array; the last is empty and must not be called.
    const arith_kernel row[8] = {single<Op, 2, 2, 2>, single<Op, 3, 3, 3>, single<Op, 4, 4, 4>, single<Op, 5, 5, 5>,
                                 single<Op, 5, 2, 5>, single<Op, 5, 3, 5>, single<Op, 5, 4, 5>, nullptr};
    for (unsigned k = 0; k < 8; ++k) rows.single_maxmin[op][k] = row[k];
}

constexpr arith_rows make_rows() {
    arith_rows rows{};
    direct_row<plus>(rows, op_plus);
    direct_row<minus>(rows, op_minus);
    direct_row<times>(rows, op_times);
    direct_row<reversed_minus>(rows, op_reversed_minus);
    direct_row<maximum>(rows, op_maximum);
    direct_row<minimum>(rows, op_minimum);
    single_row<plus>(rows, op_single_plus);
    single_row<minus>(rows, op_single_reversed_minus); // the single item minus each item of the array
    single_row<times>(rows, op_single_times);
    maxmin_row<maximum>(rows, 0);
    maxmin_row<minimum>(rows, 1);
    return rows;
}

} // namespace

// Without this declaration the constant would be local to its translation unit, as const objects
// at namespace scope are.
extern const arith_rows arith;
constinit const arith_rows arith = make_rows();

} // namespace zalvor::kernels::KERNEL_SET
