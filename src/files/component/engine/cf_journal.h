// How an update reaches the file. With a journal, all that it changes in place is first written as one record past the
// tail, where the last free block begins, and the header pointed at that. Whoever finds the pointer set completes the
// update.
//
// No update of a journaled file may write more than one block, or change more than a few dozen nodes.
#pragma once

#include "files/component/engine/cf_file.h"

namespace zalvor {

// Whether the journal's record must lie within the file's size limit. Where blocks only move it need not.
enum class cf_size_limit { holds, lifted };
void cf_commit(cf_tie_record& f,
               cf_size_limit limit = cf_size_limit::holds); // nothing happens when nothing has changed

// Completes the update that the header points at, or discards it if it had not been recorded whole.
void cf_journal_recover(cf_tie_record& f);

// Says in the header that the file has been updated, so that ⎕FCHK looks at it.
void cf_update_mark(cf_tie_record& f);

// Long work commits now and then.
inline void cf_commit_if_large(cf_tie_record& f) {
    constexpr std::size_t enough_nodes = 48;
    if (cf_nodes_in_change(f) >= enough_nodes) cf_commit(f);
}

} // namespace zalvor
