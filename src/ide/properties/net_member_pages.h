// Pages of Object Properties about .NET: which members of a NetType .NET sees, and how each is declared; the signatures
// of a method; the names of an enumeration; all members of an object or a type.
#pragma once

#include "ide/properties/property_sheet.h"

namespace zalvor {

bool props_is_net_type(const symtab_entry* entry);
window_id props_net_functions_page(window_id sheet, const shown_object& of);
window_id props_net_fields_page(window_id sheet, const shown_object& of);
window_id props_net_events_page(window_id sheet, const shown_object& of);

bool props_is_member_of_net_type(const symtab_entry* entry); // a function or variable in one
window_id props_own_net_member_page(window_id sheet, const shown_object& of);

bool props_is_net_method(const symtab_entry* entry);
window_id props_method_page(window_id sheet, const shown_object& of);
bool props_is_net_enum(const symtab_entry* entry);
window_id props_enum_page(window_id sheet, const shown_object& of);
bool props_has_net_members(const symtab_entry* entry);
window_id props_net_members_page(window_id sheet, const shown_object& of);

} // namespace zalvor
