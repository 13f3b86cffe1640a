// Commands about what is running: the state indicator, threads, the end of the session.
#include "codes/err.h"
#include "core/exec.h"
#include "core/siwalk.h"
#include "memory/heap/compact.h"
#include "memory/values/items.h"
#include "runtime/exits.h"
#include "runtime/settings/cmdline.h"
#include "session/commands/command.h"
#include "session/io.h"
#include "spaces/stack.h"
#include "spaces/thread.h"
#include "zalvor.h"

namespace zalvor {

namespace {

after_command list_stack(std::u32string_view arguments, bool with_names) {
    std::u32string text(arguments);
    cmd_option thread{"tid", cmd_option::number};
    std::int32_t count = 0;
    if (!cmd_parse_options(text, {&thread})) return after_command::next_line;
    const count_given given = cmd_parse_count(text, count);
    if (given == count_given::fault) return after_command::next_line;
    if (thread.seen && word(thread.value) != thr_running()->number)
        io_write(U"invalid tid specified\n");
    else
        si_list(with_names, given == count_given::yes ? unsigned(std::max(count, 0)) : ~0u);
    return after_command::next_line;
}

// The frame that stays on top when n levels go; null when there are fewer.
si_frame* frame_below_levels(std::int32_t n) {
    const auto levels = si_levels();
    if (n < 0 || std::size_t(n) > levels.size()) return nullptr;
    if (std::size_t(n) == levels.size()) return cut_everything;
    return n == 0 ? si_top() : levels[std::size_t(n)].frame;
}

} // namespace

after_command cmd_si(std::u32string_view text) { return list_stack(text, false); }
after_command cmd_sinl(std::u32string_view text) { return list_stack(text, true); }

after_command cmd_reset(std::u32string_view text) {
    std::int32_t count = 0;
    switch (cmd_parse_count(text, count)) {
    case count_given::fault: return after_command::next_line;
    case count_given::no:
        si_cut_back_to(cut_everything);
        ws_compact();
        return after_command::session_loop;
    case count_given::yes: break;
    }
    si_frame* target = frame_below_levels(count);
    if (!target) {
        io_write(U"too many levels specified\n");
        return after_command::next_line;
    }
    si_cut_back_to(target);
    si_unwind_to_suspension(false);
    return after_command::session_loop;
}

after_command cmd_tid(std::u32string_view text) {
    std::int32_t number = 0;
    const count_given given = cmd_parse_count(text, number);
    if (given == count_given::fault) return after_command::next_line;
    io_write(given == count_given::yes ? "Can't switch, this thread is " : "is ");
    io_write(std::to_string(thr_running()->number) + "\n");
    return after_command::next_line;
}

after_command cmd_holds(std::u32string_view) { return after_command::next_line; } // one thread: nothing to wait for

after_command cmd_off(std::u32string_view) {
    if (rt_host_options & ZALVOR_OFF_ENDS_SESSION) err_signal(err::quit);
    return after_command::next_line;
}

void cmd_end_session(held code) {
    if (!(rt_host_options & ZALVOR_OFF_ENDS_SESSION)) return;
    if (code.is_pocket()) {
        if (!code->is_array()) err_signal(err::domain);
        if (code->item_count() != 1) err_signal(err::length);
        rt_exit_code = (pock_require_numeric_singleton(code, 0, 255, 0));
    }
    err_signal(err::quit);
}

} // namespace zalvor
