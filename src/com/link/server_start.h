// Programs that are started to serve a class, as the file of its library says.
#pragma once

#include "com/component_search.h"
#include "com/types/component_files.h"

namespace zalvor {

com_found link_start_server(const registered_class& wanted, gui_instance_mode mode);

} // namespace zalvor
