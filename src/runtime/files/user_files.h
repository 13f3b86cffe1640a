// The folder of the user's own files: his log and his session file live there unless settings say otherwise.
#pragma once

#include <string>

namespace zalvor {

std::string rt_user_files_folder(); // made if it isn't there; empty when the user has no home

} // namespace zalvor
