// ShowHelp: the help file that an object names, in the desktop's program for it.
#pragma once

#include "gui/events/methods.h"

namespace zalvor {

bool ocx_help_method(method_call& call);             // false: it is another method
bool ocx_open_help_file(const std::u16string& file); // false: there is none, and the user has been told, or no program

} // namespace zalvor
