// Where lines come from: what is typed, a script, redirected input. And how the session ends when one fails.
#include "session/io.h"

#include "classes/oo_ctors.h"
#include "codes/err.h"
#include "codes/event.h"
#include "core/threads/lifetime.h"
#include "memory/heap/memory1.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "platform/files.h"
#include "platform/folders.h"
#include "platform/stream.h"
#include "platform/terminal.h"
#include "runtime/clocks.h"
#include "runtime/exits.h"
#include "runtime/settings/cmdline.h"
#include "runtime/settings/session_options.h"
#include "runtime/text/stream_encodings.h"
#include "runtime/text/textin.h"
#include "runtime/text/utf.h"
#include "session/channels.h"
#include "session/interrupt.h"
#include "session/keys/function_keys.h"
#include "session/keys/key_input.h"
#include "session/keys/key_queue.h"
#include "session/log/line_reader.h"
#include "session/log/session_log.h"
#include "session/streams/session_stream.h"
#include "session/terminal/console.h"
#include "spaces/sysvars/quadvar.h"
#include "zalvor.h"

#include <algorithm>
#include <csignal>

namespace zalvor {

io_settings io;
int io_input_descriptor = standard_input;
std::deque<std::u32string> io_pending_lines;

namespace {

constexpr int exit_after_error = 4; // of a script, or a program that was made from a workspace

bool is_file(int descriptor) {
    const std::optional<file_status> status = os_status(descriptor);
    return status && status->kind == file_kind::regular;
}

// The lines that come through one descriptor.
class line_source {
    int descriptor;
    rt_text_input input;
    char buffer[4096];
    std::string given_back;       // by those who read the stream by its name
    std::string_view behind_line; // in one of these: it stays as it came, for them
    std::string received;         // in UTF-8
    std::size_t start = 0;        // of what hasn't been taken yet
    std::size_t latest = 0;
    bool ended = false;

    stream_status receive(double seconds) {
        received.erase(0, std::exchange(start, 0));
        stream_status status = stream_status::data;
        if (behind_line.empty()) {
            const stream_answer answer = os_read_stream(descriptor, buffer, sizeof buffer, seconds);
            behind_line = {buffer, answer.bytes};
            status = answer.status;
        }
        if (const auto chosen = rt_stdio_chosen_encoding(standard_input); chosen && descriptor == standard_input)
            input.select(*chosen);
        const std::size_t line_end = behind_line.find('\n');
        const std::size_t line = line_end == behind_line.npos ? behind_line.size() : line_end + 1;
        input.feed(behind_line.substr(0, line), received);
        behind_line.remove_prefix(line);
        ended = status == stream_status::end || status == stream_status::failed;
        if (ended) input.finish(received);
        return status;
    }

  public:
    explicit line_source(int d) : descriptor(d), input(is_file(d)) {}

