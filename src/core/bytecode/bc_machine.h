// The state of the bytecode executor, shared by its modules.
//
// It starts on the frame that is on top of the stack, or with a call from outside. The calls that it makes itself have
// no frames: each is an activation with a window of cells, and the names that it localises are noted as bindings. When
// it meets anything that it cannot do, it hands over: the frames are made as the token executor would have made them,
// and that one goes on in the middle of the statement. So nobody else ever sees an activation.
//
// Stored code is bytecode that 400⌶ has made, and lies in its function. All other is translated while APL code runs.
#pragma once

#include "core/bytecode/bc_program.h"
#include "core/exec.h"
#include "memory/heap/release.h"
#include "spaces/levels.h"
#include "spaces/thread.h"

#include <optional>
#include <span>

namespace zalvor {

struct bc_binding { // what a local name was outside
    held entry, value;
    std::uint32_t flags;
    std::uint16_t name; // in the activation's name table, or the code of a setting
    bool of_setting;
};

struct bc_activation {
    const bc_routine* routine = nullptr;
    bc_value* window = nullptr;
    const bc_value* called = nullptr;     // the cell further down that holds its function; null: the one with the frame
    const bc_instruction* call = nullptr; // the caller's instruction
    bc_binding* bindings = nullptr;
    bc_activation* scope = nullptr;    // whose local names it sees; null: it sees what the latest defined function sees
    held names{};                      // its name table; above the top this and the next three are empty
    held structures{};                 // of its loops and selections, the innermost first
    held outer_space{}, outer_level{}; // where its caller runs, if that is elsewhere
    bc_activation* caller = nullptr;   // the latest below that hasn't ended: see core/calls/call_rules.h
    bool caller_waits = false;
    bool wanted = false;          // its result
    bool hides = false;           // the names of activations between its caller and its scope are out of sight
    bool enclosed = false;        // it stands in another direct function
    bool shows_elsewhere = false; // an error in it: here or below runs a function that is never suspended
    std::uint8_t jumps_to_go = 0; // until the function with a frame keeps its names in cells, too; 0: it never will

    symtab_entry* entry(unsigned index) const { return (*names.as<pocket_list>())[index].as<symtab_entry>(); }
    std::span<bc_value> own_cells() const { return {window + routine->cells - routine->own_cells, routine->own_cells}; }
};

struct bc_trap { // a :Trap or error guard; until the executor hands over, nobody would look for its frame
    bc_activation* owner;
    const bc_instruction* begun;
    bc_value error_numbers;
    bc_binding* later_bindings; // behind an error guard names become local once more
    bool has_caught = false;    // it takes no more errors, but ⎕DMX describes that one until the trap ends
    bool is_left = false;       // by a jump: it takes none until one leads back
    bool has_diagnostics = false;
    held diagnostics{}; // the ⎕DMX of when it began, once there is another
};

struct bc_machine_state {
    static constexpr unsigned most_activations = 256, most_traps = 256, most_bindings = 8192, most_cells = 1 << 17;

    bc_activation* top = nullptr; // null while it rests
    bc_binding* bindings_top;
    unsigned trap_count;
    held frame;            // on top of the stack
    held bytecode;         // of that frame, if it runs stored code
    held pending_function; // of the statement that called
    held spare_structure;  // of a loop or selection that has ended: the next one takes it
    held running, scope;   // the direct function with a frame, and the one whose names are in force in its place
    bool switched;         // these two differ
    bool brought_names;    // since then: see dfn_switch_scope
    bool decimal;          // ⎕FR
    std::uint8_t origin;   // ⎕IO
    std::uint8_t result_expected;

