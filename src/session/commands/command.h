// System commands: lines that begin with a ). They answer bad arguments with a fixed text, never with an APL error.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace zalvor {

// What follows a command: the next line, or the session loop from its start because the stack or workspace changed. A
// script ends when one on which its further lines rely was refused.
enum class after_command { next_line, session_loop, refused };
after_command cmd_interpret_line();                      // the line in io_command_line
std::uint32_t cmd_run_text(std::u32string_view command); // 0, or the error that ended it
held cmd_capture_output(std::u32string_view command);    // what it writes, as a character vector
held cmd_name_list();

// A command that was chosen in a window and has waited for the prompt. Nothing: none waits.
inline std::optional<after_command> (*cmd_run_posted)() = nullptr;

// Runs a command. If a script's command is refused, what it says goes to the standard error.
after_command cmd_run_reporting(const std::function<after_command()>& run);

// Arguments.
struct cmd_option {
    enum kind : std::uint8_t { flag, number, text };
    std::string_view name; // without the minus, lower case
    kind takes;
    bool seen = false;
    std::int32_t value = 0;
    std::u32string words{};
};
// Fills the options and takes them out of the text. False after a report of what is wrong.
bool cmd_parse_options(std::u32string& text, std::initializer_list<cmd_option*> options);
enum class count_given { fault = 0, yes = 1, no = 2 };
count_given cmd_parse_count(std::u32string_view text, std::int32_t& count);
bool cmd_get_argument_name(std::u32string_view text, std::u32string& name); // false after a report
action cmd_options_ibeam(), cmd_count_ibeam();                              // what the two parsers make of a text

// False after a report: neither workspace nor stack can go from under native code or a function that runs the command.
bool cmd_external_call_check(const std::string& command);

// Columns of names, each as wide as a multiple of 8.
class io_list_output {
    std::size_t indent_, width_, column_ = 0;

  public:
    explicit io_list_output(std::size_t indent = 0);
    ~io_list_output(); // ends the line
    void add(std::u32string_view text);
};

// The routine of a command stands in the module of what it is about, and its row in commands.inc. The text is what
// follows the command word.
using command_handler = after_command (*)(std::u32string_view text);

after_command cmd_erase(std::u32string_view names);
after_command cmd_list_sorted(std::vector<std::u16string> names, std::u32string_view from_letter);

// False after a report. run: its ⎕LX, or the statement that saved it, when the session loop is entered next.
bool cmd_load_workspace(std::u32string_view name, bool run, bool announce = true);
void cmd_save_unasked(); // as CONTINUE, or beside it: what another session has saved stays

// As )SAVE does, with its report; false: it was refused. force: whatever the file is by now.
bool cmd_save_workspace(std::u32string_view name, bool force);
std::u32string cmd_workspace_file(); // whole, as )SAVE alone writes it; empty: the workspace has no name
std::u32string cmd_continue_file();  // that of )CONTINUE

void cmd_end_session(held code); // ⎕OFF: empty, or one whole number from 0 to 255

} // namespace zalvor
