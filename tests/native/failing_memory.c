/* Preloaded into a session and called from it by ⎕NA: of the allocations that any thread makes from then on, so many
 * fail after so many others. It may also be told how much memory the machine seems to have left. */
#define _GNU_SOURCE
#include <dlfcn.h>
#include <errno.h>
#include <stddef.h>
#include <stdint.h>
#include <stdio.h>
#include <string.h>
#include <sys/mman.h>
#include <unistd.h>

extern void* __libc_malloc(size_t);
extern void* __libc_calloc(size_t, size_t);
extern void* __libc_realloc(void*, size_t);
extern void* __libc_memalign(size_t, size_t);

static _Atomic int64_t before, failing, failed;

static int fails(void) {
    if (failing <= 0) return 0;
    if (before > 0) return --before, 0;
    --failing;
    ++failed;
    errno = ENOMEM;
    return 1;
}

void fail_allocations(int64_t after, int64_t count) { before = after, failing = count, failed = 0; }
int64_t failed_allocations(void) { return failing = 0, failed; }

void* malloc(size_t size) { return fails() ? NULL : __libc_malloc(size); }
void* calloc(size_t count, size_t size) { return fails() ? NULL : __libc_calloc(count, size); }
void* realloc(void* block, size_t size) { return fails() ? NULL : __libc_realloc(block, size); }
void* memalign(size_t alignment, size_t size) { return fails() ? NULL : __libc_memalign(alignment, size); }
void* aligned_alloc(size_t alignment, size_t size) { return memalign(alignment, size); }
int posix_memalign(void** block, size_t alignment, size_t size) {
    void* const got = memalign(alignment, size);
    return got ? *block = got, 0 : ENOMEM;
}

static _Atomic int64_t megabytes_left = -1;

void leave_memory(int64_t megabytes) { megabytes_left = megabytes; }

// The C++ library opens files by the one or the other, as it was built.
FILE* fopen64(const char* path, const char* mode) {
    if (megabytes_left < 0 || strcmp(path, "/proc/meminfo") != 0)
        return ((FILE * (*)(const char*, const char*)) dlsym(RTLD_NEXT, "fopen64"))(path, mode);
    const int file = memfd_create("meminfo", MFD_CLOEXEC);
    dprintf(file, "MemAvailable: %ld kB\n", (long)megabytes_left * 1024);
    lseek(file, 0, SEEK_SET);
    return fdopen(file, mode);
}
FILE* fopen(const char* path, const char* mode) { return fopen64(path, mode); }
