// After an error: who takes it.
#include "core/errors/trap_search.h"

#include "codes/err.h"
#include "core/doors/callin.h"
#include "core/errors/dmx.h"
#include "core/errors/unwind.h"
#include "core/exec.h"
#include "core/functions/dfn.h"
#include "core/structures/ctrl_traps.h"
#include "core/threads/view.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "runtime/settings/session_options.h"
#include "spaces/shadow.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"
#include "spaces/thread.h"

namespace zalvor {

namespace {

using namespace trap_flag;
std::int32_t trap_flags() { return cfg_options.trap_flags; }

local_entry* trap_in(si_frame* f) { // the entry by which a frame localises ⎕TRAP
    // A frame that hides no values is not a local_frame, or holds nothing to look for, so the cast
    // below must wait for this test.
    if (!shadow_hides_values(f)) return nullptr;
    const held name = (*reg.system_names.as<pocket_list>())[sysvar::trap];
    auto names = static_cast<local_frame*>(f);
    // The test compares first and steps down afterwards, so the body sees the last entry first and
    // a frame without entries is left at once. An entry whose value is empty doesn't count.
    for (local_entry* e = names->end(); e-- != names->begin();)
        if (e->name == name && e->value) return e;
    return nullptr;
}

bool is_level(const si_frame* f) {
    if (f->frame_class() != frame_kind::context) return false;
    const unsigned e = f->entry_type();
    return e == entry::execute || e == entry::suspended || e == entry::running || e == entry::session_line;
}

// Somebody waits below this frame for the answer, or for the error.
bool keeps_traps_out(const si_frame* f) {
    return si_is_native_call_frame(f) || (si_is_thread_base(f) && thr_self().owner);
}

// The level that set a trap. `found_in` is the frame that kept the trap's value, null for the value in force.
struct setter {
    // Null if no frame localised it, so that the trap belongs to the bottom of the stack.
    si_frame* names = nullptr; // in which it localised ⎕TRAP
    si_frame* level = nullptr;
    si_frame* statements = nullptr;
    // False if a waiting caller, or a suspended level that the settings keep quiet, lies on the
    // way to that level.
    bool reachable = true;
};
// A value kept in a frame was set farther out than that frame, so localisations down to and
// including found_in are passed over, and the next one below is the setter's. If f and g both
// localise ⎕TRAP and g called f, the value kept in f's frame is g's. Without found_in, the topmost
// localisation is the one.
setter level_that_set(const si_frame* found_in) {
    setter s;
    const bool quiet = trap_flags() & quiet_while_suspended;
    bool above = found_in != nullptr;
    for (si_frame* f = si_top(); f->frame_class() != frame_kind::bottom; f = f->below()) {
        if (f == found_in) {
            above = false;
        } else if (!above && trap_in(f)) {
            // The names of a function lie below its own frame, so the level passed last is the
            // function that they belong to.
            s.names = f;
            return s;
        } else if (keeps_traps_out(f) || (quiet && si_is_suspended(f) && !(f->type & suspended_by_session))) {
            s.reachable = false;
            return s;
        }
        if (is_level(f) || is_dfn(f)) s.level = f;
        if (f->frame_class() == frame_kind::statements) s.statements = f;
        // Nobody localised the trap down to here, so the bottom frame itself is the level to go
        // back to.
        if (f->below()->frame_class() == frame_kind::bottom) s.level = f->below();
    }
    return s;
}

// The first entry that covers the number wins, even if a later one fits more closely. The pointer
// is borrowed from the trap's value and is good only as long as that value is.
const pocket* matching_entry(const pocket* traps, std::uint32_t number) {
    if (!traps->is_nested()) return nullptr;
    const held* entries = traps->items();
    for (word i = 0; i < traps->item_count(); ++i) {
        const pocket* numbers = entries[i]->items()[0].get();
        for (const std::int32_t n : pock_span<std::int32_t>(numbers))
            if (err_is_meant_by(n, number)) return entries[i].get();
    }
    return nullptr;
}

enum class outcome { not_taken, look_further };

struct search {
    const apl_error& error;
    std::uint32_t number;

