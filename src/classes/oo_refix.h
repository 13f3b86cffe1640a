// A definition that is fixed again is a new space, which takes the old one's place throughout the workspace. Instances
// get new levels and keep their fields; functions that are running go on there with their local names.
#pragma once

#include "spaces/levels.h"

namespace zalvor {

// Pairs of spaces that stand one after the other in a list: an old one and the one that takes its place.
inline void oo_add_pair(held_list& pairs, held old, held fresh) {
    const temp_entry keep_old{pock_share(old)}, keep_fresh{pock_share(fresh)};
    pairs.reserve(pairs.size() + 2);
    pairs.push_shared(keep_old.value);
    pairs.push_shared(keep_fresh.value);
}

// Whoever refers to the old spaces refers to the new ones afterwards, and instances get what their new classes say.
// When that fails, the old ones are back. `merged` is for namespaces of which only the functions were replaced. In its
// pairs the new space comes first, since it is the one that goes: the old one stays, with the new functions.
void oo_refix_classes(held_list& replaced, held_list& merged);
void oo_renew_instances(held_list& changed_classes); // only instances, when :Include has brought new functions

} // namespace zalvor