    bc_activation activations[most_activations];
    bc_trap traps[most_traps];
    bc_binding bindings[most_bindings];
    bc_value cells[most_cells]; // above the top window they hold no pocket
};
extern bc_machine_state bc;

void bc_walk_roots(slot_visitor visit);

inline bool bc_has_frame(const bc_activation* a) { return a == bc.activations; }

inline bool bc_called_from_outside(const bc_activation* a) { return bc_has_frame(a) && !a->routine->program; }

// The value of the instruction's name is in its own cell, not in the symbol table. In a direct function that begins
// with the first assignment; until then the name is an outer one. Stored code has no names of its own there.
inline bool bc_is_in_own_cell(const bc_instruction* in, const bc_activation* a) {
    const bc_value own = a->window[in->own];
    const auto is_outer = [&] { return own.empty() && a->routine->direct && !a->routine->stored; };
    return in->own != bc_window::nothing && own.bits != bc_elsewhere.bits && !is_outer();
}

inline const bc_trap* bc_latest_trap(const bc_activation* a) { // of the one on top; null: it has none
    return bc.trap_count != 0 && bc.traps[bc.trap_count - 1].owner == a ? &bc.traps[bc.trap_count - 1] : nullptr;
}
inline void bc_forget_trap() { // a frame has taken its place
    bc_trap& trap = bc.traps[--bc.trap_count];
    bc_release(trap.error_numbers);
    if (trap.has_diagnostics) pock_release(trap.diagnostics);
}
inline void bc_exchange_diagnostics(bc_trap& trap) {
    if (trap.has_diagnostics) std::swap(thr_running()->diagnostics, trap.diagnostics);
}
inline void bc_end_trap() {
    bc_exchange_diagnostics(bc.traps[bc.trap_count - 1]);
    bc_forget_trap();
}

// A direct function that was defined in an activation has no frame for its parent until the executor hands over.
// Meanwhile two of its words say where it belongs.
struct bc_local_function {
    static constexpr word flag = word(1) << 32;