    line_read next(double seconds = -1) {
        for (std::size_t searched = start;;) {
            if (const std::size_t end = received.find('\n', searched); end != received.npos) {
                const std::string_view line(received.data() + start, end - start);
                latest = std::exchange(start, end + 1);
                return {line_status::line, utf32_from_utf8(line)};
            }
            if (ended) {
                if (start == received.size()) return {line_status::none, {}};
                latest = std::exchange(start, received.size()); // a last line without a line end
                return {line_status::line, utf32_from_utf8(std::string_view(received).substr(latest))};
            }
            searched = received.size() - start;
            const stream_status status = receive(seconds);
            // What came together with an interrupt was typed behind it, and is for whoever reads next.
            if (!ended && ws_interrupt_pending) return {line_status::again, {}};
            if (status == stream_status::late) return {line_status::late, {}};
        }
    }
    stream_answer next_byte(std::uint8_t& byte, double seconds) {
        while (start == received.size()) {
            if (ended) return {stream_status::end, 0};
            const stream_status status = receive(seconds);
            if (status == stream_status::late || status == stream_status::interrupted) return {status, 0};
        }
        byte = std::uint8_t(received[start++]);
        return {stream_status::data, 1};
    }
    int source() const { return descriptor; }
    std::size_t unread() const { return received.size() - start + behind_line.size(); }
    bool is_drained() const { return unread() == 0; }
    std::string take_unread(std::size_t most) {
        std::string bytes = received.substr(start, most);
        start += bytes.size();
        const std::string_view more = behind_line.substr(0, most - bytes.size());
        behind_line.remove_prefix(more.size());
        return bytes.append(more);
    }
    void give_back(std::string_view bytes) {
        if (bytes.empty()) return;
        given_back = std::string(bytes) + take_unread(SIZE_MAX);
        behind_line = given_back;
        ended = false;
    }
    void give_back_latest() { start = latest; }
};

line_source typed_lines(standard_input);
std::optional<line_source> script;
double keying_ms = 0, asked_since = 0;

// The whole line, when nobody edits it on the screen. For ⍞ the offered text is typed over.
std::u32string with_typed(const line_request& asked, const std::u32string& typed) {
    std::u32string line = std::u32string(asked.prompt) + typed;
    if (asked.kind == prompt_kind::character_input && typed.size() < asked.offered.size())
        line += asked.offered.substr(typed.size());
    return line;
}

// As if it had been typed.
line_read take_pending_line(const line_request& asked) {
    io_console_step_aside();
    const std::u32string line = std::move(io_pending_lines.front());
    io_pending_lines.pop_front();
    io_write(line + U'\n');
    return {line_status::line, with_typed(asked, line)};
}

} // namespace

// As a window does: what the user sets stays until the width is another one.
void io_follow_terminal_width() {
    static int was_wide = 0;
    const bool follows = cfg_options.auto_pw && !sess_log() && !io_input_redirected() && !io.endless_lines;
    const int columns = follows ? os_terminal_size().columns : 0;
    if (columns != 0 && std::exchange(was_wide, columns) != columns) sess_set_print_width(columns);
}

std::uint64_t io_print_width() {
    const auto width = std::uint64_t(quad_pw());
    return io.endless_lines && width == io_widest_line ? UINT64_MAX / 2 : width; // others add to it
}

namespace {

line_read read_line(const line_request& asked) {
    if (!io_pending_lines.empty()) return take_pending_line(asked);
    const bool from_script = io_reads_script();
    const bool from_console = !from_script && io_console_is_there();
    if (from_console || (!from_script && typed_lines.is_drained())) exec_broadcast_ws_event(ws_event::idle);
    io_input_descriptor = standard_input;
    if (from_console) {
        line_read typed = io_console_read_line(asked);
        io_follow_terminal_width();
        return typed;
    }
    line_source& source = from_script ? *script : typed_lines;
    io_input_descriptor = source.source();
    constexpr double for_ever = -1;
    double patience = from_script ? for_ever : asked.seconds;
    if (asked.may_pause) patience = 0;
    const bool waits_for_user = !from_script && source.is_drained() && asked.kind != prompt_kind::character_input;
    line_read read = source.next(patience);
    // An interrupt that came while the user typed was for the prompt, and is forgotten; one from here on is for the
    // line. But where lines were waiting to be read, it is for all of them, and stays.
    if (waits_for_user && read.status == line_status::line) rt_line_was_read();
    if (asked.may_pause && read.status == line_status::late) return {line_status::paused, {}};
    if (from_script && io.echo & 1 && read.status == line_status::line) {
        io_end_pending_line();
        io_write(io.echo_prefix + read.text + U"\n");
    }
    read.text = with_typed(asked, read.text);
    return read;
}

} // namespace

line_read (*io_input_hook)(const line_request&) = read_line;
bool (*io_step_aside_hook)() = io_console_step_aside;

bool io_reads_script() { return script && !io_asked_by_program; }

bool io_input_redirected() {
    static const bool redirected = !os_is_terminal(standard_input);
    return io.script || (redirected && !sess_log());
}

bool io_lines_are_edited() { return !io.script && (sess_log() || io_console_is_there()); }

bool io_open_script(const std::string& path) {
    const int file = os_open(path, open_for::reading);
    const auto status = file < 0 ? std::nullopt : os_status(file);
    if (status && status->kind == file_kind::folder) os_set_error(os_err::is_a_folder);
    if (!status || status->kind == file_kind::folder) return false;
    script.emplace(file);
    io.script = io.no_prompt = true;
    // A first line of #! and the name of a program says how to start the file, not what to do.
    if (const line_read first = script->next(); first.status == line_status::line && !first.text.starts_with(U"#!"))
        script->give_back_latest();
    return true;
}

// The echo of script lines before, ¯1 where none runs; and a new one, with ⍺ in front of the lines.
action io_script_echo_ibeam() {
    constexpr std::size_t longest_prefix = 255;
    reg.result.set(pock_from_int(io.script ? io.echo : -1));
    if (!io.script) return action::act_none;
    // Any number will do: only bit 0 means something.
    const auto echo = std::uint8_t(pock_require_numeric_singleton(reg.right.value, INT32_MIN, INT32_MAX, 0));
    if (echo & 1) {
        std::u32string prefix = U"+";
        if (reg.left) {
            if (!reg.left->is_character()) err_signal(err::domain);
            if (reg.left->rank() > 1) err_signal(err::rank);
            if (reg.left->item_count() > longest_prefix) err_signal(err::limit);
            prefix = pock_to_u32(reg.left.get());
        }
        io.echo_prefix = std::move(prefix);
    }
    io.echo = echo;
    return action::act_none;
}

double io_keying_ms() { return keying_ms; }

stream_answer io_read_byte(std::uint8_t& byte, double seconds) {
    const stream_answer read =
        io_console_is_there() ? io_console_read_byte(byte, seconds) : typed_lines.next_byte(byte, seconds);
    if (read.bytes != 0 && byte == '\n') io_stream().at_fresh_line();
    return read;
}

std::size_t io_unread_input() { return typed_lines.unread(); }
std::string io_take_unread_input(std::size_t most) { return typed_lines.take_unread(most); }
void io_give_back_input(std::string_view bytes) { typed_lines.give_back(bytes); }

line_read io_ask(const line_request& asked) {
    session_stream& stream = io_stream();
    if (!asked.may_pause) stream.take_prompt_away();
    io_flush();
    if (!stream.take_up_prompt()) {
        io_write_turnaround();
        asked_since = rt_elapsed_ms();
        stream.tell(&session_face::asks, asked.kind);
    }
    const session_stream::asking meanwhile(stream);
    line_read read = io_input_hook(asked);
    keying_ms += rt_elapsed_ms() - asked_since;
    asked_since = rt_elapsed_ms();
    if (read.status == line_status::paused) {
        stream.leave_prompt();
        return read;
    }
    if (!io_reads_script()) stream.at_fresh_line();
    if (read.status == line_status::late || read.status == line_status::again) stream.line_in_use(); // no line end came
    if (read.status == line_status::line) {
        trans_log_line(std::u32string_view(read.text).substr(std::min(asked.prompt.size(), read.text.size())));
        stream.tell(&session_face::accepted, std::u32string_view(read.text));
    }
    stream.tell(&session_face::asks, prompt_kind::nothing);
    if (read.status == line_status::none && !io_input_redirected()) io_write(U"\n"); // what comes next begins a line
    return read;
}

namespace {

// They were meant for what the line before them should have done.
void drop_lines_that_wait() {
    io_pending_lines.clear();
    if (session_log* const log = sess_log()) log->pending.clear();
    io_console_drop_pasted();
    evt_drop_rest_of_text();
    ed_pfkey_stop();
}

// Programs hear of it, but have no say.
void tell_of_end() {
    rt_signals_reset(); // or the request would interrupt them
    err_guard([] { exec_broadcast_ws_event(ws_event::end_asked); });
}

} // namespace

bool io_user_stays() {
    tell_of_end();
    bool stays = false;
    rt_user_is_asked = true;
    const std::uint32_t error = err_guard([&] { stays = rt_user_stays && rt_user_stays(); });
    rt_user_is_asked = false;
    return stays || error != 0;
}

void io_line_failed(std::uint32_t error) {
    const bool is_line_of_script = io.script && !thr_fails_unseen(); // and no thread that it has started
    if (!io.script || is_line_of_script) drop_lines_that_wait();
    const bool is_interrupted = err_is_interrupt(error) || error == err::input_interrupt;
    if (rt_host_options & ZALVOR_ENDS_WHEN_DONE) rt_exit_code = exit_after_error;
    const bool ends = io.exit_requested && !rt_user_stays; // with that hook the next prompt asks the user first
    if (ends) tell_of_end();
    if (!ends && !io.end_on_failing_line && !(io.quit_on_input_error && io_input_redirected())) {
        if (is_line_of_script) io_end_pending_line();
        return;
    }
    const auto tell = std::exchange(io_before_failing_hook, nullptr); // what fails meanwhile isn't told
    if (tell && !ends && !is_interrupted) tell();
    if (io.script) rt_exit_code = exit_after_error; // also when a destructor ends the session itself
    if (!ends && !is_interrupted) oo_destroy_all_instances();
    if (is_interrupted && rt_interrupts != 0 && !io.exit_requested) rt_exit_signal = SIGINT;
    io_force_end();
}

void io_tell_of_kept_texts(const std::string& file) {
    io_end_pending_line();
    io_write("The texts that you had changed are in\n" + os_full_path(file).value_or(file) + '\n');
}

void io_force_end() {
    if (io.script) rt_exit_code = exit_after_error;
    io.exit_requested = true;
    if (!io_input_redirected()) io_end_pending_line(); // whoever gets the terminal begins a line of his own
    err_signal(err::quit_request);
}

} // namespace zalvor
