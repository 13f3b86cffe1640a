#include "core/statements.h"

#include "core/exec.h"
#include "memory/heap/memory1.h"
#include "session/io.h"

namespace zalvor {

namespace {

constexpr unsigned separator_size = 3;

const std::uint8_t* separator_before(const std::uint8_t* separator) {
    const unsigned length = separator[-2] | unsigned(separator[-1]) << 8;
    return separator - separator_size - length;
}

} // namespace

void si_open_statement_list() {
    const auto start = [] { return reinterpret_cast<const std::uint8_t*>(reg.code.get()); };
    unsigned count = 0;
    for (const std::uint8_t* p = token_pointer(); *p == token::separator; p = separator_before(p)) ++count;
    auto frame = static_cast<statement_frame*>(ws_alloc(count + 5));
    frame->count = 1;
    frame->type = frame_type(frame_kind::statements, entry::none);
    frame->remaining = count;
    const std::uint8_t* p = token_pointer();
    for (unsigned i = 0; i < count; ++i, p = separator_before(p)) frame->separators[i] = p - start();
    si_push(frame);
}

action si_run_statement(unsigned index) {
    auto list = si_top<statement_frame>();
    list->remaining = index;
    std::uint8_t* start = reinterpret_cast<std::uint8_t*>(reg.code.get()) + list->separators[index] - separator_size;
    if (exec.modes.entered_by_jump) start = si_skip_clause_marker(start);
    token_pointer() = start;
    const si_frame* below = list->below();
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

unsigned exec_line_of_offset(const code_pocket* code, word offset) {
    const auto lines = reinterpret_cast<const code_pocket::line*>(code + 1);
    const unsigned count = code->line_count();
    const auto found =
        std::partition_point(lines, lines + count, [&](const code_pocket::line& l) { return l.offset() < offset; });
    return found == lines + count ? count - 1 : unsigned(found - lines);
}

} // namespace zalvor
