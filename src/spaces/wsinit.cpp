/*
 * Builds a clear workspace from nothing: heap constants, root space, stack, then the default of
 * each system variable. Defaults come from calling sysfn_sysvar_assign with reg.right empty. The
 * session's variables follow separately, since they need the root space to exist. Two further
 * functions turn the session's mode flags into a word and back.
 */
#include "spaces/wsinit.h"

#include "codes/event.h"
#include "memory/compact.h"
#include "memory/constants.h"
#include "memory/heap/memory1.h"
#include "spaces/space.h"
#include "spaces/stack.h"
#include "spaces/sysvars/quadvar.h"
#include "spaces/thread.h"

#include <utility>

namespace zalvor {

namespace {

constexpr unsigned session_flags = 19; // the bytes of exec_modes before free_19: a flag behind them would not be saved

void push_bottom_frame() {
    const auto frame = static_cast<si_frame*>(ws_alloc(words_in<si_frame>));
    frame->count = 1;
    frame->type = word(pocket_class::record);
    si_push(frame);
}

std::int64_t running_levels() { // contexts and direct functions down to the latest suspension
    std::int64_t levels = 0;
    for (const si_frame* f = si_top(); f && !si_is_suspended(f) && !si_begins_stack(f); f = f->below())
        levels += f->frame_class() == frame_kind::context || is_dfn(f);
    return levels;
}

} // namespace

void ws_init_stack() {
    ws_running_levels = running_levels;
    push_bottom_frame();
    thr_init_table();
}

void ws_init_workspace() {
    // The constants come first because defaults are made from them, as in trap_default_value.
    ws_init_heap_constants();
    ns_create_root();
    ws_init_stack();
    for (unsigned code = sysvar::dmx + 1; code-- > 0;) // dmx is the last with a ⎕ name
        if (code != sysvar::se) {
            // Emptied on each pass, so nothing left there by one assignment is taken for the value
            // of the next.
            reg.right.release(); // no value: the default
            sysfn_sysvar_assign(code);
        }
    ws_compact();
}

void ws_init_session() {
    constexpr unsigned variables[] = {sysvar::pw, sysvar::path, sysvar::se};
    const temp_entry block{pock_new(element_type::nested, 1, std::size(variables))};
    // The temporary takes the previous block out of the register and releases it at once.
    temp_entry{std::exchange(reg.session_variables, pock_share(block.value))};
    const space_guard guard;
    ns_switch_to_space(reg.root_space);
    reg.right.release();
    for (const unsigned code : variables) sysfn_sysvar_assign(code);
}

word exec_pack_session_flags(const exec_modes& modes) {
    word bits = 0;
    // Any nonzero byte gives a 1: with bytes 0 and 3 set, the word is 1 + 8 = 9.
    for (unsigned i = 0; i < session_flags; ++i)
        bits |= word(reinterpret_cast<const std::uint8_t*>(&modes)[i] != 0) << i;
    return bits;
}

void exec_unpack_session_flags(word bits) {
    // Also clears the modes behind the saved flags, which the loop doesn't reach.
    exec.modes = {};
    for (unsigned i = 0; i < session_flags; ++i) reinterpret_cast<std::uint8_t*>(&exec.modes)[i] = bits >> i & 1;
}

void ws_clear_workspace() {
    const bool armed = std::exchange(ws_interrupts_armed, false);
    ws_init_workspace();
    ws_init_session();
    ws_compact();
    ws_interrupts_armed = armed;
    exec_broadcast_ws_event(ws_event::cleared);
    // Reset last, because the steps above compact the heap themselves.
    ws_compactions = ws_freed_passes = ws_compactions_asked = 0;
}

} // namespace zalvor
