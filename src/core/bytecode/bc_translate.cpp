/*
 * Turns the tokens of a direct function, a defined function or a typed line into the instructions
 * of a bc_program. Tokens are read from high offsets to low, and an offset names the last byte of
 * a token. Two translators cut the code into statements, hand each piece to bc_translate_phrase
 * and add the instruction that its ending or keyword asks for. Jumps are first noted with the
 * token they lead to and become distances in finish, when every statement has its first
 * instruction. What cannot be translated gets a leave instruction, and translation mostly goes on
 * behind it.
 */
#include "core/bytecode/bc_translate.h"

#include "core/functions/ctrl.h"
#include "core/functions/dfn.h"
#include "core/parse.h"
#include "syntax/ctrl_match.h"
#include "syntax/keywords.h"

namespace zalvor {

namespace {

using line = code_pocket::line;
using kind = bc_phrase::kind;

// Sizes in bytes: taking one off the offset of such a token gives the offset of the token read
// next.
constexpr unsigned control_size = 5, separator_size = 3;

class body_translator {
  protected:
    bc_translation& t;
    bc_program& program = t.program;

    struct jump {
        std::uint32_t from;
        word to; // the first token of a statement
    };
    std::vector<jump> jumps;
    // The order of the map matters: finish takes the lowest and the highest offset from its two
    // ends.
    std::map<word, std::uint32_t> starts; // the first instruction of each statement

    std::uint32_t next_number() const { return std::uint32_t(program.instructions.size()); }
    word link_of(word keyword) const { return ctrl_link(t.code + keyword); }

    void begin_statement(bc_statement statement) {
        starts[statement.first_token] = next_number();
        program.statements.push_back(statement);
    }

    // Makes an instruction that belongs to no phrase and points at the first token of the current
    // statement. begin_statement must have been called, since the last statement is read here.
    bc_instruction at_start(bc_op op) {
        const std::uint16_t token = program.statements.back().first_token;
        program.points.push_back({std::uint32_t(program.statements.size() - 1), bc_nowhere, token, token});
        bc_instruction in{op};
        in.point = std::uint32_t(program.points.size() - 1);
        return in;
    }

    void emit(bc_op op, bc_instruction in, bool flag = false) {
        in.op = op;
        in.flag = flag;
        program.instructions.push_back(in);
    }
    void emit(bc_op op) { program.instructions.push_back(at_start(op)); }
    void emit_jump(bc_op op, bc_instruction in, word to, bool flag = false) {
        // Noted before the instruction is appended, so `from` is the number of the jump itself.
        jumps.push_back({next_number(), to});
        emit(op, in, flag);
    }

    void finish() {
        // The distance counts from the jump: one at 10 to a statement that begins at 25 gets 15.
        // Each destination must have been begun as a statement, or `at` throws.
        for (const jump& j : jumps) program.instructions[j.from].target = starts.at(j.to) - j.from;
        bc_routine& routine = program.routines[t.routine];
        routine.needs_frame = program.instructions[routine.first].op == bc_op::leave;
        if (t.routine != 0) return;
        program.lowest_offset = std::uint32_t(starts.begin()->first);
        // One entry for each offset between the lowest and the highest: statements at 20 and 50
        // need 31. Offsets where no statement begins, or where it begins with leave or exit, keep
        // what resize has put there.
        program.entries.resize(starts.rbegin()->first - program.lowest_offset + 1);
        for (const auto& [offset, first] : starts)
            if (const bc_op op = program.instructions[first].op; op != bc_op::leave && op != bc_op::exit)
                program.entries[offset - program.lowest_offset] = first;
    }

  public:
    explicit body_translator(bc_translation& translation) : t(translation) {
        program.routines[t.routine].first = next_number();
    }
};

// Direct functions: the pieces between their delimiters, from the left.
class direct_translator : body_translator {
    // The delimiter that ends the first piece of the current line. It moves only behind a line
    // end, so a piece after a diamond does not count as beginning a line.
    std::uint16_t resume = 0;

