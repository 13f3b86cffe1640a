#include "core/bytecode/translation/bc_last_uses.h"

namespace zalvor {

namespace {

bool is_calls_argument(bc_operand o) { return o.cell == bc_window::omega || o.cell == bc_window::alpha; }
bool is_join(const bc_instruction& in) {
    return in.op == bc_op::primitive && (in.function == token::comma || in.function == token::table);
}

// It takes the joined value to the caller, or calls a function in place of this one.
bool ends_function(const bc_instruction& next, const bc_instruction& join) {
    if (next.op == bc_op::result) return next.y.cell == join.to;
    const bool calls = next.op == bc_op::call || (next.op == bc_op::call_inner && next.flag);
    return calls && next.wanted == bc_wanted::as_by_caller && next.repeated == bc_repeated::no && next.y.present() &&
           next.x.cell != join.x.cell && next.y.cell != join.x.cell;
}

} // namespace

void bc_note_last_uses(std::span<bc_instruction> body) {
    if (std::ranges::count(body, bc_op::begin_trap, &bc_instruction::op) != 0) return;
    for (std::size_t i = 0; i + 1 < body.size(); ++i) {
        bc_instruction &in = body[i], &next = body[i + 1];
        if (!is_join(in) || !is_calls_argument(in.x) || in.y.cell == in.x.cell || !ends_function(next, in)) continue;
        in.x.is_last_use = true;
        if (next.op == bc_op::call) in.f = {next.f.cell};
    }
}

} // namespace zalvor
