/*
 * Finds, sets and removes the file offsets kept under a key, going down from the root by one digit
 * of the key at each height. Lookups take a header, so the same walk serves the live state and the
 * snapshot. Changes go through cf_index_slot, which grows the trie, makes missing nodes and copies
 * shared ones on the way. They land in the cache and in f.header, and a commit takes them to the
 * file.
 */
#include "files/component/engine/cf_index.h"

#include "codes/messages/component_messages.h"
#include "files/component/engine/cf_space.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr cf_index_node empty_node{};

// Of the entry that leads towards the key in a node of that height.
unsigned digit_of(std::uint64_t key, unsigned height) {
    // For key 0x2A5 this gives 2 at height 3, 0xA at height 2 and 5 at height 1.
    return (key >> cf_digit_bits * (height - 1)) % empty_node.size();
}

bool reaches(const cf_tie_record& f, const cf_header& header, std::uint64_t key) {
    if (header.depth > cf_deepest_index) cf_error(f, err::file_damaged, why::damaged_component_tree);
    return header.depth != 0 && key >> cf_digit_bits * header.depth == 0;
}

file_offset cf_index_node_new(cf_tie_record& f, const cf_index_node& entries) {
    const file_offset node = cf_space_alloc(f, f.layout.index_node());
    cf_cache_new(f.index_nodes, node, entries);
    return node;
}

void cf_index_grow(cf_tie_record& f, std::uint64_t key) {
    // Keys already there have 0 as their new highest digit, so the old root becomes entry 0 of the
    // new one.
    for (; !reaches(f, f.header, key); ++f.header.depth)
        if (f.header.index_root != 0) f.header.index_root = cf_index_node_new(f, {f.header.index_root});
}

} // namespace

file_offset cf_index_find(cf_tie_record& f, const cf_header& header, cf_index_place place) {
    if (!reaches(f, header, place.key) || place.height > header.depth) return 0;
    file_offset at = header.index_root;
    for (unsigned height = header.depth; height > place.height && at != 0; --height)
        at = cf_index_node_at(f, at)[digit_of(place.key, height)];
    return at;
}

bool cf_transaction_shared(cf_tie_record& f, cf_index_place place) {
    return f.snapshot && cf_index_find(f, *f.snapshot, place) == cf_index_find(f, f.header, place);
}

file_offset& cf_index_slot(cf_tie_record& f, cf_index_place place) {
    cf_index_grow(f, place.key);
    file_offset* entry = &f.header.index_root;
    for (unsigned height = f.header.depth; height > place.height; --height) {
        // A copied node still points at children that the snapshot shares, so each of them is
        // copied in its turn further down. The old node isn't released: the snapshot still leads
        // to it.
        if (*entry == 0)
            *entry = cf_index_node_new(f, empty_node);
        else if (cf_transaction_shared(f, {place.key, height}))
            *entry = cf_index_node_new(f, cf_index_node_at(f, *entry));
        entry = &cf_index_node_to_change(f, *entry)[digit_of(place.key, height)];
    }
    return *entry;
}

void cf_index_node_release(cf_tie_record& f, file_offset node) {
    cf_cache_drop(f.index_nodes, node);
    cf_space_release(f, node, f.layout.index_node());
}

void cf_index_remove(cf_tie_record& f, std::uint64_t key) {
    cf_index_slot(f, {key}) = 0; // from here on no node on the way is the snapshot's, so each may be released
    // The first node with an entry left ends this, as those above it then have one too. The root
    // is left to cf_index_trim.
    for (unsigned height = 1; height < f.header.depth; ++height) {
        if (cf_index_node_at(f, cf_index_find(f, f.header, {key, height})) != empty_node) break;
        cf_index_node_release(f, std::exchange(cf_index_slot(f, {key, height}), 0));
    }
}

void cf_index_trim(cf_tie_record& f) {
    cf_header& h = f.header;
    while (h.index_root != 0 && reaches(f, h, 0)) {
        cf_index_node& root = cf_index_node_to_change(f, h.index_root);
        if (root == empty_node) {
            cf_index_node_release(f, std::exchange(h.index_root, 0));
            h.depth = 0;
            h.index_base = 1;
            return;
        }
        const auto first_used = std::ranges::find_if(root, [](file_offset entry) { return entry != 0; });
        // Say keys 0x35 and 0x37 are left at depth 2: entry 3 moves to 0, and index_base falls by
        // 48 from 0x35 to 5. The root, now with one entry, goes; at depth 1 the next round takes
        // off 5 more.
        h.index_base -= std::uint32_t(first_used - root.begin()) << cf_digit_bits * (h.depth - 1);
        std::rotate(root.begin(), first_used, root.end());
        if (h.depth == 1 || root != cf_index_node{root[0]}) return;
        cf_index_node_release(f, std::exchange(h.index_root, file_offset(root[0])));
        --h.depth;
    }
}

} // namespace zalvor