    unsigned keyword(word delimiter) const { return t.code[delimiter]; }
    bool closes(word delimiter) const {
        // Relies on the closing keywords having consecutive numbers.
        return keyword(delimiter) >= control::close_brace && keyword(delimiter) <= control::close_dyadic_operator;
    }
    bool ends_statement(word delimiter) const {
        return closes(delimiter) || keyword(delimiter) == control::diamond || keyword(delimiter) == control::line_end;
    }
    // A delimiter is the offset of its keyword byte, and the token's last byte lies one above it.
    // Stepping back over the whole token gives the first token of the piece to its left.
    word first_token(word delimiter) const { return delimiter + 1 - tok_token_bytes(t.code + delimiter + 1); }

    void begin(word delimiter) {
        const bool begins_line = resume == delimiter;
        begin_statement({std::uint16_t(first_token(delimiter)), 0, resume, -1, begins_line});
    }
    bc_phrase phrase(word delimiter, bc_ending ending, bool takes_assigned = true) {
        begin(delimiter);
        return bc_translate_phrase(t, first_token(delimiter), ending, takes_assigned);
    }

    // Where the function goes on when the statement that ends there has given no result.
    word after(word end) const { return closes(end) ? end + 1 : first_token(link_of(end)); }

    void result(word end) {
        const bc_phrase p = phrase(end, bc_ending::result);
        if (p.is != kind::untranslated) emit(bc_op::result, p.use, p.is == kind::assignment);
    }

    void statement(word end) {
        // Only a plain value ends the function here. After an assignment or an empty piece nothing
        // is added, and the next statement follows.
        const bc_phrase p = phrase(end, bc_ending::result, false);
        if (p.is == kind::value) emit(bc_op::result, p.use);
    }

    // Without its flag jump_when jumps on a false condition, here past the result to the next
    // statement. A condition that is translated but is no value leaves instead. The result is
    // translated in either case.
    void guard(word colon, word end) {
        const bc_phrase condition = phrase(colon, bc_ending::guard);
        if (condition.is == kind::value)
            emit_jump(bc_op::jump_when, condition.use, after(end));
        else if (condition.is != kind::untranslated)
            emit(bc_op::leave, condition.use);
        result(end);
    }

    // The jump skips the value when there is a left argument already, which is looked up in the
    // alpha cell. It is used only if nothing stands before the arrow; anything else that was
    // translated leaves.
    void default_left(word arrow, word end) {
        const bc_phrase before = phrase(arrow, bc_ending::value);
        bc_instruction test = before.use;
        test.x = {bc_window::alpha};
        if (before.is == kind::empty)
            emit_jump(bc_op::jump_with_alpha, test, after(end));
        else if (before.is != kind::untranslated)
            emit(bc_op::leave, before.use);
        const bc_phrase value = phrase(end, bc_ending::value);
        if (value.is != kind::untranslated)
            emit(value.is == kind::value ? bc_op::store_alpha : bc_op::leave, value.use);
    }

  public:
    using body_translator::body_translator;

    void run(word delimiter) {
        for (;;) {
            // A guard or an arrow is only the middle of a statement, and its link leads to the
            // delimiter that ends it. An ending delimiter stands for itself.
            const word end = ends_statement(delimiter) ? delimiter : link_of(delimiter);
            if (end == delimiter) {
                closes(end) ? result(end) : statement(end);
            } else if (end == 0 || !ends_statement(end)) { // the token executor will find fault with it
                // The statement is begun even though it only leaves, because an earlier guard may
                // already have a jump to it.
                begin(delimiter);
                emit(bc_op::leave);
                break;
            } else if (keyword(delimiter) == control::guard) {
                guard(delimiter, end);
            } else if (keyword(delimiter) == control::default_left) {
                default_left(delimiter, end);
            } else {
                // An unfamiliar delimiter costs only the piece before it: that piece leaves, and
                // the one after it is translated as a result.
                begin(delimiter);
                emit(bc_op::leave);
                result(end);
            }
            if (closes(end)) {
                end_without_result(end);
                break;
            }
            delimiter = link_of(end);
            if (keyword(end) == control::line_end) resume = std::uint16_t(delimiter);
        }
        finish();
    }

