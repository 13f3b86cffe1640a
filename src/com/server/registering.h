// How others find the OLEServers of a workspace that isn't running: a file beside the workspace tells their types and
// the command that serves them, and a link to it stands in the folder of components.
#pragma once

#include "gui/events/methods.h"

#include <string>
#include <vector>

namespace zalvor {

// These write that file and the link for the OLEServers of the active workspace, or take them away. `workspace` is its
// file, or the program that was made from it; the command starts what serves them. What is done, and why it fails,
// shows in the Status window.
bool ole_process_servers(const std::string& workspace, std::vector<std::string> command);
bool ole_unregister_servers(const std::string& workspace);

// The library with the types of the active workspace, written or not: its file and its id.
std::string ole_typelib_file(); // empty: the workspace isn't saved
std::string ole_workspace_libid();

bool ole_register_method(method_call& call); // OLERegister and OLEUnregister; false: it is another

} // namespace zalvor
