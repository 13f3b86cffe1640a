/*
 * Queues posted commands and runs them in order, one for each call of the cmd_run_posted hook.
 * Loading and saving a session call their routines directly; the others become a command line that
 * is echoed and interpreted as if it had been typed.
 */
#include "ide/frame/posted_commands.h"

#include "core/threads/focus.h"
#include "files/workspace/wsload.h"
#include "files/workspace/wssave.h"
#include "runtime/file_names.h"
#include "session/commands/command.h"
#include "session/io.h"

#include <deque>
#include <utility>

namespace zalvor {

namespace {

std::deque<posted_command> waiting;

constexpr std::u32string_view words[] = {U"CLEAR", U"LOAD", U"XLOAD", U"SAVE",  U"COPY",     U"PCOPY",
                                         U"DROP",  U"WSID", U"CS",    U"RESET", U"CONTINUE", U"OFF"};

// In quotes, with those of its own doubled, every name is one argument.
std::u32string as_argument(std::u32string_view name) {
    // No name gives no argument at all, not an empty pair of quotes; a"b becomes "a""b" after a
    // space.
    if (name.empty()) return {};
    std::u32string quoted = U" \"";
    for (const char32_t c : name) quoted.append(c == U'"' ? 2 : 1, c);
    return quoted + U'"';
}

after_command run_next() {
    const posted_command command = std::move(waiting.front());
    // Taken off before it runs, so a command that fails is not run a second time.
    waiting.pop_front();
    if (command.what == posted::load_session) {
        err_guard([&] { wsfile_load_session(nf_system_path(command.name)); });
        return after_command::session_loop;
    }
    if (command.what == posted::save_session) {
        err_guard([&] { wsfile_save_session(command.name); });
        return after_command::session_loop;
    }
    const std::u32string argument =
        command.what == posted::change_space ? U" " + command.name : as_argument(command.name);
    io_command_line = U")" + std::u32string(words[int(command.what)]) + argument;
    io_write(io_command_line + U"\n");
    return cmd_interpret_line();
}

std::optional<after_command> swin_run_posted_command() {
    if (waiting.empty()) return {};
    return run_next();
}

} // namespace

void swin_post_command(posted_command command) {
    // The hook is set and the command queued before the wake, so the thread that wakes finds both.
    cmd_run_posted = swin_run_posted_command;
    waiting.push_back(std::move(command));
    thr_wake(thr_focus_thread());
}

} // namespace zalvor
