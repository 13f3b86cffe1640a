// Pages of Object Properties for an OLEServer: which of its functions, variables and events other programs see, and how
// each is declared. A function or variable in it has such a page for itself.
#pragma once

#include "ide/properties/member_frame.h"

namespace zalvor {

window_id props_functions_page(window_id sheet, const shown_object& of);
window_id props_variables_page(window_id sheet, const shown_object& of);
window_id props_declared_events_page(window_id sheet, const shown_object& of);
window_id props_own_member_page(window_id sheet, const shown_object& of);

bool props_exports_members(const symtab_entry* entry);
bool props_is_member_of_server(const symtab_entry* entry);

} // namespace zalvor
