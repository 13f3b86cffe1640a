/*
 * Lays views of files over address space that is already reserved, writes them back, and learns
 * from the kernel's page table which pages of a private view were copied. The functions share no
 * state and work on the range that the caller names.
 */
#include "platform/mapping.h"

#include "platform/files.h"
#include "platform/memory.h"

#include <sys/mman.h>

namespace zalvor {

bool os_map_file(std::uint8_t* at, std::size_t bytes, int file, std::uint64_t offset, view_changes changes) {
    const int sharing = changes == view_changes::reach_the_file ? MAP_SHARED : MAP_PRIVATE | MAP_NORESERVE;
    return mmap(at, bytes, PROT_READ | PROT_WRITE, sharing | MAP_FIXED, file, off_t(offset)) != MAP_FAILED;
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
    // An untouched page has none of the three bits, and one still read from the file has
    // of_a_file. A written private page is anonymous: present or swapped without of_a_file.
    for (const entry page : entries) copied.push_back(page & (present | swapped) && !(page & of_a_file));
    return copied;
}

} // namespace zalvor
