// Direct functions run inside the line that holds their braces: the control tokens between their statements come here
// to learn what runs next.
#include "core/functions/dfn.h"

#include "codes/err.h"
#include "core/doors/bytecode.h"
#include "core/doors/dfn_compile.h"
#include "core/functions/profile.h"
#include "core/functions/stepping.h"
#include "core/parse.h"
#include "core/safepoint.h"
#include "core/statements.h"
#include "core/structures/ctrl.h"
#include "core/structures/ctrl_traps.h"
#include "memory/heap/memory1.h"
#include "memory/values/acc.h"
#include "operators/op.h"
#include "spaces/space.h"
#include "syntax/ctrl_match.h"
#include "syntax/keywords.h"

#include <algorithm>

namespace zalvor {

namespace {

using namespace control;

dfn_frame* closure_of(held h) { return h.as<dfn_frame>(); }

// Offsets are those of keywords. To the left of each lie its depth and its link: [depth][hi][lo][keyword][control]. A
// line_end has a second link, to the left of the depth.
std::uint8_t keyword_of(word offset) { return code_start()[offset]; }
word link_of(word keyword) { return ctrl_link(code_start() + keyword); }

// Statements.

void require_own_frame() {
    exec_require_closed_groups();
    if (!is_dfn(reg.si_top) || !reg.pending_function.empty()) err_signal(err::syntax);
}

answer<token_state> leave_with_result() {
    require_own_frame();
    dfn_leave_frame();
    return action::act_check_result;
}

answer<token_state> run_statement_before(word keyword) {
    token_pointer() = dfn_statement_before(keyword);
    return action::act_start_line;
}

void dfn_stop_check(word statement) {
    const dfn_frame* const frame = si_top<dfn_frame>();
    if (!si_stepping && !(frame->flags & dfn_frame::has_stops)) return;
    const auto code = frame->code.as<code_pocket>();
    const unsigned line = exec_line_of_offset(code, statement);
    if (si_stepping && si_is_followed(frame) && !si_is_passed_over(code, line)) si_stop_for_step();
    if (!(code->lines()[line].bits & code_pocket::line::stop)) return;
    exec.statement_offset = statement;
    err_signal(err::stop_at_line);
}

// What follows the statement that this delimiter ends.
answer<token_state> dfn_step_statement(word delimiter) {
    if (ctrl_closes_braces(keyword_of(delimiter))) {
        reg.result.release();
        return leave_with_result();
    }
    if (keyword_of(delimiter) != diamond && keyword_of(delimiter) != line_end) err_signal(err::syntax);
    const word next = link_of(delimiter);
    if (keyword_of(delimiter) == line_end) {
        ws_meet_interrupt(err::interrupt_at_line);
        si_top<dfn_frame>()->resume = next;
        dfn_stop_check(next);
        if (profile_active) [[unlikely]]
            sysfn_profile_count_line(dfn_line_at(si_top<dfn_frame>(), next));
        token_pointer() = dfn_statement_before(next);
        return exec_safe_point(action::act_start_line, err::interrupt_at_line);
    }
    return run_statement_before(next);
}

answer<token_state> last_statement() {
    exec.modes.result_expected = exec_running_dfn()->caller_modes.result_expected;
    PASS_ON(exec_finish_pending());
    return leave_with_result();
}

// Statements whose value nobody takes are passed; the first one that gives a value is the last to run.
answer<token_state> statement_before_others(word delimiter) {
    dfn_frame* const frame = exec_running_dfn();
    if (exec.modes.target) {
        exec.modes.result_expected = 0;
        PASS_ON(exec_finish_pending());
        require_own_frame();
        reg.result.release();
        return dfn_step_statement(delimiter);
    }
    if (!(frame->flags & dfn_frame::produced_value)) {
        if (reg.function.empty() && reg.left.empty() && reg.right.empty()) {
            require_own_frame();
            return dfn_step_statement(delimiter);
        }
        exec.modes.result_expected = frame->caller_modes.result_expected;
        frame->flags |= dfn_frame::produced_value;
    }
    PASS_ON(exec_finish_pending());
    return leave_with_result();
}

// The value of a condition or of error numbers comes to the right-argument register.
action dfn_take_guard_value() {
    exec.statement_offset = token_pointer() + 2 - code_start(); // the beginning of what stands before the colon
    exec_running_dfn()->flags |= dfn_frame::taking_guard;
    const bool had_value = !reg.left.empty() || !reg.right.empty();
    PASS_ON(exec_finish_phrase());
    require_own_frame();
    si_top<dfn_frame>()->flags &= ~dfn_frame::taking_guard;
    if (reg.result.empty()) err_signal(had_value ? err::value : err::syntax);
    reg.right.take(reg.result);
    return action::act_none;
}

answer<token_state> guarded_statement(word colon) {
    PASS_ON(dfn_take_guard_value());
    const word end = link_of(colon);
    return ctrl_test() ? run_statement_before(end) : dfn_step_statement(end);
}

answer<token_state> set_error_guard(word colons) {
    PASS_ON(dfn_take_guard_value());
    dfn_set_error_guard(colons);
    return dfn_step_statement(link_of(colons));
}

answer<token_state> default_left_argument(word arrow) {
    if (!reg.left.empty() || !reg.right.empty() || !reg.function.empty()) err_signal(err::syntax);
    require_own_frame();
    const word end = link_of(arrow);
    return si_top<dfn_frame>()->alpha.empty() ? run_statement_before(end) : dfn_step_statement(end);
}

answer<token_state> take_default_left(word end) {
    exec.modes.result_expected = 1;
    PASS_ON(exec_finish_pending());
    if (!is_dfn(reg.si_top) || !si_top<dfn_frame>()->alpha.empty()) err_signal(err::syntax);
    dfn_frame* const frame = si_top<dfn_frame>();
    if (!reg.result.empty()) {
        frame->alpha = reg.result.give();
    } else {
        if (reg.pending_function.empty()) err_signal(err::value);
        frame->alpha = std::exchange(reg.pending_function, held{});
        frame->flags |= dfn_frame::alpha_is_function;
    }
    return dfn_step_statement(end);
}

// A line of a defined function ends within braces: it runs from the end of the line that closes them.
answer<token_state> go_to_closing_line() {
    const std::uint8_t* const keyword = token_pointer();
    const word end = word(keyword[-5]) << 8 | keyword[-4];
    if (end == 0) exec_syntax_error_here(); // the last one, too, ends within braces
    token_pointer() = code_start() + end;
    for (si_frame* f = si_top(); f->frame_class() != frame_kind::bottom && !is_dfn(f); f = f->below())
        if (f->frame_class() == frame_kind::context &&
            (f->entry_type() == entry::running || f->entry_type() == entry::suspended)) {
            static_cast<context_frame*>(f)->line = exec_line_of_offset(reg.code.value.as<code_pocket>(), end);
            break;
        }
    // A closing line such as } ⋄ b gets a statement list of its own. The opening line's list is at its end, and goes.
    if (*token_pointer() == token::separator && si_top()->frame_class() == frame_kind::statements)
        PASS_ON(si_end_statement());
    return action::act_start_line;
}

// Braces in an expression: a function value. Reading goes on to their left.
answer<token_state> dfn_make_closure(word closing, word opening) {
    dfn_frame* const closure = dfn_new_closure(closing);
    reg.pending_function = closure;
    token_pointer() = dfn_statement_before(opening);
    if (bc_compiles_when(bc_automatic::braces_read)) dfn_compile(temp_entry(pock_share(held(closure))));
    switch (closure_of(reg.pending_function)->kind_of()) {
    case dfn_frame::monadic_operator: break;
    case dfn_frame::dyadic_operator: return exec_bind_dyadic_operator();
    default: return token_state::function;
    }
    code_cell* const cell = op_new_code_cell(std::exchange(reg.pending_function, held{}));
    reg.pending_function = cell;
    return token_state::monadic_operator;
}

answer<token_state> statement_start(word delimiter) {
    switch (keyword_of(delimiter)) {
    case guard: return guarded_statement(delimiter);
    case error_guard: return set_error_guard(delimiter);
    case default_left: return default_left_argument(delimiter);
    case diamond:
    case line_end: return statement_before_others(delimiter);
    case close_brace:
    case close_monadic_operator:
    case close_dyadic_operator: return last_statement();
    default: err_signal(err::syntax);
    }
}

} // namespace

std::uint8_t* dfn_statement_before(word keyword) { // a line's end has two more bytes: see go_to_closing_line
    return code_start() + keyword - (keyword_of(keyword) == line_end ? 6 : 4);
}

dfn_frame* dfn_new_frame() {
    constexpr word layout = word(1) << 28;
    auto frame = static_cast<dfn_frame*>(ws_new_record(dfn_frame::words_long, dfn_frame::type_word | layout));
    frame->slots = dfn_frame::held_words;
    return frame;
}

dfn_frame* dfn_new_closure(held code, held names, word closing) {
    temp_entry its_code{pock_share(code)}, its_names{pock_share(names)};
    dfn_frame* const closure = dfn_new_frame();
    closure->code = its_code.give();
    closure->names = its_names.give();
    const std::uint8_t* const tokens = closure->code.as<std::uint8_t>();
    closure->body = ctrl_link(tokens + ctrl_link(tokens + closing));
    closure->depth = tokens[closing - 3];
    closure->flags = dfn_kind_of_brace(tokens[closing]) | dfn_frame::path_default;
    return closure;
}

dfn_frame* dfn_new_closure(word closing) {
    dfn_frame* const closure = dfn_new_closure(reg.code.value, reg.name_table, closing);
    closure->parent = pock_share(held(exec_running_dfn()));
    return closure;
}

unsigned dfn_kind_of_brace(unsigned keyword) {
    switch (keyword) {
    case close_monadic_operator: return dfn_frame::monadic_operator;
    case close_dyadic_operator: return dfn_frame::dyadic_operator;
    default: return dfn_frame::function;
    }
}

void dfn_set_error_guard(word colons) {
    ctrl_trap_begin(colons, unsigned(si_top<dfn_frame>()->depth));
    si_top<dfn_frame>()->flags |= dfn_frame::has_error_guard;
}

// Tokens run from right to left. So `reached` is the delimiter to the left of what has just run, and `link` the offset
// of the one to its right: in {a:b ⋄ c} these are { and : after a, : and ⋄ after b, ⋄ and } after c. If a } is reached
// its braces are a function value, and the link leads to their {.
answer<token_state> dfn_control_token(unsigned reached, word link) {
    const unsigned next = keyword_of(link);
    switch (reached) {
    case open_brace:
    case diamond: return statement_start(link);
    case guard:
    case error_guard:
        if (next == diamond || next == line_end || ctrl_closes_braces(next)) return last_statement();
        break;
    case default_left:
        if (next == diamond || next == line_end || ctrl_closes_braces(next)) return take_default_left(link);
        break;
    case line_end: return go_to_closing_line();
    case close_brace:
    case close_monadic_operator:
    case close_dyadic_operator:
        if (next == open_brace) return dfn_make_closure(token_pointer() - code_start(), link);
        break;
    }
    err_signal(err::syntax);
}

std::span<const std::uint8_t> dfn_sole_statement(held function) {
    const dfn_frame* const f = function.as<dfn_frame>();
    const std::uint8_t* const code = f->code.as<std::uint8_t>();
    if (!ctrl_closes_braces(code[f->body])) return {};
    const std::uint8_t *const last = code + f->body - 4, *first = last;
    while (*first != token::control) first -= tok_token_bytes(first);
    if (first[-1] != open_brace) return {};
    return {first + 1, last + 1 - (*last == token::idiom ? tok_token_bytes(last) : 0)};
}

} // namespace zalvor
