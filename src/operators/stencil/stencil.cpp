// f⌺s: the operand meets a window around each item, and on its left how many fills the window has along each axis. Its
// results are mixed.
#include "arrays/nest.h"
#include "core/parse.h"
#include "memory/values/fastacc.h"
#include "memory/values/fsup.h"
#include "memory/values/pockutil.h"
#include "operators/op.h"
#include "operators/stencil/stencil_operand.h"

#include <algorithm>

namespace zalvor {

namespace {

struct stencil_frame : op_frame { // the right argument is padded
    word next, windows;
    stencil_geometry geometry;
};
stencil_frame* frame() { return si_top<stencil_frame>(); }

// Sizes, or a row of sizes over a row of movements.
stencil_geometry read_geometry(held given) {
    if (!facc_is_control_array(given)) err_signal(err::domain);
    if (given->rank() > 2) err_signal(err::rank);
    const bool has_movements = given->rank() == 2;
    if (has_movements && given->shape()[0] != 2) err_signal(err::length);
    if (!reg.right->is_array() || reg.right->rank() == 0) err_signal(err::rank);
    const word count = given->item_count(), axes = has_movements ? count / 2 : count;
    if (axes > reg.right->rank()) err_signal(err::length);

    std::int32_t numbers[2 * max_rank];
    std::ranges::fill(numbers, 1);
    if (count != 0) {
        const facc_status status = facc_routine_for(facc_int32_kernels, given)(numbers, given->data(), count);
        if (status != facc_status::converted) err_signal(status == facc_status::too_high ? err::limit : err::domain);
    }
    if (std::ranges::min(numbers) < 1) err_signal(err::domain);

    stencil_geometry g{.axes = axes, .axis = {}};
    for (word a = 0; a < axes; ++a) {
        const word length = reg.right->shape()[a], size = word(numbers[a]), movement = word(numbers[axes + a]);
        if (size - 1 > length) err_signal(err::domain);
        const word centres = length - (size % 2 == 0); // a window of even size has its centre between two items
        g.axis[a] = {length, size, movement, centres == 0 ? 0 : (centres - 1) / movement + 1, 0};
    }
    return g;
}

bool may_know_operand(held given, const stencil_geometry& g) {
    if (given->rank() == 2 || g.axes != reg.right->rank()) return false;
    return g.axes == 1 || (g.axes == 2 && g.axis[0].size % 2 && g.axis[1].size % 2);
}

// One number for each window axis; a scalar where that is only the first of several axes.
held fill_counts(const stencil_geometry& g, const word* index) {
    std::int32_t counts[max_rank];
    for (word a = 0; a < g.axes; ++a) counts[a] = index ? std::int32_t(g.axis[a].fills(index[a])) : 0;
    if (g.axes == 1 && reg.right->rank() > 1) return pock_from_int(counts[0]);
    return pock_from_vector(element_type::int32, counts, g.axes);
}

// Where there is no window, one of fills stands in for the sake of the result's shape and prototype.
void load_window() {
    stencil_geometry g; // out of the frame, which moves
    g.axes = frame()->geometry.axes;
    std::copy_n(frame()->geometry.axis, g.axes, g.axis);
    reg.right.share(frame()->right);
    if (frame()->windows == 0) {
        reg.left.set(fill_counts(g, nullptr));
        return reg.right.set(stencil_fill_window(g));
    }
    word index[max_rank];
    g.window_index(frame()->next, index);
    reg.left.set(fill_counts(g, index));
    reg.right.set(stencil_window(g, index));
}

action mix_results() {
    PASS_ON(op_finish_collect());
    if (reg.result.empty()) return action::act_none;
    reg.right.take(reg.result);
    prim_mix();
    return action::act_none;
}

action window_loop(bool operand_done) {
    for (;; operand_done = false) {
        if (!operand_done) {
            load_window();
            reg.function = pock_share(frame()->cell.as<code_cell>()->left);
            PASS_ON(exec_apply_function(false));
        }
        frame()->result->items()[frame()->next] = reg.result.give();
        if (++frame()->next >= frame()->windows) return mix_results();
    }
}

} // namespace

action stencil_op() {
    exec_resolve_cell(reg.right);
    const code_cell* const cell = reg.function.as<code_cell>();
    if (reg.left || !exec_is_function(cell->left) || exec_is_function(cell->right)) err_signal(err::syntax);
    stencil_geometry g = read_geometry(cell->right);
    if (may_know_operand(cell->right, g) && stencil_apply_known(exec_unwrapped(cell->left), g)) return action::act_none;

    if (g.windows() != 0) stencil_pad(g);
    word shape[max_rank];
    g.result_shape(shape);
    pock_new_shaped(reg.result, element_type::nested, unsigned(g.axes), shape);
    stencil_frame* const f = op_push_frame<stencil_frame>(token::stencil);
    f->windows = g.windows();
    f->geometry = g;
    return window_loop(false);
}

action stencil_resume() { return window_loop(true); }

} // namespace zalvor
