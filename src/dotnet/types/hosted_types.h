// The two halves of an instance whose class derives from a type of .NET: which one makes the other, and how .NET calls
// the members of its APL half.
#pragma once

#include "dotnet/bridge/net_messages.h"

namespace zalvor {

// A member's call, a constructor among them, on the interpreter's thread. Hosted.cs writes the request. Errors are
// signalled.
void net_serve_hosted_call(net_message& request, net_message& answer);

// The classes of an assembly that .NET uses come into a namespace of their own: this session has its own workspace, or
// that of the first assembly. The first line of the request names that space, then the assembly and the file.
void net_bring_workspace(net_message& request);

} // namespace zalvor
