// Date-times for APL code: the present one, and conversions between their forms.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

namespace zalvor {

action sysfn_time_stamp();      // ⎕TS
action sysfn_dt();              // ⎕DT
action sysfn_date_time_ibeam(); // a time stamp, ⍺ hours later

// Seconds since 1970 as a day number such as 1 ⎕DT gives, in local time like ⎕TS. One reference for the caller.
held sysfn_day_number_of_time(std::int64_t seconds);

} // namespace zalvor
