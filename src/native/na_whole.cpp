/*
 * Turns an array into a block for native code and back. The size must be measured first, as
 * writing copies the serialised form without checking for room. The address at the front leads
 * into the block itself until a function replaces it. Reading follows that address, so results
 * left in place and results in the library's own memory take the same path.
 */
#include "native/na_whole.h"

#include "codes/err.h"
#include "codes/messages/exchange_messages.h"
#include "data/serial/partner.h"
#include "data/serial/transfer.h"

namespace zalvor {

namespace {

constexpr partner_options for_native_code = {.arrays_only = true, .external = true};
constexpr word address_bytes = sizeof(void*);

word header_bytes(na_type form) { return form == na_type::transfer ? transfer_header::bytes : 0; }

} // namespace

word na_whole_size(na_type form, slot& value) {
    return address_bytes + header_bytes(form) + wsfile_partner_measure_value(value, for_native_code).bytes;
}

void na_whole_prepare(na_bytes block) { *reinterpret_cast<void**>(block.data()) = block.data() + address_bytes; }

void na_whole_write(na_type form, slot& value, na_bytes block) {
    na_whole_prepare(block);
    std::uint8_t* to = block.data() + address_bytes;
    // The length covers the header and the form but not the address in front: for a block of 108
    // bytes it is 100.
    if (form == na_type::transfer) transfer_header{block.size() - address_bytes}.write(to);
    to += header_bytes(form);
    const auto append = [&](const void* bytes, word count) {
        std::memcpy(std::exchange(to, to + count), bytes, count);
    };
    wsfile_partner_write_value(value, append, for_native_code);
}

void* na_whole_address(na_bytes block) { return *reinterpret_cast<void**>(block.data()); }

bool na_whole_is_foreign(na_bytes block) {
    // An address below the block wraps to a huge offset, so one comparison covers both sides. In a
    // block of 64 bytes, offsets 0 to 63 are inside and 64 is foreign.
    const word offset = word(na_whole_address(block)) - word(block.data());
    return na_whole_address(block) && offset >= block.size();
}

void na_whole_read(na_type form, slot& into, na_bytes block) {
    const auto start = static_cast<const std::uint8_t*>(na_whole_address(block));
    if (!start) err_signal(err::limit, why::null_pointer_for_text_result);
    constexpr word unknown = word(1) << 46; // only the library knows where its memory ends
    std::span bytes(start, na_whole_is_foreign(block) ? unknown : block.data() + block.size() - start);
    partner_read_options options{.arrays_only = true};
    if (form == na_type::transfer) {
        if (bytes.size() < transfer_header::bytes) err_signal(err::domain);
        const transfer_header header = transfer_header::read(start);
        // A length shorter than the header would make the subspan below start behind its end.
        if (header.length < transfer_header::bytes || header.length > bytes.size()) err_signal(err::domain);
        bytes = bytes.first(header.length).subspan(transfer_header::bytes);
        options.from = rt_arch_byte_options(header.writer);
    }
    partner_memory source(bytes);
    if (wsfile_partner_read_value(into, source, options) != partner_status::value) err_signal(err::domain);
}

} // namespace zalvor
