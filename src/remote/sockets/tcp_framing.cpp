#include "remote/sockets/tcp_framing.h"

#include "core/doors/callin.h"
#include "core/errors/status_output.h"
#include "data/serial/partner.h"
#include "memory/heap/memory1.h"
#include "memory/values/chars.h"
#include "memory/values/fsup.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "spaces/space.h"

#include <algorithm>
#include <bit>

namespace zalvor {

namespace {

constexpr char32_t highest_sent = 0x1FFFFF; // the most that four bytes of UTF-8 hold

held deferred_error(std::uint32_t error) {
    const ws_reserve even_when_full;
    short_cell* const cell = exec_new_cell<short_cell>(indirect::stored_error);
    cell->own = error;
    return cell;
}

template <class Make> held value_or_error(Make make) {
    held value;
    const std::uint32_t error = err_guard([&] { value = make(); });
    return error ? deferred_error(error) : value;
}

tcp_bytes encode_raw(slot& data, std::vector<std::uint8_t>& made) {
    made.resize(data->item_count());
    pock_coerce_slot(data, element_type::int32);
    bool fits = true;
    std::ranges::transform(pock_span<std::int32_t>(data.get()), made.begin(), [&fits](std::int32_t n) {
        fits &= n >= INT8_MIN && n <= UINT8_MAX;
        return std::uint8_t(n);
    });
    if (!fits) tcp_refuse(u"Value cannot be represented in a byte.");
    return made;
}

tcp_bytes encode_utf8(const pocket* text, std::vector<std::uint8_t>& made) {
    if (text->element() == element_type::wchar32 && std::ranges::max(pock_span<char32_t>(text)) > highest_sent)
        tcp_refuse(u"Illegal unicode character.");
    const std::string bytes = pock_to_utf8(text);
    made.assign(bytes.begin(), bytes.end());
    return made;
}

tcp_bytes encode_array(slot& data, bool unicode, std::vector<std::uint8_t>& made) {
    made = wsfile_partner_bytes(data, {.form = unicode ? partner_form::plain : partner_form::translated});
    const transfer_header header{
        made.size(), std::uint8_t(unicode ? architecture::ours : architecture::ours & ~architecture::unicode)};
    made.insert(made.begin(), header.bytes, 0);
    header.write(made.data());
    return made;
}

std::size_t without_half_a_character(std::string_view text) {
    constexpr std::size_t longest = 4;
    for (std::size_t back = 1; back < longest && back <= text.size(); ++back) {
        const auto length = std::size_t(std::countl_one(std::uint8_t(text[text.size() - back])));
        if (length != 1) return length > back && length <= longest ? text.size() - back : text.size();
    }
    return text.size();
}

held tcp_apl_decode(tcp_bytes body, std::uint8_t writer, const slot& space) {
    const exec_context aside;
    ns_switch_to_space(space.value);
    temp_entry value;
    partner_memory source(body);
    if (wsfile_partner_read_value(value, source, {.from = rt_arch_byte_options(writer)}) != partner_status::value)
        err_signal(err::domain);
    return value.give();
}

} // namespace

tcp_bytes tcp_encode(const tcp_settings& how, slot& data, std::vector<std::uint8_t>& made) {
    if (how.style == tcp_style::apl) return encode_array(data, how.encoding == tcp_encoding::unicode, made);
    pock_require_array(data);
    if (data->item_count() == 0) return {};
    if (data->is_nested() || data->is_character() != (how.style == tcp_style::characters)) err_signal(err::domain);
    if (info_of(data->element()).bytes > 1) pock_squeeze_slot(data);
    if (how.encoding == tcp_encoding::utf8) return encode_utf8(data.get(), made);
    if (info_of(data->element()).bytes == 1) return pock_span<std::uint8_t>(data.get());
    if (data->is_character()) err_signal(err::domain);
    return encode_raw(data, made);
}

word tcp_decoder::wanted(const tcp_settings& how) const {
    if (how.style != tcp_style::apl) return ~word(0);
    return (header_ ? header_->length : transfer_header::bytes) - part_.size();
}

bool tcp_decoder::is_hopeless() const { return header_ && header_->length > ws_usable_bytes(); }

tcp_received tcp_decoder::take(const tcp_settings& how, tcp_bytes bytes) {
    if (how.style == tcp_style::apl) return array_from(bytes);
    if (how.encoding == tcp_encoding::utf8) return text_from(bytes);
    return [raw = how.style == tcp_style::raw, bytes = std::string(bytes.begin(), bytes.end())](held) {
        return value_or_error([&]() -> held {
            if (!raw) return pock_from_bytes(bytes);
            pocket* const numbers = pock_new(element_type::int16, 1, bytes.size());
            std::ranges::transform(bytes, numbers->data<std::int16_t>(), [](char byte) { return std::uint8_t(byte); });
            return numbers;
        });
    };
}

tcp_received tcp_decoder::text_from(tcp_bytes bytes) {
    std::string text = std::exchange(utf8_carry_, {}).append(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    const std::size_t whole = without_half_a_character(text);
    utf8_carry_ = text.substr(whole);
    text.resize(whole);
    if (text.empty() && !bytes.empty()) return {};
    return [text = std::move(text)](held) {
        held value;
        const std::uint32_t error = err_guard([&] { value = rt_utf8_to_char_vector(text); });
        return error ? deferred_error(error == err::domain ? err::translation : error) : value;
    };
}

tcp_received tcp_decoder::array_from(tcp_bytes bytes) {
    part_.insert(part_.end(), bytes.begin(), bytes.end());
    if (!header_ && part_.size() == transfer_header::bytes) {
        header_ = transfer_header::read(part_.data());
        part_.clear();
    }
    if (!header_ || part_.size() < header_->length) return {};
    return [body = std::exchange(part_, {}), writer = std::exchange(header_, std::nullopt)->writer](held space) {
        const temp_entry home{pock_share(space)};
        const held value = value_or_error([&] { return tcp_apl_decode(body, writer, home); });
        if (exec_is_cell(value)) ide_status_printf(u"Can't read or write the APL data.");
        return value;
    };
}

tcp_received tcp_decoder::at_the_end() {
    if (std::exchange(utf8_carry_, {}).empty()) return {};
    return [](held) { return deferred_error(err::translation); };
}

} // namespace zalvor
