// What APL code says of the members of a NetType: SetMethodInfo, GetMethodInfo and SetFieldInfo. The answers are what
// class_plans.h tells .NET.
#pragma once

#include "gui/events/methods.h"

#include <string>
#include <vector>

namespace zalvor {

void net_set_method_info(method_call& call);
void net_get_method_info(method_call& call);
void net_set_field_info(method_call& call);

struct declared_field {
    std::u16string name, type;
    word flags; // member_flag
};
std::vector<declared_field> net_declared_fields(object_number net_type);
bool net_declares_field(object_number object, std::u16string_view name);

// How a parameter goes. Signatures that say it have a third column.
enum passing : std::int32_t { passed_in = 1, passed_out = 2, modified = 4, optional = 8 };

} // namespace zalvor
