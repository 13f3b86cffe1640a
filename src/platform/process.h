// The process and its surroundings: environment, folders, clocks, standard streams, signals, event log.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace zalvor {

std::optional<std::string> os_environment(const std::string& name);
std::string os_program_path();
std::string os_library_path();         // of the one that we are in; empty when it cannot be told
bool os_library_is_replaced();         // another version was put in its place while we run
std::string os_user_settings_folder(); // ends without a slash
int os_process_id();
int os_parent_process_id();
unsigned os_user_id();
std::string os_user_name(); // empty when it cannot be told
unsigned os_processors();
void os_allow_stack(std::uint64_t bytes); // lets the calling main thread use at least that much, where it may
std::uint64_t os_stack_room();            // bytes left to the calling thread
// hears_signals is for the interpreter's own thread alone: if another one took a Ctrl+C, the interpreter might read the
// line that is typed next before it hears of that.
bool os_start_thread(std::uint64_t stack_bytes, std::function<void()> run, bool hears_signals = false);
bool os_allows_threads(int more); // for libraries that break, or wait for ever, when the system refuses them one
void os_on_thread_end(void (*run)(void* value), void* value); // of the calling one, unless the process ends with it
bool os_random_bytes(void* to, std::size_t count);            // unpredictable ones; false when there are none
[[noreturn]] void os_end_process(int code);                   // at once, without any tidying
void os_keep_objects_at_exit(); // others may end the process while threads of ours still use what would be destroyed
[[noreturn]] void os_end_by_signal(int signal); // at once, as if nobody had caught the signal

// Evidence for the report of a broken process.
std::vector<const void*> os_back_trace();
std::string os_address_space(); // a line for each mapped range

// A stream that the host closed, or that is not to be used, becomes the null device: no file opened later takes its
// place.
bool os_stream_is_open(int stream);
void os_make_stream_null(int stream);

// 100 ns units: since 1970, since some start, used by this thread.
std::int64_t os_system_time();
std::int64_t os_steady_time();
std::int64_t os_thread_time();

struct local_time {
    int year, month, day, hour, minute, second, millisecond;
};
local_time os_local_time(std::int64_t system_time);
std::int64_t os_system_time(const local_time& t);
std::string os_time_text(std::int64_t system_time); // "Sat Dec 26 12:00:00 2026" and a line end

// Something that wakes a wait. Raising is allowed in signal handlers and from any thread, and is counted.
int os_event_make();
bool os_event_raise(int event);
void os_event_clear(int event);
int os_interrupt_event(); // ends reads of standard input and delays, besides other waits
// Position of the first descriptor that has something to read; -1 when the time is over. Negative: no limit.
int os_wait_readable(std::span<const int> descriptors, double seconds = -1);

// Handlers run as signal handlers: all but the last only set flags and raise events.
struct signal_handlers {
    void (*interrupt)(int signal);                  // Ctrl+C and Ctrl+\ on the terminal
    void (*terminate)(int signal);                  // the system or the terminal asks the process to end
    void (*fault)(int signal, const void* address); // the program is broken; runs on a stack of its own
};
void os_catch_signals(const signal_handlers& handlers);
void os_outlive_terminal(); // from now on its end is nothing to us
void os_alarm(unsigned seconds, void (*handler)());

enum class event_level { information, warning, error };
void os_log_event(const std::string& source, event_level level, const std::string& text);

} // namespace zalvor
