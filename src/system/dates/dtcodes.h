// The forms in which a date-time can be written, each known by a code, and the conversions to and from each.
#pragma once

#include "memory/regs.h"
#include "numeric/decimal.h"
#include "system/dates/dtcal.h"

namespace zalvor {

namespace dt_code {
enum : std::int32_t {
    validity = 0,
    day_number = 1,
    packed_bits = 30,       // as in a FAT file system
    digits_with_point = 60, // YYYYMMDD.hhmmss
    digits = 61,            // YYYYMMDDhhmmss
    time_stamp = -1,        // as ⎕TS
    microsecond_stamp = -2,
    nanosecond_stamp = -3,
    ordinal_date = -10,
    week_date = -11,
    digit_pair = -20,   // YYYYMMDD hhmmss
    day_and_time = -30, // the whole day_number, hour, minute, second
};
} // namespace dt_code

enum class dt_kind { days, units, packed, vector, validity };

struct dt_code_row {
    std::int32_t code;
    dt_kind kind;
    dt_moment epoch = {};
    unsigned traits = 0;
    std::int64_t units_in_second = 0;
    unsigned items = 0; // of a vector

    enum trait : unsigned {
        never_negative = 1,
        sign_of_day = 2,    // the time of day counts away from zero
        false_leap_day = 4, // 29 February 1900 has a number
        always_decimal = 8, // too many digits for a float
    };
};
const dt_code_row& sysfn_dt_lookup_code(std::int32_t code, std::uint32_t message = 0); // DOMAIN ERROR: there is none

// A date-time that has been read, or why it couldn't be. The error is signalled when somebody wants the value.
struct dt_record {
    dt_moment moment;
    std::uint32_t error = 0, message = 0;
    bool was_float = false; // a day number, maybe calculated

    dt_moment checked() const;
    dt_moment checked_to_milliseconds() const; // a float that just misses a whole second means that
};
dt_record dt_invalid();

dt_record dt_input_number(slot& scalar, const dt_code_row& form);
dt_record sysfn_dt_input_vector(slot& vector, const dt_code_row& form);

decimal_value sysfn_dt_output_number(const dt_record& record, const dt_code_row& form);
held sysfn_dt_output_vector(const dt_record& record, const dt_code_row& form); // one reference for the caller

} // namespace zalvor
