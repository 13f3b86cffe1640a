/*
 * Checks the heap for consistency and stops with a fatal error at the first thing that is wrong.
 * ws_check_heaps walks the chain of blocks, then sets the references it meets against the counts
 * in the pockets, looks into each used block and finally has the order of the pool checked. A
 * block's length is negative while it is used, positive while it is free, and 0 at the end of the
 * heap. ws_idle_collect uses the same walk to find references whose namespace is gone, and sweeps
 * until there are none.
 */
#include "memory/heapcheck.h"

#include "memory/accessor.h"
#include "memory/compact.h"
#include "memory/heap/memory1.h"
#include "memory/heap/release.h"
#include "memory/layouts.h"
#include "memory/tables/pool.h"
#include "runtime/syserror.h"

#include <algorithm>
#include <cinttypes>
#include <cstdio>
#include <utility>
#include <vector>

namespace zalvor {

namespace {

// Numbers of the fatal errors.
enum fault : std::uint32_t {
    transient_mark = 1,
    wrong_counts = 4,
    broken_chain = 5,
    not_a_pocket = 63,
    borrowed_not_a_pocket = 65,
    wrong_length = 77,
    not_a_space = 95,
    space_without_parent = 151,
    space_not_its_object = 152,
    wrong_left_link = 160,
    wrong_right_link = 161,
    reference_without_target = 164,
};

// Every reference adds, every pocket takes its count away, once plainly and once weighted by address: both sums end
// at 0 when all counts are right.
struct {
    // The weighted sum finds errors that cancel out in the plain one: a count one too high at
    // 0x100 and one too low at 0x200 leave 0 plainly, but 0x100 weighted. Wrapping around does no
    // harm, as only 0 matters at the end.
    word plain, weighted;
} sum;

[[noreturn]] void fail(fault f, const pocket* at) { fatal_syserror(f, reinterpret_cast<std::int64_t>(at)); }

bool in_use(const pocket* p) {
    // A used pocket is at least three words long, and a count with its top bit set is taken as
    // damage.
    return p->length < -2 && std::int64_t(p->count) >= 0 && p->kind() != pocket_class::roots;
}

void note_reference(held& pointer) {
    if (!pointer.is_pocket()) return;
    const pocket* p = pointer.get();
    // Pockets outside the heap are left out, because the later walk over the blocks would never
    // take their counts away again.
    if (!ws_in_heap(p)) return;
    if (!in_use(p)) fail(not_a_pocket, p);
    ++sum.plain;
    sum.weighted += pointer.bits;
}

// The item that an accessor has borrowed is met like any reference, but no count is kept for it.
void take_borrowed(const slot& s) {
    if (s.empty() || !s.accessor || s.accessor->wanted != value_type::nested) return;
    const held item = s.accessor->item_held();
    if (!item.is_pocket() || !ws_in_heap(item.get())) return;
    if (!in_use(item.get())) fail(borrowed_not_a_pocket, item.get());
    // Takes back what note_reference added for this item. Without it an open accessor on nested
    // items would look like a wrong count.
    --sum.plain;
    sum.weighted -= item.bits;
}

// A zero word gives null, so callers test the result before they follow it.
const pocket* word_of(const pocket* p, unsigned n) { return reinterpret_cast<const pocket*>(p->words()[n]); }

void check_array(const pocket* p) {
    if (p->type & type_flag::held) fail(transient_mark, p);
    // The block may be longer than its items need, but not shorter.
    if (-p->length < pock_words_needed(p->element(), p->rank(), p->item_count())) fail(wrong_length, p);
}

void check_name(const pocket* p) { // nodes of the pool and symbols never mix in one tree
    // Nodes and symbols share one class, so the exact length is all that tells them apart here.
    // Links to pockets of another class are let through.
    const bool node = -p->length == pool_node::words_long;
    const auto wrong = [node](const pocket* link) {
        return link && link->kind() == pocket_class::name && (-link->length == pool_node::words_long) != node;
    };
    if (wrong(word_of(p, 3))) fail(wrong_left_link, p);
    if (wrong(word_of(p, 4))) fail(wrong_right_link, p);
}

void check_space(const pocket* p) {
    constexpr word value_frame = 0x5005; // what a namespace's reference object becomes when the namespace goes
    const pocket* parent = word_of(p, 3);
    if (parent && parent->whole_type() != space_ref::type_word && parent->whole_type() != value_frame)
        fail(space_without_parent, p);
    // Space and object must point at each other; a space without an object passes.
    if (const pocket* object = word_of(p, 8); object && word_of(object, 3) != p) fail(space_not_its_object, p);
}

// A target of the wrong type is fatal in either mode, but a missing target, and the links of the
// spaces themselves, are looked at only with with_spaces.
void check_block(const pocket* p, heap_check how) {
    if (p->is_array()) return check_array(p);
    if (p->kind() == pocket_class::name) return check_name(p);
    if (p->whole_type() == space_ref::type_word) {
        const pocket* target = word_of(p, 3);
        if (target && target->whole_type() != space_record::type_word) fail(not_a_space, p);
        if (!target && how == heap_check::with_spaces) fail(reference_without_target, p);
    }
    if (how == heap_check::with_spaces && p->whole_type() == space_record::type_word) check_space(p);
}

// Walks every reference of the roots and the heap.
void each_reference(slot_visitor visit) {
    // The walk over reg would meet this register too, so it is empty meanwhile.
    const held last = std::exchange(reg.last_entry, held{}); // remembered, not counted
    ws_walk_roots(visit, &reg, false);
    reg.last_entry = last;
    for (pocket* b = ws_heap.start; b->length != 0; b = ws_after(b, b->block_words()))
        if (b->length < 0) ws_walk_pocket(visit, b);
}

// Holds one address per reference, duplicates included. Once sorted, the length of a run of equal
// addresses is the number of references to that pocket.
std::vector<word> found;

// Names the pockets whose counts are wrong, for whoever reads the report.
void report_wrong_counts() {
    found.clear();
    each_reference([](held& pointer) {
        if (pointer.is_pocket()) found.push_back(pointer.bits);
    });
    std::sort(found.begin(), found.end());
    unsigned lines = 0;
    for (pocket* b = ws_heap.start; b->length != 0 && lines < 20; b = ws_after(b, b->block_words())) {
        if (b->length > 0) continue;
        const auto [first, last] = std::equal_range(found.begin(), found.end(), reinterpret_cast<word>(b));
        // An address found three times in a pocket with count 2 gives a line; equal numbers give
        // none.
        if (word(last - first) == b->count) continue;
        std::fprintf(stderr, "pocket %p type %" PRIx64 " of %" PRId64 " words: count %" PRIu64 ", references %zu\n",
                     static_cast<void*>(b), b->type, -b->length, b->count, std::size_t(last - first));
        ++lines;
    }
}

} // namespace

void ws_check_heaps(heap_check how) {
    // This has to come first: the later walks stop only at a length of 0 and don't look at the
    // top. A damaged length makes the walk miss the top or end before it, and both are caught
    // here.
    const pocket* b = ws_heap.start;
    while (b < ws_heap.top && b->length != 0) b = ws_after(const_cast<pocket*>(b), b->block_words());
    if (b != ws_heap.top || b->length != 0) fail(broken_chain, b);

    sum = {};
    each_reference(note_reference);
    for (unsigned i = 0; i < register_count; ++i) take_borrowed(register_at(i));
    for (temp_entry* t = ws_temps; t; t = t->link) take_borrowed(*t);
    for (b = ws_heap.start; b->length != 0; b = ws_after(const_cast<pocket*>(b), b->block_words())) {
        if (b->length > 0) continue;
        check_block(b, how);
        sum.plain -= b->count;
        sum.weighted -= b->count * reinterpret_cast<word>(b);
    }
    if (sum.plain != 0 || sum.weighted != 0) {
        // The sums need no memory, so the addresses are gathered only when something is already
        // known to be wrong.
        report_wrong_counts();
        fail(wrong_counts, nullptr);
    }
    if (reg.pool.is_pocket()) pool_check_order();
}

// References whose namespace is gone are garbage that counts kept alive.
void ws_idle_collect(unsigned depth) {
    // A start at depth 0 allows five sweeps, at depths 0 to 4, and what is still found at 5 is
    // fatal. A start at 5 only checks. Each round begins at the heap's start again, since a sweep
    // changes the blocks.
    for (; depth <= 5; ++depth) {
        const pocket* b = ws_heap.start;
        for (; b->length != 0; b = ws_after(const_cast<pocket*>(b), b->block_words()))
            if (b->length < 0 && b->whole_type() == space_ref::type_word && word_of(b, 3) &&
                word_of(b, 3)->whole_type() != space_record::type_word)
                break;
        if (b->length == 0) return;
        if (depth == 5) fail(not_a_space, b);
        ws_sweep_unreachable();
    }
}

} // namespace zalvor
