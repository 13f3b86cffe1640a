#include "session/streams/standard_output.h"

#include "codes/err.h"
#include "memory/heap/memory1.h"
#include "platform/stream.h"
#include "platform/terminal.h"
#include "runtime/text/stream_encodings.h"
#include "runtime/waitwork.h"
#include "session/io.h"

namespace zalvor {

namespace {

constexpr std::size_t much = 1 << 16;

class standard_output_face : public session_face {
    std::string waiting_;
    bool reader_gone_ = false;

    void send() {
        std::size_t sent = 0;
        while (sent < waiting_.size() && !reader_gone_) {
            constexpr double last_words = 1; // seconds, once the system has asked for the end
            const double patience = io.exit_requested ? last_words : -1;
            const stream_answer answer =
                os_write_stream(standard_output, waiting_.data() + sent, waiting_.size() - sent, patience);
            sent += answer.bytes;
            if (answer.status == stream_status::failed || answer.status == stream_status::late) reader_gone_ = true;
            // Somebody who stops a long output doesn't want to read its end.
            if (answer.status == stream_status::interrupted && ws_interrupt_pending) break;
        }
        waiting_.clear();
        if (reader_gone_ && !io.exit_requested) {
            io.exit_requested = true;
            err_signal(err::quit_request);
        }
    }

  public:
    void written(std::u32string_view text) override {
        static const bool watched = os_is_terminal(standard_output);
        if (const auto give_back = std::exchange(io_give_back_terminal, nullptr)) give_back();
        rt_stdio_append(standard_output, waiting_, text);
        if (waiting_.size() > much || (watched && waiting_.ends_with('\n'))) send();
    }
    void flush() override {
        send();
        if (ws_interrupt_pending) rt_sem_release_interrupt(); // the write may have met it; whoever reads next must too
    }
} face;

} // namespace

session_face& io_standard_output() { return face; }

void io_write_terminal(std::u32string_view text) {
    face.written(text);
    face.flush();
}

} // namespace zalvor
