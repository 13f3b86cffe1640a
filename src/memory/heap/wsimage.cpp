#include "memory/heap/wsimage.h"

#include "memory/heap/guard.h"
#include "memory/heap/memory1.h"
#include "platform/files.h"
#include "runtime/file_io.h"
#include "runtime/version.h"

namespace zalvor {

namespace {

struct image_header {
    std::uint8_t signature = 0xAA, kind = 0; // 0: a core file
    std::uint8_t format[2] = {0x12, 0x21}, interpreter[2] = {version_major, version_minor};
    std::uint8_t features = 0xC7, architecture = 0xA4;
    std::uint64_t start = 0, bytes = 0; // of the heap, at the time of writing
    std::uint64_t register_bytes = sizeof(register_block);
    std::uint32_t images = 1, sections = 0;
    std::uint64_t further_words = 2, revision = version_revision, build = version_revision;
};
static_assert(sizeof(image_header) == 64);

} // namespace

int ws_write_dizoduv(const std::string& name) {
    const int file = os_open(name, open_for::replacing);
    if (file < 0) return -1;
    const word bytes = ws_heap.start ? (ws_distance(ws_heap.start, ws_heap.top) + 1) * sizeof(word) : 0;
    image_header header;
    ws_show(ws_heap.start, bytes / sizeof(word));
    header.start = reinterpret_cast<word>(ws_heap.start);
    header.bytes = bytes;
    const auto write = [file](const void* from, word count) {
        return nf_write_all(file, from, count) == static_cast<std::int64_t>(count);
    };
    if (write(&header, sizeof header) && write(&reg, sizeof reg) && write(ws_heap.start, bytes)) return file;
    os_close(file);
    return -1;
}

} // namespace zalvor
