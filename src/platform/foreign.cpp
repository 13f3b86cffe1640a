/*
 * Calls functions through libffi, and also keeps rounding modes and sets up background threads. A
 * foreign_signature turns its types into libffi descriptions once, and na_callout then uses them
 * for any number of calls. libffi holds pointers to these descriptions, so they live in prepared
 * as long as the signature does.
 */
#include "platform/foreign.h"

#include <csignal>
#include <deque>
#include <ffi.h>
#include <pthread.h>

namespace zalvor {

namespace {

ffi_type* described(foreign_type type) {
    static ffi_type* const types[] = {&ffi_type_sint8,  &ffi_type_uint8,  &ffi_type_sint16, &ffi_type_uint16,
                                      &ffi_type_sint32, &ffi_type_uint32, &ffi_type_sint64, &ffi_type_uint64,
                                      &ffi_type_float,  &ffi_type_double, &ffi_type_pointer};
    return types[unsigned(type)];
}

struct structure {
    std::vector<ffi_type*> members;
    ffi_type type{};

    explicit structure(const foreign_argument& of) {
        for (const foreign_type member : of) members.push_back(described(member));
        // libffi finds the end of the members by this null. Size and alignment, still 0, are
        // filled in by ffi_prep_cif.
        members.push_back(nullptr);
        type.type = FFI_TYPE_STRUCT;
        type.elements = members.data();
    }
};

} // namespace

struct foreign_signature::prepared {
    // A deque, because its elements stay in place when it grows: arguments points at their type,
    // and type at their members.
    std::deque<structure> structures;
    std::vector<ffi_type*> arguments;
    ffi_cif call;
};

foreign_signature::foreign_signature(foreign_type result, std::span<const foreign_argument> arguments)
    : prepared_(std::make_unique<prepared>()) {
    auto& [structures, types, call] = *prepared_;
    for (const foreign_argument& argument : arguments)
        types.push_back(argument.size() == 1 ? described(argument[0]) : &structures.emplace_back(argument).type);
    ffi_prep_cif(&call, FFI_DEFAULT_ABI, unsigned(types.size()), described(result), types.data());
}

foreign_signature::~foreign_signature() = default;

void foreign_signature::na_callout(foreign_function function, void** arguments, void* result) const {
    ffi_call(&prepared_->call, function, result, arguments);
}

// MXCSR and the x87 control word hold the rounding modes of the two units; the destructor puts
// both back.
os_kept_rounding::os_kept_rounding() { asm volatile("stmxcsr %0; fnstcw %1" : "=m"(vector_modes_), "=m"(x87_modes_)); }

os_kept_rounding::~os_kept_rounding() {
    asm volatile("ldmxcsr %0; fldcw %1" : : "m"(vector_modes_), "m"(x87_modes_));
}

void os_become_background_thread(const char* name) {
    pthread_setname_np(pthread_self(), name);
    sigset_t of_the_user;
    sigemptyset(&of_the_user);
    // Blocked here, these signals go to a thread that still takes them.
    for (const int signal : {SIGINT, SIGQUIT, SIGTERM, SIGHUP}) sigaddset(&of_the_user, signal);
    pthread_sigmask(SIG_BLOCK, &of_the_user, nullptr);
}

} // namespace zalvor
