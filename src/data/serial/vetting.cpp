#include "data/serial/vetting.h"

#include "codes/handlers.h"
#include "codes/idiom_rows.h"
#include "core/doors/external.h"
#include "core/functions/dfn.h"
#include "memory/heap/long_work.h"
#include "memory/tables/pool.h"
#include "memory/values/fsup.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "operators/op.h"
#include "operators/operands/whole_arrays.h"
#include "operators/variant.h"
#include "syntax/code_check.h"
#include "syntax/ctrl_match.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

namespace zalvor {

namespace {

bool is_stamp(held stamp) {
    if (stamp.empty()) return true;
    const word count = stamp.is(pocket_class::nested) ? stamp->item_count() : 0;
    const bool has_layout = count == 3; // of its lines, where these aren't indented by their structure
    if (count != 2 && !has_layout) return false;
    const auto holds_numbers = [](held item) { return item.is_pocket() && item->is_numeric(); };
    const held time = stamp->items()[0], user = stamp->items()[1];
    return holds_numbers(time) && time->item_count() == 1 && user.is_pocket() && user->is_character() &&
           (!has_layout || holds_numbers(stamp->items()[2]));
}

bool all_are_numbers(const pocket* floats, word count) {
    bool unordered = false;
    for (const double x : std::span(floats->data<double>(), count)) unordered |= std::isnan(x);
    return !unordered;
}

std::span<const held> parts_of(const pocket* p) {
    if (p->is_nested()) return {p->data<held>(), std::max<word>(p->item_count(), 1)};
    if (p->kind() == pocket_class::code_cell) return {&static_cast<const code_cell*>(p)->left, code_cell::parts};
    return {};
}

bool is_operand(held value) {
    const bool is_idiom = value.bits - first_idiom < idiom_count;
    return value.is_pocket() || (!value.empty() && (value.bits < handler_count || is_idiom));
}

bool is_defined_operator(held value) {
    if (is_dfn(value)) return value.as<dfn_frame>()->kind_of() != dfn_frame::function;
    if (is_tfn(value)) return value.as<function_object>()->header_flags() & header::left_operand;
    return op_derived_by(value, op_monadic_array) || op_derived_by(value, op_dyadic_array);
}

bool holds_functions(held array) {
    return array.is(pocket_class::nested) &&
           std::ranges::all_of(parts_of(array.get()), [](held item) { return item.is_pocket() && !vet_is_data(item); });
}

bool vet_train(const code_cell* train) { // f g, f g h or A g h
    return is_operand(train->left) && is_operand(train->code) && (train->right.empty() || is_operand(train->right));
}

// A new primitive operator needs a case here, or functions that it has derived can't be read from component files. An
// operator that has a name may still wait for its left operand.
bool vet_operands(const code_cell* derived) {
    const held left = derived->left, right = derived->right;
    const bool left_fits = left.empty() || is_operand(left);
    if (derived->code.is_pocket()) {
        if (!is_defined_operator(derived->code) || !left_fits) return false;
        const bool takes_right = op_is_dyadic_definition(derived->code);
        return right.empty() ? !takes_right || left.empty() : takes_right && is_operand(right);
    }
    switch (derived->code.bits) {
    case cell_code::wrapped:
    case cell_code::operand: return is_operand(left) && right.empty();
    case cell_code::in_space: return is_operand(left) && ns_is_space(right);
    case cell_code::function_array:
    case op_monadic_array:
    case op_dyadic_array: return holds_functions(left) && right.empty();
    case token::open_bracket: return is_operand(left) && vet_is_data(right);
    case token::slash:
    case token::slash_first:
    case token::backslash:
    case token::backslash_first:
    case token::each:
    case token::spawn:
    case token::commute:
    case token::ibeam:
    case token::key: return left_fits && right.empty();
    case token::jot:
    case token::product_dot:
    case token::power_operator:
    case token::over:
    case token::rank_operator:
    case token::stencil:
    case token::at:
    case cell_code::quad_replace:
    case cell_code::quad_search:
    case cell_code::quad_opt:
    case cell_code::quad_variant: return left_fits && is_operand(right);
    default: return false;
    }
}

} // namespace

bool vet_array_type(const pocket* array) {
    return unsigned(array->element()) < element_type_count && array->element() != element_type::rats &&
           array->is_nested() == (array->element() == element_type::nested);
}

std::optional<word> vet_item_count(std::span<const word> shape) {
    constexpr word most_items = word(1) << 56;
    if (std::ranges::any_of(shape, [](word axis) { return std::int64_t(axis) < 0; })) return {};
    if (std::ranges::count(shape, 0) != 0) return 0;
    word count = 1;
    for (const word axis : shape)
        if (__builtin_mul_overflow(count, axis, &count) || count >= most_items) return {};
    return count;
}

bool vet_adopt_items(slot& array, element_type written_as, const std::function<const avu_tables&()>& characters) {
    const word count = array->item_count();
    switch (written_as) {
    case element_type::char8: {
        const avu_tables& table = characters();
        temp_entry wide;
        const auto to = pock_new_like(wide, element_type::wchar16, array)->data<char16_t>();
        for (word i = 0; i < count; ++i) to[i] = char16_t(table[array->data()[i]]);
        array.take(wide);
        return true;
    }
    case element_type::int64: pock_coerce_slot(array, element_type::float64); return true;
    case element_type::float64: return all_are_numbers(array.get(), count);
    case element_type::cmpx: return all_are_numbers(array.get(), 2 * count);
    case element_type::decf_dpd:
        for (decimal_value& x : pock_span<decimal_value>(array.get())) x = dec_from_dpd(x);
        [[fallthrough]];
    case element_type::decf_bid:
        return std::ranges::all_of(pock_span<decimal_value>(array.get()), [](decimal_value x) { return x == x; });
    default: return true;
    }
}

bool vet_is_data(held value) { return value.is_pocket() && (value->is_array() || ns_is_reference(value)); }

bool vet_is_value(held value) {
    return vet_is_data(value) || is_tfn(value) || is_dfn(value) || value.is(pocket_class::code_cell) ||
           na_is_association(value) || exec_is_external(value, external_kind::processor);
}

bool vet_names_trigger(const symtab_entry* entry) {
    if (entry->classified() != name_class::trigger || !entry->value.is_pocket()) return false;
    const auto names = entry->value.as<pocket_list>(); // of a variable and of its function
    return is_tfn(entry->value) ||
           (names->kind() == pocket_class::list && names->size() == 2 && std::ranges::all_of(*names, vet_is_symbol));
}

bool vet_association(const pocket* p) {
    if (p->kind() == pocket_class::native_call)
        return (rt_res_is(p, resource_kind::library) || rt_res_is(p, resource_kind::processor)) &&
               p->block_words() == words_in<resource_record> && !static_cast<const resource_record*>(p)->next;
    if (exec_is_external(p, external_kind::processor))
        return p->block_words() == words_in<ap_function> && vet_is_symbol(static_cast<const ap_function*>(p)->name) &&
               ap_is_function_header(static_cast<const ap_function*>(p)->header_flags());
    const auto f = static_cast<const na_assoc*>(p);
    constexpr word optional_flags = (header::right | header::result) << 4; // where type_word puts them
    return (p->type & ~optional_flags) == na_assoc::type_word(external_kind::native, 0) &&
           p->block_words() == words_in<na_assoc> && vet_is_symbol(f->name) && !f->program &&
           f->owner.is(pocket_class::native_call) && f->declaration.is_pocket() && f->declaration->is_character();
}

bool vet_is_symbol(held value) { return value.is(pocket_class::name) && value->block_words() > pool_node::words_long; }
bool vet_is_empty_reference(held value) { return exec_is_cell(value) && value->subtype() == indirect::no_namespace; }

bool vet_class_fits(name_class of, held value) {
    switch (of) {
    case name_class::label:
    case name_class::variable: return vet_is_value(value);
    case name_class::function:
    case name_class::op: return vet_is_value(value) && !vet_is_data(value);
    case name_class::space: return ns_is_reference(value);
    default: return false;
    }
}

bool vet_function(const function_object* f) {
    return f->code.is(pocket_class::code) && tok_code_is_sound(f->code, f->names) &&
           tok_names_symbol(f->names, f->lines()->lines()[0].name_index()) &&
           (f->layout() < function_object::newest_layout || is_stamp(f->stamp));
}

bool vet_dfn(const dfn_frame* f) {
    if (f->slots != dfn_frame::held_words || f->body == 0 || !tok_code_is_sound(f->code, f->names, f->body) ||
        !is_stamp(f->stamp) || !(f->name.empty() || vet_is_symbol(f->name)))
        return false;
    const auto code = f->code.as<std::uint8_t>();
    const unsigned closing = ctrl_closing_brace(code, unsigned(f->body));
    const bool may_have_stops = f->code.is(pocket_class::code);
    // The third byte before a keyword is its depth.
    return f->kind_of() == dfn_kind_of_brace(code[closing]) && f->depth == code[closing - 3] &&
           (may_have_stops || !(f->flags & dfn_frame::has_stops));
}

bool vet_code_cell(const code_cell* cell) {
    if (cell->type & code_cell::train) return vet_train(cell);
    const bool fresh_table = !(cell->type & code_cell::with_search_table) || cell->right.empty();
    return fresh_table && vet_operands(cell);
}

bool vet_circle_exists(std::span<const pocket* const> starts) {
    std::unordered_map<const pocket*, bool> left; // what the walk has met; true: it is done with that
    std::vector<std::pair<const pocket*, word>> path;
    const auto comes_back = [&](held value) {
        if (!value.is_pocket() || parts_of(value.get()).empty()) return false;
        const auto [at, is_new] = left.try_emplace(value.get(), false);
        if (is_new) path.emplace_back(value.get(), 0);
        return !is_new && !at->second;
    };
    for (const pocket* start : starts)
        for (comes_back(start); !path.empty();) {
            ws_work_on();
            const auto [p, next] = path.back();
            if (next == parts_of(p).size()) {
                left[p] = true;
                path.pop_back();
            } else if (comes_back(parts_of(p)[path.back().second++])) {
                return true;
            }
        }
    return false;
}

} // namespace zalvor
