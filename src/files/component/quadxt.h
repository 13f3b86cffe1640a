// External variables: ⎕XT gives a name a cell that reads its value from a file, and writes what is assigned to it.
#pragma once

#include "codes/action.h"
#include "codes/event.h"
#include "memory/regs.h"

namespace zalvor {

struct cf_tie_record;

action sysfn_quad_xt();

// How such a cell is read, and written from reg.right: for program/tables/cell_table.cpp.
held comp_ref_expand(slot& cell);
action comp_ref_write();

cf_tie_record& qf_xt_file_of_name(slot& name); // FILE TIE ERROR unless it names an external variable
void qf_xt_dissociate(held copy);              // the file stays with the original; other values are left alone
void qf_xt_workspace_event(ws_event event);

} // namespace zalvor
