// APL variables and namespaces as data sources of .NET's components: 2015⌶, 2014⌶ and 2012⌶. A binding knows its
// variable by name. What is assigned goes to the source, and what a component changes comes back here.
#pragma once

#include "codes/action.h"
#include "codes/event.h"
#include "dotnet/net_messages.h"

namespace zalvor {

action db_ibeam_bind();
action db_ibeam_unbind();
action db_ibeam_list();

std::int32_t db_change_from_dotnet(net_message& change); // on any thread; 0, or an error's number
void db_ws_event(ws_event event);
void db_forget_domain(clr_domain domain); // which is about to go

} // namespace zalvor
