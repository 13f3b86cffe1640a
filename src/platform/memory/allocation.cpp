// Whatever the interpreter allocates beside the workspace in large pieces is refused while the memory is needed by
// others: that ends as WS FULL. Without this the system would promise the memory, and then end some process.
#include "platform/memory/memory.h"

#include <cstdlib>
#include <new>

#ifndef __SANITIZE_ADDRESS__ // which has allocation routines of its own
// The standard library's operator delete calls free, so it serves these blocks, too.
void* operator new(std::size_t bytes) {
    if (bytes > zalvor::os_small_memory && !zalvor::os_can_spare(bytes)) throw std::bad_alloc();
    if (void* const block = std::malloc(bytes ? bytes : 1)) [[likely]]
        return block;
    throw std::bad_alloc();
}
#endif
