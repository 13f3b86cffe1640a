#include "session/error_output.h"
#include "session/io.h"

#include "codes/err.h"
#include "codes/event.h"
#include "codes/messages/general_messages.h"
#include "codes/token_codes.h"
#include "core/errors/trap_search.h"
#include "core/exec.h"
#include "core/functions/stepping.h"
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
#include "runtime/text/name_text.h"
#include "runtime/text/stream_encodings.h"
#include "runtime/text/textin.h"
#include "runtime/text/utf.h"
#include "session/channels.h"
#include "session/commands/command.h"
#include "session/editor/lineedit.h"
#include "session/interrupt.h"
#include "session/keys/function_keys.h"
#include "session/keys/key_input.h"
#include "session/keys/key_queue.h"
#include "session/log/line_reader.h"
#include "session/log/session_log.h"
#include "session/streams/session_stream.h"
#include "session/streams/translate_table.h"
#include "session/terminal/console.h"
#include "spaces/levels.h"
#include "spaces/space.h"
#include "spaces/symtab.h"
#include "spaces/sysvars/quadvar.h"
#include "spaces/trap.h"
#include "zalvor.h"

#include <algorithm>
#include <csignal>

namespace zalvor {

io_settings io;
std::u32string io_command_line;
int io_input_descriptor = standard_input;
std::deque<std::u32string> io_pending_lines;

namespace {

constexpr std::u32string_view session_prompt = U"      ";
constexpr std::size_t longest_command = 4096;
constexpr int exit_after_error = 4; // of a script, or a program that was made from a workspace

bool is_file(int descriptor) {
    const std::optional<file_status> status = os_status(descriptor);
    return status && status->kind == file_kind::regular;
}

// The lines that come through one descriptor.
class line_source {
    int descriptor;
    rt_text_input input;
    std::string received;  // in UTF-8
    std::size_t start = 0; // of what hasn't been taken yet
    std::size_t latest = 0;
    bool ended = false;

