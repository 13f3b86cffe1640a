// System names without arguments whose value is made here: constants, clocks, what the session knows of itself.
#include "classes/oo_core.h"
#include "codes/err.h"
#include "codes/handlers.h"
#include "core/errors/dmx.h"
#include "memory/compact.h"
#include "memory/constants.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "platform/process.h"
#include "platform/terminal.h"
#include "runtime/clocks.h"
#include "runtime/settings/settings.h"
#include "session/commands/command.h"
#include "session/io.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadavu.h"
#include "spaces/sysvars/quadvar.h"
#include "spaces/thread.h"
#include "system/sysfns.h"

#include <algorithm>
#include <cmath>

namespace zalvor {

action sysfn_alphabet() { return give(ws_constant(constant::alphabet)); }
action sysfn_digits() { return give(ws_constant(constant::digits)); }
action sysfn_null() { return give(ws_constant(constant::empty_reference)); }
// The register keeps its own reference to the space, so the result needs another.
action sysfn_this() { return give(pock_share(reg.current_space)); }
action sysfn_file_system_available() { return give(pock_bool_one()); }
action sysfn_error_number() { return give(pock_from_int(std::int32_t(err_number()))); }
action sysfn_thread_number() { return give(pock_from_u64(thr_running()->number)); }
action sysfn_account_name() { return give(pock_from_utf8(os_user_name())); }

action sysfn_atomic_vector() {
    const avu_tables table;
    char32_t all[256];
    // The counter is wider than a byte: a byte could never reach 256, and the loop would not end.
    for (unsigned i = 0; i < std::size(all); ++i) all[i] = table[std::uint8_t(i)];
    // The length is given explicitly, so a character with code 0 would not cut the text short.
    return give(pock_from_u32str({all, std::size(all)}));
}

action sysfn_underscored_alphabet() { // by tradition these places hold a second alphabet
    constexpr unsigned first = 97, count = 26;
    const avu_tables table;
    std::u32string letters;
    // Takes places 97 to 122 of the table, whatever characters stand there.
    for (unsigned i = first; i < first + count; ++i) letters += table[std::uint8_t(i)];
    temp_entry text{pock_from_u32str(letters)};
    pock_squeeze_slot(text);
    return give(text.give());
}

action sysfn_clear() {
    // Pending output goes out first; the clearing itself is left to whoever receives the action.
    io_flush();
    return action::act_clear_ws;
}

action sysfn_accounting() {
    // Times are in milliseconds, rounded to whole ones. As floats they can pass 2147483647, which
    // a 32-bit integer would reach after about 24.8 days.
    const double times[] = {double(cfg_get_int("APLNID", 0)), std::nearbyint(rt_thread_cpu_ms()),
                            std::nearbyint(rt_elapsed_ms()), std::nearbyint(io_keying_ms())};
    return give(pock_from_vector(element_type::float64, times, std::size(times)));
}

action sysfn_terminal_controls() {
    char16_t controls[] = {u'\b', u'\n', u'\r'};
    // Backspace stays first. Below migration level 3 the order is line feed, carriage return; from
    // 3 on it is the reverse.
    if (quad_ml() >= 3) std::swap(controls[1], controls[2]);
    const std::string text(std::begin(controls), std::end(controls));
    return give(pock_from_bytes(text));
}

action sysfn_diagnostic_message() {
    // Without a recorded error there is no text to build, and the answer is an empty vector.
    if (reg.error_location.empty()) return give(pock_empty_numeric());
    return give(io_error_record_text(reg.error_location, dmx_latest_error_text()));
}

action sysfn_workspace_available() {
    err_guard(oo_forget_latest_instances); // a full workspace has no room for that
    ws_compact();
    // Measured after compaction, and before the result itself takes up any room.
    const double room = double(ws_room());
    const ws_reserve own; // a full workspace can still say so
    return give(pock_from_float(room));
}

action sysfn_screen_size() {
    // When output goes to a file or a pipe there is no screen, and the answer is 0 0. Rows come
    // before columns: 24 80.
    const terminal_size size = os_is_terminal(standard_output) ? os_terminal_size() : terminal_size{0, 0};
    const std::int32_t both[] = {size.rows, size.columns};
    return give(pock_from_vector(element_type::int32, both, std::size(both)));
}

action sysfn_off() {
    // If leaving is refused, the interrupt is signalled before anything is ended, and the session
    // goes on.
    if (!ed_may_leave_workspace(way_out::end)) err_signal(err::interrupt);
    cmd_end_session(reg.left.value); // where exec_niladic_name has put what stands to the right of ⎕OFF
    return action::act_none;
}

} // namespace zalvor
