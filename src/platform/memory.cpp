#include "platform/memory.h"

#include <algorithm>
#include <cstdio>
#include <sys/mman.h>
#include <sys/sysinfo.h>
#include <unistd.h>

namespace zalvor {

namespace {

// The memory limit that the control group of a container sets, or the largest number.
std::uint64_t container_limit() {
    std::uint64_t limit = ~std::uint64_t(0);
    for (const char* path : {"/sys/fs/cgroup/memory.max", "/sys/fs/cgroup/memory/memory.limit_in_bytes"})
        if (FILE* file = std::fopen(path, "r")) {
            unsigned long long bytes;
            if (std::fscanf(file, "%llu", &bytes) == 1) limit = std::min<std::uint64_t>(limit, bytes);
            std::fclose(file);
        }
    return limit;
}

} // namespace

std::size_t os_page_size() {
    static const std::size_t size = sysconf(_SC_PAGESIZE);
    return size;
}

std::uint64_t os_total_memory() {
    struct sysinfo info;
    if (sysinfo(&info) != 0) return 0;
    return std::min((std::uint64_t(info.totalram) + info.totalswap) * info.mem_unit, container_limit());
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
    madvise(at, bytes, MADV_DONTNEED);
    mprotect(at, bytes, PROT_NONE);
}

void os_release(std::uint8_t* range, std::size_t bytes) { munmap(range, bytes); }

} // namespace zalvor
