/*
 * Scalar functions are worked out by kernels, many items at once, and what doesn't suit the
 * kernels is left to the general road by answering false or null. There are two ways in. One reads
 * the arguments, chooses a kernel by function family and element types, and leaves the answer in
 * the result register, dividing long arrays into shares. The other takes short vectors and returns
 * a new pocket. On both, whole numbers that overflow may be computed again in the next wider type,
 * and floating-point exceptions are cleared before the work and looked at after it.
 */
#include "scalar/by_kernel.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "kernels/kern_table.h"
#include "memory/heap/memory1.h"
#include "memory/values/number_types.h"
#include "memory/values/short_vector.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "numeric/fphelp.h"
#include "scalar/parallel.h"
#include "scalar/scal.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace zalvor {

using kernels::kern_table;

namespace {

using enum element_type;

constexpr element_type wider(element_type t) { return element_type(unsigned(t) + 1); } // of int8 to int32

// What a function is to the kernels. Some have kernels for bits alone: logic. The order counts: what stands behind
// logic has kernels for numbers, and what stands behind division has them for short vectors, too.
enum class family : std::uint8_t { none, logic, division, comparison, extreme, arithmetic };
struct alignas(4) kernel_use {
    family is = family::none;
    // An arith_op or a compare_op, depending on the family; for logic and division it stays 0 and
    // has no meaning.
    std::uint8_t operation = 0;
    std::uint8_t truth = 0; // its truth table
};
// Indexed by function without a check, so a function beyond token::not_equal must not come here.
constexpr auto kernel_uses = [] {
    using namespace kernels;
    std::array<kernel_use, token::not_equal + 1> of{};
    of[token::plus] = {family::arithmetic, op_plus};
    of[token::minus] = {family::arithmetic, op_minus};
    of[token::times] = {family::arithmetic, op_times};
    of[token::ceiling] = {family::extreme, op_maximum};
    of[token::floor] = {family::extreme, op_minimum};
    of[token::divide] = {family::division};
    // The tokens from less to not_equal have to stand in the order of compare_op, since their
    // distance from less is used as one.
    for (unsigned f = token::less; f <= token::not_equal; ++f)
        of[f] = {family::comparison, std::uint8_t(f - token::less)};
    for (const unsigned f :
         {token::or_, token::and_, token::nor, token::nand, token::power, token::log, token::stile, token::factorial})
        of[f] = {family::logic};
    for (unsigned f = 0; f < of.size(); ++f) of[f].truth = std::uint8_t(scal_truth_table(f));
    return of;
}();

// Bit 3 - (2x + y) of a truth table is the answer for x and y. Here 0 0 and 0 1 find a 1, 1 0 and
// 1 1 a 0: the inverse of x, whatever y is.
constexpr unsigned not_the_first = 0b1100; // a truth table
constexpr unsigned rows_of_arrays = 5;     // in the tables of comparisons; those of single items stand behind them

// A single number in the narrowest type that has kernels, or in a float.
struct single_item {
    alignas(8) std::uint8_t data[8];
    element_type type;

    explicit single_item(double v, bool as_float = false) {
        // 5 becomes an int8 and 300 an int16, while 0.5 and 1e10 stay floats, as does NaN, which
        // fails the comparisons. Four bytes are stored even for a narrow type, so a kernel can
        // also read the number as a wider whole one.
        if (!as_float && v >= INT32_MIN && v <= INT32_MAX && v == std::int32_t(v)) {
            const std::int32_t whole = std::int32_t(v);
            type = type_for_number(whole);
            std::memcpy(data, &whole, sizeof whole); // the low bytes come first
        } else {
            type = float64;
            std::memcpy(data, &v, sizeof v);
        }
    }
};

// Items end within a word, but the whole word belongs to the pocket. Kernels are quicker with whole words, and what
// they make of the rest is wiped out: it stays 0, and never overflows. Boolean results are left as they are: behind the
// last bit of a Boolean array anything may stand. Two arrays of one type need no wiping, since 0 and 0 make 0.
inline word to_end_of_word(element_type widest, word count) {
    // Five int16 items are rounded up to 8, which is two words. The widest type has to be given:
    // rounding by int8 would run beyond the last word of an int32 array.
    const word items_in_word = 64 >> info_of(widest).log2_bits;
    return (count + items_in_word - 1) & -items_in_word;
}
inline void wipe_rest(void* items, element_type type, word count) {
    const word bits = count << info_of(type).log2_bits;
    // Three int16 items take 48 bits, so the low 48 bits of the word are kept: they hold the first
    // items, as the low bytes come first.
    if (bits % 64 != 0) static_cast<word*>(items)[bits / 64] &= ~(~word(0) << bits % 64);
}

// read() turns an array of one item into its number and leaves the array null, so from then on a
// null array means a number, whatever shape it had. The count, the type and the pointer can be
// relied on after read() has answered true.
struct read_argument {
    scal_argument from{};
    pocket* array = nullptr; // null: a single item
    element_type type = float64;
    double number = 0;
    word count = 1;

