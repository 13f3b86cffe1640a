#include "memory/heap/memory1.h"

#include "codes/err.h"
#include "memory/accessor.h"
#include "memory/compact.h"
#include "memory/heap/batch.h"
#include "memory/heap/guard.h"
#include "memory/heap/long_work.h"
#include "memory/heap/mapped.h"
#include "memory/heap/region.h"
#include "memory/heap/release.h"
#include "memory/heap/stress.h"
#include "memory/heap/weak_references.h"
#include "runtime/settings/choices.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace zalvor {

heap_state ws_heap;
std::int64_t ws_search_steps = 0;
std::int64_t ws_crowded_words = 0;

namespace {

// Takes the first words of a free block that is long enough.
inline pocket* take_block(pocket* block, std::int64_t words) {
    const std::int64_t rest = block->length - words;
    pocket* after = ws_after(block, words);
    ws_show(block, words + 1);
    block->type = 0;
    after->words()[-1] = 0;
    if (rest != 0) after->length = rest;
    block->length = -words;
    ws_heap.rover = after;
    return block;
}

// Where a search from the bottom begins: below it every block is in use.
pocket* lowest_candidate() {
    pocket* b = ws_heap.lowest_free;
    while (b->length < 0 && b->count != 0) b = ws_after(b, -b->length);
    return ws_heap.lowest_free = b;
}

// A block that nobody counts and no register holds was forgotten.
bool release_forgotten(pocket* b) {
    if (b->count != 0 || ws_register_refs(b) != 0) return false;
    b->count = 1;
    held h = b;
    pock_release(h);
    return true;
}

// First fit from the roving pointer round the whole heap; free neighbours become one on the way. In a heap of many
// pockets and small holes every search would go far: when the steps add up to the price of packing the heap, it is
// packed.
[[gnu::noinline]] pocket* find_free(std::int64_t words) { // off the path that most allocations take
    constexpr std::int64_t far = 10'000;                  // blocks
    std::int64_t passed = 0;
    pocket* b = ws_heap.rover;
    bool wrapped = false, released = false;
    for (;;) {
        const std::int64_t length = b->length;
        if (length >= words) {
            if (passed > far) ws_crowded_words = ws_distance(ws_heap.start, b) + passed;
            return b;
        }
        if (length < 0) {
            pocket* next = ws_after(b, -length);
            if (release_forgotten(b)) released = true;
            b = next;
            ++passed;
            if (--ws_search_steps < 0) {
                ws_compact(words);
                b = ws_heap.rover;
            }
        } else if (length > 0) {
            pocket* next = ws_after(b, length);
            if (next->length > 0) {
                b->length += next->length;
                if (ws_vacated == next) ws_vacated = nullptr;
            } else {
                b = next;
            }
        } else if (!wrapped) {
            wrapped = true;
            b = lowest_candidate();
        } else {
            ws_heap.rover = ws_heap.lowest_free;
            if (!released) ws_compact(words);
            released = false;
            b = lowest_candidate();
        }
    }
}

// The system clears memory when it is first touched, which takes longer than most work with it. So a large block rather
// goes into a hole further down, if one is found soon.
constexpr std::int64_t large_block = 1 << 15;
pocket* rather_touched(pocket* block, std::int64_t words) {
    constexpr std::int64_t words_for_a_step = 256; // a step takes about as long as to clear them
    static std::int64_t touched = 0;               // words of the heap, by earlier large blocks
    touched = std::min(touched, ws_distance(ws_heap.start, ws_heap.top));
    const std::int64_t end = ws_distance(ws_heap.start, block) + words;
    if (end <= touched) return block;
    pocket* b = lowest_candidate();
    for (std::int64_t steps = words / words_for_a_step; b < block && steps != 0; --steps) {
        if (b->length > 0) ws_coalesce_after(b);
        if (b->length >= words) return b;
        b = ws_after(b, std::abs(b->length));
    }
    touched = end;
    return block;
}

// The next search begins behind the block. But once one has passed many others above it, the next ones begin above
// these until as many words have been touched there: the system takes about as long for that.
[[gnu::noinline]] pocket* take_large_block(pocket* found, std::int64_t words) {
    ws_heap.rover = found;
    pocket* const block = rather_touched(found, words);
    pocket* const above = ws_heap.rover;
    take_block(block, words);
    if (block != above && ws_distance(ws_heap.start, above) < ws_crowded_words) ws_heap.rover = above;
    return block;
}

// What an allocation does besides allocating, kept off the fast path.
[[gnu::noinline]] void before_allocation() {
    ws_work_on();
    if (ws_stress_every != 0) ws_stress_step();
}

inline void may_allocate() {
    if (ws_stress_every != 0 || ws_interrupt_pending || rt_attention.turn) [[unlikely]]
        before_allocation();
}

} // namespace

