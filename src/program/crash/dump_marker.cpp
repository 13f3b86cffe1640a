/*
 * Turns a dump of a whole process into core files of its workspace. The running process fills a
 * static record with the addresses of its registers, its file header and its heap limits; this
 * must have happened before the dump is taken. A later call finds that record in the dump, or
 * takes it from a file of its own, and follows its addresses. The dump_reader translates these
 * into places in the dump file, and write_core joins what it finds there into one core file for
 * each record.
 */
#include "program/crash/dump_marker.h"

#include "core/errors/status_output.h"
#include "memory/heap/memory1.h"
#include "memory/heap/wsimage.h"
#include "memory/values/pockutil.h"
#include "platform/process_dump.h"
#include "runtime/files/file_io.h"
#include "runtime/files/native_ties.h"
#include "runtime/files/replacement.h"
#include "runtime/settings/settings.h"

#include <cstdio>

namespace zalvor {

namespace {

// These are 32 bytes, and with the six words behind them the record has 80, filled up to 128 by
// its alignment. Writer and reader must agree on text and layout, or a dump can't be read.
constexpr std::string_view marker_text = "Zalvor_APL_critical_addresses=  ";

struct alignas(128) dump_marker { // so it never lies across two pages
    char text[marker_text.size()];
    word own_address;                                             // tells the record from a stray copy of its text
    word header, registers, register_bytes, heap_start, heap_top; // addresses, the last two of pointers in ws_heap
};
dump_marker own_marker;

word address_of(const void* p) { return reinterpret_cast<word>(p); }

class dump_reader {
    // Limits the memory needed for a large heap, and lets an interrupt be noticed between pieces.
    static constexpr std::size_t piece_bytes = 1 << 20;
    // Must stay before `ranges_`: members are made in this order, and the ranges are read from
    // this file, not from the parameter, which has been moved away.
    open_file file_;
    std::vector<dumped_range> ranges_;

  public:
    explicit dump_reader(open_file file) : file_(std::move(file)), ranges_(os_dumped_ranges(file_)) {}

    // Hands over the dumped bytes piece by piece, with their addresses; DOMAIN ERROR when some are not there.
    template <class Take> void read(word address, word bytes, Take take) const {
        for (std::string piece; bytes != 0; address += piece.size(), bytes -= piece.size()) {
            ws_meet_interrupt();
            // The subtraction is unsigned, so one comparison tests both ends. For a range of 0x200
            // bytes at 0x1000, address 0x11ff gives 0x1ff and lies within, while 0xfff wraps round
            // to a huge number and doesn't.
            const auto range =
                std::ranges::find_if(ranges_, [=](const auto& r) { return address - r.address < r.bytes; });
            if (range == ranges_.end()) err_signal(err::domain);
            const word skipped = address - range->address;
            // A piece ends where its range does, and the next turn looks for the range that goes
            // on from there. With half a MiB left in a range, a read of 3 MiB takes that half
            // first.
            piece.resize(std::min({bytes, range->bytes - skipped, piece_bytes}));
            if (os_read_at(file_, piece.data(), piece.size(), range->offset + skipped) != std::ssize(piece))
                err_signal(err::domain);
            take(address, std::string_view(piece));
        }
    }

    // The value may come in several pieces, each copied to its own offset. T must be a type that
    // can be copied byte by byte.
    template <class T> T value_at(word address) const {
        T value{};
        read(address, sizeof value, [&](word at, std::string_view piece) {
            piece.copy(reinterpret_cast<char*>(&value) + (at - address), piece.size());
        });
        return value;
    }

