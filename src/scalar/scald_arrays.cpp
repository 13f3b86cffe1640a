// Two simple arrays for which there is no vector kernel (by_kernel.h) meet in the rows of scalrows.h.
#include "scalar/scald_arrays.h"

#include "codes/err.h"
#include "codes/handlers.h"
#include "codes/messages/general_messages.h"
#include "kernels/kern_table.h"
#include "memory/values/movs.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "numeric/fphelp.h"
#include "scalar/by_kernel.h"
#include "scalar/by_range.h"
#include "scalar/parallel.h"
#include "scalar/results.h"
#include "scalar/rules.h"
#include "scalar/scalrows.h"
#include "scalar/scalsource.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace zalvor {

using kernels::kern_table;

namespace {

using enum element_type;

// Both tests compare positions in element_type, so they depend on the order of its members.
constexpr bool is_whole(element_type t) { return t >= boolean && t <= int32; }
constexpr bool has_kernels(element_type t) { return t >= boolean && t <= float64; }

// type and count are read once, while data() goes through the slot each time. Whoever converts the
// array in the slot must update type too, as through_rows does, or build a new pair.
struct operand {
    slot* at;
    element_type type;
    word count;

    explicit operand(slot& s) : at(&s), type(s->element()), count(s->item_count()) {}
    std::uint8_t* data() const { return at->get()->data(); }
    bool single() const { return count == 1; }
};

// Two simple arrays that conform, the one whose shape the result takes, and the number of its items.
struct pair {
    operand left{reg.left}, right{reg.right};
    slot* model;
    word count;

