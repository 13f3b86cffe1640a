// The index from keys to components: a trie with a node for each hexadecimal digit. The first component's key is the
// header's index_base, and the others count on from there. Dropping the first component raises index_base, so that no
// other key has to change.
//
// During a transaction the nodes and blocks that the snapshot shares are neither changed nor freed.
#pragma once

#include "files/component/engine/cf_file.h"

namespace zalvor {

constexpr unsigned cf_digit_bits = 4, cf_deepest_index = 8;

// A component has height 0, the nodes that lead to it 1, 2 and so on; a place is named by the lowest key under it.
struct cf_index_place {
    std::uint64_t key;
    unsigned height = 0;

    cf_index_place child(unsigned digit) const {
        return {key + (std::uint64_t(digit) << cf_digit_bits * (height - 1)), height - 1};
    }
};

file_offset cf_index_find(cf_tie_record& f, const cf_header& header, cf_index_place place); // 0: nothing is there
file_offset& cf_index_slot(cf_tie_record& f, cf_index_place place); // to be changed; the index grows as it must
void cf_index_remove(cf_tie_record& f, std::uint64_t key);          // with the nodes that become empty
// Makes the trie as low as it can be after removals. This may lower index_base, and all keys with it. Never during a
// transaction: it changes nodes that the snapshot may share.
void cf_index_trim(cf_tie_record& f);

void cf_index_node_release(cf_tie_record& f, file_offset node);
bool cf_transaction_shared(cf_tie_record& f, cf_index_place place); // the snapshot has the same there

} // namespace zalvor
