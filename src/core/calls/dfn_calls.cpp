// Calls of direct functions by the token executor: each has a frame.
#include "codes/err.h"
#include "core/calls/call_rules.h"
#include "core/doors/bytecode.h"
#include "core/errors/unwind.h"
#include "core/functions/dfn.h"
#include "core/functions/profile.h"
#include "core/functions/stepping.h"
#include "core/parse.h"
#include "core/safepoint.h"
#include "memory/heap/memory1.h"
#include "operators/op.h"
#include "spaces/space.h"
#include "syntax/keywords.h"

namespace zalvor {

namespace {

// Enters and leaves calls of direct functions for the token executor. push_call first ends callers
// that have nothing left to do, then takes a frame for the function in reg.function, moves the
// argument registers into it, saves the caller's position, code, names and modes there, and
// switches the scope of names. dfn_leave_frame gives all that back and may keep the frame as a
// spare of its function. An allocation can move a frame, so it is often fetched anew from a
// register or the stack.
dfn_frame* frame_in(held h) { return h.as<dfn_frame>(); }

bool is_operator(const dfn_frame* f) { return f->kind_of() != dfn_frame::function; }

// A frame is a copy of the function's value, and every value keeps the frames of calls that have ended for the next
// ones: a plain call allocates nothing.

constexpr word most_spares = 64;

constexpr word kept_flags = dfn_frame::kind_mask | dfn_frame::left_is_function | dfn_frame::right_is_function |
                            dfn_frame::path_mode | dfn_frame::builtin |
                            dfn_frame::has_stops; // of the function, in each call

// The frame for a call of what the function register holds; it takes over that reference.
dfn_frame* take_frame() {
    // Nobody else holds the function: its value itself becomes the frame.
    if (reg.function->count == 1) return frame_in(std::exchange(reg.function, held{}));
    // Changing over to the function that the running frame was copied from lets a recursive call
    // use that function's spares. The register needs a reference of its own, hence the count
    // raised by hand.
    if (const held closure = frame_in(reg.function)->closure; closure) { // ∇ is the running frame
        ++closure->count;
        held running = std::exchange(reg.function, closure);
        pock_release(running);
    }
    dfn_frame* const closure = frame_in(reg.function);
    // Spares are chained through their own spare field, the latest first. With two in the chain,
    // the first is taken, the second becomes the head and spares goes from 2 to 1. Code, names and
    // bytecode are still in place, so only closure is filled in.
    if (held spare = closure->spare; spare && spare->count == 1) {
        auto frame = frame_in(spare);
        closure->spare = std::exchange(frame->spare, held{});
        --closure->spares;
        frame->closure = std::exchange(reg.function, held{});
        return frame;
    }
    dfn_frame* const frame = dfn_new_frame();
    const dfn_frame* const from = frame_in(reg.function); // it may have moved
    frame->code = pock_share(from->code);
    frame->names = pock_share(from->names);
    frame->parent = pock_share(held(dfn_static_link(from)));
    frame->name = pock_share(from->name);
    frame->bytecode = pock_share(from->bytecode);
    frame->bytecode_entry = from->bytecode_entry;
    frame->body = from->body;
    frame->depth = from->depth;
    frame->flags = from->flags & kept_flags;
    // The register's reference moves into the frame, so the function outlives the call even if its
    // name gets another value meanwhile.
    frame->closure = std::exchange(reg.function, held{});
    return frame;
}

void keep_as_spare(temp_entry& frame) {
    auto f = frame_in(frame.value);
    if (f->count != 1 || f->closure.empty()) return;
    dfn_frame* const closure = frame_in(f->closure);
    // A count of 1 means that this frame is the last holder of its function: giving that reference
    // up below would leave the function with a count of 0 and nobody to free it. A spare with
    // other bytecode than the function has now would carry it into a later call.
    if (closure->count == 1 || closure->spares >= most_spares || f->bytecode != closure->bytecode) return;
    // A spare doesn't hold its function, or the two would keep each other alive. A function held
    // by its name and by this frame goes from 2 to 1.
    --closure->count;
    f->closure = {};
    f->spare = std::exchange(closure->spare, held(f));
    ++closure->spares;
    // The reference now belongs to the chain, so the entry is emptied without a release.
    frame.value = {};
}

// As the rules ask for it.
class call_with_frame {
    dfn_frame* frame;

  public:
    explicit call_with_frame(dfn_frame* f) : frame(f) {}
    explicit operator bool() const { return frame; }