  private:
    void end_without_result(word end) {
        // after gives this offset for a closing delimiter, so a false guard in the last statement
        // lands here. Without this start finish would not find its destination.
        starts[after(end)] = next_number();
        emit(bc_op::result);
    }
};

// Defined functions and typed lines: statement after statement, with the jumps of their keywords.
class lines_translator : body_translator {
    struct place {
        bc_statement statement;
        word lowest; // of its tokens
        bool in_braces;
    };
    // All places are gathered before any translation, since a keyword may lead to a later
    // statement. Their offsets ascend, except for the end mark, which comes last.
    std::vector<place> places;
    std::vector<std::size_t> first_of_line;

    void add_line(unsigned number, word last, word lowest, bool in_braces) {
        if (t.code[last] != token::separator || in_braces)
            return places.push_back({{std::uint16_t(last), std::uint16_t(number), 0, -1, true}, lowest, in_braces});
        const std::size_t first = places.size();
        // Walks from the line's last statement to its first. A separator at 40 with length bytes
        // 12 and 0 gives a first token at 37 and the next separator at 25. Of three statements the
        // last gets remaining 0 and the first 2, and the reversal then restores ascending offsets.
        for (std::int16_t remaining = 0; t.code[last] == token::separator; ++remaining) {
            const word token = last - separator_size;
            last = token - (t.code[last - 2] | unsigned(t.code[last - 1]) << 8);
            places.push_back({{std::uint16_t(token), std::uint16_t(number), 0, remaining}, last + 1, false});
        }
        places.back().statement.begins_line = true;
        std::reverse(places.begin() + std::ptrdiff_t(first), places.end());
    }

    void find_statements(code_pocket* code) {
        bool open = false; // a direct function goes on from the line before
        first_of_line.push_back(0);
        for (unsigned number = 1; number < code->line_count(); ++number) {
            const line l = code->lines()[number];
            const word last = l.offset() - (t.code[l.offset()] == token::separator ? separator_size : 0);
            const bool stays_open = t.code[last] == token::control && t.code[last - 1] == control::line_end;
            // Noted before the line adds anything, so a line without a statement refers to the
            // next statement, or to the end mark if none follows.
            first_of_line.push_back(places.size());
            // `open` covers the middle and closing lines of a direct function, stays_open the line
            // on which it begins.
            if (!(l.bits & line::no_statement))
                add_line(number, l.offset(), code->lines()[number - 1].offset() + 1, open || stays_open);
            open = stays_open;
        }
    }

    bool has_marker(word token) const {
        return t.code[token] == token::control && t.code[token - 1] == control::clause_end;
    }

    // The first token of the statement at which a keyword leads; 0 when it lies among the lines of a direct function.
    word destination(const ctrl_destination& to) const {
        // Finds the statement that contains the keyword, because its first token is its highest
        // offset. The end mark is kept out of the search, as its offset would break the order, but
        // it makes found[0] and found[1] valid to read.
        const auto found = std::partition_point(places.begin(), places.end() - 1,
                                                [&](const place& p) { return p.statement.first_token < to.keyword; });
        if (found->in_braces || found == places.end() - 1) return 0;
        const word token = found->statement.first_token;
        if (to.how == ctrl_landing::past) return found[1].statement.first_token;
        // A marker at the start of the clause is stepped over, and run begins a statement of its
        // own behind it.
        return to.how == ctrl_landing::in_clause && has_marker(token) ? token - control_size : token;
    }

    void keyword(const bc_phrase& p) {
        const word keyword = p.end - 1, before = p.end - control_size;
        const ctrl_route route = ctrl_route_of(keyword);
        const word to = route.to.keyword ? destination(route.to) : 0;
        const bool alone = t.code[before] != token::control && exec_at_statement_start(t.code + before);
        const bool has_value = p.is == kind::value, empty = p.is == kind::empty;
        bc_instruction in = p.use;
        in.name = t.code[keyword - 3];
        // A keyword with more tokens behind it is not translated, except for a clause end, whose
        // remainder becomes a separate statement. Each case also checks that a value is present or
        // absent as it needs, and that a destination was found. Whatever fails falls through to
        // the leave at the end.
        switch (alone || t.code[keyword] == control::clause_end ? route.is : ctrl_route::kind::other) {
        case ctrl_route::kind::nothing:
            if (empty) return;
            break;
        case ctrl_route::kind::jump:
            if (empty && to) return emit_jump(bc_op::jump, in, to);
            break;
        case ctrl_route::kind::jump_when_true:
        case ctrl_route::kind::jump_when_false:
            if (has_value && to)
                return emit_jump(bc_op::jump_when, in, to, route.is == ctrl_route::kind::jump_when_true);
            break;
        case ctrl_route::kind::next_item:
            if (empty && to) return emit_jump(bc_op::next_item, in, to);
            break;
        case ctrl_route::kind::exit:
            if (empty && has_lines()) return emit_jump(bc_op::jump, in, places.back().statement.first_token);
            break;
        case ctrl_route::kind::other: break;
        }
        emit(bc_op::leave, in);
    }

