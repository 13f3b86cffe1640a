// One tied component file: its header and nodes in memory, and its bytes on the disk.
//
// An update changes the header and the nodes in memory alone, and writes data only where nothing stored lies. The
// commit (cf_journal.h) then puts the changes in place. So whatever goes wrong before it, to forget is to undo.
#pragma once

#include "codes/err.h"
#include "files/component/engine/cf_format.h"
#include "platform/files.h"

#include <map>
#include <string>
#include <unordered_map>

namespace zalvor {

template <class Node> struct cf_cache {
    std::unordered_map<file_offset, Node> nodes;        // references to them last until they are dropped
    std::map<file_offset, std::optional<Node>> shadows; // of those handed out to be changed: as the file has them
};

// Why nobody can write to a tied file. Each has a message in cf_lock.cpp, in this order.
enum class cf_read_only { no, opened_so, by_architecture, small_span };

struct cf_tie_options {
    bool shared = false;
    bool frozen = false;     // sees the file as it was before the transaction, and replays no journal
    bool concurrent = false; // takes no lock at all
    bool read_only = false;
    std::int32_t passnumber = 0;
};

struct cf_tie_record : cf_tie_options {
    std::int32_t number = 0;
    std::u32string name;
    std::string path;
    open_file file;
    bool writable = false; // the descriptor is
    cf_read_only refusal = cf_read_only::no;
    bool held = false; // by ⎕FHOLD
    bool being_created = false;
    bool unfinished_copy = false;     // of ⎕FCOPY, which may go on with it in another call
    bool outside_transaction = false; // its updates are no part of the transaction that is under way
    struct known_permission {
        std::uint32_t version, user, codes;
    };
    std::optional<known_permission> permission;

    cf_layout layout;
    bool header_known = false;
    // Since the header was last read, an external variable's free places have been checked against its tree.
    bool space_reckoned = false;
    cf_header header, stored_header;
    file_offset header_offset = 0;
    std::optional<cf_header> snapshot; // the state before the transaction

    cf_cache<cf_index_node> index_nodes;
    cf_cache<cf_free_node> free_nodes;
    std::unordered_map<file_offset, byte_run> near_pages; // read while the file is locked, until something changes
    // The header as it was when the latest lock went. If the next lock finds the same, the nodes in memory still hold.
    std::optional<cf_header> seen_under;
    // The first bytes of a new block wait for the commit: a free node still lies in their place.
    std::vector<std::pair<file_offset, cf_block_start>> pending_starts;
    file_offset stored_tail = 0; // where the file's last free block begins; 0 until this update takes or frees space

    ~cf_tie_record(); // deletes a file that is still being created
};

[[noreturn]] void cf_error(const cf_tie_record& f, std::uint32_t error, std::uint32_t message,
                           source_place where = source_place::here());
[[noreturn]] void cf_system_error(const cf_tie_record& f, std::uint32_t error, std::uint32_t message,
                                  source_place where = source_place::here()); // with os_error()

std::uint64_t cf_file_size(const cf_tie_record& f);
bool cf_file_try_read(const cf_tie_record& f, file_offset offset, void* to, std::size_t bytes);
void cf_file_read(const cf_tie_record& f, file_offset offset, void* to, std::size_t bytes);
void cf_file_read_near(cf_tie_record& f, file_offset offset, void* to, std::size_t bytes); // for many small pieces
void cf_file_write(const cf_tie_record& f, file_offset offset, const void* from, std::size_t bytes);
void cf_file_copy(const cf_tie_record& from, file_offset source, const cf_tie_record& to, file_offset target,
                  std::uint64_t bytes);
void cf_file_sync(const cf_tie_record& f);
void cf_file_cut(const cf_tie_record& f, file_offset tail); // ends the file behind the node of its last free block

inline bool cf_is_block_offset(const cf_tie_record& f, file_offset offset) {
    return offset % cf_offset_unit == 0 && offset >= f.header.length;
}

// The header at `header_offset`, checked; and the layout that follows from it.
void cf_header_read(cf_tie_record& f);
void cf_header_write(cf_tie_record& f, const cf_header& header);

const cf_index_node& cf_index_node_at(cf_tie_record& f, file_offset offset);
const cf_free_node& cf_free_node_at(cf_tie_record& f, file_offset offset);
cf_index_node& cf_index_node_to_change(cf_tie_record& f, file_offset offset);
cf_free_node& cf_free_node_to_change(cf_tie_record& f, file_offset offset);

template <class Node> Node& cf_cache_new(cf_cache<Node>& cache, file_offset offset, const Node& node) {
    cache.shadows[offset].reset();
    return cache.nodes[offset] = node;
}
template <class Node> void cf_cache_drop(cf_cache<Node>& cache, file_offset offset) {
    cache.nodes.erase(offset);
    cache.shadows.erase(offset);
}

inline std::size_t cf_nodes_in_change(const cf_tie_record& f) {
    return f.index_nodes.shadows.size() + f.free_nodes.shadows.size();
}
bool cf_has_changes(const cf_tie_record& f);
void cf_cache_forget(cf_tie_record& f); // the header too; an update that is under way is abandoned
// Others may change the file from now on. If its header is the same later, nobody has: every commit counts in it.
void cf_cache_doubt(cf_tie_record& f);
void cf_cache_settle(cf_tie_record& f); // the header has been read again
void cf_nodes_forget(cf_tie_record& f); // none may be in change

} // namespace zalvor
