// The diagnostic record of the latest error, and ⎕DMX, the namespace that presents it.
#pragma once

#include "codes/err.h"
#include "memory/regs.h"

#include <optional>

namespace zalvor {

struct dmx_record : pocket { // type word 0x5D05, 19 words, one for each APL thread
    held link;
    word slots;          // the 7 that follow
    held space;          // the ⎕DMX namespace, once somebody asked for it
    held signalled_text; // replaces the error's name
    held unused_7;
    held message; // wchar16 vector. Empty: that of `category` and `index`, which has no arguments
    held context; // where it happened: ⎕DM is made from it
    held unused_10;
    held location; // source module
    word os_error_kind, number, index, os_error, category, line;
    word was_told; // the session has shown the message, in APL code that .NET called: now it shows the name alone

    static constexpr word type_word = 0x5D05;
};
static_assert(sizeof(dmx_record) == 19 * 8);

void dmx_record_error(const apl_error& error); // fills the running thread's record, also from the signalled value
void dmx_reset(std::int32_t number);           // 0: no error; -1: no record at all
void dmx_output_on_error();                    // ": " and the message, after an error's name

// Its ten computed members. The numbers are kept in the cells that stand for them.
enum class dmx_property : unsigned {
    message = 1,
    en,
    enx,
    internal_location,
    help_url,
    os_error,
    dm,
    category,
    vendor,
    em
};
held dmx_property_value(dmx_record* record, dmx_property which); // one reference for the caller
held dmx_cell_value(slot& cell);

// For ⎕SIGNAL: the namespace that the pairs of names and values in reg.right describe, and their error number. False
// when they ask for no error.
bool dmx_space_from_pairs(slot& space, std::int32_t& number);

bool dmx_is_diagnostic_space(held value);
held dmx_display(held space); // the array that shows it; one reference for the caller

std::u16string dmx_error_text();         // signalled text, or the error's name
std::u16string dmx_reason();             // ⎕DMX.Message
std::u16string dmx_latest_error_text();  // the same for ⎕DM, of the error at reg.error_location
std::uint32_t dmx_latest_error_number(); // ⎕EN, as a workspace that was just loaded has it

std::optional<std::int32_t> sysfn_signal_error_number(slot& value); // nothing for an empty argument

} // namespace zalvor
