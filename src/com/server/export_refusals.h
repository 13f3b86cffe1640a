// Why a function, variable or event can't be seen by other programs, as the Status window tells it when an OLEServer is
// registered.
#pragma once

#include "com/types/export_lists.h"
#include "spaces/symtab.h"

namespace zalvor {

enum class export_refusal {
    none,
    dyadic,
    external_function,
    derived,
    dfn,
    external_variable,
    shared_variable,
    missing,
    unknown,
    long_name
};
constexpr std::size_t longest_exported_name = 128;

export_refusal ole_refusal_of(const symtab_entry* entry);

// One line for each function, variable and event that is exported or would be if it could.
void ole_report_members(object_number server);

} // namespace zalvor
