/*
 * Holds the memory of one native call and carries the call out, so that a failure inside it comes
 * back as an exception. The arguments must have their memory first. The guarded call then sets a
 * landing point for this thread, and whatever ends the native function early jumps there. Guards
 * nest: each call keeps the one outside it and puts it back at the end.
 */
#include "native/na_state.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "native/na_whole.h"

#include <cerrno>
#include <csetjmp>

namespace zalvor {

// No exception may pass through foreign frames, so they are left by a jump, and it is thrown again where that lands.
struct na_guard {
    sigjmp_buf landing;
    bool takes_faults;
    std::exception_ptr* error; // stays empty at a machine fault
};

namespace {

// This model reads the variable at a fixed offset from the thread pointer, with no call that might
// allocate, which matters after a machine fault.
[[gnu::tls_model("initial-exec")]] thread_local na_guard* innermost_guard = nullptr;

} // namespace

// Up to 32 bytes stay in the object itself, so an argument must not be moved afterwards: its
// address would still lead to the old place.
void na_argument::allocate(word bytes) {
    constexpr word beyond_any_machine = word(1) << 39;
    if (bytes > sizeof small_) {
        if (bytes < beyond_any_machine) block_.reset(std::calloc(bytes / sizeof(word) + 1, sizeof(word)));
        if (!block_) err_signal(err::limit, why::out_of_memory);
    }
    address = block_ ? block_.get() : small_;
    buffer = {static_cast<std::uint8_t*>(address), bytes};
}

na_call_state::na_call_state(std::shared_ptr<const na_binding> function) : binding(std::move(function)) {
    const std::size_t count = program().arguments.size();
    if (count > usual_arguments) {
        many_.resize(count);
        arguments = many_;
    } else {
        arguments = {reinterpret_cast<na_argument*>(room_), count};
        std::ranges::uninitialized_default_construct(arguments);
    }
}

na_call_state::~na_call_state() {
    const auto free_result = binding->library->free_result;
    for (std::size_t i = 0; free_result && i < arguments.size(); ++i) {
        const na_spec& spec = program().arguments[i];
        const na_bytes block = arguments[i].buffer;
        if (spec.is_whole_array() && spec.is_output() && !block.empty() && na_whole_is_foreign(block))
            free_result(na_whole_address(block));
    }
    if (many_.empty()) std::ranges::destroy(arguments);
}

// Needs a signature, so a program with a refusal must not get here. A jump out of the function
// leaves last_error as it was.
void na_call_state::na_invoke() {
    void* values[na_most_slots];
    for (std::size_t i = 0; i < arguments.size(); ++i)
        values[i] = na_is_address(program().arguments[i]) ? &arguments[i].address : arguments[i].address;
    errno = last_error;
    program().signature->na_callout(binding->address, values, result);
    last_error = errno;
}

void na_call_state::na_invoke_guarded() {
    const os_kept_rounding ours;
    const na_outside_guard outer;
    std::exception_ptr error;
    na_guard guard;
    guard.takes_faults = binding->faults_are_errors;
    guard.error = &error;
    innermost_guard = &guard;
    // The call is made from this frame, which must still exist when a jump lands here with a
    // nonzero value.
    if (sigsetjmp(guard.landing, false) == 0) return na_invoke();
    if (*guard.error) std::rethrow_exception(*guard.error);
    err_signal(err::external_exception);
}

bool na_is_guarded() { return innermost_guard; }

// The jump runs no destructors, so the exception is first moved out of the caller's variable,
// which would otherwise keep its reference for good.
void na_raise_in_native(std::exception_ptr& error) {
    *innermost_guard->error = std::exchange(error, nullptr);
    siglongjmp(innermost_guard->landing, 1);
}

void na_call_filter() {
    if (innermost_guard->takes_faults) na_end_faulty_call();
}

void na_end_faulty_call() { siglongjmp(innermost_guard->landing, 1); }

na_outside_guard::na_outside_guard() : guard_(std::exchange(innermost_guard, nullptr)) {}
na_outside_guard::~na_outside_guard() { innermost_guard = guard_; }

} // namespace zalvor
