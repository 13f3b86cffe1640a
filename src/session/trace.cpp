/*
 * Writes a traced value or branch target behind the name and line of the function at the front
 * level of the stack.
 */
#include "session/trace.h"

#include "session/io.h"
#include "spaces/siwalk.h"
#include "spaces/space.h"

namespace zalvor {

namespace {

void show_place() {
    const si_level level = si_levels().front();
    io_end_pending_line();
    io_write(si_function_name(si_function_of(level.frame)));
    io_write("[" + std::to_string(level.line) + "] ");
}

} // namespace

void io_show_trace(slot& value) {
    show_place();
    if (value.empty()) return io_write("\n");
    // The value is displayed from reg.right, so what the register held is kept by a reference of
    // its own and put back afterwards.
    temp_entry kept{pock_share(reg.right.value)};
    reg.right.share(value.value);
    (void)io_display_value(0); // arrays are shown at once
    reg.right.take(kept);
}

void io_show_trace_branch(std::int64_t target) {
    show_place();
    io_write("→" + std::to_string(target) + "\n");
}

} // namespace zalvor