    explicit read_argument(double n) : number(n) {}
    explicit read_argument(scal_argument a) : from(a) {}
    // False: kernels know no such items.
    bool read() {
        pocket* const p = from.array->get();
        type = p->element();
        if (!p->is_plain() || !(known_types >> unsigned(type) & 1)) return false;
        count = p->rank() == 1 ? p->shape()[0] : p->item_count();
        if (count == 1)
            number = scal_first_number(p);
        else
            array = p;
        return true;
    }
    bool is_text() const { return is_character(type); }
    const std::uint8_t* data() const { return array->data(); }

  private:
    static constexpr unsigned known_types = 1u << unsigned(boolean) | 1u << unsigned(int8) | 1u << unsigned(int16) |
                                            1u << unsigned(int32) | 1u << unsigned(float64) | 1u << unsigned(wchar8) |
                                            1u << unsigned(wchar16) | 1u << unsigned(wchar32);
};

class kernel_application {
    const unsigned function;
    const kernel_use use;
    read_argument left, right;
    // It points at a member of this object, so a copy of the object would still point into the
    // first one.
    read_argument* many; // whose shape the result takes
    word count;

    bool both_many() const { return left.array && right.array; }
    bool number_is_left() const { return many == &right; } // if there is one
    bool conform() const {
        // The length of a vector is its count, so beyond equal counts just the higher ranks need a
        // look at the shape.
        const unsigned rank = left.array->rank();
        if (left.count != right.count || rank != right.array->rank()) return false;
        return rank == 1 || std::equal(left.array->shape(), left.array->shape() + rank, right.array->shape());
    }

    // A result of this type in its register. A spare argument that nobody else holds may give its own pocket.
    std::uint8_t* new_result(element_type type, bool reuse = false) {
        // Right is asked before left. The reused pocket is still read as an argument while the
        // kernel writes over it, so reuse is for work that can't be handed to the general road
        // afterwards.
        if (reuse)
            for (read_argument* const o : {&right, &left})
                if (o->array && o->type == type && o->from.spare && pock_is_private(o->array)) {
                    // The holder is emptied by hand, without giving up the pocket, which belongs
                    // to the result register from now on.
                    o->from.array->bits = 0;
                    reg.result.set(o->array);
                    o->array->type &= ~(type_flag::squeezed | type_flag::keep_type);
                    return o->array->data();
                }
        const unsigned rank = many->array->rank();
        pocket* const made =
            rank == 1 && count <= short_vector::longest ? short_vector::make(type, count) : pock_new(type, rank, count);
        for (read_argument* const o : {&right, &left}) // they may have moved
            if (o->array) o->array = o->from.array->get();
        if (rank > 1) std::copy_n(many->array->shape(), rank, made->shape());
        reg.result.set(made);
        return made->data();
    }
    bool take_as_result(read_argument& o) {
        // A spare argument is moved, which leaves its holder empty; one that is still needed
        // elsewhere is shared.
        reg.result.set(o.from.spare ? std::exchange(*o.from.array, held{}) : pock_share(*o.from.array));
        return true;
    }
    bool fill_with(const single_item& one) {
        std::uint8_t* const out = new_result(one.type);
        const unsigned bytes = info_of(one.type).bytes;
        for (word i = 0; i < count; ++i) std::memcpy(out + i * bytes, one.data, bytes);
        return true;
    }
    bool fill_with(bool value) {
        std::memset(new_result(boolean), value ? 0xFF : 0, (count + 7) / 8);
        return true;
    }

    // The kernel's work on each share. Arrays are given by the bits of an item, single items by 0.
    struct area {
        const std::uint8_t* data;
        unsigned bits;
        area(const read_argument& o) : data(o.data()), bits(1u << info_of(o.type).log2_bits) {}
        area(const single_item& one) : data(one.data), bits(0) {}
        // Bits are reached by whole bytes, so a share of a Boolean array has to begin at a
        // multiple of 8. In an int16 array item 100 stands 200 bytes on; a single item has the
        // step 0 and stays where it is.
        const std::uint8_t* at(word i) const { return data + i * bits / 8; }
    };
    bool run(kernels::arith_kernel kernel, area first, area second) {
        std::uint8_t* const out = reg.result->data();
        const element_type type = reg.result->element();
        if (count <= short_vector::longest) {
            // The result is at least as wide as the arguments, so its type decides how far to
            // round.
            const bool fits = kernel(out, first.data, second.data, to_end_of_word(type, count));
            wipe_rest(out, type, count);
            return fits;
        }
        const unsigned bits = 1u << info_of(type).log2_bits;
        return scal_in_shares(count,
                              [&](word i, word n) { return kernel(out + i * bits / 8, first.at(i), second.at(i), n); });
    }
    bool run(kernels::compare_kernel kernel, area first, area second, double tolerance) {
        std::uint8_t* const out = reg.result->data();
        if (count <= short_vector::longest) {
            // The result consists of bits here, so the arguments decide the rounding. A single
            // item isn't stepped through and doesn't count.
            const element_type widest = both_many() ? std::max(left.type, right.type) : many->type;
            kernel(out, first.data, second.data, to_end_of_word(widest, count), tolerance);
            return true;
        }
        return scal_in_shares(count, [&](word i, word n) {
            kernel(out + i / 8, first.at(i), second.at(i), n, tolerance);
            return true;
        });
    }

