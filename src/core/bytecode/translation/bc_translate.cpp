/*
 * Turns a defined function, a typed line or the body of a direct function into a bc_program.
 * bc_translate gives each routine to one of two translators with a common base: direct_translator
 * follows the links from delimiter to delimiter, lines_translator goes through a list of
 * statements made beforehand. Both have bc_translate_phrase do the expressions, and add the
 * instructions that end a statement or lead elsewhere. For a keyword or an ending they cannot
 * handle they emit `leave`, which hands over to the token executor. Jumps are noted by the token
 * they lead to, and get their distances in finish(), when all statements have their place.
 */
#include "core/bytecode/translation/bc_translate.h"

#include "core/bytecode/bc_variables.h"
#include "core/bytecode/translation/bc_last_uses.h"
#include "core/bytecode/translation/bc_own_names.h"
#include "core/bytecode/translation/bc_short_forms.h"
#include "core/functions/dfn.h"
#include "core/parse.h"
#include "core/structures/ctrl_left.h"
#include "core/structures/ctrl_moves.h"
#include "core/structures/ctrl_routes.h"
#include "syntax/ctrl_match.h"
#include "syntax/keywords.h"
#include "syntax/scan.h"

namespace zalvor {

namespace {

using line = code_pocket::line;
using kind = bc_phrase::kind;

// In bytes. Taken from the offset of such a token's last byte, they give the last byte of the
// token on its left.
constexpr unsigned control_size = 5, separator_size = 3;

// Both translators open a statement, emit its instructions, and call finish() once at the end. The
// instructions of a routine lie together from its `first` on, so one translator must be done
// before the next is constructed.
class body_translator {
  protected:
    bc_translation& t;
    bc_program& program = t.program;

    struct jump {
        std::uint32_t from;
        word to; // the first token of a statement
    };
    // Kept until finish(), as the statement a jump leads to may have no number yet. By then its
    // token must be a key of `starts`, or starts.at throws.
    std::vector<jump> jumps;
    std::map<word, std::uint32_t> starts; // the first instruction of each statement

    std::uint32_t next_number() const { return std::uint32_t(program.instructions.size()); }
    word link_of(word keyword) const { return ctrl_link(t.code + keyword); }

    // The instruction before the new statement gets the mark of an end, so there must be one. For
    // the very first statement that is the `leave` which bc_translate puts at 0.
    void begin_statement(bc_statement statement) {
        starts[statement.first_token] = next_number();
        program.instructions.back().ends_statement = true;
        program.statements.push_back(statement);
    }

    // For an instruction that comes from no phrase and has no `use` to copy. Its point is the
    // first token of the statement begun last.
    bc_instruction at_start(bc_op op) {
        const std::uint16_t token = program.statements.back().first_token;
        program.points.push_back({std::uint32_t(program.statements.size() - 1), bc_nowhere, token, token});
        bc_instruction in{op};
        in.point = std::uint32_t(program.points.size() - 1);
        return in;
    }

    // `in` is a copy, so that one `use` can serve several instructions, as in error_guard. Its op
    // and flag are overwritten.
    void emit(bc_op op, bc_instruction in, bool flag = false) {
        in.op = op;
        in.flag = flag;
        program.instructions.push_back(in);
    }
    void emit(bc_op op) { program.instructions.push_back(at_start(op)); }
    void emit_jump(bc_op op, bc_instruction in, word to, bool flag = false) {
        jumps.push_back({next_number(), to});
        emit(op, in, flag);
    }

