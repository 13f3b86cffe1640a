/*
 * Walks depth first through the references inside a value, with one slot that carries the current
 * reference and a chain of frames on the execution stack in place of recursion. Entering a pocket
 * moves it from the slot into a new frame, and its children are then loaded into the slot in turn.
 * After the visit on the way up, the child is stored back and the next one loaded; when none is
 * left, the frame goes and the pocket returns to the slot. Since position, depth and flags live in
 * the frames, a walk can stop for a transfer and go on later.
 */
#include "memory/values/trav.h"

#include "codes/err.h"
#include "memory/frame_words.h"
#include "memory/heap/memory1.h"
#include "memory/heap/release.h"
#include "memory/layouts.h"
#include "memory/values/unshare.h"

#include <iterator>
#include <utility>

namespace zalvor {

namespace {

struct traverse_frame : pocket { // one for each pocket that is entered
    held link;
    word slots;   // 1
    held entered; // taken out of the slot meanwhile
    word flags;
    word position; // of the pointer word being visited
    word free_8, free_9;
    word depth;
    void* user;

    static constexpr std::int64_t words_long = 12;
    static constexpr word type_word = 0x50B5;
};
// ws_alloc is given words_long, so a new field needs a larger number there.
static_assert(sizeof(traverse_frame) == traverse_frame::words_long * 8);

traverse_frame* top_frame() { return reg.si_top.as<traverse_frame>(); }
bool is_traverse_frame(held h) { return h.is_pocket() && h->whole_type() == traverse_frame::type_word; }

// The allocation comes first because it may move pockets: until then the slot keeps the reference.
// The frame is linked as the top only when all its fields are set.
void enter(slot& s, word flags, word depth, void* user) {
    pocket* p = ws_alloc(traverse_frame::words_long);
    auto frame = static_cast<traverse_frame*>(p);
    frame->count = 1;
    frame->type = traverse_frame::type_word;
    frame->slots = 1;
    frame->entered = s.give();
    frame->flags = flags;
    frame->position = frame->free_8 = frame->free_9 = 0;
    frame->depth = depth;
    frame->user = user;
    frame->link = std::exchange(reg.si_top, held(frame));
}

// Both the link and the entered pocket are moved out of the frame before it is released, so that
// their references live on in si_top and the slot.
void leave(slot& s) {
    traverse_frame* frame = top_frame();
    reg.si_top = std::exchange(frame->link, held{});
    s.take(frame->entered);
    held done = frame;
    pock_release(done);
}

// The n-th word that the class's walker visits.
held* walked_word(pocket* p, word n) {
    // The walker's callback captures nothing, hence the static variables; the function must not be
    // entered again while it runs. Each call walks the pocket from its start.
    static held* found;
    static word left;
    found = nullptr;
    left = n;
    ws_walk_pocket(
        [](held& pointer) {
            if (left-- == 0) found = &pointer;
        },
        p);
    return found;
}

held* record_word(pocket* p, word n) {
    const word slots = static_cast<record_head*>(p)->slots;
    const auto at = [p](word number) { return reinterpret_cast<held*>(p->words() + number); };
    if (p->whole_type() == space_ref::type_word) return n == 0 ? &static_cast<space_ref*>(p)->record : nullptr;
    switch (record_class(p)) {
    case frame_kind::context: {
        using namespace context_word;
        constexpr word visited[] = {parked, function, code, names, pending_function};
        return n < std::size(visited) ? at(visited[n]) : nullptr;
    }
    case frame_kind::locals: { // the name and the old value of each entry
        using namespace local_word;
        // With 3 entries there are 6 words to visit, and n = 5 is the second word of entry 2:
        // first_entry + 2 * entry_size + 1.
        return n < 2 * slots ? at(first_entry + n / 2 * entry_size + n % 2) : nullptr;
    }
    case frame_kind::other: return n < slots ? at(slots_word::first + n) : nullptr;
    case frame_kind::bare: return nullptr;
    default: err_signal(err::nonce);
    }
}

// The parts of a function that is bound to a namespace are visited from right to left: the namespace comes first.
held* code_cell_word(pocket* p, word n) {
    code_cell* const cell = static_cast<code_cell*>(p);
    const bool right_first = cell->code.bits == cell_code::in_space ||
                             (cell->code.bits == cell_code::right_before_left && !(p->type & code_cell::train));
    held* const parts[] = {&cell->left, &cell->code, &cell->right};
    if (n >= std::size(parts)) return nullptr;
    return parts[right_first ? std::size(parts) - 1 - n : n];
}

// The n-th word that a walk over values visits in a pocket; null after the last.
held* visited_word(pocket* p, word n) {
    switch (p->kind()) {
    // An empty nested array still has one item, its prototype, and that is visited too.
    case pocket_class::nested: return n < std::max<word>(p->item_count(), 1) ? p->items() + n : nullptr;
    case pocket_class::record: return record_word(p, n);
    case pocket_class::code_cell: return code_cell_word(p, n);
    case pocket_class::name:
    case pocket_class::list:
    case pocket_class::function:
    case pocket_class::external:
    case pocket_class::native_call: return walked_word(p, n);
    case pocket_class::cell:
        if (p->subtype() == indirect::shared_variable || p->subtype() == indirect::conversation) err_signal(err::nonce);
        return walked_word(p, n);
    default: err_signal(err::nonce);
    }
}

// Loads the next reference of the pocket on top into the slot; false after the last.
bool next_child(slot& s) {
    traverse_frame* frame = top_frame();
    // Immediate values inside pockets are passed over, so visitors meet them only as the value
    // itself, at depth 0. The position stays on the child that was loaded until store_child moves
    // it on.
    while (held* pointer = visited_word(frame->entered.get(), frame->position)) {
        if (!pointer->is_immediate()) {
            s.share(*pointer);
            return true;
        }
        ++frame->position;
    }
    return false;
}

// The word is looked up anew, as pockets may have moved during the visit. The child was shared
// into the slot, not taken, so even an unchanged one is written back and its extra reference
// released.
void store_child(slot& s) {
    traverse_frame* frame = top_frame();
    held& field = *visited_word(frame->entered.get(), frame->position++);
    held old = std::exchange(field, s.give());
    pock_release(old);
}

} // namespace

action ws_traverse(traverse_visitor pre, traverse_visitor post, slot& s, word flags, void* user) {
    constexpr word classes = 0xFFFF;
    word depth = 0;
    if (flags & traverse_flag::resume) {
        flags &= ~traverse_flag::resume;
        // Without a matching frame on top, the walk had stopped at the value itself and starts
        // again at depth 0. The user pointer is what tells this walk's frames from those of
        // another.
        if (is_traverse_frame(reg.si_top) && top_frame()->user == user) {
            depth = top_frame()->depth;
            flags = top_frame()->flags;
        }
    }
    for (;;) {
        const answer<word> down = pre(s, depth, flags, user);
        if (down.go != action::act_none) return down.go;
        // Only the low 16 bits of the answer choose classes; the higher ones just travel along in
        // the flags.
        if (s.is_pocket() && down.value & classes & traverse_flag::class_bit(s->kind())) {
            enter(s, down.value, ++depth, user);
            flags = down.value;
            if (next_child(s)) continue;
            leave(s);
            --depth;
        }
        // For a nested array of two simple items that is entered, the order is: pre for the array,
        // pre and post for the first item, pre and post for the second, post for the array.
        for (;;) { // up again, until there is a next reference to visit
            // A pocket deeper down may have been visited with other flags, so those of the frame
            // around are fetched again.
            const word around = depth > 0 ? top_frame()->flags : flags;
            const answer<word> up = post(s, depth, around, user);
            if (up.go != action::act_none) return up.go;
            flags = around;
            if (up.value & traverse_flag::again) break;
            if (depth == 0) return action::act_none;
            store_child(s);
            if (next_child(s)) break;
            leave(s);
            --depth;
        }
    }
}

void* ws_traverse_user() { return top_frame()->user; }

void iass_unshare_walk_frames(word depth) {
    // Goes from the innermost frame outwards. A copy made here reaches the pocket around it only
    // by store_child on the way up, so that pocket must be private as well. At least this many
    // walk frames must be on top.
    for (temp_entry frame{pock_share(reg.si_top)}; depth-- > 0; frame.share(frame.value.as<traverse_frame>()->link)) {
        // The pocket is moved into a slot while it is copied, because the frame itself may move
        // then; the frame is reached again through its own slot afterwards.
        temp_entry entered;
        entered.take(frame.value.as<traverse_frame>()->entered);
        pock_unshare(entered);
        frame.value.as<traverse_frame>()->entered = entered.give();
    }
}

} // namespace zalvor
