// Component files: numbered arrays in a file that several processes may share. These are the functions and services
// that APL code calls; engine/ has the storage beneath them.
#pragma once

#include "codes/action.h"
#include "codes/event.h"

namespace zalvor {

action sysfn_fcreate(), sysfn_ftie(), sysfn_fstie(), sysfn_funtie(), sysfn_ferase(), sysfn_frename(), sysfn_fsize(),
    sysfn_fresize(), sysfn_flib(), sysfn_fnames(), sysfn_fnums();
action sysfn_fappend(), sysfn_freplace(), sysfn_fread(), sysfn_fdrop(), sysfn_frdci();
action sysfn_fstac(), sysfn_frdac(), sysfn_fhold();
action sysfn_fprops(), sysfn_fcopy(), sysfn_fhist();
action sysfn_fchk();

action ibeam_verify_checksums(), ibeam_tie_kinds(), ibeam_substitute_user();
action ibeam_default_span(), ibeam_default_checksums(), ibeam_default_journal(), ibeam_default_properties();
action ibeam_ignored_file_switch(), ibeam_ignored_file_option();
action ibeam_transaction_id(), ibeam_transaction_touch(), ibeam_outside_transaction();

void cf_workspace_event(ws_event event);

} // namespace zalvor
