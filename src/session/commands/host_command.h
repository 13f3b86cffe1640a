// Commands for the operating system's shell, and what they write, line by line.
#pragma once

#include "core/threads/steps.h"
#include "platform/files.h"

#include <optional>
#include <string>
#include <string_view>

namespace zalvor {

enum class shell_errors { as_ours, with_output }; // where its error stream leads

// A command that runs. One that is left before its end, by an error or an interrupt, is ended.
class host_command {
  public:
    explicit host_command(std::u32string_view command,
                          shell_errors errors = shell_errors::as_ours); // DOMAIN ERROR when the shell doesn't start
    ~host_command();

    // The bytes up to the next line end, good until the next call; nothing at the end of the output. A line with more
    // than `most` bytes is cut somewhere after that.
    std::optional<std::string_view> next_line(std::size_t most);
    bool has_line(std::size_t most); // and need not wait for it
    int exit_code();                 // waits for it

    // For whoever has something else to do meanwhile: takes what has come, and gives the descriptor to wait for.
    // Negative: the command has ended, and nothing above takes time any more.
    int read_without_waiting();

  private:
    bool read_more();

    open_file output_, end_;
    bool all_has_come_ = false;
    std::string bytes_;
    std::size_t line_start_ = 0, searched_ = 0; // between the two there is no line end
};

bool io_is_plain_line(std::string_view bytes); // every byte is the character that it shows
// The line as it would stand on a screen: UTF-8 decoded, tabs and backspaces carried out, carriage returns dropped,
// ⌷ for other control characters.
std::u32string io_compose_line(std::string_view bytes);

thr_steps sysfn_sh_echo(std::u32string_view command); // its output goes to the session
action cmd_go_on_with_host();                         // shows the output of a )SH typed here; act_none: none runs

} // namespace zalvor