    // Whole numbers that don't fit their type go on in the next wider one; decimals take the place of floats.
    bool compute(element_type type, bool in_place, kernels::arith_kernel kernel, kernels::arith_kernel widening,
                 const auto& first, const auto& second) {
        // Whole numbers get a pocket of their own, since the arguments are needed again if
        // something overflows. Floats may write over an argument: an exception ends in an error,
        // and nothing is computed twice. The data pointers are taken after this call, because
        // making a pocket may move the arguments.
        new_result(type, in_place || type == float64);
        // Clears what earlier work left behind, so that what is found afterwards comes from this
        // kernel.
        if (type == float64) scal_take_fp_exceptions();
        if (run(kernel, first, second)) {
            if (type == float64 && !in_place && scal_take_fp_exceptions()) err_signal(err::domain);
            return true;
        }
        reg.result.release();
        if (type == int32 && decimal_arithmetic()) return false;
        // 100+100 doesn't fit int8 and is computed again as int16. Two int8 items can't exceed
        // that even in a product, ¯128×¯128 being 16384. From int32 the next step is float64.
        new_result(wider(type));
        return run(widening, first, second);
    }

    bool combine_arrays() {
        auto op = kernels::arith_op(use.operation);
        const read_argument *first = &left, *second = &right;
        // The tables want the narrower type first. int16 minus int8 is therefore turned round and
        // given to the reversed minus; the other functions that come here don't mind the order.
        if (first->type > second->type) {
            std::swap(first, second);
            if (op == kernels::op_minus) op = kernels::op_reversed_minus;
        }
        // The first index counts from Boolean and the second from int8. Two Boolean arrays have no
        // place here; they go to bits().
        const unsigned t1 = unsigned(first->type) - unsigned(boolean), t2 = kernel_row(second->type);
        const bool always_fits = use.is == family::extreme || second->type == float64;
        const kernels::arith_kernel widening = always_fits ? nullptr : kern_table.direct_widen[op][t1][t2];
        return compute(second->type, use.is == family::extreme, kern_table.direct[op][t1][t2], widening, *first,
                       *second);
    }

    bool combine_with(double v) {
        kernels::single_op op = function == token::times ? kernels::op_single_times : kernels::op_single_plus;
        // Array minus v is computed as -v plus the array. As v is a double, ¯2147483648 can be
        // negated, too, and then counts as a float.
        if (function == token::minus) {
            if (number_is_left())
                op = kernels::op_single_reversed_minus;
            else
                v = -v;
        }
        // Adding 0 or multiplying by 1 changes no item, so the array itself becomes the result. 0
        // minus the array doesn't qualify, since its operation is the reversed minus.
        if ((op == kernels::op_single_plus && v == 0) || (op == kernels::op_single_times && v == 1))
            return take_as_result(*many);
        const single_item one(v);
        const auto& kernel = kern_table.single_arith[op][kernel_row(one.type)][kernel_row(many->type)];
        return compute(std::max(one.type, many->type), false, kernel[0], kernel[1], one, *many);
    }

    // ⌈ and ⌊ with a number beyond the range of the array's type need no comparison.
    bool limit(double v, const single_item& one) {
        const bool maximum = function == token::ceiling;
        const unsigned variant = kernel_row(many->type);
        const auto& kernels = kern_table.single_maxmin[!maximum];
        // A fraction makes floats even of a whole array, which has separate kernels for this. Just
        // a float array can lend its pocket then, since the result's type has to match.
        if (many->type == float64 || v != std::floor(v)) {
            constexpr unsigned with_float = 4; // their kernels stand behind the others
            new_result(float64, true);
            return run(kernels[many->type == float64 ? variant : variant + with_float], single_item(v, true), *many);
        }
        // With int8 items 300⌈ gives 300 everywhere and 300⌊ the array itself; with ¯300 it is the
        // other way round.
        if (one.type > many->type) return (v > 0) == maximum ? fill_with(one) : take_as_result(*many);
        new_result(many->type, true);
        // The number may be narrower than the items, but its stored bytes can be read at the width
        // of the array.
        return run(kernels[variant], one, *many);
    }

