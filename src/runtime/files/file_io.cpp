/*
 * Moves whole blocks of bytes through descriptors by repeating short transfers, and keeps three
 * tables by descriptor: files still to be flushed, flushes that failed, and running commands. A
 * marked file goes from the first table to the second when its flush fails, and the next
 * nf_has_arrived or nf_close takes the error out. A command enters its table in
 * nf_spawn_with_output and leaves it in nf_wait_child or nf_end_child, whichever comes first.
 */
#include "runtime/files/file_io.h"

#include "platform/files.h"
#include "platform/process.h"
#include "platform/programs/children.h"
#include "platform/stream.h"
#include "runtime/syserror.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <map>
#include <memory>
#include <set>
#include <utility>

namespace zalvor {

namespace {

constexpr std::size_t largest_transfer = 1 << 30, small_transfer = 4096; // some devices take small pieces only

std::set<int> dirty;
std::map<int, int> not_arrived; // files, with the error

struct running_command {
    int process;
    std::shared_ptr<std::atomic<std::int64_t>> end; // when it ended; 0: not yet
};
std::map<int, running_command> children; // by the descriptor of their output

// A thread of its own notes the time, as the session may be busy elsewhere when the command ends.
// Both shared pointers are copied into the thread, so it can finish after the command has left the
// table. If the process cannot be watched, the time stays 0.
std::shared_ptr<std::atomic<std::int64_t>> note_end_of(int process) {
    constexpr std::uint64_t stack_bytes = 256 * 1024;
    const auto end = std::make_shared<std::atomic<std::int64_t>>(0);
    const auto watched = std::make_shared<open_file>(os_watch_process(process));
    os_start_thread(stack_bytes, [=] {
        if (*watched && os_wait_readable(std::array{int(*watched)}) == 0) *end = os_steady_time();
    });
    return end;
}

// The reader of a pipe may be asleep for ever.
std::int64_t write_stream(int file, const char* from, std::size_t bytes, void (*meet_interrupt)()) {
    std::size_t done = 0;
    while (done < bytes) {
        const stream_answer answer = os_write_stream(file, from + done, bytes - done);
        if (answer.status == stream_status::failed) return -1;
        if (answer.status == stream_status::interrupted) meet_interrupt();
        done += answer.bytes;
    }
    return static_cast<std::int64_t>(done);
}

} // namespace

std::int64_t nf_write_all(int file, const void* from, std::size_t bytes, void (*meet_interrupt)()) {
    // Only a caller that can meet an interrupt gets the stream loop, and only for what is no
    // regular file.
    if (const auto status = os_status(file); meet_interrupt && status && status->kind != file_kind::regular)
        return write_stream(file, static_cast<const char*>(from), bytes, meet_interrupt);
    // The first refusal that is neither temporary nor for lack of space lowers the limit from 1 <<
    // 30 to 4096 and tries again from `done`. The next such refusal finds 4096 there already and
    // gives -1.
    std::size_t limit = largest_transfer, done = 0;
    while (done < bytes) {
        const std::size_t wanted = std::min(bytes - done, limit);
        const auto count = os_write(file, static_cast<const char*>(from) + done, wanted);
        if (count == 0) break;
        if (meet_interrupt && count < std::int64_t(wanted)) meet_interrupt();
        if (count > 0)
            done += static_cast<std::size_t>(count);
        else if (os_would_succeed_later(os_error()))
            continue;
        else if (os_error() == os_err::no_space || std::exchange(limit, small_transfer) <= small_transfer)
            return -1;
    }
    return static_cast<std::int64_t>(done);
}

std::int64_t nf_read_all(int file, void* to, std::size_t bytes) {
    std::size_t done = 0;
    while (done < bytes) {
        const auto count = os_read(file, static_cast<char*>(to) + done, std::min(bytes - done, largest_transfer));
        if (count == 0) break;
        if (count > 0)
            done += static_cast<std::size_t>(count);
        else if (!os_would_succeed_later(os_error()))
            return -1;
    }
    return static_cast<std::int64_t>(done);
}

std::int64_t nf_size(int file) {
    const auto status = os_status(file);
    if (!status) return -1;
    return status->kind == file_kind::regular ? status->size : os_bytes_waiting(file);
}

bool nf_set_end(int file, std::int64_t position) {
    const std::int64_t kept = os_seek(file, 0, seek_from::here); // only a test: a pipe has no position
    if (kept < 0 || position < 0) return false;
    return os_set_file_size(file, position);
}

void nf_mark_dirty(int file) { dirty.insert(file); }

void nf_flush_dirty() {
    // The set is emptied first: a file is flushed once for its marks, and again only after a new
    // nf_mark_dirty.
    for (const int file : std::exchange(dirty, {}))
        if (!os_flush_file(file) && os_error() != os_err::invalid) not_arrived[file] = os_error(); // invalid: a pipe
}

bool nf_has_arrived(int file) {
    // Taking the entry out is what makes the answer false only once. The stored error becomes
    // os_error() for the caller's message.
    const auto failure = not_arrived.extract(file);
    if (failure) os_set_error(failure.mapped());
    return failure.empty();
}

bool nf_close(int file) {
    // The system gives descriptor numbers out again, so a mark left here would later apply to
    // another file.
    dirty.erase(file);
    const bool closed = os_close(file);
    // nf_has_arrived stands first so that it also runs when the close failed; otherwise its entry
    // would wait for the next file with this number.
    return nf_has_arrived(file) && closed;
}

int nf_spawn_with_output(const std::string& command, const std::string& shell) {
    int read_end, write_end;
    if (!os_pipe(read_end, write_end)) return -1;
    const int process = os_start_child({shell, "-c", command}, {.output = write_end, .errors = standard_error});
    // Kept because closing the ends of the pipe may set an error of its own.
    const int error = os_error();
    // While this process held a writing end, the reader would never see the end of the output.
    os_close(write_end);
    if (process >= 0) {
        children[read_end] = {process, note_end_of(process)};
        return read_end;
    }
    os_close(read_end);
    os_set_error(error);
    return -1;
}

open_file nf_watch_child(int output) { return os_watch_process(children.at(output).process); }
bool nf_await_child(int output) { return !children.contains(output) || os_await_process(children[output].process); }

int nf_wait_child(int output) {
    // Once the entry is out, a later nf_end_child finds nothing and leaves the process number
    // alone, which may by then be another's.
    const auto child = children.extract(output);
    return child ? os_wait_process(child.mapped().process) : -1;
}

void nf_end_child(int output) {
    constexpr std::int64_t moment = 3'000'000; // 0.3 s: on a terminal Ctrl+C may end the shell before we hear of it
    const auto child = children.extract(output);
    if (!child) return;
    // The flag is true only for an end noted more than 0.3 s ago. An end 2'000'000 units back
    // gives false, and so does 0, a command that is still running.
    const std::int64_t end = *child.mapped().end;
    os_end_child(child.mapped().process, output, end != 0 && os_steady_time() - end > moment);
}

} // namespace zalvor
