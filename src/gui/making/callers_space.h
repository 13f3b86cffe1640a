// Members of an object are read, assigned and called with its namespace as the current one. Names in a value are those
// of the statement, though, that says F.onClose←'quit', not those of F.
#pragma once

#include "spaces/levels.h"
#include "spaces/stack.h"

namespace zalvor {

class in_callers_space : space_guard { // until the end of the scope
  public:
    explicit in_callers_space(const si_frame* frame) {
        const auto is = [&](unsigned entry_type) {
            return frame->whole_type() == frame_type(frame_kind::other, entry_type);
        };
        while (is(entry::dotted) || is(entry::strand_assignment)) frame = frame->below();
        if (!is(entry::space)) return;
        const auto left = static_cast<const space_frame*>(frame);
        ns_switch_with_previous(left->space, left->previous_space);
    }
};
inline const si_frame* below_assignment() {
    return si_top()->below()->below();
} // its detour, and that one's space frame

} // namespace zalvor
