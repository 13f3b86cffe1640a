#include "memory/heap/release.h"

#include "memory/heap/memory1.h"
#include "memory/heap/thresholds.h"
#include "memory/layouts.h"
#include "runtime/syserror.h"

#include <algorithm>
#include <iterator>
#include <span>
#include <utility>

namespace zalvor {

prerelease sym_name_release_hook = nullptr;
prerelease ns_space_prerelease = nullptr;
prerelease na_object_prerelease = nullptr;
prerelease pool_node_prerelease = nullptr;
prerelease pock_mapped_release = nullptr;
bool (*ns_space_is_held_elsewhere)(const pocket*) = nullptr;
pair_operation pock_pair_finaliser[4] = {};

namespace {

// Pockets whose last reference went, linked through their count words: data of any depth is released in constant
// machine stack, and nothing is allocated.
pocket* waiting = nullptr;
bool releasing = false;

struct release_rule {
    word threshold; // the pre-release function is asked when the count falls to this
    prerelease owner;
};

pocket* free_it(pocket* p) { return p; }
pocket* never_released(pocket*) { fatal_syserror(syserror::never_released); }

struct cell_rules {
    release_rule rule[32]; // by subtype
    cell_rules() {
        for (release_rule& r : rule) r = {0, free_it};
        rule[indirect::index_of_name].owner = rule[15].owner = never_released; // not made here: see memory/layouts.h
        for (const unsigned known_to_its_owner :
             {indirect::shared_variable, indirect::bound_variable, indirect::kept_outside})
            rule[known_to_its_owner].threshold = 1;
    }
} cells;

pocket* name_prerelease(pocket* p) {
    constexpr std::int64_t pool_node_words = 6;
    if (-p->length == pool_node_words) return p->count <= 1 && pool_node_prerelease ? pool_node_prerelease(p) : nullptr;
    return sym_name_release_hook ? sym_name_release_hook(p) : nullptr;
}

pocket* cell_prerelease(pocket* p) {
    const release_rule& r = cells.rule[p->subtype() & 31];
    return p->count > r.threshold ? nullptr : r.owner(p);
}

pocket* native_prerelease(pocket* p) {
    if (na_object_prerelease) return na_object_prerelease(p);
    return p->count ? nullptr : p;
}

// A resource whose frame is gone: only the partner's pointer back still counts it.
pocket* pair_prerelease(pocket* p) {
    if (p->count != 1) return nullptr;
    const auto record = static_cast<record_head*>(p);
    word *const partner = reinterpret_cast<word*>(record + 1), *const kind = partner + record->slots;
    if (*partner != 0) ws_free(reinterpret_cast<pocket*>(std::exchange(*partner, 0)));
    p->count = 0;
    if (const pair_operation finish = pock_pair_finaliser[*kind & 3])
        finish(record->slots - 1, p->words() - p->length - kind, partner + 1, kind + 1);
    return p;
}

// Two records that refer to each other. The one that nobody else refers to any more goes, and lets go of its partner.
pocket* linked_record_prerelease(pocket* p) {
    struct linked_record : record_head {
        held values[3];
        record_head* partner; // counted when there are more slots than values
    };
    const auto record = static_cast<linked_record*>(p);
    record_head* const partner = record->partner;
    if (p->count != 1 || record->slots == std::size(record->values) || !partner || partner->link != p) return nullptr;
    partner->link = {};
    p->count = 0;
    record->partner = nullptr;
    if (--partner->count == 0) ws_free(partner);
    return p;
}

void drop_reference(pocket* p);

// Frames are freed by the code that pops them; some records outlive their count.
pocket* record_prerelease(pocket* p) {
    if (record_class(p) != frame_kind::other) return nullptr;
    switch (record_entry(p)) {
    case entry::space_reference: {
        held space = static_cast<space_ref*>(p)->record;
        if (!space || space.as<space_record>()->flags & space_record::root) return nullptr;
        ++space->count;
        drop_reference(space.get()); // lets the space's own rule run
        return nullptr;
    }
    case entry::resource_pair: return pair_prerelease(p);
    case entry::linked_record: return linked_record_prerelease(p);
    case entry::space_record: return ns_space_prerelease ? ns_space_prerelease(p) : nullptr;
    default: return nullptr;
    }
}

// Its count has fallen to the threshold of its class. The pocket to free, or null.
inline pocket* ask_owner(pocket* p) {
    switch (p->kind()) {
    case pocket_class::name: return name_prerelease(p);
    case pocket_class::record: return p->count == 0 ? p : record_prerelease(p);
    case pocket_class::native_call: return native_prerelease(p);
    case pocket_class::cell: return cell_prerelease(p);
    default: return p;
    }
}

// Takes one reference away; a pocket that nothing else refers to joins the waiting ones.
void drop_reference(pocket* p) {
    if (--p->count > pock_thresholds[word(p->kind())]) return;
    if (p->is_plain()) return ws_free(p);
    if ((p = ask_owner(p))) p->count = reinterpret_cast<word>(std::exchange(waiting, p));
}

inline bool is_held_elsewhere(const pocket* p) {
    if (pock_is_held_elsewhere(p)) return true;
    const bool of_space = p->whole_type() == space_record::type_word || p->whole_type() == space_ref::type_word;
    return of_space && p->count > 1 && ns_space_is_held_elsewhere && ns_space_is_held_elsewhere(p);
}

inline void drop_referent(held& pointer) {
    if (!pointer.is_pocket()) return;
    pocket* const p = std::exchange(pointer, held{}).get();
    is_held_elsewhere(p) ? void(--p->count) : drop_reference(p);
}

// The commonest kinds do without their walker.
void drop_referents(pocket* p) {
    if (p->is_nested()) {
        for (held& item : std::span(p->items(), std::max<word>(p->item_count(), 1))) drop_referent(item);
    } else if (p->kind() == pocket_class::record && record_class(p) == frame_kind::other) {
        const auto record = static_cast<record_head*>(p);
        drop_referent(record->link);
        for (word i = record->slots; i-- > 0;) drop_referent(reinterpret_cast<held*>(record + 1)[i]);
    } else {
        ws_walk_pocket(drop_referent, p);
    }
}

[[gnu::noinline]] void release_with_its_referents(pocket* p) {
    releasing = true;
    drop_reference(p);
    while (waiting) {
        pocket* next = waiting;
        waiting = reinterpret_cast<pocket*>(next->count);
        drop_referents(next);
        ws_free(next);
    }
    releasing = false;
}

[[gnu::noinline]] void release_linked(pocket* p) {
    if (is_held_elsewhere(p)) return void(--p->count);
    releasing ? drop_reference(p) : release_with_its_referents(p);
}

} // namespace

void pock_set_cell_finaliser(unsigned subtype, word threshold, prerelease owner) {
    cells.rule[subtype] = {threshold, owner};
}

void pock_release_pocket(held& h) {
    pocket* p = std::exchange(h, held{}).get();
#ifdef ZALVOR_CHECKS
    if (p->length >= 0 || p->count == 0)
        fatal_syserror(syserror::released_twice); // released more often than it was counted
#endif
    if (p == reg.root_space.get()) return void(--p->count); // which its register keeps
    if (pock_is_held_elsewhere(p)) return void(--p->count);
    if (!p->is_plain()) return release_linked(p);
    ws_free(p);
}

} // namespace zalvor
