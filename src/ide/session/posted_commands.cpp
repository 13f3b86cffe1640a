/*
 * Keeps commands chosen in menus and dialogs in a queue and runs one of them each time the prompt
 * asks through the hook cmd_run_posted. Session files are loaded and saved directly, a line of APL
 * is handed on as the first expression, and the rest become the text of a system command for the
 * interpreter. Each command carries the count of interrupts at its posting, which decides whether
 * it is still wanted.
 */
#include "ide/session/posted_commands.h"

#include "core/errors/error_words.h"
#include "core/threads/focus.h"
#include "files/workspace/wsload.h"
#include "files/workspace/wssave.h"
#include "parts/dialogs/message_boxes.h"
#include "runtime/files/file_names.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"
#include "session/commands/command.h"
#include "session/interrupt.h"
#include "session/io.h"
#include "session/log/kept_session.h"
#include "session/text/input_line.h"

#include <deque>
#include <utility>

namespace zalvor {

namespace {

struct waiting_command : posted_command {
    unsigned interrupts; // so far, when it was posted
};
std::deque<waiting_command> waiting;

// The last three kinds have no word here: run_next must return before it looks them up.
constexpr std::u32string_view words[] = { // in the order of `posted`
    U"CLEAR", U"LOAD", U"XLOAD", U"SAVE", U"COPY", U"PCOPY", U"DROP", U"WSID", U"CS", U"RESET", U"CONTINUE", U"OFF"};

// In quotes, with those of its own doubled, every name is one argument.
std::u32string as_argument(std::u32string_view name) {
    // No name gives no argument at all, rather than a pair of quotes. A name a"b becomes "a""b"
    // behind a blank.
    if (name.empty()) return {};
    std::u32string quoted = U" \"";
    for (const char32_t c : name) quoted.append(c == U'"' ? 2 : 1, c);
    return quoted + U'"';
}

// Of a session file; system commands tell of their faults in the log.
void try_with_file(std::u32string_view verb, const std::u32string& file, const std::function<void()>& work) {
    const auto error = dmx_guard(work);
    if (!error || error->number == err::interrupt) return;
    const std::u32string text = U"Could not " + std::u32string(verb) + U":\n\n\"" + file + U"\".\n\n" +
                                utf32_from_utf16(dmx_words_of(*error)) + U"\n\nThe session goes on as it is.";
    dlg_error_box(product_title, text);
}

after_command run_next() {
    // Taken out before it runs, so that a command that fails isn't run again.
    const posted_command command = std::move(waiting.front());
    waiting.pop_front();
    if (command.what == posted::load_session) {
        try_with_file(U"load", command.name, [&] { wsfile_load_session(nf_system_path(command.name)); });
        return after_command::session_loop;
    }
    if (command.what == posted::save_session) {
        try_with_file(U"save", command.name, [&] { wsfile_save_session(command.name); });
        return after_command::session_loop;
    }
    if (command.what == posted::run_line) {
        io_write(std::u32string(std::size_t(sess_prompt_column()), U' ') + command.name + U'\n');
        io_first_expression = command.name;
        return after_command::session_loop;
    }
    // A namespace's name goes without quotes, unlike a file's.
    const std::u32string argument =
        command.what == posted::change_space ? U" " + command.name : as_argument(command.name);
    io_command_line = U")" + std::u32string(words[int(command.what)]) + argument;
    if (command.what == posted::save && !command.name.empty()) io_command_line += U" -force"; // its dialog has asked
    io_write(io_command_line + U"\n");
    const after_command next = cmd_interpret_line();
    sess_saves_log = true; // who wanted to leave without it has stayed
    return next;
}

std::optional<after_command> swin_run_posted_command() {
    const unsigned interrupts = rt_interrupts;
    // Posted at count 3, a command is dropped once an interrupt has made it 4.
    std::erase_if(waiting, [=](const waiting_command& each) { return each.interrupts != interrupts; });
    if (waiting.empty()) return {};
    rt_forget_interrupts(interrupts); // they came before what still waits
    return run_next();
}

} // namespace

void swin_post_command(posted_command command) {
    // The hook is set here, so the prompt has nothing to call until something has been posted.
    cmd_run_posted = swin_run_posted_command;
    waiting.push_back({std::move(command), rt_interrupts});
    thr_wake_for_user();
}

} // namespace zalvor
