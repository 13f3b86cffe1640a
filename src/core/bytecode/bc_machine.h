// The state of the bytecode executor, shared by its modules.
//
// It starts on the frame that is on top of the stack, or with a call from outside. The calls that it makes itself have
// no frames: each is an activation with a window of cells, and the names that it localises are noted as bindings. When
// it meets anything that it cannot do, it hands over: the frames are made as the token executor would have made them,
// and that one goes on in the middle of the statement. So nobody else ever sees an activation.
#pragma once

#include "arrays/select/index.h"
#include "core/bytecode/bc_program.h"
#include "core/exec.h"
#include "memory/heap/release.h"

namespace zalvor {

struct bc_binding { // what a local name was outside
    held entry, value;
    word flags;
};

constexpr std::uint8_t defined_names_word = 3, dfn_names_word = 7, register_names_word = 36;
static_assert(offsetof(register_block, name_table) == register_names_word * sizeof(word));

struct bc_activation {
    const bc_routine* routine;
    bc_value* window;
    const bc_value* function;   // a cell further down, whose pocket has the name table
    const bc_instruction* call; // the caller's instruction
    bc_binding* bindings;
    bc_activation* scope;    // whose local names it sees; null: none of an activation, nor of the first
    std::uint8_t names_word; // of that pocket
    bool wanted;             // its result
    bool hides;              // the names of activations between its caller and its scope are out of sight
    bool enclosed;           // it stands in another direct function

    const held* names() const {
        return reinterpret_cast<const held*>((*function)->words()[names_word]) + words_in<pocket>;
    }
    symtab_entry* entry(unsigned index) const { return names()[index].as<symtab_entry>(); }
};

struct bc_machine_state {
    static constexpr unsigned most_activations = 256, most_bindings = 8192, most_cells = 1 << 17;

    bc_activation* top = nullptr; // null while it rests
    bc_binding* bindings_top;
    held frame;            // on top of the stack
    held bytecode;         // of that frame, if it runs stored code
    held pending_function; // of the statement that called
    held running, scope;   // the direct function with a frame, and the one whose names are in force in its place
    bool switched, brought_names;
    bool decimal; // ⎕FR
    std::uint8_t result_expected;

    bc_activation activations[most_activations];
    bc_binding bindings[most_bindings];
    bc_value cells[most_cells]; // above the top window they hold no pocket
};
extern bc_machine_state bc;

void bc_walk_roots(slot_visitor visit);

inline bool bc_has_frame(const bc_activation* a) { return a == bc.activations; }
inline bool bc_is_here(const symtab_entry* entry) {
    return entry->owner == reg.current_table.as<symtab_entry>()->owner;
}

// An operand's value, with a reference of its own.
inline bc_value bc_take(bc_value* window, bc_operand o) {
    bc_value& cell = window[o.cell];
    if (!cell.is_pocket()) return cell;
    return o.kept ? bc_share(cell) : std::exchange(cell, bc_none);
}
inline void bc_done_with(bc_value* window, bc_operand o) {
    if (!o.kept) bc_release(window[o.cell]);
}
inline bc_value bc_peek(const bc_value* window, const bc_list_item& item) {
    return item.operand.cell == bc_window::constant ? item.constant : window[item.operand.cell];
}

// bc_execute.cpp
void bc_begin(const bc_routine* routine); // the first activation, on the frame on top
action bc_execute(const bc_instruction* first);

// bc_calls.cpp
void bc_exchange(bc_binding* first, bc_binding* end, bool out);
void bc_unbind(bc_binding* down_to);
void bc_bind(symtab_entry* entry);
void bc_show_hidden(bc_activation* callee);
void bc_switch_back();
const bc_routine* bc_callee(const bc_instruction* call, held function); // null: it needs a frame, wherever it is called
// False: the call needs a frame. Otherwise the callee is on top, or has taken its caller's place.
bool bc_call(const bc_instruction* call);
bool bc_call_inner(const bc_instruction* call);
bool bc_defined_result(const bc_activation* a, bc_value& result); // false: the token executor must see to it

// bc_arrays.cpp. False: declined.
bool bc_apply_primitive(const bc_instruction* in, bc_value* window);
bool bc_apply_pure(const bc_instruction* in, bc_value* window, held function); // takes over its reference
bool bc_is_pure(held function);                                                // it runs no APL code and has no effect
held bc_make_function(const bc_form& form, const bc_value* window);
bc_value bc_fold(unsigned function, bc_value y); // none: not so simple
bc_value bc_make_strand(const bc_list_item* items, bc_value* window);
void bc_take_lists(index_lists& lists, const bc_list_item* index, bc_value* window);
bool bc_index(const bc_instruction* in, const bc_list_item* indices, bc_value* window);
bool bc_store_item(const bc_instruction* in, const bc_activation* a);
bool bc_append(const bc_instruction* in, const bc_activation* a);
bool bc_has_items(bc_value y, word count);
bc_value bc_item(const bc_value& array, word index); // one item stands for all
bool bc_begin_each(const bc_instruction* in, bc_value* window);
bool bc_next_of_each(const bc_instruction* in, bc_value* window, bool wanted); // false: that was the last

// bc_handover.cpp. Afterwards the executor rests.
enum class bc_reason { declined, attention, result, error };
action bc_hand_over(const bc_instruction* at, bc_reason why);
void bc_rest();

} // namespace zalvor
