// Simple arrays that live outside the heap, in ranges of their own: views of files, and plain memory. They are counted
// like all pockets but never move, and carry the flag `mapped`, so that no function takes their room for its result. A
// range goes with the last of its arrays.
#pragma once

#include "memory/pocket.h"
#include "platform/files.h"
#include "runtime/attention.h"

#include <memory>
#include <span>
#include <string>
#include <vector>

namespace zalvor {

struct mapping_record {
    // The last two are plain memory: for zeros that 8792⌶ makes, and for what 8674⌶ takes out of the heap.
    enum class kind { private_view, shared_view, anonymous, externalised } use;
    std::u32string name{};          // of the file
    std::span<std::uint8_t> view{}; // whole pages that are the file's, without any that a header lies in
    word arrays = 0;
    bool changed = false; // since the last flush
    bool damaged = false; // a page has been lost since the last error that told of it
    word serial = 0;
    open_file file{};  // of a view, until the file is cut
    word file_end = 0; // how long the file must be for the view

    struct release {
        word bytes;
        void operator()(std::uint8_t* range) const;
    };
    std::unique_ptr<std::uint8_t, release> range{};
};

// Three steps make arrays. The first makes the range, all zeros and with a page to spare at its end; false when the
// system refuses. The second makes an array whose items lie at `data`: its header goes in front of them, so the range
// needs room there. The third is for the whole range, once all its arrays are there.
bool map_reserve(mapping_record& record, word bytes);
pocket* map_place_array(mapping_record& record, std::uint8_t* data, element_type type, std::span<const word> shape);
void map_enter(mapping_record record);

inline bool map_is_mapped(const pocket* p) { return p->is_plain() && p->type & type_flag::mapped; }
mapping_record* map_record_of(const pocket* p);
std::vector<const mapping_record*> map_records(); // newest first

// Before items of a mapped array are assigned: whether that is to happen where it lies. What goes to a file is written
// there whoever else holds the array, and must fit its type (DOMAIN ERROR).
bool map_takes_store(const pocket* array, element_type needed);

void map_flush_all();
void map_unmap_all();

// A page of a view could not be had: its disk is full, or the file was cut, and then the whole view goes. Whoever needs
// it finds zeros, and an interrupt is raised that becomes an error here: FILE DAMAGED for this use of the array, and
// for each later one.
void map_raise_lost_page();
inline void map_meet_lost_page() { // after a function has used items
    if (rt_attention.interrupt) [[unlikely]]
        map_raise_lost_page();
}

} // namespace zalvor
