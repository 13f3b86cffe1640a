// (f¨x)←v : f selects from each item by itself. If x is (1 2)(3 4), then (1↑¨x)←0 makes it (0 2)(0 4). What f gets is a
// proxy of the item (see selassi.h), and what it selects there is collected as paths that lead into x.
#include "arrays/select/selassi.h"
#include "core/parse.h"
#include "memory/values/acc.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "operators/op.h"

#include <algorithm>

namespace zalvor {

namespace {

using enum element_type;

struct selective_frame : slots_frame {
    held cell, source, left; // 5-7
    held found;              // 8   for each item a path or, nested, several
    word index;              // 9
    static constexpr unsigned held_words = 4;
};
selective_frame* frame() { return si_top<selective_frame>(); }
selassi_proxy* proxy_in(held h) { return h.as<selassi_proxy>(); }

// What the function made of the item's proxy.
void collect() {
    if (!selassi_is_proxy(reg.result) || proxy_in(reg.result.value)->target != proxy_in(frame()->source)->target)
        err_signal(err::syntax);
    const held found = selassi_paths(reg.result);
    frame()->found->items()[frame()->index++] = found;
    reg.result.release();
}

void prepare_item() {
    const word i = frame()->index;
    selassi_begin_paths(reg.right, frame()->source);
    selassi_pick(reg.right, i);
    if (!frame()->left.empty()) {
        reg.left.share(frame()->left);
        reg.left.set(pock_item_at(reg.left, i)); // if it has a single item: that one, whatever i is
    }
    reg.function = pock_share(frame()->cell.as<code_cell>()->left);
}

action select_items(bool applied) {
    if (applied) collect();
    while (frame()->index < frame()->found->item_count()) {
        prepare_item();
        PASS_ON(exec_apply_function(false));
        collect();
    }
    reg.result.take(frame()->source);
    pock_unshare(reg.result);
    std::swap(proxy_in(reg.result.value)->positions, frame()->found);
    si_drop_top();
    return action::act_none;
}

void check_left(const pocket* shown) {
    const pocket* const left = reg.left.get();
    if (selassi_is_proxy(reg.left)) err_signal(err::domain);
    if (!left->is_array() || left->item_count() == 1) return;
    if (left->rank() != shown->rank()) err_signal(err::rank);
    if (!std::equal(left->shape(), left->shape() + left->rank(), shown->shape())) err_signal(err::length);
}

} // namespace

action op_each_selective() {
    temp_entry shown{pock_share(selassi_shown(reg.right))};
    if (!shown->is_array()) err_signal(err::syntax);
    if (!reg.left.empty()) check_left(shown.get());
    if (shown->item_count() == 0) err_signal(err::nonce);
    temp_entry found{op_nested_like(shown)};
    pock_push_frame<selective_frame>(op_selective_each_entry);
    frame()->cell = std::exchange(reg.function, held{});
    frame()->source = reg.right.give();
    frame()->left = reg.left.give();
    frame()->found = found.give();
    return select_items(false);
}

action op_selective_each_resume() { return select_items(true); }

} // namespace zalvor
