// A program that drives the session by a pipe must know when an answer has ended. It asks for a turnaround: some bytes
// of its choice that are written to a channel of its own each time the session waits for the next line.
#include "codes/err.h"
#include "memory/values/pockutil.h"
#include "platform/files.h"
#include "session/channels.h"

#include <algorithm>
#include <string>

namespace zalvor {

namespace {

struct {
    std::int32_t channel = 0;
    std::string bytes;
} turnaround; // no bytes: nobody asked for it

held current() {
    if (turnaround.bytes.empty()) return pock_from_int(-1);
    std::vector<std::int32_t> all{turnaround.channel};
    for (const char c : turnaround.bytes) all.push_back(std::uint8_t(c));
    return pock_from_vector(element_type::int32, all.data(), all.size());
}

} // namespace

// The setting before, and a new one: ¯1 for none, or the channel and 1 to 16 bytes.
action io_turnaround_ibeam() {
    constexpr std::size_t most = 17;
    reg.result.set(current());
    pock_require_array(reg.right);
    if (reg.right->rank() > 1) return action::act_none; // a matrix changes nothing
    const std::vector<std::int64_t> given = pock_ints(reg.right);
    if (given.size() == 1) {
        if (given[0] != -1) err_signal(err::domain);
        turnaround = {};
        return action::act_none;
    }
    if (given.empty() || given.size() > most) err_signal(err::length);
    const auto is_byte = [](std::int64_t n) { return n >= 0 && n <= 255; };
    if (given[0] < 0 || given[0] > INT16_MAX || !std::all_of(given.begin() + 1, given.end(), is_byte))
        err_signal(err::domain);
    turnaround = {std::int32_t(given[0]), {given.begin() + 1, given.end()}};
    return action::act_none;
}

void io_write_turnaround() {
    if (!turnaround.bytes.empty() && os_is_inherited(turnaround.channel))
        os_write(turnaround.channel, turnaround.bytes.data(), turnaround.bytes.size());
}

} // namespace zalvor
