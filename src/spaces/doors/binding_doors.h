// Names that are bound to data of .NET, as when a control shows a variable: .NET hears of assignments to them.
// dotnet/binding/ answers. A bound name has the flag `may_trigger`.
#pragma once

#include "memory/layouts.h"

namespace zalvor {

void db_check_assignment(symtab_entry* entry, held value); // before it: a bound matrix must keep its rank and columns
void db_notify_change(const slot& entry, held positions);  // it has been assigned, or these of its items, from 1
bool db_is_bound(symtab_entry* entry);
void db_leave_local(symtab_entry* entry); // the call in which it was local has ended; allocates nothing

} // namespace zalvor
