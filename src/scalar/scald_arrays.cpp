// Two simple arrays meet in the vector kernels where there is one for their types, else in the rows of scalrows.h.
#include "scalar/scald_arrays.h"
#include "memory/values/number_types.h"

#include "codes/err.h"
#include "codes/handlers.h"
#include "codes/messages.h"
#include "kernels/kern_table.h"
#include "memory/values/movs.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "numeric/fphelp.h"
#include "scalar/monadic/scalm_arrays.h"
#include "scalar/parallel.h"
#include "scalar/results.h"
#include "scalar/scalrows.h"
#include "scalar/scalsource.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace zalvor {

using kernels::kern_table;

namespace {

using enum element_type;

constexpr bool is_whole(element_type t) { return t >= boolean && t <= int32; }
constexpr bool has_kernels(element_type t) { return t >= boolean && t <= float64; }
constexpr element_type wider(element_type t) { return element_type(unsigned(t) + 1); } // of boolean to int32

struct operand {
    slot* at;
    element_type type;
    word count;

    explicit operand(slot& s) : at(&s), type(s->element()), count(s->item_count()) {}
    std::uint8_t* data() const { return at->get()->data(); }
    bool single() const { return count == 1; }
    void squeeze() {
        pock_squeeze(at->get());
        type = at->get()->element();
    }
};

// Where the items of an operand or a result lie, for those that do a share of them.
struct area {
    const void* data;
    unsigned bits; // of an item; 0 for a single item that meets all others

    area(const void* data, element_type type) : data(data), bits(1u << info_of(type).log2_bits) {}
    area(const operand& o) : data(o.data()), bits(o.single() ? 0 : 1u << info_of(o.type).log2_bits) {}
    explicit area(const void* single) : data(single), bits(0) {}
    template <class T = std::uint8_t> T* at(word start) const {
        return reinterpret_cast<T*>(static_cast<std::uint8_t*>(const_cast<void*>(data)) + start * bits / 8);
    }
};

// Two simple arrays that conform, the one whose shape the result takes, and the number of its items.
struct pair {
    operand left{reg.left}, right{reg.right};
    slot* model;
    word count;

    pair() {
        if (left.single() != right.single())
            model = left.single() ? right.at : left.at;
        else if (left.single())
            model = left.at->get()->rank() >= right.at->get()->rank() ? left.at : right.at;
        else {
            const pocket *l = left.at->get(), *r = right.at->get();
            if (l->rank() != r->rank()) err_signal(err::rank, why::mismatched_left_and_right_argument_ranks);
            for (unsigned axis = 0; axis < l->rank(); ++axis)
                if (l->shape()[axis] != r->shape()[axis])
                    err_signal(err::length, why::mismatched_left_and_right_argument_shapes);
            model = right.at;
        }
        count = model == left.at ? left.count : right.count;
    }
    bool both_many() const { return !left.single() && !right.single(); }
    element_type widest() const { return std::max(left.type, right.type); }

    // A result of this type in its register. An argument that nobody else holds may give its own pocket.
    std::uint8_t* new_result(element_type type, bool reuse = false) {
        if (reuse)
            for (operand* const o : {&right, &left})
                if (o->type == type && o->count == count && pock_is_private(o->at->get())) {
                    if (model == o->at) model = &reg.result;
                    reg.result.take(*o->at);
                    o->at = &reg.result;
                    reg.result->type &= ~(type_flag::squeezed | type_flag::keep_type);
                    return reg.result->data();
                }
        return pock_new_like(reg.result, type, *model)->data();
    }
    void take_as_result(const operand& o) { reg.result.take(*o.at); }
};

void fill_result(pair& p, element_type type, const void* value) {
    cursor_acc to(type, p.new_result(type));
    acc_fill_table[unsigned(type)][unsigned(type)](to, value, p.count);
}
void fill_bits(pair& p, bool value) { std::memset(p.new_result(boolean), value ? 0xFF : 0, (p.count + 7) / 8); }

// A single number in the narrowest type that has kernels.
struct single_number {
    alignas(8) std::uint8_t data[8];
    element_type type;

