// How .NET uses the members of types that are made from APL classes.
#pragma once

#include "dotnet/net_messages.h"
#include "memory/layouts.h"

namespace zalvor {

// A member's call, a constructor among them, from any thread, which works for that job. Hosted.cs writes the request.
// 0, or the error's number: then the answer is its text.
std::int32_t net_serve_hosted_call(net_message& request, net_message& answer, clr_job job);

// For the constructors, which run within such a call: an error ends it, and .NET gets its text. A result may be
// missing.
void net_call_apl(const slot* left, const slot* right, const slot& function, slot& result);
void net_call_method(const slot& target, const slot& of_class, const std::u16string& name, const slot& arguments,
                     slot& result);

held net_hosted_class(const std::u16string& place);    // of an assembly: Assembly/Outer+Class; not counted
bool net_is_of_assembly(const space_record* of_class); // its workspace came with one, which has its type

// The type that such a program knows the class by; 0: none. It is recorded with the class.
word net_hosted_type(const slot& of_class);

// The classes of an assembly that .NET uses come into a namespace of their own: this session has its own workspace, or
// that of the first assembly. The first line of the request names that space, then the assembly and the file.
void net_bring_workspace(net_message& request);

} // namespace zalvor
