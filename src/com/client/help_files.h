// ShowHelp: the help file that an object names, in the desktop's program for it.
#pragma once

#include "gui/events/methods.h"

namespace zalvor {

std::u16string ocx_help_file_property(object_number client); // its own, or that of the file that registers its class
bool ocx_help_method(method_call& call);                     // false: it is another method
// False: there is no such document, which a message box has told the user, or no program could be started for it.
bool ocx_open_help_file(const std::u16string& file);

} // namespace zalvor
