#include "core/structures/ctrl_frames.h"

#include "core/structures/ctrl_statement.h"
#include "core/structures/move_call.h"
#include "core/threads/hold.h"
#include "spaces/space.h"

namespace zalvor {

namespace {

structure_frame* innermost(context_frame* f) { return f->structures.as<structure_frame>(); }

held space_around_withs(context_frame* f) {
    held space;
    for (structure_frame* s = innermost(f); s; s = s->link.as<structure_frame>())
        if (s->is_with()) space = (*s)[0];
    return space;
}

// Another :With inside this one may go on. At its end it would lead back into this one's space; from now on it leads to
// where this one would have led.
void leave_with(structure_frame* with) {
    structure_frame* within = nullptr;
    for (structure_frame* s = innermost(function_frame()); s != with; s = s->link.as<structure_frame>())
        if (s->is_with()) within = s;
    if (!within) return ctrl_change_space((*with)[0], (*with)[1]);
    std::swap((*within)[0], (*with)[0]);
    std::swap((*within)[1], (*with)[1]);
}

void discard_structure(context_frame* f) {
    structure_frame* s = innermost(f);
    // For a function that ends as a whole. When ctrl_pop_frame() calls, it has switched already: this does nothing.
    if (s->is_with()) ns_switch_with_previous((*s)[0], (*s)[1]);
    if (s->type & structure_frame::holds_tokens) thr_release_holds((*s)[0].get());
    ctrl_dispose_of_contents(s);
    held old = s;
    f->structures = std::exchange(s->link, held{});
    pock_release(old);
}

} // namespace

void ctrl_change_space(held space, held previous) {
    if (function_frame()->entry_type() != entry::running) return ns_switch_with_previous(space, previous);
    ns_move_call(function_frame(), space, previous, space_around_withs(function_frame()));
}

void ctrl_pop_frame() {
    if (structure_frame* const s = innermost(function_frame()); s->is_with()) ctrl_change_space((*s)[0], (*s)[1]);
    discard_structure(function_frame());
}

void ctrl_end_effect(structure_frame* structure) {
    const temp_entry s{pock_share(structure)};
    const auto frame = [&]() -> structure_frame& { return *s.value.as<structure_frame>(); };
    if (frame().is_with()) leave_with(&frame());
    if (frame().type & structure_frame::holds_tokens) thr_release_holds(frame()[0].get());
    ctrl_dispose_of_contents(&frame());
    frame().type &= ~(structure_frame::ends_by_jump | structure_frame::holds_tokens | structure_frame::disposes);
    frame().type |= structure_frame::has_ended;
}

void ctrl_leave_structures(unsigned depth) {
    while (innermost(function_frame()) && innermost(function_frame())->depth() >= depth) ctrl_pop_frame();
}

// Deeper structures were left by a jump.
structure_frame* ctrl_find_frame(unsigned depth) {
    structure_frame* const s = innermost(function_frame());
    if (!s || s->depth() <= depth) return s;
    ctrl_leave_structures(depth + 1);
    return innermost(function_frame());
}

structure_frame* ctrl_structure_of(unsigned depth) {
    structure_frame* s = ctrl_find_frame(depth);
    return s && s->depth() == depth ? s : nullptr;
}

structure_frame* ctrl_structure_of(unsigned depth, structure_size size) {
    structure_frame* const s = ctrl_structure_of(depth);
    return s && s->has(size) ? s : nullptr;
}

structure_frame* ctrl_push_frame(word keyword, unsigned depth, structure_size size) {
    ctrl_leave_structures(depth);
    structure_frame* const s = ctrl_new_structure(depth, size);
    s->set_keyword_link(keyword);
    s->link = std::exchange(function_frame()->structures, s);
    return s;
}

void ctrl_keep_value(slot& value, word keyword, unsigned depth, structure_size size) {
    structure_frame& s = *ctrl_push_frame(keyword, depth, size); // before the value leaves its slot: this may move it
    s[0] = value.give();
}

void ctrl_discard_structures(context_frame* f) {
    while (f->structures) discard_structure(f);
}

} // namespace zalvor
