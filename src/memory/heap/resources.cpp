/*
 * Keeps the payloads of resource records in a table outside the workspace, found by the key in the
 * record. rt_res_hold enters a payload with one record, rt_res_count_copy adds one for a copy, and
 * rt_res_unlink, called as a record is released, takes one off and drops the payload at 0. After a
 * workspace has been cleared, rt_res_settle takes the counts afresh from the heap.
 */
#include "memory/heap/resources.h"

#include "memory/heap/release.h"
#include "platform/process.h"

#include <unordered_map>

namespace zalvor {

namespace {

struct holder {
    word type; // of its records
    word records;
    std::shared_ptr<const void> payload;
};

// Never destroyed: a library's own threads may still run while the process ends.
auto& holders = *new std::unordered_map<word, holder>;
bool workspace_is_another = false;

word new_key() { // no other process has given it out
    static word latest = [] {
        word start = os_system_time();
        os_random_bytes(&start, sizeof start);
        return start;
    }();
    return ++latest;
}

// Null for other pockets, for unknown keys and for keys entered under another type. The type is
// tested first, because other pockets need not have a key to read.
holder* holder_of(const pocket* p) {
    using enum resource_kind;
    if (!rt_res_is(p, processor) && !rt_res_is(p, library) && !rt_res_is(p, page_question) &&
        !rt_res_is(p, dotnet_type))
        return nullptr;
    const auto found = holders.find(static_cast<const resource_record*>(p)->key);
    return found != holders.end() && found->second.type == p->type ? &found->second : nullptr;
}

// Null while references remain. A record without a holder is freed all the same.
pocket* rt_res_unlink(pocket* p) {
    if (p->count != 0) return nullptr;
    if (holder* const h = holder_of(p); h && --h->records == 0) rt_res_give_back(static_cast<resource_record*>(p));
    return p;
}

} // namespace

held rt_res_new(resource_kind kind, slot& description, std::shared_ptr<const void> payload) {
    temp_entry made{held(pock_new_object<resource_record>(resource_record::type_word(kind)))};
    // A bare pointer will do from here on: rt_res_hold allocates nothing in the workspace, so no
    // pocket moves.
    const auto record = made.value.as<resource_record>();
    record->description = description.give();
    rt_res_hold(record, std::move(payload)); // for which there may be no memory
    return made.give();
}

void rt_res_hold(resource_record* record, std::shared_ptr<const void> payload) {
    na_object_prerelease = rt_res_unlink;
    holders[record->key = new_key()] = {record->type, 1, std::move(payload)};
}

void rt_res_give_back(const resource_record* record) { holders.erase(record->key); }

void rt_res_count_copy(const pocket* copy) {
    if (holder* const h = holder_of(copy)) ++h->records;
}

// The caller shares ownership, so the payload outlives a record that goes while it is in use.
std::shared_ptr<const void> rt_res_find(held record, resource_kind kind) {
    const holder* const h = rt_res_is(record, kind) ? holder_of(record.get()) : nullptr;
    return h ? h->payload : nullptr;
}

// A workspace that goes releases nothing, and the session's namespace may have brought some records along.
void rt_res_settle() {
    if (!std::exchange(workspace_is_another, false) || holders.empty()) return;
    // With three records before the clear and one brought along, the count goes to 0, then to 1,
    // and the payload stays.
    for (auto& [key, h] : holders) h.records = 0;
    for (pocket* b = ws_heap.start; b->length != 0; b = ws_after(b, b->block_words()))
        if (b->length < 0) rt_res_count_copy(b);
    std::erase_if(holders, [](const auto& row) { return row.second.records == 0; });
}

void hook_native_ws_event(ws_event event) {
    if (event == ws_event::cleared) workspace_is_another = true;
    if (event == ws_event::after_line || event == ws_event::idle) rt_res_settle();
    // The table itself is never destroyed, so the payloads of processors have to be dropped here.
    if (event == ws_event::quitting)
        std::erase_if(holders, [](const auto& row) {
            return row.second.type == resource_record::type_word(resource_kind::processor);
        });
}

} // namespace zalvor
