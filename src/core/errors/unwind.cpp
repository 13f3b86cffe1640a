/*
 * Takes frames off the stack, and hands on functions and operators that are returned as values.
 * One popper undoes what a frame of names did, another what the frames of the remaining kinds did,
 * and the cutting loops call them by the kind of the top frame until they reach a target, a
 * suspended level or the start of a stack. si_error_cut_target finds where an error is to show and
 * marks the frames it has checked, which shortens the next walk. si_return_value works on reg.work
 * and reg.pending_function and answers with the action that comes next.
 */
#include "core/errors/unwind.h"

#include "codes/err.h"
#include "codes/handlers.h"
#include "core/doors/callin.h"
#include "core/doors/triggers.h"
#include "core/exec.h"
#include "core/functions/dfn.h"
#include "core/functions/profile.h"
#include "core/parse.h"
#include "core/structures/ctrl_frames.h"
#include "core/structures/ctrl_places.h"
#include "core/threads/lifetime.h"
#include "core/threads/view.h"
#include "operators/op.h"
#include "spaces/doors/screen_doors.h"
#include "spaces/levels.h"
#include "spaces/shadow.h"
#include "spaces/space.h"
#include "spaces/stack.h"
#include "spaces/sysvars/quadvar.h"
#include "spaces/thread.h"
#include "spaces/trap.h"
#include "syntax/scan.h"

#include <utility>

