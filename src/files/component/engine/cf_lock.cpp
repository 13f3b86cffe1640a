#include "files/component/engine/cf_lock.h"

#include "codes/messages/component_messages.h"
#include "files/component/engine/cf_block.h"
#include "files/component/engine/cf_index.h"
#include "files/component/engine/cf_journal.h"
#include "files/component/engine/cf_space.h"
#include "files/component/lock_wait.h"
#include "memory/heap/long_work.h"
#include "runtime/files/file_names.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

bool has_journal(const cf_tie_record& f) { return f.layout.journal != 0 && f.header.journal != 0; }

// A journal in the first header comes before the copy: it is of the update that begins or ends the transaction.
void read_live_header(cf_tie_record& f) {
    f.header_offset = 0;
    f.snapshot.reset();
    cf_header_read(f);
    if (!f.layout.transactions || f.header.transaction_copy == 0 || f.frozen || has_journal(f)) return;
    f.snapshot = f.header;
    f.header_offset = f.header.transaction_copy;
    cf_header_read(f);
    if (f.header.variant != f.snapshot->variant || f.header.transaction_copy != f.header_offset)
        cf_error(f, err::file_damaged, why::unable_to_read_file_header);
}

void require_writable(const cf_tie_record& f) {
    constexpr std::uint32_t reasons[] = {0, why::file_opened_read_only, why::file_architecture_allows_only_reading,
                                         why::small_span_file_is_read_only};
    if (f.read_only) cf_error(f, err::file_access, why::file_opened_read_only);
    if (f.refusal != cf_read_only::no) cf_error(f, err::file_access, reasons[unsigned(f.refusal)]);
}

void check_frozen(const cf_tie_record& f) {
    if (!cf_in_transaction(f)) cf_error(f, err::file_access, why::no_transaction_id_is_set);
    if (f.header.transaction != 0 && f.header.transaction != cf_transaction_id)
        err_signal(err::file_access, why::file_contains_data_from_transaction,
                   err_arguments({nf_name_text(f.name), utf16_digits(f.header.transaction)}));
}

// From now on the header at the beginning of the file stays as it is, and a copy of it is the live one.
void cf_transaction_begin(cf_tie_record& f) {
    const file_offset copy = cf_space_alloc(f, f.layout.header());
    f.header.transaction_copy = copy;
    f.header.transaction = cf_transaction_id;
    f.header.tail = cf_tail(f);
    const cf_header_bytes bytes = cf_header_encode(f.header, f.layout);
    cf_block_start start;
    std::copy_n(bytes.begin(), start.size(), start.begin());
    cf_file_write(f, copy + start.size(), &bytes[start.size()], bytes.size() - start.size());
    if (f.layout.syncs_updates()) cf_file_sync(f); // it has no checksum by which a recovery could tell that it is whole
    f.pending_starts.emplace_back(copy, start);
    cf_commit(f);
    read_live_header(f);
}

// Frees what the snapshot alone has below one of its nodes. The snapshot forgets each thing in the same update that
// frees it, so that nothing is freed twice when this is stopped and taken up again.
void release_unshared_below(cf_tie_record& f, file_offset node, cf_index_place place) {
    for (unsigned digit = 0; digit < std::tuple_size_v<cf_index_node>; ++digit) {
        ws_work_on();
        const cf_index_place lower = place.child(digit);
        const file_offset old = cf_index_node_at(f, node)[digit], live = cf_index_find(f, f.header, lower);
        if (old == 0 || old == live) continue;
        if (lower.height == 0) {
            cf_component_release(f, old);
        } else {
            release_unshared_below(f, old, lower);
            cf_index_node_release(f, old);
        }
        cf_index_node_to_change(f, node)[digit] = live;
        cf_commit_if_large(f);
    }
}