    bool compare_arrays() {
        auto op = kernels::compare_op(use.operation);
        const read_argument *first = &left, *second = &right;
        if (first->type > second->type) {
            std::swap(first, second);
            // Exchanging the sides turns < into >, while = stays as it is.
            op = kernels::mirror(op);
        }
        const auto& kernels = kern_table.compare[op][unsigned(first->type) - unsigned(boolean)];
        new_result(boolean);
        return run(kernels[kernel_row(second->type)], *first, *second, second->type == float64 ? quad_ct() : 0);
    }
    const auto& kernels_against(const single_item& one) const {
        const auto written = kernels::compare_op(use.operation);
        // The kernels have the single item on the left, so array<5 is looked up as 5>array. Its
        // rows stand behind the five for arrays.
        const kernels::compare_op op = number_is_left() ? written : kernels::mirror(written);
        return kern_table.compare[op][rows_of_arrays + kernel_row(one.type)];
    }
    bool compare_with(const single_item& one) {
        new_result(boolean);
        // Without a float on either side the comparison is exact, whatever ⎕CT says.
        const double tolerance = std::max(one.type, many->type) == float64 ? quad_ct() : 0;
        return run(kernels_against(one)[kernel_row(many->type)], one, *many, tolerance);
    }
    // Exceptions leave the operation to the general road, which knows what a division by nearly nothing means. With a
    // single larger divisor they are errors there, too: so the quotients may overwrite the argument.
    bool divide(kernels::divide_form form, element_type l, element_type r, const auto& dividend, const auto& divisor) {
        const bool whole = std::max(l, r) != float64, zero = quad_div();
        // Dividing by 2.5 may write over the dividend, because an exception then ends in an error.
        // With 1e-15 the dividend is kept, as the general road may still need it.
        const bool fails_for_good = form == kernels::divide_single_right && std::fabs(right.number) > 1e-14;
        double* const out = reinterpret_cast<double*>(new_result(float64, fails_for_good));
        const area x(dividend), y(divisor);
        scal_take_fp_exceptions();
        scal_in_shares(count, [&](word i, word n) {
            kern_table.divide[form][kernel_row(l)][kernel_row(r)](out + i, x.at(i), y.at(i), n, zero);
            return true;
        });
        if (scal_take_fp_exceptions()) {
            // For whole numbers on both sides an exception is reported at once as a division by
            // zero; the smallness of a float divisor plays no part there.
            if (whole) err_signal(err::domain, why::divide_by_zero);
            if (fails_for_good) err_signal(err::domain);
            reg.result.release();
            return false;
        }
        pock_squeeze(reg.result.get());
        return true;
    }
    bool divide_arrays() {
        if (std::min(left.type, right.type) == boolean || decimal_arithmetic()) return false;
        return divide(kernels::divide_arrays, left.type, right.type, left, right);
    }
    bool divide_with(const single_item& one) {
        if (decimal_arithmetic()) return false;
        if (number_is_left()) return divide(kernels::divide_single_left, one.type, right.type, one, right);
        return divide(kernels::divide_single_right, left.type, one.type, left, one);
    }

    // ---- Booleans ----

    static word words_of(word bits) { return (bits + 63) / 64; }

    // Whether some position has both bits set, the first one as it is or inverted.
    bool bits_meet(const read_argument& first, const read_argument& second, bool invert) const {
        const word *const l = first.array->data<word>(), *const r = second.array->data<word>();
        const word flip = invert ? ~word(0) : 0, last = count / 64;
        for (word i = 0; i < last; ++i)
            if ((l[i] ^ flip) & r[i]) return true;
        // Items stand from the top bit of a byte downwards. Swapping the bytes puts the first item
        // on top of the word; for a count of 70, shifting right by 58 leaves the 6 items that
        // belong to the array and drops whatever stands behind them. A rest of 0 must not get
        // here, as there is no further word to read.
        const unsigned rest = count % 64;
        return rest != 0 && __builtin_bswap64((l[last] ^ flip) & r[last]) >> (64 - rest) != 0;
    }

    bool combine_bits(unsigned truth) {
        word* const out = reinterpret_cast<word*>(new_result(boolean, true));
        kern_table.bool_pair[truth](out, left.array->data<word>(), right.array->data<word>(), words_of(count));
        return true;
    }

    // Sums and differences stay boolean when their values allow it.
    bool add_bits(bool subtract) {
        // If 1 nowhere meets 1, OR is the sum; if 0 nowhere meets a 1 on the right, the difference
        // is 1 just for 1-0. Otherwise the result needs int8, for a 2 or a ¯1.
        if (!bits_meet(left, right, subtract)) return combine_bits(subtract ? 0b0010 : 0b0111);
        constexpr std::int8_t both[2] = {0, 1};
        constexpr word stretch = 8192; // the second kernel finds what the first one wrote in the cache
        std::uint8_t* const out = new_result(int8);
        const auto combine = kern_table.direct[use.operation][0][0];
        // The right bits are spread out as 0 and 1 in the result, which then serves as the second
        // argument and is overwritten. A stretch is a multiple of 8, so i / 8 is exact. The values
        // lie between ¯1 and 2, so the kernel's answer about overflow isn't needed.
        for (word i = 0; i < count; i += stretch) {
            const word n = std::min(stretch, count - i);
            kern_table.bool_select[0](out + i, right.data() + i / 8, both, n);
            combine(out + i, left.data() + i / 8, out + i, n);
        }
        return true;
    }

