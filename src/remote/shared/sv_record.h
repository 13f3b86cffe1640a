// What is known of each shared variable. Its name holds a cell with the value and a key; all else lies outside the
// heap, in a record that stays where it is for whoever waits on it. The variable is retracted when its cell goes.
#pragma once

#include "codes/err.h"
#include "codes/event.h"
#include "data/exchange/formats.h"
#include "memory/values/fsup.h"
#include "remote/shared/dde_conversation.h"

#include <optional>

namespace zalvor {

// Access controls and states are four bits, as ⎕SVC and ⎕SVS show them.
using sv_bits = std::uint8_t;
constexpr unsigned sv_bit_count = 4;
namespace sv_control { // what may not be done twice before the other side has done its part
enum : sv_bits { we_assign = 8, partner_assigns = 4, we_refer = 2, partner_refers = 1 };
}
enum class sv_state : sv_bits { we_assigned = 0b1010, partner_assigned = 0b0101, both_know = 0b0011 };
constexpr sv_bits sv_mirror(sv_bits theirs) { return (theirs & 0b1010) >> 1 | (theirs & 0b0101) << 1; }

enum class sv_link {
    none, // not set up; always so if we are the server
    being_set_up,
    advised,  // the partner tells of every change
    requests, // every reference asks it
};

struct sv_slot { // how the partner wants the value
    const clipboard_format_row* format;
    std::uint16_t flags; // of dde_flag
};

struct sv_coupling { // all that ends with the partner
    dde_partner partner;
    sv_state state = sv_state::we_assigned;
    sv_bits partner_access = 0; // as we see it
    sv_link link = sv_link::none;
    const clipboard_format_row* format = nullptr; // that was agreed on
    bool is_our_kind = false;                     // it uses the own format, so it knows of access control and states

    // `advise`: the partner wants to be told of every change. `waiting_request`: it has asked for the value, and may
    // not have it yet.
    std::optional<sv_slot> advise, waiting_request;
    std::optional<dde_frame> deferred; // a value from the partner that may not be taken yet
    bool notify_on_reference = false;  // the partner is told when we next refer to the value
    bool is_fetching = false;          // a reference has asked for the value, and hasn't taken it

    word unacknowledged = 0;               // values that we have sent, and the partner hasn't confirmed
    dde_message asked = dde_message::none; // our question that it hasn't answered yet
    bool accepted = false;                 // its latest answer
    std::optional<apl_error> failure;      // why a value from it could not be read
};

struct sv_record : sv_coupling {
    word key = 0;
    dde_address server;  // empty: we are the server
    std::u16string item; // empty: the values are commands for the partner
    sv_bits own_access = 0;
    word values_received = 0;

    sv_bits access() const { return own_access | partner_access; }
    bool is_client() const { return !server.application.empty(); }
    bool is_named(std::u16string_view name) const;
    held value() const;         // not counted; empty: only the partner knows it
    void set_value(held owned); // nothing once it is retracted
};
using sv_variable = std::shared_ptr<sv_record>;

const std::vector<sv_variable>& sv_variables(); // the oldest first
sv_variable sv_variable_in(held value);         // null: it is no cell of a shared variable

// The entry's value moves into a cell.
sv_variable sv_create_record(const slot& entry, dde_address server, std::u16string item);
void sv_remove_record(const slot& entry); // and back

void sv_decouple(sv_record& variable);
void sv_leave_partner(sv_record& variable); // tells it first

void sv_ws_event(ws_event event);

} // namespace zalvor
