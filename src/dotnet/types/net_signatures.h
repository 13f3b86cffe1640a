// What APL code says of the members of a NetType: SetMethodInfo, GetMethodInfo and SetFieldInfo, and what Object
// Properties change of it. The answers are what class_plans.h tells .NET.
#pragma once

#include "gui/events/methods.h"

#include <string>
#include <vector>

namespace zalvor {

void net_set_method_info(method_call& call);
void net_get_method_info(method_call& call);
void net_set_field_info(method_call& call);

// How a parameter goes. Signatures that say it have a third column.
enum passing : std::int32_t { passed_in = 1, passed_out = 2, modified = 4, optional = 8 };

struct net_parameter {
    std::u16string name, type; // either may be missing
    std::int32_t passing = passed_in;
};
net_parameter net_parameter_in(held table, word row); // of a signature_record

struct net_definition {           // of a function
    word flags = 0;               // member_flag
    std::u16string property = {}; // which one it reads or sets
    std::u16string result = {};   // its type
    std::vector<net_parameter> parameters = {};
};
net_definition net_definition_of(held function); // without a signature its parameters are unknown
void net_define(const slot& function, const net_definition& definition);
struct event_cell;
net_definition net_event_definition(const event_cell* event);
void net_declare_event(object_number net_type, const std::u16string& name,
                       const std::vector<net_parameter>& parameters);
std::u16string net_checked_type(std::u16string name); // DOMAIN ERROR: neither ours nor .NET's; it may be empty

struct net_field {
    std::u16string name, type;
    word flags; // member_flag
};
std::vector<net_field> net_declared_fields(object_number net_type);
bool net_declares_field(object_number object, std::u16string_view name);
void net_declare_field(object_number net_type, const net_field& field); // in place of one of that name
void net_forget_field(object_number net_type, std::u16string_view name);

} // namespace zalvor
