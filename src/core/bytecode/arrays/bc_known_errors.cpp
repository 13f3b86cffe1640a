#include "core/bytecode/arrays/bc_known_errors.h"

#include "arrays/select/index.h"
#include "core/bytecode/arrays/bc_changed_array.h"
#include "core/bytecode/arrays/bc_short.h"
#include "scalar/rules.h"
#include "scalar/scal.h"

namespace zalvor {

namespace {

// Scalar functions.

bool is_simple(bc_value v) { return v.is_number() || (v.is_pocket() && v->is_plain()); }
bool is_text(bc_value v) { return v.is_pocket() && v->is_character(); }
bool has_items(bc_value v) { return v.is_number() || v->item_count() != 0; }

bool takes_text(const bc_instruction* in) {
    if (!in->x.present()) return in->function == token::plus;
    return in->function == token::equal || in->function == token::not_equal;
}

std::optional<apl_error> scalar_error(const bc_instruction* in, const bc_value* window) {
    const bc_value x = in->x.present() ? window[in->x.cell] : bc_value::whole(1), y = window[in->y.cell];
    if (x.is_number() && y.is_number()) {
        const bool fails = in->function == token::divide && rule::quotient::fails(x.real(), y.real());
        return fails ? std::optional(rule::quotient::failure()) : std::nullopt;
    }
    if (!x.is_array() || !y.is_array()) return {};
    if (!x.is_number() && !y.is_number() && !scal_conform(x.get(), y.get())) return scal_mismatch(x.get(), y.get());
    const bool needs_numbers = is_simple(x) && is_simple(y) && has_items(x) && has_items(y) && !takes_text(in);
    return needs_numbers && (is_text(x) || is_text(y)) ? std::optional(rule::no_numbers()) : std::nullopt;
}

// Places. Only whole numbers are looked at. A negative one is left to the general way: the INDEX ERROR of x[¯1] comes
// from another source line than that of x[99], and ⎕DMX tells which.

enum class place { inside, outside, unclear };

place place_along(word length, std::span<const std::int32_t> indices) {
    place is = place::inside;
    for (const std::int32_t i : indices) {
        if (i < 0) return place::unclear;
        if (word(i - std::int64_t(bc.origin)) >= length) is = place::outside;
    }
    return is;
}

bool brackets_lead_outside(const pocket* array, const bc_list_item* index, const bc_value* window) {
    bool outside = false;
    for (unsigned axis = 0; axis < array->rank(); ++axis, ++index) {
        if (const bc_value i = bc_peek(window, *index); !i.empty()) {
            bc_short indices;
            if (!indices.read(i) || indices.is_text) return false;
            const place is = place_along(array->shape()[axis], indices.all());
            if (is == place::unclear) return false;
            outside |= is == place::outside;
        }
        if (index->last) return outside && axis + 1 == array->rank();
    }
    return false;
}

bool squad_leads_outside(const pocket* array, std::span<const std::int32_t> indices) {
    if (indices.size() > array->rank()) return false;
    for (unsigned axis = 0; axis < indices.size(); ++axis)
        if (const place is = place_along(array->shape()[axis], indices.subspan(axis, 1)); is != place::inside)
            return is == place::outside;
    return false;
}

bool pick_leads_outside(const pocket* array, std::span<const std::int32_t> path) {
    for (const std::int32_t& step : path) {
        if (!array->is_array() || array->rank() != 1) return false;
        const place is = place_along(array->shape()[0], {&step, 1});
        if (is != place::inside || !array->is_nested()) return is == place::outside;
        array = array->items()[step - bc.origin].get();
    }
    return false;
}

bool leads_outside(const bc_instruction* in, const bc_value* window) {
    const auto list = [&] { return &bc.top->routine->program->lists[in->list]; };
    const bc_value x = window[in->x.cell], y = window[in->y.cell];
    if (in->op == bc_op::index) return x.is_pocket() && x->is_array() && brackets_lead_outside(x.get(), list(), window);
    if (in->op == bc_op::store_item) {
        const pocket* const array = bc_array_to_change(in, bc.top);
        return array && in->function != token::comma && y.is_array() && brackets_lead_outside(array, list(), window);
    }
    bc_short places;
    if (!in->x.present() || !y.is_pocket() || !y->is_array() || !places.read(x) || places.is_text) return false;
    return in->function == token::squad ? squad_leads_outside(y.get(), places.all())
                                        : pick_leads_outside(y.get(), places.all());
}

} // namespace

std::optional<apl_error> bc_known_error(const bc_instruction* in) {
    const bc_value* const window = bc.top->window;
    if (in->op >= bc_op::add && in->op <= bc_op::scalar) return scalar_error(in, window);
    const bool selects = in->op == bc_op::primitive ? in->function == token::squad || in->function == token::disclose
                                                    : in->op == bc_op::index || in->op == bc_op::store_item;
    return selects && leads_outside(in, window) ? std::optional(idx_position_outside()) : std::nullopt;
}

} // namespace zalvor
