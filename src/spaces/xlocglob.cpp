// The values that names would have if no function were active: for saving the workspace and for switching threads.
#include "spaces/shadow.h"
#include "spaces/space.h"

#include <algorithm>
#include <vector>

namespace zalvor {

namespace {

std::vector<si_frame*> localising_frames() { // the latest first
    constexpr unsigned swapped_out = 2;      // names of direct functions that are out of scope
    std::vector<si_frame*> frames;
    for (si_frame* f = si_top(); f; f = f->below())
        if (f->frame_class() == frame_kind::locals && f->entry_type() != swapped_out) frames.push_back(f);
    return frames;
}

// Room for a space's own variables is made before anything is exchanged: the exchange itself can't fail then.
void make_variables_private() {
    const space_guard guard;
    for (std::size_t i = 0, count = localising_frames().size(); i < count; ++i) {
        const auto names = static_cast<local_frame*>(localising_frames()[i]);
        if (!shadow_holds_space_variables(names)) continue;
        ns_switch_with_previous(names->space, names->previous_space);
        ns_private_sysvars();
    }
}

void exchange(bool out) {
    make_variables_private();
    std::vector<si_frame*> frames = localising_frames();
    if (!out) std::reverse(frames.begin(), frames.end());
    for (si_frame* f : frames) shadow_exchange(static_cast<local_frame*>(f), out);
}

} // namespace

void si_swap_local_global() { exchange(true); }
void si_swap_locals_back() { exchange(false); }

} // namespace zalvor