void cf_transaction_end(cf_tie_record& f) {
    const cf_header snapshot = *f.snapshot;
    const cf_index_place top{0, snapshot.depth};
    const file_offset root = cf_index_find(f, snapshot, top);
    const bool own_root = root != 0 && !cf_transaction_shared(f, top);
    if (own_root) release_unshared_below(f, root, top);
    cf_commit(f);

    // The rest is one update, whose journal hangs on the header at the beginning: that becomes the live one again.
    if (own_root) cf_index_node_release(f, root);
    if (snapshot.access_matrix != 0 && snapshot.access_matrix != f.header.access_matrix)
        cf_component_release(f, snapshot.access_matrix);
    cf_space_release(f, std::exchange(f.header.transaction_copy, 0), f.layout.header());
    f.header.transaction = 0;
    f.header_offset = 0;
    f.stored_header = snapshot;
    f.snapshot.reset();
    cf_index_trim(f);
    cf_commit(f);
}

void follow_transaction(cf_tie_record& f) {
    const bool wanted = cf_in_transaction(f);
    if (wanted && !f.layout.transactions) cf_error(f, err::file_access, why::file_does_not_support_transactions);
    if (f.snapshot && (!wanted || f.header.transaction != cf_transaction_id)) cf_transaction_end(f);
    if (wanted && !f.snapshot) cf_transaction_begin(f);
}

} // namespace

bool cf_lock_byte(const cf_tie_record& f, cf_lock_role role, range_lock kind) {
    const lock_answer answer = os_lock_range(f.file, kind, f.layout.lock_byte(role), 1);
    if (answer == lock_answer::failed)
        cf_system_error(f, err::file_system_not_available, why::component_file_not_locked);
    return answer == lock_answer::granted;
}

cf_lock::cf_lock(cf_tie_record& f, cf_lock_mode mode) : f(f) {
    const bool writes = mode == cf_lock_mode::write || mode == cf_lock_mode::maintain;
    if (writes) require_writable(f);
    try {
        cf_update_lock(writes ? range_lock::exclusive : range_lock::shared);
        if (!f.header_known) catch_up(writes || !f.shared);
        if (mode == cf_lock_mode::read && f.frozen && f.layout.transactions) check_frozen(f);
        if (writes) cf_update_mark(f);
        if (mode == cf_lock_mode::write) follow_transaction(f);
    } catch (...) {
        cf_cache_forget(f);
        cf_unlock();
        throw;
    }
}

void cf_lock::cf_update_lock(range_lock kind) {
    if (!f.shared) return;
    for (lock_wait waiting; !cf_lock_byte(f, cf_lock_role::update, kind);) waiting.pause();
}

void cf_lock::catch_up(bool may_write) {
    constexpr unsigned most_journals = 2; // one in each header; more is a record that points at itself
    read_live_header(f);
    for (unsigned replayed = 0; has_journal(f) && !f.frozen && !f.concurrent; read_live_header(f)) {
        if (!f.writable) cf_error(f, err::file_access, why::write_access_required_journal_present);
        if (std::exchange(may_write, true)) {
            if (++replayed > most_journals) cf_error(f, err::file_damaged, why::unable_to_read_file_header);
            cf_journal_recover(f);
        } else { // two readers that kept their locks would wait for each other
            cf_update_lock(range_lock::release);
            cf_update_lock(range_lock::exclusive);
        }
    }
    cf_cache_settle(f);
    f.header_known = true;
}

void cf_lock::cf_unlock() {
    constexpr std::size_t most_nodes_kept = 1 << 18;
    if (f.concurrent || cf_has_changes(f))
        cf_cache_forget(f);
    else if (f.shared)
        cf_cache_doubt(f);
    if (f.index_nodes.nodes.size() + f.free_nodes.nodes.size() > most_nodes_kept) cf_nodes_forget(f);
    f.near_pages.clear();
    if (f.shared) os_lock_range(f.file, range_lock::release, f.layout.lock_byte(cf_lock_role::update), 1);
}

} // namespace zalvor
