// The session's commands that make a program of the workspace.
#pragma once

#include "platform/windows/message.h"

namespace zalvor {

void bind_create_command(window_id owner);   // asks what is to be made
void bind_reexport_command(window_id owner); // makes the same again, if there was a program before

} // namespace zalvor
