// The interpreter on a terminal: starts the library as a console host and hands it the thread.
#include "zalvor.h"

#include <malloc.h>

namespace {

// Text and numbers on their way into the workspace pass through buffers. Those up to a few megabytes are kept for the
// next call: to give them back and have them cleared anew takes several times as long as the work itself.
void keep_buffers() {
    constexpr int largest_buffer = 16 << 20, most_kept = 32 << 20;
    mallopt(M_MMAP_THRESHOLD, largest_buffer);
    mallopt(M_TRIM_THRESHOLD, most_kept);
}

} // namespace

int main(int argc, char** argv) {
    keep_buffers();
    if (!Zalvor_Initialize(argc, argv, ZALVOR_CONSOLE)) return 1;
    Zalvor_RunLX();
}
