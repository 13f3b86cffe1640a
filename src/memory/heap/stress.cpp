/*
 * Moves the whole heap to another address range at every n-th allocation, so that a pointer
 * wrongly kept past an allocation shows up. ws_stress_step counts down, then lets prove_heap check
 * now and then, and calls move_heap. The move copies the blocks, adds one distance to the pointers
 * that lead into the heap, and hides the old range last. old_heap and distance must stay fixed
 * meanwhile, since moved() relies on them.
 */
#include "memory/heap/stress.h"

#include "memory/compact.h"
#include "memory/heap/batch.h"
#include "memory/heap/guard.h"
#include "memory/heap/region.h"
#include "memory/heap/release.h"
#include "memory/heap/weak_references.h"
#include "memory/heapcheck.h"
#include "platform/process.h"

#include <cstdlib>
#include <cstring>

namespace zalvor {

unsigned ws_stress_every = 0;

namespace {

unsigned until_next = 0;
heap_state old_heap;
std::ptrdiff_t distance; // in bytes

// Null and pointers outside the heap come back unchanged; top counts as inside, since it is moved
// too. When the heap goes from 0x10000 to 0x50000, 0x10040 becomes 0x50040.
template <class T> T* moved(T* p) {
    const auto at = reinterpret_cast<const pocket*>(p);
    if (at < old_heap.start || at > old_heap.top) return p;
    return reinterpret_cast<T*>(reinterpret_cast<word>(p) + distance);
}

void move_pointer(held& pointer) {
    if (pointer.is_pocket()) pointer = moved(pointer.get());
}

void move_interior(std::uint8_t*& interior, const pocket*) { interior = moved(interior); }

// Copies the blocks in use, in runs, and the length words of the free ones.
void copy_blocks() {
    const pocket* run = old_heap.start;
    const auto copy_run = [&run](const pocket* end) {
        std::memcpy(moved(const_cast<pocket*>(run)), run, ws_distance(run, end) * sizeof(word));
    };
    for (pocket* b = old_heap.start; b->length != 0;) {
        pocket* next = ws_after(b, b->block_words());
        if (b->length > 0) {
            // The run takes in the length word of the free block. Blocks of 6 in use, 10 free and
            // 4 in use are copied as 7 words and then, from word 16, as 5 with the closing 0.
            copy_run(ws_after(b, 1));
            ws_hide(moved(b));
            run = next;
        }
        b = next;
    }
    copy_run(ws_after(old_heap.top, 1));
}

void move_heap() {
    old_heap = ws_heap;
    std::uint8_t* base = ws_region_open_next();
    if (!base) return;
    distance = base - reinterpret_cast<std::uint8_t*>(old_heap.start);
    ws_show(base, ws_distance(old_heap.start, old_heap.top) + 1);
    copy_blocks();
    ws_shift_slot_pointers(move_interior);
    ws_walk_roots(move_pointer, &reg, false);
    weak_ref_walk(move_pointer);
    for (pocket** p : {&ws_heap.start, &ws_heap.top, &ws_heap.rover, &ws_heap.lowest_free, &ws_heap.high_water})
        *p = moved(*p);
    if (ws_vacated) ws_vacated = moved(ws_vacated);
    // ws_heap has been moved by now, so this walks the copy. Free blocks are passed over: only
    // their length words were copied.
    for (pocket* b = ws_heap.start; b->length != 0; b = ws_after(b, b->block_words()))
        if (b->length < 0) ws_walk_pocket(move_pointer, b);
    ws_region_hide_previous();
}

// Between two moves now and then: what else a collection may do at any allocation, and whether all counts are right.
void prove_heap() {
    constexpr unsigned moves_between = 50;
    static unsigned moves = 0;
    // With ws_stress_every at 10, this lets through each 500th allocation.
    if (++moves % moves_between != 0) return;
    ws_check_heaps();
    ws_squeeze_pass();
}

} // namespace

void ws_set_stress(unsigned every) { ws_stress_every = until_next = every; }

void ws_stress_step() {
    if (--until_next > 0) return;
    until_next = ws_stress_every;
    prove_heap();
    move_heap();
}

void ws_stress_from_environment() {
    // Text that doesn't start with a number gives 0, which is off.
    if (const auto every = os_environment("ZALVOR_STRESS"))
        ws_set_stress(unsigned(std::strtoul(every->c_str(), nullptr, 10)));
}

} // namespace zalvor
