/*
 * Turns a value into a vector of bytes or such a vector back into the value, with a left argument
 * of 1 or 0 choosing the direction. The vector begins with a mark and the architecture code, then
 * come the header, if the value needs one, and the stream. Serialising measures first, because the
 * vector is allocated at its final length before anything is written into it.
 */
#include "data/serial/serialise_ibeam.h"

#include "codes/err.h"
#include "codes/messages/exchange_messages.h"
#include "codes/messages/general_messages.h"
#include "data/serial/partner.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"

namespace zalvor {

namespace {

constexpr std::uint8_t mark = 0xDF;
constexpr word lead_bytes = 2; // the mark and the architecture

action serialise() {
    const partner_totals totals = wsfile_partner_measure_value(reg.right);
    std::vector<std::uint8_t> lead = wsfile_partner_header_for(totals);
    lead.insert(lead.begin(), {mark, architecture::ours});
    const word size = lead.size() + totals.bytes;
    temp_entry bytes{pock_new(element_type::int8, 1, size)};
    word at = 0;
    const auto append = [&](const void* from, word count) {
        // Both runs have to agree on the length. More bytes than measured would run past the
        // vector, and fewer, caught below, would leave its end unfilled.
        if (count > size - at) err_signal(err::internal, why::impossible_conversion_criteria);
        std::memcpy(bytes->data() + std::exchange(at, at + count), from, count);
    };
    append(lead.data(), lead.size());
    wsfile_partner_write_value(reg.right, append);
    if (at != size) err_signal(err::internal, why::impossible_conversion_criteria);
    return give(bytes.give());
}

action deserialise() {
    constexpr auto invalid = why::incoming_array_is_invalid;
    pock_require_array(reg.right, invalid);
    if (reg.right->rank() != 1) err_signal(err::rank, invalid);
    if (reg.right->element() != element_type::int8 && reg.right->is_plain()) {
        // The type is changed in place, so other holders of the array need their own copy first.
        // With keep_type cleared, wider integers that fit into a byte become int8; the mark 0xDF
        // is then -33.
        pock_unshare(reg.right);
        reg.right->type &= ~type_flag::keep_type;
        pock_squeeze(reg.right.get());
    }
    if (reg.right->element() != element_type::int8 || reg.right->shape()[0] < lead_bytes ||
        reg.right->data()[0] != mark)
        err_signal(err::domain, invalid);
    const temp_entry bytes{reg.right.give()};
    partner_vector source(bytes, lead_bytes);
    temp_entry value;
    try {
        wsfile_partner_read_value(value, source, {.from = rt_arch_byte_options(bytes->data()[1])});
    } catch (const apl_error& error) {
        if (error.message == why::read_function_met_end_of_file) err_signal(err::internal, invalid);
        throw;
    }
    // Bytes left over are refused as well as a missing value.
    if (value.empty() || source.left() != 0) err_signal(err::internal, invalid);
    return give(value.give());
}

} // namespace

action ibeam_serialise() {
    constexpr auto wrong = why::invalid_left_argument;
    pock_require_array(reg.left, wrong);
    if (reg.left->rank() > 1) err_signal(err::rank, wrong);
    if (reg.left->item_count() != 1) err_signal(err::length, wrong);
    return pock_require_numeric_singleton(reg.left.value, 0, 1, wrong) ? serialise() : deserialise();
}

} // namespace zalvor
