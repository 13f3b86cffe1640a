#include "arrays/bracket.h"

#include "arrays/index.h"
#include "core/reduce.h"
#include "memory/acc.h"
#include "spaces/space.h"
#include "system/quadvar.h"

namespace zalvor {

namespace {

bool index_item_on_top() { return si_top()->frame_class() == frame_kind::index_item; }

void take_lists(index_lists& lists) {
    lists.add().take(reg.right);
    while (index_item_on_top()) {
        lists.add().take(static_cast<index_frame*>(si_top())->item);
        si_drop_emptied_top();
    }
}

// The statement goes on with the selected value in place of the brackets.
action go_on() {
    reg.left.release();
    reg.right.release();
    si_pop_arg_frame();
    exec.modes.current_single = 1;
    if (si_top()->whole_type() == frame_type(frame_kind::other, entry::dotted)) return action::act_value_ready;
    return exec_take_value();
}

} // namespace

action idx_bracket_index() {
    if (reg.left.empty()) err_signal(err::syntax);
    pock_require_array(reg.left);
    {
        index_lists lists;
        take_lists(lists);
        idx_select(lists, word(quad_io()));
    }
    return go_on();
}

} // namespace zalvor