    // Where 1 meets 0 a quotient or logarithm does not exist.
    bool divide_bits(std::uint32_t message) {
        // Refuses 1 on the left with 0 on the right: 1÷0, or the logarithm of 0 to base 1. For the
        // other pairs the result is 1 where both bits are equal, so 0÷0 is 1.
        if (bits_meet(right, left, true)) err_signal(err::domain, message);
        return combine_bits(0b1001);
    }

    bool bits() {
        switch (function) {
        case token::plus:
        case token::minus: return add_bits(function == token::minus);
        // With ⎕DIV set, dividing by 0 gives 0, even for 0÷0; that leaves 1 just for 1÷1, which is
        // AND.
        case token::divide: return quad_div() ? combine_bits(0b0001) : divide_bits(why::divide_by_zero);
        case token::log: return divide_bits(0);
        default: return combine_bits(use.truth);
        }
    }

    // Bits meet a number in two ways: both answers are computed, and the bits choose.

    bool choose_truth(bool of_zero, bool of_one) {
        // Equal answers fill the result, 0 and 1 are the bits themselves, and 1 and 0 are their
        // inverse.
        if (of_zero == of_one) return fill_with(of_one);
        if (of_one) return take_as_result(*many);
        word* const out = reinterpret_cast<word*>(new_result(boolean, true));
        const word* const bits = many->array->data<word>();
        kern_table.bool_pair[not_the_first](out, bits, bits, words_of(count));
        return true;
    }
    bool choose_number(double of_zero, double of_one) {
        if ((of_zero == 0 || of_zero == 1) && (of_one == 0 || of_one == 1))
            return choose_truth(of_zero != 0, of_one != 0);
        // 300 plus bits offers 300 and 301, both int16. 2147483647 plus bits offers one whole
        // number and one float, so both have to be stored as floats.
        const element_type type = std::max(single_item(of_zero).type, single_item(of_one).type);
        if (type == float64 && decimal_arithmetic()) return false;
        const single_item zero(of_zero, type == float64), one(of_one, type == float64);
        alignas(16) std::uint8_t pair[16];
        const unsigned bytes = info_of(type).bytes; // whole numbers are there in every width
        std::memcpy(pair, zero.data, bytes);
        std::memcpy(pair + bytes, one.data, bytes);
        std::uint8_t* const out = new_result(type);
        // Widths of 1, 2, 4 and 8 bytes select the kernels 0 to 3.
        kern_table.bool_select[__builtin_ctz(bytes)](out, many->data(), pair, count);
        return true;
    }
    static double combined(unsigned function, double x, double y) {
        switch (function) {
        case token::plus: return x + y;
        case token::minus: return x - y + 0.0; // no ¯0
        case token::times: return x * y + 0.0;
        case token::ceiling: return std::max(x, y);
        default: return std::min(x, y);
        }
    }
    bool bits_with(double v, const single_item& one) {
        switch (use.is) {
        case family::arithmetic:
        case family::extreme:
            if (number_is_left()) return choose_number(combined(function, v, 0), combined(function, v, 1));
            return choose_number(combined(function, 0, v), combined(function, 1, v));
        case family::comparison: {
            constexpr std::int8_t bits[] = {0, 1};
            std::uint8_t answers;
            // The two possible bits are compared as an array of two items, with the same direction
            // and tolerance as a longer one. The answer for 0 comes back in the top bit, the one
            // for 1 in the next.
            kernels_against(one)[kernel_row(int8)](&answers, one.data, bits, std::size(bits),
                                                   one.type == float64 ? quad_ct() : 0);
            return choose_truth(answers >> 7, answers >> 6 & 1);
        }
        case family::logic: {
            if (use.truth == 0 || (v != 0 && v != 1)) return false;
            // OR is 0b0111: with 1 on the left both answers are 1 and the result is filled; with 0
            // they are 0 and 1, and the array itself is the result.
            const auto answer = [&](unsigned x, unsigned y) { return use.truth >> (3 - (x << 1 | y)) & 1; };
            const unsigned bit = v != 0;
            if (number_is_left()) return choose_truth(answer(bit, 0), answer(bit, 1));
            return choose_truth(answer(0, bit), answer(1, bit));
        }
        default: return false;
        }
    }

    // Characters of one type compare like whole numbers.
    bool compare_texts() {
        if (left.type != right.type || !left.is_text() || !right.is_text()) return false;
        if (function != token::equal && function != token::not_equal) return false;
        const auto width = unsigned(left.type) - unsigned(wchar8);
        // Only = and ≠ come this far, and for them it doesn't matter that codes are read as signed
        // numbers. The change concerns these descriptions; the pockets keep their type.
        left.type = right.type = element_type(unsigned(int8) + width);
        return both_many() ? compare_arrays()
                           : compare_with(single_item(number_is_left() ? left.number : right.number));
    }

