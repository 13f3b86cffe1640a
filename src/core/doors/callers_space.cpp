/*
 * Skips the frames of a dotted reference or strand assignment and, if a space frame lies beneath
 * them, returns to the spaces it recorded; otherwise the current space stays.
 */
#include "core/doors/callers_space.h"

namespace zalvor {

in_callers_space::in_callers_space(const si_frame* frame) {
    const auto is = [&](unsigned entry_type) {
        return frame->whole_type() == frame_type(frame_kind::other, entry_type);
    };
    while (is(entry::dotted) || is(entry::strand_assignment)) frame = frame->below();
    if (!is(entry::space)) return;
    const auto left = static_cast<const space_frame*>(frame);
    ns_switch_with_previous(left->space, left->previous_space);
}

const si_frame* core_below_assignment() { return si_top()->below()->below(); } // its detour, and that one's space frame

} // namespace zalvor
