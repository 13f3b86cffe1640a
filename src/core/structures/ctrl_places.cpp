/*
 * Expresses a position in the code as a line and a statement, and decides from such positions how
 * a stopped call enters a line that begins with a clause. Statements count from 1, and 0 means
 * that the line has not begun. The decision compares the place where the call stopped with the
 * places of the keywords around the clause, which it finds by their links.
 */
#include "core/structures/ctrl_places.h"

#include "core/statements.h"
#include "core/structures/ctrl_routes.h"
#include "core/structures/ctrl_statement.h"

namespace zalvor {

namespace {

// Counts the statements that begin below the token. In a line of three, a token of the second lies
// above the start of the first only: 1 + 1 = 2.
unsigned statement_of(code_pocket* code, unsigned line, const std::uint8_t* token) {
    unsigned statement = 1;
    for (const std::uint8_t* p = code->at(code->lines()[line].offset()); *p == token::separator;
         p = exec_separator_before(p))
        statement += token > p - exec_separator_size;
    return statement;
}

const std::uint8_t* first_statement(code_pocket* code, unsigned line) {
    const std::uint8_t* first = code->at(code->lines()[line].offset());
    for (const std::uint8_t* p = first; *p == token::separator; p = exec_separator_before(p))
        first = p - exec_separator_size;
    return first;
}

} // namespace

line_place ctrl_place_of(code_pocket* code, word offset) {
    const unsigned line = exec_line_of_offset(code, offset);
    return {std::uint16_t(line), std::uint16_t(statement_of(code, line, code->at(offset)))};
}

line_place ctrl_place_of_call(const context_frame* call) {
    const auto code = reg.code.value.as<code_pocket>();
    const auto line = unsigned(call->line);
    line_place at{std::uint16_t(line), 0};
    if (line == 0 || line >= code->line_count()) return at;
    const std::uint8_t* const next = token_pointer();
    // Tested apart, because the line's own offset lies above its separators and would be counted
    // as behind them all.
    const bool begins = next == code->at(code->lines()[line].offset()) || next == first_statement(code, line);
    if (!begins) at.statement = std::uint16_t(statement_of(code, line, next));
    return at;
}

word ctrl_clause_of_line(code_pocket* code, unsigned line) {
    if (line == 0 || line >= code->line_count()) return 0;
    const std::uint8_t* const first = first_statement(code, line);
    const bool begins = *first == token::control && (first[-1] == control::clause_end || first[-1] == control::else_);
    return begins ? word(first - 1 - code->at(0)) : 0;
}

bool ctrl_resumes_in_clause() {
    const auto code = reg.code.value.as<code_pocket>();
    const auto line = unsigned(function_frame()->line);
    const line_place at = function_frame()->stopped_at;
    const word clause = ctrl_clause_of_line(code, line);
    if (clause == 0 || link_at(clause) == 0) return false;
    // In the same line it must have stopped after the start, but before the structure's last
    // keyword.
    if (at.line == line) return at.statement != 0 && at < ctrl_place_of(code, ctrl_end_of_structure(clause).keyword);
    if (keyword_at(clause) == control::else_) return false;
    word above = clause; // the condition of the clause above
    while (link_at(above) != clause) above = link_at(above);
    const bool is_in_clause_above = ctrl_place_of(code, above) < at && at.line < line;
    return !is_in_clause_above;
}

} // namespace zalvor
