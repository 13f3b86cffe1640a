// ⎕ARBOUT and ⎕ARBIN: exactly the bytes that a device or another program wants, and what it answers.
#include "arrays/enlist.h"
#include "codes/err.h"
#include "core/exec.h"
#include "core/threads/streams.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "platform/files.h"
#include "platform/stream.h"
#include "runtime/clocks.h"
#include "session/channels.h"
#include "session/io.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <string>

namespace zalvor {

namespace {

// Channels below this are the standard streams. checked_channel turns them away, so ⎕ARBIN lets
// standard input through by itself and has standard output only as its default.
constexpr int first_free = standard_error + 1;

[[noreturn]] void signal_os_error() { err_signal(err::of_system(os_error())); }

// Only what was open when the program started: everything else is a file of the interpreter's own.
int checked_channel(std::int64_t channel) {
    // The range is looked at first, so that the cast to int can't change the number.
    if (channel < first_free || channel > INT8_MAX || !os_is_inherited(int(channel))) err_signal(err::domain);
    return int(channel);
}

// Each character becomes one byte with its own code, not UTF-8: é is the single byte 233, and
// anything above 255 is a domain error.
void append_bytes(std::string& bytes, held leaf) {
    if (!leaf->is_array()) err_signal(err::domain);
    if (leaf->rank() > 1) err_signal(err::rank);
    if (leaf->is_character()) {
        for (const char32_t c : pock_to_u32(leaf.get())) {
            if (c > 255) err_signal(err::domain);
            bytes += char(c);
        }
        return;
    }
    temp_entry numbers{pock_share(leaf)};
    for (const std::int64_t n : pock_ints(numbers)) {
        // Signed and unsigned bytes are both welcome: -1 and 255 send the same one.
        if (n < -128 || n > 255) err_signal(err::domain);
        bytes += char(n);
    }
}

// All of the data is looked at before the first byte leaves.
void send(int channel, slot& data) {
    std::string bytes;
    pock_require_array(data);
    prim_dfs_leaves(data.value, [&](held leaf) {
        append_bytes(bytes, leaf);
        return true;
    });
    // The bytes go past io_write, so what the session has begun must be ended and flushed before
    // them, or the order on the screen would change.
    if (channel == standard_output && !bytes.empty()) io_end_pending_line();
    io_flush();
    if (!bytes.empty() && !thr_finish_writing(channel)) err_signal(err::interrupt);
    // A write may take only a part: if 4 of 10 bytes went, the next one starts at offset 4. An
    // interruption with no interrupt pending just goes round again.
    for (std::size_t sent = 0; sent < bytes.size();) {
        const stream_answer answer = os_write_stream(channel, bytes.data() + sent, bytes.size() - sent);
        if (answer.status == stream_status::failed) signal_os_error();
        if (answer.status == stream_status::interrupted && ws_interrupt_pending) err_signal(err::interrupt);
        sent += answer.bytes;
    }
    if (channel != standard_output)
        os_flush_file(channel);
    else if (!bytes.empty())
        io_line_in_use();
}

// What ends an answer: one of some bytes, or their number.
struct answer_end {
    std::vector<std::int64_t> terminators;
    // Negative: no count, and the terminators decide.
    std::int64_t count = -1;
};

// The rank decides: a scalar 10 asks for ten bytes, a one-item vector 10 reads until a byte 10
// comes. An empty vector leaves only the end of input or the time limit.
answer_end end_of_answer(slot& given) {
    constexpr std::size_t most_terminators = 256;
    pock_require_array(given);
    if (given->rank() > 1) err_signal(err::rank);
    const bool by_count = given->rank() == 0;
    std::vector<std::int64_t> numbers = pock_ints(given);
    // A negative count becomes 0 and reads nothing; left at -1 it would mean that there is no
    // count.
    if (by_count) return {{}, std::max<std::int64_t>(0, numbers[0])};
    if (numbers.size() > most_terminators) err_signal(err::length);
    return {std::move(numbers)};
}

// A line end that was typed counts as 13, the end of what is typed as 0.
stream_answer read_typed(std::uint8_t* to, double seconds) {
    *to = 0;
    stream_answer answer = io_read_byte(*to, seconds);
    if (answer.status == stream_status::end) answer.bytes = 1;
    if (*to == '\n') *to = '\r';
    return answer;
}

std::vector<std::int16_t> receive(int channel, const answer_end& end) {
    // The limit is for the whole answer, not for each read: with 5 seconds, of which 3 are gone,
    // the next read gets 2. Zero means no limit.
    const double limit = quad_rtl() * 1000.0, start = rt_elapsed_ms();
    std::vector<std::int16_t> received;
    std::uint8_t buffer[4096];
    while (end.count < 0 || received.size() < std::size_t(end.count)) {
        const double seconds = limit == 0 ? -1 : std::max(0.0, start + limit - rt_elapsed_ms()) / 1000;
        // With terminators it takes one byte at a time, so that nothing behind the terminator is
        // swallowed. A count of 5000 asks for 4096 first, then for what is left.
        const std::size_t wanted =
            end.count < 0 ? 1 : std::min(sizeof buffer, std::size_t(end.count) - received.size());
        const stream_answer answer =
            channel == standard_input ? read_typed(buffer, seconds) : os_read_stream(channel, buffer, wanted, seconds);
        if (answer.status == stream_status::failed) signal_os_error();
        if (answer.status == stream_status::interrupted && ws_interrupt_pending) err_signal(err::interrupt);
        // Stored before the checks below, so the terminator is part of the answer, and so is the 0
        // for the end of typed input. When time runs out, what has come so far is returned.
        received.insert(received.end(), buffer, buffer + answer.bytes);
        if (answer.status == stream_status::end || answer.status == stream_status::late) break;
        if (answer.bytes > 0 && std::count(end.terminators.begin(), end.terminators.end(), received.back()) > 0) break;
    }
    return received;
}

} // namespace

action io_quad_arbout() {
    pock_require_array(reg.left);
    if (reg.left->is_nested()) err_signal(err::domain);
    if (reg.left->item_count() != 1) err_signal(err::length);
    send(checked_channel(pock_int(reg.left)), reg.right);
    if (exec.modes.result_expected) reg.result.set(pock_empty_numeric());
    return action::act_none;
}

action io_quad_arbin() {
    pock_require_array(reg.left);
    if (reg.left->rank() != 1) err_signal(err::rank);
    if (reg.left->item_count() != 2) err_signal(err::length);
    temp_entry channels{pock_item_at(reg.left, 0)}, termination{pock_item_at(reg.left, 1)};
    pock_require_array(channels);
    if (channels->rank() > 1) err_signal(err::rank);
    const std::vector<std::int64_t> numbers = pock_ints(channels);
    if (numbers.empty() || numbers.size() > 2) err_signal(err::length);
    const int input = numbers[0] == standard_input ? standard_input : checked_channel(numbers[0]);
    const int output = numbers.size() == 2 ? checked_channel(numbers[1]) : standard_output;
    // Worked out before anything is sent: a wrong termination fails with no byte written.
    const answer_end end = end_of_answer(termination);
    send(output, reg.right);
    const std::vector<std::int16_t> received = receive(input, end);
    // Bytes run from 0 to 255, which int8 couldn't hold.
    reg.result.set(pock_from_vector(element_type::int16, received.data(), received.size()));
    return action::act_none;
}

} // namespace zalvor
