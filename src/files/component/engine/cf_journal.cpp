/*
 * Gathers what has changed in the cached nodes, the pending block starts and the header, and
 * writes it to the file as one commit. With a journal the update is encoded as a record, the
 * stored header is pointed at it, the parts are written in place and the pointer is cleared.
 * Recovery decodes and checks such a record and goes through the same last steps; as the parts are
 * whole values and not differences, writing them twice does no harm. Without a journal the parts
 * are written directly. After a commit the stored and the live header are equal and no shadows are
 * left.
 */
#include "files/component/engine/cf_journal.h"

#include "codes/messages/component_messages.h"
#include "files/component/engine/cf_block.h"
#include "files/component/engine/cf_checksum.h"
#include "files/component/engine/cf_space.h"

#include <algorithm>
#include <cstring>

namespace zalvor {

namespace {

constexpr std::uint32_t record_begins = 0xA0A0A0A0, record_ends = 0xBBBBBBBB, older_record = 0xAAAAAAAA;
// write_record refuses anything longer, because validation reads no more than this.
constexpr std::size_t longest_record = 12744;
constexpr unsigned count_bytes = 4, offset_bytes = 8;  // in both spans
// From syncs_update on, the changes are synced before the pointer to the record is cleared; from
// syncs_record on, the record is also synced before anything changes in place.
constexpr unsigned syncs_update = 2, syncs_record = 3; // levels

template <class Node> using placed = std::vector<std::pair<file_offset, Node>>;

// All that changes in place.
struct update {
    cf_header header;
    placed<cf_block_start> starts; // of new blocks: see pending_starts in cf_file.h
    placed<cf_index_node> index_nodes;
    placed<cf_free_node> free_nodes;
};

template <class Node> placed<Node> changed_nodes(const cf_cache<Node>& cache) {
    placed<Node> changed;
    // A node that was changed and then changed back equals its shadow and is left out. Each shadow
    // must have its node in the cache, or at() throws.
    for (const auto& [offset, shadow] : cache.shadows)
        if (const Node& node = cache.nodes.at(offset); node != shadow) changed.emplace_back(offset, node);
    return changed;
}

// Those of the update's parts that lie in the range.
void write_parts(cf_tie_record& f, const update& u, file_offset from = 0, file_offset to = UINT64_MAX) {
    // The starts go first because block_has_arrived takes a start that is in place as proof of a
    // whole block.
    for (const auto& [offset, start] : u.starts)
        if (offset >= from && offset < to) cf_file_write(f, offset, start.data(), f.layout.node());
    const auto write_nodes = [&](const auto& nodes) {
        // One buffer serves both kinds of node, so a free node may not encode to more than the
        // size of an index node.
        std::uint8_t bytes[sizeof(cf_index_node)];
        for (const auto& [offset, node] : nodes)
            if (offset >= from && offset < to) cf_file_write(f, offset, bytes, cf_node_encode(node, bytes, f.layout));
    };
    write_nodes(u.index_nodes);
    write_nodes(u.free_nodes);
}

// The record.

cf_layout widened(cf_layout layout) {
    layout.large = true;
    return layout;
}

std::size_t record_length(const cf_layout& layout, std::size_t index_nodes, std::size_t free_nodes) {
    constexpr std::size_t index_bytes = offset_bytes + sizeof(cf_index_node);
    // A free node takes 8 * 8 + 2 * 4 = 72 bytes: its offset, a key and two children for each of
    // the two trees, the chain, and two balances.
    constexpr std::size_t free_bytes = 8 * offset_bytes + 2 * count_bytes;
    return 4 * count_bytes + layout.header() + offset_bytes + layout.node() + index_nodes * index_bytes +
           free_nodes * free_bytes;
}

std::uint32_t checksum_of(const byte_run& record) {
    cf_checksum sum(cf_checksum::of_journal);
    sum.add(record.data(), record.size());
    return sum.stored();
}

void put_links(field_writer& out, std::uint64_t key, const cf_tree_links& links) {
    for (const std::uint64_t field : {key, links.child[0], links.child[1]}) out.put(field, offset_bytes);
    out.put(links.balance, count_bytes);
}

cf_tree_links take_links(field_reader& in) {
    // Braces make the three reads happen from left to right, which is the order that put_links
    // wrote them in. The key has been read by then.
    return {{in.take(offset_bytes), in.take(offset_bytes)}, unsigned(in.take(count_bytes))};
}

byte_run encode_record(const cf_layout& layout, const update& u) {
    byte_run record(record_length(layout, u.index_nodes.size(), u.free_nodes.size()));
    field_writer out(record.data(), layout.swapped);
    for (const std::size_t field : {std::size_t(record_begins), u.index_nodes.size(), u.free_nodes.size()})
        out.put(field, count_bytes);
    const cf_header_bytes header = cf_header_encode(u.header, widened(layout));
    out.put(std::span(header).first(layout.header()));
    // The room for a block is there even when the update has none; offset 0 then says so.
    const auto [block, start] = u.starts.empty() ? std::pair<file_offset, cf_block_start>() : u.starts.front();
    out.put(block, offset_bytes);
    out.put(std::span(start).first(layout.node()));
    for (const auto& [offset, node] : u.index_nodes) {
        out.put(offset, offset_bytes);
        for (const file_offset entry : node) out.put(entry, offset_bytes);
    }
    for (const auto& [offset, node] : u.free_nodes) {
        out.put(offset, offset_bytes);
        put_links(out, offset, node.by_offset);
        put_links(out, node.size, node.by_size);
        out.put(node.chain, offset_bytes);
    }
    out.put(record_ends, count_bytes);
    return record;
}

std::optional<update> decode_record(const cf_tie_record& f, const byte_run& record) {
    field_reader in(record.data() + count_bytes, f.layout.swapped);
    update u;
    u.index_nodes.resize(in.take(count_bytes));
    u.free_nodes.resize(in.take(count_bytes));
    cf_header_bytes header = cf_header_encode(f.header, widened(f.layout)); // a small span records only a part of it
    std::memcpy(header.data(), in.skip(f.layout.header()), f.layout.header());
    u.header = cf_header_decode(header, widened(f.layout));

    bool valid = u.header.magic == cf_magic && u.header.variant == f.header.variant &&
                 u.header.length >= f.layout.least_header() && u.header.length <= f.layout.header();
    const auto check = [&](file_offset offset) {
        // Nothing that the update speaks of may begin beyond its own record. A bad offset just
        // clears the flag, and decoding goes on to the end.
        valid &= offset == 0 || (cf_is_block_offset(f, offset) && offset <= f.header.journal);
        return offset;
    };
    const auto take_place = [&] {
        const file_offset offset = check(in.take(offset_bytes));
        valid &= offset != 0;
        return offset;
    };
    const file_offset block = check(in.take(offset_bytes));
    cf_block_start start{};
    std::memcpy(start.data(), in.skip(f.layout.node()), f.layout.node());
    if (block != 0) u.starts.emplace_back(block, start);
    for (auto& [offset, node] : u.index_nodes) {
        offset = take_place();
        for (file_offset& entry : node) entry = check(in.take(offset_bytes));
    }
    for (auto& [offset, node] : u.free_nodes) {
        offset = take_place();
        // This is the key of the tree by offset, which repeats the offset just read.
        in.skip(offset_bytes);
        node.by_offset = take_links(in);
        // In the record the links by offset come before the size, so they were taken beforehand
        // and are passed through here.
        node = {in.take(offset_bytes), node.by_offset, take_links(in), in.take(offset_bytes)};
        for (const cf_tree_links& links : {node.by_offset, node.by_size}) std::ranges::for_each(links.child, check);
        if (node.chain != cf_free_node::chained) check(node.chain);
    }
    return valid && in.take(count_bytes) == record_ends ? std::optional(u) : std::nullopt;
}

// Asks the stored header, as a length changed by the running update is not in the file yet.
bool has_checksum_field(const cf_tie_record& f) { return f.stored_header.length > f.layout.least_header(); }

// After a power cut the record may be on the disk without the block that it speaks of. But a block whose start is in
// place was whole, even if it is a damaged one that was being moved: the start is the first thing to be applied.
bool block_has_arrived(const cf_tie_record& f, const update& u) {
    if (u.starts.empty() || !f.layout.checksums) return true;
    const auto& [block, start] = u.starts.front();
    cf_block_start stored{};
    // The header copy that begins a transaction has no checksum to verify and is accepted as it
    // is.
    return block == u.header.transaction_copy ||
           (cf_file_try_read(f, block, stored.data(), f.layout.node()) && stored == start) ||
           cf_block_verify(f, block, &start);
}

std::optional<update> cf_journal_validate(const cf_tie_record& f) {
    byte_run record(longest_record);
    if (!cf_is_block_offset(f, f.header.journal) || f.header.journal > cf_file_size(f)) return {};
    const std::int64_t count = os_read_at(f.file, record.data(), record.size(), f.header.journal);
    if (count < 0) cf_system_error(f, err::file_damaged, why::unable_to_read_file); // it may yet be a good one
    field_reader in(record.data(), f.layout.swapped);
    const std::uint64_t marker = in.take(count_bytes), index_nodes = in.take(count_bytes);
    // Returning nothing instead would make cf_journal_recover clear the pointer and so lose the
    // update.
    if (marker == older_record) cf_error(f, err::file_access, why::incompatible_journal_detected);
    const std::size_t length = record_length(f.layout, index_nodes, in.take(count_bytes));
    // A record cut short by the end of the file is turned down here. This also bounds both node
    // counts before decode_record makes room for them.
    if (marker != record_begins || length > std::size_t(count)) return {};
    record.resize(length);
    if (has_checksum_field(f) && checksum_of(record) != f.header.journal_checksum) return {};
    const std::optional<update> u = decode_record(f, record);
    return u && block_has_arrived(f, *u) ? u : std::nullopt;
}

// The fields from the journal's offset to its checksum, in one write. Those between keep the values of `header`.
void write_journal_fields(cf_tie_record& f, const cf_header& header) {
    const cf_header_bytes bytes = cf_header_encode(header, f.layout);
    const std::size_t from = f.layout.short_header();
    // A header that ends before the checksum field must not be written past its end.
    const std::size_t to =
        std::min<std::size_t>(f.layout.least_header() + sizeof header.journal_checksum, header.length);
    cf_file_write(f, f.header_offset + from, &bytes[from], to - from);
}

// A full file must still take the updates that make room in it: only those that grow it answer for their record.
void write_record(cf_tie_record& f, update& u, cf_size_limit rule) {
    // Encoded before the journal fields are set below, so the record doesn't hold its own offset
    // or checksum.
    const byte_run record = encode_record(f.layout, u);
    // The greater of the two tails keeps the record clear of what is in use before the update as
    // well as after it. One node's length is left free for the free node at the tail.
    const file_offset tail = std::max(u.header.tail, f.stored_tail), place = tail + f.layout.node();
    const bool grows = f.stored_tail != 0 && u.header.tail > f.stored_tail;
    const bool limited = grows && rule == cf_size_limit::holds && f.layout.large && u.header.size_limit != 0;
    const file_offset limit = limited ? u.header.size_limit : f.layout.end_of_space() - f.layout.node();
    // The record has room for one block start. The place is compared with the limit first, since
    // the unsigned difference would wrap around if the place lay beyond it.
    if (record.size() > longest_record || u.starts.size() > 1 || place > limit || limit - place < record.size())
        cf_error(f, err::file_full, why::unable_to_write_journal);
    cf_file_write(f, place, record.data(), record.size());

    f.stored_tail = 0; // from here on the update may count: if it fails, the file isn't cut back to its old length
    // Starts from the stored header, so that the file keeps its old state, apart from the pointer
    // and the checksum, until the record is applied.
    cf_header pointing = f.stored_header;
    u.header.journal = pointing.journal = place;
    u.header.journal_checksum = pointing.journal_checksum = checksum_of(record);
    write_journal_fields(f, pointing);
    if (f.layout.journal >= syncs_record) cf_file_sync(f);
}

void apply_journaled(cf_tie_record& f, update& u, bool synced) {
    // The header goes out with the journal's offset still in it, and the pointer is cleared last.
    // If this stops anywhere before that, the next lock finds the pointer and applies the whole
    // record again. Clearing it before the sync could leave a disk with neither the pointer nor
    // all the changes.
    write_parts(f, u);
    cf_header_write(f, u.header);
    if (synced) cf_file_sync(f);
    u.header.journal = 0;
    write_journal_fields(f, u.header);
}

void cf_journal_commit(cf_tie_record& f, update& u, cf_size_limit limit) {
    write_record(f, u, limit);
    apply_journaled(f, u, f.layout.journal >= syncs_update);
}

// Without a journal. What makes the file longer comes first: when the disk is full, nothing has been changed.
void cf_flush(cf_tie_record& f, const update& u) {
    // With a stored tail of 4096 the first pass writes what begins at 4097 or later, and the
    // second the rest, with the node at the tail itself. When the stored tail is 0 the second pass
    // writes everything.
    const file_offset old_end = f.stored_tail ? f.stored_tail + 1 : UINT64_MAX;
    write_parts(f, u, old_end);
    f.stored_tail = 0;
    write_parts(f, u, 0, old_end);
    if (u.header != f.stored_header) cf_header_write(f, u.header);
}

} // namespace

void cf_commit(cf_tie_record& f, cf_size_limit limit) {
    if (!cf_has_changes(f)) return;
    if (f.layout.extended) {
        f.header.tail = cf_tail(f);
        ++f.header.sequence; // so that every commit changes the header
    }
    update u{f.header, f.pending_starts, changed_nodes(f.index_nodes), changed_nodes(f.free_nodes)};
    if (f.layout.journal == 0)
        cf_flush(f, u);
    else
        cf_journal_commit(f, u, limit);
    // Taken back from the update, because writing the record changed the journal fields there. If
    // a write throws, this isn't reached: the changes still count as pending, and cf_lock drops
    // them when it unlocks.
    f.stored_header = f.header = u.header;
    f.index_nodes.shadows.clear();
    f.free_nodes.shadows.clear();
    f.pending_starts.clear();
    f.near_pages.clear();
    if (f.layout.journal != 0 && f.header.size_limit != 0 && cf_file_size(f) > f.header.size_limit)
        os_set_file_size(f.file, std::int64_t(f.header.tail + f.layout.node())); // the record lay beyond the limit
}

void cf_journal_recover(cf_tie_record& f) {
    if (std::optional<update> u = cf_journal_validate(f)) {
        // The recorded header was encoded without these two. With them, the pointer stays set
        // while the record is applied, so a recovery that is interrupted can be repeated.
        u->header.journal = f.header.journal;
        u->header.journal_checksum = f.header.journal_checksum;
        apply_journaled(f, *u, true);
    } else {
        // Nothing of a record that fails validation is applied.
        f.header.journal = 0;
        write_journal_fields(f, f.header);
    }
    // Cached nodes may date from before the update. The header has to be read again too, which
    // cf_lock does after each recovery.
    cf_cache_forget(f);
}

void cf_update_mark(cf_tie_record& f) {
    constexpr std::uint32_t mark = 0xFFFFFFFF;
    // A checksum other than 0 is already a mark: a journaled commit leaves that of its record
    // behind. So this writes and syncs once, and later updates pass by.
    if (f.layout.journal == 0 || f.header.journal_checksum != 0 || !has_checksum_field(f)) return;
    f.header.journal_checksum = mark;
    write_journal_fields(f, f.header);
    cf_file_sync(f);
    // Keeps the stored header equal to what is now in the file, since write_record builds the next
    // header from it.
    f.stored_header.journal_checksum = mark;
}

} // namespace zalvor
