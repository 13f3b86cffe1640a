// Native code calls APL and waits for the answer. The call runs in a loop of its own on the caller's machine stack:
// traps outside stay out of it, no thread changes meanwhile, and no exception leaves it.
//
// Where a transfer can be returned, make a detour instead (detour.h): that keeps threads running.
#pragma once

#include "core/exec.h"
#include "memory/values/acc.h"

#include <functional>
#include <string_view>

namespace zalvor {

// What the executor was doing, out of the way until the end of the scope: registers, shared accessors, modes, the
// current space, ⎕EN.
class exec_context {
  public:
    exec_context() { exec_save_context(); }
    ~exec_context() { exec_restore_context(); }
    exec_context(const exec_context&) = delete;

  private:
    void exec_save_context();
    void exec_restore_context();
    void lend_accessors(bool out);

    static constexpr unsigned shared_accessors = 4;
    static_acc accessors_[shared_accessors];
    temp_entry registers_[register_count];
    temp_entry names_, function_, pending_function_, error_value_, layout_, space_, previous_space_;
    executor_state state_;
    std::uint32_t error_number_;
    bool interrupts_armed_, lends_;
};

// Frames store these numbers.
enum class caller_kind : word { internal = 0, com_event = 19, gui_callback = 24, dotnet = 57, native_library = 65 };

// Each call takes machine stack, or a thread of the process, and so does the foreign code between them.
constexpr unsigned exec_deepest_call_in = 200;

struct reentry_frame : slots_frame { // entry::reentry for the interpreter's own calls, entry::call_in for others
    held label;                      // 5  what )SI shows
    caller_kind kind;                // 6
    static constexpr unsigned held_words = 1;
};
inline bool si_is_native_call_frame(const si_frame* frame) {
    return frame->frame_class() == frame_kind::other &&
           (frame->entry_type() == entry::call_in || frame->entry_type() == entry::reentry);
}

using failure_listener = std::function<void()>;

struct call_options {
    std::u16string_view label = {};
    caller_kind kind = caller_kind::internal;
    bool result_expected = true; // a function without a result is no error either way
    bool quiet = false;          // an error isn't shown
    bool interruptible = true;
    bool may_suspend = false; // a function that fails stays on the stack, and the caller waits for the user
    const failure_listener* failed = nullptr; // is told of an error while what has failed still stands on the stack
};

// All of these answer 0 or the number of the error that ended the call, which ⎕DMX describes. Slots may be registers;
// pointers may be null.
std::uint32_t exec_call_from_outside(const call_options& how, const slot* left, const slot* right, const slot& function,
                                     slot* result);
std::uint32_t exec_call_with_args(std::u16string_view label, const slot* left, const slot* right, const slot& function,
                                  slot* result);
std::uint32_t exec_execute_text(const slot& text, slot& result);
// The function is given as APL text, such as "≡". No interrupt breaks it off.
std::uint32_t exec_call_text_function(std::string_view function, call_options how, const slot* left, const slot* right,
                                      slot* result);
held exec_execute_c_string(std::string_view text); // one reference for the caller; empty after an error

// For the executor.
const call_options* exec_native_call();             // the innermost one; null in the outermost loop
action exec_leave_native_call(std::uint32_t error); // cuts the stack back to its frame

} // namespace zalvor
