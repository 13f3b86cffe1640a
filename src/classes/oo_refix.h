// A definition that is fixed again is a new space, which takes the old one's place throughout the workspace. Instances
// get new levels and keep their fields; functions that are running go on there with their local names.
#pragma once

#include "spaces/levels.h"

namespace zalvor {

void oo_refix_classes(held_list& replaced, held_list& replacing); // pairs of spaces
void oo_renew_instances(held_list& changed_classes);

} // namespace zalvor
