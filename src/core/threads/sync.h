// Only the interpreter's own thread of the process touches the workspace. Others post a request and sleep until it has
// been served, at a safe point or in the one wait. Each has an APL thread for its calls, so the rest goes on running.
#pragma once

#include "core/doors/callin.h"

#include <functional>

namespace zalvor {

struct apl_thread;

struct callback_request {
    std::u16string name;                  // of the function, from the root space or dotted
    std::function<held()> find = nullptr; // or this gives it, one reference, and makes its space current
    caller_kind kind = caller_kind::native_library;
    // These run on the interpreter's thread, and may signal errors.
    std::function<held()> argument;    // one reference for the callee; none is needed for a niladic function
    std::function<void(slot&)> result; // not called when there is none
    failure_listener failed = nullptr;
    bool quiet = false;                          // an error isn't shown
    std::function<bool()> is_unwanted = nullptr; // nobody waits for it any more
};
constexpr std::int32_t sync_no_function = -1, sync_abandoned = -6; // its thread was killed, or the workspace went

// exec_call_from_outside for whoever may call while the current thread waits: the function may wait as well.
std::uint32_t sync_call_while_waiting(const call_options& how, const slot* left, const slot* right,
                                      const slot& function, slot* result);

// From any thread of the process: 0, one of the two codes above, or the number of the error that ended the call.
std::int32_t sync_native_callback(const callback_request& request);

// From any thread: runs the work on the interpreter's, between two lines. It may read and set names, or call in.
std::int32_t sync_post_request(const std::function<void()>& work);

bool sync_has_callers();                        // there are APL threads that serve other threads of the process
bool sync_has_caller(const apl_thread& thread); // it is one of these
bool sync_is_own_thread();                      // the calling one is the interpreter's
void sync_register_own_thread();                // the calling one is the interpreter's
void sync_forget_own_thread();                  // it ends without a session: all requests are abandoned
void sync_serve_requests();
void sync_end_unwanted_calls(); // interrupts those under way whose is_unwanted says so; others won't begin
// From any thread: all requests that still wait end with an interrupt. For when the interpreter can't serve them, since
// it is in foreign code that may itself wait for them.
void sync_refuse_requests();
void sync_dismiss_idle_servers(); // their clients get others at the next call
// APL may call foreign code on a worker, which calls APL, and so on. These count such calls inside each other, so that
// an endless recursion ends in LIMIT ERROR.
unsigned sync_own_depth();               // of the call that the running APL thread serves; 0: it serves none
void sync_work_at_depth(unsigned depth); // on a worker's thread: the requests that it makes from now on are one deeper

// An error has ended what the running APL thread does. If that was a request, its sender hears of it. True: the session
// need not show the error.
bool sync_request_failed();
apl_thread* sync_thread_behind_request(); // the one whose call has led to that request; null: there is none

// True when calls from outside are under way, so that the command can't be done; if asked, the session says why.
bool sync_cant_messages(std::string_view verb, bool print = true);

} // namespace zalvor
