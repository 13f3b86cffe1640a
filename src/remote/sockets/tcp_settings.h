// What the properties of a TCPSocket say: how they are read, and which of them go together. A refusal is told in the
// status output, and is a DOMAIN ERROR.
#pragma once

#include "codes/err.h"
#include "gui/classes/codes/net_codes.h"
#include "memory/regs.h"
#include "platform/programs/sockets.h"

#include <bitset>

namespace zalvor {

enum class tcp_state {
    null,
    open,
    bound,
    listening,
    server,
    client,
    connected,
    i_have_closed,
    partner_has_closed,
    closed
};
enum class tcp_style { characters, apl, raw };
enum class tcp_encoding { none, translated, unicode, utf8 }; // translated: a character goes as its place in ⎕AVU

struct tcp_end : endpoint { // by number, by name, or both
    std::string address_name, port_name;
};

struct tcp_settings {
    bool datagrams = false;
    tcp_style style{};
    tcp_encoding encoding{};
    tcp_end local, remote;
    tcp_state target{};
    int listener = -1; // SocketNumber: the one to take over
    std::bitset<prop::code_limit> given;
};

constexpr prop::code tcp_properties[] = {
    prop::local_addr,      prop::local_port,      prop::remote_addr,      prop::remote_port,      prop::socket_style,
    prop::local_addr_name, prop::local_port_name, prop::remote_addr_name, prop::remote_port_name, prop::socket_type,
    prop::socket_number,   prop::target_state,    prop::encoding};

void tcp_set_property(tcp_settings& settings, prop::code code, held value);

// `wanted` is what the socket had, with the changes; it gets the target and the encoding that follow from them.
void tcp_validate_changes(tcp_settings& wanted, const std::bitset<prop::code_limit>& changed, const tcp_settings& had,
                          tcp_state now);

held tcp_setting_value(const tcp_settings& settings, prop::code code); // one reference; empty: it is none of them
held tcp_state_name(tcp_state state);

[[noreturn]] void tcp_refuse(std::u16string_view complaint, std::uint32_t error = err::domain,
                             std::u16string_view advice = {}); // for whoever reads the error

} // namespace zalvor
