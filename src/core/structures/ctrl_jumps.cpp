#include "core/structures/ctrl_jumps.h"

#include "core/exec.h"
#include "core/safepoint.h"
#include "core/statements.h"
#include "core/structures/ctrl_places.h"
#include "core/structures/ctrl_statement.h"
#include "core/watch/monitor.h"
#include "memory/heap/memory1.h"

namespace zalvor {

namespace {

// The statements of a line are counted from its last one.
unsigned statement_with(const statement_frame* list, word offset) {
    unsigned i = 0;
    while (i + 1 < list->statements() && list->separators[i + 1] > offset) ++i;
    return i;
}

// Within the statements of the line under way: false when the one after the target is on the next line.
bool jump_in_list(word target, ctrl_landing how, action& go) {
    const unsigned index = statement_with(si_top<statement_frame>(), target);
    if (how == ctrl_landing::past && index == 0) return false;
    const unsigned next = how == ctrl_landing::past ? index - 1 : index;
    const bool back = next >= si_top<statement_frame>()->remaining;
    go = si_run_statement(next);
    if (back) go = exec_safe_point(go);
    return true;
}

void leave_line(word next) {
    if (si_statements_on_top()) si_drop_top();
    context_frame* const call = function_frame();
    si_monitor_stop(call, monitored::line);
    call->line = next;
}

// A jump past an :Else chooses its clause, and that begins with the line, too.
bool begins_line(code_pocket* code, word target, ctrl_landing how) {
    const bool chooses = how == ctrl_landing::at || keyword_at(target) == control::else_;
    return chooses && ctrl_place_of(code, target).statement == 1;
}

} // namespace

action ctrl_jump(word target, ctrl_landing how) {
    no_value();
    action go{};
    if (reg.code->kind() != pocket_class::code) { // a session line or an executed text
        if (si_statements_on_top()) {
            if (jump_in_list(target, how, go)) return go;
            si_top<statement_frame>()->remaining = 0;
        }
        // Lines run from right to left: at the left end, this one is over.
        token_pointer() = const_cast<std::uint8_t*>(code_bytes()) + first_token_offset;
        return action::act_start_line;
    }
    const auto code = reg.code.value.as<code_pocket>();
    unsigned line = exec_line_of_offset(code, target);
    const std::uint8_t* start = code->at(code->lines()[line].offset());
    // A direct function's line that leaves braces open ends in a line_end. Its second link, start[-6] and start[-5],
    // leads to the line that closes them: see ctrl_link_open_lines.
    if (how == ctrl_landing::past && *start == token::control && start[-1] == control::line_end)
        line = exec_line_of_offset(code, word(start[-6]) << 8 | start[-5]);
    if (*start == token::separator) {
        const bool is_under_way = si_statements_on_top() && function_frame()->line == line;
        if (!is_under_way && begins_line(code, target, how)) {
            exec.modes.entered_by_jump |= how == ctrl_landing::past;
            leave_line(line);
            return action::act_run_line;
        }
        if (!is_under_way) {
            const ws_uninterrupted whole;
            leave_line(line);
            token_pointer() = code->at(code->lines()[line].offset());
            si_open_statement_list();
        }
        if (jump_in_list(target, how, go)) return go;
        how = ctrl_landing::past;
    }
    leave_line(line + (how == ctrl_landing::past));
    return action::act_run_line;
}

action ctrl_jump_past(word target) { return ctrl_jump(target, ctrl_landing::past); }

action ctrl_enter_clause(word marker) { // behind the marker that ends the clause before
    exec.modes.entered_by_jump = 1;
    return ctrl_jump(marker, ctrl_landing::at);
}

action ctrl_go_to(ctrl_destination to) {
    if (to.keyword == 0) err_signal(err::nonce);
    return to.how == ctrl_landing::in_clause ? ctrl_enter_clause(to.keyword) : ctrl_jump(to.keyword, to.how);
}

} // namespace zalvor
