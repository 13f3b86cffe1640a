/*
 * Goes through the structures of a component file, lists the stretch of bytes that each of them
 * takes up, then sorts the stretches and tests whether they cover the file without gap or overlap.
 * The walks of the index, the snapshot and the two free trees share one set of findings. A failed
 * `require` in a guarded walk becomes a noted problem, so that one damaged structure does not end
 * the check. The accounting comes last, since it needs what all the walks have recorded.
 */
#include "files/component/engine/cf_check.h"

#include "codes/messages/component_messages.h"
#include "files/component/engine/cf_block.h"
#include "files/component/engine/cf_space.h"
#include "files/component/engine/cf_xa.h"
#include "memory/heap/long_work.h"

#include <algorithm>
#include <unordered_set>

namespace zalvor {

namespace {

using enum cf_tree_links::side;

class file_check {
  public:
    file_check(cf_tie_record& f, cf_check_depth depth)
        : f(f), verifies(f.layout.checksums && depth == cf_check_depth::contents), size(cf_file_size(f)) {}

    cf_findings run() {
        if (f.layout.journal != 0) guarded(cf_findings::free_space, [&] { require(cf_tail(f) == f.header.tail); });
        record({f.header_offset, f.header_offset + f.header.length, cf_extent::header});
        if (cf_is_external(f)) {
            guarded(cf_findings::index, [&] { walk_external(); });
        } else {
            if (!f.snapshot && f.header.depth != least_depth()) note(cf_findings::depth);
            walk_state(f.header);
        }
        if (f.snapshot) {
            record({0, f.snapshot->length, cf_extent::old_header});
            walk_state(*f.snapshot);
        }
        guarded(cf_findings::free_space, [&] { walk_tree(cf_extent::free_block, f.header.free_by_offset); });
        guarded(cf_findings::free_space, [&] { walk_tree(cf_extent::free_by_size, f.header.free_by_size); });
        // Another user may have altered the file between two reads. Extents from different states
        // could show gaps and overlaps that no state had, so they are not accounted for then.
        if (f.concurrent && changed_meanwhile())
            note(cf_findings::changed_meanwhile);
        else
            account_for_space();
        return std::move(found);
    }

  private:
    void note(cf_findings::problem problem) { found.problems.set(problem); }
    void record(const cf_extent& extent) { found.extents.push_back(extent); }
    void require(bool condition) const {
        if (!condition) cf_error(f, err::file_damaged, why::unable_to_read_file);
    }
    void require_offset(file_offset offset) const {
        require(cf_is_block_offset(f, offset) && offset < size && (f.layout.journal == 0 || offset <= f.header.tail));
    }
    bool guarded(cf_findings::problem problem, auto&& walk) {
        try {
            walk();
            return true;
        } catch (const apl_error& error) {
            if (error.number != err::file_damaged) throw;
            note(problem);
            return false;
        }
    }

    unsigned least_depth() const {
        if (f.header.count() == 0) return 0;
        // Rounds the bits of the highest key up to whole digits. With digits of 4 bits, key 15
        // needs one level and key 16, five bits wide, needs (5 + 3) / 4 = 2. A lone key 0 has no
        // bits, hence the least of 1.
        return std::max<unsigned>(
            1, (std::bit_width(f.header.cf_component_key(f.header.next) - 1) + cf_digit_bits - 1) / cf_digit_bits);
    }

    bool changed_meanwhile() {
        const cf_header before = f.header;
        // Overwrites the header in the tie record, so the walks must be over by now.
        cf_header_read(f);
        return cf_file_size(f) != size || f.header != before;
    }

    // The index. That of the snapshot is only followed where it has something of its own.

    bool is_live(const cf_header& header) const { return &header == &f.header; }

    void check_component(const cf_header& header, file_offset block, std::uint32_t number, cf_index_place place) {
        ws_work_on();
        std::optional<std::uint64_t> bytes;
        if (guarded(cf_findings::index, [&] { require_offset(block); })) {
            const auto verified = verifies ? cf_block_verify(f, block) : std::nullopt;
            // Where the checksum fails, the length in the block's header still serves for the
            // extent, and failing that the size of one node.
            bytes = verified ? verified->size : cf_component_size(f, block);
            const auto kind = is_live(header) ? cf_extent::component : cf_extent::old_component;
            record({block, block + bytes.value_or(f.layout.node()), kind, number, place});
            // An intact block under the wrong number fails too: the block of component 7, reached
            // through the entry for 9, makes 9 damaged.
            if (verifies ? verified && verified->number == number : bytes.has_value()) return;
            note(f.layout.checksums ? cf_findings::checksums : cf_findings::index);
        }
        if (is_live(header)) found.damaged.push_back(number);
    }

