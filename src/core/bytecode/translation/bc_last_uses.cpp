/*
 * Finds where ⍵ or ⍺ is used for the last time, so that its value can change without a copy. Among
 * instructions, bc_let_join_wait moves a join to an argument to the end of its phrase, and
 * bc_note_last_uses marks it if the next instruction returns its answer or makes a call in this
 * function's place. Among tokens, bc_names_after_last_use reads the rest of a direct function from
 * its end back to the current statement.
 */
#include "core/bytecode/translation/bc_last_uses.h"

#include "core/bytecode/translation/bc_tokens.h"

namespace zalvor {

namespace {

bool is_calls_argument(bc_operand o) { return o.cell == bc_window::omega || o.cell == bc_window::alpha; }
bool is_join(const bc_instruction& in) {
    return in.op == bc_op::primitive && (in.function == token::comma || in.function == token::table);
}

// Whatever a join is moved behind may be executed a second time by the token executor, so it must
// leave nothing changed. Roll is left out because it would draw other numbers; so is another join
// to an argument, which may change that argument where it lies.
bool may_run_again(const bc_instruction& in) {
    switch (in.op) {
    case bc_op::literal:
    case bc_op::zilde:
    case bc_op::variable:
    case bc_op::setting:
    case bc_op::need_value:
    case bc_op::need_small:
    case bc_op::strand:
    case bc_op::index:
    case bc_op::add... bc_op::scalar:
    case bc_op::fold:
    case bc_op::derived: return true;
    case bc_op::primitive: return in.function != token::roll && !bc_lengthens_argument(in);
    default: return false;
    }
}

// It takes the joined value to the caller, or calls a function in place of this one.
bool ends_function(const bc_instruction& next, const bc_instruction& join) {
    if (next.op == bc_op::result) return next.y.cell == join.to;
    const bool calls = next.op == bc_op::call || (next.op == bc_op::call_inner && next.flag);
    // In ⍵∇⍵,1 the left argument is still the old ⍵, so the join must not lengthen it in place.
    return calls && next.wanted == bc_wanted::as_by_caller && next.repeated == bc_repeated::no && next.y.present() &&
           next.x.cell != join.x.cell && next.y.cell != join.x.cell;
}

} // namespace

namespace {

bool is_harmless(const bc_token_reader& tokens, word token, special argument) {
    const unsigned code = tokens.code(token);
    switch (code) {
    case token::constant:
    case token::numeric_vector:
    case token::zilde:
    case token::assign:
    case token::open_parenthesis:
    case token::close_parenthesis:
    case token::open_bracket:
    case token::close_bracket:
    case token::semicolon:
    case token::each:
    case token::commute: return true;
    case token::control: return tokens.code(token - 1) == control::diamond || tokens.code(token - 1) == control::guard;
    case token::special_name:
        return !tokens.is_special(token, argument) && !tokens.is_operand(token) &&
               !tokens.is_special(token, special::del);
    default: return bc_is_primitive(code) || bc_is_slash(code);
    }
}

word end_of_only_line(const bc_translation& t) { // of the direct function; 0: it has several, or error guards
    unsigned delimiter = unsigned(t.bodies[t.routine]);
    for (; !ctrl_closes_braces(t.code[delimiter]); delimiter = ctrl_link(t.code + delimiter))
        if (t.code[delimiter] == control::line_end || t.code[delimiter] == control::error_guard) return 0;
    return delimiter;
}

} // namespace

std::vector<bc_list_item> bc_names_after_last_use(const bc_token_reader& tokens, bc_cell argument) {
    if (argument != bc_window::omega && argument != bc_window::alpha) return {};
    const special itself = argument == bc_window::omega ? special::omega : special::alpha;
    const word end = end_of_only_line(tokens.t);
    if (end == 0) return {};
    std::vector<bc_list_item> names;
    bool changes_items = false, is_condition = false;
    const auto ends_function = [&](word token) { // ∇y as a statement: the call takes this one's place
        return tokens.is_special(token, special::del) && !is_condition &&
               tokens.code(tokens.before(token)) == token::control;
    };
    const word this_statement = tokens.t.program.statements.back().first_token;
    // Goes left from the last token inside the closing brace; `right` is the token visited just
    // before, 0 at the start.
    for (word token = tokens.before(end + 1), right = 0; token > this_statement;
         right = std::exchange(token, tokens.before(token))) {
        if (const std::optional<unsigned> name = tokens.name_at(token)) {
            names.push_back({.name = std::uint16_t(*name)});
            continue;
        }
        if (!is_harmless(tokens, token, itself) && !ends_function(token)) return {};
        // The tokens visited next belong to the statement that this delimiter ends, which is a
        // condition if the delimiter is a guard.
        if (tokens.code(token) == token::control) is_condition = tokens.code(token - 1) == control::guard;
        changes_items |= tokens.code(right) == token::assign; // as in x[i]←v and x,←v, but not in x←v
    }
    return changes_items ? names : std::vector<bc_list_item>{};
}

bool bc_lengthens_argument(const bc_instruction& in) { return is_join(in) && is_calls_argument(in.x); }

void bc_let_join_wait(std::vector<bc_instruction>& phrase, bc_cell joined) {
    auto join = phrase.end();
    do {
        if (join == phrase.begin()) return;
        --join;
    } while (join->to != joined && may_run_again(*join));
    // The phrase [join, a, b] becomes [a, b, join], so a and b keep their order. If the walk ended
    // at an instruction that may not run again, nothing moves.
    if (join->to == joined && bc_lengthens_argument(*join)) std::rotate(join, join + 1, phrase.end());
}

const bc_instruction* bc_waiting_join(const bc_instruction* at) {
    // A moved join keeps its point, which is lower than that of the instructions now in front of
    // it.
    const auto ends = [](bc_op op) { return !bc_only_computes(op) && !bc_is_short_form(op); };
    for (const bc_instruction* in = at; !ends(in->op); ++in)
        if (bc_lengthens_argument(*in) && in->point < at->point) return in;
    return nullptr;
}

void bc_note_last_uses(std::span<bc_instruction> body) {
    if (std::ranges::count(body, bc_op::begin_trap, &bc_instruction::op) != 0) return;
    for (std::size_t i = 0; i + 1 < body.size(); ++i) {
        bc_instruction &in = body[i], &next = body[i + 1];
        // ⍵,⍵ is left out: its right argument would change while the left one grows.
        if (!bc_lengthens_argument(in) || in.y.cell == in.x.cell || !ends_function(next, in)) continue;
        in.x.is_last_use = true;
        if (next.op == bc_op::call) in.f = {next.f.cell}; // x may change only if the function calls itself here
    }
}

} // namespace zalvor
