// Rebuilds a damaged component file from the blocks whose checksums are right, wherever they lie. Only this is taken
// from its old structure: the numbers of the first and last component, from the index if all of it can be read and else
// from the header; and what lay where, which tells old values from current ones. No block that is kept is written over,
// so a rebuild that was stopped can be done again.
#include "codes/messages/general_messages.h"
#include "files/component/engine/cf_block.h"
#include "files/component/engine/cf_check.h"
#include "files/component/engine/cf_journal.h"
#include "files/component/engine/cf_space.h"
#include "memory/heap/long_work.h"

#include <algorithm>
#include <cstring>

namespace zalvor {

namespace {

enum class standing { current, replaced, unclear };

struct found_block {
    file_offset start, end;
    std::uint32_t number;
    std::uint64_t age;
    bool start_overwritten; // by a free node, or never written: the block was not in use
    standing is = standing::current;
};

cf_block_start start_in_trailer(const cf_tie_record& f, file_offset end) {
    std::uint8_t bytes[cf_largest_trailer];
    cf_file_read(f, end - f.layout.trailer(), bytes, f.layout.trailer());
    return cf_trailer_decode(bytes, f.layout).value_or(cf_trailer{}).start;
}

std::optional<found_block> block_ending_with(const cf_tie_record& f, file_offset place, const std::uint8_t* bytes) {
    const auto trailer = cf_trailer_decode(bytes, f.layout);
    if (!trailer) return {};
    const std::uint64_t length =
        cf_component_header_decode(trailer->start.data(), f.layout, f.header.architecture).length;
    const file_offset end = place + f.layout.trailer();
    if (length > end - f.layout.component_header()) return {};
    const file_offset start = end - length - f.layout.component_header();
    cf_block_start stored{};
    if (!cf_file_try_read(f, start, stored.data(), f.layout.node()) || !cf_block_verify(f, start, &trailer->start))
        return {};
    return found_block{start, end, trailer->number, f.header.sequence - trailer->sequence, stored != trailer->start};
}

// What looked like blocks inside of this one is its data: somebody has stored the bytes of a component file.
bool add_block(std::vector<found_block>& found, const found_block& block) {
    auto inner = found.end();
    while (inner != found.begin() && inner[-1].start > block.start) --inner;
    if (inner != found.begin() && inner[-1].end > block.start) return false;
    found.erase(inner, found.end());
    found.push_back(block);
    return true;
}

std::vector<found_block> scan_for_blocks(const cf_tie_record& f) {
    constexpr std::uint64_t piece = 128 * 1024;
    const std::uint64_t size = cf_file_size(f), trailer = f.layout.trailer();
    std::vector<found_block> found;
    byte_run bytes;
    for (file_offset from = f.header.length; from + trailer <= size;) {
        ws_work_on();
        bytes.resize(std::min(piece, size - from));
        cf_file_read(f, from, bytes.data(), bytes.size());
        std::size_t i = 0;
        while (i + trailer <= bytes.size()) {
            const auto block =
                bytes[i] == std::uint8_t(cf_trailer::marker) ? block_ending_with(f, from + i, &bytes[i]) : std::nullopt;
            i += block && add_block(found, *block) ? trailer : cf_offset_unit;
        }
        from += i;
    }
    return found;
}

// The blocks to which the index leads, in their order. False where it has gaps.
bool gather_blocks(cf_tie_record& f, file_offset at, unsigned height, std::vector<file_offset>& blocks, bool& ended) {
    if (at == 0) {
        ended = !blocks.empty();
        return true;
    }
    if (ended || blocks.size() > cf_file_size(f) / f.layout.node()) return false;
    if (height == 0) {
        blocks.push_back(at);
        return true;
    }
    const cf_index_node node = cf_index_node_at(f, at);
    return std::ranges::all_of(node,
                               [&](file_offset entry) { return gather_blocks(f, entry, height - 1, blocks, ended); });
}

// To lose a number is to lose the component.
void settle_numbers(cf_tie_record& f) {
    cf_header& h = f.header;
    std::vector<file_offset> blocks;
    try {
        bool ended = false;
        if (h.depth > cf_deepest_index || !gather_blocks(f, h.index_root, h.depth, blocks, ended)) blocks.clear();
    } catch (const apl_error& error) {
        if (error.number != err::file_damaged) throw;
        blocks.clear();
    }
    const auto first = blocks.empty() ? std::nullopt : cf_block_verify(f, blocks.front());
    const auto last = blocks.empty() ? std::nullopt : cf_block_verify(f, blocks.back());
    if (first && last && last->number - first->number == blocks.size() - 1 && last->number <= cf_last_component) {
        h.first = first->number;
        h.next = last->number + 1;
    }
    h.next = std::max(h.next, h.first);
    if (!cf_has_credible_count(f, h)) err_signal(err::limit, why::out_of_memory);
}

// Compares a whole block with what the old lists have in its place. If nothing there covers it, the index has lost it:
// it is current. Else it is an old value, or part of another component's bytes, and was replaced. But it is unclear
// where free space isn't known or the lists overlap, and where the component's current value is damaged, as after a
// power cut: then an old one is better than nothing.
standing standing_of(const found_block& b, const cf_findings& lists) {
    const auto above = std::ranges::upper_bound(lists.extents, b.start, {}, &cf_extent::start);
    const cf_extent& place = above[-1]; // the header is the first
    const bool named = place.kind == cf_extent::component && place.start == b.start;
    const bool newer_than_lists = std::int64_t(b.age) <= 0 && !b.start_overwritten;
    if (named || newer_than_lists) return standing::current;
    const bool inside = b.end <= place.end, overlapped = above != lists.extents.end() && above->start < place.end;
    if (lists.problems[cf_findings::free_space] || (inside && overlapped)) return standing::unclear;
    if (!inside) return standing::current;
    return std::ranges::binary_search(lists.damaged, b.number) ? standing::unclear : standing::replaced;
}

// A replaced value must not come back in place of a damaged one, nor may a later rebuild find it: it loses its marker.
// A file with components but no index comes from a rebuild that was stopped after this.
void remove_replaced(cf_tie_record& f, const cf_findings& lists, std::vector<found_block>& found) {
    constexpr std::uint64_t no_marker = 0;
    if (f.header.index_root == 0 && f.header.count() != 0) return;
    for (found_block& b : found) {
        b.is = standing_of(b, lists);
        if (b.is == standing::replaced) cf_file_write(f, b.end - f.layout.trailer(), &no_marker, f.layout.word());
    }
    std::erase_if(found, [](const found_block& b) { return b.is == standing::replaced; });
}

// After a power cut the header's counter may lag behind the newest blocks, whose age then reads as negative.
void keep_newest(const cf_header& header, std::vector<found_block>& found) {
    std::erase_if(found, [&](const found_block& b) {
        if (b.number == cf_access_matrix) return b.start_overwritten; // rights that are no longer in force, or not yet
        return b.number < header.first || b.number >= header.next;
    });
    std::ranges::sort(found, {}, [](const found_block& b) {
        const bool abandoned = b.start_overwritten && std::int64_t(b.age) <= 0; // its update was never committed
        return std::tuple(b.number, abandoned, std::int64_t(b.age), b.start_overwritten, ~b.start);
    });
    found.erase(std::unique(found.begin(), found.end(), [](auto& a, auto& b) { return a.number == b.number; }),
                found.end());
}

// Free space is what lies between the blocks. Where that is too small for a node, the block after it moves to the end.
void rebuild_free_space(cf_tie_record& f, std::vector<found_block>& blocks) {
    std::ranges::sort(blocks, {}, &found_block::start);
    std::vector<std::pair<file_offset, file_offset>> gaps;
    file_offset reached = f.header.length;
    const file_offset old_end = blocks.empty() ? reached : blocks.back().end;
    file_offset end = old_end;
    for (found_block& block : blocks) {
        if (block.start_overwritten)
            cf_file_write(f, block.start, start_in_trailer(f, block.end).data(), f.layout.node());
        if (block.start != reached && block.start - reached < f.layout.node()) {
            const std::uint64_t size = block.end - block.start;
            cf_file_copy(f, block.start, f, end, size);
            block.start = end;
            block.end = end += size;
            continue;
        }
        if (block.start != reached) gaps.emplace_back(reached, block.start);
        reached = block.end;
    }
    if (reached != old_end) gaps.emplace_back(reached, old_end);
    cf_free_space_init(f, end, gaps);
}

void rebuild_index(cf_tie_record& f, std::vector<found_block>& blocks) {
    cf_header& h = f.header;
    std::ranges::sort(blocks, {}, &found_block::number);
    auto block = blocks.begin();
    const auto block_for = [&](std::uint32_t number) {
        return block != blocks.end() && block->number == number ? block++->start
                                                                : cf_component_write_placeholder(f, number);
    };
    for (std::uint32_t number = h.first; number < h.next; ++number) {
        ws_work_on();
        const file_offset offset = block_for(number);
        cf_index_slot(f, {h.cf_component_key(number)}) = offset;
    }
    if (h.access_matrix != 0 || block != blocks.end()) h.access_matrix = block_for(cf_access_matrix);
    ++h.access_version;
}

} // namespace

std::vector<std::uint32_t> cf_rebuild(cf_tie_record& f) {
    cf_header& h = f.header;
    cf_findings lists = cf_check(f, cf_check_depth::structure);
    std::ranges::sort(lists.damaged);
    settle_numbers(f);
    std::vector<found_block> blocks = scan_for_blocks(f);
    remove_replaced(f, lists, blocks);
    keep_newest(h, blocks);
    std::vector<std::uint32_t> unclear;
    for (const found_block& block : blocks)
        if (block.is == standing::unclear) unclear.push_back(block.number);
    const std::uint64_t counted = h.sequence;
    for (const found_block& block : blocks) h.sequence = std::max(h.sequence, counted - block.age + 1);

    f.layout.journal = 0; // until the header is read again
    f.header_offset = h.transaction_copy = h.transaction = h.journal = h.index_root = h.depth = 0;
    h.index_base = 1;
    f.snapshot.reset();
    f.index_nodes = {};
    if (unclear.empty()) cf_header_write(f, h); // from here on all blocks that can be found are current
    const std::uint64_t limit = std::exchange(h.size_limit, 0);
    rebuild_free_space(f, blocks);
    rebuild_index(f, blocks);
    h.size_limit = limit;
    f.stored_header = {};
    cf_commit(f);
    cf_cache_forget(f);
    return unclear;
}

} // namespace zalvor