    stream_status receive(double seconds) {
        received.erase(0, std::exchange(start, 0));
        char buffer[4096];
        const stream_answer answer = os_read_stream(descriptor, buffer, sizeof buffer, seconds);
        if (const auto chosen = rt_stdio_chosen_encoding(standard_input); chosen && descriptor == standard_input)
            input.select(*chosen);
        input.feed({buffer, answer.bytes}, received);
        ended = answer.status == stream_status::end || answer.status == stream_status::failed;
        if (ended) input.finish(received);
        return answer.status;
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
    bool is_drained() const { return start == received.size(); }
    void give_back_latest() { start = latest; }
};

line_source typed_lines(standard_input);
std::optional<line_source> script;
double keying_ms = 0, asked_since = 0;
bool line_is_followed = false; // the one in reg.right
bool asked_by_program = false; // ⎕ and ⍞ ask the user, also when a script runs

// Its lines leave no trace on the screen: what ⍞← has begun there is still the prompt of the next ⍞.
bool reads_script() { return script && !asked_by_program; }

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
    const bool from_script = reads_script();
    if (!from_script && typed_lines.is_drained()) exec_broadcast_ws_event(ws_event::idle);
    io_input_descriptor = standard_input;
    if (!from_script && io_console_is_there()) {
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
    // What came before the line was for the prompt; what comes from here on is for the line, and what came between
    // lines that were there already is for all of them.
    if (waits_for_user && read.status == line_status::line) rt_line_was_read();
    if (asked.may_pause && read.status == line_status::late) return {line_status::paused, {}};
    if (from_script && io.echo & 1 && read.status == line_status::line) {
        io_end_pending_line();
        io_write(io.echo_prefix + read.text + U"\n");
    }
    read.text = with_typed(asked, read.text);
    return read;
}

std::u32string line_to_correct;

// ]box on  ->  ⎕SE.UCMD'box on'
std::u32string rewrite_user_command(std::u32string_view line) {
    const symtab_entry* command = ns_lookup_dotted(u"⎕SE.UCMD");
    if (!command || command->classified() == name_class::undefined)
        err_signal(err::value, why::undefined_name, u"⎕SE.UCMD");
    if (command->classified() != name_class::function) err_signal(err::syntax);
    std::uint32_t flags = header::right | header::left; // a direct function takes both
    if (command->value->kind() == pocket_class::function) flags = command->value.as<function_object>()->header_flags();
    if (!(flags & header::right)) return std::u32string(line);
    std::u32string call = flags & header::left ? U"⎕THIS ⎕SE.UCMD'" : U"⎕SE.UCMD'";
    for (const char32_t c : line.substr(1)) call.append(c == U'\'' ? 2 : 1, c);
    call += U'\'';
    if (call.size() > longest_command) err_signal(err::input_interrupt);
    return call;
}

// Programs hear of it, but have no say.
void tell_of_end() {
    rt_signals_reset(); // or the request would interrupt them
    err_guard([] { exec_broadcast_ws_event(ws_event::end_asked); });
}

// The system wants the session to end, and only a text that would be lost can hold it up.
bool user_stays() {
    tell_of_end();
    bool stays = false;
    rt_user_is_asked = true;
    const std::uint32_t error = err_guard([&] { stays = rt_user_stays && rt_user_stays(); });
    rt_user_is_asked = false;
    return stays || error != 0;
}

} // namespace

line_read (*io_input_hook)(const line_request&) = read_line;
bool (*io_step_aside_hook)() = io_console_step_aside;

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

action sess_queue_input_lines() {
    const std::vector<std::u32string> lines = le_lines_argument();
    (sess_log() ? sess_log()->pending : io_pending_lines).assign(lines.begin(), lines.end());
    if (exec.modes.result_expected) reg.result.set(pock_empty_numeric());
    return action::act_none;
}

// The echo of script lines before, ¯1 where none runs; and a new one, with ⍺ in front of the lines.
action io_script_echo_ibeam() {
    constexpr std::size_t longest_prefix = 255;
    reg.result.set(pock_from_int(io.script ? io.echo : -1));
    if (!io.script) return action::act_none;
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
    if (!reads_script()) stream.at_fresh_line();
    if (read.status == line_status::late || read.status == line_status::again) stream.line_in_use(); // no line end came
    if (read.status == line_status::line) {
        trans_log_line(std::u32string_view(read.text).substr(std::min(asked.prompt.size(), read.text.size())));
        stream.tell(&session_face::accepted, std::u32string_view(read.text));
    }
    stream.tell(&session_face::asks, prompt_kind::nothing);
    if (read.status == line_status::none && !io_input_redirected()) io_write(U"\n"); // what comes next begins a line
    return read;
}

input_code io_read_input_line(bool commands) {
    const std::u32string offered = std::exchange(line_to_correct, {});
    const session_stream::bare_line bare = reads_script() ? session_stream::bare_line{} : io_stream().take_bare_line();
    line_request asked{bare.before, bare.after, 0};
    if (commands) {
        asked = {io.no_prompt ? std::u32string_view() : session_prompt, offered};
        asked.may_pause = true;
        asked.kind = asked_by_program ? prompt_kind::evaluated_input : prompt_kind::line;
    } else {
        asked.remember = false;
        asked.kind = prompt_kind::character_input;
        if (!io_input_redirected() && quad_rtl() > 0) asked.seconds = quad_rtl();
    }
    line_read read = io_ask(asked);
    if (read.status == line_status::late) err_signal(err::timeout);
    if (read.status == line_status::paused) return input_code::paused;
    if (read.status == line_status::none) return input_code::none;
    if (read.status == line_status::again) return input_code::again;
    line_is_followed = read.is_followed;
    std::u32string& text = read.text;
    if (commands) {
        text.erase(text.begin(), std::ranges::find_if_not(text, tok_is_blank));
        if (!text.empty() && (text[0] == U')' || text[0] == U']')) {
            if (text.size() > longest_command) err_signal(err::input_interrupt);
            if (text[0] == U')') {
                io_command_line = std::move(text);
                return input_code::command;
            }
            text = rewrite_user_command(text);
        }
    }
    const bool empty = text.empty();
    reg.right.set(pock_from_u32str(text));
    return empty ? input_code::empty : input_code::line;
}

namespace {

bool holds_value(std::u32string_view name) {
    const symtab_entry* const entry = sym_lookup(utf16_from_utf32(name), insert::no);
    const name_class kind = entry ? ns_class_seen(entry) : name_class::undefined;
    return kind == name_class::variable || kind == name_class::space;
}

// It stands before ←, alone or with others. A function there would be called, so those must have values.
bool is_assigned(std::u32string_view name, std::u32string_view rest) {
    const std::u32string_view others = rest.substr(0, rest.find(U'←'));
    const auto names_or_path = [](char32_t c) {
        return trans_is_name_char(c, name_dots::separate) || c == U' ' || c == U'.' || c == U'#' || c == U')';
    };
    if (others.size() == rest.size()) return false;
    return others.find_first_not_of(U' ') == others.npos ||
           (std::ranges::all_of(others, names_or_path) && holds_value(name));
}

// A short line that erases names or gives them other constants: it gets room even in a full workspace.
bool only_frees_memory(std::u32string_view line) {
    constexpr std::size_t longest = 1000;
    constexpr std::u32string_view harmless = U" \t0123456789¯.⍬,↑⍪⊂()←⋄#¨";
    if (line.size() > longest) return false;
    for (std::size_t at = 0; at < line.size() && line[at] != U'⍝';) {
        const char32_t c = line[at++];
        if (harmless.find(c) != harmless.npos) continue;
        if (c == U'\'') {
            at = std::min(line.find(c, at), line.size() - 1) + 1;
            continue;
        }
        const bool is_system_name = c == U'⎕';
        if (!is_system_name) --at;
        const std::size_t start = at;
        while (at < line.size() && trans_is_name_char(line[at], name_dots::separate)) ++at;
        const bool is_eraser = at - start == 2 && (line[start] | 32) == U'e' && (line[start + 1] | 32) == U'x';
        const bool frees =
            is_system_name ? is_eraser : at > start && is_assigned(line.substr(start, at - start), line.substr(at));
        if (!frees) return false;
    }
    return true;
}

// Destructors and triggers that a command has left run before the next prompt.
bool needs_session_loop(after_command next) {
    return next == after_command::session_loop || reg.pending_destructors || reg.pending_triggers;
}

// Where nobody types, an interrupt that comes between two lines ends them, too.
void meet_interrupt() {
    if (ws_interrupt_pending && !io.exit_requested && io.quit_on_input_error && io_input_redirected())
        io_line_failed(err::interrupt);
}

after_command run_command() {
    if (io.script) io_end_pending_line();
    ws_interrupts_armed = true;
    const after_command next = cmd_interpret_line();
    ws_interrupts_armed = false;
    meet_interrupt();
    ws_interrupt_pending = false; // Ctrl+C was meant for the command
    if (next == after_command::refused && io.script) io_line_failed();
    return next;
}

// The next thing that is typed. Ctrl+C ends a wait, and is seen by the caller.
input_code read_typed_line() {
    for (;;)
        if (const input_code code = io_read_input_line(true); code != input_code::again || ws_interrupt_pending)
            return code;
}

} // namespace

line_asked io_read_next_line(bool evaluated_input) {
    if (std::exchange(asked_by_program, evaluated_input) != evaluated_input) io_stream().take_prompt_away();
    le_forget_block();
    if (!io.script && !sess_log() && io_console_is_there()) trans_set_up_terminal();
    for (;; si_forget_followed_line()) {
        if (io.exit_requested && !user_stays()) {
            le_keep_open_definition();
            io_force_end();
        }
        io.exit_requested = false;
        trap_spares_interrupts = false;
        if (const auto next = cmd_run_posted ? cmd_run_posted() : std::nullopt) {
            if (needs_session_loop(*next)) return line_asked::start_again;
            continue;
        }
        if (!io_stream().prompt_stands()) {
            if (!reads_script()) io_end_pending_line();
            if (evaluated_input) io_write(U"⎕:\n");
            if (!io.no_prompt) io_write(session_prompt);
        }
        switch (read_typed_line()) {
        case input_code::none: io_end_pending_line(); return line_asked::none;
        case input_code::paused: return line_asked::paused;
        case input_code::command:
            if (needs_session_loop(run_command())) return line_asked::start_again;
            continue;
        case input_code::again: // Ctrl+C: the session gives a new prompt
            meet_interrupt();
            ws_interrupt_pending = false;
            if (evaluated_input) return line_asked::interrupted;
            continue;
        case input_code::empty: continue;
        case input_code::line: break;
        }
        if (le_start(line_is_followed)) continue;
        const bool frees_memory = only_frees_memory(pock_to_u32(reg.right.get()));
        const int failure = io_tokenise_input_line();
        if (failure == 0) {
            if (frees_memory) evt_set_trap_room(true);
            return line_asked::ready;
        }
        {
            const error_output report;
            io_write(U"too many names\n");
        }
        io_line_failed();
        line_to_correct = pock_to_u32(reg.right.get());
    }
}

action io_assign_system_name(unsigned code) {
    if (code == sysvar::quad) {
        temp_entry value;
        value.share(reg.right.value);
        const action shown = io_display_value();
        reg.right.take(value);
        return shown;
    }
    if (code == sysvar::quote_quad) {
        io_write_bare(reg.right);
        return action::act_none;
    }
    sysfn_sysvar_assign(code);
    return action::act_none;
}

void io_read_character_input() {
    temp_entry waiting; // what stands to the right of ⍞, while the line is read into its register
    std::swap<slot>(waiting, reg.right);
    asked_by_program = true;
    input_code code;
    do {
        code = io_read_input_line(false);
        if (ws_interrupt_pending) {
            ws_interrupt_pending = false;
            err_signal(err::input_interrupt);
        }
    } while (code == input_code::again);
    if (code == input_code::none) {
        if (io.script || io.nobody_types) err_signal(err::eof_interrupt);
        io_force_end();
    }
    reg.result.take(reg.right);
    std::swap<slot>(waiting, reg.right);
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

} // namespace

void io_line_failed(std::uint32_t error) {
    const bool is_line_of_script = io.script && !thr_fails_unseen(); // and no thread that it has started
    if (!io.script || is_line_of_script) drop_lines_that_wait();
    const bool is_interrupted = err_is_interrupt(error) || error == err::input_interrupt;
    if (rt_host_options & ZALVOR_ENDS_WHEN_DONE) rt_exit_code = exit_after_error;
    const bool ends = io.exit_requested && !rt_user_stays;
    if (ends) tell_of_end();
    if (!ends && !io.end_on_failing_line && !(io.quit_on_input_error && io_input_redirected())) {
        if (is_line_of_script) io_end_pending_line();
        return;
    }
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
