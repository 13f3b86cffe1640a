// What Object Properties changes of an OLEServer's exports: which names other programs see, and how they are declared.
// The caller has put the running line aside, as expl_in_workspace does.
#pragma once

#include "com/types/export_lists.h"

namespace zalvor {

std::vector<std::u16string> export_exported_names(object_number server, export_kind kind);
std::vector<std::u16string> export_candidate_names(object_number server, export_kind kind); // that could be exported
void export_remove_name(object_number server, export_kind kind, const std::u16string& name);

// How the name is declared. Without a declaration a function is as its header says, and a variable of any type.
declared_export export_load_edit(object_number server, export_kind kind, const std::u16string& name);

std::u32string export_validate_edit(const declared_export& edit); // what is wrong with it; empty: nothing
void export_apply_edit(object_number server, const declared_export& edit);

} // namespace zalvor
