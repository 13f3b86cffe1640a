// The values that names would have if no function were active, for saving the workspace and for switching threads, or
// if only some were.
#include "memory/heap/memory1.h"
#include "spaces/shadow.h"
#include "spaces/space.h"

#include <algorithm>
#include <vector>

namespace zalvor {

namespace {

std::vector<si_frame*> localising_frames(const si_frame* end) { // the latest first
    std::vector<si_frame*> frames;
    for (si_frame* f = si_top(); f != end; f = f->below())
        if (shadow_hides_values(f)) frames.push_back(f);
    return frames;
}

// Room for a space's own variables is made before anything is exchanged: the exchange itself can't fail then.
void make_variables_private(const temp_entry& end) {
    for (si_frame* f = si_top(); f != end.value.as<si_frame>(); f = f->below()) {
        const auto names = static_cast<local_frame*>(f);
        if (!shadow_hides_values(f) || !shadow_holds_space_variables(names)) continue;
        const temp_entry moving{pock_share(f)};
        const space_guard guard;
        ns_switch_with_previous(names->space, names->previous_space);
        ns_private_sysvars();
        f = moving.value.as<si_frame>();
    }
}

void exchange(bool out, held end = {}) { // the frames above that one, or all
    const temp_entry keep{pock_share(end)};
    make_variables_private(keep);
    std::vector<si_frame*> frames = localising_frames(keep.value.as<si_frame>());
    if (!out) std::reverse(frames.begin(), frames.end());
    for (si_frame* f : frames) shadow_exchange(static_cast<local_frame*>(f), out);
}

unsigned global_views = 0; // one inside another changes nothing

} // namespace

bool shadow_hides_values(const si_frame* frame) {
    return frame->frame_class() == frame_kind::locals && frame->entry_type() != locals_swapped_out;
}

// Values that are exchanged must come back, even in a full workspace and whoever presses Ctrl+C.
void si_swap_local_global() {
    if (global_views == 0) exchange(true);
    ++global_views;
}
void si_swap_locals_back() {
    if (--global_views != 0) return;
    const ws_reserve room;
    const ws_uninterrupted whole;
    exchange(false);
}
bool si_shows_global() { return global_views != 0; }

call_view::call_view(held call) : call_{pock_share(global_views == 0 ? call : held{})} {
    if (!call_) return;
    const ws_uninterrupted whole;
    exchange(true, call_.value);
}
call_view::~call_view() {
    if (!call_) return;
    const ws_reserve room;
    const ws_uninterrupted whole;
    exchange(false, call_.value);
}

} // namespace zalvor