    // A single item gives way to the other array, even to an empty one, so 5+⍬ has count 0. Of two
    // single items the higher rank is the model, the left one on a tie. Otherwise the shapes must
    // be the same, and scal_mismatch is thrown if they are not.
    pair() {
        if (left.single() != right.single())
            model = left.single() ? right.at : left.at;
        else if (left.single())
            model = left.at->get()->rank() >= right.at->get()->rank() ? left.at : right.at;
        else {
            if (!scal_conform(left.at->get(), right.at->get())) throw scal_mismatch(left.at->get(), right.at->get());
            model = right.at;
        }
        count = model == left.at ? left.count : right.count;
    }
    std::uint8_t* new_result(element_type type) { return pock_new_like(reg.result, type, *model)->data(); }
    void take_as_result(const operand& o) { reg.result.take(*o.at); }
};

// Bits are filled by whole bytes: 10 items take 2 bytes, and the 6 spare bits are set as well.
void fill_bits(pair& p, bool value) { std::memset(p.new_result(boolean), value ? 0xFF : 0, (p.count + 7) / 8); }

// scal_exp_pi is no token of a primitive, so it must not be looked up in handler_table.
action call_handler(unsigned code) { return code == scal_exp_pi ? scal_dyadic(code) : handler_table[code].dyadic(); }

bool is_bit(held h) {
    if (!is_simple_scalar(h) || h->element() > int32 || h->element() < boolean) return false;
    const double v = scal_first_number(reg.result.get());
    return v == 0 || v == 1;
}

// A boolean array meets a single item in two ways at most: both are computed, the bits choose.
action select_by_bits(unsigned code, pair& p) {
    const bool bits_left = !p.left.single();
    // The arguments move out of the registers because the loop below loads these anew for each
    // call of the handler.
    temp_entry bits, other, answers[2];
    bits.take(bits_left ? reg.left : reg.right);
    other.set(pock_item_at(bits_left ? reg.right : reg.left, 0));
    const bool first = bit_at(bits->data(), 0);
    // same equals the count if no bit differs from the first one. Then only the value that occurs
    // is computed: for 5÷1 1 1 the loop never asks for 5÷0, which could signal an error for an
    // item that isn't there.
    const word same = pock_find_bit(bits->data(), 0, p.count, !first);
    bool all_bits = true;
    for (const bool bit : {false, true}) {
        if (same == p.count && bit != first) continue;
        (bits_left ? reg.left : reg.right).set(pock_bool(bit));
        (bits_left ? reg.right : reg.left).share(other.value);
        PASS_ON(call_handler(code));
        all_bits &= is_bit(reg.result.value);
        answers[bit].take(reg.result);
    }
    // With one value in all the bits, its answer stands for both, so the code below needs no
    // special case.
    if (same == p.count) answers[!first].share(answers[first].value);

    const auto value_of = [&](bool bit) { return scal_first_number(answers[bit].get()); };
    if (all_bits) {
        const bool zero = value_of(false) != 0, one = value_of(true) != 0;
        // If 0 gives 0 and 1 gives 1, the bits are already the result and no new array is made.
        if (!zero && one) {
            reg.result.take(bits);
            return action::act_none;
        }
        word* const out = pock_new_like(reg.result, boolean, bits)->data<word>();
        const word* const in = bits->data<word>();
        // Works on 64 items at a time. The mask is all ones if f(0) is 1, and the bits are mixed
        // in only if the answers differ. For 1>0 1 1 the answers are 1 and 0, so the bits are
        // inverted to 1 0 0; equal answers give a constant.
        for (word i = 0, n = (p.count + 63) / 64; i < n; ++i) out[i] = (0 - word(zero)) ^ (zero != one ? in[i] : 0);
        return action::act_none;
    }
    scal_choose_by_bits(bits, answers[0], answers[1]);
    return action::act_none;
}

// ---- Rows ----

bool run_row(const scal_row& row, const pair& p, std::uint8_t* out, const scal_mode& mode) {
    // Counted in bits because boolean results are packed. For these, each start has to be a
    // multiple of 8, or the offset would be cut down to a byte that the run before has written.
    const unsigned bits_of_result = 1u << info_of(row.result).log2_bits;
    const auto share = [&](word first, word count) {
        // Each share makes its own sources, beginning at its first item.
        scal_source left(*p.left.at, row.argument, first), right(*p.right.at, row.argument, first);
        // Without conversion the whole share is one run; otherwise it goes stretch by stretch.
        const word step = left.converts() || right.converts() ? scal_source::stretch : count, end = first + count;
        for (word start = first; start < end; start += step) {
            const word n = std::min(step, end - start);
            const scal_run run{out + start * bits_of_result / 8,
                               left.items(start, n),
                               right.items(start, n),
                               n,
                               p.left.single(),
                               p.right.single(),
                               mode};
            // false gives up the whole row, not just this run; through_rows then tries the next
            // one.
            if (!row.run(run)) return false;
        }
        return true;
    };
    return scal_in_rounds(p.count, share);
}

// Takes decimals, complex numbers and floats only, as everything not decimal is read as doubles. A
// complex item counts as two of them, so 3 items mean 6 tests.
bool all_finite(const pocket* p) {
    const word n = p->item_count();
    if (p->element() == decf_bid)
        return std::all_of(p->data<decimal_value>(), p->data<decimal_value>() + n, dec_is_finite);
    const double* const x = p->data<double>();
    return std::all_of(x, x + (n << (p->element() == cmpx)), [](double v) { return std::isfinite(v); });
}

// Starts at the row for the two types and moves on to the next whenever a run answers false. The
// loop has no other end, so the last row for a pair of types must succeed or signal.
void through_rows(unsigned code, pair& p) {
    const scal_mode mode = scal_mode_in_force();
    if (code == token::ceiling || code == token::floor) // that a number is not real counts before all other faults
        for (operand* const o : {&p.right, &p.left})
            if (o->type == cmpx) scal_convert_argument(*o->at, o->type = float64);
    for (const scal_row* row = scal_find_row(code, p.left.type, p.right.type, mode.decimal);; ++row) {
        std::uint8_t* const out = p.new_result(row->result);
        // Clears what earlier arithmetic has raised, so that only faults of this row are judged
        // below.
        scal_take_fp_exceptions();
        dec_take_errors();
        if (!run_row(*row, p, out, mode)) {
            reg.result.release();
            continue;
        }
        using after = scal_row::after;
        const bool exceptions_count = row->finish == after::refuse_exceptions || row->finish == after::squeeze;
        // The single | is deliberate in effect: both records are taken, even when the first
        // already shows a fault.
        const bool raised = exceptions_count && (scal_take_fp_exceptions() | dec_take_errors());
        // Under refuse_exceptions any fault is a domain error; under squeeze it counts only if
        // some result is not finite.
        if (raised && (row->finish == after::refuse_exceptions || !all_finite(reg.result.get())))
            err_signal(err::domain);
        // 2| of numbers often leaves just 0 and 1, as in 2|3 4 5, which is 1 0 1; so the result is
        // squeezed even if the row doesn't ask for it.
        const bool parities = code == token::stile && p.left.single() && is_whole(p.left.type) &&
                              scal_first_number(p.left.at->get()) == 2;
        const bool narrows = row->finish == after::narrow || row->finish == after::squeeze;
        if (narrows || p.count == 1 || parities) pock_squeeze(reg.result.get());
        return;
    }
}

// ---- Simple arrays ----

void characters(unsigned code, pair& p) {
    if (code != token::equal && code != token::not_equal) throw rule::no_numbers();
    const bool unequal = code == token::not_equal;
    // A character never equals a number: 'abc'=1 2 3 is 0 0 0, and ≠ gives 1 1 1. No item has to
    // be looked at.
    if (is_character(p.left.type) != is_character(p.right.type)) return fill_bits(p, unequal);
    through_rows(code, p);
}

action logical(unsigned code) { // ⍱ and ⍲ know nothing but 0 and 1
    // The types in the caller's pair are out of date after this, so the function is started afresh
    // through its handler.
    pock_coerce_slot(reg.left, boolean);
    pock_coerce_slot(reg.right, boolean);
    return call_handler(code);
}

bool is_square(const pair& p) {
    return p.count > 1 && p.right.single() && is_whole(p.right.type) && scal_first_number(p.right.at->get()) == 2;
}
action square() {
    // A*2 becomes A×A: the same array stands in both registers.
    reg.right.share(reg.left.value);
    PASS_ON(scal_simple_arrays(token::times));
    pock_squeeze(reg.result.get());
    return action::act_none;
}

// Elementary functions of whole numbers that have a value for each number between these, too.
bool by_range(unsigned code, const pair& p) {
    // false leaves the pair to through_rows, here and in real_answers.
    if (!p.left.single() || !has_kernels(p.left.type) || !is_whole(p.right.type)) return false;
    // The range starts at 1 because 0 has no logarithm and those of negative numbers are not real.
    if (code == token::log) return scal_by_range(1, [] { static_cast<void>(scal_simple_arrays(token::log)); });
    // Only 1○ to 7○ qualify. 0○, the root of 1-⍵*2, is real just from ¯1 to 1.
    const double function = code == token::circle ? scal_first_number(p.left.at->get()) : 0;
    return function >= 1 && function <= 7 && function == std::floor(function) &&
           scal_by_range(INT32_MIN, [] { static_cast<void>(scal_simple_arrays(token::circle)); });
}

// 9○ to 12○ of complex numbers: parts, magnitudes and angles are real, so no complex result is made and narrowed.
bool real_answers(const pair& p) {
    if (!p.left.single() || p.right.type != cmpx || !has_kernels(p.left.type)) return false;
    const double function = scal_first_number(p.left.at->get());
    if (function < 9 || function > 12 || function != std::floor(function)) return false;
    // The right argument can give the shape: if it is a single item too, both are scalars by now,
    // as single_items has taken the rest.
    double* const out = pock_new_like(reg.result, float64, *p.right.at)->data<double>();
    const auto* const in = p.right.at->get()->data<complex_value>();
    const auto each = [=](auto answer) {
        scal_in_rounds(p.count, [=](word start, word count) {
            std::transform(in + start, in + start + count, out + start, answer);
            return true;
        });
    };
    switch (int(function)) {
    case 9: each([](complex_value z) { return z.re; }); break;
    case 10:
        kern_table.complex_magnitude(out, &in->re, p.count);
        // A magnitude can overflow though both parts are finite, as for 1.5e308J1.5e308. The other
        // three functions can't overflow.
        if (!all_finite(reg.result.get())) err_signal(err::domain);
        break;
    case 11: each([](complex_value z) { return z.im + 0.0; }); break; // no ¯0
    // Adding 0.0 turns ¯0 into 0. Without it atan2 would give ¯π instead of π for ¯1 with an
    // imaginary part of ¯0.
    default: each([](complex_value z) { return std::atan2(z.im + 0.0, z.re + 0.0); });
    }
    pock_squeeze(reg.result.get());
    return true;
}

// Arrays of one item each: the numbers meet as scalars, the result has the higher rank.
action single_items(unsigned code, pair& p) {
    // The rank must be read first: model points to a register, and the next two lines replace its
    // contents by scalars.
    const unsigned rank = p.model->get()->rank();
    reg.left.set(pock_item_at(reg.left, 0));
    reg.right.set(pock_item_at(reg.right, 0));
    // Both arguments now have rank 0, so the call can't come back to single_items.
    PASS_ON(call_handler(code));
    temp_entry scalar;
    scalar.take(reg.result);
    word shape[max_rank];
    std::fill_n(shape, rank, 1);
    pocket* const made = pock_new_shaped(reg.result, scalar->element(), rank, shape);
    std::memcpy(made->data(), scalar->data(), info_of(scalar->element()).bytes);
    made->type |= type_flag::squeezed;
    return action::act_none;
}

} // namespace

