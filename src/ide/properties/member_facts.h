// What is known of a member of another program's object: rows of a list with three columns.
#pragma once

#include "com/types/tlib_lookup.h"
#include "ide/properties/property_sheet.h"

namespace zalvor {

using fact_rows = std::vector<std::vector<std::u32string>>;

void tlib_add_member_rows(fact_rows& to, const tlib_member& member);
void tlib_add_property_rows(fact_rows& to, const tlib_found& property); // with a heading for each way to use it

// The page for such a member in an OLEClient's namespace.
bool props_is_foreign_member(const symtab_entry* entry);
window_id props_foreign_member_page(window_id sheet, const shown_object& of);

} // namespace zalvor
