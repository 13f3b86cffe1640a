// The class OLEServer: a namespace that other programs can ask for by its name. RunMode says whether they get it itself
// or a copy each.
#pragma once

#include "com/link/component_search.h"
#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines ole_server_routines;

// Among the OLEServers of this workspace, by "zalvor.Name", Name or ClassID. Not known: there is none.
com_found ole_find_class_object(const std::string& name_or_id, gui_instance_mode mode);

bool ole_is_class_object(object_number server); // and none of the copies that other programs have
std::string ole_class_id(object_number server);

} // namespace zalvor
