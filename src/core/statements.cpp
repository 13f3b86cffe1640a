/*
 * Runs the statements of a line with diamonds one after another. A frame on the stack keeps the
 * offset of each separator and the count still to run; setting that count and the token pointer
 * together starts a statement. When one ends, an unused value is shown and the next lower index
 * follows, until the list is dropped after index 0. A line entered by a jump has
 * exec.modes.entered_by_jump set, which is cleared once the token pointer stands where the clause
 * really starts.
 */
#include "core/statements.h"

#include "core/exec.h"
#include "memory/heap/memory1.h"
#include "session/io.h"
#include "syntax/ctrl_match.h"
#include "syntax/keywords.h"

namespace zalvor {

namespace {

// In the condition of an :ElseIf or a :Case the token clause_end runs first. Like an :Else it is for code that comes
// from the clause above, which ends there; a jump to the clause goes past it.
void pass_clause_end() {
    exec.modes.entered_by_jump = 0;
    token_pointer() -= control_token_size;
}

// After a jump past an :Else, the statement that holds the :Else is skipped as well: in :Else ⋄ a
// ⋄ b index 2 becomes 1, and a runs first.
void stand_before_statement(unsigned index) {
    const auto list = si_top<statement_frame>();
    const auto start = [&](unsigned i) {
        return reinterpret_cast<std::uint8_t*>(reg.code.get()) + list->separators[i] - exec_separator_size;
    };
    const bool is_else = exec.modes.entered_by_jump && start(index)[-1] == control::else_;
    list->remaining = index - is_else;
    token_pointer() = start(list->remaining);
    if (is_else)
        exec.modes.entered_by_jump = 0;
    else if (exec.modes.entered_by_jump)
        pass_clause_end();
}

} // namespace

void si_open_statement_list() {
    const auto start = [] { return reinterpret_cast<const std::uint8_t*>(reg.code.get()); };
    unsigned count = 0;
    for (const std::uint8_t* p = token_pointer(); *p == token::separator; p = exec_separator_before(p)) ++count;
    auto frame = static_cast<statement_frame*>(ws_alloc(count + 5));
    frame->count = 1;
    frame->type = frame_type(frame_kind::statements, entry::none);
    // One above the index of the first statement, so that si_run_next_statement begins there: with
    // three statements, 3 leads to index 2.
    frame->remaining = count;
    const std::uint8_t* p = token_pointer();
    for (unsigned i = 0; i < count; ++i, p = exec_separator_before(p)) frame->separators[i] = p - start();
    si_push(frame);
}

action si_run_statement(unsigned index) {
    stand_before_statement(index);
    const si_frame* below = si_top()->below();
    if (below->frame_class() == frame_kind::context &&
        (below->entry_type() == entry::evaluated_input || below->entry_type() == entry::execute))
        exec.modes.statement_value = index == 0 && static_cast<const context_frame*>(below)->modes.result_expected;
    return action::act_start_line;
}

action si_run_next_statement() {
    if (const unsigned remaining = si_top<statement_frame>()->remaining) return si_run_statement(remaining - 1);
    si_drop_top();
    return action::act_none;
}

action si_end_statement() {
    if (si_top<statement_frame>()->remaining != 0) {
        if (exec.modes.traced && si_top()->below()->is_context(entry::running)) {
            io_show_trace(reg.result);
            reg.result.release();
        } else if (!reg.result.empty()) {
            PASS_ON(si_show_value());
        }
    }
    return si_run_next_statement();
}

void si_begin_clause() {
    const ws_uninterrupted whole;
    if (*token_pointer() == token::separator) {
        si_open_statement_list();
        stand_before_statement(si_top<statement_frame>()->statements() - 1);
    } else {
        pass_clause_end();
    }
}

unsigned exec_line_of_offset(const code_pocket* code, word offset) {
    const auto lines = reinterpret_cast<const code_pocket::line*>(code + 1);
    const unsigned count = code->line_count();
    const auto found =
        std::partition_point(lines, lines + count, [&](const code_pocket::line& l) { return l.offset() < offset; });
    return found == lines + count ? count - 1 : unsigned(found - lines);
}

} // namespace zalvor
