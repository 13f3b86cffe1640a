/*
 * Runs a small direct function over whole arrays instead of once for each item. The class formula
 * reads the body from its end to its start into steps for a stack; cannot_fail takes these steps
 * on bounds of size alone, and take_steps takes them on the arrays. op_apply_formula settles every
 * reason to decline before it changes a register, since the function may then have to be called
 * item by item. The steps are read anew for each application, because the values of variables are
 * built into them.
 */
#include "operators/fast/formula.h"

#include "core/bytecode/unboxed.h"
#include "core/doors/bytecode.h"
#include "memory/heap/mapped.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "operators/operands/operand_body.h"
#include "operators/operands/whole_arrays.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <array>
#include <limits>
#include <span>

namespace zalvor {

namespace {

struct formula_step { // each takes its arguments from a stack, and leaves its value there
    enum kind : std::uint8_t { omega, alpha, number, monadic, dyadic } does;
    unsigned function = 0;
    bc_value value{};
};

// The steps of a direct function's only statement, in the order in which they are taken. None: it does other things.
class formula {
    static constexpr unsigned most_steps = 16, deepest = 4; // of parentheses
    std::array<formula_step, most_steps> all;
    unsigned count = 0;
    // Once cleared it is never set again. That is why add and add_number may return true even for
    // something that doesn't fit: the loop in read_expression and the constructor look here.
    bool fits = true;
    body_reader body;

    bool add(formula_step step) {
        fits &= count < most_steps;
        if (fits) all[count++] = step;
        return true;
    }

    bool add_number(held single) {
        const bc_value number = single.is_pocket() ? bc_number_in(single.get()) : bc_none;
        fits &= number.is_number();
        return add({formula_step::number, 0, number});
    }

    bool read_value(unsigned depth) { // false: there is none
        if (body.take(special::omega)) return add({formula_step::omega});
        if (body.take(special::alpha)) return add({formula_step::alpha});
        // Reading goes backwards, so a parenthesis is met at its closing end first.
        if (body.take({token::close_parenthesis})) {
            fits &= depth < deepest && read_expression(depth + 1) && body.take({token::open_parenthesis});
            return true;
        }
        if (body.is_at_name()) return add_number(body.take_variable());
        const held constant = body.take_constant();
        return constant && add_number(constant);
    }

    // A value, then functions, each with the value on its left if there is one. {2×⍵+1} becomes 1,
    // ⍵, +, 2, ×. read_value adds its steps before the function is added, so a left argument lies
    // on top of the stack and the right one below it.
    bool read_expression(unsigned depth) {
        if (!read_value(depth)) return false;
        while (fits) {
            const unsigned function = body.take_if(op_reckons);
            if (function == token::none) return true;
            add({read_value(depth) ? formula_step::dyadic : formula_step::monadic, function});
        }
        return false;
    }

