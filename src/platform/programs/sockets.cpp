#include "platform/programs/sockets.h"

#include "platform/process.h"

#include <arpa/inet.h>
#include <cerrno>
#include <netdb.h>
#include <poll.h>
#include <unistd.h>

namespace zalvor {

namespace {

constexpr int socket_flags = SOCK_NONBLOCK | SOCK_CLOEXEC;

struct native_endpoint : sockaddr_in {
    socklen_t size = sizeof(sockaddr_in);

    explicit native_endpoint(endpoint e = {}) : sockaddr_in{AF_INET, htons(e.port), {htonl(e.address)}, {}} {}
    sockaddr* any() { return reinterpret_cast<sockaddr*>(static_cast<sockaddr_in*>(this)); }
    endpoint plain() const { return {ntohl(sin_addr.s_addr), ntohs(sin_port)}; }
};

void switch_on(int socket, int option) {
    const int on = 1;
    setsockopt(socket, SOL_SOCKET, option, &on, sizeof on);
}

std::optional<endpoint> name_of(int socket, int (*ask)(int, sockaddr*, socklen_t*)) {
    native_endpoint e;
    return ask(socket, e.any(), &e.size) == 0 ? std::optional(e.plain()) : std::nullopt;
}

std::optional<endpoint> resolve(const char* host, const char* service, bool datagrams) {
    addrinfo wanted{}, *found = nullptr;
    wanted.ai_family = AF_INET;
    wanted.ai_socktype = datagrams ? SOCK_DGRAM : SOCK_STREAM;
    if (getaddrinfo(host, service, &wanted, &found) != 0) return {};
    native_endpoint first;
    static_cast<sockaddr_in&>(first) = *reinterpret_cast<const sockaddr_in*>(found->ai_addr);
    freeaddrinfo(found);
    return first.plain();
}

bool await_room(int socket) { // false: interrupted
    pollfd watched[] = {{socket, POLLOUT, 0}, {os_interrupt_event(), POLLIN, 0}};
    return poll(watched, 2, -1) > 0 && watched[1].revents == 0;
}

} // namespace

int os_socket_error() {
    constexpr std::pair<int, int> known[] = {
        {EINTR, 10035},       {EBADF, 10009},        {EACCES, 10013},       {EPERM, 10013},
        {EINVAL, 10022},      {EMFILE, 10024},       {ENFILE, 10024},       {EAGAIN, 10035},
        {EINPROGRESS, 10035}, {EALREADY, 10037},     {EDESTADDRREQ, 10039}, {EMSGSIZE, 10040},
        {EOPNOTSUPP, 10045},  {EAFNOSUPPORT, 10047}, {EADDRINUSE, 10048},   {EADDRNOTAVAIL, 10049},
        {ENETDOWN, 10050},    {ENETUNREACH, 10051},  {ENETRESET, 10052},    {ECONNABORTED, 10053},
        {EPIPE, 10054},       {ECONNRESET, 10054},   {ENOBUFS, 10055},      {ENOMEM, 10055},
        {EISCONN, 10056},     {ENOTCONN, 10057},     {ETIMEDOUT, 10060},    {ECONNREFUSED, 10061},
        {EHOSTDOWN, 10064},   {EHOSTUNREACH, 10065}};
    for (const auto& [ours, theirs] : known)
        if (errno == ours) return theirs;
    return errno;
}

open_file os_socket_open(bool datagrams) {
    return open_file(socket(AF_INET, (datagrams ? SOCK_DGRAM : SOCK_STREAM) | socket_flags, 0));
}

bool os_socket_bind(int socket, endpoint at, bool datagrams) {
    if (!datagrams) switch_on(socket, SO_REUSEADDR); // a server can start again at once
    native_endpoint e(at);
    return bind(socket, e.any(), e.size) == 0;
}

bool os_socket_listen(int socket) { return listen(socket, SOMAXCONN) == 0; }

open_file os_socket_accept(int listener, endpoint& peer) {
    native_endpoint e;
    open_file connection(accept4(listener, e.any(), &e.size, socket_flags));
    if (!connection) return connection;
    switch_on(connection, SO_KEEPALIVE);
    peer = e.plain();
    return connection;
}

bool os_socket_connect(int socket, endpoint to) {
    native_endpoint e(to);
    return connect(socket, e.any(), e.size) == 0;
}

bool os_socket_connected(int socket) {
    int error = 0;
    socklen_t size = sizeof error;
    getsockopt(socket, SOL_SOCKET, SO_ERROR, &error, &size);
    if (error == 0 && os_socket_peer(socket)) return true;
    errno = error ? error : EINPROGRESS;
    return false;
}

bool os_socket_shut_sending(int socket) { return shutdown(socket, SHUT_WR) == 0; }

std::ptrdiff_t os_socket_send(int socket, std::span<const std::uint8_t> bytes, const endpoint* to) {
    native_endpoint e(to ? *to : endpoint{});
    return sendto(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL, to ? e.any() : nullptr, to ? e.size : 0);
}

std::ptrdiff_t os_socket_receive(int socket, std::span<std::uint8_t> room, endpoint* from) {
    native_endpoint e;
    const std::ptrdiff_t count = recvfrom(socket, room.data(), room.size(), 0, e.any(), &e.size);
    if (from && count >= 0) *from = e.plain();
    return count;
}

std::optional<endpoint> os_socket_local(int socket) { return name_of(socket, getsockname); }
std::optional<endpoint> os_socket_peer(int socket) { return name_of(socket, getpeername); }

std::optional<std::uint32_t> os_parse_address(const std::string& dotted) {
    in_addr address;
    return inet_aton(dotted.c_str(), &address) ? std::optional(ntohl(address.s_addr)) : std::nullopt;
}

std::string os_dotted_address(std::uint32_t address) { return address ? inet_ntoa({htonl(address)}) : ""; }

std::uint32_t os_own_address() {
    constexpr endpoint far_away{0x64646464, 1}; // nothing is sent there
    const open_file probe = os_socket_open(true);
    if (os_socket_connect(probe, far_away))
        if (const std::uint32_t address = os_socket_local(probe).value_or(endpoint{}).address) return address;
    char name[256] = {};
    return gethostname(name, sizeof name - 1) == 0 ? os_find_host(name).value_or(0) : 0;
}

std::optional<std::uint32_t> os_find_host(const std::string& name) {
    const std::optional<endpoint> found = resolve(name.c_str(), nullptr, false);
    return found ? std::optional(found->address) : std::nullopt;
}

std::optional<std::uint16_t> os_find_service(const std::string& name, bool datagrams) {
    const std::optional<endpoint> found = resolve(nullptr, name.c_str(), datagrams);
    return found ? std::optional(found->port) : std::nullopt;
}

bool os_socket_deliver(endpoint to, std::span<const std::uint8_t> bytes) {
    const open_file socket = os_socket_open(false);
    if (!os_socket_connect(socket, to) && (errno != EINPROGRESS || !await_room(socket) || !os_socket_connected(socket)))
        return false;
    while (!bytes.empty()) {
        const std::ptrdiff_t sent = os_socket_send(socket, bytes, nullptr);
        if (sent >= 0)
            bytes = bytes.subspan(sent);
        else if (errno != EAGAIN || !await_room(socket))
            return false;
    }
    return true;
}

} // namespace zalvor
