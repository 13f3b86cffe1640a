// The caption of a dockable window, with its text, gripper and buttons; and the frame round one that floats.
#pragma once

#include "platform/windows/message.h"

namespace zalvor {

reply ctl_dock_caption_proc(message& m);

} // namespace zalvor
