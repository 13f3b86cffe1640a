// Sockets of IPv4 that never block. Addresses and ports are plain numbers; a failure is one of the error numbers that
// APL programs know, which are those of another system.
#pragma once

#include "platform/files.h"

#include <optional>
#include <span>
#include <string>

namespace zalvor {

struct endpoint {
    std::uint32_t address = 0;
    std::uint16_t port = 0;
};

namespace socket_error {
enum : int { none = 0, no_memory = 12, would_block = 10035, aborted = 10053, host_not_found = 11001, no_data = 11004 };
}
int os_socket_error(); // why the last of these calls failed

open_file os_socket_open(bool datagrams);
bool os_socket_bind(int socket, endpoint at, bool datagrams);
bool os_socket_listen(int socket);
open_file os_socket_accept(int listener, endpoint& peer);
bool os_socket_connect(int socket, endpoint to); // would_block: it is under way, and the socket will be writable
bool os_socket_connected(int socket);            // then: whether it has succeeded
bool os_socket_shut_sending(int socket);

// The bytes moved, or -1. Only datagrams name their peer. No bytes from a stream: it has ended.
std::ptrdiff_t os_socket_send(int socket, std::span<const std::uint8_t> bytes, const endpoint* to);
std::ptrdiff_t os_socket_receive(int socket, std::span<std::uint8_t> room, endpoint* from);

std::optional<endpoint> os_socket_local(int socket);
std::optional<endpoint> os_socket_peer(int socket);

std::optional<std::uint32_t> os_parse_address(const std::string& dotted);
std::string os_dotted_address(std::uint32_t address); // empty for 0
std::uint32_t os_own_address();                       // by which others would reach this machine; 0: none

// These wait for others, and may take long. The first two can be called on any thread.
std::optional<std::uint32_t> os_find_host(const std::string& name);
std::optional<std::uint16_t> os_find_service(const std::string& name, bool datagrams);
// Connects, sends the bytes and closes the connection. False: it has failed, or was interrupted.
bool os_socket_deliver(endpoint to, std::span<const std::uint8_t> bytes);

} // namespace zalvor
