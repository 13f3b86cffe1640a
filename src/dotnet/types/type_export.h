// The workspace's classes as an assembly of .NET, in a file or for this session alone.
#pragma once

#include "codes/action.h"

namespace zalvor {

action net_export_active_workspace(); // 2100⌶: whether all went well

} // namespace zalvor
