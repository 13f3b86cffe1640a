#include "memory/heap/wsimage.h"

#include "memory/heap/guard.h"
#include "memory/heap/memory1.h"
#include "platform/files.h"
#include "runtime/file_io.h"

namespace zalvor {

bool ws_decode_header(const ws_file_header& header, bool with_further_words) {
    return std::int64_t(header.bytes) >= 0 && std::int64_t(header.register_bytes) >= 0 &&
           (!with_further_words || header.further_words <= ws_file_header().further_words);
}

int ws_write_dizoduv(const std::string& name) {
    const int file = os_open(name, open_for::replacing);
    if (file < 0) return -1;
    const word bytes = ws_heap.start ? (ws_distance(ws_heap.start, ws_heap.top) + 1) * sizeof(word) : 0;
    ws_file_header header;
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
