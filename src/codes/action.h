// What the executor's loop does next. A routine that must run APL code pushes a frame that says how to go on and
// returns an action; whoever receives one returns it at once.
#pragma once

#include <cstdint>

namespace zalvor {

// Frames and thread records store these numbers: never renumber. exec_step in core/loop.cpp carries them out.
// clang-format off
enum class [[nodiscard]] action : std::int32_t {
    act_none = -1,              // finished; the answer, if any, is in the result register
    act_start_line = 0x01,      // run the statement at the token pointer
    act_apply_code_cell = 0x02, // apply the code cell in the function register
    act_call_function = 0x03,   // call the function in the function register
    act_result_given = 0x07,    // as act_check_result
    act_check_result = 0x08,    // a call has ended; its value, if any, is in the result register
    act_value_ready = 0x09,     // the result register joins the statement as a value
    act_apply_pending = 0x0A,   // a function is pending: let it meet what waits
    act_next_token = 0x0B,
    act_run_line = 0x21, // the line driver runs the line recorded in the frame
    act_dotted_resume = 0x31,       // a reference such as a.b.c goes on behind the part that has its value now
    act_resume_operator = 0x33,     // the operator, or whoever else has the frame on top, goes on
    act_return_to_session = 0x34,   // the line has ended: the prompt comes, or the native code that called goes on
    act_run_prepared_line = 0x35,   // run the line in the code register
    act_start_frame_call = 0x37,    // exec_call_value, for native code
    act_apply_then_resume = 0x38,   // as act_apply_code_cell
    act_resume_value_walk = 0x39,   // a walk over nested values goes on: one of them had to be fetched
    act_display_result = 0x3A,      // show the value in the result register, and go on to the next line
    act_resume_left_value = 0x3E,   // exec_join_values goes on: one of the values had to be fetched
    act_resume_result_value = 0x3F, // the same
    act_top_level = 0x42,           // as act_return_to_session
    act_run_bytecode = 0x47,        // run the compiled function whose frame is on top
    act_resume_bytecode = 0x70,     // such a function goes on
    act_sysfn_load = 0xF2,          // ⎕LOAD
    act_clear_ws = 0xF3,            // ⎕CLEAR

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
