// Whether a space may go when a reference to it is released. Mostly somebody else still holds the space, which its
// reference count tells quickly (ns_is_kept).
#pragma once

#include "spaces/levels.h"

#include <vector>

namespace zalvor {

inline space_record* ns_parent_of(const space_record* space) { // null when it has none, or that has gone before it
    return space->parent ? space->parent.as<space_ref>()->record.as<space_record>() : nullptr;
}

// Whether somebody else holds the space, even when `without` references to it go, and each space around it as well. A
// space's own parts don't count: they hold it, too.
inline bool ns_is_kept(const space_record* space, word without) {
    for (; space && !(space->flags & space_record::root); space = ns_parent_of(space), without = 0)
        if (space->count <= ns_own_references(space) + without) return false;
    return true;
}

bool ns_is_held_elsewhere(const pocket* space_or_reference); // the same, for one reference that is being released
symtab_entry* ns_naming_entry(const space_record* space);    // in the namespace around it; null: it has lost that name

// Frees those of these spaces that nothing outside them leads to, with all that only they hold. Their reference counts
// don't show it when they refer to each other, or to themselves from within an array.
void ns_free_lost(std::vector<space_record*> spaces);

// Is made before the release of a value that the user erases. When it goes out of scope, it frees those of the spaces
// in that value that nothing else leads to.
class erased_value {
  public:
    explicit erased_value(held value);
    ~erased_value();
    erased_value(const erased_value&) = delete;

  private:
    std::vector<space_record*> spaces_; // each with a reference of ours
};

} // namespace zalvor
