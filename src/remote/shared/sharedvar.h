// The half of a shared variable that APL code drives: coupling to a server, reference and assignment. All of them may
// wait for the partner, in the one wait; other APL threads stand still meanwhile. An interrupt ends a wait, and so does
// a partner that goes, with VALUE ERROR.
#pragma once

#include "remote/shared/sv_record.h"

namespace zalvor {

void sv_couple_to_server(const sv_variable& variable); // it stays offered when nobody has its item

// For the table of cells.
held sv_reference_shared(slot& cell);
held sv_value_to_change(slot& cell); // for x[2]←y, which doesn't count as a reference
action sv_assign_shared();

} // namespace zalvor
