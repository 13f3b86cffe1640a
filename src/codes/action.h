// What the executor's loop does next. A routine that must run APL code pushes a frame that says how to go on and
// returns an action; whoever receives one returns it at once.
#pragma once

#include <cstdint>

namespace zalvor {

// Frames and thread records store these numbers: never renumber.
// clang-format off
enum class [[nodiscard]] action : std::int32_t {
    act_none = -1,              // finished; the answer, if any, is in the result register
    act_start_line = 0x01,      // run the statement at the token pointer
    act_apply_code_cell = 0x02, // apply the code cell in the function register
    act_call_function = 0x03,   // call the function in the function register
    act_result_given = 0x07,
    act_check_result = 0x08,    // a call has ended; its value, if any, is in the result register
    act_value_ready = 0x09,     // the result register joins the statement as a value
    act_apply_pending = 0x0A,   // a function is pending: let it meet what waits
    act_next_token = 0x0B,
    act_run_line = 0x21, // the line driver runs the line recorded in the frame
    act_dotted_resume = 0x31,
    act_resume_operator = 0x33,
    act_return_to_session = 0x34,
    act_run_prepared_line = 0x35,
    act_start_frame_call = 0x37,
    act_apply_then_resume = 0x38,
    act_resume_value_walk = 0x39,
    act_display_result = 0x3A,
    act_resume_left_value = 0x3E,
    act_resume_result_value = 0x3F,
    act_top_level = 0x42,
    act_run_bytecode = 0x47,
    act_resume_bytecode = 0x70,
    act_sysfn_load = 0xF2,
    act_clear_ws = 0xF3,

    // These are never stored.
    act_handle_error = 0x100,
    act_next_thread = 0x102, // the running thread waits, or has had its turn
    act_save_ws = 0x110,
    act_leave_loop = 0x101, // back to the native caller of exec_main_loop
};
// clang-format on

// A value, or the transfer that comes first.
template <class T> struct [[nodiscard]] answer {
    T value{};
    action go = action::act_none;
    answer(T v) : value(v) {}
    answer(action a) : go(a) {}
};

#ifdef ZALVOR_CHECKS
action
exec_watch_transfer(action go); // notes what stands in registers and frames; the loop looks whether it still does
#else
inline action exec_watch_transfer(action go) { return go; }
#endif

// A transfer is passed on untouched: nothing is released, checked or popped between a return and the loop.
#define PASS_ON(call)                                                                                                  \
    do {                                                                                                               \
        if (const ::zalvor::action go_ = (call); go_ != ::zalvor::action::act_none)                                    \
            return ::zalvor::exec_watch_transfer(go_);                                                                 \
    } while (false)

// Handlers of primitives, system functions and operators: arguments and result in the registers.
using handler = action (*)();

} // namespace zalvor