    // Runs the action of a trap; a transfer when the trap takes the error.
    answer<outcome> take(const pocket* entry, const si_frame* found_in) const {
        // S ends the whole search and N lets it go on outwards. Both are settled before the stack
        // is walked for the setter, which they don't need.
        const char32_t code = pock_to_u32(entry->items()[1].get())[0];
        if (code == U'S') return outcome::not_taken;
        if (code == U'N') return outcome::look_further;
        const setter owner = level_that_set(found_in);
        if (!owner.reachable) return outcome::not_taken;
        if (code == U':') {
            // The place must be found before the stack is cut, for the cut may take the frame of
            // names and this entry with it. If there is no such place, nothing has changed yet and
            // the search can go on.
            const trap_place place = ctrl_trap_place(owner.names, entry->items()[2].get());
            if (place.link == 0) return outcome::look_further;
            // If statements run directly on the level, the cut stops at their frame and keeps it.
            const bool in_statements = owner.statements && owner.statements->below() == owner.level;
            si_cut_back_keeping_diagnostics(in_statements ? owner.statements : owner.level);
            dmx_record_error(error);
            if (is_dfn(si_top())) // it goes on at the line of its guard
                if (auto* const frame = si_top<dfn_frame>(); frame->resume != 0)
                    frame->resume = dfn_statement_offset(frame, dfn_line_at(frame, place.link));
            return ctrl_trap_catch(place);
        }
        // The expression is shared first, since the cut below can release the trap's value that
        // owns it. Codes other than C leave the stack as it is, and the expression runs on top of
        // it.
        temp_entry what{pock_share(entry->items()[2])};
        if (code == U'C') si_cut_back_keeping_diagnostics(owner.level);
        dmx_record_error(error);
        reg.right.take(what);
        exec.at_session = session_task::run_trap_expression;
        return action::act_return_to_session;
    }

    answer<outcome> scan(const pocket* traps, const si_frame* found_in) const {
        const pocket* entry = matching_entry(traps, number);
        return entry ? take(entry, found_in) : answer<outcome>(outcome::look_further);
    }
};

} // namespace

// The value in force and those kept in frames are looked at separately: a kept entry has the
// trap's items in its first item, while the slot holds them directly.
bool evt_trap_in_force() {
    for (si_frame* f = si_top(); f; f = f->below())
        if (const local_entry* outer = trap_in(f); outer && outer->value->items()[0]->item_count() > 0) return true;
    return (*sysfn_sysvar_slot(sysvar::trap))->item_count() > 0;
}

// Unlike the search, this passes frames that keep traps out, and an S or N doesn't end the walk;
// it just makes that one value count as not taking the error.
bool evt_trap_awaits(std::uint32_t number) {
    const auto takes = [&](const pocket* traps) {
        const pocket* const entry = matching_entry(traps, number);
        if (!entry) return false;
        const char32_t code = pock_to_u32(entry->items()[1].get())[0];
        return code != U'S' && code != U'N';
    };
    for (si_frame* f = si_top(); f; f = f->below())
        if (const local_entry* outer = trap_in(f); outer && takes(outer->value->items()[0].get())) return true;
    return !(trap_flags() & no_traps) && takes(sysfn_sysvar_slot(sysvar::trap)->get());
}

bool evt_traps_may_take(const apl_error& error) {
    if (trap_spares_interrupts && err_is_interrupt(error.number)) return false;
    return !(trap_flags() & no_traps || (trap_flags() & affirm_errors_pass && error.number == err::affirm));
}

// The value in force is tried first, then those kept in the frames, from the top down. The answer
// carries a transfer if a trap took the error, and false if none did.
answer<bool> trap_search(const apl_error& error) {
    if (!evt_traps_may_take(error)) return false;
    const search s{error, err_number()};
    const auto scan_current = [&] { return s.scan(sysfn_sysvar_slot(sysvar::trap)->get(), nullptr); };
    answer<outcome> found = scan_current();
    if (found.go != action::act_none) return found.go;
    for (si_frame* f = si_top(); f && found.value == outcome::look_further; f = f->below()) {
        // The swap changes what lies below f, so the walk continues among the frames that came
        // back. The value in force may have changed with them and is scanned again.
        if (f->is_context(entry::execute) && static_cast<context_frame*>(f)->parked.is_pocket()) {
            // 86⌶ ran its text further out. Its caller's names come back, and with them perhaps another ⎕TRAP.
            dfn_swap_parked_frames(static_cast<context_frame*>(f));
            found = scan_current();
        } else if (keeps_traps_out(f)) {
            break;
        } else if (const local_entry* outer = trap_in(f)) {
            found = s.scan(outer->value->items()[0].get(), f);
        }
        if (found.go != action::act_none) return found.go; // the frame may be gone
    }
    return false;
}

} // namespace zalvor
