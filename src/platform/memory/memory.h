// Address space and memory of the process.
#pragma once

#include <cstddef>
#include <cstdint>

namespace zalvor {

std::size_t os_page_size();
std::uint64_t os_most_memory(); // what the process may take in all, so that enough stays for everybody else
// What it may take now. The system promises more memory than there is, and ends processes when it cannot keep the
// promise.
std::uint64_t os_spare_memory();
constexpr std::uint64_t os_small_memory = 32 << 20; // not worth the question
inline bool os_can_spare(std::uint64_t bytes) { return bytes <= os_small_memory || bytes <= os_spare_memory(); }
// For who allocates many. When memory is short, a process that has more of them than is left may grow no further than
// by half of that, or by a little.
bool os_can_spare_small_pieces();
// By how many of the wanted bytes a text may grow: it may take nearly all that is left.
std::size_t os_growth_of_text(std::size_t wanted);

// A range is reserved whole and becomes readable piece by piece; null or false when the system refuses.
// Addresses and sizes are multiples of the page size.
std::uint8_t* os_reserve(std::size_t bytes, std::uint64_t preferred_address = 0);
bool os_commit(std::uint8_t* at, std::size_t bytes);
void os_decommit(std::uint8_t* at, std::size_t bytes); // the contents are gone, any access faults
void os_prefer_large_pages(std::uint8_t* range, std::size_t bytes);

// At any address: new pages there come all at once, which costs half of what they do as they are first touched.
void os_expect_filling(std::uint8_t* at, std::size_t bytes);
void* os_resize_block(void* block, std::size_t bytes); // realloc, with large pages where they are worth it
// The contents move without being copied, and zeros stay behind. False: the caller has to copy them.
bool os_move_pages(std::uint8_t* from, std::uint8_t* to, std::size_t bytes);
void os_release(std::uint8_t* range, std::size_t bytes);

} // namespace zalvor