    std::vector<dump_marker> fatal_find_dump_marker() const {
        std::vector<dump_marker> found;
        for (const dumped_range& range : ranges_)
            read(range.address, range.bytes, [&](word address, std::string_view piece) {
                // Steps of 128 bytes suffice because the record is aligned to that, ranges begin
                // at page boundaries, and a full piece of 1 MiB is a multiple of 128, so no record
                // is cut in two.
                for (std::size_t at = 0; at + sizeof(dump_marker) <= piece.size(); at += alignof(dump_marker)) {
                    if (!piece.substr(at).starts_with(marker_text)) continue;
                    const auto marker = value_at<dump_marker>(address + at);
                    if (marker.own_address == address + at) found.push_back(marker);
                }
            });
        return found;
    }
};

// Nothing that could change the system's last error may come between the failed call and this one.
[[noreturn]] void file_failed() { err_signal(err::of_system(os_error())); }

// Accepts a character vector that isn't empty; anything else, a single scalar too, is a DOMAIN
// ERROR.
std::string path_in(held name) {
    if (!name.is_pocket() || !name->is_character() || name->rank() != 1 || name->item_count() == 0)
        err_signal(err::domain);
    return nf_system_path(pock_to_u32(name.get()));
}

open_file open_input(held name) {
    open_file file(os_open(path_in(name), open_for::reading));
    if (!file) file_failed();
    return file;
}

dump_marker marker_in_file(held name) {
    dump_marker marker;
    if (os_read_at(open_input(name), &marker, sizeof marker, 0) != sizeof marker) err_signal(err::domain);
    return marker;
}

// The order in the file is header, registers, heap. The pieces arrive with rising addresses and
// without gaps, so `write` can append them and ignore the address.
void write_core(const dump_reader& dump, const dump_marker& marker, const std::string& path) {
    auto header = dump.value_at<ws_file_header>(marker.header);
    header.start = dump.value_at<word>(marker.heap_start);
    // The word at the top belongs to the heap as well: from 0x1000 to a top of 0x1ff8 makes 0x1000
    // bytes.
    header.bytes = dump.value_at<word>(marker.heap_top) + sizeof(word) - header.start;
    file_replacement core;
    if (!core.begin_private(path)) file_failed();
    const auto write = [&](word, std::string_view bytes) {
        if (nf_write_all(core.file(), bytes.data(), bytes.size()) != std::ssize(bytes)) file_failed();
    };
    write(0, {reinterpret_cast<const char*>(&header), sizeof header});
    dump.read(marker.registers, marker.register_bytes, write);
    dump.read(header.start, header.bytes, write);
    if (!core.commit()) file_failed();
}

} // namespace

// Once is enough: the record holds where the heap pointers lie, not their values, which are read
// from the dump as they were at its moment.
void fatal_build_dump_marker() {
    static ws_file_header header; // written here, so that it lies in a page that every kind of dump holds
    header = {};
    own_marker = {{},         address_of(&own_marker),    address_of(&header),     address_of(&reg),
                  sizeof reg, address_of(&ws_heap.start), address_of(&ws_heap.top)};
    marker_text.copy(own_marker.text, marker_text.size());
}

// With neither a name nor the setting nothing is written. A failure is only reported, so that the
// caller can go on.
void fatal_process_dump(const std::string& name) {
    const std::string path = name.empty() ? cfg_get_text("zalvor_core_file") : name;
    if (!path.empty() && !os_write_process_dump(path))
        ide_status_printf(u"Failed to write process dump file, error %i", os_error());
}

// A nested vector of two items is a dump and a file with its marker; a plain name means that the
// dump is searched. Each record gets its own file: stem `core` with two records gives core0000 and
// core0001.
action ibeam_dump_to_core() {
    pock_require_array(reg.left);
    const bool with_marker = reg.left->is_nested() && reg.left->rank() == 1 && reg.left->item_count() == 2;
    const std::string stem = path_in(reg.right.value);
    const dump_reader dump(open_input(with_marker ? reg.left->items()[0] : reg.left.value));
    const std::vector<dump_marker> markers =
        with_marker ? std::vector{marker_in_file(reg.left->items()[1])} : dump.fatal_find_dump_marker();
    if (markers.empty()) err_signal(err::domain);
    for (unsigned i = 0; i < markers.size(); ++i) {
        char number[16];
        std::snprintf(number, sizeof number, "%04u", i);
        write_core(dump, markers[i], stem + number);
    }
    return action::act_none;
}

} // namespace zalvor
