// The steps of the reduction that the token loop takes most often, and the token actions that only it calls.
//
// A value that was read waits in the left-argument register. A function that was read waits in the function register,
// with its right argument in the right-argument register, until the next function or the end of the phrase tells
// whether a left argument belongs to it.
//
// Code that is translated takes the same steps with cells in place of values: whoever changes one of these changes its
// counterpart in bytecode/translation/, which names it.
#pragma once

#include "codes/handlers.h"
#include "core/exec.h"
#include "spaces/stack.h"

#include <cstddef>
#include <utility>

namespace zalvor {

namespace group { // entry types of the argument frames that brackets push
enum : unsigned { parenthesis = 1, bracket = 2 };
}
struct index_frame : si_frame { // one for each ; inside brackets
    held item;
};
static_assert(offsetof(index_frame, item) == index_word::item * sizeof(word));

inline std::uint8_t* code_start() { return reinterpret_cast<std::uint8_t*>(reg.code.get()); }

// The token that was just read cannot stand where it stands.
[[noreturn, gnu::cold]] void exec_misplaced_token(std::uint32_t message = 0, std::u16string text = {});
[[noreturn, gnu::cold]] void exec_no_space_before_dot();

inline answer<token_state> exec_value(held owned) {
    exec.modes.current_single = 1;
    reg.result.set(owned);
    return token_state::value;
}
inline answer<token_state> exec_function(held owned) {
    reg.pending_function = owned;
    return token_state::function;
}
inline answer<token_state> exec_function(unsigned code) { return exec_function(held::immediate(code)); }

// An operator or service that waits for the value that was just computed.
inline bool exec_operator_frame_on_top() {
    const si_frame* top = si_top();
    return top->frame_class() == frame_kind::other && top->whole_type() != dfn_frame::type_word &&
           !top->is(entry::hold);
}

// The function just read waits for its left argument. After ← the names and brackets to the left are places.
void exec_begin_selection(); // the function is to select from the place in the right-argument register
inline void exec_let_function_wait() {
    reg.function = std::exchange(reg.pending_function, held{});
    if (exec.modes.target && reg.function.bits != token::open_bracket) [[unlikely]]
        exec_begin_selection();
    if (reg.function.bits == token::assign) exec.modes.target = 1;
    exec.statement_offset = token_pointer() + 1 - code_start();
}

inline void exec_result_to_right() {
    reg.right.take(reg.result);
    pock_release(reg.function);
    exec_let_function_wait();
}

// These two come after a primitive that may have answered its own argument, as ,m answers the vector m. If m is the
// array of a mapped file (⎕MAP), x←⊢m gives x that array itself, and so do ⊣ and ⊃; but x←,m gives x a copy.
void exec_own_result(word function); // before ←
// After each application: the array of a file that may be written to is copied. Any other is looked at, so that a
// damaged file has its error here.
void exec_leave_file(word function);
bool exec_takes_shortcuts();     // nobody watches the functions one by one
bool exec_change_own_array();    // x←x,y and its kin, when ← has been read: done where the array lies
bool exec_find_first_in_order(); // ⊃⍋x and ⊃⍒x, when ⊃ has been read: without the whole order
action exec_join_values();
bool exec_is_alone();       // false: more segments of a dotted reference follow, or it has led to several spaces
action exec_index_strand(); // no more values join the strand, so the brackets that wait to its right index it

// A primitive takes a namespace on that side.
bool exec_takes_space(unsigned function, bool on_left, bool dyadic);

// The value in the result register joins the statement: a value to its right makes a strand with it, brackets to its
// right index it, or the strand that it begins.
inline action exec_take_value() {
    if (reg.left.empty() && reg.function.bits != token::open_bracket) [[likely]] {
        reg.left.take(reg.result);
        exec.modes.pending_single = exec.modes.current_single;
        return action::act_none;
    }
    return exec_join_values();
}

// The function in the pending-function register: what waits is applied first, then this one waits for its left
// argument.
inline action exec_meet_function() {
    if (!reg.function.empty()) {
        const word applied = reg.function.bits;
        const bool before_arrow = reg.pending_function.bits == token::assign;
        const bool before_first = reg.pending_function.bits == token::disclose;
        if (!(before_arrow && exec_change_own_array()) && !(before_first && exec_find_first_in_order()))
            PASS_ON(exec_apply_function(true));
        if (before_arrow) exec_own_result(applied);
        exec_result_to_right();
        return action::act_none;
    }
    if (!reg.left.empty()) reg.right.take(reg.left);
    exec_let_function_wait();
    return action::act_none;
}

// / ⌿ \ ⍀ are operators when a function stands to their left, and so is ← (as in a+←1).
inline bool exec_is_hybrid(held function) {
    return function.bits - token::slash <= token::backslash_first - token::slash || function.bits == token::assign;
}
bool exec_needs_operand(); // the function that waits is an operator whose operand has come, or is missing

// Token actions.
answer<token_state> exec_read_token();
answer<token_state> exec_bind_jot();
answer<token_state> exec_close_group();
answer<token_state> exec_index_item();
void exec_push_index_item(); // the one in the result register
answer<token_state> exec_bracket_start();
answer<token_state> exec_niladic_name(unsigned code);
answer<token_state> exec_leave_suspension();
held exec_parent_space();
bool exec_is_behind_dot(); // within space.(...): the statement of a direct function has come to another space's names
const std::uint8_t*
exec_token_after_reference();       // the next token, or what follows the dotted reference being evaluated
void exec_drop_needless_argument(); // object.Method ⍬, where the method takes none

// For whoever sets up a statement as far as a call in it. The dotted reference at the token pointer has led to that
// place, and its last segment is the next token; the pending function is about to be called, in the place if given.
void exec_skip_to_last_segment(const slot& place);
void exec_begin_niladic_call(const slot& place);

bool exec_selection_follows(); // the name just read stands in (2↑name)←v

// Names. Plain variables of the current space, by far the most frequent, need no more than this.
inline answer<token_state> exec_name_token(unsigned index) {
    symtab_entry* entry = (*reg.name_table.as<pocket_list>())[index].as<symtab_entry>();
    if (entry->classified() == name_class::variable && entry->owner == reg.current_table.as<symtab_entry>()->owner &&
        !exec.modes.target && entry->value->is_array()) [[likely]]
        return exec_value(pock_share(entry->value));
    return exec_eval_name(exec_name_entry(index), true);
}

// Among the members of the current space, a class or an instance; token_state::next: there is none of that name.
answer<token_state> exec_eval_member(const symtab_entry* name, bool of_base);

// Function values.
code_cell* exec_function_cell(held function); // a function as a value: a finished cell, one reference for the caller
held exec_unwrapped(held function);           // the function that such a cell stands for, not counted
bool exec_is_function(held value);
bool exec_is_niladic(held function);
void exec_bind_to_space(held space);          // the pending function will run there
void exec_bind_leftmost_to_space(held space); // the function or operator that was read last; also to an array of spaces
void exec_bind_read_to_space(token_state read, held space); // calls one of these two, by what was just read
dfn_frame* exec_running_dfn();                              // of the statement that runs; null outside direct functions

} // namespace zalvor
