// APL functions that .NET calls: handlers of events, and texts in the place of a delegate that name a function.
#pragma once

#include "core/threads/sync.h"
#include "memory/regs.h"
#include "platform/clr/clr.h"
#include "session/commands/error_report.h"

#include <string>

namespace zalvor {

class net_message;

// An APL function as .NET knows it.
struct net_function {
    std::u16string written, name; // in full, if a path leads to its space
    word place = 0;               // else the number of that space
    bool takes_argument = true, gives_result = true;
    explicit operator bool() const { return !name.empty(); }
};

// What the text names where the running statement stands, which may be in a dotted reference. Empty: no function.
net_function net_function_named(const std::u16string& text);
net_function net_future_function(const std::u16string& text); // that may only come to be
net_function net_function_of_binding(held callback);          // see gui/properties/bindings.h
callback_request net_call_of(const net_function& function);   // its argument and result are the caller's matter

// Until the end of the scope calls from the interpreter's thread run no APL code: NONCE ERROR.
class net_without_callbacks {
  public:
    net_without_callbacks();
    ~net_without_callbacks();

  private:
    const bool before_;
};

// Why an APL function has failed. It is noted at once: others may fail before .NET has its answer.
class net_failure {
  public:
    void note();                          // the latest error
    void tell(net_message& answer) const; // what .NET's half makes an exception of, if there was one

  private:
    err_report report_;
    word exception_ = 0;
};

std::int32_t net_run_apl_callback(clr_callback what, std::int32_t job, clr_message* message) noexcept; // on any thread

} // namespace zalvor
