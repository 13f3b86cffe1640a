/*
 * Maps pockets to the values that stand for them, with entries that are heap records themselves.
 * One more record of the same kind, in reg.address_map, is the header: its first links are the
 * roots of three balanced trees, by key, value and sequence, its `older` begins a list from the
 * newest entry back, and its `sequence` is the number for the next entry. A lookup that finds
 * nothing adds an entry to all of these. The list owns the entries and each tree link counts as
 * one more reference, which clearing has to undo.
 */
#include "memory/heap/addrmap.h"

#include "memory/heap/memory1.h"
#include "memory/tables/avl.h"

#include <algorithm>
#include <utility>

namespace zalvor {

namespace {

addr_map_record* record(pocket* p) { return static_cast<addr_map_record*>(p); }
const addr_map_record* record(const pocket* p) { return static_cast<const addr_map_record*>(p); }
addr_map_record* header() { return reg.address_map.as<addr_map_record>(); }

// A negative balance is stored wrapped around in an unsigned word, and the conversion to int
// brings it back.
template <auto links_of, auto balance_of> struct tree_links {
    static held& child(pocket* p, bool right) { return (record(p)->*links_of)[right]; }
    static int balance(const pocket* p) { return int(record(p)->*balance_of); }
    static void set_balance(pocket* p, int b) { record(p)->*balance_of = word(b); }
};
using key_tree = avl_tree<tree_links<&addr_map_record::by_key, &addr_map_record::key_balance>>;
using value_tree = avl_tree<tree_links<&addr_map_record::by_value, &addr_map_record::value_balance>>;
using sequence_tree = avl_tree<tree_links<&addr_map_record::by_sequence, &addr_map_record::sequence_balance>>;

int three_way(word a, word b) { return a < b ? -1 : a > b; }

// Keys, like values, are compared by their bits, so what counts is which pocket it is and not what
// it contains.
auto key_order(held key) {
    return [key](const pocket* p) { return three_way(key.bits, record(p)->key.bits); };
}
auto value_order(held value) {
    return [value](const pocket* p) { return three_way(value.bits, record(p)->value.bits); };
}
auto sequence_order(word sequence) {
    return [sequence](const pocket* p) { return three_way(sequence, record(p)->sequence); };
}

// The cleared words give a record without links, with balances and sequence of 0. The one
// reference is for the caller.
pocket* new_record() {
    pocket* p = ws_alloc(addr_map_record::words_long);
    p->count = 1;
    p->type = addr_map_record::type_word;
    std::fill_n(p->words() + 3, addr_map_record::words_long - 3, 0);
    return p;
}

// Each tree holds an entry by one counted link.
void enter(addr_map_record* entry, pocket* standing) {
    if (standing == entry) ++entry->count;
}

} // namespace

std::int64_t pock_addr_map_lookup(addr_transform transform, slot& s) {
    if (reg.address_map.empty()) reg.address_map = new_record();
    if (const addr_map_record* met = pock_addr_map_find(s.get())) {
        // Entries are numbered from 0, so the newest has age 0: after three entries the first has
        // age 3 - 0 - 1 = 2.
        const std::int64_t age = header()->sequence - met->sequence - 1;
        s.share(met->value);
        return age;
    }
    // The key's reference is taken before `transform` may replace what the slot holds. Entry and
    // header are fetched only after that call, and the pocket cannot be found in the map until
    // then.
    temp_entry made(new_record());
    record(made.get())->key = pock_share(s.value);
    transform(s);
    addr_map_record* entry = record(made.get());
    addr_map_record* map = header();
    entry->value = pock_share(s.value);
    entry->sequence = map->sequence++;
    enter(entry, key_tree(map->by_key[0]).insert(entry, key_order(entry->key)));
    enter(entry, value_tree(map->by_value[0]).insert(entry, value_order(entry->value)));
    enter(entry, sequence_tree(map->by_sequence[0]).insert(entry, sequence_order(entry->sequence)));
    // The reference that the record was made with passes to the list, at its front.
    entry->older = std::exchange(map->older, made.give());
    return -1;
}

addr_map_record* pock_addr_map_find(const pocket* key) {
    return reg.address_map.empty() ? nullptr : record(key_tree::find(header()->by_key[0], key_order(key)));
}

addr_map_record* pock_addr_map_by_age(word age) {
    // An age that no entry has is refused first, so the unsigned subtraction below cannot wrap.
    if (reg.address_map.empty() || age >= header()->sequence) return nullptr;
    return record(sequence_tree::find(header()->by_sequence[0], sequence_order(header()->sequence - age - 1)));
}

bool pock_addr_map_has_value(const pocket* value) {
    return !reg.address_map.empty() && value_tree::find(header()->by_value[0], value_order(value)) != nullptr;
}

// Replaces the value of the entry found under `old_value` and returns that entry, or null if there
// is none. It must leave the tree before its value changes, because the value decides its place
// there.
addr_map_record* pock_addr_map_rekey_value(const pocket* old_value, held new_value) {
    if (reg.address_map.empty()) return nullptr;
    held& root = header()->by_value[0];
    addr_map_record* entry = record(value_tree(root).remove(value_order(old_value)));
    if (!entry) return nullptr;
    // This is for the link that the tree gave up. The list still holds the entry, so the count
    // stays above 0.
    --entry->count;
    held old = std::exchange(entry->value, pock_share(new_value));
    pock_release(old);
    enter(entry, value_tree(root).insert(entry, value_order(entry->value)));
    return entry;
}

// The trees refer to the entries crosswise, so their links go first; then the list lets go of one entry after another.
void pock_addr_map_clear() {
    // The walk begins with the header, so the roots are cleared too. Afterwards each entry has
    // only the list's reference left from the map.
    for (held r = reg.address_map; r.is_pocket(); r = r.as<addr_map_record>()->older)
        for (held* links :
             {r.as<addr_map_record>()->by_key, r.as<addr_map_record>()->by_value, r.as<addr_map_record>()->by_sequence})
            for (held* link : {links, links + 1})
                if (const held child = std::exchange(*link, held{}); child.is_pocket()) --child->count;
    pock_release(reg.address_map);
}

} // namespace zalvor
