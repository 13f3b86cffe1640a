// One call of a native function: the memory of its arguments, and the moment of the call. None of it lies in the
// workspace, so a worker thread can make the call, and own all this until the function returns.
#pragma once

#include "native/na_binding.h"
#include "native/na_convert.h"

namespace zalvor {

struct na_argument {
    word count = 0;  // of its items
    na_bytes buffer; // what its address leads to; of one that is passed by value: the value
    void* address = nullptr;

    void allocate(word bytes); // zeros; LIMIT ERROR when there are not so many

  private:
    struct free_memory {
        void operator()(void* block) const { std::free(block); }
    };
    alignas(16) std::uint8_t small_[32] = {};
    std::unique_ptr<void, free_memory> block_;
};

class na_call_state {
  public:
    explicit na_call_state(std::shared_ptr<const na_binding> function);
    ~na_call_state(); // gives the library its own blocks back
    na_call_state(const na_call_state&) = delete;

    const std::shared_ptr<const na_binding> binding;
    std::span<na_argument> arguments;
    int last_error = 0; // errno, before and after
    std::uint8_t result[8] = {};

    const na_program& program() const { return binding->program; }

    // On any thread. What ended the call early, an error of the interpreter's own functions or a machine fault, is
    // thrown.
    void na_invoke_guarded();

  private:
    static constexpr std::size_t usual_arguments = 6;
    alignas(na_argument) std::byte room_[usual_arguments * sizeof(na_argument)];
    std::vector<na_argument> many_;

    void na_invoke();
};

bool na_is_guarded(); // a native function is running on this thread

// These may only be called while a native function is running. They jump out of it, and its call ends with an error.
[[noreturn]] void na_raise_in_native(std::exception_ptr& error); // with this one: a function of ours has failed
void na_call_filter();                  // after a machine fault. Returns if the settings don't allow to go on after one
[[noreturn]] void na_end_faulty_call(); // the same, whatever the settings say

// APL code that a native function calls back runs outside that function's guard.
class na_outside_guard {
  public:
    na_outside_guard();
    ~na_outside_guard();

  private:
    struct na_guard* const guard_;
};

} // namespace zalvor