    void statement(bc_statement s) {
        begin_statement(s);
        const bc_phrase p = bc_translate_phrase(t, s.first_token, bc_ending::shown, false);
        // Nothing is added after an untranslated phrase, and after an assignment or an empty one
        // there is nothing left to do.
        if (p.is == kind::untranslated) return;
        if (t.code[p.end] == token::control) return keyword(p);
        if (p.is == kind::value) emit(bc_op::leave_with_value, p.use);
        if (p.is == kind::branch) emit(has_lines() ? bc_op::branch : bc_op::leave, p.use);
    }

    static bool has_lines() { return reg.code->kind() == pocket_class::code; }

    // Behind the last statement. That of a typed line is an empty one at its beginning.
    void add_end() {
        if (!has_lines()) return places.push_back({{first_token_offset, 0, 0, 0}, 0, false});
        const auto count = std::uint16_t(reg.code.value.as<code_pocket>()->line_count());
        places.push_back({{std::uint16_t(reg.code.value.as<code_pocket>()->lines()[0].offset()), count}, 0, false});
    }

  public:
    using body_translator::body_translator;

    void run() {
        if (has_lines())
            find_statements(reg.code.value.as<code_pocket>());
        else
            add_line(0, word(reg.code->data() - t.code) + reg.code->item_count() - 1, 0, false);
        add_end();
        for (auto p = places.begin(); p != places.end() - 1; ++p) {
            bc_statement s = p->statement;
            // Lines of a direct function spread over several lines are not translated here. They
            // are still begun, so that line_starts can refer to them.
            if (p->in_braces) {
                begin_statement(s);
                emit(bc_op::leave, at_start(bc_op::leave), true);
                continue;
            }
            statement(s);
            // The clause end was translated on its own above. The rest of the statement begins one
            // control token lower and gets its own start, where jumps into the clause land.
            if (!has_marker(s.first_token)) continue;
            s.first_token -= control_size;
            statement(s);
        }
        begin_statement(places.back().statement);
        emit(has_lines() ? bc_op::exit : bc_op::leave);

        bc_routine& routine = program.routines[t.routine];
        routine.line_count = std::uint32_t(first_of_line.size());
        // Comes after the end mark has been begun, because trailing lines without statements refer
        // to it.
        for (const std::size_t first : first_of_line)
            program.line_starts.push_back(starts.at(places[first].statement.first_token));
        if (has_lines()) program.line_starts[0] = next_number() - 1;
        finish();
    }
};

bool has_marked_lines() {
    if (reg.code->kind() != pocket_class::code) return false;
    const auto code = reg.code.value.as<code_pocket>();
    return std::any_of(code->lines(), code->lines() + code->line_count(),
                       [](line l) { return l.bits & (line::stop | line::trace | line::monitor); });
}

} // namespace

std::unique_ptr<bc_program> bc_translate(word body, const std::map<unsigned, name_class>& known) {
    // Stop, trace and monitor marks on any line rule out a program, and the caller gets null.
    if (has_marked_lines()) return nullptr;
    auto program = std::make_unique<bc_program>();
    program->surprises = known;
    program->instructions.push_back({bc_op::leave}); // no statement begins at 0
    program->routines.push_back({program.get()});
    program->routines[0].direct = body != 0;
    bc_translation t{*program, code_start(), known, {body}};
    // Goes by index and asks for the size each time, so bodies added while another is translated
    // get their turn too.
    for (; t.routine < t.bodies.size(); ++t.routine)
        t.direct() ? direct_translator(t).run(t.bodies[t.routine]) : lines_translator(t).run();
    program->link();
    return program;
}

} // namespace zalvor
