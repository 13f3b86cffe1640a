// Operators: the derived functions they make, the table of their handlers, the frames in which they wait for an operand
// that runs APL code.
#pragma once

#include "core/exec.h"
#include "memory/layouts.h"
#include "spaces/stack.h"

#include <array>

namespace zalvor {

// start applies the derived function in reg.function; resume goes on after an operand that ran in the executor: the
// operator's frame is on top of the stack and the operand's answer in reg.result.
struct op_table_row {
    handler start, resume;
};
constexpr unsigned op_first_token = 56, op_last_token = 98; // from ∘ to the [ of f[k]
extern const std::array<op_table_row, op_last_token - op_first_token + 1> op_table;

struct op_frame : slots_frame { // class 5, entry type: the operator's token
    held cell;                  // 5  the derived function
    held result;                // 6  under construction, nested: one item for each application
    held right;                 // 7
    held left;                  // 8
    static constexpr unsigned held_words = 4;
};

struct each_frame : op_frame { // f¨ and ∘.f
    word index, items;         // 9, 10

    held operand() const { // not counted
        const auto derived = cell.as<code_cell>();
        return derived->right ? derived->right : derived->left;
    }
};

struct power_frame : slots_frame {
    enum : word { apply_function = 1, take_answer = 2, take_test = 3, finished = 4 };
    held cell;            // 5
    held latest;          // 6   f⍣g: what f gave
    held current;         // 7   f⍣g: what f was applied to
    held left;            // 8
    word state;           // 9   f⍣g: what comes next
    word remaining;       // 10  f⍣n: calls to come; f⍣g: only counts the calls, downwards
    word result_expected; // 11
    static constexpr unsigned held_words = 4;
};

struct fold_frame : op_frame { // three value slots: there is no left argument
    word next;                 // 9   result item under construction
    word first;                // 10  where the items that it stands for begin
    word remaining;            // 11  how many are still to come
    word items, step;          // 12, 13
    word results;              // 14
    word prefixes;             // 15  f\ instead of f/
    word result_expected;      // 16
    static constexpr unsigned held_words = 3;
};
static_assert(sizeof(fold_frame) == 17 * 8);

code_cell* op_new_code_cell(held code); // takes over the code's reference; one reference for the caller
held op_each_of(held function);         // f¨; shares the function; one reference for the caller

// Moves the function register, the result under construction and the arguments into a new frame.
void op_fill_frame(op_frame* frame);
template <class Frame> Frame* op_push_frame(unsigned token) {
    const auto frame = pock_push_frame<Frame>(token);
    op_fill_frame(frame);
    return frame;
}
held op_nested_like(const slot& shaped);                      // a nested array of that shape, its items empty
void op_fill_empty_result();                                  // the empty result's only item becomes its prototype
const pocket* op_governing(const pocket* a, const pocket* b); // whose shape the result takes when their items meet
action op_finish_collect();          // the frame on top is done: its result, in the result register
void op_finish_items(bool expected); // the same for answers that were collected in the result register

bool op_each_conform(); // whether f¨ takes its shape from the left argument

// The derived function in its register gets another operand, which is shared.
void op_replace_operand(held code_cell::* which, held operand);

// s.+/x: the operand is a primitive that is bound to the space s. Then all of +/ may as well run there, by its short
// way. True: all operands are such, and the function register holds s.(+/) now.
bool op_lift_space();

// Operators that wait for their operands, as values: cells without a left operand, perhaps bound to a space.
constexpr unsigned op_monadic_array = 83, op_dyadic_array = 84; // codes of cells whose left is an array of such
held op_waiting_cell(held definition);                          // of what a name holds; one reference for the caller
token_state op_kind_of(held function);                          // function, or which of the two operators
bool op_is_dyadic_definition(held definition);
bool op_chain_waits(const code_cell* chain); // as in ¨⍨: the operator at its far end has no operand yet

// Each operand counts as if it stood in parentheses: operators that follow take the whole of it, not its leftmost
// function.
void op_complete_operands(const code_cell* derived);
void op_unpack_direct_operator(); // the function register keeps the operator; the operand registers get its operands

bool op_is_scalar_dyadic(held function); // it reaches every item by itself and runs no APL code

action op_apply_derived(held code);
action op_dispatch_derived();

// START and RESUME of single operators.
action op_each_start();
action op_each_resume();
action op_each_pairs(unsigned token); // corresponding items; the result register has a place for each answer
// Bytecode calls operands without a frame, and may have to stop halfway. These push the frame that the operator would
// have by then, so that it goes on from there. The derived function and its arguments are in their registers.
void op_each_go_on_at(word index);    // f¨; the answers for the items before are in the result register
void op_cells_go_on_at(word index);   // the same for f⌸ f⍤k ∘.g and 2 f/; the arguments are what f or g meets
void op_power_go_on_until(bool test); // f⍣g; true: g comes next, and what f has made is in the result register
void op_power_go_on(word remaining);  // f⍣n; so many calls come after the next one
constexpr unsigned op_selective_each_entry = 160; // the entry type of the frame of op_each_selective
action op_each_selective();                       // f¨ in (f¨x)←v
action op_selective_each_resume();
action op_power_start();
action op_power_resume();
action op_modified_assign(); // x f←v
action op_modified_assign_resume();
bool op_catenate_assign(slot& array, bool rows); // array,←reg.right where it lies; false: it takes a new array
bool op_drop_assign(slot& array);                // array↓⍨←reg.right, likewise
action op_product_start();                       // f.g
action op_inner_product();
void op_inner_as_atop(); // f.g of vectors becomes f/⍤(g¨)
action op_reduce_last();
action op_reduce_first();
action op_reduce_resume(); // f/, also n f/
action op_scan_last();
action op_scan_first();
action op_fold_resume(); // f\ and f/
action op_rank_start();  // f⍤k
action op_rank_finish();
// f⍤k and ∘.g of arrays in their registers, for functions that have to be called: afterwards these hold the items that
// the function is to meet. True: the result is there already.
bool op_rank_begin(held function, held ranks_given);
void op_outer_begin();
void op_neighbours_begin(unsigned axis);  // 2 f/ or ¯2 f/
void op_neighbours_go_on(unsigned token); // pushes the frame of 2 f/; one f¨ then makes the whole result
void op_begin_cells(held function);       // puts f¨ into the function register, and pushes a frame to mix its answers
action op_apply_to_cells(held function);  // the same, and applies f¨ to the arguments
action op_key();
action op_at();
action op_at_resume();
action stencil_op();
action stencil_resume();
action op_fn_array_start(); // (a b).f
action op_fn_array_resume();
action op_operator_array_start(); // f(a b).op: the cell's code is the array of operators
void op_function_in_each_space(); // the function register's cell becomes such an array

} // namespace zalvor
