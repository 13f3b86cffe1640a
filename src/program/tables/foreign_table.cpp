// Objects of other worlds, where the executor meets them: .NET's, and those of other programs.
#include "spaces/doors/foreign_doors.h"

#include "com/client/enumerators.h"
#include "com/client/ole_members.h"
#include "dotnet/calls/net_indexers.h"

namespace zalvor {

bool prim_net_object_to_array(slot& value) { return com_enumerate(value) || ole_default_value(value); }

bool idx_index_object(const slot& keys) { return net_index_object(keys) || ole_indexed_property(reg.left, keys); }

bool idx_assign_to_object(const slot& target, const slot& keys, const slot& value) {
    return net_assign_to_object(target, keys, value) || ole_set_indexed_property(target, keys, value);
}

} // namespace zalvor
