// Control structures that keep something: loops and selections. Their records are those of the token executor; while
// the bytecode executor runs they hang on the activation. Traps are only noted. False: declined.
//
// An instruction's `name` is the depth of its structure. The flag of a loop means :InEach, that of a case :CaseList.
// The flag of bc_leave_structures means that traps end, too: those from the depth `function` on.
#pragma once

#include "core/bytecode/arrays/bc_items.h"
#include "core/bytecode/bc_variables.h"
#include "core/structures/ctrl_frames.h"

namespace zalvor {

enum class bc_outcome { declined, goes_on, jumps };

bc_outcome bc_begin_loop(const bc_instruction* in, bc_activation* a); // it jumps when there is no item
bc_outcome bc_next_pass(const bc_instruction* in, bc_activation* a);  // it goes on when there is none left
bool bc_begin_selection(const bc_instruction* in, bc_activation* a);
bc_outcome bc_try_case(const bc_instruction* in, bc_activation* a); // it jumps when this is not the case
bool bc_begin_trap(const bc_instruction* in, bc_activation* a);
bool bc_leave_structures(const bc_instruction* in, bc_activation* a);
bool bc_leave_by_jump(bc_activation* a, word line); // see core/structures/ctrl_left.h
// Ends the structures of that depth and deeper. False: the end of one has an effect, as that of a :With.
bool bc_pop_structures(bc_activation* a, unsigned depth);

// The commonest cases: a whole number or a character for one that was selected. Declined: bc_try_case has to look.
inline bc_outcome bc_try_single_case(const bc_instruction* in, const bc_activation* a) {
    const auto selection = a->structures.as<structure_frame>();
    if (!selection || selection->depth() != in->name || !selection->has(structure_frame::value_size) ||
        !(*selection)[0].is_pocket())
        return bc_outcome::declined;
    const bc_value selected = bc_value::of((*selection)[0]), one = a->window[in->y.cell];
    bool holds;
    if (const std::int32_t c = bc_character_in(one); c != bc_no_character) {
        const std::int32_t wanted = bc_character_in(selected);
        if (wanted == bc_no_character) return bc_outcome::declined;
        holds = c == wanted;
        bc_done_with(a->window, in->y);
    } else {
        const bc_value number = bc_number_in(selected.get());
        if (!bc_both_whole(number, one)) return bc_outcome::declined;
        holds = number.bits == one.bits;
    }
    return holds ? bc_outcome::goes_on : bc_outcome::jumps;
}

// The commonest pass: the next number or character goes into the place of the last. False: bc_next_pass has to look.
inline bool bc_next_single(const bc_instruction* in, const bc_activation* a) {
    const auto loop = a->structures.as<loop_frame>();
    if (!loop || loop->depth() != in->name || !loop->has(loop_frame::size) || loop->index >= loop->passes || in->flag)
        return false;
    const pocket* const array = loop->array.get();
    const bc_value number = bc_number_at(array, array->data(), loop->index);
    if (rt_attention.interrupt) return false; // a mapped file may have lost the item
    if (!bc_is_in_own_cell(in, a)) {
        if (number.empty() || !loop->names.is_pocket() || loop->names->kind() != pocket_class::name) return false;
        const auto name = loop->names.as<symtab_entry>();
        if (!bc_is_here(name) || !bc_is_variable(name) || !bc_overwrite(name, number)) return false;
    } else if (!number.empty()) {
        bc_assign(a->window[in->own], number);
    } else {
        const bc_value own = a->window[in->own];
        const std::int32_t character = bc_character_at(array, loop->index);
        if (character == bc_no_character || !own.is_pocket() || !bc_is_reusable(own.get())) return false;
        bc_write_character(own.get(), array->element(), character);
    }
    ++loop->index;
    return true;
}

// The same in stored code, which 400⌶ has made. There the loop has two cells: how many passes have begun, and how many
// there are.
inline bool bc_next_stored_item(const bc_instruction* in, bc_value* window) {
    const bc_value begun = window[in->target], array = window[in->y.cell];
    if (begun.bits == window[in->target + 1].bits) return false;
    const auto index = std::int32_t(begun.integer());
    if (in->to != bc_window::nothing) {
        if (!array.is_pocket() || !array->is_array()) return false;
        if (word(index) >= array->item_count()) return false; // a jump led here from another loop
        const bc_value number = bc_number_at(array.get(), array->data(), word(index));
        if (rt_attention.interrupt) return false; // a mapped file may have lost the item
        bc_assign(window[in->to], number.empty() ? bc_item(window[in->y.cell], word(index)) : number);
    }
    window[in->target] = bc_value::whole(index + 1);
    return true;
}

} // namespace zalvor
