/*
 * Gives a holder its own copy of a shared or mapped pocket, and turns nested arrays of simple
 * scalars into simple arrays. A copy takes over the contents, adds a reference for each pocket
 * inside and replaces the old pocket in the holder's word; pointers that a slot keeps into the
 * data are shifted by the same distance. Simplifying first collects the types of all items, then
 * picks one type for them and copies.
 */
#include "memory/values/unshare.h"

#include "memory/heap/mapped.h"
#include "memory/heap/memory1.h"
#include "memory/heap/release.h"
#include "memory/layouts.h"
#include "memory/values/acc.h"
#include "memory/values/movs.h"
#include "memory/values/pockutil.h"

#include <bit>
#include <cstring>

namespace zalvor {

namespace {

constexpr word low_bits(std::initializer_list<element_type> types) {
    word mask = 0;
    for (const element_type t : types) mask |= word(1) << unsigned(t);
    return mask;
}
using enum element_type;
constexpr word numeric_types = low_bits({boolean, int8, int16, int32, float64, cmpx, decf_dpd, int64, decf_bid});
constexpr word character_types = low_bits({char8, wchar8, wchar16, wchar32});

// The word that is given must be one that the heap visits: the pocket may move while its copy is made. Answers how far
// the copy lies from it.
std::ptrdiff_t make_private(held& h) {
    const std::int64_t words = h->block_words();
    pocket* const copy =
        h->is_plain() ? ws_alloc_aligned(words, h->rank(), info_of(h->element()).alignment) : ws_alloc(words);
    // The first word describes the new block and is left as ws_alloc made it. The count came along
    // with the contents, so it is set to 1 afterwards.
    std::memcpy(copy->words() + 1, h->words() + 1, (words - 1) * sizeof(word));
    copy->count = 1;
    if (map_is_mapped(copy)) {
        copy->type &= ~type_flag::mapped;
        // The slot holds the copy in case the next call signals an error; without one, the
        // reference goes back to the plain pointer.
        temp_entry made{held(copy)};
        map_meet_lost_page(); // the name keeps the damaged array, not a copy of zeros
        made.give();
    }
    ws_walk_pocket([](held& inner) { pock_share(inner); }, copy);
    held old = std::exchange(h, held(copy));
    const std::ptrdiff_t distance = reinterpret_cast<std::uint8_t*>(copy) - old.as<std::uint8_t>();
    pock_release(old);
    return distance;
}

// It is simple if its prototype is.
void simplify_empty(slot& s) {
    // Item 0 exists even when the count is 0: it is the prototype.
    const held prototype = s->items()[0];
    if (!prototype.is_pocket() || !prototype->is_simple_scalar()) return;
    temp_entry made;
    pock_new_like(made, prototype->is_character() ? wchar8 : boolean, s);
    s.take(made);
}

void simplify_scalar(slot& s) {
    const held item = s->items()[0];
    if (item.is_pocket() && (item->is_simple_scalar() || ns_is_reference(item))) s.share(item);
}

} // namespace

// The mapped bit is consulted for plain arrays only. A mapped one is never private, even with a
// single holder.
bool pock_is_private(const pocket* p) { return p->count < 2 && !(p->is_plain() && p->type & type_flag::mapped); }

void pock_unshare(held& root) {
    if (root.is_pocket() && !pock_is_private(root.get())) make_private(root);
}

void pock_unshare(slot& s) {
    if (!s.is_pocket() || pock_is_private(s.get())) return;
    const std::ptrdiff_t distance = make_private(s.value);
    // An open accessor thus goes on at the same item, but in the copy.
    if (s.companion) s.companion += distance;
    if (s.accessor && s.accessor->start) {
        s.accessor->start += distance;
        s.accessor->cursor += distance;
    }
}

element_type pock_common_type(unsigned mask) {
    const word numeric = mask & numeric_types, characters = mask & character_types;
    if (mask >> unsigned(nested) & 1 || (numeric && characters)) return nested;
    element_type common = char8;
    bool any = false;
    // Takes the lowest set bit each round and keeps the type with the highest order. The flag is
    // needed because char8 is only the starting value, whose order must not compete. An empty mask
    // answers char8.
    for (word rest = (numeric ? numeric : mask) & ((1u << element_type_count) - 1); rest != 0; rest &= rest - 1) {
        const int t = std::countr_zero(rest);
        if (!any || info_of(element_type(t)).order >= info_of(common).order) common = element_type(t);
        any = true;
    }
    return common;
}

void pock_simplify(slot& s) {
    if (!s.is_pocket() || !s->is_nested()) return;
    if (s->rank() == 0) return simplify_scalar(s);
    const word count = s->item_count();
    if (count == 0) return simplify_empty(s);
    unsigned types = 0;
    bool squeezed = true;
    for (word i = 0; i < count; ++i) {
        const held item = s->items()[i];
        if (!item->is_simple_scalar()) return;
        // The two shared scalars count as booleans whatever type they are stored in. If all items
        // are among them, the result is boolean; another int8 scalar in between makes it int8.
        const bool shared_boolean = item == reg.scalar_zero || item == reg.scalar_one;
        types |= 1u << unsigned(shared_boolean ? boolean : item->element());
        // Text and numbers together can have no simple type, so the array stays nested and the
        // scan ends early.
        if (types & numeric_types && types & character_types) return;
        squeezed &= (item->type & type_flag::squeezed) != 0;
    }
    element_type common = pock_common_type(types);
    if (common == nested || common == rats) return;
    if (common == boolean && count == 1) common = int8; // as when it is typed: ⎕DR ,1 is 83
    temp_entry made;
    pock_new_like(made, common, s);
    pock_copy_items(made, 0, s, 0, count);
    if (squeezed && common != int8) made->type |= type_flag::squeezed; // int8 scalars may all be 0 or 1: bits would do
    s.take(made);
}

} // namespace zalvor
