// The table of tied native files, their transfers, and how the system's refusals become APL errors. Ties belong to the
// process: they outlive clear and load. Every failure here is an APL error.
#pragma once

#include "codes/err.h"
#include "platform/sharing.h"
#include "runtime/files/file_names.h"
#include "runtime/text/translate.h"

#include <array>
#include <optional>

namespace zalvor {

struct nf_tie_record {
    std::int32_t number = 0;    // negative; 0: the slot is free
    std::uint64_t identity = 0; // no other tie has it, in no session
    int file = -1;
    std::int64_t position = 0;
    bool seekable = false;
    file_uses denied;    // what other ties of the file may not do
    open_file claim{-1}; // keeps them from it while it is open: see os_claim_file
    open_for access = open_for::both;
    std::u32string name; // as it was spelled
    std::string unread;  // of a stream: what was read ahead and given back
    nf_translation translation = nf_default_translation;
    std::vector<std::pair<std::uint64_t, std::uint64_t>> locks; // start and end: the system keeps no list for us
};

// The first slot never holds a file: its translation is that of ⎕DR.
constexpr std::size_t nf_tie_slots = 128;
extern std::array<nf_tie_record, nf_tie_slots> nf_tie_table;

nf_tie_record* nf_look_up(std::int64_t number);
nf_tie_record& nf_find_slot(std::int64_t number); // FILE TIE ERROR when it is not in use
// Numbers are used again. Who lets APL code or other threads run, or may be saved meanwhile, keeps the identity.
nf_tie_record& nf_same_tie(std::uint64_t identity); // FILE TIE ERROR when it has gone
std::uint64_t nf_new_tie_identity();
void nf_close_slot(nf_tie_record& tie);
void nf_require_arrived(const nf_tie_record& tie); // an error if something that was written earlier is lost
// An error if the file is open for that use alone: who is about to write gives `reading`. The system's own error would
// be "Bad file descriptor".
void nf_require_more_than(open_for only_use, const nf_tie_record& tie, std::uint32_t message);

std::int64_t nf_file_size(const nf_tie_record& tie);
void nf_seek(nf_tie_record& tie, std::int64_t offset);
void nf_seek_end(nf_tie_record& tie);
// At the position, which moves on. A read gives fewer bytes only at the end of the file; while they wait for a pipe or
// a terminal both call `meet_interrupt` whenever there may be one.
std::size_t nf_read(nf_tie_record& tie, void* to, std::size_t bytes, void (*meet_interrupt)());
void nf_write(nf_tie_record& tie, const void* from, std::size_t bytes, void (*meet_interrupt)());
void nf_append(nf_tie_record& tie, const void* from, std::size_t bytes, void (*meet_interrupt)()); // at the end

// Somebody may have moved an open file away and put another in its place, which is not ours to delete or rename.
bool nf_still_named(int file, const std::string& path);

// What failed: a call that looks a name up, or a transfer, for which nothing is a FILE NAME ERROR.
enum class nf_group { name, transfer };
std::uint32_t nf_errno_error(int code, nf_group group);
std::uint64_t nf_os_error_extra(); // os_error() as the extra value of an APL error

// Signal with os_error() attached and the name in the message.
[[noreturn]] void nf_signal(std::uint32_t error, std::uint32_t message, std::u32string_view name,
                            source_place where = source_place::here());
[[noreturn]] void nf_signal(nf_group group, std::uint32_t message, std::u32string_view name,
                            source_place where = source_place::here());

} // namespace zalvor
