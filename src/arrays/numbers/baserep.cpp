/*
 * Turns digits into numbers (⊥) and numbers into digits (⊤) for given radices. Each entry point
 * settles the result's shape and the empty cases first, then brings the arguments to one element
 * type and runs a typed loop. ⊥ tries int32 with one running value per column, and starts again
 * with weights in a floating type if a value outgrows it. ⊤ writes the numbers into the last row
 * of digits and divides upward from there. Arithmetic errors gather as flags, which are cleared
 * before the weights and divisions and become a DOMAIN ERROR after them.
 */
#include "arrays/numbers/baserep.h"

#include "arrays/mixed.h"
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "core/exec.h"
#include "memory/heap/long_work.h"
#include "memory/heap/stretches.h"
#include "memory/values/movs.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "numeric/fphelp.h"
#include "numeric/z.h"
#include "scalar/scalsource.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <cmath>
#include <memory>

namespace zalvor {

namespace {

using enum element_type;

// The type in which the numbers of both arguments are computed.
element_type common_type() {
    const element_type left = reg.left->element(), right = reg.right->element();
    if (left == cmpx || right == cmpx) return cmpx;
    // The comparison relies on the integer types, Booleans included, coming first in element_type.
    // For other real numbers decimal_arithmetic() decides, not the type in which they are stored.
    if (left <= int32 && right <= int32) return int32;
    return decimal_arithmetic() ? decf_bid : float64;
}
element_type float_type() { return decimal_arithmetic() ? decf_bid : float64; }

void require_numbers() {
    if (!reg.left->is_numeric() || !reg.right->is_numeric()) err_signal(err::domain);
    // Whole numbers stored in a wider type can shrink here, so that common_type finds integers.
    pock_squeeze(reg.left.get());
    pock_squeeze(reg.right.get());
}

void convert_arguments(element_type type) {
    for (slot* const s : {&reg.left, &reg.right})
        if (s->get()->element() != type) pock_coerce_slot(*s, type);
}

void clear_exceptions() {
    scal_take_fp_exceptions();
    dec_take_errors();
}
void refuse_exceptions() {
    // The single | takes the flags from both sources, so that none is left for a later call.
    if (scal_take_fp_exceptions() | dec_take_errors()) err_signal(err::domain);
}

// ---- ⊥ ----

struct decode_layout {
    // radices counts the numbers in one row of the left argument, digits is the length of the
    // right argument's first axis, and columns the items in each of its places.
    word radix_rows, radices, digits, columns;
};

// The digits in order: visit(place, column, digits, count) for runs that lie within one place, until it answers false.
template <class T, class Visit>
bool each_run_of_digits(element_type type, const decode_layout& l, word first_place, word end_place, Visit&& visit) {
    word place = first_place, column = 0;
    // A stretch need not end with a row, so column lives on between calls. With 5 columns a
    // stretch of 8 gives 5 digits of one place and 3 of the next, and the following stretch goes
    // on at column 3.
    const auto divide_up = [&](const T* digits, word, word count) {
        for (word run; count != 0; count -= run, digits += run) {
            run = std::min(count, l.columns - column);
            if (!visit(place, column, digits, run)) return false;
            column += run;
            if (column == l.columns) {
                column = 0;
                ++place;
            }
        }
        return true;
    };
    return scal_in_stretches<T>(reg.right, type, first_place * l.columns, end_place * l.columns, divide_up);
}

// A row of radices may be one number that serves every place; the first radix is never used.
bool decode_whole(const decode_layout& l) {
    const std::int32_t* radix = reg.left->data<std::int32_t>();
    std::int32_t* out = reg.result->data<std::int32_t>();
    const auto take_in = [&](word place, word column, const std::int32_t* x, word count) {
        std::int32_t* const to = out + column;
        if (place == 0) {
            std::copy_n(x, count, to);
            return true;
        }
        // Each place multiplies what came before by its own radix: 1 2 3 in 24 60 60 runs 1, 1 ×
        // 60 + 2 = 62, 62 × 60 + 3 = 3723. A product of two int32 numbers plus a third fits in 64
        // bits.
        const std::int64_t r = radix[l.radices == 1 ? 0 : place];
        bool fits = true;
        for (word j = 0; j < count; ++j) {
            const std::int64_t value = to[j] * r + x[j];
            fits &= value == std::int32_t(value);
            to[j] = std::int32_t(value);
        }
        return fits;
    };
    for (word row = 0; row < l.radix_rows; ++row, radix += l.radices, out += l.columns)
        if (!each_run_of_digits<std::int32_t>(int32, l, 0, l.digits, take_in)) return false;
    return true;
}

template <class T> void decode_by_weights(const decode_layout& l) {
    const element_type type = reg.result->element();
    const T* radix = reg.left->data<T>();
    T* out = reg.result->data<T>();
    const auto weight = std::make_unique_for_overwrite<T[]>(l.digits); // weight[i + 1] is that of place i
    const word last = l.digits - 1;
    for (word row = 0; row < l.radix_rows; ++row, radix += l.radices, out += l.columns) {
        ws_in_stretches(last, [&](word start, word end) {
            for (word i = start; i < end; ++i) {
                // Works from the last radix back: 24 60 60 gives weight[2] = 60 and weight[1] =
                // 3600, for places 1 and 0. The last place has weight 1, which is not stored.
                const word k = last - i;
                const T r = radix[l.radices == 1 ? 0 : k];
                weight[k] = i == 0 ? r : r * weight[k + 1];
            }
            refuse_exceptions();
        });
        // The last place comes first because its copy starts the sums to which the others add.
        each_run_of_digits<T>(type, l, last, l.digits, [&](word, word column, const T* x, word count) {
            std::copy_n(x, count, out + column);
            return true;
        });
        each_run_of_digits<T>(type, l, 0, last, [&](word place, word column, const T* x, word count) {
            const T w = weight[place + 1];
            T* const to = out + column;
            // Places of weight 0, such as those to the left of a radix 0, add nothing.
            for (word j = 0; j < count && !is_zero(w); ++j) to[j] = to[j] + x[j] * w;
            return true;
        });
    }
}

// ---- ⊤ ----

// Leaves the digit, which has the sign of the radix, in place of the value. The radix is not 0.
template <class T> T divide(T& value, T radix) {
    std::int32_t quotient = value / radix, digit = value % radix;
    // C++ rounds the quotient toward zero: -7 by 3 gives -2 and digit -1. Digit and radix differ
    // in sign, so the digit becomes 2 and the quotient -3.
    if (digit != 0 && (digit ^ radix) < 0) {
        digit += radix;
        --quotient;
    }
    value = T(digit);
    return T(quotient);
}
template <> double divide(double& value, double radix) {
    constexpr double exact_end = 0x1p53; // a product that reaches it may be rounded, and the digit with it
    const double quotient = value / radix, whole = std::floor(quotient), product = whole * radix;
    // A quotient that comes out whole means digit 0: 1 / 0.1 rounds to 10, whereas the exact
    // remainder would be a tiny negative number. Otherwise fma subtracts a large product without
    // rounding it first.
    if (quotient == whole)
        value = 0;
    else
        value = std::fabs(product) < exact_end ? value - product : std::fma(-whole, radix, value);
    return whole;
}
template <> decimal_value divide(decimal_value& value, decimal_value radix) {
    const decimal_value quotient = value / radix, whole = dec_floor(quotient);
    value = quotient == whole ? dec_zero : value - whole * radix;
    return whole;
}
template <> complex_value divide(complex_value& value, complex_value radix) {
    const complex_value quotient = scal_complex_divide(value, radix, false), whole = scal_complex_floor(quotient, 0);
    value = quotient == whole ? complex_value{0, 0} : value - whole * radix;
    return whole;
}

// The values stand in the last row of digits. Each row keeps the remainders and hands the quotients to the row above.
template <class T> void encode(word radices, word radix_columns, word values) {
    const T* const radix = reg.left->data<T>();
    T* const out = reg.result->data<T>();
    // The result runs by digit, then by column of radices, then by value, so the next higher place
    // lies one row earlier.
    const word row = radix_columns * values;
    for (word column = 0; column < radix_columns; ++column)
        for (word i = radices; i-- != 0;) {
            const T r = radix[i * radix_columns + column];
            T *const digits = out + i * row + column * values, *const quotients = digits - row;
            if (is_zero(r)) { // takes all that is left
                // The value stays as the digit and leaves nothing for the rows above: 3723 in
                // radices 60 0 60 gives 0 62 3.
                for (word above = i; above-- != 0;) std::fill_n(out + above * row + column * values, values, T());
                break;
            }
            ws_in_stretches(values, [=](word start, word end) {
                // The first row has none above it, so its quotient is dropped: 90000 in 24 60 60
                // gives 1 0 0.
                if (i == 0)
                    for (word j = start; j < end; ++j) divide(digits[j], r);
                else
                    for (word j = start; j < end; ++j) quotients[j] = divide(digits[j], r);
            });
        }
}

// Whole numbers in radix 2 are there already, bit by bit.
void encode_bits(word radices, word values) {
    const std::int32_t* const x = reg.right->data<std::int32_t>();
    std::uint8_t* const out = reg.result->data();
    word at = 0;
    std::uint8_t bits = 0;
    for (word i = radices; i-- != 0;) {
        // Places beyond the 32nd from the end repeat the sign bit, as the digits of a negative
        // number do in radix 2.
        const unsigned shift = unsigned(std::min<word>(i, 31));
        ws_in_stretches(values, [&](word start, word end) {
            for (word j = start; j < end; ++j) {
                // Radices 2 2 2 take 5 by shifts 2, 1 and 0 into bits 1 0 1. The byte runs on from
                // one row to the next, as Booleans are packed without gaps.
                bits = std::uint8_t(bits << 1 | (x[j] >> shift & 1));
                if ((++at & 7) == 0) out[at / 8 - 1] = bits;
            }
        });
    }
    // Items fill a byte from its high end, so a last part such as 101 moves up to 10100000.
    if ((at & 7) != 0) out[at / 8] = std::uint8_t(bits << (8 - (at & 7)));
}

bool all_twos(const pocket* p) {
    if (p->rank() != 1 || p->element() != int8) return false;
    const std::int8_t* const x = p->data<std::int8_t>();
    return std::all_of(x, x + p->item_count(), [](std::int8_t r) { return r == 2; });
}

// Dividing the lowest number by ¯1 needs a wider type.
element_type encode_type() {
    const element_type type = common_type();
    if (type != int32) return type;
    // Apart from that one case, quotients and digits stay within the wider of both types. Booleans
    // are raised to int8, as encode has no form for bits.
    const element_type widest = std::max({reg.left->element(), reg.right->element(), int8});
    const auto lowest = [widest](slot& s) {
        std::int64_t least = 0;
        local_acc x(s, value_type::int32);
        for (word i = 0; i < x.count; ++i) {
            x.next();
            least = std::min<std::int64_t>(least, x.int32);
        }
        return least;
    };
    // The lowest number of the type: for int8 the shift is 24, which leaves -128. It matters only
    // if some radix is negative; lowest answers 0 when there is none.
    const std::int64_t limit = INT32_MIN >> (32 - 8 * info_of(widest).bytes);
    if (lowest(reg.left) == 0 || lowest(reg.right) != limit) return widest;
    return widest == int32 ? float_type() : element_type(unsigned(widest) + 1);
}

} // namespace

action prim_decode() {
    pock_require_array(reg.left);
    pock_require_array(reg.right);
    const pocket *const left = reg.left.get(), *const right = reg.right.get();
    const unsigned left_axes = left->rank() == 0 ? 0 : left->rank() - 1;
    const unsigned right_axes = right->rank() == 0 ? 0 : right->rank() - 1, rank = left_axes + right_axes;
    // A scalar counts as one radix or one digit. The last axis of the left argument meets the
    // first of the right, so shapes 2 3 and 3 4 give 2 4.
    decode_layout l{1, left->rank() == 0 ? 1 : left->shape()[left_axes], right->rank() == 0 ? 1 : right->shape()[0], 1};
    word shape[2 * max_rank];
    std::copy_n(left->shape(), left_axes, shape);
    std::copy_n(right->shape() + 1, right_axes, shape + left_axes);
    const word count = prim_result_count(rank, shape);
    if (left->rank() != 0 && right->rank() != 0 && l.radices != l.digits && l.radices != 1 && l.digits != 1)
        err_signal(err::length, why::mismatched_left_and_right_argument_lengths);
    // This comes before require_numbers, so empty text is accepted too.
    if (left->item_count() == 0 || right->item_count() == 0) { // sums of nothing
        reg.right.set(pock_bool_zero());
        prim_reshape_to(rank, shape);
        return action::act_none;
    }
    require_numbers();
    // The one digit serves every place, so it is multiplied by the sum of the weights: 2 2 2⊥1 is
    // 1 + 2 + 4 = 7.
    if (l.digits == 1 && l.radices != 1)
        return exec_run_apl_source(apl_source::decode_single_digit, "{(+/×\\¯1↓⍤1⊢1,⌽⍺) ∘.× ⊢⌿⍵}");
    l.radix_rows = pock_shape_count(left_axes, shape);
    l.columns = count / l.radix_rows;
    const element_type type = common_type();
    const auto convert = [&l](element_type to) { // the digits are converted on the way, unless they are read again
        if (l.radix_rows > 1)
            convert_arguments(to);
        else if (reg.left->element() != to)
            pock_coerce_slot(reg.left, to);
    };
    convert(type);
    pock_new_shaped(reg.result, type, rank, shape);
    if (type == int32) {
        // The failed attempt has not touched the digits, and the floating types hold any int32
        // exactly, so all is computed again from the start.
        if (decode_whole(l)) return action::act_none;
        convert(float_type());
        pock_new_shaped(reg.result, float_type(), rank, shape);
    }
    clear_exceptions();
    // The retry may have given the result another type than the variable type says.
    switch (reg.result->element()) {
    case float64: decode_by_weights<double>(l); break;
    case cmpx: decode_by_weights<complex_value>(l); break;
    default: decode_by_weights<decimal_value>(l); break;
    }
    refuse_exceptions();
    return action::act_none;
}

action prim_encode() {
    pock_require_array(reg.left);
    // ⍬⊤# is empty, as ⍬⊤0 is: without radices there are no digits.
    if (ns_is_reference(reg.right.value) && reg.left->item_count() == 0) reg.right.set(pock_bool_zero());
    pock_require_array(reg.right);
    const pocket *const left = reg.left.get(), *const right = reg.right.get();
    const unsigned rank = left->rank() + right->rank();
    word shape[2 * max_rank];
    std::copy_n(right->shape(), right->rank(), std::copy_n(left->shape(), left->rank(), shape));
    const word count = prim_result_count(rank, shape), values = right->item_count();
    if (count == 0) {
        pock_new_shaped(reg.result, boolean, rank, shape);
        return action::act_none;
    }
    require_numbers();
    const word radices = left->rank() == 0 ? 1 : shape[0], radix_columns = reg.left->item_count() / radices;
    if (all_twos(reg.left.get()) && reg.right->element() <= int32) {
        pock_coerce_slot(reg.right, int32);
        pock_new_shaped(reg.result, boolean, rank, shape);
        encode_bits(radices, values);
        return action::act_none;
    }
    const element_type type = encode_type();
    convert_arguments(type);
    pock_new_shaped(reg.result, type, rank, shape);
    // The last row holds the values once for each column of radices: with 3 radices, 2 columns and
    // 4 values, the copies start at items 20 and 16 of 24.
    for (word column = 0; column < radix_columns; ++column)
        pock_copy_items(reg.result, count - (column + 1) * values, reg.right, 0, values);
    clear_exceptions();
    switch (type) {
    case int8: encode<std::int8_t>(radices, radix_columns, values); break;
    case int16: encode<std::int16_t>(radices, radix_columns, values); break;
    case int32: encode<std::int32_t>(radices, radix_columns, values); break;
    case float64: encode<double>(radices, radix_columns, values); break;
    case cmpx: encode<complex_value>(radices, radix_columns, values); break;
    default: encode<decimal_value>(radices, radix_columns, values); break;
    }
    refuse_exceptions();
    return action::act_none;
}

} // namespace zalvor
