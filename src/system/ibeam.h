// ⌶: services of the interpreter, chosen by number.
#pragma once

#include "core/action.h"

namespace zalvor {

action ibeam_dispatch(); // START of the operator

action ibeam_code_e_magnitude(); // how long numbers in function text may be without an exponent
action ibeam_dmx_mode();         // a new diagnostic record, or none
action ibeam_hex_items();        // the bytes of floating-point items
action ibeam_vocabulary_table(); // names and messages that the system knows
action ibeam_process_id();
action ibeam_int8_display_table(); // how the smallest integers are shown

} // namespace zalvor
