/*
 * Starts a child process and exchanges bytes with it in frames, each behind a head with its
 * length. Outgoing bytes gather until the buffer is full or flush is called; read hides the frame
 * borders from its caller and turns a head that carries an error code into a signalled error. A
 * caller must flush before it waits for an answer, or both sides would wait.
 */
#include "remote/processors/task_link.h"

#include "codes/messages/general_messages.h"
#include "core/errors/status_output.h"
#include "memory/heap/memory1.h"
#include "platform/programs/children.h"
#include "platform/programs/conversation.h"
#include "runtime/clocks.h"
#include "runtime/files/native_ties.h"
#include "runtime/settings/settings.h"

namespace zalvor {

namespace {

struct task_frame_head {
    std::uint32_t length; // of the bytes that follow
    std::int32_t code;    // when there are none

    std::string_view bytes() const { return {reinterpret_cast<const char*>(this), sizeof *this}; }
};
constexpr word largest_frame = 64 * 1024; // that we send

[[noreturn]] void lost() {
    ide_status_write_line(u"Communication with AP lost", status_category::error);
    err_signal(err::domain);
}

} // namespace

// stream_ is declared ahead of process_, so it is already constructed when os_start_linked fills
// it.
task_link::task_link(const std::vector<std::string>& words)
    : process_(os_start_linked(words, "Zalvor_task_swap_env", stream_)) {
    if (process_ < 0) err_signal(err::domain, why::program_could_not_be_created, {}, nf_os_error_extra());
}

task_link::~task_link() {
    task_send_error(task_code::close);
    if (process_ >= 0) os_let_child_go(process_);
}

void task_link::await_first_word() {
    constexpr double patience = 10, milliseconds = 1000;
    if (cfg_get_setting("DEBUGAP")) return;
    const double start = rt_elapsed_ms();
    try {
        for (double left = patience; left > 0; left = patience - (rt_elapsed_ms() - start) / milliseconds) {
            ws_meet_interrupt();
            if (os_local_await(stream_, stream_side::receiving, left)) return;
        }
        err_signal(err::timeout);
    } catch (...) { // it may not be a processor at all, and never look at the channel
        // With -1 in its place, the destructor doesn't let go of a process that has been ended
        // here.
        os_end_child(std::exchange(process_, -1));
        throw;
    }
}

void task_link::send_all(std::string_view bytes) {
    while (!bytes.empty()) {
        const std::ptrdiff_t count = os_local_send(stream_, bytes);
        if (count == stream_ended) lost();
        bytes.remove_prefix(count);
        ws_meet_interrupt();
        if (count == 0) os_local_await(stream_, stream_side::sending);
    }
}

// With 65000 bytes gathered, 1000 more are split: 536 fill the buffer to 65536, the next round
// flushes it and keeps 464. A buffer that is just full stays until more comes or flush is called.
void task_link::write(const void* bytes, word count) {
    for (std::string_view rest(static_cast<const char*>(bytes), count); !rest.empty();) {
        if (outgoing_.size() == largest_frame) flush();
        const std::string_view piece = rest.substr(0, largest_frame - outgoing_.size());
        outgoing_ += piece;
        rest.remove_prefix(piece.size());
    }
}

// When send_all throws, is_within_frame_ stays set. That silences task_send_error, whose head the
// other side would take for bytes of the unfinished frame.
void task_link::flush() {
    if (outgoing_.empty()) return;
    is_within_frame_ = true;
    send_all(outgoing_.insert(0, task_frame_head{std::uint32_t(outgoing_.size()), 0}.bytes()));
    is_within_frame_ = false;
    outgoing_.clear();
}

void task_link::task_send_error(std::int32_t code) {
    if (!is_within_frame_) os_local_send(stream_, task_frame_head{0, code}.bytes());
}

void task_link::receive_all(char* into, word count) {
    static char piece[largest_frame];
    for (;;) {
        const word copied = incoming_.copy(into, count, taken_);
        taken_ += copied;
        into += copied;
        if ((count -= copied) == 0) return;
        ws_meet_interrupt();
        const std::ptrdiff_t received = os_local_receive(stream_, piece, sizeof piece);
        if (received == stream_ended) lost();
        // Nothing is lost by overwriting: we get here only when the buffer couldn't fill the
        // request, so it has been used up.
        incoming_.assign(piece, received);
        taken_ = 0;
        if (received == 0) os_local_await(stream_, stream_side::receiving);
    }
}

void task_link::begin_frame() {
    task_frame_head head;
    receive_all(reinterpret_cast<char*>(&head), sizeof head);
    frame_left_ = head.length;
    if (head.length != 0 || head.code == task_code::call_abandoned) return;
    // The cast refuses negative codes as well: -1 becomes 4294967295.
    if (std::uint32_t(head.code) >= err::first_request) lost();
    sent_error_ = true;
    err_signal(head.code);
}

// May cross frames: for 8 bytes with 3 left in the frame, it takes 3, reads the next head, and
// takes 5 from there.
word task_link::read(void* into, word count) {
    for (word done = 0; done < count;) {
        while (frame_left_ == 0) begin_frame();
        const word piece = std::min(frame_left_, count - done);
        receive_all(static_cast<char*>(into) + done, piece);
        frame_left_ -= piece;
        done += piece;
    }
    return count;
}

} // namespace zalvor