    bool arrays() {
        if (std::max(left.type, right.type) == float64 && decimal_arithmetic()) return false;
        switch (use.is) {
        case family::arithmetic:
        case family::extreme: return combine_arrays();
        case family::comparison: return compare_arrays();
        case family::division: return divide_arrays();
        default: return false;
        }
    }
    bool with_number(double v) {
        const single_item one(v);
        if (std::max(one.type, many->type) == float64 && decimal_arithmetic()) return false;
        if (many->type == boolean) return bits_with(v, one);
        switch (use.is) {
        case family::arithmetic: return combine_with(v);
        case family::extreme: return limit(v, one);
        case family::comparison: return compare_with(one);
        case family::division: return divide_with(one);
        default: return false;
        }
    }

  public:
    kernel_application(unsigned function, read_argument x, read_argument y)
        : function(function), use(kernel_uses[function]), left(x), right(y), many(right.array ? &right : &left),
          count(many->count) {}

    bool run() {
        // Empty arguments, two single items and shapes that differ are left to the general road.
        // Text is looked at before numbers, so that a character never reaches arithmetic.
        if (count <= 1 || (both_many() && !conform())) return false;
        if (left.is_text() || right.is_text()) return compare_texts();
        if (both_many()) return std::max(left.type, right.type) == boolean ? bits() : arrays();
        return with_number(number_is_left() ? left.number : right.number);
    }
};

inline bool may_have_kernel(unsigned function, scal_argument argument) {
    // Asked before the arguments are read: ∧ between two arrays of whole numbers, for instance, is
    // turned away here.
    const family is = kernel_uses[function].is;
    return is > family::logic || (is == family::logic && argument.array->get()->element() == boolean);
}

// ---- Short vectors ----

// `compute` writes the items, or answers false when one doesn't fit the type: then there is no vector. The same after
// an exception, which is a matter for the general road.
template <class Compute> inline pocket* make_vector(element_type type, word count, const Compute& compute) {
    pocket* const made = short_vector::make(type, count);
    // Whole numbers report a misfit through the answer of compute; from float64 on the exceptions
    // count as well. Either way the new pocket is freed before null is returned.
    const bool may_raise = type >= float64;
    if (may_raise) scal_take_fp_exceptions();
    const bool fits = compute(short_vector::items(made));
    if (fits && !(may_raise && scal_take_fp_exceptions())) return made;
    ws_free(made);
    return nullptr;
}
template <class Compare> inline pocket* make_bits(word count, const Compare& compare) {
    pocket* const made = short_vector::make(boolean, count);
    compare(reinterpret_cast<std::uint8_t*>(short_vector::items(made)));
    return made;
}

// Where the kernels for two vectors of whole numbers stand, by function and type. Null: it takes more steps.
constexpr unsigned whole_types = 3;
constexpr auto whole_kernels = [] {
    // Addresses of table entries are kept rather than the kernels, so a call uses what the table
    // holds at that moment. The first index counts from Boolean and the second from int8: row + 1
    // and row mean the same type.
    std::array<std::array<const kernels::arith_kernel*, whole_types>, kernel_uses.size()> of{};
    for (unsigned f = 0; f < of.size(); ++f)
        for (unsigned row = 0; row < whole_types; ++row)
            if (kernel_uses[f].is == family::arithmetic || kernel_uses[f].is == family::extreme)
                of[f][row] = &kern_table.direct[kernel_uses[f].operation][row + 1][row];
    return of;
}();

// The answers are in the next wider type.
[[gnu::noinline]] pocket* widen_vectors(unsigned function, const held& left, const held& right) {
    // This follows a failed attempt in int8 or int16; int32 doesn't come here. Rounding goes by
    // the wider type: five int8 items are taken as 8, which fill two words of int16 but one of
    // int8.
    const unsigned row = kernel_row(left->element());
    const word count = left->shape()[0];
    const element_type type = wider(left->element());
    return make_vector(type, count, [&](word* out) {
        return kern_table.direct_widen[kernel_uses[function].operation][row + 1][row](
            out, short_vector::items(left), short_vector::items(right), to_end_of_word(type, count));
    });
}

// Vectors of one kind and length.
[[gnu::noinline]] pocket* combine_vectors(unsigned function, const held& left, const held& right) {
    using short_vector::items;
    const pocket* const a = left.get();
    const word count = a->shape()[0];
    const kernel_use use = kernel_uses[function];
    const element_type type = a->element();
    const unsigned row = kernel_row(type);
    // Bits need no care behind the last item, so whole words are combined and nothing is wiped.
    if (type == boolean && use.truth != 0) {
        pocket* const made = short_vector::make(boolean, count);
        kern_table.bool_pair[use.truth](items(made), items(left), items(right), (count + 63) / 64);
        return made;
    }
    // 3J4+1J2 is 3+1 and 4+2, so the items are treated as twice as many floats. Each float fills a
    // word, which leaves nothing to round.
    if (type == cmpx && (function == token::plus || function == token::minus)) // part by part
        return make_vector(cmpx, count, [&](word* out) {
            constexpr unsigned floats = kernel_row(float64);
            return kern_table.direct[use.operation][floats + 1][floats](out, items(left), items(right), 2 * count);
        });
    // Logic and division stand before comparison in the order of families, so one test turns both
    // away.
    if (row > kernel_row(float64) || use.is < family::comparison || (type == float64 && decimal_arithmetic()))
        return nullptr;
    if (use.is == family::comparison)
        return make_bits(count, [&](std::uint8_t* out) {
            kern_table.compare[use.operation][row + 1][row](out, items(left), items(right), to_end_of_word(type, count),
                                                            type == float64 ? quad_ct() : 0);
        });
    return make_vector(type, count, [&](word* out) {
        return kern_table.direct[use.operation][row + 1][row](out, items(left), items(right),
                                                              to_end_of_word(type, count));
    });
}

// A number and bits, which make two answers by turns.
[[gnu::noinline]] pocket* combine_with_bits(unsigned function, const held& bits, std::int64_t number,
                                            bool number_is_left) {
    constexpr word most_bits = 64;
    const word count = bits->shape()[0];
    const auto answer = [=](std::int64_t bit) {
        if (function == token::times) return number * bit;
        if (function == token::plus) return number + bit;
        return number_is_left ? number - bit : bit - number;
    };
    // 5-1 0 1 has the answers 5 for 0 and 4 for 1, which makes 4 5 4. They are worked out in 64
    // bits, so 2147483647+1 is found not to fit instead of overflowing. For functions outside
    // arithmetic they mean nothing and are discarded by the next test.
    const std::int64_t answers[] = {answer(0), answer(1)};
    const bool fits = answers[0] == std::int32_t(answers[0]) && answers[1] == std::int32_t(answers[1]);
    if (kernel_uses[function].is != family::arithmetic || count > most_bits || !fits) return nullptr;
    const auto fill = [&]<class T>(T* out) {
        const auto* const bytes = reinterpret_cast<const std::uint8_t*>(short_vector::items(bits));
        // Item 0 is the top bit of byte 0, and item 10 is bit 5 of byte 1.
        for (word i = 0; i < count; ++i) out[i] = T(answers[bytes[i / 8] >> (7 - i % 8) & 1]);
        return true;
    };
    const element_type type =
        std::max(type_for_number(std::int32_t(answers[0])), type_for_number(std::int32_t(answers[1])));
    return make_vector(type, count, [&](word* out) {
        if (type == int8) return fill(reinterpret_cast<std::int8_t*>(out));
        if (type == int16) return fill(reinterpret_cast<std::int16_t*>(out));
        return fill(reinterpret_cast<std::int32_t*>(out));
    });
}

} // namespace

