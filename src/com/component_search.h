// From the name or id of a class to an object of it: a door to server/class_search.cpp, which knows all that has
// classes.
#pragma once

#include "com/component.h"
#include "gui/classes/gui_choices.h"

namespace zalvor {

struct com_found {
    com_object object = {};    // null: there is none
    bool known = false;        // some library has the class
    std::int32_t status = 0;   // why it gave no object
    std::string class_id = {}; // "{...}"
    std::string report = {};   // for the user; empty: the status says it all
};

com_found com_find_class(const std::string& name_or_id, gui_instance_mode mode);
com_found com_find_own_class(const std::string& name_or_id, gui_instance_mode mode); // among those of this workspace

} // namespace zalvor
