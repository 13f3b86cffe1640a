#include "files/component/engine/cf_rearrange.h"

#include "codes/messages/component_messages.h"
#include "files/component/engine/cf_block.h"
#include "files/component/engine/cf_check.h"
#include "files/component/engine/cf_journal.h"
#include "files/component/engine/cf_space.h"
#include "memory/heap/long_work.h"

#include <algorithm>

namespace zalvor {

namespace {

// Blocks can be moved only when every byte of the file is accounted for.
std::vector<cf_extent> extents_of(cf_tie_record& f) {
    cf_findings found = cf_check(f, cf_check_depth::structure);
    found.problems.reset(cf_findings::depth);
    if (!found.sound()) cf_error(f, err::file_damaged, why::unable_to_compact_file);
    return std::move(found.extents);
}

bool is_in_use(const cf_extent& block) {
    return block.kind == cf_extent::component || block.kind == cf_extent::index_node;
}

file_offset& pointer_to(cf_tie_record& f, const cf_extent& block) {
    return block.number == cf_access_matrix ? f.header.access_matrix : cf_index_slot(f, block.place);
}

// The size limit does not hold for the room that a move borrows.
void move_block(cf_tie_record& f, const cf_extent& block, file_offset target) {
    ws_work_on();
    const std::uint64_t size = block.end - block.start, limit = std::exchange(f.header.size_limit, 0);
    cf_space_take(f, target, size);
    f.header.size_limit = limit;
    pointer_to(f, block) = target;
    if (block.kind == cf_extent::index_node) {
        cf_cache_new(f.index_nodes, target, cf_index_node_at(f, block.start));
        cf_index_node_release(f, block.start);
    } else {
        cf_block_copy(f, block.start, f, target, size);
        cf_space_release(f, block.start, size);
    }
    cf_commit(f, cf_size_limit::lifted);
}

// Clears old trailers away: a rebuild finds components by their trailers, and would find those in free space, too.
void cf_free_blocks_clear(cf_tie_record& f, const std::vector<cf_extent>& extents) {
    constexpr std::uint64_t piece = 1 << 16;
    const byte_run zeros(piece);
    const file_offset tail = cf_tail(f);
    cf_file_cut(f, tail);
    for (const cf_extent& block : extents) {
        if (block.kind != cf_extent::free_block || block.start == tail) continue;
        for (file_offset at = block.start + f.layout.node(); at < block.end; at += piece) {
            ws_work_on();
            cf_file_write(f, at, zeros.data(), std::min(piece, block.end - at));
        }
    }
    if (f.layout.syncs_updates()) cf_file_sync(f);
}

// One that has its trailer from an earlier attempt is left alone. One that was lost has no time; its new block has none
// either, so it stays lost.
void cf_component_rechecksum(cf_tie_record& f, const cf_extent& block) {
    const cf_stamp stamp = cf_component_information(f, block.start).stamp;
    if (const auto trailer = cf_block_verify(f, block.start); trailer && trailer->number == block.number) return;
    temp_entry value{pock_empty_numeric()};
    if (const std::uint32_t error = stamp.seconds ? err_guard([&] { cf_component_read(f, block.start, value); }) : 0)
        cf_error(f, error, why::components_not_read_while_adding_checksums);
    const file_offset target =
        cf_component_write_new(f, value, {.number = block.number, .stamp = stamp, .force_trailer = true});
    pointer_to(f, block) = target;
    cf_space_release(f, block.start, block.end - block.start);
    cf_commit(f);
}

void add_checksums(cf_tie_record& f) {
    const std::vector<cf_extent> extents = extents_of(f);
    cf_free_blocks_clear(f, extents);
    for (const cf_extent& block : extents)
        if (block.kind == cf_extent::component) cf_component_rechecksum(f, block);
}

void remove_checksums(cf_tie_record& f, const std::vector<cf_extent>& extents) {
    constexpr std::uint64_t no_marker = 0;
    cf_free_blocks_clear(f, extents);
    for (const cf_extent& block : extents) {
        ws_work_on();
        if (block.kind == cf_extent::component)
            cf_file_write(f, block.end - f.layout.full_trailer(), &no_marker, f.layout.word());
    }
}

// One write of the header alone, with nothing under way: it needs no journal, and could not change its rules in one.
void switch_variant(cf_tie_record& f, cf_properties wanted, bool extended_by_choice) {
    const bool synced = std::max(wanted.journal, f.layout.journal) > 1;
    if (synced) cf_file_sync(f);
    f.header.variant = cf_variant_encode(wanted);
    f.header.extension = extended_by_choice ? cf_header::extended_by_choice : 0;
    f.header.transaction_type = wanted.transactions;
    if (f.layout.extended) f.header.tail = cf_tail(f);
    cf_header_write(f, f.header);
    if (synced) cf_file_sync(f);
    f.stored_header = f.header;
    static_cast<cf_properties&>(f.layout) = wanted;
}

void grow_header(cf_tie_record& f, std::uint64_t length) {
    for (const cf_extent& block : extents_of(f))
        if (is_in_use(block) && block.start < length + f.layout.node()) move_block(f, block, cf_tail(f));
    cf_space_take(f, f.header.length, length - f.header.length);
    // Journals and checksums imply a long header. Where the file has neither yet, this flag tells of it.
    if (!f.layout.extended) f.header.extension |= cf_header::extended_by_choice;
    f.header.length = length;
    f.layout.extended = true;
    cf_commit(f, cf_size_limit::lifted);
}

void shrink_header(cf_tie_record& f) {
    const std::uint64_t old_length = f.header.length, length = f.layout.short_header();
    cf_header_bytes bytes = std::bit_cast<cf_header_bytes>(f.header);
    std::fill(bytes.begin() + offsetof(cf_header, journal), bytes.end(), 0);
    f.header = std::bit_cast<cf_header>(bytes);
    f.header.extension = 0;
    f.header.length = length;
    f.layout.extended = false;
    cf_space_release(f, length, old_length - length);
    cf_commit(f);
}

} // namespace

// A block that does not fit into the first hole goes to the end, which makes the hole large enough for the next pass.
void cf_compact(cf_tie_record& f) {
    const auto first_hole = [&] { return cf_tree_extreme(f, cf_tree_links::left); };
    while (first_hole() != cf_tail(f))
        for (const cf_extent& block : extents_of(f)) {
            const file_offset hole = first_hole();
            if (is_in_use(block) && block.start > hole)
                move_block(f, block, cf_space_fits(f, hole, block.end - block.start) ? hole : cf_tail(f));
        }
    cf_file_cut(f, cf_tail(f));
}

void cf_header_resize(cf_tie_record& f, bool extended) {
    cf_layout wanted = f.layout;
    wanted.extended = extended;
    if (wanted.header() > f.header.length) grow_header(f, wanted.header());
    if (wanted.header() < f.header.length) shrink_header(f);
}

void cf_variant_apply(cf_tie_record& f, cf_properties wanted) {
    const cf_properties old = f.layout;
    if (wanted == old) return;
    const bool extended = wanted.journal != 0 || wanted.checksums;
    if (extended) cf_header_resize(f, true);
    if (wanted.checksums && !old.checksums) add_checksums(f);
    const auto with_trailers = old.checksums && !wanted.checksums ? extents_of(f) : std::vector<cf_extent>();
    // The header is still long. Without journals and checksums only a flag can tell that, until it is resized below.
    switch_variant(f, wanted, !extended);
    if (!with_trailers.empty()) remove_checksums(f, with_trailers);
    if (!extended) cf_header_resize(f, false);
}

} // namespace zalvor
