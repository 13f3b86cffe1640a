#include "com/link/embedded_session.h"

#include "com/link/serving.h"
#include "memory/heap/memory1.h"
#include "platform/process.h"
#include "platform/programs/children.h"
#include "platform/stream.h"
#include "platform/windows/pump.h"
#include "runtime/settings/cmdline.h"
#include "runtime/text/utf.h"
#include "session/commands/command.h"
#include "session/interrupt.h"
#include "session/io.h"
#include "zalvor.h"

namespace zalvor {

namespace {

open_file& starter = *new open_file; // the stream to the program that has started us
bool was_started_by_program = false;

class first_words_face : public session_face {
  public:
    std::string text;
    void written(std::u32string_view more) override {
        constexpr std::size_t longest = 2000;
        if (text.size() < longest) text += utf8_from_utf32(more);
    }
};
std::optional<first_words_face> first_words;

// Ctrl+C ends a session that somebody has started by hand.
line_read nobody_types(const line_request& asked) {
    static const int never = os_event_make();
    io_input_descriptor = never;
    const bool is_prompt = asked.kind == prompt_kind::line, is_interrupted = ws_interrupt_pending;
    if (is_interrupted) rt_signals_reset();
    if (!is_prompt || (is_interrupted && !was_started_by_program)) return {line_status::none, {}};
    return {line_status::paused, {}};
}

void end_when_unused(window_id clock) {
    if (!link_all_callers_have_gone()) return os_kill_timer(clock, 0);
    cmd_end_session({}); // a call on its way may hold it back: then the clock ticks again
}

} // namespace

void link_outlive_input() {
    static line_read (*read_input)(const line_request&) = nullptr;
    read_input = std::exchange(io_input_hook, [](const line_request& asked) {
        if (!io.nobody_types) {
            const line_read read = read_input(asked);
            io.nobody_types = read.status == line_status::none && io_input_redirected();
            if (!io.nobody_types) return read;
        }
        return nobody_types(asked);
    });
}

void link_begin_embedded() {
    starter = os_take_link(link_to_starter);
    was_started_by_program = bool(starter);
    if (was_started_by_program) {
        os_make_stream_null(standard_output);
        sess_add_face(first_words.emplace());
    }
    rt_host_options &= ~ZALVOR_ENDS_WHEN_DONE;
    io.quit_on_input_error = io.end_on_failing_line = false;
    io.nobody_types = true;
    io_input_hook = nobody_types;
}

void link_serve_starter() {
    constexpr double short_break = 0.5; // between two clients
    static const window_id clock =
        os_create_window({}, [](message& m) { return m.handle([&](msg::timer&) { end_when_unused(m.to); }); });
    link_has_ended = [] { os_set_timer(clock, 0, short_break); };
    if (was_started_by_program) link_starts_for(link_take_caller(std::move(starter)));
}

std::string link_first_words() { return first_words ? first_words->text : ""; }

void link_has_served() {
    if (!first_words) return;
    link_starts_for(0);
    sess_remove_face(*first_words);
    first_words.reset();
    os_make_stream_null(standard_error); // the starter may end before us, and somebody may wait for the end of it
}

} // namespace zalvor
