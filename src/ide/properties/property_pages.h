// The pages of the property sheet. Each is filled when it is turned to.
#pragma once

#include "ide/properties/property_sheet.h"

namespace zalvor {

window_id props_general_page(window_id sheet, const shown_object& of);
window_id props_value_page(window_id sheet, const shown_object& of);
window_id props_events_page(window_id sheet, const shown_object& of);
window_id props_build_monitor_page(window_id sheet, const shown_object& of);

bool props_has_value_page(const symtab_entry* entry);
bool props_has_events(const symtab_entry* entry);

} // namespace zalvor
