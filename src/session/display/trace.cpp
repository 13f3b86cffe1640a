// What is shown of a line that ⎕TRACE has marked: its place and its value, as in `f[1]  5`, or `f[2]  →0` of a branch.
#include "core/functions/siwalk.h"
#include "memory/values/pockutil.h"
#include "session/display/disp.h"
#include "session/error_output.h"
#include "session/io.h"

namespace zalvor {

namespace {

std::u16string place(const si_level& level) {
    const std::string line = "[" + std::to_string(level.line) + "]";
    return si_function_name(level.function) + std::u16string(line.begin(), line.end());
}

void show(held value) { // takes over the reference
    temp_entry shown{value}, kept;
    const si_level level = si_levels(1).front();
    const std::u16string line = place(level); // its function moves as soon as anything is allocated
    if (disp_shown_by_program && disp_shown_by_program({shown, line, level.line})) return;
    kept.take(reg.right);
    reg.right.set(pock_new(element_type::nested, 1, 2));
    const held text = pock_from_wstr(line);
    reg.right->items()[0] = text;
    reg.right->items()[1] = shown.give();
    const error_output report; // as shells do: it is no part of a script's data
    disp_format_array(disp_mode::trace);
    reg.right.take(kept);
}

} // namespace

void io_show_trace(slot& value) { show(value.empty() ? pock_empty_text() : pock_share(value.value)); }

void io_show_trace_branch(std::int64_t target) { show(pock_from_utf8("→" + std::to_string(target))); }

} // namespace zalvor
