// Names that are bound to data of .NET: who shows it hears of assignments. dotnet/binding/ answers.
#pragma once

#include "memory/layouts.h"

namespace zalvor {

void db_check_assignment(symtab_entry* entry, held value); // of a name with may_trigger; to one that is bound
void db_notify_change(const slot& entry, held positions);  // it has been assigned, or these of its items, from 1
bool db_is_bound(symtab_entry* entry);
void db_leave_local(symtab_entry* entry); // a name with may_trigger is global again; allocates nothing

} // namespace zalvor
