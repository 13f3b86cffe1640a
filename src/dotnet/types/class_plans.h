// What .NET is to know of an APL class, interface or NetType: its members, with the types that they name.
#pragma once

#include "dotnet/types/net_signatures.h"
#include "memory/regs.h"
#include "memory/values/heldlist.h"

#include <optional>
#include <string>
#include <vector>

namespace zalvor {

enum class planned_kind { method, constructor, property, event, getter, setter }; // as PlannedTypes.cs has them

namespace planned_flag { // as PlannedTypes.cs has them
enum : std::int32_t {
    is_static = 1,
    is_protected = 2,
    overrides = 4,
    reads = 8,
    writes = 16,
    has_signature = 32,
    is_default = 64
};
}

struct planned_member {
    planned_kind kind;
    std::u16string name, apl_name; // .NET's name for it, and ours
    std::int32_t flags = 0;
    std::optional<std::u16string> result = {}; // a type, which may be missing; none: it has no result
    std::vector<net_parameter> parameters = {};
    std::optional<word> interface = {}; // whose member of that name it is, by its place in the list
};

// In the order of their names. Nothing is resolved yet.
std::vector<planned_member> net_plan_members(const slot& of_class, const held_list& interfaces);
held net_planned_attributes(const slot& of_class, const planned_member& member); // attribute_records; not counted

} // namespace zalvor
