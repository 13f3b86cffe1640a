// What lies where in a component file, and whether all of it is accounted for; and how a checksummed file is rebuilt
// from its blocks alone.
#pragma once

#include "files/component/engine/cf_index.h"

#include <bitset>

namespace zalvor {

struct cf_extent {
    enum kind_type {
        header,
        component,
        index_node,
        free_block,
        free_by_size, // a free block once more, as the tree by size has it
        old_header,   // these three are of the snapshot, the state before a transaction
        old_component,
        old_index_node
    };
    file_offset start, end;
    kind_type kind;
    std::uint32_t number = 0; // of a component
    cf_index_place place{};

    bool of_snapshot() const { return kind >= old_header; }
};

struct cf_findings {
    // ⎕FCHK tells these as ¯1, ¯2 and so on. `depth`: the index has more levels than its components need.
    enum problem { free_space, index, checksums, unaccounted_space, overlap, changed_meanwhile, depth, problem_count };
    std::bitset<problem_count> problems;
    std::vector<std::uint32_t> damaged; // components
    std::vector<cf_extent> extents;     // in the order of the file; what two structures share is told once

    bool sound() const { return problems.none() && damaged.empty(); }
};

enum class cf_check_depth { structure, contents };
cf_findings cf_check(cf_tie_record& f, cf_check_depth depth);

std::vector<std::uint32_t> cf_rebuild(cf_tie_record& f); // the components that may have got an older value back

// False for a header that tells of more components than the file can ever have held.
bool cf_has_credible_count(const cf_tie_record& f, const cf_header& header);

} // namespace zalvor
