// APL errors. err_signal throws; the executor's loop catches and runs err_handle_signal on an unwound machine stack.
// Code that only tidies up says: catch (...) { ...; throw; }
#pragma once

#include "codes/action.h"

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>

namespace zalvor {

namespace err {
enum number : std::uint32_t {
    ws_full = 1,
    syntax = 2,
    index = 3,
    rank = 4,
    length = 5,
    value = 6,
    format = 7,
    limit = 10,
    domain = 11,
    hold = 12,
    option = 13,
    lst_full = 15,
    nonce = 16,
    access = 17,
    file_tie = 18,
    file_access = 19,
    file_index = 20,
    file_full = 21,
    file_name = 22,
    file_damaged = 23,
    file_tied = 24,
    file_tied_remotely = 25,
    file_system = 26,
    file_system_not_available = 28,
    file_system_ties_used_up = 30,
    file_tie_quota_used_up = 31,
    file_name_quota_used_up = 32,
    file_system_no_space = 34,
    file_access_converting = 35,
    file_component_damaged = 38,
    trap = 84,
    no_result = 85,
    future = 86,
    exception = 90,
    external_exception = 91,
    translation = 92,
    unacceptable_character = 93,
    affirm = 98,
    internal = 99,
    stop_at_line = 1001,
    interrupt_at_line = 1002,
    interrupt = 1003,
    input_interrupt = 1004,
    eof_interrupt = 1005,
    timeout = 1006,
    resize = 1007,
    deadlock = 1008,
    // Requests that travel as errors, never seen by APL code.
    first_request = 0x8000,
    quit = 0x8001,         // the session ends, as by )OFF
    quit_request = 0x8002, // it has to end: asked from outside, a script has failed, or its input or output has gone
    silent_reset = 0x8003, // back to the prompt, without a message
    step_stop = 0x8004,    // the tracer stops before the next statement
    abandon = 0x8005,      // the stack has been cut back to where native code called APL: that goes on
    thread_cut = 0x8006,
    thread_reset = 0x8007,
    quiet = 0x8009,
};

// An error of the operating system, by its own number.
constexpr std::uint32_t of_system(int code) { return 100 + std::uint32_t(code); }
} // namespace err

// What an error says beside its name: codes/messages/ has the numbers, core/errors/message_texts.inc the texts.
namespace why {
using number = std::uint32_t;
constexpr number none = 0;
} // namespace why

struct apl_error {
    std::uint32_t number;
    why::number message; // its text is formatted with `text` and `extra`
    std::uint64_t extra;
    const char* file; // module and line that raised it
    std::uint32_t line;
    std::u16string text; // arguments of the message's conversions

    bool is_request() const { return number >= err::first_request; }
};

// Several arguments for one message, numbers as their digits.
inline std::u16string err_arguments(std::initializer_list<std::u16string_view> arguments) {
    std::u16string all;
    for (const std::u16string_view& a : arguments) all.append(&a == arguments.begin() ? 0 : 1, u'\0').append(a);
    return all;
}

// Where in the interpreter an error was raised.
struct source_place {
    const char* file;
    std::uint32_t line;
    static constexpr source_place here(const char* f = __builtin_FILE(), std::uint32_t l = __builtin_LINE()) {
        return {f, l};
    }
};

// Cold, so that calls of these lie out of the way of the usual code. Most errors have no text: the first form spares
// their callers the code that would destroy one.
[[noreturn, gnu::cold]] void err_signal(std::uint32_t number, std::uint32_t message = 0,
                                        source_place where = source_place::here());
[[noreturn, gnu::cold]] void err_signal(std::uint32_t number, std::uint32_t message, std::u16string text,
                                        std::uint64_t extra = 0, source_place where = source_place::here());

// In a catch (...): the APL error that stands for whatever was thrown.
apl_error err_from_exception();

constexpr bool err_is_interrupt(std::uint32_t number) {
    return number == err::interrupt || number == err::interrupt_at_line;
}

// For whoever catches an error and goes on. Requests are thrown on, and an interrupt is met again by what comes next.
void err_is_caught(const apl_error& error);

// Runs the body; 0, or the number of the APL error that ended it.
template <class Body> std::uint32_t err_guard(Body&& body) {
    try {
        body();
        return 0;
    } catch (const apl_error& error) {
        err_is_caught(error);
        return error.number;
    }
}

std::uint32_t err_number(); // ⎕EN
void err_set_number(std::uint32_t number);

} // namespace zalvor
