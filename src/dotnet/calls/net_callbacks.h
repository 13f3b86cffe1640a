// APL functions that .NET calls: handlers of events, and texts in the place of a delegate that name a function.
#pragma once

#include "memory/regs.h"
#include "platform/clr/clr.h"

#include <string>
#include <string_view>

namespace zalvor {

// The full name of the function that the text names where the running statement stands, which may be in a dotted
// reference. Empty: there is none.
std::u16string net_function_named(std::u16string_view text);
std::u16string net_future_function(std::u16string_view text); // that may only come to be

// Until the end of the scope calls from the interpreter's thread run no APL code: NONCE ERROR.
class net_without_callbacks {
  public:
    net_without_callbacks();
    ~net_without_callbacks();

  private:
    const bool before_;
};

std::int32_t net_run_apl_callback(clr_callback what, clr_message* message) noexcept; // on any thread

} // namespace zalvor
