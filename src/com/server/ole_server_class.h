// The class OLEServer: a namespace that other programs can ask for by its name. RunMode says whether they get it itself
// or a copy each.
#pragma once

#include "com/component_search.h"
#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines ole_server_routines;

// Among the OLEServers of this workspace, by "zalvor.Name" or ClassID. Not known: there is none.
com_found ole_find_class_object(const std::string& name_or_id, gui_instance_mode mode);

bool ole_is_class_object(object_number server); // and none of the copies that other programs have
std::string ole_class_id(object_number server);
bool ole_goes_by(object_number server, const std::u16string& name_or_id);

// A copy of the object with all that is in it, in that namespace, where it may get a name. One reference.
held ole_new_instance(object_number of, held within, std::u16string_view name_there = {});

} // namespace zalvor
