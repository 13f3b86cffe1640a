/*
 * Keeps the interpreter's registers and modes in a linked chain of frames while another evaluation
 * runs, and puts them back when it ends. A push moves references out of the registers into a new
 * frame; the matching pop moves them back and releases what the registers held meanwhile. Each pop
 * works on whatever frame is on top, so pushes and pops must nest strictly. A frame that somebody
 * else still refers to is unlinked but lives on. Two walks down the chain tell which kind of
 * evaluation, or which call, is the nearest.
 */
#include "spaces/stack.h"

#include "codes/err.h"
#include "memory/heap/memory1.h"
#include "runtime/syserror.h"
#include "spaces/doors/frame_doors.h"
#include "spaces/space.h"

#include <algorithm>

namespace zalvor {

executor_state exec;

namespace {

// Bits 28 to 31 of a frame's type number its layout. In older workspaces a frame of local names has another one: it
// lacks one of its two spaces, or both.
constexpr word context_layout = word(2) << 28;
constexpr word table_type = 0x20004005;

// A zeroed frame on top of the stack.
template <class Frame> Frame* push_new(std::int64_t words, word type) {
    auto frame = static_cast<Frame*>(ws_new_record(words, type));
    si_push(frame);
    return frame;
}

// Values kept by frames lie in registers again: what the register held goes first.
void restore(slot& to, held& from) { to.set(std::exchange(from, held{})); }
void restore(held& to, held& from) {
    pock_release(to);
    to = std::exchange(from, held{});
}

} // namespace

// No count changes: the link takes over the stack's reference to the old top, and the stack takes
// over the caller's reference to the new frame.
void si_push(si_frame* frame) {
    frame->link = reg.si_top;
    reg.si_top = frame;
}

void si_drop_top() {
    held frame = reg.si_top;
    // With a count of 1 the link is moved out, so releasing the frame below can't take the rest of
    // the stack with it. Otherwise the frame keeps its link and the stack needs a reference of its
    // own.
    if (frame->count == 1)
        reg.si_top = std::exchange(frame.as<si_frame>()->link, held{});
    else // somebody still looks at the frame, and through it at those below
        reg.si_top = pock_share(frame.as<si_frame>()->link);
    pock_release(frame);
}

// The sole holder's frame is freed without releasing its words, so the caller must have emptied
// each counted one except the link, whose reference passes to the stack.
void si_drop_emptied_top() {
    si_frame* frame = si_top();
    if (frame->count != 1) return si_drop_top();
    reg.si_top = frame->link;
    ws_free(frame);
}

void si_push_function_frame(unsigned entry_type) {
    auto f =
        push_new<context_frame>(words_in<context_frame>, frame_type(frame_kind::context, entry_type) | context_layout);
    // Measured before the next line gives the code away. The pop adds this offset to the start of
    // the restored code, so the code register must be back before the token pointer is set.
    f->token = token_pointer() ? token_pointer() - reinterpret_cast<std::uint8_t*>(reg.code.get()) : 0;
    f->code = reg.code.give();
    f->names = std::exchange(reg.name_table, held{});
    f->pending_function = std::exchange(reg.pending_function, held{});
    f->space = pock_share(reg.current_space);
    f->previous_space = pock_share(reg.previous_space);
    f->modes = exec.modes;
    f->statement_offset = exec.statement_offset;
}

void si_pop_function_frame() {
    auto f = si_top<context_frame>();
    if (f->frame_class() != frame_kind::context) fatal_syserror(syserror::wrong_frame, f->frame_class());
    if (f->structures) ctrl_discard_structures(f);
    pock_release(f->parked);
    restore(reg.name_table, f->names);
    restore(reg.code, f->code);
    restore(reg.pending_function, f->pending_function);
    if (reg.code.is_pocket()) token_pointer() = reinterpret_cast<std::uint8_t*>(reg.code.get()) + f->token;
    exec_restore_modes(f->modes);
    exec.modes.member_context = 0; // no call comes back between ⎕BASE and the name behind its dot
    exec.statement_offset = f->statement_offset;
    // Another holder still finds the function, its name table and the spaces in the frame. Without
    // one, they are released here, as si_drop_emptied_top requires.
    if (f->count != 1) return si_drop_top(); // somebody still looks at it
    for (held* word : {&f->function, &f->source, &f->space, &f->previous_space}) si_release_shared(*word);
    si_drop_emptied_top();
}

void si_push_arg_frame(unsigned entry_type) {
    auto f = push_new<argument_frame>(words_in<argument_frame>, frame_type(frame_kind::arguments, entry_type));
    f->left = reg.left.give();
    f->right = reg.right.give();
    f->function = std::exchange(reg.function, held{});
    f->statement_offset = exec.statement_offset;
    f->modes = exec.modes;
    // Changed only after the modes were copied, so the frame keeps the earlier value.
    exec.modes.function_expression = no_function;
}

void si_pop_arg_frame() {
    auto f = si_top<argument_frame>();
    restore(reg.left, f->left);
    restore(reg.right, f->right);
    restore(reg.function, f->function);
    // si_return_to_caller still asks whether the call that has ended was to give a result.
    const std::uint8_t expected = exec.modes.result_expected;
    exec_restore_modes(f->modes);
    exec.modes.result_expected = expected;
    exec.statement_offset = f->statement_offset;
    si_drop_emptied_top();
}

void si_restore_frame_space(context_frame* frame) {
    // This extra reference keeps the frame alive until the switch is over.
    const temp_entry keep{pock_share(frame)};
    ns_switch_with_previous(frame->space, frame->previous_space);
}

// The nearest frame that decides wins; argument frames, local names and other context entries are
// passed over. An empty chain counts as the session.
context_kind si_context_kind(si_frame* frame) {
    for (; frame; frame = frame->below()) {
        const unsigned entry_type = frame->entry_type();
        if (is_dfn(frame))
            return static_cast<dfn_frame*>(frame)->flags & dfn_frame::level ? context_kind::session
                                                                            : context_kind::function;
        if (si_begins_stack(frame)) return context_kind::session;
        if (frame->frame_class() != frame_kind::context) continue;
        switch (entry_type) {
        case entry::none:
        case entry::suspended: return context_kind::session;
        case entry::evaluated_input: return context_kind::evaluated_input;
        case entry::running: return context_kind::function;
        case entry::execute:
            // With frames parked, the ⍎ acts in an outer scope, so the frames further down decide.
            if (static_cast<context_frame*>(frame)->parked.empty()) return context_kind::execute;
            break;
        }
    }
    return context_kind::session;
}

// Suspended calls count as levels too, and an ⍎ is passed over, whether or not it has parked
// frames.
si_frame* si_nearest_function_level(si_frame* frame) {
    for (; frame; frame = frame->below()) {
        if (si_is_level(frame)) return frame;
        if (frame->frame_class() == frame_kind::bottom) return nullptr;
        if (frame->frame_class() != frame_kind::context) continue;
        const unsigned entry_type = frame->entry_type();
        if (entry_type == entry::none || entry_type == entry::evaluated_input) return nullptr;
    }
    return nullptr;
}

slots_frame* pock_push_frame(unsigned entry_type, unsigned extra_words, unsigned slots) {
    auto f = push_new<slots_frame>(words_in<slots_frame> + extra_words, frame_type(frame_kind::other, entry_type));
    f->slots = slots;
    return f;
}

void pock_push_hold(slot& s) {
    // Pushed before the slot is emptied, so the slot still holds its value during the allocation.
    const auto frame = pock_push_frame<holding_frame>(entry::hold);
    frame->value = s.give();
}

void pock_pop_hold(slot& s) {
    // The holding frame must be on top again by now; whatever the slot has received since is
    // released.
    restore(s, si_top<holding_frame>()->value);
    si_drop_top();
}

local_frame* pock_new_entry_table(unsigned entries) {
    // A table of 2 entries takes 7 + 3 × 2 = 13 words.
    const std::int64_t words = words_in<local_frame> + words_in<local_entry> * entries;
    auto table = static_cast<local_frame*>(ws_new_record(words, table_type));
    table->entries = entries;
    return table;
}

} // namespace zalvor