    // Looks at the function register, so it must be asked before take_frame empties that.
    bool lends_names() const {
        const dfn_frame* const function = frame_in(reg.function);
        if (dfn_needs_scope(dfn_static_link(function), frame)) return true;
        return is_operator(function) &&
               (dfn_needs_scope(reg.left_operand.value, frame) || dfn_needs_scope(reg.right_operand.value, frame));
    }
    // The locals frames of a call lie below its own frame and are skipped to reach the next call.
    call_with_frame waiting() const {
        si_frame* below = frame->below();
        while (below->frame_class() == frame_kind::locals) below = below->below();
        const bool waits = is_dfn(below) && static_cast<dfn_frame*>(below)->flags & dfn_frame::tail_caller;
        return call_with_frame(waits ? static_cast<dfn_frame*>(below) : nullptr);
    }
};

// It is no longer on the stack, but its names are.
struct call_off_stack {
    temp_entry& frame;

    void drop_arguments() const {
        pock_release(frame_in(frame.value)->alpha);
        pock_release(frame_in(frame.value)->omega);
    }
    // The call's frame is already unlinked, so the locals frames on top are its own; the first
    // frame of another kind ends the loop.
    void drop_names() const {
        while (si_top()->frame_class() == frame_kind::locals) si_pop_localisation_frame();
    }
};

void enter_scope(dfn_frame* caller) {
    dfn_frame* const frame = si_top<dfn_frame>();
    dfn_frame* const scope = dfn_scope_of_call(frame, caller);
    // A function without a parent of its own borrows the scope for this call only; the flag tells
    // leave_scope to release it.
    if (scope && frame->parent.empty()) {
        frame->parent = pock_share(held(scope));
        frame->flags |= dfn_frame::borrowed_parent;
    }
    frame->scope_depth = scope ? scope->scope_depth + 1 : 1;
    if (scope != caller && dfn_switch_scope(caller, scope)) si_top<dfn_frame>()->flags |= dfn_frame::brought_names;
}

void leave_scope(temp_entry& leaving) {
    const auto frame = [&] { return frame_in(leaving.value); };
    // The frame is off the stack, so the running function is the caller again. Names are switched
    // back only if the caller wasn't the scope, as in enter_scope.
    if (dfn_frame* const caller = exec_running_dfn(); held(caller) != frame()->parent)
        dfn_return_to_scope(frame_in(frame()->parent), caller, frame()->flags & dfn_frame::brought_names);
    if (frame()->flags & dfn_frame::borrowed_parent) si_release_shared(frame()->parent);
    frame()->flags &= ~word(dfn_frame::borrowed_parent);
}

// Operands of the derived function that runs, for ∇ in a direct operator.
void take_operands(const dfn_frame* from) {
    reg.left_operand.share(from->alpha_alpha);
    reg.right_operand.share(from->omega_omega);
}

void push_call() {
    const ws_uninterrupted until_it_begins; // as in si_push_call
    // Must come first: each caller that ends puts back the modes, code and pending function from
    // before it, and what is saved below has to be that of the caller that stays.
    dfn_end_callers(dfn_call_ends_statement());

    dfn_frame* frame = take_frame();
    frame->alpha = reg.left.give();
    frame->omega = reg.right.give();
    if (is_operator(frame)) {
        // A derived function's value may itself have become the frame and still hold its operands.
        // The registers have their own references, so the old ones can go.
        pock_release(frame->alpha_alpha);
        pock_release(frame->omega_omega);
        frame->alpha_alpha = reg.left_operand.give();
        frame->omega_omega = reg.right_operand.give();
    }
    frame->type &= ~si_search_notes;
    // The frame may have served an earlier call: marks such as tail_caller, borrowed_parent and
    // brought_names must not survive into this one.
    frame->flags &= kept_flags;
    if (frame->bytecode && bc_runs_compiled(frame)) frame->flags |= dfn_frame::runs_bytecode;
    frame->resume = 0;

    frame->caller_pending = std::exchange(reg.pending_function, held{});
    frame->caller_modes = exec.modes;
    frame->caller_statement = exec.statement_offset;
    // Kept as an offset, from which dfn_leave_frame makes a pointer again once the caller's code
    // is back.
    frame->caller_token = token_pointer() ? token_pointer() - code_start() : 0;
    // In plain recursion code and names stay in their registers, and no references change hands.
    if (reg.code.value == frame->code && reg.name_table == frame->names) {
        frame->flags |= dfn_frame::shares_code;
    } else {
        frame->caller_code = std::exchange(reg.code.value, pock_share(frame->code));
        frame->caller_names = std::exchange(reg.name_table, pock_share(frame->names));
    }
    exec.modes.monadic_call = frame->alpha.empty();
    // Read before si_push, after which the new frame would be the running one.
    dfn_frame* const caller = exec_running_dfn();
    si_push(frame);
    enter_scope(caller);
    token_pointer() = dfn_statement_before(si_top<dfn_frame>()->body);
    if (profile_active) [[unlikely]]
        sysfn_profile_enter_function();
    if (si_stepping) [[unlikely]] {
        si_enter_followed_level();
        if (si_is_followed(si_top())) si_stop_for_step();
    }
}

action begin_call() {
    // The bytecode executor has tried a primitive, which turns out to call APL code. Any action makes it
    // undo the try. A call exchanges the values of names, which it couldn't undo: so none begins here.
    if (bc_running) return action::act_start_line;
    push_call();
    return exec_safe_point(si_top<dfn_frame>()->flags & dfn_frame::runs_bytecode ? action::act_run_bytecode
                                                                                 : action::act_start_line);
}

} // namespace

bool dfn_may_end_early(const dfn_frame* caller) {
    constexpr word busy = dfn_frame::level | dfn_frame::taking_guard | dfn_frame::has_error_guard | dfn_frame::builtin |
                          dfn_frame::followed;
    return !(caller->flags & busy) && si_level_tag(caller) == 0;
}

// Tokens are read from right to left, so the token pointer shows what stands left of the call. In
// `a ⋄ f x` that is the diamond, and nothing is left to do. A pending function other than ⊢ still
// needs the result.
bool dfn_call_ends_statement() {
    if (!is_dfn(reg.si_top)) return false;
    if (!reg.pending_function.empty() && reg.pending_function.bits != token::right_tack) return false;
    const std::uint8_t* const token = token_pointer();
    if (*token == token::line_start) return true;
    if (*token != token::control) return false;
    const unsigned keyword = token[-1];
    return keyword == control::open_brace || keyword == control::guard || keyword == control::diamond ||
           keyword == control::error_guard;
}

bool dfn_end_callers(bool nothing_is_left) {
    if (!nothing_is_left || !dfn_may_end_early(si_top<dfn_frame>())) return false;
    if (!dfn_same_outermost(si_top<dfn_frame>(), frame_in(reg.function))) return false;
    const bool shown = !reg.pending_function.empty(); // ⊢ makes a shy result an ordinary one
    // Counted before any frame goes, as the test needs them all. If the caller and one waiting
    // call below it lend no names, this is 2.
    unsigned ending = calls_that_end(call_with_frame(si_top<dfn_frame>()));
    if (ending == 0) {
        // Lets a later call end this one through waiting(). With ⊢ pending it isn't marked,
        // because the ⊢ still has to act on the result.
        if (!shown) si_top<dfn_frame>()->flags |= dfn_frame::tail_caller;
        return false;
    }
    while (ending-- != 0) dfn_leave_frame();
    // dfn_leave_frame has released the ⊢ and restored older modes, so its effect is put in
    // afterwards.
    if (shown) exec.modes.result_expected = 1;
    return true;
}

action exec_call_dfn() {
    if (is_operator(frame_in(reg.function))) take_operands(frame_in(reg.function));
    return begin_call();
}

action dfn_call_operator() { return begin_call(); }

void dfn_push_call() {
    if (!is_dfn(reg.function))
        op_unpack_direct_operator();
    else if (is_operator(frame_in(reg.function)))
        take_operands(frame_in(reg.function));
    push_call();
}

void dfn_leave_frame() {
    if (!is_dfn(reg.si_top)) err_signal(err::syntax);
    if (profile_active) [[unlikely]]
        sysfn_profile_leave_function();
    temp_entry leaving(reg.si_top);
    const auto frame = [&] { return frame_in(leaving.value); };
    reg.si_top = std::exchange(frame()->link, held{});

    pock_release(reg.pending_function);
    reg.pending_function = std::exchange(frame()->caller_pending, held{});
    if (frame()->flags & dfn_frame::shares_code) {
        if (reg.code.value != frame()->code) reg.code.share(frame()->code); // the line was let go at a suspension
        if (reg.name_table != frame()->names) {
            pock_release(reg.name_table);
            reg.name_table = pock_share(frame()->names);
        }
    } else {
        pock_release(reg.code.value);
        pock_release(reg.name_table);
        reg.code.value = std::exchange(frame()->caller_code, held{});
        reg.name_table = std::exchange(frame()->caller_names, held{});
    }
    // Needs the caller's code in its register, because the offset counts from code_start().
    token_pointer() = reg.code.is_pocket() ? code_start() + frame()->caller_token : nullptr;
    exec.statement_offset = frame()->caller_statement;
    exec_restore_modes(frame()->caller_modes);

    // Undoes the entry backwards: local names first, then the switch of scope. keep_as_spare comes
    // last, since push_call fills alpha and omega of a spare without releasing anything.
    let_go_of_call(call_off_stack{leaving});
    pock_release(frame()->alpha_alpha);
    pock_release(frame()->omega_omega);
    leave_scope(leaving);
    keep_as_spare(leaving);
}

} // namespace zalvor
