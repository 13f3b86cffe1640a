#include "session/commands/host_command.h"

#include "codes/messages/general_messages.h"
#include "core/errors/qem.h"
#include "memory/heap/memory1.h"
#include "platform/process.h"
#include "platform/programs/children.h"
#include "platform/terminal.h"
#include "runtime/files/file_io.h"
#include "runtime/files/file_names.h"
#include "runtime/files/native_ties.h"
#include "runtime/settings/remote_start.h"
#include "runtime/text/code_points.h"
#include "runtime/text/utf.h"
#include "runtime/waitwork.h"
#include "session/commands/command.h"
#include "session/display/overstrike.h"
#include "session/error_output.h"
#include "session/io.h"
#include "session/streams/session_stream.h"

#include <algorithm>
#include <array>
#include <functional>
#include <memory>
#include <utility>

namespace zalvor {

namespace {

[[noreturn]] void fail(std::uint32_t message) { err_signal(err::domain, message, {}, nf_os_error_extra()); }

int sysfn_sh_open_pipe(std::u32string_view command, shell_errors errors) {
    std::string line = nf_system_text(command);
    if (const auto prefix = cfg_get_setting("cmd_prefix")) line = *prefix + line + cfg_get_text("cmd_postfix");
    if (errors == shell_errors::with_output) line.insert(0, "exec 2>&1\n");
    const std::string shell = cfg_get_text("COMSPEC");
    io_flush(); // what the command says of its errors comes after what we have said
    return nf_spawn_with_output(line, shell.empty() ? usual_shell : shell);
}

void stop_if_interrupted() {
    if (ws_interrupt_pending) ws_raise_interrupt(err::interrupt);
}

char32_t next_character(const char*& at, const char* end) { // a byte that is no UTF-8 stands for itself
    const char* const first = at;
    if (const char32_t c = rt_utf8_decode(at, end); c <= last_unicode) return c;
    at = first + 1;
    return std::uint8_t(*first);
}

void strike(std::u32string& line, std::size_t column, char32_t c) {
    if (column == line.size()) return line.push_back(c);
    const char32_t combined = sess_overstrike_combine(line[column], c);
    line[column] = combined != 0 ? combined : c;
}

constexpr std::size_t too_long_to_echo = 2048, most_bytes_echoed = 4 * too_long_to_echo;

bool echo_line(host_command& command) { // false: there is none left
    const auto bytes = command.next_line(most_bytes_echoed);
    if (!bytes) return false;
    const std::u32string line = io_compose_line(*bytes);
    if (line.size() >= too_long_to_echo || bytes->size() > most_bytes_echoed)
        err_signal(err::limit, why::output_truncated_line_too_long);
    io_write(line + U'\n');
    return true;
}

// Windows live on, and other programs are answered; threads would write between the lines of the shell.
void run_interactive_shell() {
    if (vimo_is_spawned() || sess_log()) return io_write(U"Feature disabled in this environment\n");
    io_flush();
    os_terminal_restore();
    const int shell = os_start_child({usual_shell, "-i"}, {standard_input, standard_output, standard_error});
    if (const open_file end = os_watch_process(shell))
        while (rt_wait_for_work(std::array{int(end)}, -1) != 0) {
        }
    os_wait_process(shell);
}

std::unique_ptr<host_command> start_echo(std::u32string_view text) {
    return std::make_unique<host_command>(text, sess_log() ? shell_errors::with_output : shell_errors::as_ours);
}

std::optional<wait_for> echo_what_has_come(host_command& command) {
    const int awaited = command.read_without_waiting();
    while (command.has_line(most_bytes_echoed)) echo_line(command);
    if (awaited < 0) return {};
    return wait_for{.descriptor = awaited};
}

void end_echo(host_command& command) {
    constexpr int not_found = 127;
    while (echo_line(command)) {
    }
    if (command.exit_code() == not_found) err_signal(err::domain, why::command_interpreter_failed_to_execute);
}

// The command that was typed at a prompt. It goes when it fails, and that is told in a line of its own.
struct typed_command {
    std::unique_ptr<host_command> runs;

