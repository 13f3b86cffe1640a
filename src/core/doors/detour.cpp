/*
 * Moves the executor's registers, functions and modes into a frame on the stack, and later out
 * again. The end undoes the beginning in reverse: the answer is slipped in among the saved
 * registers, all of them go back, then the detour frame and the space frame below it are dropped.
 */
#include "core/doors/detour.h"

#include "codes/messages/general_messages.h"
#include "spaces/space.h"

namespace zalvor {

detour_frame* exec_begin_detour(unsigned entry_type, action resume, slot* answer_register) {
    ns_push_space_frame();
    const auto frame = pock_push_frame<detour_frame>(entry_type);
    for (unsigned i = 1; i < register_count; ++i) frame->registers[i - 1] = register_at(i).give();
    frame->function = std::exchange(reg.function, held{});
    frame->pending_function = std::exchange(reg.pending_function, held{});
    frame->resume = word(resume);
    // Register 0 is reg.code, which isn't saved, so its number is free to mean that no answer is
    // wanted.
    frame->target = answer_register ? word(answer_register - &register_at(0)) : 0;
    frame->statement_offset = exec.statement_offset;
    frame->returned = std::exchange(exec.returned, no_function);
    frame->modes = std::exchange(exec.modes, {});
    exec.modes.result_expected = answer_register != nullptr;
    return frame;
}

action exec_end_detour() {
    const auto frame = si_top<detour_frame>();
    if (frame->target != 0) {
        if (reg.result.empty()) err_signal(err::value);
        // The answer trades places with the saved register, so that the loop below delivers it:
        // for target 3 it lands in registers[2], which the round with i = 3 takes.
        std::swap(frame->registers[frame->target - 1], reg.result.value);
    }
    for (unsigned i = 1; i < register_count; ++i) register_at(i).take(frame->registers[i - 1]);
    std::swap(reg.function, frame->function);
    std::swap(reg.pending_function, frame->pending_function);
    exec.statement_offset = frame->statement_offset;
    exec.returned = passing_function(frame->returned);
    exec_restore_modes(frame->modes);
    // Read now, because the frame is gone after si_drop_top.
    const auto resume = action(frame->resume);
    si_drop_top();
    ns_pop_space_frame();
    return resume;
}

exec_modes* exec_modes_put_aside_in(si_frame* frame) {
    const bool is_detour = frame->is(entry::detour) || frame->is(entry::trigger) || frame->is(entry::destructor);
    return is_detour ? &static_cast<detour_frame*>(frame)->modes : nullptr;
}

action exec_call_value() {
    // A niladic function gets no arguments, so leftover ones are released first.
    if (is_tfn(reg.function) && !(reg.function.as<function_object>()->header_flags() & header::right)) {
        reg.left.release();
        reg.right.release();
        return action::act_call_function;
    }
    if (reg.right.empty()) err_signal(err::syntax, why::missing_right_argument);
    return action::act_apply_then_resume;
}

} // namespace zalvor
