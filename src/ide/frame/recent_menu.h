// The latest workspaces, at the end of whatever menu loads one.
#pragma once

#include "platform/windows/message.h"

namespace zalvor {

void swin_offer_recent_workspaces(window_id frame);

} // namespace zalvor
