// APL functions that native code calls. It gets the address of one of a few fixed thunks, which finds the function in
// the innermost native call. At any other time, and on any other thread, a thunk does nothing and answers 0.
#pragma once

#include "memory/values/heldlist.h"
#include "native/na_decl.h"
#include "platform/programs/foreign.h"

#include <cstdarg>

namespace zalvor {

class na_callbacks { // of one call
  public:
    na_callbacks();
    ~na_callbacks();
    na_callbacks(const na_callbacks&) = delete;

    foreign_function na_bind_callback(const na_spec& spec, held argument);

    // Errors end in the callback, and the native function goes on. An interrupt also ends all later callbacks of the
    // call, and is raised here, afterwards.
    void raise_interrupt() const;

    std::int64_t run(unsigned position, void* first, std::va_list others) noexcept;

  private:
    std::int64_t na_callback_entry(const slot& function, std::span<void* const> numbers);
    void na_array_callback_entry(const slot& function, const slot* argument, slot* result);
    bool run_apl_from_native(const slot& function, const slot* argument, slot& result);

    held_list functions_;
    std::vector<const na_spec*> forms_;
    bool interrupted_ = false;
    na_callbacks* const outer_;
};

} // namespace zalvor
