// The free space of a component file. Every free block is in a tree by offset, to find the neighbours of what is freed,
// and in a tree by size, to find the best fit. The last one, the tail, reaches to the end of the address space.
//
// An update takes the space for its data before it frees any: the file still needs what the update has freed.
#pragma once

#include "files/component/engine/cf_file.h"

namespace zalvor {

inline std::uint64_t cf_block_size(const cf_tie_record& f, std::uint64_t bytes) {
    return std::max<std::uint64_t>(bytes, f.layout.node());
}

file_offset cf_space_alloc(cf_tie_record& f, std::uint64_t bytes);
void cf_space_release(cf_tie_record& f, file_offset offset, std::uint64_t bytes);

// For space at the beginning of one particular free block. It must fill the block, or leave room for a node.
bool cf_space_fits(cf_tie_record& f, file_offset block, std::uint64_t bytes);
void cf_space_take(cf_tie_record& f, file_offset block, std::uint64_t bytes);

// Makes both trees anew. All is free from `tail` on, and before it nothing but the gaps, each a start and an end.
void cf_free_space_init(cf_tie_record& f, file_offset tail,
                        const std::vector<std::pair<file_offset, file_offset>>& gaps = {});

file_offset cf_tree_extreme(cf_tie_record& f, cf_tree_links::side side); // the lowest or the highest free block
inline file_offset cf_tail(cf_tie_record& f) { return cf_tree_extreme(f, cf_tree_links::right); }

} // namespace zalvor
