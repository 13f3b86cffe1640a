// Programs of one user find each other's objects by a folder in which each that serves some has an entry.
#pragma once

#include "com/link/component_search.h"

#include <vector>

namespace zalvor {

// The names and ids by which others find the classes of this session; from the first ones on it listens. Nobody who
// looks for another class has to wait until this session has time for him.
void link_publish(const std::vector<std::string>& names);

com_found link_find_class(const std::string& name_or_id, gui_instance_mode mode); // among all programs that serve

} // namespace zalvor
