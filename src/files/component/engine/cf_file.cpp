/*
 * Reads and writes the parts of a component file and keeps in the tie record what is known of
 * them: the header as decoded and as last stored, and decoded nodes by their offsets, read through
 * a cache of pages. An update alters nodes in place after a copy of each has been set aside;
 * `cf_cache_forget` drops them and goes back to the stored header. `cf_cache_doubt`, a fresh
 * `cf_header_read` and `cf_cache_settle`, in this order, decide whether nodes kept from earlier
 * still hold.
 */
#include "files/component/engine/cf_file.h"

#include "codes/messages/component_messages.h"
#include "memory/heap/long_work.h"
#include "runtime/files/file_io.h"
#include "runtime/files/native_ties.h"

#include <algorithm>
#include <cstring>

namespace zalvor {

namespace {

template <class Node> Node& cf_cache_get(cf_tie_record& f, cf_cache<Node>& cache, file_offset offset, unsigned bytes) {
    if (const auto found = cache.nodes.find(offset); found != cache.nodes.end()) return found->second;
    std::uint8_t stored[sizeof(cf_index_node)];
    // Read before the entry is made, so that a failed read leaves no empty node in the cache.
    cf_file_read_near(f, offset, stored, bytes);
    Node& node = cache.nodes[offset];
    cf_node_decode(node, stored, f.layout);
    return node;
}

template <class Node> Node& to_change(cf_tie_record& f, cf_cache<Node>& cache, file_offset offset, unsigned bytes) {
    Node& node = cf_cache_get(f, cache, offset, bytes);
    // Keeps the node as it was before its first change; later calls in the same update leave that
    // copy alone. It must therefore be taken before the caller alters anything.
    cache.shadows.try_emplace(offset, node);
    return node;
}

void check_kind(const cf_tie_record& f, const cf_header_bytes& bytes, std::size_t count) {
    const std::uint8_t magic = bytes[offsetof(cf_header, magic)], variant = bytes[offsetof(cf_header, variant)];
    constexpr std::size_t enough_to_tell = 24;
    if (count < enough_to_tell) cf_error(f, err::file_name, why::unable_to_read_file_header);
    if (magic == cf_magic && variant == cf_variant_nascent)
        cf_error(f, err::file_name, why::not_component_file_nascent);
    const bool external = variant == cf_variant_external || variant == cf_variant_external_shared;
    if (magic != cf_magic || !(external || cf_variant_decode(variant)))
        cf_error(f, err::file_name, why::not_component_file_bad_magic_number);
}

} // namespace

cf_tie_record::~cf_tie_record() {
    if (being_created && nf_still_named(file, path)) os_delete_file(path);
    if (file) nf_close(file.release());
}

void cf_error(const cf_tie_record& f, std::uint32_t error, std::uint32_t message, source_place where) {
    err_signal(error, message, nf_name_text(f.name), 0, where);
}

void cf_system_error(const cf_tie_record& f, std::uint32_t error, std::uint32_t message, source_place where) {
    nf_signal(error, message, f.name, where);
}

std::uint64_t cf_file_size(const cf_tie_record& f) {
    const auto status = os_status(f.file);
    if (!status) cf_system_error(f, err::file_access, why::component_file_status_not_read);
    return std::uint64_t(status->size);
}

bool cf_file_try_read(const cf_tie_record& f, file_offset offset, void* to, std::size_t bytes) {
    // A refused offset or a short read sets no error code of its own, and without this one left by
    // an earlier call would be reported.
    os_set_error(0);
    return cf_is_block_offset(f, offset) && os_read_at(f.file, to, bytes, offset) == std::int64_t(bytes);
}

void cf_file_read(const cf_tie_record& f, file_offset offset, void* to, std::size_t bytes) {
    if (!cf_file_try_read(f, offset, to, bytes)) cf_system_error(f, err::file_damaged, why::unable_to_read_file);
}

void cf_file_read_near(cf_tie_record& f, file_offset offset, void* to, std::size_t bytes) {
    constexpr file_offset page_bytes = 8192;
    constexpr std::size_t most_pages = 4096;
    const file_offset start = offset / page_bytes * page_bytes;
    // At most 4096 pages of 8192 bytes are kept, 32 MiB in all; then they go at once. This comes
    // before the new entry is made, so that `page` below stays valid.
    if (f.near_pages.size() == most_pages && !f.near_pages.contains(start)) f.near_pages.clear();
    const auto [at, is_new] = f.near_pages.try_emplace(start);
    byte_run& page = at->second;
    if (is_new) {
        page.resize(page_bytes);
        // A failed read leaves an empty page and the end of the file a short one. Requests beyond
        // what was read go on to cf_file_read, which signals if it fails as well.
        page.resize(std::size_t(std::max<std::int64_t>(os_read_at(f.file, page.data(), page_bytes, start), 0)));
    }
    // Offset 8190 with 4 bytes would need 8194 bytes of the page at 0, so it is read directly.
    if (!cf_is_block_offset(f, offset) || offset - start + bytes > page.size())
        return cf_file_read(f, offset, to, bytes); // it lies in two, or nowhere
    std::memcpy(to, &page[offset - start], bytes);
}

void cf_file_write(const cf_tie_record& f, file_offset offset, const void* from, std::size_t bytes) {
    nf_mark_dirty(f.file);
    if (nf_has_arrived(f.file) && os_write_at(f.file, from, bytes, offset)) return;
    // Only a file without a journal tells a lack of space as file_full.
    if (f.layout.journal == 0 && nf_errno_error(os_error(), nf_group::transfer) == err::file_full)
        cf_system_error(f, err::file_full, why::insufficient_space_in_file);
    cf_system_error(f, err::file_system, why::unable_to_write_component_data);
}

void cf_file_copy(const cf_tie_record& from, file_offset source, const cf_tie_record& to, file_offset target,
                  std::uint64_t bytes) {
    constexpr std::uint64_t largest_piece = 1 << 20;
    byte_run piece(std::min(bytes, largest_piece));
    // 2.5 MiB go in pieces of 1, 1 and 0.5 MiB, from the lowest up. Within one file, a target
    // above its source that overlaps it would overwrite bytes not yet read.
    for (std::uint64_t done = 0; done < bytes; done += piece.size()) {
        ws_work_on();
        piece.resize(std::min(bytes - done, largest_piece));
        cf_file_read(from, source + done, piece.data(), piece.size());
        cf_file_write(to, target + done, piece.data(), piece.size());
    }
}

void cf_file_sync(const cf_tie_record& f) {
    if (!os_flush_data(f.file)) cf_system_error(f, err::file_system, why::unable_to_write_component_data);
}

void cf_file_cut(const cf_tie_record& f, file_offset tail) {
    if (!os_set_file_size(f.file, std::int64_t(tail + f.layout.node())))
        cf_system_error(f, err::file_system, why::unable_to_write_component_data);
}

void cf_header_read(cf_tie_record& f) {
    cf_header_bytes bytes{};
    const std::int64_t count = os_read_at(f.file, bytes.data(), bytes.size(), f.header_offset);
    if (count < 0) cf_system_error(f, err::file_name, why::unable_to_read_file_header);
    check_kind(f, bytes, std::size_t(count));
    const auto layout = cf_layout_set(bytes);
    if (!layout) cf_error(f, err::file_damaged, why::incompatible_file_architecture);
    if (count < layout->least_header()) cf_error(f, err::file_name, why::not_component_file_too_short);

    // Older files have less of the extended header.
    std::uint64_t length = layout->extended ? cf_header_decode(bytes, *layout).length : 0;
    if (length == 0) length = layout->least_header();
    if (length < layout->least_header() || length > std::min<std::uint64_t>(count, layout->header()))
        cf_error(f, err::file_name, why::unable_to_read_file_header);
    // Clears what follows the header, so that fields which a shorter one lacks decode as zero and
    // not from the bytes that happen to lie there.
    std::fill(bytes.begin() + length, bytes.end(), 0);
    f.layout = *layout;
    f.header = cf_header_decode(bytes, *layout);
    f.header.length = length;
    // What cf_has_changes compares with and cf_cache_forget returns to.
    f.stored_header = f.header;
    if (f.header.free_by_offset == 0) cf_error(f, err::file_name, why::unsupported_archaic_file_architecture);
}

void cf_header_write(cf_tie_record& f, const cf_header& header) {
    cf_header_bytes bytes = cf_header_encode(header, f.layout);
    // Until creation is over, the header in the file has the variant that check_kind refuses, so a
    // half-made file cannot be read as a finished one. Updating stored_header is left to the
    // caller.
    if (f.being_created) bytes[offsetof(cf_header, variant)] = cf_variant_nascent;
    cf_file_write(f, f.header_offset, bytes.data(), header.length);
}

const cf_index_node& cf_index_node_at(cf_tie_record& f, file_offset offset) {
    return cf_cache_get(f, f.index_nodes, offset, f.layout.index_node());
}
const cf_free_node& cf_free_node_at(cf_tie_record& f, file_offset offset) {
    return cf_cache_get(f, f.free_nodes, offset, f.layout.node());
}
cf_index_node& cf_index_node_to_change(cf_tie_record& f, file_offset offset) {
    return to_change(f, f.index_nodes, offset, f.layout.index_node());
}
cf_free_node& cf_free_node_to_change(cf_tie_record& f, file_offset offset) {
    return to_change(f, f.free_nodes, offset, f.layout.node());
}

void cf_nodes_forget(cf_tie_record& f) {
    // References handed out by the node functions end here, and the copies set aside before
    // changes go with the nodes.
    f.index_nodes = {};
    f.free_nodes = {};
    f.near_pages.clear();
    f.seen_under.reset();
}

bool cf_has_changes(const cf_tie_record& f) {
    return cf_nodes_in_change(f) != 0 || !f.pending_starts.empty() || f.header != f.stored_header;
}

void cf_cache_forget(cf_tie_record& f) {
    if (f.stored_tail != 0 && f.writable) { // what the update has added to the file is given back
        const auto status = os_status(f.file);
        const auto end = std::int64_t(f.stored_tail + f.layout.node());
        if (status && status->size > end) os_set_file_size(f.file, end);
    }
    cf_nodes_forget(f);
    f.pending_starts.clear();
    f.stored_tail = 0;
    f.header = f.stored_header;
    f.header_known = f.space_reckoned = false;
}

void cf_cache_doubt(cf_tie_record& f) {
    // Only a large, extended layout without a snapshot keeps its nodes until the next header can
    // be compared; the others start afresh.
    if (!f.layout.large || !f.layout.extended || f.snapshot) return cf_cache_forget(f);
    f.seen_under = f.header;
    f.header_known = false;
}

void cf_cache_settle(cf_tie_record& f) {
    // Needs the header freshly read. An equal one means that the nodes kept still hold; any
    // difference drops them all.
    if (f.seen_under && *f.seen_under != f.header) cf_nodes_forget(f);
    f.seen_under.reset();
}

} // namespace zalvor
