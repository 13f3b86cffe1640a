/*
 * Lets a thread's stack go on in the frames of its ancestors, though each thread keeps its own
 * frames. When a child is made, thr_hand_down_view notes which frames of its parent it may see.
 * While a thread runs, its base frame and those of its ancestors are linked to the parent's frames
 * that remain of that list. A thread_view_closed swaps locals out and cuts these links before
 * another thread takes over; its destructor builds them again for the thread that runs by then, in
 * the reverse order.
 */
#include "core/threads/view.h"

#include "runtime/syserror.h"
#include "spaces/shadow.h"
#include "spaces/space.h"

#include <algorithm>
#include <span>

namespace zalvor {

namespace {

// visible_part sets it on the child's ancestry and clears it again before it returns, so that
// walking the parent's stack takes one bit test per frame instead of a search through the list.
constexpr word inherited = word(1) << 62; // in a frame's type word, only while a view is linked

bool is_locals(const si_frame* f) { return f->frame_class() == frame_kind::locals; }
bool is_out_of_scope(const si_frame* f) { return is_locals(f) && f->entry_type() == locals_swapped_out; }
bool is_handed_down(const si_frame* f) {
    return f->frame_class() == frame_kind::context || si_is_level(f) || is_locals(f);
}

enum class reach { own_frames, whole_stack };

// With own_frames the walk stops before the frame that ends the thread; with whole_stack it
// follows linked views to the bottom.
template <class Visit> void each_frame(reach how_far, bool (*wanted)(const si_frame*), Visit visit) {
    for (si_frame* f = si_top(); f && !(how_far == reach::own_frames && si_ends_thread(f)); f = f->below())
        if (wanted(f)) visit(f);
}

// Holding a frame keeps its address from being used for another. Empty for none.
held list_of_frames(reach how_far, bool (*wanted)(const si_frame*)) {
    // Counted first, as the list gets its length when it is made. Both passes must meet the same
    // frames, so the stack may not change between them.
    word count = 0;
    each_frame(how_far, wanted, [&](si_frame*) { ++count; });
    if (count == 0) return {};
    thread_list* const list = thr_new_list(count);
    held* next = list->begin();
    each_frame(how_far, wanted, [&](si_frame* f) { *next++ = pock_share(f); });
    return list;
}

std::span<held> frames_in(held list) {
    return list ? std::span<held>(list.as<thread_list>()->begin(), list.as<thread_list>()->end()) : std::span<held>();
}

// Compares from the top down, element by element. A longer stack stops short of reading past the
// list; a longer list, say 3 entries against 2 frames, is caught by the final count.
bool lists_own_frames(held list) {
    const std::span<held> frames = frames_in(list);
    std::size_t at = 0;
    bool same = true;
    each_frame(reach::own_frames, is_handed_down,
               [&](si_frame* f) { same &= at < frames.size() && frames[at++] == held(f); });
    return same && at == frames.size();
}

// Names that the parent has localised since stand directly below the function that they belong to.
void hide_later_locals(si_frame* function, thread_record* child) {
    while (is_locals(function->below()) && !(function->below()->type & inherited)) {
        si_frame* const later = function->below();
        // The frame moves from the function's link to the front of hidden_locals with its
        // reference. From F, L3, L2, L1 with only L1 inherited, F ends up linked to L1, and the
        // hidden chain is L2, L3; popping that chain puts L3 back on top.
        function->link = std::exchange(later->link, child->hidden_locals);
        child->hidden_locals = later;
    }
}

// Where the child's stack goes on. Statements of the function's line go with it: a trap may lead there.
si_frame* visible_part(thread_record* child, const thread_record* parent) {
    const std::span<held> ancestry = frames_in(child->ancestry);
    for (const held frame : ancestry)
        if (frame) frame->type |= inherited;
    // Walks down from the parent's top to the first frame the child was shown. If none is left, it
    // ends at the parent's own end frame, and the loop over the ancestry below releases every
    // entry.
    si_frame *above = nullptr, *first = parent->saved_top.as<si_frame>();
    while (!(first->type & inherited) && !si_ends_thread(first)) above = std::exchange(first, first->below());
    if (!si_ends_thread(first) && !is_locals(first)) hide_later_locals(first, child);
    for (const held frame : ancestry)
        if (frame) frame->type &= ~inherited;
    for (held& frame : ancestry) { // those that have gone need not keep their values
        if (frame == held(first)) break;
        pock_release(frame);
    }
    return above && above->frame_class() == frame_kind::statements ? above : first;
}

void thr_link_parent_frames() {
    si_frame* base = si_top();
    // From the running thread down to the session. Once a base is linked, its below() is in the
    // parent's frames, from which si_base_frame finds the next base.
    for (const apl_thread* child = &thr_self(); child->parent; child = child->parent) {
        base = si_base_frame(base);
        base->link = pock_share(visible_part(child->record(), child->parent->record()));
        base = base->below();
    }
}

void thr_unlink_parent_frames() {
    si_frame* frame = si_top();
    for (const apl_thread* child = &thr_self(); child->parent; child = child->parent) {
        si_frame* const base = si_base_frame(frame);
        // Read before the link is released, since the link is the way to the parent's frames.
        frame = base->below();
        pock_release(base->link);
        // visible_part may have linked to the statements above the function; the hidden locals
        // belong below the function itself.
        if (frame->frame_class() == frame_kind::statements) frame = frame->below();
        for (held& hidden = child->record()->hidden_locals; hidden;) {
            si_frame* const later = hidden.as<si_frame>();
            hidden = std::exchange(later->link, frame->link);
            frame->link = later;
        }
    }
}

void mark_frames(held list, unsigned entry_type) {
    for (const held frame : frames_in(list)) frame.as<si_frame>()->set_entry_type(entry_type);
}

} // namespace

void thr_hand_down_view(slot& child) {
    const apl_thread* const sibling = thr_after(thr_self()); // many are made from one line
    const held theirs = sibling->parent == &thr_self() ? sibling->record()->ancestry : held{};
    // A sibling's list is shared only if it still matches this stack frame by frame; one with
    // released entries, or from before the stack changed, doesn't.
    const held ancestry =
        lists_own_frames(theirs) ? pock_share(theirs) : list_of_frames(reach::own_frames, is_handed_down);
    child.value.as<thread_record>()->ancestry = ancestry;
    const held out_of_scope = list_of_frames(reach::whole_stack, is_out_of_scope);
    child.value.as<thread_record>()->out_of_scope = out_of_scope;
}

// Which of the shared frames are out of scope is each thread's own affair.
thread_view_closed::thread_view_closed() {
    // Gathered while the links still stand, so that it covers the ancestors' frames as well.
    temp_entry out_of_scope{list_of_frames(reach::whole_stack, is_out_of_scope)};
    si_swap_local_global();
    // Shared frames are left as active, and the next thread then marks those of its own list.
    mark_frames(out_of_scope.value, locals_active);
    thr_running()->out_of_scope = out_of_scope.give();
    thr_unlink_parent_frames();
}

thread_view_closed::~thread_view_closed() noexcept(false) {
    // The links come first, and the locals are swapped back only when the frames out of scope are
    // marked. thr_running() may be another thread than in the constructor, so this list is the one
    // that thread noted when it was closed.
    thr_link_parent_frames();
    mark_frames(thr_running()->out_of_scope, locals_swapped_out);
    pock_release(thr_running()->out_of_scope);
    si_swap_locals_back();
}

namespace {

// The running thread only says what it is doing when it has to wait.
bool thr_state_agrees(const apl_thread& thread) {
    if (&thread == &thr_self()) return true;
    si_frame* const top = thr_top(thread);
    switch (thread.state()) {
    case thread_state::direct_function: return si_is_direct_level(top);
    case thread_state::defined_function: return !si_is_direct_level(top);
    case thread_state::suspended:
        return si_is_suspended(top) || si_begins_stack(top) || si_context_kind(top) == context_kind::evaluated_input;
    // Waiting states say nothing about the top frame, so there is nothing to compare.
    default: return true;
    }
}

} // namespace

void thr_check_stacks() {
    for (const apl_thread* thread : thr_all()) {
        const si_frame* last = thr_top(*thread);
        while (last && !si_ends_thread(last)) last = last->below();
        const bool is_session = thread->number == 0;
        // The session, number 0, must end in the bottom frame and every other thread in a thread
        // base; equality of the two flags means the wrong kind of end.
        if (!last || si_is_thread_base(last) == is_session) fatal_syserror(syserror::stack_without_end, thread->number);
        if (!thr_state_agrees(*thread)) fatal_syserror(syserror::stack_without_end, thread->number);
    }
}

} // namespace zalvor
