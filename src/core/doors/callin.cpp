/*
 * Lets native code call APL while the interpreter is already at work. The state of the executor is
 * put aside in an exec_context, a frame marks where the call began, and a nested main loop runs
 * the function; afterwards the frame is dropped and the state put back. An error reaches the
 * caller as a number, which exec_leave_native_call stores in the innermost native_call before it
 * cuts the stack back and ends the loop.
 */
#include "core/doors/callin.h"

#include "core/doors/away.h"
#include "core/doors/detour.h"
#include "memory/heap/memory1.h"
#include "memory/interrupts.h"
#include "memory/values/pockutil.h"
#include "spaces/space.h"

namespace zalvor {

namespace {

struct native_call;
native_call* innermost = nullptr;

// One for each call in progress, linked into a stack with innermost on top. Initialising outer
// links it and the destructor unlinks it, so these objects must end in reverse order, as locals
// do. depth reads outer and must be declared after it; a call with none around it has depth 1. The
// options are only referred to and must outlive the call.
struct native_call {
    const call_options& how;
    native_call* const outer = std::exchange(innermost, this);
    const unsigned depth = outer ? outer->depth + 1 : 1;
    std::uint32_t error = 0;

    explicit native_call(const call_options& options) : how(options) {}
    ~native_call() { innermost = outer; }
};

void push_frame(const call_options& how) {
    // Held by a temporary while the frame is pushed, so an error there releases it.
    temp_entry label{how.label.empty() ? pock_empty_text() : pock_from_wstr(how.label)};
    const bool internal = how.kind == caller_kind::internal;
    const auto frame = pock_push_frame<reentry_frame>(internal ? entry::reentry : entry::call_in);
    frame->label = label.give();
    frame->kind = how.kind;
}

std::uint32_t exec_run_guarded(const call_options& how, slot& left, slot& right, slot& function, slot& result) {
    const ws_in_passing meanwhile(in_passing::called);
    const exec_back in_apl;
    const exec_context outside;
    native_call call(how);
    // The call is already linked and counts itself, so exec_deepest_call_in is the last depth
    // allowed. Nothing has been pushed yet, and returning restores everything.
    if (call.depth > exec_deepest_call_in) return err::limit;
    // Interrupts stay off until the frame is complete; from then on the caller's option decides.
    ws_interrupts_armed = false;
    try {
        push_frame(how);
    } catch (...) {
        return err_from_exception().number;
    }
    ws_interrupts_armed = how.interruptible;
    // exec was reset when the context was saved, so its modes are set afresh here.
    exec.running = true;
    exec.modes.result_expected = how.result_expected ? result_welcome : 0;
    reg.left.take(left);
    reg.right.take(right);
    reg.function = function.give();
    exec_main_loop(action::act_start_frame_call);
    si_drop_top();
    // The answer must leave reg.result before `outside` is destroyed and puts the old registers
    // back. After an error result is left alone.
    if (call.error == 0) result.take(reg.result);
    return call.error;
}

// A null pointer stands for an argument that isn't there and gives an empty slot.
held shared(const slot* s) { return s ? pock_share(s->value) : held{}; }

} // namespace

// The registers that the shared accessors serve are served by our copies meanwhile, which move with their pockets.
void exec_context::lend_accessors(bool out) {
    // Outwards the contents go from the shared accessors to our copies, and back on return. The
    // pointer in each kept slot follows them; an accessor that is none of the four stays where it
    // is.
    static_acc* const in_use[shared_accessors] = {&acc_left, &acc_right, &acc_result, &acc_work};
    for (temp_entry& kept : registers_) {
        if (!kept.accessor) continue; // as most of them
        for (unsigned i = 0; i < shared_accessors; ++i) {
            static_acc *const from = out ? in_use[i] : accessors_ + i, *const to = out ? accessors_ + i : in_use[i];
            if (kept.accessor != from) continue;
            *to = *from;
            kept.accessor = to;
            break;
        }
    }
}

void exec_context::exec_save_context() {
    lends_ = false;
    for (unsigned i = 0; i < register_count; ++i) {
        lends_ |= register_at(i).accessor != nullptr;
        static_cast<slot&>(registers_[i]) = std::exchange(register_at(i), slot{});
    }
    if (lends_) lend_accessors(true);
    names_.take(reg.name_table);
    function_.take(reg.function);
    pending_function_.take(reg.pending_function);
    error_value_.take(reg.error_value);
    layout_.take(reg.layout);
    // The spaces are shared, not taken, so the called function starts in the space that is current
    // now.
    space_.share(reg.current_space);
    previous_space_.share(reg.previous_space);
    state_ = std::exchange(exec, {});
    error_number_ = err_number();
    err_set_number(0);
    interrupts_armed_ = ws_interrupts_armed;
}

void exec_context::exec_restore_context() {
    // What the call left in the registers goes first. The accessors are handed back while the
    // slots are still in registers_, since that is where lend_accessors looks for them.
    for (unsigned i = 0; i < register_count; ++i) register_at(i).release();
    if (lends_) lend_accessors(false);
    for (unsigned i = 0; i < register_count; ++i)
        register_at(i) = std::exchange(static_cast<slot&>(registers_[i]), slot{});
    // Swapping leaves the remains of the call in the members, which release them when the context
    // ends.
    std::swap(names_.value, reg.name_table);
    std::swap(function_.value, reg.function);
    std::swap(pending_function_.value, reg.pending_function);
    std::swap(error_value_.value, reg.error_value);
    std::swap(layout_.value, reg.layout);
    ns_switch_with_previous(space_.value, previous_space_.value);
    exec = state_;
    err_set_number(error_number_);
    ws_interrupts_armed = interrupts_armed_;
}

std::uint32_t exec_call_from_outside(const call_options& how, const slot* left, const slot* right, const slot& function,
                                     slot* result) {
    // The call empties the slots it is given, so it gets references of its own and the caller's
    // slots keep theirs.
    temp_entry own_left{shared(left)}, own_right{shared(right)}, own_function{shared(&function)}, answer;
    const std::uint32_t error = exec_run_guarded(how, own_left, own_right, own_function, answer);
    if (result) result->take(answer);
    return error;
}

std::uint32_t exec_call_with_args(std::u16string_view label, const slot* left, const slot* right, const slot& function,
                                  slot* result) {
    return exec_call_from_outside({.label = label}, left, right, function, result);
}

std::uint32_t exec_execute_text(const slot& text, slot& result) {
    return exec_call_with_args(u"compile", nullptr, &text, {held::immediate(token::execute)}, &result);
}

held exec_execute_c_string(std::string_view text) {
    temp_entry line{pock_from_utf8(text)}, value;
    // The error number is dropped: value stays empty if the text fails, and the caller gets an
    // empty answer.
    exec_execute_text(line, value);
    return value.give();
}

std::uint32_t exec_call_text_function(std::string_view function, call_options how, const slot* left, const slot* right,
                                      slot* result) {
    temp_entry text{pock_from_utf8(function)}, value;
    // how is a copy, so this holds for both calls below and leaves the caller's options as they
    // were. The first call makes a function of the text, the second applies it; if the first
    // fails, its error is returned and nothing is applied.
    how.interruptible = false;
    if (const std::uint32_t error =
            exec_call_from_outside(how, nullptr, &text, {held::immediate(token::execute)}, &value))
        return error;
    return exec_call_from_outside(how, left, right, value, result);
}

const call_options* exec_native_call() { return innermost ? &innermost->how : nullptr; }

action exec_leave_native_call(std::uint32_t error) {
    innermost->error = error;
    // Needs a native call in progress, for the search relies on finding its frame. That frame
    // itself is left for exec_run_guarded to drop.
    si_frame* frame = si_top();
    while (!si_is_native_call_frame(frame)) frame = frame->below();
    si_cut_back_keeping_diagnostics(frame);
    return action::act_leave_loop;
}

} // namespace zalvor
