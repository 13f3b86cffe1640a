#include "memory/compact.h"

#include "codes/err.h"
#include "codes/messages/workspace_messages.h"
#include "memory/accessor.h"
#include "memory/heap/batch.h"
#include "memory/heap/guard.h"
#include "memory/heap/region.h"
#include "memory/heap/release.h"
#include "memory/heap/weak_references.h"
#include "memory/layouts.h"
#include "memory/tables/hashed.h"
#include "memory/values/squeeze.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <utility>

namespace zalvor {

std::uint32_t ws_compactions = 0, ws_freed_passes = 0, ws_compactions_asked = 0;

namespace {

// While marking, the count word of a reached pocket links to the one reached before it, shifted and inverted so that
// its top bit is set; counts never have that bit.
pocket* reached = nullptr;

bool is_marked(const pocket* p) { return std::int64_t(p->count) < 0; }

void mark(held& pointer) {
    if (!pointer.is_pocket()) return;
    pocket* p = pointer.get();
    if (!ws_in_heap(p) || is_marked(p)) return;
    p->count = ~(reinterpret_cast<word>(std::exchange(reached, p)) >> 1);
}

void drain_marked() {
    while (reached) {
        pocket* p = reached;
        reached = reinterpret_cast<pocket*>(~p->count << 1);
        ws_walk_pocket(mark, p);
    }
}

// Instances whose class has a destructor live until it has run.
void keep_for_destructors() {
    for (pocket* b = ws_heap.start; b->length != 0; b = ws_after(b, b->block_words()))
        if (b->length < 0 && !is_marked(b) && b->whole_type() == space_record::type_word)
            oo_queue_for_destruction(static_cast<space_record*>(b));
    mark(reg.pending_destructors);
    drain_marked();
}

void mark_reachable() {
    // The latest entry found is remembered, not owned.
    const held last = std::exchange(reg.last_entry, held{});
    ws_walk_roots(mark, &reg, false);
    drain_marked();
    keep_for_destructors();
    weak_ref_walk([](held& target) {
        if (ws_in_heap(target.get()) && !is_marked(target.get())) target = {};
    });
    if (last.is_pocket() && (!ws_in_heap(last.get()) || is_marked(last.get()))) reg.last_entry = last;
}

void add_reference(held& pointer) {
    if (pointer.is_pocket() && ws_in_heap(pointer.get())) ++pointer->count;
}

// The walk has counted the item that an accessor stands at, which is only borrowed from its array.
void drop_borrowed(const slot& s) {
    if (!s.accessor || s.accessor->wanted != value_type::nested) return;
    const held item = s.accessor->item_held();
    if (item.is_pocket() && ws_in_heap(item.get())) --item->count;
}

// Sets every count to the number of references there are.
void recount() {
    constexpr std::int64_t steps_at_least = 100000, steps_for_each = 16;
    ws_search_steps = steps_at_least;
    for (pocket* b = ws_heap.start; b->length != 0; b = ws_after(b, b->block_words()))
        if (b->length < 0) {
            b->count = 0;
            ws_search_steps += steps_for_each;
        }
    const held last = std::exchange(reg.last_entry, held{});
    ws_walk_roots(add_reference, &reg, false);
    reg.last_entry = last;
    for (pocket* b = ws_heap.start; b->length != 0; b = ws_after(b, b->block_words()))
        if (b->length < 0) ws_walk_pocket(add_reference, b);
    for (unsigned i = 0; i < register_count; ++i)
        if (!register_at(i).empty()) drop_borrowed(register_at(i));
    for (temp_entry* t = ws_temps; t; t = t->link) drop_borrowed(*t);
}

// What was freed may have held the last reference to a pocket that is still there. Such an array is freed, too. Names,
// namespaces and the like get one reference more, which is released at once: so their owners look whether they may go.
void settle_counts() {
    for (pocket* b = ws_heap.start; b->length != 0;) {
        pocket* next = ws_after(b, b->block_words());
        if (b->length < 0 && (!b->is_array() || b->count == 0)) {
            ++b->count;
            held h = b;
            pock_release(h);
        }
        b = next;
    }
}

// The first word that changes; pockets below it stay where they are. Above it, count words hold the new addresses.
pocket* first_gap;

struct plan {
    pocket* end;  // of the live blocks, after the move
    pocket* last; // end of the last live block, before it
    std::int64_t pockets;
    bool freed;
};

std::int64_t alignment_gap(const pocket* p, const pocket* destination) {
    if (!p->is_plain()) return 0;
    const std::int64_t alignment = info_of(p->element()).alignment;
    return -(reinterpret_cast<std::int64_t>(destination) / 8 + 3 + p->rank()) & (alignment - 1);
}

plan plan_move() {
    plan result{ws_heap.start, ws_heap.start, 0, false};
    pocket* d = ws_heap.start;
    first_gap = nullptr;
    for (pocket* b = ws_heap.start; b->length != 0;) {
        pocket* next = ws_after(b, b->block_words());
        if (b->length < 0 && !is_marked(b)) {
            b->length = -b->length;
            result.freed = true;
        } else if (b->length < 0) {
            pocket* end_before = d;
            d = ws_after(d, alignment_gap(b, d));
            if (!first_gap && d != b) first_gap = end_before;
            b->count = first_gap ? reinterpret_cast<word>(d) : 0;
            d = ws_after(d, -b->length);
            result.last = next;
            ++result.pockets;
        }
        b = next;
    }
    result.end = d;
    return result;
}

pocket* new_place(const pocket* p) {
    return p >= first_gap && ws_in_heap(p) ? reinterpret_cast<pocket*>(p->count) : const_cast<pocket*>(p);
}

void forward(held& pointer) {
    if (pointer.is_pocket()) pointer = new_place(pointer.get());
}

void forward_interior(std::uint8_t*& interior, const pocket* of) {
    interior += reinterpret_cast<std::uint8_t*>(new_place(of)) - reinterpret_cast<const std::uint8_t*>(of);
}

void move_blocks(const plan& to) {
    ws_show(ws_heap.start, ws_distance(ws_heap.start, ws_heap.top));
    ws_shift_slot_pointers(forward_interior);
    ws_walk_roots(forward, &reg, false);
    weak_ref_walk(forward);
    for (pocket* b = ws_heap.start; b != to.last; b = ws_after(b, b->block_words()))
        if (b->length < 0) ws_walk_pocket(forward, b);

    pocket* end = first_gap;
    for (pocket* b = first_gap; b != to.last;) {
        const std::int64_t length = b->length;
        pocket* next = ws_after(b, length < 0 ? -length : length);
        if (length < 0) {
            pocket* d = reinterpret_cast<pocket*>(b->count);
            if (d != end) end->length = ws_distance(end, d);
            std::memmove(d, b, -length * sizeof(word));
            end = ws_after(d, -length);
        }
        b = next;
    }
}

// A recursion that doesn't end would take all memory there is, for minutes. Deeper than this no program means to go.
constexpr std::int64_t most_levels = 2'000'000;

// How far the heap may grow before the calls are counted again: about to where they would be too many, if it is they
// that fill it.
std::int64_t growth_until_too_deep(const plan& live) {
    constexpr std::int64_t unlimited = std::numeric_limits<std::int64_t>::max();
    if (live.pockets < most_levels / 16 || ws_reserve_is_open()) return unlimited;
    const std::int64_t levels = ws_running_levels();
    const std::int64_t most = ws_code_has_room() ? most_levels + most_levels / 4 : most_levels; // after such an error
    if (levels > most) err_signal(err::ws_full, why::too_many_calls_inside_each_other);
    if (levels < most_levels / 16) return unlimited;
    const std::int64_t used = ws_distance(ws_heap.start, live.end);
    return used / 8 + std::int64_t(double(used) * double(most - levels) / double(levels));
}

// The heap's upper end after a compaction. It grows only when the room that was found is less than the growth step.
// What a compaction costs depends on the number of pockets: room for about as many again keeps them rare, in deep
// recursion for example, and a few large arrays don't ask for more memory than they need.
void resize_heap(const plan& live, std::int64_t request, std::int64_t extra) {
    constexpr std::int64_t usual_words = 24; // of a pocket in such programs
    pocket* const live_end = live.end;
    const std::int64_t room = ws_distance(live_end, ws_heap.top);
    if (room > 0) live_end->length = room;
    if (request < 0) return; // the heap keeps its end
    const std::int64_t most_growth = request > 0 ? growth_until_too_deep(live) : 0;
    live_end->length = 0;
    ws_heap.top = live_end;
    if (request > 0 && extra < 0) {
        extra = std::min(std::max(ws_growth_step(request), live.pockets * usual_words), most_growth);
        extra = std::max(extra, room - request);
    }
    if (ws_extend(request, extra) < request) err_signal(err::ws_full);
}

} // namespace

bool oo_queue_for_destruction(space_record* space) {
    constexpr word looked_at = space_record::has_destructor | space_record::destructor_queued | space_record::is_class;
    if ((space->flags & looked_at) != space_record::has_destructor) return false;
    space->flags |= space_record::destructor_queued;
    space->pinned_link = std::exchange(reg.pending_destructors, held(space));
    ++space->count;
    rt_attention.deferred = true;
    return true;
}

void ws_compact(std::int64_t request_words, std::int64_t extra_words) {
    ++ws_compactions;
    const bool armed = std::exchange(ws_interrupts_armed, false);
    ws_drop_kept_values();
    const bool may_double =
        request_words > 0 && ws_may_grow_by(word(request_words + ws_distance(ws_heap.start, ws_heap.top)));
    hash_array_forget_unused(may_double ? most_automatic_marks : 0);
    ws_squeeze_pass();
    mark_reachable();
    const plan to = plan_move();
    if (to.freed) ++ws_freed_passes;
    if (first_gap) move_blocks(to);
    if (const std::int64_t room = ws_distance(to.end, ws_heap.top); room > 0) to.end->length = room;
    ws_heap.rover = ws_heap.lowest_free = to.end;
    ws_crowded_words = 0;
    ws_vacated = nullptr;
    recount();
    if (to.freed) settle_counts();
    ws_interrupts_armed = armed;
    resize_heap(to, request_words, extra_words);
}

bool ws_sweep_unreachable() {
    mark_reachable();
    bool freed = false;
    for (pocket* b = ws_heap.start; b->length != 0;) {
        pocket* next = ws_after(b, b->block_words());
        if (b->length < 0 && !is_marked(b)) {
            ws_free(b);
            freed = true;
        }
        b = next;
    }
    recount();
    if (freed) {
        settle_counts();
        ++ws_freed_passes;
    }
    return freed;
}

word ws_count_unreachable() {
    mark_reachable();
    word count = 0;
    for (pocket* b = ws_heap.start; b->length != 0; b = ws_after(b, b->block_words()))
        count += b->length < 0 && !is_marked(b) && b->count != 0;
    recount();
    return count;
}

namespace {

void hold(held& pointer) {
    if (pointer.is_pocket() && pointer->is_plain() && ws_in_heap(pointer.get())) pointer->type |= type_flag::held;
}

} // namespace

// Plain arrays that no routine is working on get their narrowest element type. What registers, temporaries, the cells
// of the bytecode executor and frames of any thread refer to keeps its type: somebody may have looked at it.
void ws_squeeze_pass() {
    ws_walk_registers(hold);
    if (ws_walk_outside) ws_walk_outside(hold);
    for (temp_entry* t = ws_temps; t; t = t->link) {
        hold(t->value);
        if (t->accessor && t->accessor->wanted == value_type::nested) hold(reinterpret_cast<held&>(t->accessor->item));
    }
    for (pocket* b = ws_heap.start; b->length != 0; b = ws_after(b, b->block_words()))
        if (b->length > 0)
            ws_coalesce_after(b); // a loop may have left millions of them, and several more walks follow
        else if (b->kind() == pocket_class::record)
            ws_walk_pocket(hold, b);
    for (pocket* b = ws_heap.start; b->length != 0;) {
        pocket* next = ws_after(b, b->block_words());
        if (b->length < 0 && b->is_plain()) {
            if (b->type & type_flag::held)
                b->type &= ~type_flag::held;
            else if (b->count == 0)
                ws_free(b);
            else if (!(b->type & (type_flag::keep_type | type_flag::squeezed)))
                pock_squeeze(b);
        }
        b = next;
    }
}

} // namespace zalvor
