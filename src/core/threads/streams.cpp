/*
 * Moves bytes to and from pipes, terminals and devices in short steps, so that a thread waits in
 * the scheduler while the other end is late. A transfer keeps its state in a shared record;
 * thr_go_in_steps calls `go_on` until it names nothing more to wait for, and then `finish`.
 * Readers begin with bytes that had come earlier, from the tie or the session's input, and only
 * then ask the stream. Writers to one stream queue up in `writers`, which thr_finish_writing also
 * walks to write out on the spot what they have left.
 */
#include "core/threads/streams.h"

#include "codes/messages/file_messages.h"
#include "core/threads/steps.h"
#include "memory/heap/long_work.h"
#include "platform/process.h"
#include "platform/stream.h"
#include "runtime/files/file_names.h"
#include "runtime/files/native_ties.h"
#include "session/io.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <memory>
#include <utility>

namespace zalvor {

namespace {

// For a reader that makes at most 256 times 64 KiB, or 16 MiB, in one turn.
constexpr unsigned pieces_in_a_row = 256; // then others have their turn, even if the other end is never late

struct incoming {
    std::u32string name;
    open_file from{};
    std::string bytes{}; // those that had come already
    // `bytes` must not start out longer than this, or `most - size` would wrap around. With 100000
    // and nothing read yet, the first pass asks for 65536 bytes and, if all come, the second for
    // 34464.
    std::size_t most = SIZE_MAX;

    std::optional<wait_for> go_on() {
        constexpr std::size_t piece = 64 << 10;
        for (unsigned i = 0; i < pieces_in_a_row; ++i) {
            ws_work_on();
            if (bytes.size() == most) return {};
            if (os_wait_readable(std::array{int(from)}, 0) != 0) break;
            const std::size_t size = bytes.size();
            if (size > ws_usable_bytes()) err_signal(err::ws_full);
            const std::size_t wanted = std::min(piece, most - size);
            bytes.resize(size + wanted);
            const auto count = os_read(from, bytes.data() + size, wanted);
            // The error is looked at right after the read, before another call can change it. A
            // late read adds nothing, and the next pass asks again whether something has come.
            const bool is_late = count < 0 && os_would_succeed_later(os_error());
            bytes.resize(size + std::size_t(std::max<std::ptrdiff_t>(count, 0)));
            if (count == 0) return {};
            if (count < 0 && !is_late) nf_signal(nf_group::transfer, why::native_file_read_error, name);
        }
        return wait_for{.descriptor = from};
    }
};

struct outgoing;
// These are bare pointers: a record must stay at its address from has_turn on, and its destructor
// takes it out. Each has its `stream` set before it gets in here.
std::vector<outgoing*> writers; // those to one stream write one after the other, in this order

struct outgoing {
    static constexpr double pause = 0.01;

    std::u32string name;
    open_file to{};
    std::string bytes{};
    std::size_t done = 0;
    open_file room{};
    std::optional<file_status> stream{}; // once it is among the writers
    open_file turn{};                    // an event

    ~outgoing() { // however it ends
        // A record that never queued has no `stream`, so it must leave before the next line uses
        // that.
        if (std::erase(writers, this) == 0) return;
        if (const auto next = first_writer_to(*stream); next != writers.end() && (*next)->turn)
            os_event_raise((*next)->turn);
    }

    static std::vector<outgoing*>::iterator first_writer_to(const file_status& stream) {
        return std::ranges::find_if(writers, [&](const outgoing* one) { return one->stream->same_file(stream); });
    }

    bool has_turn() {
        if (!stream) {
            // Without a status it can't be compared with other writers, so it goes ahead without
            // queueing.
            if (!(stream = os_status(to))) return true;
            writers.push_back(this);
        }
        return *first_writer_to(*stream) == this;
    }

    stream_status write_some(double seconds) {
        const stream_answer answer = os_write_stream(to, bytes.data() + done, bytes.size() - done, seconds);
        // Counted before anybody looks at the status, so that bytes written ahead of a failure or
        // a pause aren't sent twice.
        done += answer.bytes;
        return answer.status;
    }

