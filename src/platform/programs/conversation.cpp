/*
 * Connects the programs of one user over Unix stream sockets that don't block, and passes bytes
 * and open files through them. Whoever can be called has a socket entry in a folder, and entries
 * are reached through that folder's open descriptor. Calls made and calls taken go through the
 * same check of the peer's user. The three `listener` variables are set together by
 * os_local_listen and emptied together by os_local_stop_listening. Sending and receiving answer 0
 * for not now, so a caller waits in one of the await functions between tries.
 */
#include "platform/programs/conversation.h"

#include "platform/folders.h"
#include "platform/process.h"

#include <cerrno>
#include <cmath>
#include <cstring>
#include <fcntl.h>
#include <poll.h>
#include <sys/epoll.h>
#include <sys/mman.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

namespace zalvor {

namespace {

constexpr int stream_flags = SOCK_NONBLOCK | SOCK_CLOEXEC;
constexpr std::string_view not_ready = "."; // before the name of an entry that doesn't listen yet

open_file listener, listener_folder;
std::string listener_name;

// A missing or relative XDG_RUNTIME_DIR gives way to the temporary folder, which users share; the
// user number at the end keeps their folders apart.
std::string private_path(const std::string& name) {
    const std::string runtime = os_environment("XDG_RUNTIME_DIR").value_or("");
    return (runtime.starts_with('/') ? runtime : os_temporary_folder()) + "/zalvor-" + name + "-" +
           std::to_string(geteuid());
}

open_file no_file(int error) {
    errno = error;
    return open_file();
}

open_file open_private_folder(const std::string& path = private_path("partners")) {
    // The result isn't looked at, because the folder may be there already. What counts is the
    // check of the opened descriptor: O_NOFOLLOW refuses a symbolic link, and a folder with mode
    // 0750, for instance, gives none and EACCES.
    mkdir(path.c_str(), S_IRWXU);
    open_file folder(open(path.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC));
    struct stat status;
    if (!folder || fstat(folder, &status) != 0) return open_file();
    if (status.st_uid != geteuid() || status.st_mode & (S_IRWXG | S_IRWXO)) return no_file(EACCES);
    return folder;
}

// By way of the descriptor: it is the folder that was checked, and the path is short enough for any socket.
std::string path_of(int folder) { return "/proc/self/fd/" + std::to_string(folder) + "/"; }

template <class Call> bool at_entry(Call call, int stream, int folder, const std::string& name) {
    // The copy stops one byte short of sun_path, so a zero from the initializer ends the path.
    sockaddr_un address{AF_UNIX, {}};
    (path_of(folder) + name).copy(address.sun_path, sizeof address.sun_path - 1);
    return call(stream, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
}

bool leads_to_our_user(int stream) {
    ucred peer;
    socklen_t length = sizeof peer;
    return getsockopt(stream, SOL_SOCKET, SO_PEERCRED, &peer, &length) == 0 && peer.uid == geteuid();
}

open_file call_entry(int folder, const std::string& name) { // none: nobody of ours is there
    open_file stream(socket(AF_UNIX, SOCK_STREAM | stream_flags, 0));
    if (at_entry(connect, stream, folder, name)) return leads_to_our_user(stream) ? std::move(stream) : open_file();
    // A refusal means that the entry's socket isn't listening. One between bind and listen would
    // look the same, which is why entries are made under an early name.
    if (errno == ECONNREFUSED) unlinkat(folder, name.c_str(), 0);
    return open_file();
}

// A full or empty stream and a call cut short by a signal are worth another try; every other error
// counts as the end.
std::ptrdiff_t after_failure() { return errno == EAGAIN || errno == EINTR ? 0 : stream_ended; }

} // namespace

int os_local_listen() {
    if (listener) return listener;
    open_file folder = open_private_folder();
    if (!folder) return -1;
    const std::string name = std::to_string(os_process_id()) + "-" + std::to_string(os_system_time());
    const std::string early_name = std::string(not_ready) + name;
    open_file made(socket(AF_UNIX, SOCK_STREAM | stream_flags, 0));
    // The order matters: bound under the early name, listening next, renamed last. The final name
    // thus appears only when a call can succeed.
    if (!at_entry(bind, made, folder, early_name) || listen(made, SOMAXCONN) != 0 ||
        renameat(folder, early_name.c_str(), folder, name.c_str()) != 0)
        return -1;
    listener_folder = std::move(folder);
    listener_name = name;
    return listener = std::move(made);
}

void os_local_stop_listening() {
    // The entry goes first, while folder and name are still known. Closing the socket alone would
    // leave it there.
    if (listener) unlinkat(listener_folder, listener_name.c_str(), 0);
    listener.reset();
    listener_folder.reset();
    listener_name.clear();
}

std::string os_private_folder(const std::string& name) {
    const std::string path = private_path(name);
    return open_private_folder(path) ? path : std::string();
}

open_file os_local_call_at(const std::string& path) {
    const std::size_t slash = path.rfind('/');
    const open_file folder(open(path.substr(0, slash + 1).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    return folder ? call_entry(folder, path.substr(slash + 1)) : open_file();
}

open_file os_local_accept() { return os_local_accept_at(listener); }

open_file os_local_accept_at(int at) {
    // A caller of another user is dropped, as its stream closes at the end of the turn, and the
    // next one is taken. A failing accept4 ends the loop with none.
    for (;;)
        if (open_file stream(accept4(at, nullptr, nullptr, stream_flags)); !stream || leads_to_our_user(stream))
            return stream;
}

// Made beside the entry and renamed, so that whoever finds it can call.
open_file os_local_listen_at(const std::string& path) {
    const std::size_t slash = path.rfind('/');
    // Without a slash, npos + 1 wraps to 0, so the whole path is the name and the folder is the
    // current one.
    const std::string name = path.substr(slash + 1), early_name = "." + name + "-" + std::to_string(os_process_id());
    const std::string folder_path = slash == path.npos ? "." : path.substr(0, slash + 1);
    const open_file folder(open(folder_path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    open_file made(socket(AF_UNIX, SOCK_STREAM | stream_flags, 0));
    if (!folder || !made) return open_file();
    struct stat status;
    if (fstatat(folder, name.c_str(), &status, AT_SYMLINK_NOFOLLOW) == 0) {
        const open_file probe(socket(AF_UNIX, SOCK_STREAM | stream_flags, 0));
        // Only a socket that refuses a call may be replaced by the rename below. A regular file, a
        // link or a listener with a full queue, which answers EAGAIN, stays and gives EADDRINUSE.
        const bool is_dead =
            S_ISSOCK(status.st_mode) && !at_entry(connect, probe, folder, name) && errno == ECONNREFUSED;
        if (!is_dead) return no_file(EADDRINUSE);
    }
    // The entry gets the rights that the umask leaves, so group and others are masked out for the
    // bind. The mask belongs to the whole process and is put back at once.
    const mode_t mask = umask(S_IRWXG | S_IRWXO);
    const bool bound = at_entry(bind, made, folder, early_name);
    const int error = errno;
    umask(mask);
    if (!bound) return no_file(error);
    if (listen(made, SOMAXCONN) == 0 && renameat(folder, early_name.c_str(), folder, name.c_str()) == 0) return made;
    unlinkat(folder, early_name.c_str(), 0);
    return open_file();
}

std::vector<open_file> os_local_call_all() {
    std::vector<open_file> streams;
    const open_file folder = open_private_folder();
    if (!folder) return streams;
    for (const std::string& name : os_list_folder(path_of(folder))) {
        if (name == listener_name || name.starts_with(not_ready)) continue;
        if (open_file stream = call_entry(folder, name)) streams.push_back(std::move(stream));
    }
    return streams;
}

std::ptrdiff_t os_local_send(int stream, std::string_view bytes) {
    // MSG_NOSIGNAL makes writing to a closed stream an error, where SIGPIPE would end the process
    // by default. Fewer bytes than given may go.
    const std::ptrdiff_t sent = send(stream, bytes.data(), bytes.size(), MSG_NOSIGNAL | MSG_DONTWAIT);
    return sent < 0 ? after_failure() : sent;
}

std::ptrdiff_t os_local_receive(int stream, void* to, std::size_t most) {
    const std::ptrdiff_t received = recv(stream, to, most, MSG_DONTWAIT);
    if (received < 0) return after_failure();
    // recv gives 0 at the end of a stream, but to our callers 0 means not now.
    return received == 0 ? stream_ended : received;
}

stream_pair os_stream_pair() {
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | stream_flags, 0, ends) != 0) return {open_file(), open_file()};
    return {open_file(ends[0]), open_file(ends[1])};
}

namespace {

// `whole` points at the other members, so the object must be used where it was made: a copy would
// still point into the first one.
struct message_with_file {
    iovec part;
    alignas(cmsghdr) char control[CMSG_SPACE(sizeof(int))] = {};
    msghdr whole{.msg_name = nullptr,
                 .msg_namelen = 0,
                 .msg_iov = &part,
                 .msg_iovlen = 1,
                 .msg_control = control,
                 .msg_controllen = sizeof control,
                 .msg_flags = 0};
};

} // namespace

open_file os_memory_file() { return open_file(memfd_create("lent", MFD_CLOEXEC)); }

// The receiver gets a descriptor of its own, so `file` remains the caller's to close. After an
// answer of 0 the file hasn't gone either; after a partial send, the rest goes without it.
std::ptrdiff_t os_local_send_with(int stream, std::string_view bytes, int file) {
    message_with_file message{{const_cast<char*>(bytes.data()), bytes.size()}};
    cmsghdr* const head = CMSG_FIRSTHDR(&message.whole);
    head->cmsg_level = SOL_SOCKET;
    head->cmsg_type = SCM_RIGHTS;
    head->cmsg_len = CMSG_LEN(sizeof file);
    std::memcpy(CMSG_DATA(head), &file, sizeof file);
    const std::ptrdiff_t sent = sendmsg(stream, &message.whole, MSG_NOSIGNAL | MSG_DONTWAIT);
    return sent < 0 ? after_failure() : sent;
}

std::ptrdiff_t os_local_receive_with(int stream, void* to, std::size_t most, open_file& file) {
    message_with_file message{{to, most}};
    const std::ptrdiff_t received = recvmsg(stream, &message.whole, MSG_DONTWAIT | MSG_CMSG_CLOEXEC);
    if (received < 0) return after_failure();
    const cmsghdr* const head = CMSG_FIRSTHDR(&message.whole);
    // `file` stays as it was when no descriptor came along.
    if (head && head->cmsg_type == SCM_RIGHTS && head->cmsg_len == CMSG_LEN(sizeof(int))) {
        int given;
        std::memcpy(&given, CMSG_DATA(head), sizeof given);
        file = open_file(given);
    }
    return received == 0 ? stream_ended : received;
}

void os_local_await_any(std::span<awaited_stream> streams) {
    std::vector<pollfd> entries;
    for (const awaited_stream& each : streams)
        entries.push_back({each.descriptor, short(POLLIN | (each.wants_to_send ? POLLOUT : 0)), 0});
    if (poll(entries.data(), entries.size(), -1) < 0) return;
    for (std::size_t i = 0; i < streams.size(); ++i) {
        // A hang-up or an error counts as readable, so that the caller receives and learns of the
        // end.
        streams[i].can_receive = entries[i].revents & (POLLIN | POLLHUP | POLLERR);
        streams[i].can_send = entries[i].revents & POLLOUT;
    }
}

hang_up_watch::hang_up_watch(void (*told)(std::uint64_t name)) : streams_(epoll_create1(EPOLL_CLOEXEC)) {
    constexpr std::uint64_t stack_bytes = 256 * 1024;
    os_start_thread(stack_bytes, [told, streams = int(streams_)] {
        // The event is emptied once told, so that a later wait cut short by a signal doesn't tell
        // the same name again.
        for (epoll_event event; epoll_wait(streams, &event, 1, -1) == 1 || errno == EINTR;)
            if (event.events) told(std::exchange(event, {}).data.u64);
    });
}

void hang_up_watch::add(int stream, std::uint64_t name) {
    // No event is asked for, because epoll reports hang-ups and errors unasked. Without
    // EPOLLONESHOT, a closed stream would be reported at every wait.
    epoll_event event{.events = EPOLLONESHOT, .data = {.u64 = name}};
    epoll_ctl(streams_, EPOLL_CTL_ADD, stream, &event);
}

void hang_up_watch::add_with_bytes(int stream, std::uint64_t name) {
    // Edge-triggered, since the bytes stay unread here: otherwise the same ones would be reported
    // without pause.
    epoll_event event{.events = EPOLLIN | EPOLLRDHUP | EPOLLET, .data = {.u64 = name}};
    epoll_ctl(streams_, EPOLL_CTL_ADD, stream, &event);
}

bool os_local_await(int stream, stream_side side, double seconds) {
    constexpr double milliseconds = 1000;
    pollfd entries[] = {{stream, short(side == stream_side::sending ? POLLOUT : POLLIN), 0},
                        {os_interrupt_event(), POLLIN, 0}};
    // Rounded up, so that 0.0004 seconds wait 1 millisecond rather than none. After a failed poll
    // the answer is false.
    poll(entries, std::size(entries), seconds < 0 ? -1 : int(std::ceil(seconds * milliseconds)));
    // The interrupt is used up by the wait that it ends. If the stream is ready at the same
    // moment, the answer is still true.
    if (entries[1].revents != 0) os_event_clear(os_interrupt_event());
    return entries[0].revents != 0;
}

} // namespace zalvor
