// Commands about what is running: the state indicator, threads, the end of the session.
#include "classes/oo_ctors.h"
#include "classes/script/fix_script.h"
#include "codes/err.h"
#include "codes/handlers.h"
#include "core/exec.h"
#include "core/functions/siwalk.h"
#include "core/threads/focus.h"
#include "core/threads/hold.h"
#include "core/threads/lifetime.h"
#include "core/threads/sync.h"
#include "core/threads/view.h"
#include "memory/compact.h"
#include "memory/heap/memory1.h"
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
    apl_thread* const only = thread.seen ? thr_find(thread_id(thread.value)) : nullptr;
    if (thread.seen && !only) {
        io_write(U"invalid tid specified\n");
        return after_command::next_line;
    }
    const std::vector<std::u16string> lines = thr_si_display(with_names, only);
    std::span<const std::u16string> shown = lines;
    if (given == count_given::yes) {
        const std::size_t most = std::min<std::size_t>(std::abs(std::int64_t(count)), lines.size());
        shown = count < 0 ? shown.last(most) : shown.first(most);
    }
    for (const std::u16string& line : shown) {
        ws_meet_interrupt();
        io_write(line + u"\n");
    }
    return after_command::next_line;
}

// How many of the levels are the running thread's own; those of its ancestors follow.
std::size_t count_own(const std::vector<si_level>& levels) {
    std::size_t count = 0;
    for (const si_frame* frame = si_top(); !si_ends_thread(frame); frame = frame->below())
        count += count < levels.size() && levels[count].frame == frame;
    return count;
}

} // namespace

after_command cmd_si(std::u32string_view text) { return list_stack(text, false); }
after_command cmd_sinl(std::u32string_view text) { return list_stack(text, true); }

bool cmd_external_call_check(const std::string& command) {
    if (sync_cant_messages(command)) return false;
    if (exec.running) io_write("Can't " + command + " when the interpreter has called back into APL code\n");
    return !exec.running;
}

after_command cmd_reset(std::u32string_view text) {
    if (!cmd_external_call_check(")RESET")) return after_command::next_line;
    std::int32_t count = 0;
    switch (cmd_parse_count(text, count)) {
    case count_given::fault: return after_command::next_line;
    case count_given::no:
        thr_remove_all_others();
        si_cut_back_to(cut_everything);
        ws_compact();
        return after_command::session_loop;
    case count_given::yes: break;
    }
    const std::vector<si_level> levels = si_levels();
    const bool counts_who_stay = count < 0;
    const std::int64_t all = std::int64_t(levels.size()), going = counts_who_stay ? all + count : count;
    const std::int64_t own = std::int64_t(count_own(levels));
    if (going < 0 || going > own) {
        io_write(going < 0 || going > all ? "too many levels specified\n" : "partial )RESET cannot cross threads\n");
        return after_command::next_line;
    }
    if (going == own)
        si_cut_back_to(si_base_frame());
    else
        si_cut_back_to(going == 0 ? si_top() : levels[std::size_t(going)].frame);
    si_unwind_to_suspension(false);
    return after_command::session_loop;
}

after_command cmd_tid(std::u32string_view text) {
    std::int32_t number = 0;
    const count_given given = cmd_parse_count(text, number);
    if (given == count_given::fault) return after_command::next_line;
    const bool switched = given == count_given::yes && thr_session_switch(thread_id(number));
    std::string report = given == count_given::yes ? "Can't switch, this thread is " : "is ";
    if (switched) report = "was ";
    io_write(report + std::to_string(thr_current_number()) + "\n");
    return switched ? after_command::session_loop : after_command::next_line;
}

after_command cmd_holds(std::u32string_view) {
    constexpr std::size_t longest_token = 256;
    for (const held_token& token : thr_held_tokens()) {
        io_write(token.text.substr(0, longest_token) + U":");
        for (const thread_id thread : token.threads) io_write("\t" + std::to_string(thread));
        io_write("\n");
    }
    return after_command::next_line;
}

after_command cmd_off(std::u32string_view) {
    if (ed_may_leave_workspace(way_out::end)) cmd_end_session({});
    return after_command::next_line;
}

void cmd_end_session(held code) {
    if (!(rt_host_options & ZALVOR_OFF_ENDS_SESSION)) return;
    if (oo_fixing_class()) {
        io_write(U"Cannot exit when fixing a class\n");
        err_signal(err::domain);
    }
    if (code.is_pocket()) {
        if (!code->is_array()) err_signal(err::domain);
        if (code->item_count() != 1) err_signal(err::length);
        rt_exit_code = (pock_require_numeric_singleton(code, 0, 255, 0));
    }
    oo_destroy_all_instances();
    err_signal(err::quit);
}

} // namespace zalvor
