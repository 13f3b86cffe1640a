// Whether a space may go when one of its references does. Most are known to somebody else, which a look tells.
#pragma once

#include "spaces/levels.h"

namespace zalvor {

inline space_record* ns_parent_of(const space_record* space) { // null when it has none, or that has gone before it
    return space->parent ? space->parent.as<space_ref>()->record.as<space_record>() : nullptr;
}

// Something besides its own parts holds it, even without so many of its references, and so for those around it.
inline bool ns_is_kept(const space_record* space, word without) {
    for (; space && !(space->flags & space_record::root); space = ns_parent_of(space), without = 0)
        if (space->count <= ns_own_references(space) + without) return false;
    return true;
}

bool ns_is_held_elsewhere(const pocket* space_or_reference);

} // namespace zalvor