// Reads the item at the start of the data. Characters are taken as signed numbers, as the kernels
// take them: the wchar8 code 0xE9 becomes ¯23, and equal characters still give equal numbers.
double scal_number_at(element_type type, const void* data) {
    switch (type) {
    case boolean: return *static_cast<const std::uint8_t*>(data) >> 7;
    case int8:
    case wchar8: return *static_cast<const std::int8_t*>(data);
    case int16:
    case wchar16: return *static_cast<const std::int16_t*>(data);
    case int32:
    case wchar32: return *static_cast<const std::int32_t*>(data);
    default: return *static_cast<const double*>(data);
    }
}

// The common case, whole numbers of one type and length, is done here directly; other short
// vectors of one kind are passed on, and the rest gets null. The left argument has to be a vector,
// since its length is read before anything is checked.
pocket* scal_combine_vectors(unsigned function, const held& left, const held& right) {
    using short_vector::items;
    constexpr word kind = 0xFFF; // the element type, the rank and the class
    const pocket *const a = left.get(), *const b = right.get();
    const word count = a->shape()[0];
    if (((a->type ^ b->type) & kind) != 0 || count != b->shape()[0] || !short_vector::is(a)) return nullptr;
    const unsigned row = kernel_row(a->element());
    if (row >= whole_types || !whole_kernels[function][row]) return combine_vectors(function, left, right);
    // Rows 0, 1 and 2 have items of 1, 2 and 4 bytes, so the row serves as the shift. Five int16
    // items take 10 bytes, rounded up to 16, and the kernel works on 8 items.
    const word bytes = ((count << row) + sizeof(word) - 1) & -sizeof(word), to_end = bytes >> row;
    pocket* const made = short_vector::make(a->type & kind, count, bytes / sizeof(word));
    // The items are found through the holders again, because making the pocket may have moved
    // them; a and b are out of date by now.
    if ((*whole_kernels[function][row])(items(made), items(left), items(right), to_end)) [[likely]]
        return made;
    ws_free(made);
    // After int32 there is no wider whole type, so that overflow is left to the general road.
    return row + 1 == whole_types ? nullptr : widen_vectors(function, left, right);
}

