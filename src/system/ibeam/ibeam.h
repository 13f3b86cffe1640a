// ⌶: services of the interpreter, chosen by number.
#pragma once

#include "codes/action.h"

namespace zalvor {

action ibeam_code_e_magnitude();   // how long numbers in function text may be without an exponent
action ibeam_dmx_mode();           // a new diagnostic record, or none
action ibeam_trap_flags();         // which errors are left to traps
action ibeam_show_status_switch(); // whether an error brings up the Status window
action ibeam_rover_switch();       // how eagerly the heap reuses what has just been freed
action ibeam_hex_items();          // the bytes of floating-point items
action ibeam_process_id();
action ibeam_setting();               // its value, and the name of the source that knew it
action ibeam_configured_settings();   // what the configuration files say
action ibeam_settings_places();       // the user's settings file, and the folder for the user's files
action sysfn_wsext_candidates();      // the extensions of workspaces; ⍺ replaces them
action sysfn_cfext_candidates();      // of component files
action ibeam_change_switch();         // ⍺: the number of a choice of behaviour
action ibeam_empty_lengths();         // the choice that tells what ⍳⍬ is
action scal_par_ibeam_threads();      // how many threads a scalar function may use
action scal_par_ibeam_min_size();     // and from how many items on
action darith_ibeam_complex_switch(); // whether real arguments may give complex results
action ibeam_int8_display_table();    // how the smallest integers are shown

} // namespace zalvor
