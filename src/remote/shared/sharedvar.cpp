/*
 * Carries out reference and assignment by sending frames and then pumping events until the
 * handlers have changed the record. Questions that need a yes or no go through ask, which
 * try_formats repeats for one format after another, both when a link is set up and when a value is
 * fetched. A reference waits for its turn, fetches if needed, takes the value and only then marks
 * it as seen; an assignment waits for its turn, encodes, stores and sends. Without a partner, both
 * work on the local value alone.
 */
#include "remote/shared/sharedvar.h"

#include "core/errors/status_output.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "parts/event_pump.h"
#include "remote/shared/sv_partner.h"
#include "session/io.h"

namespace zalvor {

namespace {

// False: the partner has gone first.
template <class Done> bool wait_until(const sv_record& v, Done done) {
    // Kept as a copy: the handlers may clear v.partner during the wait, or a new partner may
    // couple, and the comparison notices both.
    const dde_partner partner = v.partner;
    if (partner && !done()) {
        io_flush();
        evt_pump_until([&] { return v.partner != partner || done(); });
    }
    return partner && v.partner == partner;
}

// Whether the partner has said yes.
bool ask(sv_record& v, const dde_frame& question) {
    const auto is_answered = [&] { return v.asked == dde_message::none; };
    // A repeated request joins the one still under way and takes its answer instead of sending a
    // second. Any other question waits until the earlier one is answered, as v.asked holds just
    // one.
    const bool is_on_its_way = v.asked == dde_message::request && question.message == v.asked; // and was interrupted
    if (!is_on_its_way) {
        if (!wait_until(v, is_answered)) return false;
        v.asked = question.message;
        v.failure.reset();
        dde_send(v.partner, question);
    }
    if (!wait_until(v, is_answered)) return false;
    // The partner did answer, but take_value could not read the value; its error is raised here,
    // where the APL code waits.
    if (!v.accepted && v.failure) throw *v.failure;
    return v.accepted;
}

dde_frame in_agreed_format(const sv_record& v, dde_message message, std::uint16_t flags = 0) {
    return {.message = message, .item = v.item, .flags = flags, .format = std::string(v.format->name)};
}

dde_frame poke_frame(const sv_record& v, held value) {
    dde_frame frame = in_agreed_format(v, dde_message::poke);
    if (!v.format->write) err_signal(err::nonce);
    frame.bytes = sv_encode(*v.format, value);
    return frame;
}

// The format that succeeds is the agreed one.
bool try_formats(sv_record& v, const clipboard_format_row* first, bool (*attempt)(sv_record&)) {
    // The argument first must point into the table. Formats before it are left out, so fetch
    // starts at the agreed one and moves on only to later ones.
    for (const clipboard_format_row& format : sv_formats().subspan(first - sv_formats().data())) {
        if (!v.partner) break;
        v.format = &format;
        if (attempt(v)) return true;
    }
    return false;
}

bool advise(sv_record& v) {
    const std::uint16_t flags = dde_flag::ack_required | (v.format == sv_own_format() ? dde_flag::notice_only : 0);
    return ask(v, in_agreed_format(v, dde_message::advise, flags));
}

bool request(sv_record& v) { return ask(v, in_agreed_format(v, dde_message::request)); }

bool poke(sv_record& v) {
    dde_frame frame;
    // A value that this format can't hold counts as a refusal, and try_formats goes on to the next
    // format; an interrupt ends the attempt altogether.
    const std::uint32_t error = err_guard([&] { frame = poke_frame(v, v.value()); });
    if (error == err::interrupt) err_signal(error);
    return error == 0 && ask(v, frame);
}

// The best link is a server that tells of every change. If it won't, it is asked at each reference, or at least takes
// our values.
void set_up_link(sv_record& v) {
    // In this state on_value refuses assignments from the server, while answers to our requests
    // still get through.
    v.link = sv_link::being_set_up;
    if (try_formats(v, sv_own_format(), advise)) return;
    if (try_formats(v, sv_own_format(), request) || (v.value() && try_formats(v, sv_own_format(), poke)))
        v.link = sv_link::requests;
    else
        sv_leave_partner(v);
}

// All variables of one server use one conversation, so that their values arrive in the order of their assignments.
dde_partner conversation_with(const dde_address& server) {
    for (const sv_variable& other : sv_variables())
        if (other->partner && other->server == server) return other->partner;
    return dde_start_conversation(server);
}

void fetch(sv_record& v) {
    // The destructor clears the flag when an interrupt leaves fetch, too; left set, it would hold
    // back the partner's later assignments.
    struct fetching {
        sv_record& of;
        ~fetching() { of.is_fetching = false; }
    } const meanwhile{v};
    v.is_fetching = true;
    const word before = v.values_received;
    if (try_formats(v, v.format, request)) return;
    sv_leave_partner(v);
    if (v.values_received == before) err_signal(err::value);
}

// A value that came just before its sender went is as good as any.
void await_assignment(sv_record& v) {
    const word before = v.values_received;
    // With we_refer set, one assignment allows one reference: the first turns partner_assigned
    // into both_know, and the second waits for a new value. A requests link is the exception, see
    // note_seen.
    const auto may_refer = [&] {
        return v.state == sv_state::partner_assigned || !(v.access() & sv_control::we_refer);
    };
    if (!wait_until(v, may_refer) && v.values_received == before) err_signal(err::value);
}

void note_seen(sv_record& v) {
    // Such a server doesn't report changes, so its value goes on counting as new and the next
    // reference may ask again.
    if (v.link == sv_link::requests)
        v.state = sv_state::partner_assigned;
    else if (v.state == sv_state::partner_assigned)
        v.state = sv_state::both_know;
    if (std::exchange(v.notify_on_reference, false) && v.is_our_kind)
        dde_send(v.partner, {dde_message::state, v.item, 0, sv_bits(sv_state::both_know)});
    const ws_uninterrupted whole;
    sv_run_deferred(v);
}

void await_turn_to_assign(sv_record& v) {
    const auto may_assign = [&] {
        const bool is_unseen = v.state == sv_state::we_assigned && v.access() & sv_control::we_assign;
        return v.unacknowledged == 0 && !is_unseen;
    };
    if (!wait_until(v, may_assign)) err_signal(err::value);
}

void send_command(sv_record& v, const slot& command) {
    if (!command->is_character() || command->rank() > 1) err_signal(err::domain);
    const bool accepted = ask(v, {.message = dde_message::execute, .bytes = pock_to_utf8(command.get()) + '\0'});
    // The variable then holds 1 or 0 for whether the partner took the command, and counts as
    // assigned by the partner, so that it can be referenced under we_refer as well.
    v.set_value(pock_bool(accepted));
    if (v.partner) v.state = sv_state::partner_assigned;
}

std::optional<dde_frame> frame_for(const sv_record& v, held value) {
    if (v.is_client()) return poke_frame(v, value);
    // As the server, we answer a waiting request first, otherwise the advise link; with neither,
    // the value stays here until somebody asks.
    const std::optional<sv_slot> wanted = v.waiting_request ? v.waiting_request : v.advise;
    return wanted ? std::optional(sv_data_frame(v, *wanted, value)) : std::nullopt;
}

// Nothing changes if the value cannot be written.
void send_assignment(sv_record& v, const slot& value) {
    const std::optional<dde_frame> frame = frame_for(v, value.value);
    v.set_value(pock_share(value.value));
    v.state = sv_state::we_assigned;
    v.notify_on_reference = false;
    v.waiting_request.reset();
    if (const auto overtaken = std::exchange(v.deferred, std::nullopt)) dde_acknowledge(v.partner, *overtaken, true);
    if (frame) sv_send_value(v, *frame);
    wait_until(v, [&] { return v.partner->has_sent_all(); }); // we may not look again for a long time
}

} // namespace

void sv_couple_to_server(const sv_variable& variable) {
    // Frames find their variable by partner and item, so a second variable for the same item of
    // one server could not be told apart; it stays an offer.
    for (const sv_variable& other : sv_variables())
        if (other != variable && other->server == variable->server && other->is_named(variable->item)) return;
    variable->partner = conversation_with(variable->server);
    try {
        if (variable->partner && !variable->item.empty()) set_up_link(*variable);
    } catch (...) {
        sv_leave_partner(*variable);
        throw;
    }
}

held sv_reference_shared(slot& cell) {
    dde_catch_up();
    const sv_variable variable = sv_variable_in(cell.value);
    if (!variable || !variable->partner) return exec_cell_value_or_fail(cell);
    sv_record& v = *variable;
    await_assignment(v);
    // On an advised link the cell is empty after a notice, or when the link is new; otherwise the
    // value here is current.
    if (v.link == sv_link::requests || (v.link == sv_link::advised && v.value().empty())) fetch(v);
    // Taken before note_seen, which may run a deferred assignment that replaces or empties the
    // cell.
    temp_entry value{exec_cell_value_or_fail(cell)};
    note_seen(v);
    return value.give();
}

held sv_value_to_change(slot& cell) {
    dde_catch_up(); // the partner's newer value may just have come
    if (const held value = cell.value.as<short_cell>()->value) return pock_share(value);
    ide_status_write_line(u"attempt to index assign to an array known only to the partner", status_category::error);
    err_signal(err::nonce);
}

action sv_assign_shared() {
    temp_entry value{pock_share(reg.right.value)};
    dde_catch_up();
    const sv_variable variable = sv_variable_in(reg.left.value);
    if (!variable || !variable->partner) {
        std::swap(reg.left.value.as<short_cell>()->value, value.value);
        return action::act_none;
    }
    await_turn_to_assign(*variable);
    variable->item.empty() ? send_command(*variable, value) : send_assignment(*variable, value);
    return action::act_none;
}

} // namespace zalvor
