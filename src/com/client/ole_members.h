// Members of other programs' objects as names in their namespaces: methods are functions, properties are cells.
#pragma once

#include "codes/action.h"
#include "gui/objects/object.h"
#include "memory/regs.h"
#include "spaces/doors/member_doors.h"

namespace zalvor {

// For the tables of cells and of external functions.
held ole_property_value(slot& cell);
action ole_property_set_cell();
action ole_method_call();

struct ole_client;
// Names of events get the given text in front, as in onClick.
std::vector<std::u16string> ole_member_names(const ole_client& client, member_kind kind,
                                             std::u16string_view before_events = {});

void ocx_set_property(object_number client, std::u16string_view name, held value); // DOMAIN ERROR: it has none

bool ole_default_value(slot& value); // an object whose default member is a plain property becomes that; false: it stays

// c.Item[2] and c[2]: false: the value is no such property or object. Keys are a nested vector, one for each axis; one
// that is left out is empty. The result goes to reg.result.
bool ole_indexed_property(const slot& of, const slot& keys);
bool ole_set_indexed_property(const slot& of, const slot& keys, const slot& value);

} // namespace zalvor
