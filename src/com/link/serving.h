// Programs of one user find each other's objects by a folder in which each that serves some has an entry.
#pragma once

#include "com/link/component_search.h"

namespace zalvor {

void link_listen(); // from now on others can ask for the OLEServers of this session

com_found link_find_class(const std::string& name_or_id, gui_instance_mode mode); // among all programs that serve

} // namespace zalvor