    void finish() {
        // Distances count from the jump itself: from 12 to a statement that starts at 20 the
        // target is 8.
        for (const jump& j : jumps) program.instructions[j.from].target = starts.at(j.to) - j.from;
        bc_routine& routine = program.routines[t.routine];
        routine.needs_frame |= program.instructions[routine.first].op == bc_op::leave;
        if (routine.direct) bc_note_last_uses(std::span(program.instructions).subspan(routine.first));
        bc_keep_names_in_cells(program, routine);
        bc_note_sought_names(program, routine);
        const std::vector<std::uint32_t> places = bc_add_short_forms(program, routine);
        // The short forms may have moved instructions. `places` counts from the routine's first:
        // if that is 30, a statement that started at 34 now starts at places[4]. The line table of
        // lines_translator is made from these new numbers.
        for (auto& [token, first] : starts) first = places[first - routine.first];
        if (t.routine != 0) return;
        // The table is indexed by offset, less the lowest one: with statements at 40 and 52 it has
        // 13 places, and 52 is found at 12. A statement that begins with `leave` or `exit` keeps
        // the default value there.
        program.lowest_offset = std::uint32_t(starts.begin()->first);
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

// Direct functions: the pieces between their delimiters, from the left. For the token executor dfn_control_token goes
// from one to the next. Each piece is known by the delimiter that ends it, as the offset of its keyword: in {a:b ⋄ c}
// these are : ⋄ and }, each linked to the next.
class direct_translator : body_translator {
    // `resume` is the first delimiter of the current line, but 0 on the first line. begin() puts
    // it into each statement, and tells by it whether the statement begins a line. `error_guards`
    // numbers the error guards of one function from 0.
    std::uint16_t resume = 0, error_guards = 0;

    unsigned keyword(word delimiter) const { return t.code[delimiter]; }
    // Relies on the closing keywords lying side by side in `control`.
    bool closes(word delimiter) const {
        return keyword(delimiter) >= control::close_brace && keyword(delimiter) <= control::close_dyadic_operator;
    }
    bool ends_statement(word delimiter) const {
        return closes(delimiter) || keyword(delimiter) == control::diamond || keyword(delimiter) == control::line_end;
    }
    // The delimiter's token ends one byte after its keyword. Less the size of that token, this is
    // the last byte of the token on its left: with the keyword at 100 and 5 bytes it is 101 - 5 =
    // 96.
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

    // For the last piece, and for the one behind a guard. An empty phrase gets its `result` too;
    // only an untranslated one adds nothing here.
    void result(word end) {
        const bc_phrase p = phrase(end, bc_ending::result);
        if (p.is != kind::untranslated) emit(bc_op::result, p.use, p.is == kind::assignment);
    }

    // For a statement with more behind it. Only a value ends the function; after an assignment or
    // an empty phrase control runs on into the next statement.
    void statement(word end) {
        const bc_phrase p = phrase(end, bc_ending::result, false);
        if (p.is == kind::value) emit(bc_op::result, p.use);
    }

    // In {a:b ⋄ c} the jump leads to c when a is false; otherwise control runs on into b, whose
    // result ends the function. Where the condition has no value a `leave` stands instead of the
    // jump, and b is still translated.
    void guard(word colon, word end) {
        const bc_phrase condition = phrase(colon, bc_ending::guard);
        if (condition.is == kind::value)
            emit_jump(bc_op::jump_when, condition.use, after(end));
        else if (condition.is != kind::untranslated)
            emit(bc_op::leave, condition.use);
        result(end);
    }

    // In {11::a ⋄ b} the trap is set with 11, and its target is a, where such an error leads.
    // Without an error the jump behind it goes past a to b.
    void error_guard(word colons, word end) {
        bc_phrase numbers = phrase(colons, bc_ending::guard);
        if (numbers.is == kind::value) {
            numbers.use.name = error_guards++;
            numbers.use.function = std::uint16_t(colons);
            emit_jump(bc_op::begin_trap, numbers.use, first_token(end), true);
            emit_jump(bc_op::jump, numbers.use, after(end));
        } else if (numbers.is != kind::untranslated) {
            emit(bc_op::leave, numbers.use);
        }
        result(end);
    }

    // In {⍺←a ⋄ b} the jump leads past a to b when there is a left argument, so that a is
    // evaluated only without one. Nothing else may stand before the arrow.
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

    // `end` is the delimiter that ends the whole statement: for ⋄, a line end or a closing brace
    // the delimiter itself, for the others the one it is linked to. In {a:b ⋄ c} the first pass
    // has : and ⋄, the second has } for both.
    void run(word delimiter) {
        for (;;) {
            const word end = ends_statement(delimiter) ? delimiter : link_of(delimiter);
            if (end == delimiter) {
                closes(end) ? result(end) : statement(end);
            } else if (end == 0 || !ends_statement(end)) { // the token executor will find fault with it
                // The piece needs its statement even so: a guard before it may have a jump to its
                // first token.
                begin(delimiter);
                emit(bc_op::leave);
                break;
            } else if (keyword(delimiter) == control::guard) {
                guard(delimiter, end);
            } else if (keyword(delimiter) == control::error_guard) {
                error_guard(delimiter, end);
            } else if (keyword(delimiter) == control::default_left) {
                default_left(delimiter, end);
            } else {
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
    // Provides the place that after() names for a closing delimiter, one past its keyword, so that
    // a failing guard in the last statement has somewhere to jump. The `result` there has no
    // value, and belongs to the statement begun last.
    void end_without_result(word end) {
        starts[after(end)] = next_number();
        emit(bc_op::result);
    }
};

// Defined functions and typed lines: statement after statement, with the jumps of their keywords. Where these lead,
// ctrl_route_of knows; for the token executor ctrl_execute goes there.
class lines_translator : body_translator {
    struct place {
        bc_statement statement;
        word lowest; // of its tokens
        bool in_braces;
    };
    // By rising offset, as destination() needs for its search. Only the end, which add_end() puts
    // last, is out of order.
    std::vector<place> places;
    // For each line, the index in `places` of its first statement. A line without one has the
    // index of the next statement.
    std::vector<std::size_t> first_of_line;
    std::vector<word> borders; // the first and last keywords of the structures that jumps leave

    // A line in braces becomes one place even if it has separators; run() makes it a `leave`.
    void add_line(unsigned number, word last, word lowest, bool in_braces) {
        if (t.code[last] != token::separator || in_braces)
            return places.push_back({{std::uint16_t(last), std::uint16_t(number), 0, -1, true}, lowest, in_braces});
        const std::size_t first = places.size();
        // The two bytes before a separator's last one hold the length of the statement on its
        // left, low byte first. With the separator at 90 and a length of 20, the statement is read
        // from 87, its lowest byte is 68, and 67 is looked at next. `remaining` is 0 for the
        // rightmost statement.
        for (std::int16_t remaining = 0; t.code[last] == token::separator; ++remaining) {
            const word token = last - separator_size;
            last = token - (t.code[last - 2] | unsigned(t.code[last - 1]) << 8);
            places.push_back({{std::uint16_t(token), std::uint16_t(number), 0, remaining}, last + 1, false});
        }
        // Read from the right, the leftmost statement has come last. This must be done before the
        // order is reversed.
        places.back().statement.begins_line = has_lines(); // a typed line cannot be stopped at, only interrupted
        std::reverse(places.begin() + std::ptrdiff_t(first), places.end());
    }

    void find_statements(code_pocket* code) {
        bool open = false; // a direct function goes on from the line before
        first_of_line.push_back(0);
        for (unsigned number = 1; number < code->line_count(); ++number) {
            const line l = code->lines()[number];
            const word last = l.offset() - (t.code[l.offset()] == token::separator ? separator_size : 0);
            const bool stays_open = t.code[last] == token::control && t.code[last - 1] == control::line_end;
            first_of_line.push_back(places.size());
            if (!(l.bits & line::no_statement))
                add_line(number, l.offset(), code->lines()[number - 1].offset() + 1, open || stays_open);
            open = stays_open;
            for (const std::uint8_t* const keyword : ctrl_keywords_in_line(code, number))
                if (is_border(word(keyword - t.code))) borders.push_back(word(keyword - t.code));
        }
    }

    bool is_border(word keyword) const {
        return ctrl_ends_by_jump(t.code[keyword]) || ctrl_ends_by_jump(t.code[link_of(keyword)]);
    }

    // With the lines that lie in the same structures.
    void emit_branch(bc_instruction in) {
        const auto code = reg.code.value.as<code_pocket>();
        const std::span<const line> lines(code->lines(), code->line_count());
        const auto line_from = [&](word offset) { // that begins there or later: behind the end of another
            return std::uint32_t(std::ranges::lower_bound(lines, offset, {}, &line::offset) - lines.begin()) + 1;
        };
        const auto next = std::ranges::upper_bound(borders, program.statements.back().first_token);
        in.list = line_from(next == borders.begin() ? 0 : next[-1]);
        in.target = line_from(next == borders.end() ? UINT16_MAX : *next) - in.list;
        emit(bc_op::branch, in);
    }

    bool has_marker(word token) const {
        return t.code[token] == token::control && t.code[token - 1] == control::clause_end;
    }

    // The first token of the statement at which a keyword leads; 0 when it lies among the lines of a direct function.
    word destination(const ctrl_destination& to) const {
        // Finds the statement the keyword stands in: the first whose rightmost token is not before
        // it. The end is kept out of the search, but must be in `places` already, since found[1]
        // may be it.
        const auto found = std::partition_point(places.begin(), places.end() - 1,
                                                [&](const place& p) { return p.statement.first_token < to.keyword; });
        if (found->in_braces || found == places.end() - 1) return 0;
        const word token = found->statement.first_token;
        if (to.how == ctrl_landing::past) return found[1].statement.first_token;
        // Past the mark, at the condition; otherwise the jump would land where the clause above is
        // ended.
        return to.how == ctrl_landing::in_clause && has_marker(token) ? token - control_size : token;
    }

    // Takes the offset of the token's last byte, not that of its keyword as link_of does.
    bool begins_statement(word keyword) const {
        const word before = keyword - control_size;
        return t.code[before] != token::control && exec_at_statement_start(t.code + before);
    }

    // Those between :For and :In, from the left; none unless they are plain names.
    std::vector<bc_list_item> loop_names(word token) const {
        const auto skip_texts = [&] {
            while (t.code[token] == token::keyword_text || t.code[token] == token::comment_blanks)
                token = t.before(token);
        };
        skip_texts();
        const bool enclosed = t.code[token] == token::close_parenthesis;
        std::vector<bc_list_item> names;
        // Read from the right and put in front, so that :For (a b) :In gives a, b. A single name
        // in parentheses gives no list.
        for (token -= enclosed; t.name_at(token); token = t.before(token))
            names.insert(names.begin(), {.name = std::uint16_t(*t.name_at(token))});
        if (enclosed && (names.size() == 1 || t.code[token--] != token::open_parenthesis)) return {};
        skip_texts();
        // The :For has to begin its statement. keyword() makes no such test for a loop, as it
        // looks at the :In.
        const bool whole = t.code[token] == token::control && t.code[token - 1] == control::for_;
        return whole && begins_statement(token) ? names : std::vector<bc_list_item>{};
    }

    // Has to come before the jump, which would skip it. `in` is a copy, so the caller's name and
    // function stay as they were.
    void leave_structures(bc_instruction in, const ctrl_route& route) {
        if (!route.leaves_from) return;
        in.name = std::uint16_t(*route.leaves_from);
        in.function = std::uint16_t(route.depth);
        emit(bc_op::leave_structures, in, route.ends_traps);
    }

    // Of a keyword that stands alone. False: it has no translation.
    bool follow(const ctrl_route& route, bc_instruction in, word to) {
        using enum ctrl_route::kind;
        // All that can fail is tested before the first emit, so that keyword() can put a `leave`
        // there when this returns false. Where the route names a keyword, a destination of 0 is a
        // failure.
        const word afterwards = route.afterwards.keyword ? destination(route.afterwards) : 0;
        if (route.is != nothing && route.is != jump && route.is != next_pass && route.is != exit) return false;
        if ((route.to.keyword && !to) || (route.afterwards.keyword && !afterwards)) return false;
        if ((route.is == jump && !to) || (route.is == exit && !has_lines())) return false;
        leave_structures(in, route);
        if (route.is == jump) emit_jump(bc_op::jump, in, to);
        if (route.is == exit) emit_jump(bc_op::jump, in, places.back().statement.first_token);
        if (route.is == next_pass) emit_jump(bc_op::next_pass, in, to, route.over_each);
        // Reached when the instruction before it has not jumped, as when next_pass finds no
        // further pass.
        if (afterwards) emit_jump(bc_op::jump, in, afterwards);
        return true;
    }

    // The same for one that takes a value.
    bool follow_with_value(const ctrl_route& route, bc_instruction in, word to, word keyword) {
        using enum ctrl_route::kind;
        // Comes before the test of `to`, because a branch gets its line from the value and has no
        // destination here.
        if (route.is == branch && has_lines()) {
            emit_branch(in);
            return true;
        }
        if (!to) return false;
        if (route.is == begin_selection || route.is == begin_loop || route.is == begin_trap)
            in.function = std::uint16_t(link_of(keyword - 1));
        switch (route.is) {
        case jump_when_true:
        case jump_when_false: emit_jump(bc_op::jump_when, in, to, route.is == jump_when_true); return true;
        case begin_selection: emit_jump(bc_op::begin_selection, in, to); return true;
        case one_case:
        case case_list: emit_jump(bc_op::try_case, in, to, route.is == case_list); return true;
        case begin_trap: {
            const unsigned next = t.code[in.function];
            if (next == control::clause_end) // the :Case that is meant depends on the error
                emit(bc_op::begin_trap, in);
            else
                emit_jump(bc_op::begin_trap, in, to, next == control::else_);
            return true;
        }
        case begin_loop: {
            const std::vector<bc_list_item> names = loop_names(keyword - control_size);
            if (names.empty()) return false;
            in.list = t.keep_list(names);
            emit_jump(bc_op::begin_loop, in, to, route.over_each);
            return true;
        }
        default: return false;
        }
    }

    // It does something only in a constructor of a derived class.
    void implements(const bc_instruction& in) {
        const member_attributes* const member = oo_attributes(running_function());
        if (!member || member->base_text || member->flags & member_flag::trigger) return emit(bc_op::leave, in);
        emit(bc_op::implements, in, member->flags & member_flag::constructor);
    }

    void keyword(const bc_phrase& p) {
        if (t.code[p.end - 1] == control::implements && p.is == kind::empty) return implements(p.use);
        const ctrl_route route = ctrl_route_of(p.end - 1);
        const word to = route.to.keyword ? destination(route.to) : 0;
        bc_instruction in = p.use;
        in.name = std::uint16_t(route.depth);
        // The mark of a clause stands at the right end of its statement, and :In behind :For, so
        // neither can be asked to begin one.
        const bool in_its_place = begins_statement(p.end) || t.code[p.end - 1] == control::clause_end ||
                                  route.is == ctrl_route::kind::begin_loop;
        if (in_its_place && p.is == kind::empty && follow(route, in, to)) return;
        if (in_its_place && p.is == kind::value && follow_with_value(route, in, to, p.end)) return;
        emit(bc_op::leave, in);
    }

    // Without a result name, `first_result` is the number of locals. A system name among them
    // calls for a frame, unless it is a setting.
    void plan_call(const function_object* function) {
        program.header = function->header_flags();
        program.locals = shadow_plan_names(function);
        const auto& locals = program.locals;
        program.right_names = unsigned(std::ranges::count(locals, local_kind::right, &planned_name::kind));
        program.result_names = unsigned(std::ranges::count(locals, local_kind::result, &planned_name::kind));
        program.first_result =
            unsigned(std::ranges::find(locals, local_kind::result, &planned_name::kind) - locals.begin());
        program.routines[t.routine].needs_frame = std::ranges::any_of(
            locals, [](const planned_name& n) { return n.kind == local_kind::system && !bc_is_setting(n.index); });
    }

    static const function_object* running_function() { // null: the code is no defined function's
        // Above a frame of statements the function would be missed, so the frame below is taken.
        // It counts only if its code is the code being translated.
        const si_frame* const top = si_top()->frame_class() == frame_kind::statements ? si_top()->below() : si_top();
        const auto function = static_cast<const context_frame*>(top)->function.as<function_object>();
        return is_tfn(function) && function->code == reg.code.value ? function : nullptr;
    }

    // An assignment or an empty phrase adds nothing here, and control runs on into the next
    // statement. A branch in a typed line becomes a `leave`, for there are no lines to reach.
    void statement(bc_statement s) {
        begin_statement(s);
        const bc_phrase p = bc_translate_phrase(t, s.first_token, bc_ending::shown, false);
        if (p.is == kind::untranslated) return;
        if (t.code[p.end] == token::control) return keyword(p);
        if (p.is == kind::value) emit(bc_op::leave_with_value, p.use);
        if (p.is == kind::branch) has_lines() ? emit_branch(p.use) : emit(bc_op::leave, p.use);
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
        if (const function_object* const function = running_function())
            plan_call(function);
        else
            program.routines[t.routine].needs_frame = true;
        // Must be done before any statement is translated: destination() takes the last place for
        // the end.
        add_end();
        for (auto p = places.begin(); p != places.end() - 1; ++p) {
            bc_statement s = p->statement;
            if (p->in_braces) {
                begin_statement(s);
                emit(bc_op::leave, at_start(bc_op::leave), true);
                continue;
            }
            statement(s);
            // An :ElseIf or a :Case makes two statements: its mark, where the clause above it ends, and its condition.
            if (!has_marker(s.first_token)) continue;
            s.first_token -= control_size;
            statement(s);
        }
        begin_statement(places.back().statement);
        emit(has_lines() ? bc_op::exit : bc_op::leave);

        finish();
        // Only after finish() does `starts` hold the final numbers. Lines at the bottom without a
        // statement start at the end.
        program.routines[t.routine].line_count = std::uint32_t(first_of_line.size());
        for (const std::size_t first : first_of_line)
            program.line_starts.push_back(starts.at(places[first].statement.first_token));
        if (has_lines()) program.line_starts[0] = next_number() - 1; // the exit, for →0 and lines that aren't there
    }
};

// One line with a stop, trace or monitor keeps the whole function from being translated. A typed
// line has no such marks.
bool has_marked_lines() {
    if (reg.code->kind() != pocket_class::code) return false;
    const auto code = reg.code.value.as<code_pocket>();
    return std::any_of(code->lines(), code->lines() + code->line_count(),
                       [](line l) { return l.bits & (line::stop | line::trace | line::monitor); });
}

// Instructions speak of tokens by 16-bit offsets. A typed line may have more.
bool is_too_long() { return reg.code->block_words() * sizeof(word) > UINT16_MAX; }

} // namespace

word bc_translation::before(word offset) const { return offset - tok_token_bytes(code + offset); }

// The index is in the token byte itself, or the token has four bytes, from the left: first_name,
// high byte, low byte, `extension`. There 1 and 44 make 300. Any other extension is no name.
std::optional<unsigned> bc_translation::name_at(word offset) const {
    if (code[offset] >= token::first_name) return code[offset] - token::first_name;
    if (code[offset] != token::extension || code[offset - 3] != token::first_name) return {};
    return unsigned(code[offset - 2]) << 8 | code[offset - 1];
}

// `items` must not be empty, as its last one gets the mark that ends the list. Returns where the
// items begin: with 10 in the shared list and 3 added, 13 - 3 = 10.
std::uint32_t bc_translation::keep_list(std::vector<bc_list_item> items) {
    items.back().last = true;
    program.lists.insert(program.lists.end(), items.begin(), items.end());
    return std::uint32_t(program.lists.size() - items.size());
}

// Returns null when lines are marked or the code is too long. `body` is the first delimiter of a
// direct function, or 0 for lines. `earlier` may be null; otherwise its roles are taken over, and
// its attempts plus one: after 2 comes 3.
std::unique_ptr<bc_program> bc_translate(word body, const bc_program* earlier) {
    if (has_marked_lines() || is_too_long()) return nullptr;
    auto program = std::make_unique<bc_program>();
    if (earlier) {
        program->roles = earlier->roles;
        program->earlier_attempts = earlier->earlier_attempts + 1;
    }
    program->instructions.push_back({bc_op::leave}); // no statement begins at 0
    program->routines.push_back({program.get()});
    program->routines[0].direct = body != 0;
    bc_translation t{*program, code_start(), {body}};
    // The size is read anew on each pass, so a body added to the list during a translation gets
    // its turn. Its entry in `routines` must exist by then.
    for (; t.routine < t.bodies.size(); ++t.routine) {
        program->routines[t.routine].body = t.bodies[t.routine];
        t.direct() ? direct_translator(t).run(t.bodies[t.routine]) : lines_translator(t).run();
    }
    program->link();
    return program;
}

} // namespace zalvor
