// The dyadic driver: nested arguments are taken apart level by level until simple arrays meet (scald_arrays.cpp).
#include "codes/err.h"
#include "codes/handlers.h"
#include "codes/messages/general_messages.h"
#include "memory/values/fsup.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "scalar/axis.h"
#include "scalar/results.h"
#include "scalar/scald_arrays.h"
#include "spaces/doors/net_doors.h"
#include "spaces/space.h"

#include <algorithm>
#include <bit>
#include <deque>

namespace zalvor {

namespace {

using enum element_type;

// A level of a nested pair whose items are being computed. Levels come and go in order, as the chain of temporaries
// wants it.
struct level {
    temp_entry left, right, result;
    word next = 0, count;
    unsigned code;
    bool references = false;
};
struct level_stack {
    std::deque<level> levels;
    ~level_stack() {
        while (!levels.empty()) levels.pop_back();
    }
};

void conform_nested(const slot& left, const slot& right, temp_entry& result, word& count) {
    const bool left_array = left->is_array(), right_array = right->is_array();
    const slot* model = left_array ? &left : &right;
    if (left_array && right_array) {
        const word l = left->item_count(), r = right->item_count();
        if (l == 1 && (r != 1 || right->rank() > left->rank()))
            model = &right;
        else if (!scal_conform(left.get(), right.get()))
            throw scal_mismatch(left.get(), right.get());
    }
    pock_new_like(result, nested, *model);
    count = result->item_count();
}

void open_level(level_stack& stack, unsigned code) {
    level& l = stack.levels.emplace_back();
    l.left.take(reg.left);
    l.right.take(reg.right);
    conform_nested(l.left, l.right, l.result, l.count);
    l.code = l.count == 0 ? scal_zero : code; // the one pass over an empty array makes its prototype
    if (l.count == 0) l.count = 1;
}

bool is_reference(const slot& s) { return !s->is_array(); }

// Namespaces are equal to themselves only; nothing else is known of them.
void references(unsigned code) {
    if (scal_ref_dyadic(code)) return;
    if (code != scal_zero && code != token::equal && code != token::not_equal) err_signal(err::domain);
    const bool unequal = code == token::not_equal;
    if (is_reference(reg.left) && is_reference(reg.right)) {
        const bool same = reg.left.value == reg.right.value ||
                          (reg.left->whole_type() == null_type_word && reg.right->whole_type() == null_type_word);
        return scal_result_bool(code != scal_zero && same != unequal);
    }
    const slot& simple = is_reference(reg.left) ? reg.right : reg.left;
    if (simple->rank() == 0) return scal_result_bool(unequal);
    pocket* const made = pock_new_like(reg.result, int8, simple);
    if (simple->item_count() != 0) *made->data() = unequal;
}

void require_value(slot& s) {
    exec_resolve_cell(s);
    if (!s.is_pocket() || !(s->is_array() || ns_is_reference(s.value))) err_signal(err::domain);
}

// The right register becomes `left` f itself.
void restructure(token::code function, held left) {
    reg.left.set(left);
    static_cast<void>(handler_table[function].dyadic()); // no APL code runs
    reg.right.take(reg.result);
}

// The array in the right register lies along some axes of the model, and is repeated along the others.
void spread_along(const unsigned* axes, unsigned count, const slot& model) {
    const unsigned rank = model->rank(), mask = op_axis_mask(count, axes);
    double numbers[max_rank];
    if (!std::is_sorted(axes, axes + count)) {
        for (unsigned i = 0; i < count; ++i) numbers[i] = quad_io() + std::popcount(mask & ((1u << axes[i]) - 1));
        restructure(token::transpose, pock_from_vector(float64, numbers, count));
    }
    for (unsigned axis = 0; axis < rank; ++axis) numbers[axis] = mask >> axis & 1 ? double(model->shape()[axis]) : 1;
    restructure(token::rho, pock_from_vector(float64, numbers, rank));
    for (unsigned axis = rank; axis-- != 0;) {
        if (mask >> axis & 1) continue;
        reg.axis.set(pock_from_int(std::int32_t(axis) + quad_io()));
        restructure(token::slash, pock_from_u64(model->shape()[axis]));
    }
}

// A f[K] B: the argument of lower rank lies along the axes K of the other one.
action with_axis(unsigned code) {
    require_value(reg.left);
    require_value(reg.right);
    const auto rank_of = [](const slot& s) { return s->is_array() ? s->rank() : 0; };
    const bool left_higher = rank_of(reg.left) >= rank_of(reg.right);
    slot &higher = left_higher ? reg.left : reg.right, &lower = left_higher ? reg.right : reg.left;
    if (rank_of(higher) == 0 && !(reg.axis.is_pocket() && reg.axis->is_array() && reg.axis->item_count() == 0)) {
        local_acc axis(reg.axis, value_type::float64, why::invalid_axis); // a scalar has no axis
        axis.next();
        err_signal(axis.float64 == 0 ? err::rank : err::length, why::invalid_axis); // 0 as it was given, whatever ⎕IO
    }
    unsigned axes[max_rank];
    const unsigned count = op_axis_list(axes, rank_of(higher));
    if (count != rank_of(lower)) err_signal(err::length, why::invalid_axis);
    if (count == 0) return scal_dyadic(code);
    op_axis_mask(count, axes); // refuses an axis that is given twice
    for (unsigned i = 0; i < count; ++i)
        if (lower->shape()[i] != higher->shape()[axes[i]]) err_signal(err::length);

    temp_entry kept;
    kept.take(higher);
    if (!left_higher) reg.right.take(lower);
    spread_along(axes, count, kept);
    if (left_higher) {
        reg.left.take(kept);
    } else {
        reg.left.take(reg.right);
        reg.right.take(kept);
    }
    return scal_dyadic(code);
}

} // namespace

action scal_dyadic(unsigned code) {
    if (!reg.axis.empty()) return with_axis(code);
    if (reg.left->is_plain() && reg.right->is_plain()) return scal_simple_arrays(code);
    if (ns_is_reference(reg.left.value) && ns_is_reference(reg.right.value)) {
        references(code);
        return action::act_none;
    }
    level_stack stack;
    auto& levels = stack.levels;
    for (;;) {
        require_value(reg.left);
        require_value(reg.right);
        const auto splits = [](const slot& s) { return s->is_nested() || (s->is_plain() && s->item_count() > 1); };
        bool answered = true;
        if (reg.left->is_plain() && reg.right->is_plain()) {
            PASS_ON(scal_simple_arrays(code));
        } else if (splits(reg.left) || splits(reg.right)) {
            open_level(stack, code);
            answered = false;
        } else {
            references(code);
            if (!levels.empty()) levels.back().references = true;
        }
        // The answer goes up through every level that it completes.
        for (;; answered = true) {
            if (levels.empty()) return action::act_none;
            level& l = levels.back();
            if (answered) l.result->items()[l.next++] = reg.result.give();
            if (l.next < l.count) break;
            reg.result.take(l.result);
            // 1 'a' is stored as a nested array, but 1 'a'=1 2 has only numbers. Other functions refuse characters.
            if (l.references || l.code == scal_zero || l.code == token::equal || l.code == token::not_equal)
                pock_simplify(reg.result);
            levels.pop_back();
        }
        const level& l = levels.back();
        reg.left.set(pock_item_at(l.left, l.next));
        reg.right.set(pock_item_at(l.right, l.next));
        code = l.code;
    }
}

} // namespace zalvor
