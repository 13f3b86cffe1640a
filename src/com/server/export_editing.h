// What Object Properties changes of an OLEServer's exports: which names other programs see, and how they are declared.
// All of it works within a view of the workspace.
#pragma once

#include "com/types/export_lists.h"

namespace zalvor {

std::vector<std::u16string> export_exported_names(object_number server, export_kind kind);
std::vector<std::u16string> export_candidate_names(object_number server, export_kind kind); // that could be exported
void export_remove_name(object_number server, export_kind kind, const std::u16string& name);

// As it is declared, or else as it is without that.
declared_export export_load_edit(object_number server, export_kind kind, const std::u16string& name);

std::u32string export_validate_edit(const declared_export& edit); // what is wrong with it; empty: nothing
void export_apply_edit(object_number server, const declared_export& edit);

} // namespace zalvor
