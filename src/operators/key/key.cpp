// f⌸: the operand meets each different key with the cells that carry it, or with their positions.
#include "operators/key/key.h"
#include "arrays/cat.h"
#include "arrays/mixed.h"
#include "arrays/nest.h"
#include "arrays/shape.h"
#include "codes/err.h"
#include "core/functions/dfn.h"
#include "core/parse.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "operators/key/key_groups.h"
#include "operators/op.h"
#include "scalar/scal.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

namespace zalvor {

namespace {

using enum element_type;

// What some operands give is known without calling them.
struct known_operand {
    enum kind { none, keys, tally, enclose, reduce } does = none;
    unsigned function = 0;
    bool last_axis = false;
    bool with_key = false; // ⍺,...
    bool stranded = false; // ⍺(...): the same where both are single items

    // Looks at the operand alone; whether the arguments suit the form that was found is for
    // apply_known to say.
    explicit known_operand(held operand) {
        constexpr auto omega = std::uint8_t(special::omega), alpha = std::uint8_t(special::alpha);
        constexpr std::uint8_t name = token::special_name;
        if (operand == held::immediate(token::left_tack)) does = keys;
        if (!is_dfn(operand)) return;
        std::span<const std::uint8_t> t = dfn_sole_statement(operand);
        if (t.size() > 3 && t[0] == alpha && t[1] == name) {
            with_key = true;
            stranded = t[2] == token::open_parenthesis && t.back() == token::close_parenthesis;
            if (!stranded && t[2] != token::comma) return;
            // `stranded` counts as 0 or 1 here, for the closing parenthesis. The eight tokens of
            // ⍺(+/⍵) and the seven of ⍺,+/⍵ both leave the four of +/⍵.
            t = t.subspan(3, t.size() - 3 - stranded);
        }
        if (t.size() < 3 || t[t.size() - 2] != omega || t.back() != name) return;
        if (t.size() == 3 && t[0] == token::tally) does = tally;
        if (t.size() == 3 && t[0] == token::enclose && !with_key) does = enclose;
        if (t.size() != 4 || (t[1] != token::slash && t[1] != token::slash_first)) return;
        does = reduce;
        // This may be a function without a loop here; reduce_numbers then answers false, and the
        // operand is called.
        function = t[0];
        last_axis = t[1] == token::slash;
    }
};

// The cells of each group, or their positions where the keys stand alone.
void gather_groups(key_groups& g) { reg.left.empty() ? g.key_index_groups() : g.gather_cells(); }

void count_cells(const key_groups& g) {
    // key_groups refuses arguments with INT32_MAX cells or more, so each unsigned count also fits
    // when read as a signed one.
    reg.result.set(pock_from_vector(int32, reinterpret_cast<const std::int32_t*>(g.key_tally().data()), g.groups));
    if (key_tuning_switches & 1) pock_coerce_slot(reg.result, float64); // only tests ask for that
}

template <class Out, class In, class Combine>
void reduce_cells(const key_groups& g, element_type type, Out start, Combine combine) {
    word shape[max_rank];
    std::copy_n(reg.right->shape(), reg.right->rank(), shape);
    const word cell = reg.right->item_count() / shape[0], count = cell * g.groups;
    shape[0] = g.groups;
    Out* const out = pock_new_shaped(reg.result, type, reg.right->rank(), shape)->data<Out>();
    const In* x = reg.right->data<In>();
    // Each group has at least one cell, so no start value is left over in the result.
    std::fill_n(out, count, start);
    // Single items can be found by the number of their cell and need no inner loop.
    if (cell == 1)
        g.each_cell([=](word i, word group) { out[group] = combine(out[group], Out(x[i])); });
    else
        g.each_cell([&](word, word group) {
            // x runs on from one cell into the next, which is right only because each_cell visits
            // them in ascending order.
            for (Out *to = out + group * cell, *const end = to + cell; to != end; ++to) *to = combine(*to, Out(*x++));
        });
    // One infinity or NaN in any group makes the whole call a domain error.
    if constexpr (std::is_floating_point_v<Out>)
        if (!std::all_of(out, out + count, [](Out r) { return std::isfinite(r); })) err_signal(err::domain);
    pock_squeeze_slot(reg.result);
}

// Sums are made as floats: 100+100 wouldn't fit int8. Maximum and minimum stay in the type of the
// items, and their start values give way to a group's first item.
template <class T> bool reduce_numbers(const key_groups& g, unsigned function) {
    using limits = std::numeric_limits<T>;
    const element_type type = reg.right->element();
    switch (function) {
    case token::plus: reduce_cells<double, T>(g, float64, 0, std::plus<>()); return true;
    case token::ceiling:
        reduce_cells<T, T>(g, type, limits::lowest(), [](T a, T b) { return std::max(a, b); });
        return true;
    case token::floor: reduce_cells<T, T>(g, type, limits::max(), [](T a, T b) { return std::min(a, b); }); return true;
    default: return false;
    }
}

bool reduce_groups(const key_groups& g, const known_operand& f) {
    // For a table, ⍺(+⌿⍵) gives a key beside an enclosed vector, not one flat row, so the stranded
    // form is taken for vectors only.
    if (reg.left.empty() || !reg.right->is_numeric() || reg.right->item_count() == 0 || decimal_arithmetic() ||
        reg.right->rank() > (f.last_axis || f.stranded ? 1 : 2))
        return false;
    unsigned function = f.function;
    if (reg.right->element() == boolean) {
        if (function == token::or_) function = token::ceiling;
        if (function == token::and_) function = token::floor;
        // The loops read whole items, and bits are packed, so they are widened first.
        pock_coerce_slot(reg.right, int8);
    }
    switch (reg.right->element()) {
    case int8: return reduce_numbers<std::int8_t>(g, function);
    case int16: return reduce_numbers<std::int16_t>(g, function);
    case int32: return reduce_numbers<std::int32_t>(g, function);
    case float64: return reduce_numbers<double>(g, function);
    default: return false;
    }
}

// Each key before the result for it.
void put_keys_before_result(const key_groups& g) {
    const auto as_table = [](slot& s) {
        reg.right.take(s);
        static_cast<void>(prim_table());
        s.take(reg.result);
    };
    // as_table works through the right and result registers, so the result must be out of the way
    // before the keys are turned into a column.
    temp_entry result;
    result.take(reg.result);
    as_table(result);
    // The keys are shared and not taken, because they still belong to g.
    reg.left.share(g.keys.value);
    as_table(reg.left);
    reg.right.take(result);
    prim_catenate_axis(1, false);
}

// False means that the operand must be called; the result register has not been filled then, and
// the arguments are still in theirs.
bool apply_known(key_groups& g, const known_operand& f) {
    // Without groups there is nothing to compute from, and a key that is a row or nested isn't one
    // plain item to put before a result.
    if (g.groups == 0 || (f.with_key && (g.keys->rank() > 1 || g.keys->is_nested()))) return false;
    switch (f.does) {
    case known_operand::keys: reg.result.share(g.keys.value); return true;
    case known_operand::tally: count_cells(g); break;
    case known_operand::enclose: gather_groups(g); return true;
    case known_operand::reduce:
        if (!reduce_groups(g, f)) return false;
        break;
    default: return false;
    }
    if (f.with_key) put_keys_before_result(g);
    return true;
}

} // namespace

// True promises no shortcut: apply_known can still turn the arguments down, for instance when
// there are no groups.
bool op_key_knows(held operand) { return known_operand(operand).does != known_operand::none; }

bool op_key_begin(held operand) {
    const bool is_function = exec_is_function(operand);
    // An operand that is no function isn't looked into; its syntax error waits until rank and
    // length have been checked.
    const known_operand known(is_function ? exec_unwrapped(operand) : held{}); // before anything moves it
    const auto is_list = [](const slot& s) { return s->is_array() && s->rank() != 0; };
    if (!is_list(reg.right) || (!reg.left.empty() && !is_list(reg.left))) err_signal(err::rank);
    // This refers to the register itself, so squeezing changes the argument in place. Where the
    // keys stand alone, the length check compares them with themselves.
    slot& keys = reg.left.empty() ? reg.right : reg.left;
    if (keys->shape()[0] != reg.right->shape()[0]) err_signal(err::length);
    pock_squeeze_slot(keys);
    if (!is_function) err_signal(err::syntax);
    // g holds its own share of the keys, so gathering can release the registers and the keys are
    // still there for the operand.
    key_groups g(keys);
    if (apply_known(g, known)) return true;
    gather_groups(g);
    temp_entry groups;
    groups.take(reg.result);
    reg.right.share(g.keys.value);
    // For a table of keys one trailing axis is enclosed, so each row becomes an item; for a vector
    // none is.
    prim_enclose_trailing(g.keys->rank() - 1);
    reg.left.take(reg.result);
    reg.right.take(groups);
    return false;
}

action op_key() {
    if (op_key_begin(reg.function.as<code_cell>()->left)) return action::act_none;
    return op_apply_to_cells(reg.function.as<code_cell>()->left);
}

} // namespace zalvor
