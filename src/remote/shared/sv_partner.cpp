/*
 * Turns arriving frames into changes of the shared variable records and into answers. on_frame
 * finds the variable by partner and item, or couples a waiting offer, and passes the frame to the
 * handler for its kind. A request or value that state and access control don't allow yet is parked
 * in the record, in waiting_request or deferred, one of each, and sv_run_deferred takes it up when
 * they do. Clearing asked, through answer_partner, is what ends the wait of the APL side.
 */
#include "remote/shared/sv_partner.h"

#include "core/errors/status_output.h"
#include "gui/events/event_queue.h"

#include <algorithm>

namespace zalvor {

namespace {

// What holds for a partner that is sent each value, and sets no access control itself: we don't assign again until it
// has the value, and it can't refer to the same one twice.
constexpr sv_bits access_of_plain_link = sv_control::we_assign | sv_control::partner_refers;

sv_variable variable_of(const dde_partner& partner, std::u16string_view item) {
    for (const sv_variable& variable : sv_variables())
        if (variable->partner == partner && variable->is_named(item)) return variable;
    return nullptr;
}

sv_variable couple_offer(const dde_partner& partner, const dde_frame& frame) {
    using enum dde_message;
    // Only these three can couple an offer, and only in a conversation where we are not the
    // client. The oldest uncoupled offer of that name is taken.
    const bool asks_for_item = frame.message == advise || frame.message == request || frame.message == poke;
    if (!asks_for_item || frame.item.empty() || partner->is_client()) return nullptr;
    for (const sv_variable& variable : sv_variables())
        if (!variable->partner && !variable->is_client() && variable->is_named(frame.item)) {
            variable->partner = partner;
            return variable;
        }
    return nullptr;
}

const clipboard_format_row* format_to_write(sv_record& v, const dde_frame& frame) {
    const clipboard_format_row* const format = sv_format_named(frame.format);
    // The mark is only added here: a later frame in another format doesn't take it away. It
    // decides whether the partner gets access and state frames.
    v.is_our_kind |= format == sv_own_format();
    return format && format->write ? format : nullptr;
}

void answer_partner(sv_record& v, bool accepted) {
    v.asked = dde_message::none;
    v.accepted = accepted;
}

void on_advise(sv_record& v, const dde_frame& frame) {
    const clipboard_format_row* const format = v.is_client() || v.advise ? nullptr : format_to_write(v, frame);
    if (format) {
        v.advise = {format, std::uint16_t(frame.flags & (dde_flag::notice_only | dde_flag::ack_required))};
        // A partner that wants bare notices starts with no control and may send its own in an
        // access frame; one that wants the data gets the plain link's control.
        v.partner_access = frame.flags & dde_flag::notice_only ? 0 : access_of_plain_link;
        sv_tell_access(v);
    }
    dde_acknowledge(v.partner, frame, format);
    if (v.is_client()) sv_decouple(v); // only a client may advise, so a server that does is no partner any more
}

void on_unadvise(sv_record& v, const dde_frame& frame) {
    const clipboard_format_row* const format = sv_format_named(frame.format);
    // No known format ends the coupling outright; a known one must be that of the advise link. The
    // answer goes first, since sv_decouple clears v.partner.
    const bool accepted = !format || (v.advise && v.advise->format == format);
    dde_acknowledge(v.partner, frame, accepted);
    if (accepted) sv_decouple(v);
}

void reply_with_value(sv_record& v) {
    // Needs a waiting request. It is taken out before the reply, so it gets one answer: the value,
    // or a refusal when there is none or it can't be encoded.
    const sv_slot wanted = *std::exchange(v.waiting_request, std::nullopt);
    if (v.value().empty() || err_guard([&] { sv_send_value(v, sv_data_frame(v, wanted, v.value())); }))
        dde_acknowledge(v.partner, {dde_message::request, v.item}, false);
}

bool partner_may_refer(const sv_record& v) {
    return v.state == sv_state::we_assigned || !(v.access() & sv_control::partner_refers);
}

void on_request(sv_record& v, const dde_frame& frame) {
    const clipboard_format_row* const format = format_to_write(v, frame);
    if (!format) return dde_acknowledge(v.partner, frame, false);
    // A plain link has already delivered this value with its data frame. Under partner_refers a
    // request for it would otherwise sit until our next assignment, so it is answered at once and
    // no acknowledgement is asked for.
    const bool knows_it_already = v.advise && !(v.advise->flags & dde_flag::notice_only) &&
                                  v.partner_access == access_of_plain_link && v.state == sv_state::both_know;
    v.waiting_request = {format, std::uint16_t(dde_flag::response | (knows_it_already ? 0 : dde_flag::ack_required))};
    if (knows_it_already || partner_may_refer(v)) reply_with_value(v);
}

// The old value stays when the new one cannot be read.
bool take_value(sv_record& v, const dde_frame& frame) {
    try {
        const clipboard_format_row* const format = sv_format_named(frame.format);
        if (!format) {
            ide_status_write_line(u"Partner responded in unknown format", status_category::error);
            err_signal(err::nonce);
        }
        v.set_value(format->read(frame.bytes));
        // Lets a waiting reference see that a value came, even if the partner is gone by the time
        // it looks.
        ++v.values_received;
        v.is_our_kind |= format == sv_own_format();
        return true;
    } catch (const apl_error& error) {
        err_is_caught(error);
        v.failure = error;
        return false;
    }
}

void acknowledge_value(const dde_partner& to, const dde_frame& frame, bool taken) {
    if (frame.message == dde_message::poke || frame.flags & dde_flag::ack_required) dde_acknowledge(to, frame, taken);
}

void on_response(sv_record& v, const dde_frame& frame) {
    const bool is_wanted = v.asked == dde_message::request;
    const bool is_outdated = v.link == sv_link::advised && v.value(); // we have assigned since we asked
    const bool taken = is_wanted && (is_outdated || take_value(v, frame));
    if (is_wanted) answer_partner(v, taken);
    acknowledge_value(v.partner, frame, taken);
}

bool partner_may_assign(const sv_record& v) {
    const bool is_unseen = v.state == sv_state::partner_assigned && v.access() & sv_control::partner_assigns;
    // While a reference fetches, a value already in the cell is about to be picked up and must not
    // be replaced.
    return !is_unseen && !(v.is_fetching && v.value());
}

void accept_assignment(sv_record& v, const dde_frame& frame) {
    const bool is_notice = v.link == sv_link::advised; // the next reference asks for the value
    // Over an advised link the bytes are dropped even if the frame has some: the cell is emptied,
    // which makes the next reference fetch.
    if (is_notice) v.set_value({});
    const bool taken = is_notice || take_value(v, frame);
    if (taken) {
        v.state = sv_state::partner_assigned;
        v.notify_on_reference = v.link == sv_link::none;
    }
    acknowledge_value(v.partner, frame, taken);
}

void on_value(sv_record& v, dde_frame& frame) {
    // Must come before the next test: set_up_link tries formats with requests, and their answers
    // arrive while the link is being set up.
    if (frame.message == dde_message::data && frame.flags & dde_flag::response) return on_response(v, frame);
    if (!sv_format_named(frame.format) || v.link == sv_link::being_set_up)
        return acknowledge_value(v.partner, frame, false);
    if (partner_may_assign(v)) return accept_assignment(v, frame);
    if (v.deferred) acknowledge_value(v.partner, *v.deferred, false); // it has not waited for our answer
    v.deferred = std::move(frame);
}

// The server has agreed to tell of every change, and the value that it has is newer than ours. Its first notice may
// come right behind, so this is not left to set_up_link, which waits for the answer.
void establish_advise_link(sv_record& v) {
    v.link = sv_link::advised;
    v.state = sv_state::partner_assigned;
    v.is_our_kind = v.format == sv_own_format();
    v.set_value({});
    sv_tell_access(v);
}

void on_value_acknowledged(sv_record& v, const dde_frame& ack) {
    // The poke of set_up_link is sent without being counted, so its acknowledgement can arrive at
    // zero.
    if (v.unacknowledged > 0) --v.unacknowledged;
    // A refusal or an acknowledged notice doesn't show that the partner has seen the value, so the
    // state stays.
    if (!(ack.flags & dde_flag::positive) || ack.flags & dde_flag::notice_only) return;
    const bool was_poked = dde_message(ack.detail) == dde_message::poke;
    if (was_poked && v.is_our_kind) return; // it tells when it has looked
    // Makes the next reference possible under we_refer, as this server doesn't report changes
    // itself.
    if (was_poked && v.link == sv_link::requests) v.state = sv_state::partner_assigned;
    if (v.state == sv_state::we_assigned) v.state = sv_state::both_know;
}

void on_acknowledgement(sv_record& v, const dde_frame& ack) {
    const auto answered = dde_message(ack.detail);
    const bool positive = ack.flags & dde_flag::positive;
    if (answered == dde_message::data || answered == dde_message::poke) on_value_acknowledged(v, ack);
    if (answered != v.asked) return;
    if (positive && answered == dde_message::request) err_signal(err::domain); // only data can say yes to that
    if (positive && answered == dde_message::advise) establish_advise_link(v);
    answer_partner(v, positive);
}

void on_state(sv_record& v, sv_state state) {
    using enum sv_state;
    if (state != we_assigned && state != partner_assigned && state != both_know) err_signal(err::domain);
    if (v.unacknowledged == 0) v.state = state; // else it speaks of an older value
}

void refuse(const dde_partner& from, const dde_frame& frame) {
    using enum dde_message;
    if (frame.message == data || frame.message == poke) return acknowledge_value(from, frame, false);
    // An acknowledgement gets no answer, or two sides that don't know the item could refuse each
    // other without end. The comparison relies on the order of the enum: messages from access on
    // aren't answered.
    if (frame.message != ack && frame.message < access) dde_acknowledge(from, frame, false);
}

void on_frame(const dde_partner& from, dde_frame& frame) {
    sv_variable variable = variable_of(from, frame.item);
    if (!variable) variable = couple_offer(from, frame);
    if (!variable) return refuse(from, frame);
    sv_record& v = *variable;
    switch (frame.message) {
    case dde_message::ack: on_acknowledgement(v, frame); break;
    case dde_message::advise: on_advise(v, frame); break;
    case dde_message::unadvise: on_unadvise(v, frame); break;
    case dde_message::request: on_request(v, frame); break;
    case dde_message::data:
    case dde_message::poke: on_value(v, frame); break;
    case dde_message::access:
        // The partner speaks from its own side, so its control is mirrored to ours; looser control
        // may then release what is parked.
        v.partner_access = sv_mirror(frame.detail);
        sv_run_deferred(v);
        break;
    case dde_message::state: on_state(v, sv_state(sv_mirror(frame.detail))); break;
    case dde_message::retract: sv_decouple(v); break;
    default: return refuse(from, frame);
    }
    evt_note_shared_variable_change();
}

void on_end(const dde_partner& gone) {
    // sv_decouple resets records but erases none, so the loop over the list can go on.
    for (const sv_variable& variable : sv_variables())
        if (variable->partner == gone) sv_decouple(*variable);
}

} // namespace

void sv_serve_partners() { dde_listen({on_frame, on_end}); }

std::string sv_encode(const clipboard_format_row& format, held value) {
    temp_entry kept{pock_share(value)};
    text_buffer bytes;
    format.write(kept, bytes);
    return std::string(bytes.view());
}

dde_frame sv_data_frame(const sv_record& variable, sv_slot wanted, held value) {
    return {.message = dde_message::data,
            .item = variable.item,
            .flags = wanted.flags,
            .format = std::string(wanted.format->name),
            .bytes = wanted.flags & dde_flag::notice_only ? "" : sv_encode(*wanted.format, value)};
}

void sv_send_value(sv_record& variable, const dde_frame& frame) {
    if (!variable.partner) return;
    dde_send(variable.partner, frame);
    // A counted frame blocks our next assignment until its acknowledgement comes. Data sent
    // without one counts as seen at once; a notice doesn't, as it holds no value.
    if (frame.message == dde_message::poke || frame.flags & dde_flag::ack_required)
        ++variable.unacknowledged;
    else if (!(frame.flags & dde_flag::notice_only) && variable.state == sv_state::we_assigned)
        variable.state = sv_state::both_know;
}

void sv_tell_access(const sv_record& variable) {
    if (variable.is_our_kind) dde_send(variable.partner, {dde_message::access, variable.item, 0, variable.own_access});
}

void sv_run_deferred(sv_record& variable) {
    // The request goes first: a deferred value would replace the one that the partner asked for.
    if (variable.waiting_request && partner_may_refer(variable)) reply_with_value(variable);
    if (variable.deferred && partner_may_assign(variable)) {
        accept_assignment(variable, *std::exchange(variable.deferred, std::nullopt));
        evt_note_shared_variable_change();
    }
}

} // namespace zalvor
