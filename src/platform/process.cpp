/*
 * Offers what the program needs of Linux beside memory: its paths and settings, threads, clocks,
 * events and signals. The clocks count in units of 100 nanoseconds. os_catch_signals keeps the
 * given handlers and the calling thread in globals, which the signal functions and
 * os_wake_from_system use later. Events are descriptors: os_event_raise makes a waiting
 * os_wait_readable return, and the event stays readable until os_event_clear.
 */
#include "platform/process.h"
#include "platform/sleeping.h"

#include "platform/files.h"
#include "platform/process_dump.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <dlfcn.h>
#include <execinfo.h>
#include <fcntl.h>
#include <fstream>
#include <future>
#include <iterator>
#include <langinfo.h>
#include <link.h>
#include <locale.h>
#include <memory>
#include <memory_resource>
#include <poll.h>
#include <pthread.h>
#include <pwd.h>
#include <sched.h>
#include <sstream>
#include <sys/auxv.h>
#include <sys/eventfd.h>
#include <sys/random.h>
#include <sys/resource.h>
#include <syslog.h>
#include <system_error>
#include <thread>
#include <unistd.h>

namespace zalvor {

namespace {

// Two seconds and 500 nanoseconds become 20,000,005; what is below 100 nanoseconds is cut off.
std::int64_t read_clock(clockid_t clock) {
    timespec t;
    clock_gettime(clock, &t);
    return t.tv_sec * 10'000'000 + t.tv_nsec / 100;
}

constexpr std::string_view mark_of_deleted = " (deleted)"; // the system puts it behind the path of such a file

signal_handlers handlers;
// Empty until os_catch_signals has run; before that there is no thread to wake.
std::optional<pthread_t> who_catches_signals;
void (*alarm_handler)();

void on_interrupt(int signal) {
    const int kept = errno;
    handlers.interrupt(signal);
    errno = kept;
}

void on_terminate(int signal) {
    const int kept = errno;
    handlers.terminate(signal);
    errno = kept;
}

bool is_ignored(int signal) { // because whoever started us did so
    struct sigaction action = {};
    sigaction(signal, nullptr, &action);
    return action.sa_handler == SIG_IGN;
}

void rt_signal_keep_ignored(int signal, void (*handler)(int)) {
    if (is_ignored(signal)) return; // as nohup wants it, or a shell's background job
    struct sigaction action = {};
    action.sa_handler = handler; // without SA_RESTART: a blocking read returns
    sigaction(signal, &action, nullptr);
}

} // namespace

std::optional<std::string> os_environment(const std::string& name) {
    // With A=B=C in the environment, a search for "A=B" could find "C". A name with an equals sign
    // therefore counts as not set.
    const char* value = name.find('=') == name.npos ? std::getenv(name.c_str()) : nullptr;
    if (!value) return {};
    return value;
}

std::string os_program_path() {
    char path[4096];
    const auto length = readlink("/proc/self/exe", path, sizeof path);
    if (length > 0) {
        const std::string_view started(path, std::size_t(length));
        // A file may really have a name that ends like the mark. It is cut off only when nothing
        // exists under the path as it stands.
        const bool is_replaced = started.ends_with(mark_of_deleted) && access(std::string(started).c_str(), F_OK) != 0;
        return std::string(started.substr(0, started.size() - (is_replaced ? mark_of_deleted.size() : 0)));
    }
    const auto started_as = reinterpret_cast<const char*>(getauxval(AT_EXECFN)); // there may be no /proc
    return started_as && realpath(started_as, path) ? path : std::string();
}

std::string os_library_path() {
    Dl_info here = {};
    link_map* library = nullptr;
    dladdr1(reinterpret_cast<const void*>(&os_library_path), &here, reinterpret_cast<void**>(&library),
            RTLD_DL_LINKMAP);
    // The loader gives the main program an empty name in its list, while a shared library has its
    // path there.
    if (library && !*library->l_name) return os_program_path(); // the interpreter is in the program itself
    return here.dli_fname ? here.dli_fname : "";
}

// Looks in the process's address space for the range that holds this very function, as its path
// belongs to the code that runs. That may differ from what the library's path leads to by now.
bool os_library_is_replaced() {
    const std::string here = os_library_path();
    const auto address = reinterpret_cast<std::uintptr_t>(&os_library_is_replaced);
    std::istringstream ranges(os_address_space());
    for (std::string range; std::getline(ranges, range);) { // first-end rights offset device number   path
        std::uintptr_t first = 0, end = 0;
        if (std::sscanf(range.c_str(), "%lx-%lx", &first, &end) != 2 || address < first || address >= end) continue;
        const std::string running = range.substr(std::min(range.find('/'), range.size()));
        const auto found = os_status(here), runs = os_status(running);
        // The running file was removed, or the two paths lead to different files. When either
        // status is missing, nothing is claimed.
        return running.ends_with(mark_of_deleted) || (found && runs && !found->same_file(*runs));
    }
    return false; // there is no /proc
}

std::string os_user_settings_folder() {
    // An empty variable counts like a missing one; otherwise the folder would begin at the root.
    if (const auto folder = os_environment("XDG_CONFIG_HOME"); folder && !folder->empty()) return *folder + "/zalvor";
    return os_environment("HOME").value_or("") + "/.config/zalvor";
}

int os_process_id() { return getpid(); }
int os_parent_process_id() { return getppid(); }
unsigned os_user_id() { return getuid(); }

std::string os_user_name() {
    const passwd* const entry = getpwuid(getuid());
    return entry ? entry->pw_name : std::string();
}

unsigned os_processors() {
    cpu_set_t set;
    // Counts the processors that this thread may run on, which can be fewer than the machine has.
    // If the system doesn't answer, 1 is a number that callers can still divide by.
    return sched_getaffinity(0, sizeof set, &set) == 0 ? std::max(1, CPU_COUNT(&set)) : 1;
}

bool os_random_bytes(void* to, std::size_t count) {
    for (auto* next = static_cast<char*>(to); count != 0;) {
        // One call may deliver fewer bytes than asked or be interrupted, so the loop goes on
        // behind what it has. After false, the front of the buffer may already be filled.
        const ssize_t got = getrandom(next, count, 0);
        if (got < 0 && errno != EINTR) return false;
        if (got > 0) next += got, count -= std::size_t(got);
    }
    return true;
}

void os_allow_stack(std::uint64_t bytes) {
    rlimit limit;
    // The limit is raised, never lowered, and not above the hard one: asked for 64 MiB with 8 in
    // force and a hard limit of 32, it becomes 32. An unlimited stack has the largest number and
    // is left alone.
    if (getrlimit(RLIMIT_STACK, &limit) != 0 || limit.rlim_cur >= bytes) return;
    limit.rlim_cur = std::min<rlim_t>(bytes, limit.rlim_max);
    setrlimit(RLIMIT_STACK, &limit);
}

std::uint64_t os_stack_room() {
    pthread_attr_t attributes;
    if (pthread_getattr_np(pthread_self(), &attributes) != 0) return 0;
    void* lowest;
    std::size_t bytes;
    pthread_attr_getstack(&attributes, &lowest, &bytes);
    pthread_attr_destroy(&attributes);
    // The stack grows downward, so what remains is the distance from this frame to the lowest
    // address. 0 also stands for bounds that can't be had.
    return static_cast<char*>(__builtin_frame_address(0)) - static_cast<char*>(lowest);
}

bool os_start_thread(std::uint64_t stack_bytes, std::function<void()> run, bool hears_signals) {
    // The function lives on the heap because the caller may be gone before the thread runs it.
    // `own` frees it if no thread starts; otherwise `held` does, in the thread.
    auto own = std::make_unique<std::function<void()>>(std::move(run));
    const auto call = [](void* function) -> void* {
        const std::unique_ptr<std::function<void()>> held(static_cast<std::function<void()>*>(function));
        (*held)();
        return nullptr;
    };
    pthread_attr_t attributes;
    pthread_attr_init(&attributes);
    pthread_attr_setdetachstate(&attributes, PTHREAD_CREATE_DETACHED);
    pthread_attr_setstacksize(&attributes, stack_bytes);
    sigset_t left_to_others, before;
    sigemptyset(&left_to_others);
    if (!hears_signals)
        for (const int signal : {SIGINT, SIGQUIT, SIGTERM, SIGHUP}) sigaddset(&left_to_others, signal);
    // A new thread inherits the signal mask, so the signals are blocked before it exists; blocking
    // them inside would leave a moment in which it could catch one. With hears_signals the set is
    // empty and nothing changes. The maker gets its own mask back in either case.
    pthread_sigmask(SIG_BLOCK, &left_to_others, &before); // it begins as its maker is
    pthread_t thread;
    const bool started = pthread_create(&thread, &attributes, call, own.get()) == 0;
    pthread_sigmask(SIG_SETMASK, &before, nullptr);
    // The thread may have ended and deleted the function already. Letting go of the pointer
    // doesn't touch what it points to.
    if (started) static_cast<void>(own.release()); // the thread's from now on
    pthread_attr_destroy(&attributes);
    return started;
}

// Each thread waits for the same future, so that they all exist at once. If they ended directly, a
// later one could take the place of an earlier one and the limit would go unnoticed.
bool os_allows_threads(int more) { // side by side, and then they end
    std::promise<void> all_are_there;
    const std::shared_future<void> end(all_are_there.get_future());
    std::vector<std::thread> started;
    try {
        while (int(started.size()) < more) started.emplace_back([end] { end.wait(); });
    } catch (const std::system_error&) { // that was one too many
    }
    // This must come before the joins, as no thread ends until it is set. It is also reached when
    // a thread couldn't be started.
    all_are_there.set_value();
    for (std::thread& each : started) each.join();
    return int(started.size()) == more;
}

void os_on_thread_end(void (*run)(void*), void* value) {
    struct ending {
        void (*run)(void*);
        void* value;
    };
    // One key serves the whole process, and each thread has its own value under it. The system
    // calls the key's function at a thread's end only for a value that isn't null; the address of
    // `own` never is, even when the given value is null.
    static const pthread_key_t key = [] {
        pthread_key_t made;
        pthread_key_create(&made,
                           [](void* last) { static_cast<ending*>(last)->run(static_cast<ending*>(last)->value); });
        return made;
    }();
    static thread_local ending own; // it goes after the keys have been told
    // One entry per thread: a second call in the same thread replaces the first.
    own = {run, value};
    pthread_setspecific(key, &own);
}

void os_end_process(int code) { _exit(code); }

void os_keep_objects_at_exit() {
    // Functions for the exit run in reverse order of their registration. This one ends the
    // process, so those registered before it, destructors of static objects among them, don't run
    // any more. _exit doesn't write out buffers, hence the fflush.
    on_exit(
        [](int code, void*) {
            std::fflush(stdout);
            _exit(code);
        },
        nullptr);
}

void os_end_by_signal(int signal) {
    // With our own handler still in place, raise would run that instead of ending the process. The
    // default action lets the parent see which signal it was; where raise returns, SIGTERM gives
    // the code 128 + 15 = 143.
    std::signal(signal, SIG_DFL);
    std::raise(signal);
    constexpr int shells_code = 128;
    _exit(shells_code + signal); // the first process of a container outlives it
}

std::vector<const void*> os_back_trace() {
    void* callers[64];
    const int count = backtrace(callers, std::size(callers));
    return std::vector<const void*>(callers, callers + count);
}

std::string os_address_space() {
    std::ifstream file("/proc/self/maps");
    return {std::istreambuf_iterator<char>(file), {}};
}

bool os_stream_is_open(int stream) { return fcntl(stream, F_GETFD) >= 0; }

void os_make_stream_null(int stream) {
    const int null_device = open("/dev/null", O_RDWR);
    // When the stream was closed, open may give its very number to the null device. Then all is
    // done, and the close below would undo it.
    if (null_device < 0 || null_device == stream) return;
    dup2(null_device, stream);
    close(null_device);
}

std::int64_t os_system_time() { return read_clock(CLOCK_REALTIME); }
std::int64_t os_steady_time() { return read_clock(CLOCK_MONOTONIC); }
std::int64_t os_thread_time() { return read_clock(CLOCK_THREAD_CPUTIME_ID); }

// The user may have chosen another time zone, and the C library looks for it only when it is told to.
static void look_for_time_zone() {
    constexpr std::int64_t second = 10'000'000; // more often would take too long
    static std::atomic<std::int64_t> next_look = 0;
    const std::int64_t now = os_steady_time();
    if (now < next_look) return;
    next_look = now + second;
    tzset();
}

std::string os_time_text(std::int64_t system_time) {
    look_for_time_zone();
    // The text ends with a line break, as ctime_r makes it, so the substitute for a failure is a
    // line break, too.
    const std::time_t seconds = system_time / 10'000'000;
    char text[32];
    return ctime_r(&seconds, text) ? text : "\n";
}

local_time os_local_time(std::int64_t system_time) {
    look_for_time_zone();
    constexpr std::int64_t ticks = 10'000'000;
    // The rest must not be negative, also before 1970. For -1 it is 9,999,999, which gives second
    // -1 and millisecond 999; plain division would round toward zero, to second 0.
    const std::int64_t rest = (system_time % ticks + ticks) % ticks;
    const std::time_t seconds = (system_time - rest) / ticks;
    std::tm t = {};
    localtime_r(&seconds, &t);
    return {t.tm_year + 1900, t.tm_mon + 1, t.tm_mday, t.tm_hour, t.tm_min, t.tm_sec, int(rest / 10'000)};
}

std::int64_t os_system_time(const local_time& t) {
    std::tm parts = {};
    parts.tm_year = t.year - 1900;
    parts.tm_mon = t.month - 1;
    parts.tm_mday = t.day;
    parts.tm_hour = t.hour;
    parts.tm_min = t.minute;
    parts.tm_sec = t.second;
    // Lets mktime find out whether summer time holds at that moment. mktime also carries over what
    // is out of range: January 32 becomes February 1.
    parts.tm_isdst = -1;
    return std::int64_t(mktime(&parts)) * 10'000'000 + t.millisecond * 10'000;
}

// The descriptor holds a counter: several raises add up and one read takes them all. As it doesn't
// block, clearing an event that nobody raised returns at once.
int os_event_make() { return eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK); }

bool os_event_raise(int event) {
    const std::uint64_t one = 1;
    return write(event, &one, sizeof one) == sizeof one;
}

void os_event_clear(int event) {
    std::uint64_t count;
    while (read(event, &count, sizeof count) < 0 && errno == EINTR) {
    }
}

int os_interrupt_event() {
    static const int event = os_event_make();
    return event;
}

// Threads that only watch something wait here, also while there is no memory: a few descriptors take none.
int os_wait_readable(std::span<const int> descriptors, double seconds) {
    // An entry takes 8 bytes, so 32 descriptors fit in here. With more, the reserve below goes to
    // the heap.
    std::array<std::byte, 256> room;
    std::pmr::monotonic_buffer_resource own(room.data(), room.size());
    std::pmr::vector<pollfd> entries(&own);
    entries.reserve(descriptors.size());
    for (const int descriptor : descriptors) entries.push_back({descriptor, POLLIN, 0});
    // The cap keeps the product at 10 to the 18th, within 64 bits. Negative seconds mean no limit,
    // and then `end` isn't used.
    const std::int64_t end = os_steady_time() + static_cast<std::int64_t>(std::min(seconds, 1e11) * 1e7);
    // `end` is already fixed, so time spent in here counts as waiting. A mere look, with 0
    // seconds, goes past it.
    if (os_sleep_first && seconds != 0) os_sleep_first(descriptors, seconds);
    for (;;) {
        timespec left = {}, *limit = nullptr;
        if (seconds >= 0) {
            // What is left is worked out anew in each round, or every signal would prolong the
            // wait. 15,000,000 units become 1 second and 500,000,000 nanoseconds.
            const std::int64_t units = std::max<std::int64_t>(0, end - os_steady_time());
            left = {units / 10'000'000, units % 10'000'000 * 100};
            limit = &left;
        }
        const int ready = ppoll(entries.data(), entries.size(), limit, nullptr);
        if (ready == 0) return -1;
        if (ready < 0 && errno != EINTR) return -1; // a signal's handler raises an event: look again
        // The first ready descriptor in the caller's order wins. Any event counts, so one that was
        // hung up or has an error is answered like a readable one.
        if (ready > 0)
            for (std::size_t i = 0; i < entries.size(); ++i)
                if (entries[i].revents != 0) return static_cast<int>(i);
    }
}

void os_wake_from_system() {
    // The handler for SIGURG does nothing, but its arrival makes a blocking call in that thread
    // return with EINTR.
    if (who_catches_signals) pthread_kill(*who_catches_signals, SIGURG);
}

void os_catch_signals(const signal_handlers& given) {
    // Both globals are set before the first handler is installed, as a signal may come right after
    // that.
    handlers = given;
    who_catches_signals = pthread_self();
    rt_signal_keep_ignored(SIGURG, [](int) {}); // it only wakes, also in calls of .NET
    rt_signal_keep_ignored(SIGINT, on_interrupt);
    rt_signal_keep_ignored(SIGQUIT, on_interrupt);
    rt_signal_keep_ignored(SIGTERM, on_terminate);
    rt_signal_keep_ignored(SIGHUP, on_terminate);
    if (is_ignored(SIGCHLD)) std::signal(SIGCHLD, SIG_DFL); // or nobody could learn how a child has ended
    std::signal(SIGPIPE, SIG_IGN);                          // a closed pipe is a write that fails
    std::signal(SIGXFSZ, SIG_IGN);                          // and so is a file that may grow no further

#ifndef __SANITIZE_ADDRESS__       // the sanitizer reports faults better than we could
    static char stack[256 * 1024]; // a fault may mean that the usual one is full
    const stack_t alternate = {stack, 0, sizeof stack};
    // An alternate stack belongs to the thread that sets it, here the caller; other threads run
    // the handler on their usual stack.
    sigaltstack(&alternate, nullptr);
    struct sigaction action = {};
    action.sa_sigaction = [](int signal, siginfo_t* info, void* context) {
        os_note_fault_context(context);
        handlers.fault(signal, info->si_addr);
    };
    // SA_NODEFER leaves the signal unblocked while its handler runs. A second fault in there then
    // reaches the handler again; with the signal blocked, the system would end the process at
    // once.
    action.sa_flags = SA_SIGINFO | SA_ONSTACK | SA_NODEFER;
    // os_catch_lost_pages keeps the SIGBUS action that it finds and falls back on it. It has to be
    // called after this, which would otherwise replace it.
    for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT}) sigaction(signal, &action, nullptr);
#endif
}

void os_outlive_terminal() {
    // A started program inherits an ignored signal as ignored, while a caught one goes back to its
    // default. So an empty handler protects only this process.
    std::signal(SIGHUP, [](int) {}); // what we start doesn't ignore it
}

void os_alarm(unsigned seconds, void (*handler)()) {
    // Set before the alarm is started, as the signal's function reads it. There is one alarm per
    // process: a new call replaces the handler and the time of the last, and 0 seconds cancels it.
    alarm_handler = handler;
    std::signal(SIGALRM, [](int) { alarm_handler(); });
    alarm(seconds);
}

void os_log_event(const std::string& source, event_level level, const std::string& text) {
    constexpr int priority[] = {LOG_INFO, LOG_WARNING, LOG_ERR};
    // The log keeps the pointer to the name, not a copy, so `source` has to live until closelog.
    openlog(source.c_str(), LOG_PID, LOG_USER);
    // The text goes in as an argument, so that percent signs in it aren't taken for a format. The
    // level is an index into `priority` and must stay in the same order.
    syslog(priority[static_cast<int>(level)], "%s", text.c_str());
    closelog();
}

} // namespace zalvor
