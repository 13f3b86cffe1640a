/*
 * Sets the flag of a search x⍳y or y∊x if its list x is loaded straight from a variable that the
 * same body appends to and doesn't change in a way that would spoil the table. Each search is
 * traced back to the instruction that filled the cell of its list; the name read there is then
 * followed through the whole body.
 */
#include "core/bytecode/translation/bc_growing_lists.h"

namespace zalvor {

namespace {

bc_operand searched_list(const bc_instruction& in) {
    if (in.op != bc_op::primitive || !in.x.present()) return {};
    if (in.function == token::iota) return in.x;
    if (in.function == token::epsilon) return in.y;
    return {};
}

bool is_about(const bc_instruction& in, unsigned name) { return in.path == bc_nowhere && in.name == name; }
bool reads_variable(const bc_instruction& in) {
    return (in.op == bc_op::variable || in.op == bc_op::own_variable) && in.path == bc_nowhere;
}

// A hashed array keeps its table behind x,←y and would be copied by any other change.
bool only_grows(std::span<const bc_instruction> body, unsigned list) {
    bool grows = false;
    for (std::size_t i = 0; i < body.size(); ++i) {
        if (!is_about(body[i], list)) continue;
        switch (body[i].op) {
        case bc_op::append: grows = true; break;
        case bc_op::store_item:
        case bc_op::store_selected:
        case bc_op::replace_variable:
        case bc_op::variable_to_change:
        case bc_op::own_to_change: return false;
        case bc_op::variable:
        case bc_op::own_variable: // x←x,y
            if (i + 2 < body.size() && body[i + 1].function == token::comma && is_about(body[i + 2], list))
                return false;
            break;
        default: break;
        }
    }
    // Without a single append the answer is false: a list that stays as it is doesn't count.
    return grows;
}

} // namespace

void bc_note_growing_lists(std::span<bc_instruction> body) {
    for (std::size_t i = 0; i < body.size(); ++i) {
        const bc_operand list = searched_list(body[i]);
        if (!list.present()) continue;
        // The nearest earlier instruction that writes the cell is the load. If there is none, the
        // walk stops at 0, so the cell is compared once more below.
        std::size_t load = i;
        while (load != 0 && body[--load].to != list.cell) continue;
        body[i].flag = reads_variable(body[load]) && body[load].to == list.cell && only_grows(body, body[load].name);
    }
}

} // namespace zalvor
