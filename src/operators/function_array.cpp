// (a b).f : a function for each space. Each meets the items that stand in its place in the arguments.
#include "core/parse.h"
#include "memory/values/acc.h"
#include "memory/values/unshare.h"
#include "operators/op.h"

namespace zalvor {

namespace {

struct function_array_frame : op_frame {
    word index, items; // 9, 10
};
function_array_frame* frame() { return si_top<function_array_frame>(); }

action apply_each(bool applied) {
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

} // namespace

action op_function_array_start() {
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
    return apply_each(false);
}

action op_function_array_resume() { return apply_each(true); }

void op_function_in_each_space() {
    const auto cell = [] { return reg.function.as<code_cell>(); };
    temp_entry spaces{pock_share(cell()->right)};
    temp_entry functions{op_nested_like(spaces)};
    for (word i = 0, count = spaces->item_count(); i < count; ++i) {
        code_cell* const function = op_new_code_cell(held::immediate(cell_code::in_space));
        function->type |= code_cell::complete;
        function->left = pock_share(cell()->left);
        function->right = pock_item_at(spaces, i);
        functions->items()[i] = function;
    }
    code_cell* const array = op_new_code_cell(held::immediate(cell_code::function_array));
    array->type |= code_cell::complete;
    array->left = functions.give();
    held old = std::exchange(reg.function, held(array));
    pock_release(old);
}

} // namespace zalvor