    void guard(const std::function<void()>& step) {
        try {
            step();
        } catch (const apl_error& error) {
            if (error.number != err::domain && error.number != err::limit) throw;
            runs.reset();
            const error_output report;
            io_write(dmx_message_text(error.message, {}) + u'\n');
        }
    }
    std::optional<wait_for> go_on() {
        std::optional<wait_for> next;
        guard([&] { next = echo_what_has_come(*runs); });
        return next;
    }
    void finish() {
        if (runs) guard([&] { end_echo(*runs); });
    }
};
std::shared_ptr<typed_command> begun;

// At the prompt others have their turns meanwhile. Whoever wants to have the output has to wait for it.
after_command run_command(std::u32string_view text) {
    const auto typed = std::make_shared<typed_command>();
    typed->guard([&] { typed->runs = start_echo(text); });
    if (!typed->runs) return after_command::next_line;
    if (&io_stream() == &io_session_stream()) {
        begun = typed;
        return after_command::session_loop;
    }
    typed->finish();
    return after_command::next_line;
}

} // namespace

host_command::host_command(std::u32string_view command, shell_errors errors)
    : output_(sysfn_sh_open_pipe(command, errors)) {
    if (!output_) fail(why::command_interpreter_failed_to_start);
}

host_command::~host_command() { nf_end_child(output_); }

bool host_command::read_more() {
    char piece[64 * 1024];
    bytes_.erase(0, line_start_); // what has been told
    searched_ -= std::exchange(line_start_, 0);
    io_flush(); // whoever watches sees each line as it comes
    for (;;) {
        stop_if_interrupted();
        const stream_answer answer = os_read_stream(output_, piece, sizeof piece);
        if (answer.status == stream_status::interrupted) continue;
        if (answer.status == stream_status::failed) fail(why::command_interpreter_failed_to_execute);
        bytes_.append(piece, answer.bytes);
        return answer.status == stream_status::data;
    }
}

bool host_command::has_line(std::size_t most) {
    const std::size_t end = bytes_.find('\n', searched_);
    searched_ = std::min(end, bytes_.size());
    return end != bytes_.npos || searched_ - line_start_ > most;
}

std::optional<std::string_view> host_command::next_line(std::size_t most) {
    bool is_last = false;
    while (!is_last && !has_line(most)) is_last = !read_more();
    const auto line = std::string_view(bytes_).substr(line_start_, searched_ - line_start_);
    if (is_last && line.find_first_not_of('\r') == line.npos) return {};
    line_start_ = searched_ = std::min(searched_ + 1, bytes_.size());
    return line;
}

int host_command::read_without_waiting() {
    const auto has_news = [](int descriptor) { return os_wait_readable(std::array{descriptor}, 0) == 0; };
    if (!all_has_come_ && has_news(output_)) all_has_come_ = !read_more();
    if (!all_has_come_) return output_;
    if (!end_) end_ = nf_watch_child(output_);
    return end_ && !has_news(end_) ? int(end_) : -1;
}

int host_command::exit_code() {
    do stop_if_interrupted();
    while (!nf_await_child(output_));
    const int code = nf_wait_child(output_);
    stop_if_interrupted(); // Ctrl+C on a terminal reaches the command too, which may be the first to end
    if (code < 0) fail(why::command_interpreter_failed_to_execute);
    return code;
}

bool io_is_plain_line(std::string_view bytes) {
    bool plain = true;
    for (const char byte : bytes) plain &= std::int8_t(byte) >= ' ';
    return plain;
}

std::u32string io_compose_line(std::string_view bytes) {
    constexpr std::size_t tab_stop = 8;
    std::u32string line;
    std::size_t column = 0;
    for (const char *at = bytes.data(), *const end = at + bytes.size(); at != end;)
        switch (const char32_t c = next_character(at, end)) {
        case U'\r': break;
        case U'\b': column -= column > 0; break;
        case U'\t':
            column += tab_stop - column % tab_stop;
            if (line.size() < column) line.resize(column, U' ');
            break;
        default: strike(line, column++, c < U' ' ? U'⌷' : c);
        }
    return line;
}

thr_steps sysfn_sh_echo(std::u32string_view text) {
    const std::shared_ptr<host_command> command = start_echo(text);
    return {[=] { return echo_what_has_come(*command); },
            [=] {
                end_echo(*command);
                return action::act_none;
            }};
}

action cmd_go_on_with_host() {
    if (!begun) return action::act_none;
    exec.running = true;
    const auto typed = std::exchange(begun, nullptr);
    return thr_go_in_steps({[=] { return typed->go_on(); },
                            [=] {
                                typed->finish();
                                return action::act_return_to_session;
                            }});
}

after_command cmd_host(std::u32string_view text) {
    const std::size_t start = text.find_first_not_of(U' ');
    if (start == text.npos)
        run_interactive_shell();
    else if (text.find(U'⌷') != text.npos)
        io_write(U"unacceptable char\n");
    else
        return run_command(text.substr(start));
    return after_command::next_line;
}

} // namespace zalvor
