#include "platform/stream.h"

#include "platform/process.h"

#include <array>
#include <cerrno>
#include <poll.h>
#include <unistd.h>

namespace zalvor {

namespace {

// A descriptor shared with another program may have been set to non-blocking: wait instead of spinning.
bool wait_until_ready(int descriptor, short event) {
    pollfd p{descriptor, event, 0};
    return poll(&p, 1, -1) >= 0 || errno == EINTR;
}

} // namespace

stream_answer os_read_stream(int descriptor, void* buffer, std::size_t size, double seconds) {
    for (;;) {
        // An interrupt that came just before the read must end it too.
        const int ready = os_wait_readable(std::array{os_interrupt_event(), descriptor}, seconds);
        if (ready == 0) {
            os_event_clear(os_interrupt_event());
            return {stream_status::interrupted, 0};
        }
        if (ready < 0 && seconds >= 0) return {stream_status::late, 0};
        const ssize_t n = read(descriptor, buffer, size);
        if (n > 0) return {stream_status::data, std::size_t(n)};
        if (n == 0) return {stream_status::end, 0};
        if (errno == EINTR) return {stream_status::interrupted, 0};
        if (errno != EAGAIN || !wait_until_ready(descriptor, POLLIN)) return {stream_status::failed, 0};
    }
}

stream_answer os_write_stream(int descriptor, const void* data, std::size_t size) {
    for (;;) {
        const ssize_t n = write(descriptor, data, size);
        if (n >= 0) return {stream_status::data, std::size_t(n)};
        if (errno == EINTR) return {stream_status::interrupted, 0};
        if (errno != EAGAIN || !wait_until_ready(descriptor, POLLOUT)) return {stream_status::failed, 0};
    }
}

} // namespace zalvor
