// Whatever the interpreter allocates beside the workspace, in a large piece or in many, is refused while the memory is
// needed by others: that ends as WS FULL. Without this the system would promise the memory, and then end some process.
#include "platform/memory/memory.h"

#include <algorithm>
#include <cstdlib>
#include <new>

#ifndef __SANITIZE_ADDRESS__ // which has allocation routines of its own

namespace {

// Smaller ones are counted, but never refused: whoever asks for them has no other way.
constexpr std::size_t worth_refusing = 4096;

// Taken since the last question, and not given back.
[[gnu::tls_model("initial-exec")]] constinit thread_local std::size_t unasked = 0;

} // namespace

void* operator new(std::size_t bytes) {
    unasked += bytes;
    if (unasked > zalvor::os_small_memory && bytes >= worth_refusing) [[unlikely]] {
        unasked = 0; // the question allocates, too
        if (!zalvor::os_can_spare(bytes) || !zalvor::os_can_spare_small_pieces()) throw std::bad_alloc();
    }
    if (void* const block = std::malloc(bytes ? bytes : 1)) [[likely]]
        return block;
    throw std::bad_alloc();
}

// The standard library has an operator delete of its own. It calls free, too, so it serves these blocks.
void operator delete(void* block) noexcept { std::free(block); }

void operator delete(void* block, std::size_t bytes) noexcept {
    unasked -= std::min(unasked, bytes); // another thread may have allocated it
    std::free(block);
}
#endif