namespace zalvor {

namespace {

bool is_context(const si_frame* f, unsigned entry_type) {
    return f->frame_class() == frame_kind::context && f->entry_type() == entry_type;
}

// Otherwise each error would look through the whole stack.
bool known_to_be_open(const si_frame* f) { return si_takes_notes(f) && f->type & si_open_below; }

bool locked_against_suspension(si_frame* f) {
    if (!is_context(f, entry::running)) return false;
    const held function = static_cast<context_frame*>(f)->function;
    // The register of a frame may hold no function object, so this is tested before the lock is
    // read.
    return function.is_pocket() && function.as<function_object>()->lock() & function_object::never_suspended;
}

// What an execute parked aside comes back below its frame, so that it is popped next.
void put_back_parked(context_frame* f) {
    if (f->parked.is_pocket() && f->entry_type() == entry::execute) dfn_swap_parked_frames(f);
}

// A direct function that stands in several lines stops like a defined one; one within a line goes with its line.
bool spans_lines(dfn_frame* f) {
    // A function that has no code in memory can't be followed and counts as one within a line.
    if (!f->code.is_pocket()) return false;
    const auto code = f->code.as<std::uint8_t>();
    bool line_ended = false;
    // The control tokens are chained: the two bytes below a control code give the offset of the
    // next one, high byte first, so 1 and 44 lead to 300. The walk ends at offset 0 or at
    // something that is no control token.
    for (word at = f->body; at != 0 && code[at + 1] == token::control; at = word(code[at - 2]) << 8 | code[at - 1]) {
        if (code[at] == control::line_end) line_ended = true;
        // This compares a range, so the closing codes must stay next to each other in the
        // enumeration of controls. What counts is whether a line end came before the first of
        // them.
        if (code[at] >= control::close_brace && code[at] <= control::close_dyadic_operator) return line_ended;
    }
    return false;
}

bool si_frame_is_barrier(const si_frame* f) {
    const unsigned kind = f->frame_class();
    return kind == frame_kind::context || kind == frame_kind::statements || si_is_level(f) || si_begins_stack(f);
}

// Noted when a level is newly suspended, until si_has_suspended asks for it.
bool has_suspended = false;

void suspend_call(context_frame* f) {
    f->set_entry_type(entry::suspended);
    // The place is worked out while the code is still in its register; suspend releases that code
    // only afterwards.
    if (reg.code.value.is(pocket_class::code)) f->stopped_at = ctrl_place_of_call(f);
}

void suspend(si_frame* f, bool for_trap_expression) {
    // This must come before the frame is marked, or the frame would already look suspended and
    // never count as new.
    has_suspended |= !si_is_suspended(f) && !for_trap_expression;
    if (is_dfn(f))
        static_cast<dfn_frame*>(f)->flags |= dfn_frame::level;
    else
        suspend_call(static_cast<context_frame*>(f));
    // It is cleared first, so that a level suspended earlier for a trap expression loses the mark
    // when it is now suspended for the user.
    f->type &= ~suspended_by_session;
    if (for_trap_expression) f->type |= suspended_by_session;
    if (reg.code.is_pocket())
        reg.code.release();
    else
        sym_free_line_table();
}

} // namespace

void si_pop_localisation_frame() {

    // If the values have been swapped out, the names don't hold this frame's locals at the moment,
    // and there is nothing to restore.
    if (si_top()->entry_type() != locals_swapped_out) {
        const auto restore = [] {
            // The last entry is restored first. If a name stands in the frame twice, the value
            // saved first is put back last and remains.
            for (unsigned i = si_top<local_frame>()->entries; i-- > 0;) shadow_restore(i);
        };
        if (shadow_holds_space_variables(si_top<local_frame>())) {
            const space_guard guard;
            restore();
        } else {
            restore();
        }
    }
    local_frame* frame = si_top<local_frame>();
    // Somebody else still holds the frame, or its values are swapped out, so just the stack's hold
    // on it ends. Otherwise this was the last holder, and the spaces that the frame refers to are
    // released before it goes.
    if (frame->count != 1 || frame->entry_type() == locals_swapped_out) return si_drop_top();
    si_release_shared(frame->space);
    si_release_shared(frame->previous_space);
    si_drop_emptied_top();
}

// Some cases have a popper of their own and return; the others undo their part and then share the
// drop at the end.
void si_pop_other_frame() {
    si_frame* top = si_top();
    switch (top->entry_type()) {
    case entry::dfn:
        dfn_leave_frame();
        pock_release(reg.pending_function); // the caller's, whose statement is given up
        return;
    case entry::space: return ns_pop_space_frame();
    case entry::thread_base: return thr_drop_thread_frame();
    case entry::call_in:
    // The error leaves from here with the frame still on the stack, so a loop that is cutting
    // stops at this frame and doesn't get past it.
    case entry::reentry: err_signal(err::abandon); // native code waits below: it takes over
    case entry::dq:
    case screen_read_entry: evt_abandon_frame(); break;
    case entry::trigger: trig_keep_waiting(); break;
    case entry::dotted:
        // The space frame below stays on the stack. It tells which two spaces to switch to, and
        // the switch comes before the dotted frame is dropped.
        if (const si_frame* below = top->below(); below->is(entry::space)) {
            const auto space = static_cast<const space_frame*>(below);
            ns_switch_with_previous(space->space, space->previous_space);
        }
        break;
    }
    si_drop_top();
}

// Given cut_to_suspension, which is no frame on the stack, the loop never meets its goal and ends
// at one of the returns inside. It then pops at least one level: from a suspended g over a running
// f over a suspended h, it takes g and f and stops at h.
void si_cut_back_to(si_frame* target) {
    const bool to_suspension = target == cut_to_suspension;
    // The share keeps the target's memory in use while frames are popped, so no new frame can get
    // its address and be mistaken for it.
    const temp_entry goal{pock_share(held(target))};
    bool level_popped = false;
    while (si_top() && held(si_top()) != goal.value) {
        si_frame* top = si_top();
        switch (top->frame_class()) {
        case frame_kind::bottom: return;
        case frame_kind::context: {
            if (top->entry_type() == entry::session_line) {
                ctrl_discard_structures(static_cast<context_frame*>(top));
                si_drop_top();
                break;
            }
            // The parked frames must be back before this frame is popped, or they would go with it
            // and their names would not be restored.
            put_back_parked(static_cast<context_frame*>(top));
            if (level_popped && top->entry_type() == entry::suspended) return;
            // The profile is told while the function's frame is still on top.
            if (profile_active && si_is_defined_level(top)) sysfn_profile_leave_function();
            si_pop_function_frame();
            // What waited in this register belongs to the caller's statement, which is given up
            // too.
            pock_release(reg.pending_function);
            level_popped = to_suspension;
            break;
        }
        case frame_kind::locals: si_pop_localisation_frame(); break;
        case frame_kind::other:
            // The base of a thread is not popped by a cut to a suspension; with a real target the
            // loop goes on through it.
            if (to_suspension && si_is_thread_base(top)) return;
            if (is_dfn(top)) {
                const word flags = static_cast<dfn_frame*>(top)->flags;
                // The flag is the one that suspend sets on a direct function. As with defined
                // functions, the first level is popped even if it is suspended.
                if (level_popped && flags & dfn_frame::level) return;
                level_popped = to_suspension;
            }
            si_pop_other_frame();
            break;
        default: si_drop_top(); break;
        }
    }
}

// The record of the error must outlive the cut, since popping frames can run code that would
// change it.
void si_cut_back_keeping_diagnostics(si_frame* target) {
    trap_keeping_diagnostics([=] { si_cut_back_to(target); });
}

namespace {

// Unlike a cut, this suspends the first function that can stay, and returns without popping it.
// What can't be suspended, such as an execute or a direct function within a line, is popped on the
// way down.
void unwind_to_suspension(bool for_trap_expression) {
    for (;;) {
        si_frame* top = si_top();
        switch (top->frame_class()) {
        case frame_kind::bottom: return;
        case frame_kind::context:
            switch (top->entry_type()) {
            case entry::evaluated_input:
            // These can take input as they are, so nothing is marked or released.
            case entry::suspended: return;
            case entry::running:
                if (static_cast<context_frame*>(top)->runs_bytecode) break; // its names have gone with its cells
                return suspend(top, for_trap_expression);
            }
            put_back_parked(static_cast<context_frame*>(top));
            si_pop_function_frame();
            pock_release(reg.pending_function);
            break;
        case frame_kind::locals: si_pop_localisation_frame(); break;
        case frame_kind::other:
            // The frames below belong to another caller or to no one, so the search for a level
            // ends here.
            if (si_begins_stack(top)) return;
            if (is_dfn(top) && !(static_cast<dfn_frame*>(top)->flags & dfn_frame::runs_bytecode) &&
                (si_is_suspended(top) || spans_lines(static_cast<dfn_frame*>(top)))) {
                static_cast<dfn_frame*>(top)->flags &= ~word(dfn_frame::tail_caller);
                return suspend(top, for_trap_expression);
            }
            si_pop_other_frame();
            break;
        default: si_drop_top(); break;
        }
    }
}

} // namespace

void si_unwind_to_suspension(bool for_trap_expression) {
    trap_keeping_diagnostics([=] { unwind_to_suspension(for_trap_expression); });
}

// Asking also clears the note, so one suspension is reported once.
bool si_has_suspended() { return std::exchange(has_suspended, false); }

bool si_is_users_function(si_frame* f) {
    return f->frame_class() == frame_kind::context || (is_dfn(f) && spans_lines(static_cast<dfn_frame*>(f)));
}

// Functions that may not be suspended are left; the error shows in the call of the outermost of them. So are built-in
// functions written in APL, unless the error lies in a user's function that they called.
si_frame* si_error_cut_target() {
    // The target is where the cut will end. It stays at the top unless a function on the way has
    // to be left.
    si_frame *target = si_top(), *open = si_top(); // from there on down no function has to be left
    bool in_users_function = false;
    si_frame* f = si_top();
    for (; !si_is_suspended(f) && !si_begins_stack(f) && !known_to_be_open(f); f = f->below()) {
        if (is_dfn(f) && static_cast<dfn_frame*>(f)->flags & dfn_frame::builtin) {
            while (!f->is(entry::builtin_boundary)) f = f->below();
            // A built-in function can consist of several frames, and the walk has skipped to its
            // boundary, so the caller lies right below. If the error arose in a user's function
            // that the built-in had called, the target stays in that function; otherwise it moves
            // to the caller.
            open = f->below();
            if (!in_users_function) target = open;
        } else if (locked_against_suspension(f)) {
            // Here the target moves even if a user's function was seen above, for that function
            // would have to be left with its locked caller. The names below belong to the locked
            // function and are passed over as well.
            target = f->below();
            while (target->frame_class() == frame_kind::locals) target = target->below();
            open = target;
        } else if (si_is_users_function(f)) {
            in_users_function = true;
        }
    }
    si_frame* seen = si_top(); // the walk may have ended among the names of the function that is left
    while (seen != open && seen != f) seen = seen->below();
    // Frames from the last function that is left down to the end of the walk are marked, and the
    // next walk can stop at the first of them.
    for (; seen != f; seen = seen->below())
        if (si_takes_notes(seen)) seen->type |= si_open_below;
    return target;
}

void si_cut_back_on_error() { si_cut_back_keeping_diagnostics(si_error_cut_target()); }

// Contexts, statements, levels and the start of a stack are barriers, so what goes is the
// unfinished work within the current statement, with its names and spaces.
void si_cut_back_to_barrier() {
    si_frame* f = si_top();
    while (!si_frame_is_barrier(f)) f = f->below();
    si_cut_back_keeping_diagnostics(f);
}

namespace {

// A function that leaves the space it was read in goes on running there.
void si_bind_value_to_space() {
    const held value = reg.work.value;
    const bool is_cell = value.is(pocket_class::code_cell);
    const held bound = held::immediate(cell_code::in_space);
    if (exec_is_hybrid(exec_unwrapped(value))) return; // elsewhere it could no longer be an operator
    // It is already bound to a space, and the space bound first is the one that counts.
    if (is_cell && value.as<code_cell>()->code == bound) return;
    // A mere wrapper is taken off, so that the new cell holds the function directly. The inner
    // value is shared before the register gives up the wrapper, which may be its last holder.
    if (is_cell && value.as<code_cell>()->code.empty() && value.as<code_cell>()->right.empty()) { // cell_code::wrapped
        const held inner = pock_share(value.as<code_cell>()->left);
        reg.work.set(inner);
    }
    code_cell* cell = op_new_code_cell(bound);
    const held inner = reg.work.value;
    // A value that is no cell counts as complete; a cell passes its own mark on. It is read before
    // give empties the register.
    const bool complete = !inner.is(pocket_class::code_cell) || inner->type & code_cell::complete;
    cell->left = reg.work.give();
    cell->right = pock_share(ns_current_place());
    if (complete) cell->type |= code_cell::complete;
    reg.work.set(cell);
}

} // namespace

// First drops the frames between the value and whoever receives it, then hands it over. If nothing
// waits to its left, it is applied or looks for its operands; if an assignment waits, it becomes
// the result.
action si_return_value() {
    while (si_top()->frame_class() == frame_kind::other) {
        const unsigned e = si_top()->entry_type();
        if (e == entry::dfn || e == entry::dotted) break;
        if (si_begins_stack(si_top())) { // it is the answer of a thread, or for native code
            reg.result.take(reg.work);
            return action::act_resume_operator;
        }
        if (e == entry::called_function) { // a defined operator's frame: see operator_call in operators/dispatch.cpp
            si_drop_top();
        } else if (e == entry::space) {
            const auto outer = si_top<space_frame>();
            // The binding is needed if the value really leaves its space, and must happen while
            // that space is still the current one, before the frame is popped.
            if (outer->space != reg.current_space || outer->previous_space != reg.previous_space)
                si_bind_value_to_space();
            ns_pop_space_frame();
        } else {
            // Any other kind of frame wants an array here, not a function or an operator.
            err_signal(err::syntax);
        }
    }
    // What stands to the left of the call waits in that register: nothing in 3(⍎'+')4, where the value is applied next,
    // and ← in f←⍎'+'.
    if (reg.pending_function.empty()) {
        const held value = reg.work.give();
        reg.pending_function = value; // or what it wraps
        // The content of a wrapper is shared before the wrapper is released, since releasing the
        // last hold would free both.
        if (value.is(pocket_class::code_cell) && value.as<code_cell>()->code.empty()) {
            reg.pending_function = pock_share(value.as<code_cell>()->left);
            held wrapper = value;
            pock_release(wrapper);
        }
        const bool in_reference = si_top()->is(entry::dotted);
        if (!in_reference && op_kind_of(reg.pending_function) != token_state::function) { // it looks for its operands
            // The operator moves into a temporary that keeps it alive while its operands are read,
            // and the register is empty meanwhile.
            const temp_entry definition{std::exchange(reg.pending_function, held{})};
            const answer<token_state> read = exec_read_operator(definition.value);
            if (read.go != action::act_none) return read.go;
            // A dyadic operator continues with the next token before anything can be applied.
            if (read.value == token_state::dyadic_operator) return action::act_next_token;
        }
        return in_reference ? action::act_dotted_resume : action::act_apply_pending;
    }
    if (reg.pending_function != held::immediate(token::assign)) err_signal(err::syntax);
    const held value = reg.work.value;
    // The receiver of the result learns from this whether it gets a function or an operator.
    exec.returned = op_kind_of(value) == token_state::function ? function_value : operator_value;
    reg.result.take(reg.work);
    return action::act_result_given;
}

action si_finish_nested_value() {
    const held value = reg.result.value;
    // The end of the line has wrapped a defined function, too. As values, only primitives need that.
    if (value.is(pocket_class::code_cell) && value.as<code_cell>()->code.empty() &&
        value.as<code_cell>()->left.is_pocket()) {
        // The inner function is shared into reg.work before the wrapper goes, for the wrapper may
        // be its last holder.
        reg.work.share(value.as<code_cell>()->left);
        reg.result.release();
    } else {
        reg.work.take(reg.result);
    }
    // The value is on its way again, so the earlier note of what was returned is cleared;
    // si_return_value sets it anew if an assignment is waiting.
    exec.returned = no_function;
    return si_return_value();
}

} // namespace zalvor
