// Whether a space may go when one of its references does. Most are known to somebody else, which a look tells.
#pragma once

#include "spaces/levels.h"

#include <vector>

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
symtab_entry* ns_naming_entry(const space_record* space); // in the namespace around it; null: it has lost that name

// Counts keep spaces that refer to each other, or to themselves from within an array. Those among these that nothing
// else leads to go, with all that only they know.
void ns_free_lost(std::vector<space_record*> spaces);

// Stands beside the release of a value that the user has erased, and does this to the spaces that the value led to.
class erased_value {
  public:
    explicit erased_value(held value);
    ~erased_value();
    erased_value(const erased_value&) = delete;

  private:
    std::vector<space_record*> spaces_; // each with a reference of ours
};

} // namespace zalvor
