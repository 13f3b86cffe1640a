#include "remote/sockets/tcp_settings.h"

#include "codes/messages/object_messages.h"
#include "core/errors/status_output.h"
#include "gui/properties/values/value_readers.h"
#include "memory/values/pockutil.h"

#include <algorithm>

namespace zalvor {

namespace {

using names = std::initializer_list<std::string_view>;
const names states = {"Null",   "Open",      "Bound",       "Listening",        "Server",
                      "Client", "Connected", "IHaveClosed", "PartnerHasClosed", "Closed"};
const names targets = {"", "open", "bound", "listen", "server", "client", "", "", "", "closed"};
const names styles = {"Char", "Apl", "Raw"}, encodings = {"None", "Vurevav", "Unicode", "UTF-8"},
            types = {"Stream", "Udp", "Dgram"};

void require(bool holds, std::u16string_view complaint) {
    if (!holds) tcp_refuse(complaint);
}

char lower(char32_t c) { return char(c >= U'A' && c <= U'Z' ? c - U'A' + U'a' : c); }

std::string first_word(held value) { // in lower case
    if (gui_is_empty(value)) return {};
    gui_require(value->is_character());
    gui_require_rank(value, 0, 1);
    std::string word;
    for (const char32_t c : pock_to_u32(value.get())) {
        if (c == U' ' && !word.empty()) break;
        require(c != 0 && c <= UINT8_MAX, u"Invalid character.");
        if (c != U' ') word += lower(c);
    }
    return word;
}

template <class Choice> Choice one_of(names choices, held value, std::u16string_view complaint) {
    const std::string word = first_word(value);
    const auto found =
        std::ranges::find_if(choices, [&](std::string_view name) { return std::ranges::equal(name, word, {}, lower); });
    require(!word.empty() && found != choices.end(), complaint);
    return Choice(found - choices.begin());
}

std::uint32_t address_in(held value) {
    const std::string word = first_word(value);
    if (word.empty() || word == "inaddr_any") return 0;
    const std::optional<std::uint32_t> address = word == "inaddr_broadcast" ? UINT32_MAX : os_parse_address(word);
    require(address.has_value(), u"Invalid address.");
    return *address;
}

std::int32_t number_in(held value) { return gui_read_int32(temp_entry{pock_share(value)}); }

std::uint16_t port_in(held value) {
    const std::int32_t port = number_in(value);
    require(std::in_range<std::uint16_t>(port), u"Port value out of range.");
    return std::uint16_t(port);
}

template <class Choice> held name_of(names choices, Choice choice) {
    return pock_from_bytes(choices.begin()[unsigned(choice)]);
}

using given_set = std::bitset<prop::code_limit>;
bool says_local(const given_set& p) {
    return p[prop::local_addr] || p[prop::local_port] || p[prop::local_addr_name] || p[prop::local_port_name];
}
bool says_remote(const given_set& p) {
    return p[prop::remote_addr] || p[prop::remote_port] || p[prop::remote_addr_name] || p[prop::remote_port_name];
}

tcp_state natural_target(const tcp_settings& s) {
    const given_set& p = s.given;
    if (s.datagrams) return p[prop::local_port] || p[prop::local_port_name] ? tcp_state::bound : tcp_state::open;
    if ((p[prop::remote_addr] || p[prop::remote_addr_name]) && (p[prop::remote_port] || p[prop::remote_port_name]))
        return tcp_state::client;
    if (p[prop::local_port] || (p[prop::local_port_name] && (p[prop::local_addr] || p[prop::local_addr_name])))
        return tcp_state::server;
    return s.target;
}

void settle_encoding(tcp_settings& s) {
    using enum tcp_encoding;
    const bool of_arrays = s.encoding == translated || s.encoding == unicode;
    if (s.style == tcp_style::apl && !s.given[prop::encoding] && !of_arrays) {
        s.encoding = translated;
        return;
    }
    require(s.style == tcp_style::apl ? of_arrays
                                      : s.encoding == none || (s.style == tcp_style::characters && s.encoding == utf8),
            u"SocketStyle not compatible with SocketEncoding.");
}

} // namespace

void tcp_refuse(std::u16string_view complaint, std::uint32_t error, std::u16string_view advice) {
    ide_status_printf(u"%ls", complaint);
    err_signal(error, why::gui_text_in_two_parts, err_arguments({complaint, advice}));
}

void tcp_set_property(tcp_settings& s, prop::code code, held value) {
    if (value.empty()) value = reg.empty_text;
    switch (code) {
    case prop::local_addr: s.local.address = address_in(value); break;
    case prop::remote_addr: s.remote.address = address_in(value); break;
    case prop::local_port: s.local.port = port_in(value); break;
    case prop::remote_port: s.remote.port = port_in(value); break;
    case prop::local_addr_name: s.local.address_name = first_word(value); break;
    case prop::remote_addr_name: s.remote.address_name = first_word(value); break;
    case prop::local_port_name: s.local.port_name = first_word(value); break;
    case prop::remote_port_name: s.remote.port_name = first_word(value); break;
    case prop::socket_type: s.datagrams = one_of<bool>(types, value, u"Invalid SocketType."); break;
    case prop::socket_style: s.style = one_of<tcp_style>(styles, value, u"Invalid SocketStyle."); break;
    case prop::encoding: s.encoding = one_of<tcp_encoding>(encodings, value, u"Invalid Encoding."); break;
    case prop::target_state: s.target = one_of<tcp_state>(targets, value, u"Invalid TargetState."); break;
    case prop::socket_number: s.listener = number_in(value); break;
    default: return;
    }
    s.given[code] = true;
}

void tcp_validate_changes(tcp_settings& wanted, const given_set& changed, const tcp_settings& had, tcp_state now) {
    const given_set again = changed & had.given;
    const bool is_bound = now >= tcp_state::bound;
    require(!changed[prop::socket_number], u"Changing SocketNumber illegal.");
    require(!is_bound || !says_local(again), u"Changes illegal after socket is bound.");
    require(now == tcp_state::null || wanted.datagrams == had.datagrams, u"Changing SocketType illegal.");
    require(!again[prop::encoding] || wanted.encoding == had.encoding, u"Changing SocketEncoding illegal.");
    require(had.datagrams || !is_bound || !says_remote(again), u"Changes illegal after socket is bound.");
    require(!says_local(wanted.given) || !says_remote(wanted.given), u"Can't set both local and remote values.");
    require(!changed[prop::target_state] || wanted.target >= std::max(had.target, now), u"Can't reduce TargetState.");
    if (!wanted.given[prop::target_state]) wanted.target = std::max(had.target, natural_target(wanted));
    if (wanted.target == tcp_state::null)
        tcp_refuse(u"Can't set TargetState to Null.", err::domain,
                   u" Give a LocalPort to listen, or RemoteAddr and RemotePort to connect.");
    require(!wanted.datagrams || wanted.style != tcp_style::apl, u"SocketStyle APL not valid for UDP socket.");
    settle_encoding(wanted);
}

held tcp_state_name(tcp_state state) { return name_of(states, state); }

held tcp_setting_value(const tcp_settings& s, prop::code code) {
    switch (code) {
    case prop::local_addr: return pock_from_bytes(os_dotted_address(s.local.address));
    case prop::remote_addr: return pock_from_bytes(os_dotted_address(s.remote.address));
    case prop::local_port: return pock_from_int(s.local.port);
    case prop::remote_port: return pock_from_int(s.remote.port);
    case prop::local_addr_name: return pock_from_bytes(s.local.address_name);
    case prop::remote_addr_name: return pock_from_bytes(s.remote.address_name);
    case prop::local_port_name: return pock_from_bytes(s.local.port_name);
    case prop::remote_port_name: return pock_from_bytes(s.remote.port_name);
    case prop::socket_type: return name_of(types, s.datagrams);
    case prop::socket_style: return name_of(styles, s.style);
    case prop::encoding: return name_of(encodings, s.encoding);
    case prop::target_state: return tcp_state_name(s.target);
    default: return {};
    }
}

} // namespace zalvor
