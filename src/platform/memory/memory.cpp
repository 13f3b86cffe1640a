#include "platform/memory/memory.h"

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <fstream>
#include <malloc.h>
#include <optional>
#include <string>
#include <sys/mman.h>
#include <sys/sysinfo.h>
#include <unistd.h>
#include <vector>

namespace zalvor {

namespace {

constexpr std::size_t worth_large_pages = 4 << 20;

// A number in one of the system's own files: the first, or the one behind a word at the start of a line.
std::optional<std::uint64_t> number_in(const std::string& path, const std::string& word = "") {
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);)
        if (line.starts_with(word)) {
            char* end;
            const char* const digits = line.c_str() + word.size();
            const std::uint64_t number = std::strtoull(digits, &end, 10);
            if (end != digits) return number;
        }
    return {};
}

constexpr unsigned share_of_others = 8; // one such part of the memory stays free

// Control groups may limit the memory of their processes, by either of two interfaces.
struct group_interface {
    std::string controller, folder; // its name in the list of the process's groups
    const char *limit, *soft_limit;
    const char *own, *shared, *mapped_files; // lines of its memory.stat
};
const group_interface interfaces[] = {
    {"", "/sys/fs/cgroup", "/memory.max", "/memory.high", "anon ", "shmem ", "file_mapped "},
    {"memory", "/sys/fs/cgroup/memory", "/memory.limit_in_bytes", "/memory.limit_in_bytes", "total_rss ",
     "total_shmem ", "total_mapped_file "},
};

struct group_memory {
    std::uint64_t limit, held;
};

// What its programs hold; all else that the system keeps for them, it gives up on demand. So it does with mapped files,
// save for the code that runs.
group_memory memory_of(const group_interface& through, const std::string& folder) {
    constexpr std::uint64_t none = std::uint64_t(1) << 60; // the older interface names some such number itself
    const auto limit = std::min(number_in(folder + through.limit).value_or(none),
                                number_in(folder + through.soft_limit).value_or(none));
    if (limit >= none) return {none, 0};
    const auto held = [&](const char* what) { return number_in(folder + "/memory.stat", what).value_or(0); };
    const auto code = std::min(held(through.mapped_files), os_small_memory);
    return {limit, held(through.own) + std::max(held(through.shared), code)}; // some are both
}

// Groups lie in each other, and the limit of every one on the way to the root counts. In a container the folders of the
// inner groups may be missing: those have no limit then.
std::vector<group_memory> groups_around_process() {
    std::vector<group_memory> found;
    std::ifstream list("/proc/self/cgroup"); // NUMBER:CONTROLLERS:PATH
    for (std::string line; std::getline(list, line);) {
        const std::size_t controllers = line.find(':') + 1, path = line.find(':', controllers) + 1;
        if (controllers == 0 || path == 0) continue;
        for (const group_interface& through : interfaces) {
            if (line.substr(controllers, path - 1 - controllers) != through.controller) continue;
            for (std::string group = line.substr(path);; group.erase(group.rfind('/'))) {
                found.push_back(memory_of(through, through.folder + group));
                if (group.find('/') == group.npos) break;
            }
        }
    }
    return found;
}

std::uint64_t total_memory() {
    struct sysinfo info;
    if (sysinfo(&info) != 0) return 0;
    std::uint64_t total = (std::uint64_t(info.totalram) + info.totalswap) * info.mem_unit;
    for (const group_memory& group : groups_around_process()) total = std::min(total, group.limit);
    return total;
}

std::uint64_t free_memory() {
    const auto available = number_in("/proc/meminfo", "MemAvailable:");
    if (!available) return total_memory(); // nobody can tell
    std::uint64_t free = (*available + number_in("/proc/meminfo", "SwapFree:").value_or(0)) * 1024;
    for (const group_memory& group : groups_around_process())
        free = std::min(free, group.limit - std::min(group.limit, group.held));
    return free;
}

} // namespace

std::size_t os_page_size() {
    static const std::size_t size = sysconf(_SC_PAGESIZE);
    return size;
}

std::uint64_t os_most_memory() {
    const std::uint64_t total = total_memory();
    return total - total / share_of_others;
}

std::uint64_t os_spare_memory() {
    const std::uint64_t free = free_memory();
    return free - std::min(free, total_memory() / share_of_others);
}

bool os_can_spare_small_pieces() {
    static std::atomic<std::uint64_t> before_growing = UINT64_MAX; // what the process held then
    if (os_spare_memory() > 0) {
        before_growing = UINT64_MAX;
        return true;
    }
    constexpr std::uint64_t always_had = 4 * os_small_memory; // a session with its windows has far less
    const struct mallinfo2 blocks = mallinfo2();              // slow: it walks over all free blocks
    const std::uint64_t held = blocks.uordblks + blocks.hblkhd, left = free_memory();
    std::uint64_t before = before_growing; // other threads ask, too
    if (held <= std::max(always_had, left) || held < before) before_growing = before = held;
    return held - before <= std::max(os_small_memory, left / 2);
}

std::size_t os_growth_of_text(std::size_t wanted) {
    constexpr std::uint64_t kept_by_allocator = 64 << 20, most_left = 8 << 20;
    if (wanted <= worth_large_pages || free_memory() >= wanted + kept_by_allocator) return wanted;
    mallopt(M_MMAP_THRESHOLD, worth_large_pages); // from now on it gives larger blocks back at once
    malloc_trim(0);
    const std::uint64_t free = free_memory(), left = std::min(most_left, total_memory() / share_of_others / 2);
    return std::min<std::uint64_t>(wanted, free - std::min(free, left));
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

void os_expect_filling(std::uint8_t* at, std::size_t bytes) {
    const std::size_t lead = reinterpret_cast<std::uintptr_t>(at) % os_page_size();
    if (bytes >= worth_large_pages) os_prefer_large_pages(at - lead, lead + bytes);
    madvise(at - lead, lead + bytes, MADV_POPULATE_WRITE); // where that isn't known, they come one by one
}

void* os_resize_block(void* block, std::size_t bytes) {
    const auto resized = static_cast<std::uint8_t*>(std::realloc(block, bytes));
    if (!resized || bytes < worth_large_pages) return resized;
    const std::size_t lead = reinterpret_cast<std::uintptr_t>(resized) % os_page_size();
    os_prefer_large_pages(resized - lead, lead + bytes);
    return resized;
}

void os_decommit(std::uint8_t* at, std::size_t bytes) {
    if (bytes == 0) return;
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
