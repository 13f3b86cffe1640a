/*
 * Keeps a table of the ranges outside the heap and finds the one that an array lies in from its
 * address. A record is filled by reserving its range and placing arrays there, then moves into the
 * table, and leaves it, with the range, when its last array is released. Changes to the table
 * stand under a guard, because a signal handler walks it too. A lost page only sets marks when it
 * is met; the error follows later, from ordinary code.
 */
#include "memory/heap/mapped.h"

#include "codes/err.h"
#include "codes/messages/file_messages.h"
#include "memory/heap/memory1.h"
#include "memory/heap/release.h"
#include "platform/memory/mapping.h"
#include "platform/memory/memory.h"
#include "runtime/files/replacement.h"

#include <algorithm>
#include <map>

namespace zalvor {

namespace {

std::map<const std::uint8_t*, mapping_record> mappings; // by the ends of their ranges

volatile bool mappings_change = false, cuts_wait = false;
volatile bool page_is_lost = false; // since the last error that told of one

// Runs as a signal handler.
void give_up_cut_views() {
    // The signal may have come in the middle of an insertion or erasure, when the tree cannot be
    // walked. The guard's destructor then makes up for it.
    if (mappings_change) {
        cuts_wait = true;
        return;
    }
    for (auto& [end, record] : mappings) {
        const auto now = record.file ? os_status(record.file) : std::nullopt;
        if (!now || word(now->size) >= record.file_end) continue;
        os_map_lost_pages(record.view.data(), record.view.size());
        // Without its file the record is passed over next time, and no longer counts as mapped for
        // writing.
        record.file.reset();
    }
}

struct changing_mappings {
    changing_mappings() { mappings_change = true; }
    ~changing_mappings() {
        // Cleared before `cuts_wait` is read: a signal after this line does its work itself, one
        // before it has left its mark. The other way round, a cut could be left waiting.
        mappings_change = false;
        if (cuts_wait) {
            cuts_wait = false;
            give_up_cut_views();
        }
        if (mappings.empty()) os_stop_watching();
    }
};

auto place_of(const void* address) {
    const auto byte = static_cast<const std::uint8_t*>(address);
    // The end is outside its range: with ranges 0x1000 to 0x3000 and 0x6000 to 0x8000, address
    // 0x3000 finds the second, which begins above it, so the answer is none.
    const auto found = mappings.upper_bound(byte);
    return found != mappings.end() && found->second.range.get() <= byte ? found : mappings.end();
}

void flush(mapping_record& record) {
    if (std::exchange(record.changed, false)) os_flush_view(record.view.data(), record.view.size());
}

pocket* map_unmap(pocket* array) {
    if (const auto found = place_of(array); found != mappings.end() && --found->second.arrays == 0) {
        // Before the erasure, which gives the range back.
        flush(found->second);
        const changing_mappings meanwhile;
        mappings.erase(found);
    }
    return nullptr;
}

std::size_t note_lost_page(const void* page) {
    const auto found = place_of(page);
    if (found == mappings.end()) return 0;
    found->second.damaged = true;
    page_is_lost = true;
    ws_interrupt_pending = true;
    const std::span<std::uint8_t> view = found->second.view;
    return std::size_t(view.data() + view.size() - static_cast<const std::uint8_t*>(page));
}

bool is_mapped_for_writing(const file_status& file) {
    return std::ranges::any_of(mappings, [&file](const auto& entry) {
        const mapping_record& record = entry.second;
        const auto status = record.file ? os_status(record.file) : std::nullopt;
        return record.use == mapping_record::kind::shared_view && status && status->same_file(file);
    });
}

} // namespace

void mapping_record::release::operator()(std::uint8_t* start) const { os_release(start, bytes); }

bool map_reserve(mapping_record& record, word bytes) {
    // Rounded up, plus the spare page: with pages of 4096, 5000 bytes give 8192 + 4096 = 12288.
    const word page = os_page_size(), whole = (bytes + page - 1) / page * page + page;
    record.range = {os_reserve(whole), {whole}};
    if (!record.range) return false;
    std::uint8_t* const start = record.range.get();
    if (record.use == mapping_record::kind::anonymous || record.use == mapping_record::kind::externalised)
        return os_commit(start, whole);
    return os_commit(start, page) && os_commit(start + whole - page, page); // the view comes between them
}

pocket* map_place_array(mapping_record& record, std::uint8_t* data, element_type type, std::span<const word> shape) {
    const auto rank = unsigned(shape.size());
    // For a matrix with items at offset 4096, the shape begins at 4080 and the three header words
    // at 4056.
    const auto array = reinterpret_cast<pocket*>(data - shape.size_bytes()) - 1;
    *array = {-pock_words_needed(type, rank, pock_shape_count(rank, shape.data())), 1,
              array_type_word(type, rank) | type_flag::keep_type | type_flag::mapped};
    std::ranges::copy(shape, array->shape());
    ++record.arrays;
    return array;
}

void map_enter(mapping_record record) {
    static word made = 0;
    pock_mapped_release = map_unmap;
    file_is_mapped_for_writing = is_mapped_for_writing;
    if (!record.view.empty()) os_catch_lost_pages(note_lost_page);
    record.serial = ++made;
    // Read before the move below, which empties `record.range`.
    const std::uint8_t* const end = record.range.get() + record.range.get_deleter().bytes;
    if (record.file) os_watch_file(record.file, give_up_cut_views);
    const changing_mappings meanwhile;
    mappings.emplace(end, std::move(record));
    cuts_wait = true; // it may have been cut before anybody watched
}

mapping_record* map_record_of(const pocket* p) {
    const auto found = place_of(p);
    return found == mappings.end() ? nullptr : &found->second;
}

std::vector<const mapping_record*> map_records() {
    std::vector<const mapping_record*> records;
    for (const auto& [end, record] : mappings) records.push_back(&record);
    std::ranges::sort(records, std::greater(), &mapping_record::serial);
    return records;
}

bool map_takes_store(const pocket* array, element_type needed) {
    mapping_record* const record = map_record_of(array);
    // Outside shared views, only a sole reference with the right element type allows a store in
    // place.
    if (!record || record->use != mapping_record::kind::shared_view)
        return record && array->count == 1 && array->element() == needed;
    if (array->element() != needed) err_signal(err::domain);
    return record->changed = true;
}

void map_flush_all() {
    for (auto& [end, record] : mappings) flush(record);
}

void map_unmap_all() {
    map_flush_all();
    const changing_mappings meanwhile;
    mappings.clear();
}

void map_raise_lost_page() {
    // The marks stay, so a later call still raises the error.
    if (!ws_interrupts_armed) return;
    if (!page_is_lost) return;
    for (auto& [end, record] : mappings)
        if (std::exchange(record.damaged, false)) os_map_lost_pages(record.view.data(), record.view.size());
    page_is_lost = false;
    ws_interrupt_pending = false;
    err_signal(err::file_damaged, why::mapped_file_too_small);
}

} // namespace zalvor
