// Members of an object are read, assigned and called with its namespace as the current one. Names in a value are those
// of the statement, though, that says F.onClose←'quit', not those of F.
#pragma once

#include "spaces/levels.h"
#include "spaces/stack.h"

namespace zalvor {

class in_callers_space : space_guard { // until the end of the scope
  public:
    explicit in_callers_space(const si_frame* frame) {
        while (is(frame, entry::dotted) || is(frame, entry::strand_assignment)) frame = frame->below();
        if (!is(frame, entry::space)) return;
        while (const si_frame* const outer = around_one_of_several(frame)) frame = outer;
        const auto left = static_cast<const space_frame*>(frame);
        ns_switch_with_previous(left->space, left->previous_space);
    }

  private:
    static bool is(const si_frame* frame, unsigned entry_type) { return frame->is(entry_type); }
    // F.(A B).onClose←'quit' enters A and B from within F.
    static const si_frame* around_one_of_several(const si_frame* space) {
        const si_frame* outer = space->below();
        if (is(outer, entry::spread))
            outer = outer->below(); // the reference that the spaces came from
        else if (!is(outer, entry::strand_assignment))
            return nullptr;
        outer = outer->below();
        return is(outer, entry::space) ? outer : nullptr;
    }
};
// For setters, which run in a detour: what lies below the detour's frame and the space frame that belongs to it.
inline const si_frame* below_assignment() { return si_top()->below()->below(); }

} // namespace zalvor