pocket* scal_combine_with(unsigned function, const held& vector, std::int32_t number, bool number_is_left) {
    using short_vector::items;
    const kernel_use use = kernel_uses[function];
    const element_type type = vector->element(), type_of_number = type_for_number(number);
    const unsigned row = kernel_row(type), row_of_number = kernel_row(type_of_number);
    if (type == boolean && short_vector::is(vector.get()))
        return combine_with_bits(function, vector, number, number_is_left);
    if (!short_vector::is(vector.get()) || row > kernel_row(float64) || use.is < family::comparison ||
        (type == float64 && (use.is == family::extreme || decimal_arithmetic())))
        return nullptr;
    const word count = vector->shape()[0];
    if (use.is == family::comparison) {
        const auto written = kernels::compare_op(use.operation);
        const auto& kernels = kern_table.compare[number_is_left ? written : kernels::mirror(written)];
        // The kernel reads the number at its own narrow width from the address of the int32, which
        // works because the low bytes come first.
        return make_bits(count, [&](std::uint8_t* out) {
            kernels[rows_of_arrays + row_of_number][row](out, &number, items(vector), to_end_of_word(type, count),
                                                         type == float64 ? quad_ct() : 0);
        });
    }
    const auto combine = [&](element_type result, kernels::arith_kernel kernel) {
        return make_vector(result, count, [&](word* out) {
            const bool fits = kernel(out, &number, items(vector), to_end_of_word(result, count));
            // The kernel has also combined the number with the zeros behind the last item: 5 plus
            // a vector would leave fives there.
            wipe_rest(out, result, count);
            return fits;
        });
    };
    if (use.is == family::extreme) {
        const bool minimum = use.operation == kernels::op_minimum;
        // 300 with int8 items gets null here, as the kernel reads the number in the type of the
        // vector.
        return type_of_number > type ? nullptr : combine(type, kern_table.single_maxmin[minimum][row]);
    }
    // Vector minus number becomes an addition. It takes a new call because the number may change
    // its type: ¯128 is an int8, 128 an int16. ¯2147483648 has no opposite in int32 and is left to
    // the general road.
    if (function == token::minus && !number_is_left)
        return number == INT32_MIN ? nullptr : scal_combine_with(token::plus, vector, -number, true);
    kernels::single_op operation = function == token::times ? kernels::op_single_times : kernels::op_single_plus;
    if (function == token::minus) operation = kernels::op_single_reversed_minus;
    const element_type widest = std::max(type, type_of_number);
    const auto& kernels = kern_table.single_arith[operation][row_of_number][row];
    if (pocket* const made = combine(widest, kernels[0])) return made;
    // 100 plus an int8 item of 100 needs int16, so whole types below int32 get a second attempt.
    // If that fails, too, the answer is null.
    return widest >= int32 ? nullptr : combine(wider(widest), kernels[1]);
}

// Wider texts and characters above 255 get null. The function must be = or ≠: its operation is
// used without a look at its family, and codes from 128 on are compared as negative numbers, which
// keeps equality but not order.
pocket* scal_compare_text(unsigned function, const held& vector, std::int32_t character) {
    if (!short_vector::is(vector.get()) || vector->element() != wchar8 || character > UINT8_MAX) return nullptr;
    const word count = vector->shape()[0];
    const auto code = std::int8_t(character); // characters compare like whole numbers of their size
    return make_bits(count, [&](std::uint8_t* out) {
        kern_table.compare[kernel_uses[function].operation][rows_of_arrays][0](out, &code, short_vector::items(vector),
                                                                               to_end_of_word(int8, count), 0);
    });
}

pocket* scal_map_vector(unsigned function, const held& vector) {
    // Negation is 0 minus the vector, so ¯128 among int8 items becomes 128 by way of the wider
    // type.
    if (function == token::minus) return scal_combine_with(token::minus, vector, 0, true);
    if (function != token::tilde || !short_vector::is(vector.get()) || vector->element() != boolean) return nullptr;
    const word count = vector->shape()[0];
    pocket* const made = short_vector::make(boolean, count);
    const word* const bits = short_vector::items(vector);
    kern_table.bool_pair[not_the_first](short_vector::items(made), bits, bits, (count + 63) / 64);
    return made;
}

bool scal_by_kernel(unsigned function, scal_argument left, scal_argument right) {
    // One suitable argument is enough at this point, since bits may meet a number; the exact types
    // are sorted out after reading.
    if (!may_have_kernel(function, left) && !may_have_kernel(function, right)) return false;
    read_argument x(left), y(right);
    return x.read() && y.read() && kernel_application(function, x, y).run();
}

bool scal_by_kernel(unsigned function, scal_argument array, double number, bool number_is_left) {
    if (!may_have_kernel(function, array)) return false;
    read_argument many(array);
    // The number needs no read(): it has a null array and a count of 1 from the start.
    const read_argument one(number);
    if (!many.read()) return false;
    return (number_is_left ? kernel_application(function, one, many) : kernel_application(function, many, one)).run();
}

} // namespace zalvor
