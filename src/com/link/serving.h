// Programs of one user find each other's objects by a folder in which each that serves some has an entry.
#pragma once

#include "com/link/object_link.h"

#include <vector>

namespace zalvor {

std::string link_folder(); // empty: there is none

// The names and ids by which others find the classes of this session; from the first ones on it listens. Nobody who
// looks for another class has to wait until this session has time for him.
void link_publish(const std::vector<std::string>& names);

com_found link_find_class(const std::string& name_or_id, gui_instance_mode mode); // among all programs that serve
com_found link_ask_for(object_link& program, const std::string& name_or_id, gui_instance_mode mode,
                       double seconds = -1);
com_found link_create_for_caller(const std::string& name_or_id, gui_instance_mode mode); // the other side of that

caller_id link_take_caller(open_file stream);                 // who hasn't come by way of the folder
bool link_callers_have(bool (*wanted)(const zalvor_object*)); // such an object of ours
bool link_all_callers_have_gone();                            // there were some

} // namespace zalvor