bool scal_conform(const pocket* left, const pocket* right) {
    // A single item conforms even with an empty array. Ranks are compared before shapes so that
    // std::equal doesn't read past the shorter one. Shapes 2 3 and 3 2 don't conform, though both
    // have 6 items.
    return left->item_count() == 1 || right->item_count() == 1 ||
           (left->rank() == right->rank() && std::equal(left->shape(), left->shape() + left->rank(), right->shape()));
}

apl_error scal_mismatch(const pocket* left, const pocket* right) {
    // Rank comes before length: 6 items against a 2 by 3 matrix is a rank error, 3 items against 4
    // a length error. Ask only after scal_conform has answered false.
    if (left->rank() != right->rank())
        return {err::rank, why::mismatched_left_and_right_argument_ranks, 0, __FILE__, __LINE__, {}};
    return {err::length, why::mismatched_left_and_right_argument_shapes, 0, __FILE__, __LINE__, {}};
}

void scal_choose_by_bits(const slot& bits, const slot& zero, const slot& one) {
    // The two answers may differ in type, so the first item of each is converted to a common type
    // before the bits choose.
    const element_type type = pock_common_type(1u << unsigned(zero->element()) | 1u << unsigned(one->element()));
    alignas(16) std::uint8_t choice[2][16];
    for (const bool bit : {false, true}) {
        const slot& answer = bit ? one : zero;
        cursor_acc to(type, choice[bit]), from(answer->element(), answer->data());
        pock_convert_run(to, from, 1);
    }
    const word count = bits->item_count();
    const unsigned bytes = info_of(type).bytes;
    std::uint8_t* const out = pock_new_like(reg.result, type, bits)->data();
    if (bytes == 16) {
        for (word i = 0; i < count; ++i) std::memcpy(out + i * 16, choice[bit_at(bits->data(), i)], 16);
    } else {
        // The kernel gets both choices side by side: with items of 8 bytes, the second is copied
        // to byte 8 of the first row. Sizes 1, 2, 4 and 8 select kernels 0 to 3.
        std::memcpy(choice[0] + bytes, choice[1], bytes);
        kern_table.bool_select[__builtin_ctz(bytes)](out, bits->data(), choice, count);
    }
}

