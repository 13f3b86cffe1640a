#include "runtime/waitwork.h"

#include "platform/process.h"

#include <array>
#include <vector>

namespace zalvor {

namespace {

int request_event = -1;

} // namespace

bool rt_sem_create() {
    if (request_event < 0) request_event = os_event_make();
    return request_event >= 0 && os_interrupt_event() >= 0;
}

bool rt_sem_release_request() { return os_event_raise(request_event); }
bool rt_sem_release_interrupt() { return os_event_raise(os_interrupt_event()); }

int rt_wait_for_work(std::span<const blocked_thread> blocked) {
    std::vector<int> descriptors;
    for (const blocked_thread& thread : blocked) descriptors.push_back(thread.descriptor);
    descriptors.push_back(request_event);
    descriptors.push_back(os_interrupt_event());
    const int ready = os_wait_readable(descriptors);
    if (ready >= 0 && static_cast<std::size_t>(ready) < blocked.size()) return blocked[ready].number;
    if (ready >= 0) os_event_clear(descriptors[ready]);
    return -1;
}

double rt_delay_seconds(double seconds, const volatile bool& stop) {
    const std::int64_t start = os_steady_time();
    const auto passed = [&] { return static_cast<double>(os_steady_time() - start) / 1e7; };
    while (!stop && passed() < seconds)
        if (os_wait_readable(std::array{os_interrupt_event()}, seconds - passed()) == 0)
            os_event_clear(os_interrupt_event());
    return passed();
}

} // namespace zalvor
