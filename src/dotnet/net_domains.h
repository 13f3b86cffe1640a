// Which runtime of .NET there is, and its AppDomains: worlds of types and objects of their own. Each APL thread works
// in one, and so do the threads that it starts. An object stays in the one that made it.
#pragma once

#include "codes/action.h"
#include "platform/clr/clr.h"

#include <vector>

namespace zalvor {

bool net_load_bridge_library(); // .NET starts when it is first needed; false: it cannot, which the user has been told
clr_domain net_current_domain();
std::vector<clr_domain> net_all_domains();

// Services of ⌶.
action net_bridge_status();         // which runtime, whether it runs, and why not
action net_create_app_domain();     // its name is in reg.right; the running thread works there from now on
action net_unload_app_domain();     // the one in reg.right, as net_create_app_domain gave it
action net_unload_default_domain(); // all objects go, and the next use of .NET starts anew
action net_select_runtime();        // by the number in reg.right; 0: the one that there is

} // namespace zalvor