namespace {

unsigned reserve_users = 0;
bool code_has_room = false;

std::int64_t reserve_words() { return std::min<std::uint64_t>(ws_size / 32, 1 << 20) / sizeof(word); }

// Words that the heap may hold; one more ends it.
std::int64_t most_words() {
    const std::uint64_t reserve = reserve_words() * sizeof(word);
    std::uint64_t usual = ws_size - reserve;
    if (ws_heap.size_limit != 0) usual = std::min<std::uint64_t>(usual, ws_heap.size_limit + sizeof(word));
    if (reserve_users != 0)
        usual += reserve;
    else if (code_has_room)
        usual += reserve / 2;
    return usual / sizeof(word) - 1;
}

void give_reserve_back() {
    if (ws_distance(ws_heap.start, ws_heap.top) > most_words()) ws_compact();
}

} // namespace

bool ws_reserve_is_open() { return reserve_users != 0; }
ws_reserve::ws_reserve() { ++reserve_users; }
ws_reserve::~ws_reserve() {
    if (--reserve_users == 0) give_reserve_back();
}

bool ws_code_has_room() { return code_has_room; }
void ws_lend_room_to_code(bool lent) {
    if (std::exchange(code_has_room, lent) && !lent) give_reserve_back();
}

pocket* ws_alloc(std::int64_t words) {
    if (words < 3) [[unlikely]]
        err_signal(err::limit);
    may_allocate();
    pocket* b = ws_heap.rover;
    if (b->length < words) [[unlikely]]
        b = find_free(words);
    if (words >= large_block) [[unlikely]]
        return take_large_block(b, words);
    return take_block(b, words);
}

pocket* ws_alloc_in_vacated(std::int64_t words) {
    may_allocate();
    pocket* const b = std::exchange(ws_vacated, nullptr);
    if (!b || b->length <= 0) return ws_alloc(words);
    ws_coalesce_after(b);
    if (b->length < words) return ws_alloc(words);
    pocket* const rover = ws_heap.rover;
    take_block(b, words);
    if (rover != b) ws_heap.rover = rover;
    return b;
}

pocket* ws_alloc_aligned(std::int64_t words, unsigned rank, unsigned alignment) {
    if (alignment < 2) return ws_alloc(words);
    const std::int64_t spare = alignment - 1;
    pocket* p = ws_alloc(words + spare);
    const std::int64_t lead = -(reinterpret_cast<word>(p) / sizeof(word) + 3 + rank) & spare;
    pocket* block = ws_after(p, lead);
    pocket* rest = ws_after(block, words);
    if (lead != 0) p->length = lead;
    block->length = -words;
    block->type = 0;
    if (spare != lead) rest->length = spare - lead;
    if (lead != 0) ws_note_free(p, lead); // these walk over the blocks that follow, so every length must stand
    if (spare != lead) ws_note_free(rest, spare - lead);
    return block;
}

void ws_note_free(pocket* b, std::int64_t words) {
    if (b < ws_heap.lowest_free) {
        if (b < ws_heap.start) return;
        ws_heap.lowest_free = b;
    }
    // Room just below the roving pointer is used again at once: loops then stay in the cache and touch no new pages.
    pocket* const rover = ws_heap.rover;
    if (b >= rover || ws_distance(b, rover) > 8 * words) return;
    // Behind a large block may lie what was made of it, and what a name still holds. If free room follows these, it is
    // the headroom of an array, and the pointer stays above it.
    constexpr std::int64_t large = 4096 / sizeof(word);
    pocket* next = ws_after(b, words);
    while (next < rover && next->length > 0) next = ws_after(next, next->length);
    for (unsigned most = words < large ? 1 : 3; most != 0 && next < rover && next->length < 0; --most)
        next = ws_after(next, -next->length);
    if (next == rover || exec_environment.rover_moves_back) ws_heap.rover = b;
}

void ws_free(pocket* block) {
    if (!ws_in_heap(block)) {
        if (pock_mapped_release) pock_mapped_release(block);
        return;
    }
    const std::int64_t words = -block->length;
    block->length = words;
    ws_hide(block);
    ws_note_free(block, words);
}

