// The half of a shared variable that APL code drives: coupling to a server, reference and assignment. All of them may
// wait for the partner, in the one wait; other APL threads stand still meanwhile. An interrupt ends a wait, and so does
// a partner that goes, with VALUE ERROR.
#pragma once

#include "remote/shared/sv_record.h"

namespace zalvor {

// For a variable that ⎕SVO offers to a server, the program that has its value. If none answers, it stays offered.
void sv_couple_to_server(const sv_variable& variable);

// For program/tables/cell_table.cpp. The registers are those of every `cell_kind` (memory/values/fsup.h).
held sv_reference_shared(slot& cell);
held sv_value_to_change(slot& cell); // for x[2]←y, which doesn't count as a reference
action sv_assign_shared();

} // namespace zalvor
