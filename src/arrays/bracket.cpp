#include "arrays/bracket.h"

#include "arrays/index.h"
#include "arrays/selassi.h"
#include "arrays/store.h"
#include "core/assign.h"
#include "core/reduce.h"
#include "memory/acc.h"
#include "memory/unshare.h"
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

namespace {

// Nothing to the left of the brackets' value makes a strand with it.
bool is_whole_target(const std::uint8_t* token) { return *token == token::assign || exec_at_statement_start(token); }

const argument_frame* frame_below_items() {
    const si_frame* frame = si_top();
    while (frame->frame_class() == frame_kind::index_item) frame = frame->below();
    return static_cast<const argument_frame*>(frame);
}

// x[i]←v, by far the most frequent, is done at once.
bool may_store_at_once() {
    if (reg.left->kind() != pocket_class::name || !is_whole_target(token_pointer())) return false;
    if (reg.right.is_pocket() && !reg.right->is_plain()) return false;
    const auto entry = reg.left.value.as<symtab_entry>();
    const argument_frame* frame = frame_below_items();
    return entry->classified() == name_class::variable && entry->value->is_array() &&
           frame->function.bits == token::assign && frame->left.empty() && !frame->right.empty() &&
           !exec.modes.function_expression && !exec.returned;
}

void store_at_once(index_lists& lists) {
    temp_entry value{pock_share(frame_below_items()->right)};
    lent_value array(reg.left, &reg.left.value.as<symtab_entry>()->value);
    idx_store_selected(array.value, lists, word(quad_io()), value);
}

void select_places(index_lists& lists) {
    selassi_take_place(reg.left);
    pock_unshare(reg.left);
    temp_entry proxy;
    proxy.take(reg.left);
    const auto parts = [&] { return proxy.value.as<selassi_proxy>(); };
    if (parts()->positions.empty()) {
        reg.left.share(parts()->value);
        pock_require_array(reg.left);
        idx_positions(lists, word(quad_io()));
    } else {
        reg.left.share(parts()->positions);
        idx_select(lists, word(quad_io()));
    }
    held old = std::exchange(parts()->positions, reg.result.give());
    pock_release(old);
    reg.result.take(proxy);
}

} // namespace

action idx_bracket_index() {
    if (reg.left.empty()) err_signal(err::syntax);
    const bool target = exec.modes.target, at_once = target && may_store_at_once();
    if (!target) pock_require_array(reg.left);
    {
        index_lists lists;
        take_lists(lists);
        if (at_once)
            store_at_once(lists);
        else if (target)
            select_places(lists);
        else
            idx_select(lists, word(quad_io()));
    }
    if (at_once) reg.result.value = iass_already_stored;
    return go_on();
}

} // namespace zalvor