void ws_coalesce_after(pocket* b) {
    pocket* next = ws_after(b, b->length);
    while (next->length > 0) next = ws_after(next, next->length);
    b->length = ws_distance(b, next);
    if (ws_vacated > b && ws_vacated < next) ws_vacated = nullptr;
    if (ws_heap.rover > b && ws_heap.rover < next) ws_heap.rover = b;
    if (ws_heap.lowest_free > b && ws_heap.lowest_free < next) ws_heap.lowest_free = b;
}

// The heap grows by a few times what it holds, so that small programs stay in the cache and collections stay rare; but
// by at most a 64th of the workspace's size, or a 16th once a 16th of it is used.
std::int64_t ws_growth_step(std::int64_t need) {
    constexpr std::int64_t least = 4 << 20 >> 3;
    const std::int64_t used = ws_distance(ws_heap.start, ws_heap.rover) + need;
    const std::int64_t most = ws_size >> (used < std::int64_t(ws_size >> 7) ? 9 : 7);
    return std::min(std::max(4 * std::min(used, most), least), most);
}

std::int64_t ws_extend(std::int64_t need, std::int64_t extra) {
    if (need == 0 && extra == 0) return 0;
    if (extra == -1) extra = ws_growth_step(need);
    const std::int64_t used = ws_distance(ws_heap.start, ws_heap.top);
    const std::int64_t most = most_words();
    std::int64_t low, high;
    if (__builtin_add_overflow(used, need, &low) || __builtin_add_overflow(low, extra, &high)) high = low = most;
    const std::int64_t minimum = (ws_heap.size_minimum + 7) / 8;
    low = std::max(low, minimum);
    high = std::max(high, minimum);
    low = std::min(low, most);
    high = std::min(high, most);
    if (high <= used) return 0;
    if (!ws_region_commit((high + 1) * sizeof(word))) {
        // The memory is short, not the workspace. To go on in tiny steps would mean a compaction for each.
        constexpr std::int64_t least_share = 32;
        const bool for_errors = reserve_users != 0 && need <= reserve_words();
        const std::int64_t least = for_errors ? low : std::min(high, low + used / least_share);
        const auto kind = for_errors ? region_growth::needed : region_growth::considerate;
        bool fits;
        do {
            high = std::max(least, low + (high - low) / 2);
            fits = high > used && ws_region_commit((high + 1) * sizeof(word), kind);
        } while (!fits && high > least);
        if (!fits) return 0;
    }
    pocket* end = ws_after(ws_heap.start, high);
    ws_show(ws_heap.top, high - used + 1);
    end->length = 0;
    ws_heap.top->length = high - used;
    ws_heap.top = end;
    ws_heap.high_water = std::max(ws_heap.high_water, end);
    return high - used;
}

word ws_room() {
    return std::max<std::int64_t>(0, most_words() - ws_distance(ws_heap.start, ws_heap.lowest_free)) * sizeof(word);
}

word ws_usable_bytes() { return most_words() * sizeof(word); }
bool ws_may_grow_by(std::uint64_t words) {
    return ws_distance(ws_heap.start, ws_heap.top) + std::int64_t(words) < most_words();
}

void ws_heap_init() {
    if (ws_heap.start == nullptr) {
        ws_heap.start = reinterpret_cast<pocket*>(ws_reserve_workspace());
        if (ws_heap.start == nullptr) ws_reserve_failed();
        ws_heap.small_int_low = -128;
        ws_heap.small_int_high = 127;
        ws_stress_from_environment();
    }
    for (temp_entry* t = ws_temps; t; t = t->link) t->give();
    if (ws_walk_outside) ws_walk_outside([](held& root) { root = {}; });
    weak_ref_clear_all();
    ws_vacated = nullptr;
    reg = {};
    reg.length = -128; // as of a block in use: 128 words, and then `end`
    ws_heap.rover = ws_heap.lowest_free = ws_heap.top = ws_heap.high_water = ws_heap.start;
    // Empty, so the first allocation goes through compaction, which extends the heap.
    if (!ws_region_commit(sizeof(word))) ws_reserve_failed();
    ws_heap.start->length = 0;
}

