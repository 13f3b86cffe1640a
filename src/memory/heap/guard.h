// In builds with the address sanitizer, free blocks are out of bounds but for their length word: who reads or writes a
// pocket after its release, or past its end, is caught there.
#pragma once

#include "memory/pocket.h"

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/asan_interface.h>
#endif

namespace zalvor {

inline void ws_hide(const pocket* free_block) {
#ifdef __SANITIZE_ADDRESS__
    constexpr std::int64_t most = 1 << 16; // the sanitizer marks every word
    const std::int64_t words = free_block->length < most ? free_block->length : most;
    __asan_poison_memory_region(free_block->words() + 1, (words - 1) * sizeof(word));
#else
    (void)free_block;
#endif
}

inline void ws_show(const void* from, std::int64_t words) {
#ifdef __SANITIZE_ADDRESS__
    __asan_unpoison_memory_region(from, words * sizeof(word));
#else
    (void)from;
    (void)words;
#endif
}

} // namespace zalvor
