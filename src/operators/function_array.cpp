// (a b).f : a function for each space. Each meets the items that stand in its place in the arguments.
// (a b).op : an operator for each space; with operands they become such functions.
//
// In code cells: `function_array` has the functions in `left`. `in_space` has a function or a waiting operator there,
// and in `right` the space that it runs in, or an array of spaces. A waiting operator has its definition in `code`, and
// nothing in `left`.
#include "core/parse.h"
#include "memory/values/acc.h"
#include "memory/values/fsup.h"
#include "memory/values/unshare.h"
#include "operators/op.h"
#include "operators/operands/whole_arrays.h"

namespace zalvor {

namespace {

struct function_array_frame : op_frame {
    word index, items; // 9, 10
};
function_array_frame* frame() { return si_top<function_array_frame>(); }

action op_fn_array_loop(bool applied) {
    for (;; applied = false) {
        if (!applied) {
            const word i = frame()->index;
            temp_entry functions{pock_share(frame()->cell.as<code_cell>()->left)};
            reg.right.share(frame()->right);
            reg.right.set(pock_item_at(reg.right, i));
            if (!frame()->left.empty()) {
                reg.left.share(frame()->left);
                reg.left.set(pock_item_at(reg.left, i));
            }
            reg.function = pock_item_at(functions, i);
            PASS_ON(exec_apply_function(false));
        }
        frame()->result->items()[frame()->index] = reg.result.give();
        if (++frame()->index >= frame()->items) return op_finish_collect();
    }
}

const code_cell* without_space(held function) {
    function = exec_unwrapped(function);
    if (const code_cell* const bound = op_derived_by(function, cell_code::in_space)) function = bound->left;
    return function.is(pocket_class::code_cell) ? function.as<code_cell>() : nullptr;
}

held new_cell(held code, const slot& left, const slot& right) { // shares all three
    code_cell* const cell = op_new_code_cell(pock_share(code));
    cell->type |= code_cell::complete;
    cell->left = pock_share(left.value);
    cell->right = pock_share(right.value);
    return cell;
}

void bind_to_space(slot& function, held space) {
    const temp_entry keep{pock_share(space)};
    function.set(new_cell(held::immediate(cell_code::in_space), function, keep));
}

void become_function_array(const slot& functions) {
    held old = new_cell(held::immediate(cell_code::function_array), functions, {});
    std::swap(reg.function, old);
    pock_release(old);
}

// The waiting operator in the slot becomes the function that it derives, in its own space.
void give_operands(slot& op, const slot& left, const slot& right) {
    const code_cell* const bound = op_derived_by(op.value, cell_code::in_space);
    const code_cell* const waiting = without_space(op.value);
    const temp_entry space{pock_share(bound ? bound->right : held{})};
    const temp_entry own_right{pock_share(waiting->right)};
    op.set(new_cell(waiting->code, left, own_right ? own_right : right));
    if (space) bind_to_space(op, space.value);
}

} // namespace

action op_fn_array_start() {
    pock_require_nested(reg.right);
    if (!reg.left.empty()) pock_require_nested(reg.left);
    temp_entry functions{pock_share(reg.function.as<code_cell>()->left)};
    const pocket* shaped = op_governing(functions.get(), reg.right.get());
    if (!reg.left.empty()) shaped = op_governing(shaped, reg.left.get());
    const word items = shaped->item_count();
    temp_entry shape{pock_share(held(shaped))};
    reg.result.set(op_nested_like(shape));
    op_push_frame<function_array_frame>(cell_code::function_array);
    frame()->items = items;
    return op_fn_array_loop(false);
}

action op_fn_array_resume() { return op_fn_array_loop(true); }

void op_function_in_each_space() {
    temp_entry spaces{pock_share(reg.function.as<code_cell>()->right)};
    temp_entry functions{op_nested_like(spaces)};
    for (word i = 0, count = std::max<word>(spaces->item_count(), 1); i < count; ++i) {
        temp_entry function{pock_share(reg.function.as<code_cell>()->left)}, space{pock_item_at(spaces, i)};
        exec_resolve_cell(space); // the prototype of an empty array of spaces
        if (!ns_is_space(space.value) && !space->is_nested()) exec_no_space_before_dot();
        bind_to_space(function, space.value);
        functions->items()[i] = function.give();
    }
    become_function_array(functions);
}

// The operators run in their spaces; their operands go on running here.
action op_operator_array_start() {
    const code_cell* const cell = reg.function.as<code_cell>();
    temp_entry operators{pock_share(cell->code.as<code_cell>()->left)};
    if (!operators.value.is(pocket_class::nested))
        err_signal(err::nonce); // one that is made of others, out of an array
    temp_entry left{pock_share(cell->left)}, right{pock_share(cell->right)};
    for (temp_entry* const operand : {&left, &right})
        if (exec_is_function(operand->value)) bind_to_space(*operand, reg.current_space);
    temp_entry functions{op_nested_like(operators)};
    for (word i = 0, count = std::max<word>(operators->item_count(), 1); i < count; ++i) {
        temp_entry function{pock_item_at(operators, i)};
        give_operands(function, left, right);
        functions->items()[i] = function.give();
    }
    become_function_array(functions);
    return op_fn_array_start();
}

held op_waiting_cell(held definition) {
    if (definition->kind() == pocket_class::code_cell) return pock_share(exec_unwrapped(definition));
    return op_new_code_cell(pock_share(definition));
}

bool op_chain_waits(const code_cell* chain) {
    while (chain->left.is(pocket_class::code_cell) && !(chain->left->type & code_cell::complete))
        chain = chain->left.as<code_cell>();
    return chain->left.empty();
}

token_state op_kind_of(held function) {
    const code_cell* const cell = without_space(function);
    if (!cell || !op_chain_waits(cell)) return token_state::function;
    if (cell->left) return token_state::monadic_operator;
    const bool dyadic = cell->right.empty() && op_is_dyadic_definition(cell->code);
    return dyadic ? token_state::dyadic_operator : token_state::monadic_operator;
}

bool op_is_dyadic_definition(held definition) {
    if (is_dfn(definition)) return definition.as<dfn_frame>()->kind_of() == dfn_frame::dyadic_operator;
    if (is_tfn(definition)) return definition.as<function_object>()->header_flags() & header::right_operand;
    return op_derived_by(definition, op_dyadic_array);
}

} // namespace zalvor
