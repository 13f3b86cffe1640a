// The monadic driver: simple numbers at once, simple arrays by their array function, nested ones item by item.
#include "codes/err.h"
#include "memory/values/fsup.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "scalar/monadic/scalm_arrays.h"
#include "scalar/results.h"
#include "scalar/rules.h"
#include "spaces/doors/net_doors.h"
#include "spaces/space.h"

#include <cmath>
#include <deque>

namespace zalvor {

namespace {

using enum element_type;

// `whole` gets numbers of 32 bits at most. It and `real` answer false for what they leave to the general road.
struct negate {
    static bool whole(std::int64_t a) {
        scal_narrow_int64(-a);
        return true;
    }
    static bool real(double a) {
        scal_narrow_double(-a);
        return true;
    }
};
struct direction {
    static bool whole(std::int64_t a) {
        scal_narrow_int32((a > 0) - (a < 0));
        return true;
    }
    static bool real(double a) {
        scal_narrow_int32((a > 0) - (a < 0));
        return true;
    }
};
struct reciprocal {
    static bool whole(std::int64_t a) {
        if (a == 0) rule::quotient::refuse_zero(1, 0);
        return a != 0 && !decimal_arithmetic() && real(double(a));
    }
    static bool real(double a) {
        const double r = 1 / a;
        if (!std::isfinite(r)) {
            rule::quotient::refuse_zero(1, a);
            return false;
        }
        scal_narrow_double(r);
        return true;
    }
};
struct ceiling {
    static bool whole(std::int64_t a) {
        scal_narrow_int32(std::int32_t(a));
        return true;
    }
    static bool real(double a) {
        scal_narrow_double(-scal_tolerant_floor(-a, quad_ct()));
        return true;
    }
};
struct floor {
    static bool whole(std::int64_t a) {
        scal_narrow_int32(std::int32_t(a));
        return true;
    }
    static bool real(double a) {
        scal_narrow_double(scal_tolerant_floor(a, quad_ct()));
        return true;
    }
};
struct magnitude {
    static bool whole(std::int64_t a) {
        scal_narrow_int64(a < 0 ? -a : a);
        return true;
    }
    static bool real(double a) {
        scal_narrow_double(std::fabs(a));
        return true;
    }
};
struct logical_not {
    static bool whole(std::int64_t a) {
        if (a & ~1) err_signal(err::domain);
        scal_result_bool(a == 0);
        return true;
    }
    static bool real(double) { return false; }
};
struct elsewhere {
    static bool whole(std::int64_t) { return false; }
    static bool real(double) { return false; }
};

template <class Op> inline action single(unsigned code) {
    const held right = reg.right.value;
    if (is_simple_scalar(right)) [[likely]] {
        std::int64_t a;
        if (scal_whole_item(right.get(), a)) {
            if (Op::whole(a)) return action::act_none;
        } else if (right->element() == float64 && !decimal_arithmetic()) {
            if (Op::real(scalar_item<double>(right.get()))) return action::act_none;
        }
    }
    return scal_monadic(code);
}

// A level of a nested argument. An argument that nobody else holds is the result at once: its items go out one by one
// and their answers take their places.
struct level {
    temp_entry source, result;
    word next = 0, count;
    unsigned code;
};
struct level_stack { // levels come and go in order, as the chain of temporaries wants it
    std::deque<level> levels;
    ~level_stack() {
        while (!levels.empty()) levels.pop_back();
    }
};

void open_level(level_stack& stack, unsigned code) {
    level& l = stack.levels.emplace_back();
    l.count = reg.right->item_count();
    l.code = code;
    if (l.count == 0) { // one pass makes the prototype
        l.count = 1;
        if (!scal_maps_case(code)) l.code = scal_zero;
    }
    if (pock_is_private(reg.right.get())) {
        l.result.take(reg.right);
    } else {
        l.source.take(reg.right);
        pock_new_like(l.result, nested, l.source);
    }
}

void next_item(level& l) {
    if (l.source.empty())
        reg.right.take(l.result->items()[l.next]);
    else
        reg.right.share(l.source->items()[l.next]);
}

void simple_array(unsigned code) {
    if (scal_maps_case(code)) return scal_map_case(code);
    const word count = reg.right->item_count();
    const bool any_type = code == scal_zero || code == token::plus;
    if (!any_type && count != 0 && !reg.right->is_numeric()) throw rule::no_numbers();
    if (code != token::plus && (count == 0 || code == scal_zero))
        scal_fill_bits(false);
    else
        scal_monadic_array(code);
    if (count != 1) return;
    if (reg.result->rank() == 0 && reg.result->element() == boolean)
        scal_result_bool(reg.result->data()[0] >> 7);
    else if (reg.result->element() == boolean) { // single items are never stored as bits
        const bool bit = reg.result->data()[0] >> 7;
        temp_entry model;
        model.take(reg.result);
        *pock_new_like(reg.result, int8, model)->data() = bit;
    }
}

} // namespace

action scal_monadic(unsigned code) {
    if (reg.right.is_pocket() && reg.right->is_plain()) {
        simple_array(code);
        return action::act_none;
    }
    level_stack stack;
    auto& levels = stack.levels;
    for (;;) {
        exec_resolve_cell(reg.right);
        bool answered = true;
        if (reg.right.is_pocket() && reg.right->is_plain()) {
            simple_array(code);
        } else if (reg.right.is_pocket() && reg.right->is_nested()) {
            open_level(stack, code);
            answered = false;
        } else if (reg.right.is_pocket() && scal_ref_monadic(code)) {
            reg.right.release();
        } else { // a namespace: + and ⎕C answer it as it is, and a prototype has 0 in its place
            const bool accepted =
                code == token::plus || code == scal_zero || (scal_maps_case(code) && code <= scal_fold_case);
            if (!ns_is_reference(reg.right.value) || !accepted) err_signal(err::domain);
            if (code == scal_zero)
                scal_result_bool(false);
            else
                reg.result.take(reg.right);
        }
        for (;; answered = true) { // the answer goes up through every level that it completes
            if (levels.empty()) return action::act_none;
            level& l = levels.back();
            if (answered) l.result->items()[l.next++] = reg.result.give();
            if (l.next < l.count) break;
            reg.result.take(l.result);
            // 1 'a' is stored as a nested array, but the zeros in its place are a simple one.
            if (l.code == scal_zero || scal_maps_case(l.code)) pock_simplify(reg.result);
            levels.pop_back();
        }
        code = levels.back().code;
        next_item(levels.back());
    }
}

action scal_monadic_conjugate() {
    const held r = reg.right.value;
    if (r.is_pocket() && (r->is_nested() || (r->is_plain() && r->element() == cmpx))) return scal_monadic(token::plus);
    reg.result.take(reg.right);
    return action::act_none;
}
action scal_monadic_negate() { return single<negate>(token::minus); }
action scal_monadic_direction() { return single<direction>(token::times); }
action scal_monadic_reciprocal() { return single<reciprocal>(token::divide); }
action scal_monadic_ceiling() { return single<ceiling>(token::ceiling); }
action scal_monadic_floor() { return single<floor>(token::floor); }
action scal_monadic_exp() { return single<elsewhere>(token::power); }
action scal_monadic_log() { return single<elsewhere>(token::log); }
action scal_monadic_magnitude() { return single<magnitude>(token::stile); }
action scal_monadic_factorial() { return single<elsewhere>(token::factorial); }
action scal_monadic_pi_times() { return single<elsewhere>(token::circle); }
action scal_monadic_not() { return single<logical_not>(token::tilde); }

} // namespace zalvor
