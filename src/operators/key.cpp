// f⌸: the operand meets each different key with the cells that carry it, or with their positions.
#include "core/reduce.h"
#include "memory/squeeze.h"
#include "operators/op.h"

namespace zalvor {

action op_key() {
    const auto is_list = [](const slot& s) { return s->is_array() && s->rank() != 0; };
    if (!is_list(reg.right) || (!reg.left.empty() && !is_list(reg.left))) err_signal(err::rank);
    slot& keys = reg.left.empty() ? reg.right : reg.left;
    if (keys->shape()[0] != reg.right->shape()[0]) err_signal(err::length);
    pock_squeeze_slot(keys);
    if (!exec_is_function(reg.function.as<code_cell>()->left)) err_signal(err::syntax);
    if (reg.left.empty())
        return exec_run_apl_source(640, "{⎕ml←1⋄u ⍺⍺{⍺ ⍺⍺ ⊃⍵}⍤¯1⊢ (2≠/¯1,i[j])⊂ j←⍋i←⍵⍳⍨u←∪⍵}");
    return exec_run_apl_source(641, "{⎕ml←1⋄u ⍺⍺{⍺ ⍺⍺ ⊃⍵}⍤¯1⊢ (2≠/¯1,i[j])⊂[⎕io]⍵⌷⍨⊂j←⍋i←⍺⍳⍨u←∪⍺}");
}

} // namespace zalvor
