#include "platform/stream.h"

#include "platform/process.h"

#include <array>
#include <cerrno>
#include <poll.h>
#include <unistd.h>

namespace zalvor::platform {

namespace {

// A descriptor shared with another program may have been set to non-blocking: wait instead of spinning.
bool wait_until_ready(int descriptor, short event) {
    pollfd p{descriptor, event, 0};
    return poll(&p, 1, -1) >= 0 || errno == EINTR;
}

} // namespace

read_answer read_some(int descriptor, void* buffer, std::size_t size) {
    for (;;) {
        // An interrupt that came just before the read must end it too.
        if (os_wait_readable(std::array{os_interrupt_event(), descriptor}) == 0) {
            os_event_clear(os_interrupt_event());
            return {read_status::interrupted, 0};
        }
        const ssize_t n = read(descriptor, buffer, size);
        if (n > 0) return {read_status::data, std::size_t(n)};
        if (n == 0) return {read_status::end, 0};
        if (errno == EINTR) return {read_status::interrupted, 0};
        if (errno != EAGAIN || !wait_until_ready(descriptor, POLLIN)) return {read_status::failed, 0};
    }
}

write_answer write_some(int descriptor, const void* data, std::size_t size) {
    for (;;) {
        const ssize_t n = write(descriptor, data, size);
        if (n >= 0) return {write_status::data, std::size_t(n)};
        if (errno == EINTR) return {write_status::interrupted, 0};
        if (errno != EAGAIN || !wait_until_ready(descriptor, POLLOUT)) return {write_status::failed, 0};
    }
}

bool write_all(int descriptor, const void* data, std::size_t size) {
    auto from = static_cast<const char*>(data);
    while (size > 0) {
        const write_answer answer = write_some(descriptor, from, size);
        if (answer.status == write_status::failed) return false;
        from += answer.bytes;
        size -= answer.bytes;
    }
    return true;
}

bool is_terminal(int descriptor) { return isatty(descriptor) == 1; }

} // namespace zalvor::platform
