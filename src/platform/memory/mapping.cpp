/*
 * Lays views of files over reserved addresses and handles what happens to those files meanwhile. A
 * lost page raises SIGBUS, and on_bus_error asks replaced_from how much to replace by zeros; a
 * change to a watched file raises SIGIO through one inotify descriptor, and on_change passes it
 * on. Both handlers find their callbacks in globals, which are therefore set before the handlers
 * are installed.
 */
#include "platform/memory/mapping.h"

#include "platform/files.h"
#include "platform/memory/memory.h"

#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <sys/inotify.h>
#include <sys/mman.h>
#include <unistd.h>
#include <utility>

namespace zalvor {

namespace {

std::size_t (*replaced_from)(const void*) = nullptr;
struct sigaction earlier_action;

void on_bus_error(int, siginfo_t* info, void*) {
    // MAP_FIXED needs the start of a page: with pages of 4096 bytes, 0x12345 becomes 0x12000.
    const auto page = reinterpret_cast<void*>(reinterpret_cast<std::uintptr_t>(info->si_addr) & ~(os_page_size() - 1));
    constexpr int zeros = MAP_PRIVATE | MAP_ANONYMOUS | MAP_FIXED | MAP_NORESERVE;
    const std::size_t bytes = replaced_from(page);
    if (bytes == 0 || mmap(page, bytes, PROT_READ | PROT_WRITE, zeros, -1, 0) == MAP_FAILED)
        sigaction(SIGBUS, &earlier_action, nullptr); // the access is tried again, and meets that
}

int watch = -1;
void (*told_of_change)() = nullptr;

void on_change(int) {
    // The interrupted code may be about to look at errno after a call of its own, so the handler
    // puts it back.
    const int error = errno;
    char events[4096];
    while (read(watch, events, sizeof events) > 0) { // or the next one of the same kind would be no news
    }
    told_of_change();
    errno = error;
}

bool begin_watching(void (*changed)()) {
    told_of_change = changed;
    struct sigaction action = {};
    action.sa_handler = on_change;
    action.sa_flags = SA_RESTART | SA_ONSTACK;
    // The signal is bound to this one thread. With the process as owner, any thread that doesn't
    // block SIGIO could get it.
    const f_owner_ex here{F_OWNER_TID, gettid()};
    watch = inotify_init1(IN_CLOEXEC | IN_NONBLOCK);
    // The handler has to be there before O_ASYNC is set, as an uncaught SIGIO ends the process.
    return watch >= 0 && sigaction(SIGIO, &action, nullptr) == 0 && fcntl(watch, F_SETOWN_EX, &here) == 0 &&
           fcntl(watch, F_SETFL, O_NONBLOCK | O_ASYNC) == 0;
}

} // namespace

bool os_watch_file(int file, void (*changed)()) {
    // While a watch is open, its descriptor takes further files and the `changed` of a later call
    // isn't looked at.
    return (watch >= 0 || begin_watching(changed)) &&
           inotify_add_watch(watch, os_path_of_open(file).c_str(), IN_MODIFY) >= 0;
}

void os_stop_watching() {
    if (const int ended = std::exchange(watch, -1); ended >= 0) close(ended);
}

void os_catch_lost_pages(std::size_t (*replaces)(const void*)) {
    // A later call only exchanges the callback. Installing again would save on_bus_error as its
    // own earlier_action, and an unknown page would then fault without end.
    if (std::exchange(replaced_from, replaces)) return;
    struct sigaction action = {};
    action.sa_sigaction = on_bus_error;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    sigaction(SIGBUS, &action, &earlier_action);
}

bool os_map_file(std::uint8_t* at, std::size_t bytes, int file, std::uint64_t offset, view_changes changes) {
    const int sharing = changes == view_changes::reach_the_file ? MAP_SHARED : MAP_PRIVATE | MAP_NORESERVE;
    return mmap(at, bytes, PROT_READ | PROT_WRITE, sharing | MAP_FIXED, file, off_t(offset)) != MAP_FAILED;
}

bool os_map_lost_pages(std::uint8_t* at, std::size_t bytes) {
    // This file has no bytes, so every page of the view lies behind its end and raises SIGBUS when
    // used. The view itself keeps the file alive.
    const open_file empty(memfd_create("lost", MFD_CLOEXEC));
    return empty && os_map_file(at, bytes, empty, 0, view_changes::reach_the_file);
}

bool os_flush_view(std::uint8_t* at, std::size_t bytes) { return msync(at, bytes, MS_SYNC) == 0; }

std::optional<std::vector<bool>> os_copied_pages(const std::uint8_t* at, std::size_t pages) {
    using entry = std::uint64_t;
    constexpr entry present = 1ull << 63, swapped = 1ull << 62, of_a_file = 1ull << 61;
    const open_file table(os_open("/proc/self/pagemap", open_for::reading));
    std::vector<entry> entries(pages);
    const std::size_t first = reinterpret_cast<std::uintptr_t>(at) / os_page_size(), bytes = pages * sizeof(entry);
    if (!table || os_read_at(table, entries.data(), bytes, first * sizeof(entry)) != std::int64_t(bytes)) return {};
    std::vector<bool> copied;
    for (const entry page : entries) copied.push_back(page & (present | swapped) && !(page & of_a_file));
    return copied;
}

} // namespace zalvor
