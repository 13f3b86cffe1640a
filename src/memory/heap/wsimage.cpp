#include "memory/heap/wsimage.h"

#include "memory/heap/guard.h"
#include "memory/heap/mapped.h"
#include "memory/heap/memory1.h"
#include "memory/layouts.h"
#include "platform/files.h"
#include "platform/memory/machine_stack.h"
#include "runtime/files/file_io.h"

namespace zalvor {

namespace {

// What lies outside the heap is dressed as a heap of one pocket, so that the ordinary walk reads it.
struct section_kind {
    std::uint16_t number;
    word pocket_type;
};
constexpr section_kind machine_stack{49, 0x5FF5}, temporaries{50, 0x5FD5}, mapped_files{51, 0x5FE5};
constexpr word most_entries = 1 << 16; // also ends a chain that has been bent into a ring

struct section_header {
    std::uint8_t widths[4] = {2, 1, 8, 1}; // of the kind, the region's kind, each number, the reserved field
    std::uint16_t kind;
    std::uint8_t region_kind = 0, reserved = 0;
    word register_bytes = 0, bytes, start = 0;
};

bool write_all(int file, const void* from, word count) {
    return nf_write_all(file, from, count) == static_cast<std::int64_t>(count);
}

bool ws_write_section_header(int file, section_kind kind, word bytes) {
    const section_header header{.kind = kind.number, .bytes = bytes};
    return write_all(file, &header, sizeof header);
}

// `describing` are the pocket's words after its count of pointers, which is 0.
bool write_section(int file, section_kind kind, std::initializer_list<word> describing, std::span<const word> entries) {
    const word length = words_in<pocket> + 1 + describing.size() + entries.size();
    const word head[] = {-length, 1, kind.pocket_type, 0}, end_of_heap = 0;
    return ws_write_section_header(file, kind, (length + 1) * sizeof(word)) && write_all(file, head, sizeof head) &&
           write_all(file, describing.begin(), describing.size() * sizeof(word)) &&
           write_all(file, entries.data(), entries.size_bytes()) && write_all(file, &end_of_heap, sizeof end_of_heap);
}

// Answers how many have been written. It allocates little: the process may be short of memory, or its heap broken.
std::uint32_t write_sections(int file, word code) {
    static word entries[most_entries];
    word count = os_copy_stack(entries);
    if (!write_section(file, machine_stack, {count, version_revision, code}, {entries, count})) return 0;
    count = 0;
    for (const temp_entry* t = ws_temps; t && count < most_entries && os_is_on_stack(t); t = t->link)
        entries[count++] = t->value.bits;
    if (!write_section(file, temporaries, {count}, {entries, count})) return 1;
    count = 0;
    for (const mapping_record* record : map_records())
        if (!record->view.empty() && count < most_entries)
            entries[count++] = reinterpret_cast<word>(record->view.data());
    return count != 0 && write_section(file, mapped_files, {count}, {entries, count}) ? 3 : 2;
}

} // namespace

bool ws_decode_header(const ws_file_header& header, bool with_further_words) {
    return std::int64_t(header.bytes) >= 0 && std::int64_t(header.register_bytes) >= 0 &&
           (!with_further_words || header.further_words <= ws_file_header().further_words);
}

int ws_write_dizoduv(const std::string& name) {
    const int file = os_open_private(name);
    if (file < 0) return -1;
    const word bytes = ws_heap.start ? (ws_distance(ws_heap.start, ws_heap.top) + 1) * sizeof(word) : 0;
    ws_file_header header;
    ws_show(ws_heap.start, bytes / sizeof(word));
    header.start = reinterpret_cast<word>(ws_heap.start);
    header.bytes = bytes;
    if (!write_all(file, &header, sizeof header) || !write_all(file, &reg, sizeof reg) ||
        !write_all(file, ws_heap.start, bytes)) {
        os_close(file);
        return -1;
    }
    return file;
}

void ws_describe_dizoduv(int file, word code) {
    const std::uint32_t sections = write_sections(file, code);
    os_write_at(file, &sections, sizeof sections, offsetof(ws_file_header, sections));
}

} // namespace zalvor
