/*
 * Reads the clock and converts date-times between numbers and vectors of fields. For ⎕DT the left
 * argument becomes a conversion, which reads each item of the right argument into a record; the
 * record is then written in the output form, into a nested or a numeric array. An item of no
 * fitting kind doesn't stop the work but becomes an invalid record, which the output routines get
 * like the others. The time stamp functions and sysfn_day_number_of_time go through the same
 * output routines.
 */
#include "system/dates/quadts.h"

#include "codes/messages/general_messages.h"
#include "memory/heap/long_work.h"
#include "memory/values/chars.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "platform/process.h"
#include "spaces/sysvars/quadvar.h"
#include "system/dates/dtcodes.h"

#include <algorithm>

namespace zalvor {

namespace {

// The clock counts ticks of 100 ns, so a second has 10,000,000 of them.
constexpr std::int64_t nanoseconds_in_tick = 100, ticks_in_second = nanoseconds_in_second / nanoseconds_in_tick;

dt_moment local_moment(std::int64_t clock) {
    constexpr int last_second = 59; // a leap second repeats it
    const local_time t = os_local_time(clock);
    // The part below a second comes from the clock itself: 15,000,000 ticks leave 5,000,000, which
    // are 500,000,000 ns.
    return sysfn_dt_fields_to_day({t.year, t.month, t.day, t.hour, t.minute, std::min(t.second, last_second),
                                   clock % ticks_in_second * nanoseconds_in_tick});
}

dt_moment universal_moment(std::int64_t clock) {
    // The clock counts from the start of 1970, so all of it is passed as nanoseconds after that
    // day began.
    return dt_carried(sysfn_dt_fields_to_day({.year = 1970}).day, clock * nanoseconds_in_tick);
}

// The present time in the zone that a military letter names.
dt_record sysfn_dt_now(char32_t zone, std::int64_t clock) {
    // Neighbouring letters are an hour apart and Z stands at place 12: A at 13 gives +1 hour, Y at
    // 0 gives -12. J is missing because it means local time, and a small letter isn't found, so it
    // gives an invalid record.
    constexpr std::u32string_view west_to_east = U"YXWVUTSRQPONZABCDEFGHIKLM";
    if (zone == U'J') return {local_moment(clock)};
    const std::size_t place = west_to_east.find(zone);
    if (place == west_to_east.npos) return dt_invalid();
    return {sysfn_add_hours(universal_moment(clock), std::int64_t(place) - std::int64_t(west_to_east.find(U'Z')))};
}

// How to read and write the items of one ⎕DT call. Unless an input code is given, numbers are read
// as day numbers and vectors as time stamps. `out` is null until conversion_asked sets it.
struct conversion {
    const dt_code_row* numbers_in = &sysfn_dt_lookup_code(dt_code::day_number);
    const dt_code_row* vectors_in = &sysfn_dt_lookup_code(dt_code::time_stamp);
    const dt_code_row* out = nullptr;
    const std::int64_t clock = os_system_time(); // one reading serves all items