    // An empty answer means opened or failed for good, so callers must look at `to`.
    std::optional<wait_for> open() { // it waits while nobody reads there
        if (!to) to = os_open_stream(nf_system_path(name), open_for::writing);
        if (to || os_error() != os_err::no_such_address) return {};
        return wait_for{.seconds = pause};
    }
    std::optional<wait_for> go_on() {
        if (const auto reader = open()) return reader;
        if (!to) nf_signal(nf_group::name, why::native_file_not_created, name);
        if (!has_turn()) {
            if (!turn) turn = open_file(os_event_make());
            // The writer ahead raises this event when its record goes; without an event, the turn
            // is asked for again every 0.01 seconds.
            return turn ? wait_for{.descriptor = turn} : wait_for{.seconds = pause};
        }
        for (unsigned i = 0; done < bytes.size() && i < pieces_in_a_row; ++i) {
            ws_work_on();
            const stream_status status = write_some(0);
            if (status == stream_status::failed) nf_signal(nf_group::transfer, why::unable_to_write_to_file, name);
            if (status != stream_status::data) break;
        }
        if (done == bytes.size()) return {};
        if (!room) room = os_watch_room(to);
        // Zero seconds still let others have their turn before the next try.
        return room ? wait_for{.descriptor = room} : wait_for{.seconds = 0};
    }
};

action take_in(incoming stream, use_of_bytes finish) {
    // Both functions share the record, since one fills the bytes that the other hands out.
    // `finish` gets a view into it, which must not outlive it.
    const auto own = std::make_shared<incoming>(std::move(stream));
    return thr_go_in_steps({[=] { return own->go_on(); }, [=] { return finish(own->bytes); }});
}

} // namespace

bool thr_leads_to_stream(std::u32string_view name) {
    const auto status = os_status(nf_system_path(name));
    return status && (status->kind == file_kind::pipe || status->kind == file_kind::character_device);
}

action thr_read_stream(std::u32string_view name, use_of_bytes finish) {
    open_file from = os_open_stream(nf_system_path(name), open_for::reading);
    if (!from) nf_signal(nf_group::name, why::named_file_not_opened, name);
    std::string unread = os_is_session_input(from) ? io_take_unread_input(SIZE_MAX) : "";
    return take_in({std::u32string(name), std::move(from), std::move(unread)}, std::move(finish));
}

std::int64_t thr_tied_size(const nf_tie_record& tie) {
    const bool is_input = !tie.seekable && os_is_session_input(tie.file);
    return nf_file_size(tie) + std::int64_t(is_input ? io_unread_input() : tie.unread.size());
}

void thr_give_back(nf_tie_record& tie, std::string_view bytes) {
    if (os_is_session_input(tie.file)) return io_give_back_input(bytes);
    // In front, as these were read first: "abc" given back to "def" makes "abcdef", and taking two
    // then gives "ab".
    tie.unread.insert(0, bytes);
}

std::string thr_take_unread(nf_tie_record& tie, std::size_t most) {
    if (os_is_session_input(tie.file)) return io_take_unread_input(most);
    std::string bytes = tie.unread.substr(0, most);
    tie.unread.erase(0, bytes.size());
    return bytes;
}

action thr_read_tied_stream(nf_tie_record& tie, std::size_t most, use_of_bytes finish) {
    // This comes before the unread bytes are taken, so that a refusal loses none of them.
    nf_require_more_than(open_for::writing, tie, why::native_file_read_error);
    return take_in({tie.name, os_share_stream(tie.file), thr_take_unread(tie, most), most}, std::move(finish));
}

action thr_write_stream(std::u32string_view name, open_file to, std::string bytes, std::function<action()> finish) {
    const auto own = std::make_shared<outgoing>(std::u32string(name), std::move(to), std::move(bytes));
    return thr_go_in_steps({[=] { return own->go_on(); }, std::move(finish)});
}

bool thr_finish_writing(int to, double seconds) {
    // `done` moves on here too, so the waiting threads later find nothing left and don't write it
    // again.
    const auto stream = writers.empty() ? std::nullopt : os_status(to);
    for (outgoing* const one : writers) {
        if (!stream || !one->stream->same_file(*stream)) continue;
        while (one->done < one->bytes.size()) {
            const stream_status status = one->write_some(seconds);
            // An interruption without a pending interrupt of the user just leads to another try.
            if (status == stream_status::interrupted && ws_interrupt_pending) return false;
            // Giving up also returns true, so that doesn't prove that all has been written. The
            // limit holds for each write, not for the whole.
            if (status == stream_status::failed || status == stream_status::late) return true;
        }
    }
    return true;
}

action thr_write_tied_stream(nf_tie_record& tie, std::string bytes, std::function<action(nf_tie_record& tie)> finish) {
    nf_write(tie, nullptr, 0, ws_work_on); // it may refuse
    // Taken now, because `bytes` is moved away below.
    const auto count = std::int64_t(bytes.size());
    // The tie is looked up again by its identity, as the reference may no longer hold after the
    // wait. Its position moves only when all bytes are written.
    return thr_write_stream(tie.name, os_share_for_writing(tie.file), std::move(bytes), [=, identity = tie.identity] {
        nf_tie_record& written = nf_same_tie(identity);
        written.position += count;
        return finish(written);
    });
}

action thr_await_reader(std::u32string_view name, std::function<action(open_file pipe)> finish) {
    // Only `open` is used, so this record never joins the writers.
    const auto own = std::make_shared<outgoing>(std::u32string(name));
    return thr_go_in_steps({[=] { return own->open(); }, [=] { return finish(std::move(own->to)); }});
}

} // namespace zalvor
