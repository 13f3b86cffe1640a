/*
 * Answers how much memory the process can have, as the smallest of what the machine and its
 * control groups allow, and manages reserved ranges. os_reserve takes addresses without access
 * rights, os_commit makes pieces usable, os_decommit empties them and os_release gives the range
 * back. Where the kernel names no available amount, os_obtainable_memory answers with
 * os_total_memory.
 */
#include "platform/memory.h"

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <optional>
#include <string>
#include <sys/mman.h>
#include <sys/sysinfo.h>
#include <unistd.h>

namespace zalvor {

namespace {

// A number in one of the system's own files: the first, or the one behind a word at the start of a line.
std::optional<std::uint64_t> number_in(const char* path, const std::string& word = "") {
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);)
        if (line.starts_with(word)) {
            char* end;
            const char* const digits = line.c_str() + word.size();
            const std::uint64_t number = std::strtoull(digits, &end, 10);
            // A line without digits behind the word is passed over. So a memory.max that holds
            // "max" gives no number, and that group sets no bound.
            if (end != digits) return number;
        }
    return {};
}

// The control group of a container may limit memory, by either of two interfaces.
constexpr struct {
    const char *limit, *used, *details;
} groups[] = {
    {"/sys/fs/cgroup/memory.max", "/sys/fs/cgroup/memory.current", "/sys/fs/cgroup/memory.stat"},
    {"/sys/fs/cgroup/memory/memory.limit_in_bytes", "/sys/fs/cgroup/memory/memory.usage_in_bytes",
     "/sys/fs/cgroup/memory/memory.stat"},
};

} // namespace

std::size_t os_page_size() {
    static const std::size_t size = sysconf(_SC_PAGESIZE);
    return size;
}

std::uint64_t os_total_memory() {
    struct sysinfo info;
    if (sysinfo(&info) != 0) return 0;
    std::uint64_t total = (std::uint64_t(info.totalram) + info.totalswap) * info.mem_unit;
    for (const auto& group : groups) total = std::min(total, number_in(group.limit).value_or(total));
    return total;
}

std::uint64_t os_obtainable_memory() {
    const auto available = number_in("/proc/meminfo", "MemAvailable:");
    if (!available) return os_total_memory(); // nobody can tell
    std::uint64_t free = (*available + number_in("/proc/meminfo", "SwapFree:").value_or(0)) * 1024;
    for (const auto& group : groups)
        if (const auto limit = number_in(group.limit)) {
            const std::uint64_t kept_files =
                number_in(group.details, "inactive_file ").value_or(0); // given up on demand
            const std::uint64_t used = number_in(group.used).value_or(0);
            // With a limit of 1000, 700 used and 200 of those in inactive files, 500 count as used
            // and 500 are free. The inner minimums keep the unsigned differences from wrapping
            // when a group is over its limit or the files disagree.
            free = std::min(free, *limit - std::min(*limit, used - std::min(used, kept_files)));
        }
    // What the process already holds is missing from the free amount, so it is added: the answer
    // is what it could have in all, not how much more. The kernel gives this in KiB, too.
    return free + number_in("/proc/self/status", "VmRSS:").value_or(0) * 1024;
}

std::uint8_t* os_reserve(std::size_t bytes, std::uint64_t preferred_address) {
    void* range = mmap(reinterpret_cast<void*>(preferred_address), bytes, PROT_NONE,
                       MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    return range == MAP_FAILED ? nullptr : static_cast<std::uint8_t*>(range);
}

bool os_commit(std::uint8_t* at, std::size_t bytes) {
    return bytes == 0 || mprotect(at, bytes, PROT_READ | PROT_WRITE) == 0;
}

void os_prefer_large_pages(std::uint8_t* range, std::size_t bytes) { madvise(range, bytes, MADV_HUGEPAGE); }

void os_decommit(std::uint8_t* at, std::size_t bytes) {
    if (bytes == 0) return;
    // The pages are dropped first, which returns their memory to the system. Taking the rights
    // away alone would leave them occupied.
    madvise(at, bytes, MADV_DONTNEED);
    mprotect(at, bytes, PROT_NONE);
}

bool os_move_pages(std::uint8_t* from, std::uint8_t* to, std::size_t bytes) {
    if (mremap(from, bytes, bytes, MREMAP_MAYMOVE | MREMAP_FIXED | MREMAP_DONTUNMAP, to) != MAP_FAILED) return true;
    // The target may have been unmapped before the move failed.
    mmap(to, bytes, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE | MAP_FIXED, -1, 0);
    os_prefer_large_pages(to, bytes);
    return false;
}

void os_release(std::uint8_t* range, std::size_t bytes) { munmap(range, bytes); }

} // namespace zalvor