    void note_missing(const cf_header& header, cf_index_place place) {
        // An entry of height h stands for 2^(digit bits × h) keys. Only those from index_base up
        // to the key of `next` belong to components, so an empty entry wholly outside that range
        // notes nothing.
        const std::uint64_t keys = std::uint64_t(1) << cf_digit_bits * place.height;
        const std::uint64_t end = std::min(place.key + keys, header.cf_component_key(header.next));
        if (!is_live(header)) return; // the end of a transaction empties its snapshot bit by bit
        for (std::uint64_t key = std::max<std::uint64_t>(place.key, header.index_base); key < end; ++key) {
            ws_work_on();
            note(cf_findings::index);
            found.damaged.push_back(number_of(header, key));
        }
    }

    static std::uint32_t number_of(const cf_header& header, std::uint64_t key) {
        return std::uint32_t(key - header.index_base + header.first);
    }

    void walk_index(const cf_header& header, file_offset at, cf_index_place place) {
        if (at == 0) return note_missing(header, place);
        // The live index has the same offset at this place, so the whole subtree is shared and is
        // left to the live walk.
        if (!is_live(header) && at == cf_index_find(f, f.header, place)) return;
        if (place.height == 0) {
            if (place.key < header.index_base || place.key >= header.cf_component_key(header.next))
                return note(cf_findings::index);
            return check_component(header, at, number_of(header, place.key), place);
        }
        cf_index_node node;
        const bool readable = guarded(cf_findings::index, [&] {
            require_offset(at);
            // A node met before, through a loop or a second parent, counts as unreadable, which
            // also ends the recursion. In the live index its keys are then told as damaged.
            require(visited.insert(at).second);
            node = cf_index_node_at(f, at);
        });
        if (!readable) return note_missing(header, place);
        const auto kind = is_live(header) ? cf_extent::index_node : cf_extent::old_index_node;
        record({at, at + f.layout.index_node(), kind, 0, place});
        for (unsigned digit = 0; digit < node.size(); ++digit) walk_index(header, node[digit], place.child(digit));
    }

    void walk_state(const cf_header& header) {
        if (header.access_matrix != 0 && (is_live(header) || header.access_matrix != f.header.access_matrix))
            check_component(header, header.access_matrix, cf_access_matrix, {});
        if (header.depth > cf_deepest_index || header.next < header.first) return note(cf_findings::index);
        // Must come before the index is walked: note_missing adds an entry for each missing key,
        // and a damaged `next` could make that billions.
        if (!cf_has_credible_count(f, header)) return note(cf_findings::index);
        if (header.depth == 0 && header.index_root != 0) note(cf_findings::index);
        // How many keys an index of this depth can hold. With depth 0 that is none, so all
        // components fall to the last call as missing.
        const std::uint64_t reach = header.depth == 0 ? 0 : std::uint64_t(1) << cf_digit_bits * header.depth;
        if (reach != 0) guarded(cf_findings::index, [&] { walk_index(header, header.index_root, {0, header.depth}); });
        note_missing(header, {reach, cf_deepest_index + 1}); // components whose keys lie beyond the index
    }

    void walk_external() {
        cf_xa_walk(f, f.header.index_root, [&](file_offset block, std::uint64_t bytes, bool leaf) {
            record({block, block + bytes, leaf ? cf_extent::component : cf_extent::index_node});
        });
    }