scal_mode scal_mode_in_force() {
    // The values follow the order of the fields in scal_mode.
    scal_mode mode{decimal_arithmetic(), quad_div(), quad_ct(), quad_dct()};
    if (mode.decimal) mode.tolerance = dec_to_double(mode.decimal_tolerance);
    return mode;
}

action scal_simple_arrays(unsigned code) {
    // The kernels are asked before a pair is built; only what they decline goes through the cases
    // below, whose order matters.
    if (scal_by_kernel(code, {&reg.left.value, true}, {&reg.right.value, true})) return action::act_none;
    pair p;
    if (code == scal_zero) {
        if (p.model->get()->rank() == 0)
            scal_result_bool(false);
        else
            fill_bits(p, false);
        return action::act_none;
    }
    // Empty results need no computing, so the function isn't asked whether it accepts the type: an
    // empty array of characters gives an empty boolean one.
    if (p.count == 0) {
        const operand& many = p.model == p.left.at ? p.left : p.right;
        if (has_kernels(many.type))
            p.take_as_result(many);
        else
            p.new_result(boolean);
        return action::act_none;
    }
    if (p.count == 1 && p.model->get()->rank() > 0) return single_items(code, p);
    if (is_character(p.left.type) || is_character(p.right.type)) {
        characters(code, p);
    } else {
        const bool finds_divisors = code == token::or_ || code == token::and_;
        // When squeezing changes an argument, the types in p no longer hold, so everything starts
        // again, kernels included.
        for (operand* const o : {&p.left, &p.right})
            if ((o->type == cmpx || finds_divisors) && pock_squeeze(o->at->get())) return scal_simple_arrays(code);
        // Comes after characters and empty arrays are dealt with, so select_by_bits meets at least
        // two bits and a number.
        if (p.count > 1 && (p.left.single() ? p.right : p.left).type == boolean &&
            (p.left.single() || p.right.single()))
            return select_by_bits(code, p);
        if (code == token::nor || code == token::nand) return logical(code);
        if (code == token::and_ && std::min(p.left.type, p.right.type) == boolean &&
            is_whole(std::max(p.left.type, p.right.type)))
            return scal_simple_arrays(token::times); // the least common multiple with 0 or 1
        if (code == token::power && is_square(p)) return square();
        if (by_range(code, p) || (code == token::circle && real_answers(p))) return action::act_none;
        through_rows(code, p);
    }
    // Single items are never stored as bits.
    if (p.model->get()->rank() == 0 && reg.result->element() == boolean) scal_result_bool(reg.result->data()[0] >> 7);
    return action::act_none;
}

} // namespace zalvor
