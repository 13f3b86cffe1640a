#include "core/bytecode/arrays/bc_functions.h"

#include "codes/function_codes.h"
#include "core/bytecode/bc_machine.h"
#include "core/functions/dfn.h"
#include "core/parse.h"
#include "operators/key/key.h"
#include "operators/op.h"

#include <algorithm>
#include <array>

namespace zalvor {

namespace {

bool is_pure_code(word code) {
    switch (code) {
    case token::execute:
    case token::roll:
    case token::branch:
    case token::assign: return false;
    default: return code < first_system_function || code >= first_idiom || bc_is_pure_system_function(unsigned(code));
    }
}

bool is_count(bc_value n) { return n.is_whole() && n.integer() >= 0; }

bool is_pure_operator(const code_cell* cell) {
    switch (cell->code.bits) {
    case cell_code::wrapped:
    case token::slash... token::product_dot:
    case token::each:
    case token::commute:
    case token::jot:
    case token::over:
    case token::at:
    case token::open_bracket:
    case token::rank_operator: return true;
    case token::power_operator: // inverses are written in APL
        return !cell->right.is_pocket() || !cell->right->is_array() || is_count(bc_number_in(cell->right.get()));
    default: return false;
    }
}

bool is_pure_within(held function, unsigned depth) {
    if (!function.is_pocket()) return is_pure_code(function.bits);
    if (function->is_array()) return true;
    if (function->kind() != pocket_class::code_cell || depth == 0) return false;
    const auto cell = function.as<code_cell>();
    if (cell->code == held::immediate(token::key) && !(cell->type & code_cell::train))
        return op_key_knows(cell->left) || is_pure_within(cell->left, depth - 1);
    if (cell->type & code_cell::train ? !is_pure_within(cell->code, depth - 1) : !is_pure_operator(cell)) return false;
    return is_pure_within(cell->left, depth - 1) &&
           (cell->type & code_cell::with_search_table || is_pure_within(cell->right, depth - 1));
}

} // namespace

bool bc_is_pure_system_function(unsigned function) {
    static const std::array pure{sysfn_function_code(u"UCS"), sysfn_function_code(u"C"), sysfn_function_code(u"VFI"),
                                 sysfn_function_code(u"FMT"), sysfn_function_code(u"DT")};
    return std::ranges::count(pure, function) != 0;
}

bool bc_is_pure(held function) {
    constexpr unsigned deepest = 6; // deeper ones go on in the executor's loop
    return is_pure_within(function, deepest);
}

held bc_make_function(const bc_form& form, const bc_value* window) {
    using enum bc_form::kind;
    switch (form.is) {
    case none: return {};
    case code: return held::immediate(form.code);
    case cell:
    case array: return bc_box(bc_share(bc_peek(window, form.value)));
    case braces: return dfn_new_closure(form.code);
    case self: return pock_share(held(exec_running_dfn()));
    case derived:
    case train:
    case operated: break;
    }
    static constexpr std::array operands{&code_cell::left, &code_cell::right};
    static constexpr std::array tines{&code_cell::left, &code_cell::code, &code_cell::right};
    temp_entry function{op_new_code_cell(held::immediate(form.code))};
    function->type |= (form.is == train ? code_cell::train : 0) | (form.complete ? code_cell::complete : 0);
    for (std::size_t i = 0; i < form.parts.size(); ++i) {
        const held part = bc_make_function(form.parts[i], window);
        function.value.as<code_cell>()->*(form.is == derived ? operands[i] : tines[i]) = part;
    }
    return function.give();
}

} // namespace zalvor