    static void mark(dfn_frame* function, const bc_activation* home, std::uint32_t routine) {
        function->flags |= flag;
        function->scope_depth = std::uint32_t(home - bc.activations);
        function->resume = routine;
    }
    static bool is(held function) { return is_dfn(function) && function.as<dfn_frame>()->flags & flag; }
    static bc_activation* home(const dfn_frame* function) { return bc.activations + function->scope_depth; }
    static const bc_routine* routine(const dfn_frame* function) {
        return &home(function)->routine->program->routines[function->resume];
    }
    static void adopt(dfn_frame* function, held parent) {
        function->flags &= ~flag;
        function->scope_depth = function->resume = 0;
        function->parent = pock_share(parent);
    }
};

// What is called, and where. A property stands for the function that gets its value, a derived function for its
// direct operator.
struct bc_bound {
    held function, place; // no place: wherever it is called
};
inline const code_cell* bc_operated(held called) { // null: no direct operator has derived it
    if (!called.is_pocket() || called->kind() != pocket_class::code_cell || called->type & code_cell::train)
        return nullptr;
    return is_dfn(called.as<code_cell>()->code) ? called.as<code_cell>() : nullptr;
}
inline bc_bound bc_unbound(held called) {
    if (!called.is_pocket()) return {called, {}};
    if (const auto cell = called.as<code_cell>(); called->kind() == pocket_class::code_cell) {
        const bool bound = cell->code.bits == cell_code::in_space && !(cell->type & code_cell::train);
        if (bound && !cell->right->is_array()) return {cell->left, cell->right};
        if (bc_operated(called)) return {cell->code, {}};
    } else if (const property_cell* const property = oo_cell<property_cell>(called)) {
        return {property->get, property->place};
    }
    return {called, {}};
}

// An operand's value, with a reference of its own.
inline bc_value bc_take(bc_value* window, bc_operand o) {
    bc_value& cell = window[o.cell];
    if (!cell.is_pocket()) return cell;
    return o.kept ? bc_share(cell) : std::exchange(cell, bc_none);
}
inline unsigned bc_cell_of_answer(const bc_instruction* call) {
    return call->repeated == bc_repeated::no || bc_is_until(call->repeated) ? call->to : call->latest();
}
inline bool bc_is_by_cells(const bc_instruction* call) {
    return call->repeated == bc_repeated::for_each && call[2].op == bc_op::cells_end;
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

// core/calls/bc_calls.cpp
struct bc_operands {
    held left, right;
};
bc_operands bc_operands_of(const bc_activation* a); // empty unless it is the call of a direct operator
held bc_tokens_of(const bc_activation* a);
void bc_come_back(bc_activation* callee);                             // to its caller's space
void bc_show_hidden(bc_activation* callee);                           // the names that it `hides` are in force again
void bc_switch_back();                                                // `running` and `scope` are the same again
const bc_routine* bc_callee(const bc_instruction* call, held called); // null: it needs a frame, wherever it is called
// False: the call needs a frame. Otherwise the callee is on top, or has taken its caller's place.
bool bc_call(const bc_instruction* call);
bool bc_call_inner(const bc_instruction* call);
bool bc_call_external(const bc_instruction* call); // it has answered already
bool bc_new_space(const bc_instruction* in);
bool bc_new_instance(const bc_instruction* in);
bool bc_new_instance(const bc_instruction* in, const bc_list_item* pair); // ⎕NEW c x: no strand is made
void bc_construct(const bc_instruction* call); // calls the constructor of the instance just made
// By ¨ ⍣ or /: it begins anew, in its own place, with the next arguments. False: it has to return.
bool bc_call_again(bc_activation* callee, bc_operand answer);
void bc_leave(bc_activation* callee);     // its caller is on top again
void bc_take_own_names(bc_activation* a); // out of the symbol table
// Tells in which order a routine makes its names and settings local: the later one has the greater number.
std::size_t bc_order_of(const bc_routine& routine, unsigned name, bool is_setting = false);
inline std::size_t bc_order_of(const bc_routine& routine, const bc_binding& b) {
    return bc_order_of(routine, b.name, b.of_setting);
}
bool bc_defined_result(const bc_activation* a, bc_value& result); // false: the token executor must see to it

// core/calls/bc_compositions.cpp
const bc_routine* bc_composition(const bc_instruction* call, held function); // null: it is none, or needs frames
held bc_last_part(const bc_routine* routine, held function); // what its last step calls; empty: that is no call
void bc_fetch_part(const bc_instruction* in, const bc_activation* a);
void bc_begin_at(const bc_instruction* in, const bc_activation* a);
void bc_end_at(const bc_instruction* in, const bc_activation* a);
held bc_composed(const bc_activation* a); // the derived function or train that it applies
void bc_stand_in_composition(const bc_activation* a, const bc_instruction* at);

// bc_repeats.cpp, where the order of these steps is shown. Those that begin f¨ f⌸ f⍣n or f/ answer false if they
// decline. If they answer true, but in->counter() is empty, `to` has the result already.
bool bc_begin_each(const bc_instruction* in, const bc_activation* a);
bool bc_next_of_each(const bc_instruction* in, bc_value* window, bool wanted); // false: that was the last
bool bc_begin_cells(const bc_instruction* in, const bc_activation* a);
void bc_end_cells(const bc_instruction* in, bc_value* window);
bool bc_begin_power(const bc_instruction* in, const bc_activation* a);
bool bc_next_of_power(const bc_instruction* in, const bc_activation* a); // false: that was the last
bool bc_begin_reduce(const bc_instruction* in, const bc_activation* a);
bool bc_next_of_reduce(const bc_instruction* in, const bc_activation* a); // false: that was the last
// f\ reduces each beginning of y, and this begins with the next. False: that is a single item, and so its own answer.
bool bc_begin_beginning(const bc_instruction* in, bc_value* window);
struct bc_next_arguments {
    bc_value left, right;
};
// Takes the answer out of the callee's window, and gives what comes next. None, and nothing changed: that was the last,
// or it could take an allocation.
std::optional<bc_next_arguments> bc_next_call(const bc_activation* callee, bc_operand answer);
void bc_nest_answers(bc_value& answers, word so_far); // as the token executor collects them

// bc_catch.cpp
// Where the program goes on after the error, if one of these traps takes it; null: the error is for core/errors.
const bc_instruction* bc_catch(const bc_instruction* failing, const apl_error& error);
const bc_instruction* bc_catch_signal(const bc_instruction* signal); // the same for what ⎕SIGNAL raises

// bc_entries.cpp
void bc_leave_to_operator(bc_repeated how); // tells the operator that asked for the calls how far they have come

// bc_handover.cpp. Afterwards the executor rests.
void bc_stand_in_repeated_call(const bc_instruction* call,
                               bc_value* window); // the operator is in the function register
enum class bc_reason {
    declined,       // by the instruction
    attention,      // a safe point comes first
    result,         // a direct function has ended, and the token executor takes its result
    error,          // none of the executor's traps takes it
    error_to_repeat // the token executor runs the same code again, and meets it there
};
action bc_hand_over(const bc_instruction* at, bc_reason why);
void bc_rest();

} // namespace zalvor
