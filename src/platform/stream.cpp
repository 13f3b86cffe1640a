#include "platform/stream.h"

#include "platform/process.h"
#include "platform/windows/pump.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <fcntl.h>
#include <poll.h>
#include <sys/epoll.h>
#include <sys/stat.h>
#include <unistd.h>

namespace zalvor {

namespace {

// 0: an interrupt; 1: the descriptor; -1: the time is over. Windows stay alive while the user is asked to type, but
// what he has typed isn't kept waiting for them.
int wait_for_bytes(int descriptor, double seconds) {
    const std::array descriptors{os_interrupt_event(), descriptor};
    if (descriptor != standard_input || seconds == 0) return os_wait_readable(descriptors, seconds);
    constexpr double units_in_a_second = 1e7;
    const std::int64_t start = os_steady_time();
    for (double left = seconds;;) {
        wait_answer next = os_next_message(descriptors, left);
        if (next.is != wait_answer::message) return next.position;
        os_dispatcher(next.taken);
        if (seconds < 0) continue;
        left = seconds - double(os_steady_time() - start) / units_in_a_second;
        if (left <= 0) return os_wait_readable(descriptors, 0);
    }
}

} // namespace

bool os_is_pipe(int descriptor) {
    struct stat facts;
    return fstat(descriptor, &facts) == 0 && S_ISFIFO(facts.st_mode);
}

bool os_is_session_input(int descriptor) {
    const auto status = os_status(descriptor), input = os_status(standard_input);
    return status && input && status->same_file(*input);
}

stream_answer os_read_stream(int descriptor, void* buffer, std::size_t size, double seconds) {
    for (;;) {
        // An interrupt that came just before the read must end it too, also when it has woken us together with the
        // bytes: these are meant for whoever reads next.
        const int ready = wait_for_bytes(descriptor, seconds);
        if (ready == 0 || (ready > 0 && os_wait_readable(std::array{os_interrupt_event()}, 0) == 0)) {
            os_event_clear(os_interrupt_event());
            return {stream_status::interrupted, 0};
        }
        if (ready < 0 && seconds >= 0) return {stream_status::late, 0};
        const ssize_t n = read(descriptor, buffer, size);
        if (n > 0) return {stream_status::data, std::size_t(n)};
        if (n == 0) return {stream_status::end, 0};
        if (errno == EINTR) return {stream_status::interrupted, 0};
        if (errno != EAGAIN) return {stream_status::failed, 0};
    }
}

stream_answer os_write_stream(int descriptor, const void* data, std::size_t size, double seconds) {
    constexpr std::size_t piece = 4096; // a pipe that is ready takes it without waiting for its reader
    constexpr std::size_t large_piece = 1 << 20;
    const bool may_wait = size > piece && !(fcntl(descriptor, F_GETFL) & O_NONBLOCK);
    const std::size_t most = may_wait ? piece : large_piece;
    for (;;) {
        // An interrupt that came just before the write must end it too: the reader may be asleep for ever. But the end
        // of what is to be said isn't lost for it, if it can go at once.
        pollfd p[] = {{os_interrupt_event(), POLLIN, 0}, {descriptor, POLLOUT, 0}};
        const int ready = poll(p, 2, seconds < 0 ? -1 : int(seconds * 1000));
        if (ready < 0 && errno == EINTR) continue; // a signal's handler raises the event: look again
        if (ready == 0) return {stream_status::late, 0};
        const bool ends_now = size <= piece && p[1].revents & POLLOUT;
        if (ready > 0 && p[0].revents != 0 && !ends_now) {
            os_event_clear(os_interrupt_event());
            return {stream_status::interrupted, 0};
        }
        const ssize_t n = write(descriptor, data, std::min(size, most));
        if (n >= 0) return {stream_status::data, std::size_t(n)};
        if (errno == EINTR) return {stream_status::interrupted, 0};
        if (errno != EAGAIN) return {stream_status::failed, 0};
    }
}

open_file os_open_stream(const std::string& path, open_for use) {
    const int direction = use == open_for::reading ? O_RDONLY : O_WRONLY;
    return open_file(open(path.c_str(), direction | O_NONBLOCK | O_CLOEXEC));
}

open_file os_share_stream(int descriptor) { return open_file(fcntl(descriptor, F_DUPFD_CLOEXEC, 0)); }

open_file os_share_for_writing(int descriptor) { // opened anew, since who shares the old one may want to wait
    const auto status = os_status(descriptor);
    if (status && status->kind == file_kind::pipe)
        if (open_file own = os_open_stream("/proc/self/fd/" + std::to_string(descriptor), open_for::writing))
            return own;
    return os_share_stream(descriptor);
}

open_file os_watch_room(int descriptor) {
    open_file watch(epoll_create1(EPOLL_CLOEXEC));
    epoll_event room{.events = EPOLLOUT, .data = {}};
    if (watch && epoll_ctl(watch, EPOLL_CTL_ADD, descriptor, &room) != 0) watch.reset();
    return watch;
}

} // namespace zalvor