    dt_record read(word position) const {
        temp_entry item{pock_item_at(reg.right, position)};
        if (!item.is_pocket() || !item->is_array()) return dt_invalid();
        // A vector fits only if the input code is of the vector kind; with a code for numbers it
        // is invalid.
        if (item->rank() > 0)
            return vectors_in->kind == dt_kind::vector ? sysfn_dt_input_vector(item, *vectors_in) : dt_invalid();
        if (item->is_character()) return sysfn_dt_now(rt_char_at(item.get(), 0), clock);
        return item->is_numeric() ? dt_input_number(item, *numbers_in) : dt_invalid();
    }
};

conversion conversion_asked() {
    constexpr auto wrong = why::invalid_left_argument;
    if (!reg.left->is_numeric()) err_signal(err::domain, wrong);
    if (reg.left->rank() > 1) err_signal(err::rank, wrong);
    const word count = reg.left->item_count();
    if (count != 1 && count != 2) err_signal(err::length, wrong);
    local_acc code(reg.left, value_type::int32, wrong);
    conversion asked;
    // A single code is the output type. Of two codes the first is the input type, and its row then
    // serves both numbers and vectors.
    if (count == 2) {
        code.next();
        const dt_code_row& in = sysfn_dt_lookup_code(code.int32, why::invalid_input_date_time_type);
        // Validity is a result only, so it can't describe an input.
        if (in.kind == dt_kind::validity) err_signal(err::domain, why::invalid_input_date_time_type);
        asked.numbers_in = asked.vectors_in = &in;
    }
    code.next();
    asked.out = &sysfn_dt_lookup_code(code.int32, why::invalid_output_date_time_type);
    return asked;
}

held convert_to_vectors(const conversion& asked) {
    temp_entry result;
    const word count = pock_new_like(result, element_type::nested, reg.right)->item_count();
    for (word i = 0; i < count; ++i) {
        const held item = sysfn_dt_output_vector(asked.read(i), *asked.out);
        result->items()[i] = item;
    }
    // An empty nested array still has a first slot, for its prototype: here a vector of as many
    // zeros as the output form has items.
    if (count == 0) {
        const std::vector<std::int8_t> zeros(asked.out->items);
        const held prototype = pock_from_vector(element_type::int8, zeros.data(), zeros.size());
        *result->items() = prototype;
    }
    return result.give();
}

held convert_to_numbers(const conversion& asked) {
    // Decimal results are needed if the session calculates in decimal or if the output code
    // demands them. The numbers come as decimals in either case and are cut to double only when
    // stored.
    const bool decimal = decimal_arithmetic() || asked.out->traits & dt_code_row::always_decimal;
    temp_entry result;
    pock_new_like(result, decimal ? element_type::decf_bid : element_type::float64, reg.right);
    for (word i = 0, count = result->item_count(); i < count; ++i) {
        ws_work_on();
        const decimal_value number = sysfn_dt_output_number(asked.read(i), *asked.out);
        if (decimal)
            result->data<decimal_value>()[i] = number;
        else
            result->data<double>()[i] = dec_to_double(number);
    }
    pock_squeeze_slot(result);
    return result.give();
}

held time_stamp_of(dt_moment moment) {
    return sysfn_dt_output_vector({moment}, sysfn_dt_lookup_code(dt_code::time_stamp));
}

} // namespace

action sysfn_time_stamp() { return give(time_stamp_of(local_moment(os_system_time()))); }

action sysfn_dt() {
    const conversion asked = conversion_asked();
    // What is no array has no items to convert, so the answer is one number: the output for an
    // invalid record. The left argument has been checked by then, so its errors come first.
    if (!reg.right.is_pocket() || !reg.right->is_array())
        return give(pock_from_decimal(sysfn_dt_output_number(dt_invalid(), *asked.out)));
    return give(asked.out->kind == dt_kind::vector ? convert_to_vectors(asked) : convert_to_numbers(asked));
}

action sysfn_date_time_ibeam() {
    const std::int32_t hours =
        pock_require_numeric_singleton(reg.left.value, INT32_MIN, INT32_MAX, why::invalid_left_argument);
    pock_require_array(reg.right, why::invalid_right_argument);
    if (reg.right->rank() > 1) err_signal(err::rank, why::invalid_right_argument);
    if (reg.right->item_count() != 1) err_signal(err::length, why::invalid_right_argument);
    // The one item is the whole time stamp, so the right argument is an enclosed vector.
    temp_entry stamp{pock_item_at(reg.right, 0)};
    const dt_record record = sysfn_dt_input_vector(stamp, sysfn_dt_lookup_code(dt_code::time_stamp));
    // The hours may be negative: ¯24 gives the same time on the day before.
    return give(time_stamp_of(sysfn_add_hours(record.checked(), hours)));
}

// Whole seconds leave no ticks over, so the moment has no fraction of a second. The result is
// decimal or float according to the arithmetic in use.
held sysfn_day_number_of_time(std::int64_t seconds) {
    const decimal_value number =
        sysfn_dt_output_number({local_moment(seconds * ticks_in_second)}, sysfn_dt_lookup_code(dt_code::day_number));
    return decimal_arithmetic() ? pock_from_decimal(number) : pock_from_float(dec_to_double(number));
}

} // namespace zalvor
