// Programs of one user find each other's objects by a folder in which each that serves some has an entry.
#pragma once

#include "com/link/object_link.h"

#include <vector>

namespace zalvor {

std::string link_folder(); // empty: there is none

// Lists the names and ids of this session's classes in that folder, and listens from the first ones on. So others know
// whom to ask for a class, and need not wait for sessions that haven't got it.
void link_publish(const std::vector<std::string>& names);

com_found link_find_class(const std::string& name_or_id, gui_instance_mode mode); // among all programs that serve
com_found link_ask_for(object_link& program, const std::string& name_or_id, gui_instance_mode mode,
                       double seconds = -1);
com_found link_create_for_caller(const std::string& name_or_id, gui_instance_mode mode); // when another program asks us

// Programs that have called this session.
caller_id link_take_caller(open_file stream);                 // serves the one at the other end from now on
bool link_callers_have(bool (*wanted)(const zalvor_object*)); // whether any holds an object of ours that is wanted
bool link_all_callers_have_gone();                            // false, too, when nobody has called yet

} // namespace zalvor
