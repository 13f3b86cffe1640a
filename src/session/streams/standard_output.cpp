#include "session/streams/standard_output.h"

#include "codes/err.h"
#include "core/threads/streams.h"
#include "memory/heap/memory1.h"
#include "platform/files.h"
#include "platform/stream.h"
#include "platform/terminal.h"
#include "platform/windows/screen.h"
#include "runtime/exits.h"
#include "runtime/settings/cmdline.h"
#include "runtime/text/stream_encodings.h"
#include "runtime/waitwork.h"
#include "session/error_output.h"
#include "session/io.h"
#include "session/streams/session_stream.h"
#include "zalvor.h"

#include <cerrno>
#include <cstdio>

namespace zalvor {

namespace {

constexpr std::size_t much = 1 << 16;
constexpr int output_was_lost = 2; // as the exit code

class standard_output_face : public session_face {
    std::string waiting_;
    bool reader_gone_ = false;
    int leads_to_ = standard_output;

    bool is_read() const { return leads_to_ == standard_error || !reader_gone_; }

    void send() {
        constexpr double last_words = 1; // seconds, once the system has asked for the end
        const double patience = io.exit_requested ? last_words : -1;
        if (!waiting_.empty() && !thr_finish_writing(leads_to_, patience)) waiting_.clear();
        std::size_t sent = 0;
        bool ends = false;
        while (sent < waiting_.size() && is_read()) {
            const stream_answer answer =
                os_write_stream(leads_to_, waiting_.data() + sent, waiting_.size() - sent, patience);
            sent += answer.bytes;
            if (answer.status == stream_status::failed || answer.status == stream_status::late) {
                if (leads_to_ == standard_error) break; // who doesn't listen to reports may still want the data
                reader_gone_ = true;
                if (os_has_shown_window()) // what its user has typed isn't saved yet, though the terminal is gone
                    rt_exit_code = output_was_lost;
                else
                    ends = true;
                if (answer.status == stream_status::failed && os_error() != EPIPE)
                    std::fprintf(stderr, "The output cannot be written: %s\n", os_error_text(os_error()).c_str());
            }
            // Somebody who stops a long output doesn't want to read its end.
            if (answer.status == stream_status::interrupted && ws_interrupt_pending) break;
        }
        waiting_.clear();
        if (ends && !io.exit_requested) {
            io.exit_requested = true;
            err_signal(err::quit_request);
        }
    }

  public:
    void written(std::u32string_view text) override {
        static const bool watched = os_is_terminal(standard_output);
        if (const auto give_back = std::exchange(io_give_back_terminal, nullptr)) give_back();
        rt_stdio_append(leads_to_, waiting_, text);
        if (waiting_.size() > much || (watched && waiting_.ends_with('\n'))) send();
    }
    void flush() override {
        send();
        if (ws_interrupt_pending) rt_sem_release_interrupt(); // the write may have met it; whoever reads next must too
    }
    void lead_to(int stream) { // behind what was written before
        flush();
        leads_to_ = stream;
    }
} face;

} // namespace

session_face& io_standard_output() { return face; }

void io_write_terminal(std::u32string_view text) {
    face.written(text);
    face.flush();
}

error_output::error_output() {
    const bool is_program = io.script || rt_host_options & ZALVOR_ENDS_WHEN_DONE;
    if (!is_program || &io_stream() != &io_session_stream()) {
        io_end_pending_line();
        return;
    }
    const auto output = os_status(standard_output), errors = os_status(standard_error);
    const bool is_one_place = output && errors && output->same_file(*errors);
    if (is_one_place) io_end_pending_line(); // elsewhere the data stays as the script has written it
    face.lead_to(standard_error);
    is_apart_ = true;
    leaves_line_open_ = io_stream().is_line_open();
    io_stream().at_fresh_line();
}

error_output::~error_output() {
    if (!is_apart_) return;
    face.lead_to(standard_output);
    if (leaves_line_open_) io_stream().line_in_use();
}

} // namespace zalvor
