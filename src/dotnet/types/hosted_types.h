// How .NET uses the members of types that are made from APL classes.
#pragma once

#include "dotnet/net_messages.h"
#include "memory/layouts.h"

namespace zalvor {

// .NET uses a member, or makes an instance, on any thread. Hosted.cs writes the request. `job` is the call of ours that
// this thread works for: when that one is ended, so is this. 0, or the error's number: then the answer is its text.
std::int32_t net_serve_hosted_call(net_message& request, net_message& answer, clr_job job);

// For whoever makes an instance during such a request. An APL error ends the request, and .NET gets its text. `result`
// stays empty when the function gives none.
void net_call_apl(const slot* left, const slot* right, const slot& function, slot& result);
void net_call_method(const slot& target, const slot& of_class, const std::u16string& name, const slot& arguments,
                     slot& result);

held net_hosted_class(const std::u16string& place);    // of an assembly: Assembly/Outer+Class; not counted
bool net_is_of_assembly(const space_record* of_class); // its workspace came with one, which has its type

// The type that the class has in an assembly that was made from its workspace and is in use; 0: none. It is recorded
// with the class.
word net_hosted_type(const slot& of_class);

// The classes of an assembly that .NET uses come into a namespace of their own: this session has its own workspace, or
// that of the first assembly. The request has three texts: the names of the AppDomain and of the assembly, and the file
// with the workspace.
void net_bring_workspace(net_message& request);

} // namespace zalvor
