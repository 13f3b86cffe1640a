// The table of system commands and what runs them.
#include "codes/err.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"
#include "session/commands/command.h"
#include "session/error_output.h"
#include "session/io.h"
#include "session/streams/session_stream.h"

#include <algorithm>
#include <iterator>

namespace zalvor {

#define COMMAND(name, routine, completed_by) after_command routine(std::u32string_view text);
#include "session/commands/commands.inc"
#undef COMMAND

namespace {

struct command_row {
    std::u32string_view name;
    command_handler run;
};
constexpr command_row commands[] = {
#define COMMAND(name, routine, completed_by) {U"" #name, routine},
#include "session/commands/commands.inc"
#undef COMMAND
};

std::u32string_view without_comment(std::u32string_view text) {
    bool quoted = false;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == U'"') quoted = !quoted;
        if (text[i] == U'⍝' && !quoted) return text.substr(0, i);
    }
    return text;
}

} // namespace

after_command cmd_interpret_line() {
    const std::u32string line = std::exchange(io_command_line, {});
    const std::size_t end = std::min(line.find(U' '), line.size());
    std::u32string word = line.substr(1, end - 1);
    for (char32_t& c : word)
        if (c >= U'a' && c <= U'z') c -= 32;
    const auto row =
        std::find_if(std::begin(commands), std::end(commands), [&](const command_row& r) { return r.name == word; });
    if (row == std::end(commands)) {
        const error_output report;
        io_write(U"Incorrect command\n");
        return after_command::refused;
    }
    return row->run(without_comment(std::u32string_view(line).substr(end)));
}

// In a script, what a refused command says goes to the standard error.
after_command cmd_run_reporting(const std::function<after_command()>& run) {
    if (!io.script) return run();
    std::u32string said;
    const after_command next = [&] {
        const captured_output output;
        const after_command then = run();
        said = output.text();
        return then;
    }();
    std::optional<error_output> report;
    if (next == after_command::refused) report.emplace();
    io_write(said);
    return next;
}

std::uint32_t cmd_run_text(std::u32string_view command) {
    io_command_line = command;
    return err_guard([] { (void)cmd_interpret_line(); });
}

held cmd_capture_output(std::u32string_view command) {
    const captured_output output;
    if (cmd_run_text(command)) err_signal(err::domain);
    return pock_from_u32str(output.text());
}

held cmd_name_list() {
    temp_entry names{pock_new(element_type::nested, 1, std::size(commands))};
    for (std::size_t i = 0; i < std::size(commands); ++i) {
        const held name = pock_from_wstr(u")" + utf16_from_utf32(commands[i].name));
        names->items()[i] = name;
    }
    return names.give();
}

} // namespace zalvor
