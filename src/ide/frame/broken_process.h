// When a session with a window breaks, its user hears of it and chooses what to keep. The broken process can show
// nothing any more: it starts the program anew with its report in a file, and the answer is that one's exit code.
#pragma once

#include <string>

namespace zalvor {

namespace fatal_option { // known outside
constexpr int core_file = 16, pass_exception = 32, trappable_error = 64, process_dump = 128;
}

enum class broken_by { own_check, exception, native_function };

// In the broken process. The report is a file: a text, a form feed, and the stack. Without a window, or when nobody
// answers, the usual options.
int fatal_choose_options(const std::string& report, broken_by cause);

// In the new one: if it was started for that, it shows the report, and ends with the answer.
void fatal_show_report();

} // namespace zalvor