namespace {

// Gives back the tail of a block.
void cut_block(pocket* p, std::int64_t words) {
    const std::int64_t rest = -p->length - words;
    if (rest <= 0) return;
    pocket* tail = ws_after(p, words);
    p->length = -words;
    tail->length = -rest;
    ws_free(tail);
}

// Takes words from the free blocks behind a block; false when there are not enough. One word stays free, so that
// the roving pointer always finds a block there.
bool grow_in_place(pocket* p, std::int64_t extra) {
    pocket* next = ws_after(p, -p->length);
    if (next->length <= 0) return false;
    if (next->length <= extra) ws_coalesce_after(next); // not before: the roving pointer would come into the headroom
    const std::int64_t room = next->length;
    if (room <= extra) return false;
    pocket* rest = ws_after(next, extra);
    ws_show(next, extra + 1);
    if (ws_vacated == next) ws_vacated = nullptr;
    if (ws_heap.rover == next) ws_heap.rover = rest;
    if (ws_heap.lowest_free == next) ws_heap.lowest_free = rest;
    rest->length = room - extra;
    p->length -= extra;
    return true;
}

void count_reference(held& pointer) {
    if (pointer.is_pocket()) ++pointer->count;
}

// The pocket in the word grows; interior addresses of its slot follow when it has to be copied.
word* resize(held& h, slot* s, std::int64_t extra) {
    if (extra < 0) err_signal(err::limit);
    may_allocate();
    pocket* p = h.get();
    const std::int64_t old = -p->length;
    if (p->count == 1 && ws_in_heap(p) && grow_in_place(p, extra)) {
        std::memset(p->words() + old, 0, extra * sizeof(word));
        return p->words() + old;
    }
    const unsigned alignment = p->is_plain() ? info_of(p->element()).alignment : 1;
    pocket* grown = ws_alloc_aligned(old + extra, p->rank(), alignment);
    p = h.get();
    std::memcpy(grown->words() + 1, p->words() + 1, (old - 1) * sizeof(word));
    std::memset(grown->words() + old, 0, extra * sizeof(word));
    const bool was_mapped = map_is_mapped(grown);
    grown->type &= ~type_flag::mapped;
    grown->count = 1;
    ws_walk_pocket(count_reference, grown);
    if (was_mapped) {
        temp_entry made{held(grown)};
        map_meet_lost_page();
        made.give();
    }
    if (s) {
        const std::ptrdiff_t distance = reinterpret_cast<std::uint8_t*>(grown) - reinterpret_cast<std::uint8_t*>(p);
        if (s->companion) s->companion += distance;
        if (s->accessor) {
            s->accessor->cursor += distance;
            s->accessor->start += distance;
        }
    }
    pock_release(h);
    h = grown;
    return grown->words() + old;
}

} // namespace

word* pock_resize(held& root_word, std::int64_t extra_words) { return resize(root_word, nullptr, extra_words); }
word* pock_resize(slot& s, std::int64_t extra_words) { return resize(s.value, &s, extra_words); }

void pock_shrink_vector(pocket* vector, word count) {
    cut_block(vector, pock_words_needed(vector->element(), 1, count));
    vector->shape()[0] = count;
}

void pock_grow_vector(slot& vector, word added) {
    const element_type type = vector->element();
    const word count = vector->shape()[0];
    word grown;
    if (__builtin_add_overflow(count, added, &grown)) err_signal(err::limit);
    pock_resize(vector, pock_words_needed(type, 1, grown) - pock_words_needed(type, 1, count));
    vector->shape()[0] = grown;
}

bool pock_try_grow(pocket* p, element_type type, unsigned rank, word count) {
    if (p->count != 1) return false;
    const std::int64_t old = -p->length, extra = pock_words_needed(type, rank, count) - old;
    if (extra <= 0) return true;
    if (!ws_in_heap(p) || !grow_in_place(p, extra)) return false;
    if (type == element_type::nested) std::memset(p->words() + old, 0, extra * sizeof(word));
    return true;
}

void pock_trim(pocket* p) {
    if (p->is_array()) cut_block(p, pock_words_needed(p->element(), p->rank(), p->item_count()));
}

pocket* pock_begin_later(pocket* p, std::int64_t words) {
    const std::int64_t length = p->length;
    const word type = p->type;
    pocket* const moved = ws_after(p, words); // its header may lie over the old one
    moved->length = length + words;
    moved->count = 1;
    moved->type = type;
    p->length = words;
    ws_note_free(p, words);
    return moved;
}

void pock_trim_to_headroom(pocket* p) {
    pocket* const rover = ws_heap.rover;
    pock_trim(p);
    ws_heap.rover = rover;
}

void ws_for_each_block(block_visitor visit) {
    for (pocket* b = ws_heap.start; b->length != 0;) b = b->length > 0 ? ws_after(b, b->length) : visit(b);
}

} // namespace zalvor