    explicit single_number(double v) {
        if (v >= -2147483648.0 && v <= 2147483647.0 && v == std::int32_t(v)) {
            const std::int32_t whole = std::int32_t(v);
            type = type_for_number(whole);
            std::memcpy(data, &whole, sizeof whole); // the low bytes come first
        } else {
            type = float64;
            std::memcpy(data, &v, sizeof v);
        }
    }
};
double number_of(const operand& o) {
    const std::uint8_t* const data = o.data();
    switch (o.type) {
    case boolean: return data[0] >> 7;
    case int8: return *reinterpret_cast<const std::int8_t*>(data);
    case int16: return *reinterpret_cast<const std::int16_t*>(data);
    case int32: return *reinterpret_cast<const std::int32_t*>(data);
    default: return *reinterpret_cast<const double*>(data);
    }
}

bool run_kernel(kernels::arith_kernel kernel, const pair& p, area first, area second) {
    const area out(reg.result->data(), reg.result->element());
    return scal_in_shares(p.count, [&](word i, word n) { return kernel(out.at(i), first.at(i), second.at(i), n); });
}
void run_kernel(kernels::compare_kernel kernel, const pair& p, area first, area second, double tolerance) {
    const area out(reg.result->data(), boolean);
    scal_in_shares(p.count, [&](word i, word n) {
        kernel(out.at(i), first.at(i), second.at(i), n, tolerance);
        return true;
    });
}

void refuse_exceptions() {
    if (scal_take_fp_exceptions()) err_signal(err::domain);
}

// The functions that follow answer false for what they leave to the rows; the arguments are then as they were.

constexpr kernels::arith_op arith_op_of(unsigned code) {
    switch (code) {
    case token::plus: return kernels::op_plus;
    case token::minus: return kernels::op_minus;
    case token::times: return kernels::op_times;
    case token::ceiling: return kernels::op_maximum;
    default: return kernels::op_minimum;
    }
}

bool arrays_by_kernel(unsigned code, pair& p) {
    kernels::arith_op op = arith_op_of(code);
    const bool never_overflows = op == kernels::op_maximum || op == kernels::op_minimum;
    const operand *first = &p.left, *second = &p.right;
    if (first->type > second->type) {
        std::swap(first, second);
        if (op == kernels::op_minus) op = kernels::op_reversed_minus;
    }
    const unsigned t1 = unsigned(first->type), t2 = unsigned(second->type);
    const element_type type = second->type;
    p.new_result(type, never_overflows || type == float64);
    if (type == float64) scal_take_fp_exceptions();
    if (run_kernel(kern_table.direct[op][t1 - 1][t2 - 2], p, *first, *second)) {
        if (type == float64 && !never_overflows) refuse_exceptions();
        return true;
    }
    reg.result.release();
    if (type == int32 && decimal_arithmetic()) return false;
    p.new_result(wider(type));
    return run_kernel(kern_table.direct_widen[op][t1 - 1][t2 - 2], p, *first, *second);
}

// ⌈ and ⌊ with a number beyond the range of the array's type need no comparison.
bool limit_by_kernel(bool maximum, pair& p, const operand& many, double v) {
    const unsigned t = unsigned(many.type);
    const single_number one(v);
    unsigned variant = t - 2;
    const bool fraction = many.type == float64 || (one.type == float64 && v != std::floor(v));
    if (!fraction && one.type > many.type) {
        if ((v > 0) == maximum)
            fill_result(p, one.type, one.data);
        else
            p.take_as_result(many);
        return true;
    }
    if (fraction && many.type != float64) variant += 4;
    p.new_result(fraction ? float64 : many.type, true);
    const area limit(fraction ? static_cast<const void*>(&v) : one.data);
    return run_kernel(kern_table.single_maxmin[!maximum][variant], p, limit, many);
}

bool single_by_kernel(unsigned code, pair& p) {
    const bool single_left = p.left.single();
    const operand& many = single_left ? p.right : p.left;
    double v = number_of(single_left ? p.left : p.right);
    if (code == token::ceiling || code == token::floor) return limit_by_kernel(code == token::ceiling, p, many, v);
    kernels::single_op op = code == token::times ? kernels::op_single_times : kernels::op_single_plus;
    if (code == token::minus) {
        if (single_left)
            op = kernels::op_single_reversed_minus;
        else
            v = -v;
    }
    if ((op == kernels::op_single_plus && v == 0) || (op == kernels::op_single_times && v == 1)) {
        p.take_as_result(many);
        return true;
    }

    const single_number one(v);
    const element_type type = std::max(one.type, many.type);
    const auto& kernel = kern_table.single_arith[op][kernel_row(one.type)][kernel_row(many.type)];
    p.new_result(type, type == float64);
    if (type == float64) scal_take_fp_exceptions();
    if (run_kernel(kernel[0], p, area(one.data), many)) {
        if (type == float64) refuse_exceptions();
        return true;
    }
    reg.result.release();
    if (type == int32 && decimal_arithmetic()) return false;
    p.new_result(wider(type));
    return run_kernel(kernel[1], p, area(one.data), many);
}

bool compare_by_kernel(unsigned code, pair& p) {
    auto op = kernels::compare_op(code - token::less);
    const double tolerance = p.widest() == float64 ? quad_ct() : 0;
    p.new_result(boolean);
    if (p.both_many()) {
        const operand *first = &p.left, *second = &p.right;
        if (first->type > second->type) {
            std::swap(first, second);
            op = kernels::mirror(op);
        }
        const auto& kernels = kern_table.compare[op][unsigned(first->type) - unsigned(boolean)];
        run_kernel(kernels[kernel_row(second->type)], p, *first, *second, tolerance);
    } else {
        const bool single_left = p.left.single();
        const operand& many = single_left ? p.right : p.left;
        const single_number one(number_of(single_left ? p.left : p.right));
        if (!single_left) op = kernels::mirror(op);
        constexpr unsigned single_items = 5; // their rows stand behind those of arrays
        const auto& kernels = kern_table.compare[op][single_items + kernel_row(one.type)];
        run_kernel(kernels[kernel_row(many.type)], p, area(one.data), many, tolerance);
    }
    return true;
}

// Exceptions leave the operation to the rows, which know what a division by nearly nothing means.
bool divide_by_kernel(pair& p) {
    if (p.left.type == boolean || p.right.type == boolean || decimal_arithmetic()) return false;
    auto form = p.right.single() ? kernels::divide_single_right : kernels::divide_arrays;
    if (p.left.single()) form = kernels::divide_single_left;
    const bool whole = p.widest() != float64, zero = quad_div();
    const bool fails_for_good = p.right.single() && std::fabs(number_of(p.right)) > 1e-14;
    const unsigned l = kernel_row(p.left.type), r = kernel_row(p.right.type);
    double* const out = reinterpret_cast<double*>(p.new_result(float64, fails_for_good));
    scal_take_fp_exceptions();
    const area left(p.left), right(p.right);
    scal_in_shares(p.count, [&](word i, word n) {
        kern_table.divide[form][l][r](out + i, left.at(i), right.at(i), n, zero);
        return true;
    });
    if (scal_take_fp_exceptions()) {
        if (whole) err_signal(err::domain, why::divide_by_zero);
        if (fails_for_good) err_signal(err::domain);
        reg.result.release();
        return false;
    }
    pock_squeeze(reg.result.get());
    return true;
}

// ---- Booleans ----

word words_of(word bits) { return (bits + 63) / 64; }

// Whether some position has both bits set, the left one as it is or inverted.
bool bits_meet(const pair& p, bool invert_left) {
    const word* const l = reinterpret_cast<const word*>(p.left.data());
    const word* const r = reinterpret_cast<const word*>(p.right.data());
    const word flip = invert_left ? ~word(0) : 0, last = p.count / 64;
    for (word i = 0; i < last; ++i)
        if ((l[i] ^ flip) & r[i]) return true;
    const unsigned rest = p.count % 64;
    return rest != 0 && __builtin_bswap64((l[last] ^ flip) & r[last]) >> (64 - rest) != 0;
}

void combine_bits(unsigned truth, pair& p) {
    word* const out = reinterpret_cast<word*>(p.new_result(boolean, true));
    kern_table.bool_pair[truth](out, reinterpret_cast<const word*>(p.left.data()),
                                reinterpret_cast<const word*>(p.right.data()), words_of(p.count));
}

// Sums and differences stay boolean when their values allow it.
void add_bits(bool subtract, pair& p) {
    if (subtract ? !bits_meet(p, true) : !bits_meet(p, false)) return combine_bits(subtract ? 0b0010 : 0b0111, p);
    constexpr std::int8_t both[2] = {0, 1};
    constexpr word stretch = 8192; // the second kernel finds what the first one wrote in the cache
    std::uint8_t* const out = p.new_result(int8);
    const auto combine = kern_table.direct[subtract ? kernels::op_minus : kernels::op_plus][0][0];
    for (word i = 0; i < p.count; i += stretch) {
        const word n = std::min(stretch, p.count - i);
        kern_table.bool_select[0](out + i, p.right.data() + i / 8, both, n);
        combine(out + i, p.left.data() + i / 8, out + i, n);
    }
}

bool booleans(unsigned code, pair& p) {
    // Where 1 meets 0 a quotient or logarithm does not exist.
    const auto require_cover = [&](std::uint32_t message) {
        std::swap(p.left, p.right);
        const bool uncovered = bits_meet(p, true);
        std::swap(p.left, p.right);
        if (uncovered) err_signal(err::domain, message);
        combine_bits(0b1001, p);
    };
    switch (code) {
    case token::plus: add_bits(false, p); return true;
    case token::minus: add_bits(true, p); return true;
    case token::divide:
        if (quad_div())
            combine_bits(0b0001, p);
        else
            require_cover(why::divide_by_zero);
        return true;
    case token::log: require_cover(0); return true;
    case token::times:
    case token::floor:
    case token::and_: combine_bits(0b0001, p); return true;
    case token::ceiling:
    case token::or_: combine_bits(0b0111, p); return true;
    case token::power:
    case token::greater_equal: combine_bits(0b1011, p); return true;
    case token::stile:
    case token::less: combine_bits(0b0100, p); return true;
    case token::factorial:
    case token::less_equal: combine_bits(0b1101, p); return true;
    case token::nor: combine_bits(0b1000, p); return true;
    case token::nand: combine_bits(0b1110, p); return true;
    case token::equal: combine_bits(0b1001, p); return true;
    case token::greater: combine_bits(0b0010, p); return true;
    case token::not_equal: combine_bits(0b0110, p); return true;
    default: return false;
    }
}

action call_handler(unsigned code) { return code == scal_exp_pi ? scal_dyadic(code) : handler_table[code].dyadic(); }

bool is_bit(held h) {
    if (!is_simple_scalar(h) || h->element() > int32 || h->element() < boolean) return false;
    const double v = number_of(operand(reg.result));
    return v == 0 || v == 1;
}

// A boolean array meets a single item in two ways at most: both are computed, the bits choose.
action select_by_bits(unsigned code, pair& p) {
    const bool bits_left = !p.left.single();
    temp_entry bits, other, answers[2];
    bits.take(bits_left ? reg.left : reg.right);
    other.set(pock_item_at(bits_left ? reg.right : reg.left, 0));
    const bool first = bit_at(bits->data(), 0);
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
    if (same == p.count) answers[!first].share(answers[first].value);

    const auto value_of = [&](bool bit) { return number_of(operand(answers[bit])); };
    if (all_bits) {
        const bool zero = value_of(false) != 0, one = value_of(true) != 0;
        if (!zero && one) {
            reg.result.take(bits);
            return action::act_none;
        }
        word* const out = pock_new_like(reg.result, boolean, bits)->data<word>();
        const word* const in = bits->data<word>();
        for (word i = 0, n = words_of(p.count); i < n; ++i) out[i] = (0 - word(zero)) ^ (zero != one ? in[i] : 0);
        return action::act_none;
    }
    scal_choose_by_bits(bits, answers[0], answers[1]);
    return action::act_none;
}

// ---- Rows ----

bool run_row(const scal_row& row, const pair& p, std::uint8_t* out, const scal_mode& mode) {
    const auto share = [&](word first, word count) {
        scal_source left(*p.left.at, row.argument, first), right(*p.right.at, row.argument, first);
        const word step = left.converts() || right.converts() ? scal_source::stretch : count, end = first + count;
        for (word start = first; start < end; start += step) {
            const word n = std::min(step, end - start);
            const scal_run run{area(out, row.result).at(start),
                               left.items(start, n),
                               right.items(start, n),
                               n,
                               p.left.single(),
                               p.right.single(),
                               mode};
            if (!row.run(run)) return false;
        }
        return true;
    };
    return scal_in_rounds(p.count, share, row.leans_on_neighbours ? scal_threads::one : scal_threads::any);
}

bool all_finite(const pocket* p) {
    const word n = p->item_count();
    if (p->element() == decf_bid)
        return std::all_of(p->data<decimal_value>(), p->data<decimal_value>() + n, dec_is_finite);
    const double* const x = p->data<double>();
    return std::all_of(x, x + (n << (p->element() == cmpx)), [](double v) { return std::isfinite(v); });
}

void through_rows(unsigned code, pair& p) {
    const scal_mode mode = scal_mode_in_force();
    if (code == token::ceiling || code == token::floor) // that a number is not real counts before all other faults
        for (operand* const o : {&p.right, &p.left})
            if (o->type == cmpx) scal_convert_argument(*o->at, o->type = float64);
    for (const scal_row* row = scal_find_row(code, p.left.type, p.right.type, mode.decimal);; ++row) {
        std::uint8_t* const out = p.new_result(row->result);
        scal_take_fp_exceptions();
        dec_take_errors();
        if (!run_row(*row, p, out, mode)) {
            reg.result.release();
            continue;
        }
        const bool raised = row->finish != scal_row::after::nothing && (scal_take_fp_exceptions() | dec_take_errors());
        if (raised && (row->finish == scal_row::after::refuse_exceptions || !all_finite(reg.result.get())))
            err_signal(err::domain);
        const bool parities =
            code == token::stile && p.left.single() && is_whole(p.left.type) && number_of(p.left) == 2;
        if (row->finish == scal_row::after::squeeze || p.count == 1 || parities) pock_squeeze(reg.result.get());
        return;
    }
}

// ---- Simple arrays ----

void characters(unsigned code, pair& p) {
    if (code != token::equal && code != token::not_equal) err_signal(err::domain);
    const bool unequal = code == token::not_equal;
    if (is_character(p.left.type) != is_character(p.right.type)) return fill_bits(p, unequal);
    if (p.left.type != p.right.type) return through_rows(code, p);
    const unsigned width = info_of(p.left.type).log2_bits - 3; // characters of one type compare like integers
    const bool mirrored = p.right.single();
    const operand &first = mirrored ? p.right : p.left, &second = mirrored ? p.left : p.right;
    p.new_result(boolean);
    run_kernel(kern_table.compare[code - token::less][width + (first.single() ? 5 : 1)][width], p, first, second, 0);
}

action logical(unsigned code) { // ⍱ and ⍲ know nothing but 0 and 1
    pock_coerce_slot(reg.left, boolean);
    pock_coerce_slot(reg.right, boolean);
    return call_handler(code);
}

bool is_square(const pair& p) {
    return p.count > 1 && p.right.single() && is_whole(p.right.type) && number_of(p.right) == 2;
}
action square() {
    reg.right.share(reg.left.value);
    PASS_ON(scal_simple_arrays(token::times));
    pock_squeeze(reg.result.get());
    return action::act_none;
}

// Elementary functions of whole numbers that have a value for each number between these, too.
bool by_range(unsigned code, const pair& p) {
    if (!p.left.single() || !has_kernels(p.left.type) || !is_whole(p.right.type)) return false;
    if (code == token::log) return scal_by_range(1, [] { static_cast<void>(scal_simple_arrays(token::log)); });
    const double function = code == token::circle ? number_of(p.left) : 0;
    return function >= 1 && function <= 7 && function == std::floor(function) &&
           scal_by_range(INT32_MIN, [] { static_cast<void>(scal_simple_arrays(token::circle)); });
}

// Arrays of one item each: the numbers meet as scalars, the result has the higher rank.
action single_items(unsigned code, pair& p) {
    const unsigned rank = p.model->get()->rank();
    reg.left.set(pock_item_at(reg.left, 0));
    reg.right.set(pock_item_at(reg.right, 0));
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

void scal_choose_by_bits(const slot& bits, const slot& zero, const slot& one) {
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
        std::memcpy(choice[0] + bytes, choice[1], bytes);
        kern_table.bool_select[__builtin_ctz(bytes)](out, bits->data(), choice, count);
    }
}

scal_mode scal_mode_in_force() {
    scal_mode mode{decimal_arithmetic(), quad_div(), quad_ct(), quad_dct()};
    if (mode.decimal) mode.tolerance = dec_to_double(mode.decimal_tolerance);
    return mode;
}

action scal_simple_arrays(unsigned code) {
    pair p;
    if (code == scal_zero) {
        if (p.model->get()->rank() == 0)
            scal_result_bool(false);
        else
            fill_bits(p, false);
        return action::act_none;
    }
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
        for (operand* const o : {&p.left, &p.right})
            if (o->type == cmpx || finds_divisors) o->squeeze();
        if (p.count > 1 && p.left.type == boolean && p.right.type == boolean && p.both_many()) {
            if (booleans(code, p)) return action::act_none;
        } else if (p.count > 1 && (p.left.single() ? p.right : p.left).type == boolean && !p.both_many()) {
            return select_by_bits(code, p);
        }
        if (code == token::nor || code == token::nand) return logical(code);
        if (code == token::and_ && std::min(p.left.type, p.right.type) == boolean && is_whole(p.widest()))
            return scal_simple_arrays(token::times); // the least common multiple with 0 or 1
        if (code == token::power && is_square(p)) return square();
        if (p.count > 1 && has_kernels(p.left.type) && has_kernels(p.right.type) &&
            !(p.widest() == float64 && decimal_arithmetic())) {
            switch (code) {
            case token::plus:
            case token::minus:
            case token::times:
            case token::ceiling:
            case token::floor:
                if (p.both_many() ? arrays_by_kernel(code, p) : single_by_kernel(code, p)) return action::act_none;
                break;
            case token::less:
            case token::less_equal:
            case token::equal:
            case token::greater_equal:
            case token::greater:
            case token::not_equal:
                if (compare_by_kernel(code, p)) return action::act_none;
                break;
            case token::divide:
                if (divide_by_kernel(p)) return action::act_none;
                break;
            }
        }
        if (by_range(code, p)) return action::act_none;
        through_rows(code, p);
    }
    if (p.model->get()->rank() == 0 && reg.result->element() == boolean) scal_result_bool(reg.result->data()[0] >> 7);
    return action::act_none;
}

} // namespace zalvor