    // The free trees. Answers the height; keys lie strictly between the bounds.
    unsigned walk_tree(cf_extent::kind_type kind, file_offset at, std::uint64_t low = 0,
                       std::uint64_t high = UINT64_MAX, unsigned depth = 0) {
        // Bounds the recursion on damaged links. A tree as evenly balanced as is required here
        // would need more than 10^13 blocks to grow past 64 levels.
        constexpr unsigned deepest = 64;
        if (at == 0) return 0;
        const bool by_size = kind == cf_extent::free_by_size;
        const cf_free_node node = record_free_block(kind, at);
        const cf_tree_links& links = by_size ? node.by_size : node.by_offset;
        const std::uint64_t key = by_size ? node.size : at;
        // The open interval narrows with each step down, so a link back to an ancestor fails here.
        // Equal sizes cannot both be keys; further blocks of a size hang in the chain of the
        // first.
        require(depth < deepest && key > low && key < high);
        if (by_size) walk_chain(at, node);
        const unsigned lower = walk_tree(kind, links.child[left], low, key, depth + 1);
        const unsigned upper = walk_tree(kind, links.child[right], key, high, depth + 1);
        require(lower <= upper + 1 && upper <= lower + 1);
        const auto heavier = lower > upper ? left : right;
        require(links.balance == (lower == upper ? even : heavier));
        return 1 + std::max(lower, upper);
    }

    cf_free_node record_free_block(cf_extent::kind_type kind, file_offset at) {
        ws_work_on();
        require_offset(at);
        const cf_free_node node = cf_free_node_at(f, at);
        // Compared with the space left after `at`, because at + size could wrap round for a
        // damaged size.
        require(node.size >= f.layout.node() && node.size <= f.layout.end_of_space() - at);
        record({at, at + node.size, kind});
        return node;
    }

    void walk_chain(file_offset before, const cf_free_node& head) {
        for (file_offset at = head.chain; at != 0;) {
            const cf_free_node node = record_free_block(cf_extent::free_by_size, at);
            // A chained block has its predecessor as left child and its successor as right. A loop
            // would bring a block back with another predecessor, so it fails here too.
            require(node.chain == cf_free_node::chained && node.by_size.child[left] == before &&
                    node.size == head.size);
            before = std::exchange(at, node.by_size.child[right]);
        }
    }

    void account_for_space() {
        std::vector<cf_extent>& all = found.extents;
        // At the same start, the order of the kinds puts free_block just before free_by_size,
        // which makes twins neighbours.
        std::ranges::sort(all, {}, [](const cf_extent& e) { return std::pair(e.start, e.kind); });
        const auto twins = [&](std::size_t i) { // a free block as each tree has it
            return i < all.size() - 1 && all[i].kind == cf_extent::free_block &&
                   all[i + 1].kind == cf_extent::free_by_size && all[i].start == all[i + 1].start;
        };
        file_offset reached = 0;
        for (std::size_t i = 0; i < all.size(); ++i) {
            if (all[i].kind == cf_extent::free_by_size) {
                // For i = 0 the index wraps to the largest value, and `twins` answers false.
                if (!twins(i - 1)) note(cf_findings::free_space);
                continue;
            }
            if (all[i].kind == cf_extent::free_block && !twins(i)) note(cf_findings::free_space);
            // `reached` is the end of what is covered so far. After 0 to 100, a start at 80 is an
            // overlap and one at 120 leaves a gap.
            if (all[i].start != reached)
                note(all[i].start < reached ? cf_findings::overlap : cf_findings::unaccounted_space);
            reached = std::max(reached, all[i].end);
        }
        if (reached != f.layout.end_of_space()) note(cf_findings::unaccounted_space);
        std::erase_if(all, [](const cf_extent& e) { return e.kind == cf_extent::free_by_size; });
    }

    cf_tie_record& f;
    const bool verifies;
    const std::uint64_t size;
    cf_findings found;
    std::unordered_set<file_offset> visited; // nodes of the index
};

} // namespace

cf_findings cf_check(cf_tie_record& f, cf_check_depth depth) { return file_check(f, depth).run(); }

bool cf_has_credible_count(const cf_tie_record& f, const cf_header& header) {
    constexpr file_offset beyond_all_disks = file_offset(1) << 48;
    // The bound takes each component to fill at least one node's space. A tail of 2^48 or more is
    // ignored as damaged, since it would let nearly any count pass.
    const file_offset once = header.tail < beyond_all_disks ? header.tail : 0; // the end may have been cut off
    return header.count() <= std::max(cf_file_size(f), once) / f.layout.node();
}

} // namespace zalvor