  public:
    explicit formula(held function) : body(function) { fits = read_expression(0) && fits && body.at_start(); }
    std::span<const formula_step> steps() const { return {all.data(), fits ? count : 0}; }
    static constexpr unsigned most_values = most_steps;
};

// How far from 0 the items of a value may be, and are at least. Characters are beyond all limits: they can only be
// compared for being the same.
struct distance {
    double least, most;
};
constexpr double no_limit = std::numeric_limits<double>::infinity();

distance distance_of(const slot& argument) {
    if (argument->is_character()) return {0, no_limit};
    const bool is_float = argument->element() == element_type::float64;
    // Integers get the bound of int32 without a look at the items. least is 0 because an array may
    // hold a 0, which makes any division by ⍵ or ⍺ decline.
    return {0, is_float ? op_largest_magnitude(argument.get()) : -double(INT32_MIN)};
}

double most_after(unsigned function, distance left, distance right) {
    switch (function) {
    case token::times: return left.most * right.most;
    case token::divide: return right.least == 0 ? no_limit : left.most / right.least;
    // ⌈, ⌊ and | give no more than the larger of the two sizes, so for them the sum is a generous
    // bound.
    case token::plus:
    case token::minus:
    case token::ceiling:
    case token::floor:
    case token::stile: return left.most + right.most;
    default: return 1; // comparisons
    }
}

// No value on the way can be too large, nor can anything be divided by 0.
bool cannot_fail(std::span<const formula_step> steps) {
    constexpr double safe = 1E300;
    std::array<distance, formula::most_values> values;
    unsigned depth = 0;
    for (const formula_step& step : steps) {
        switch (step.does) {
        case formula_step::omega: values[depth++] = distance_of(reg.right); break;
        case formula_step::alpha: values[depth++] = distance_of(reg.left); break;
        case formula_step::number: {
            const double size = std::abs(step.value.real());
            // The size of a constant is known exactly: ⍵÷4 is bounded by a quarter of the largest
            // item, while ⍵÷0 has no limit and declines.
            values[depth++] = {size, size};
            break;
        }
        case formula_step::monadic: {
            const bool keeps_size = step.function != token::divide && step.function < token::less;
            distance& value = values[depth - 1];
            if (!keeps_size || value.most > safe) return false;
            // Rounding moves a value by less than 1: ⌈2.5 is 3, within the bound 3.5. least falls
            // to 0, since ⌊0.5 is 0.
            value = {0, value.most + 1}; // ⌊ and ⌈
            break;
        }
        case formula_step::dyadic: {
            const distance left = values[--depth], right = values[depth - 1];
            const bool is_same = step.function == token::equal || step.function == token::not_equal;
            // Only = and ≠ let characters through, whose most is infinite.
            if (!is_same && !(std::max(left.most, right.most) <= safe)) return false;
            values[depth - 1] = {0, most_after(step.function, left, right)};
            // Put as a negated <= so that a NaN declines too. With floats up to 1E200 the bound of
            // ⍵×⍵ overflows to infinity, and the formula is turned down.
            if (!(values[depth - 1].most <= safe)) return false;
        }
        }
    }
    return true;
}

void take_steps(std::span<const formula_step> steps) { // the value into the result register
    std::array<temp_entry, formula::most_values> values;
    unsigned depth = 0;
    const temp_entry nothing;
    for (const formula_step& step : steps) {
        switch (step.does) {
        case formula_step::omega: values[depth++].share(reg.right.value); break;
        case formula_step::alpha: values[depth++].share(reg.left.value); break;
        case formula_step::number: values[depth++].set(bc_box(step.value)); break;
        case formula_step::monadic: values[depth - 1].set(op_compute(step.function, nothing, values[depth - 1])); break;
        case formula_step::dyadic:
            --depth;
            // The left argument is on top, and the value replaces the right one below it.
            // Releasing the spare entry lets go of an array that may be large before the next step
            // makes another.
            values[depth - 1].set(op_compute(step.function, values[depth], values[depth - 1]));
            values[depth].release();
        }
    }
    reg.result.take(values[0]);
}

// Of a few items the calls cost less once the function is hot, and to become hot it has to be called.
bool has_to_warm_up(held function) {
    constexpr word few = 16;
    const word items = std::max(reg.right->item_count(), reg.left ? reg.left->item_count() : 1);
    return items <= few && bc_is_untranslated(function);
}

bool suits(const slot& argument) {
    return argument->is_plain() && (op_has_real_items(argument.get()) || argument->is_character());
}

} // namespace

bool op_apply_formula(held function, unsigned rank, const word* shape) {
    if (bc_watchers || !suits(reg.right) || (reg.left && !suits(reg.left)) || decimal_arithmetic()) return false;
    if (has_to_warm_up(function)) return false;
    const formula read(function);
    const std::span<const formula_step> steps = read.steps();
    const auto asks_for_alpha = [](const formula_step& step) { return step.does == formula_step::alpha; };
    // ⍺ is looked for before cannot_fail is called, as that reads reg.left without asking whether
    // there is one.
    if (steps.empty() || (!reg.left && std::ranges::any_of(steps, asks_for_alpha)) || !cannot_fail(steps)) return false;
    // A single item of whatever rank becomes a scalar, so that a vector of one item can go with a
    // matrix, for example.
    for (slot* const argument : {&reg.left, &reg.right})
        if (*argument && (*argument)->item_count() == 1) op_reshape(*argument, 0, nullptr);
    take_steps(steps);
    // Puts the value into the caller's shape, and spreads the one number of a body such as {5}
    // over all of it.
    op_reshape(reg.result, rank, shape);
    // {⍵} has no step that computes anything, so its value can be the argument itself.
    if (map_is_mapped(reg.result.get())) pock_unshare(reg.result); // else later changes would go to its file
    pock_squeeze_slot(reg.result);
    return true;
}

} // namespace zalvor
