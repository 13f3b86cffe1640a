// System commands: lines that begin with a ).
#pragma once

#include <string_view>

namespace zalvor {

void cmd_interpret_line();   // the line in io_command_line
int cmd_run_text(std::u32string_view command);   // 0, or the error that ended it

} // namespace zalvor
