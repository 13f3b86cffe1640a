// Translates a statement by going through its tokens as the token executor would, with cells in place of values. What
// that one would have in its registers is known at every token; it is noted wherever an instruction may decline.
#include "codes/function_codes.h"
#include "codes/idiom_rows.h"
#include "codes/sysname.h"
#include "core/bytecode/bc_variables.h"
#include "core/bytecode/translation/bc_last_uses.h"
#include "core/bytecode/translation/bc_tokens.h"
#include "core/functions/dfn.h"
#include "core/parse.h"
#include "memory/values/pockutil.h"
#include "scalar/scal.h"
#include "syntax/ctrl_match.h"

#include <bitset>
#include <ranges>
#include <set>

namespace zalvor {

namespace {

using opening = bc_level::opening;
using form_kind = bc_form::kind;

constexpr unsigned most_cells = 240, deepest_nesting = 32, most_parts = 64;

struct gives_up {}; // the token executor goes on from the last point

bool is_call(const bc_form& f) {
    return f.is == form_kind::cell || f.is == form_kind::braces || f.is == form_kind::self ||
           f.is == form_kind::operated;
}
bool composes_calls(const bc_form& f) { // see core/calls/bc_compositions.cpp
    static constexpr std::array operators{token::jot,  token::commute,       token::over,       token::rank_operator,
                                          token::each, token::product_dot, token::at};
    const auto is_derived_by = [&](token::code by) { return f.is_derived_by(by); };
    return (f.is == form_kind::train || std::ranges::any_of(operators, is_derived_by)) && f.has(is_call);
}
bool is_called(const bc_form& f) { return is_call(f) || composes_calls(f); }
bool repeats_call(const bc_form& f) { // f¨ f⌸ or f⍣n
    if (f.is_derived_by(token::power_operator)) return f.parts[1].is == form_kind::array && is_called(f.parts[0]);
    return (f.is_derived_by(token::each) || f.is_derived_by(token::key)) && is_called(f.parts[0]);
}
bool reduces_call(const bc_form& f) { // f/
    return (f.is_derived_by(token::slash) || f.is_derived_by(token::slash_first)) &&
           (f.parts[0].is == form_kind::cell || f.parts[0].is == form_kind::braces);
}
bool repeats_until(const bc_form& f) { // f⍣g
    const auto may_be_called = [](const bc_form& part) {
        return part.is == form_kind::cell || part.is == form_kind::braces;
    };
    return f.is_derived_by(token::power_operator) && may_be_called(f.parts[0]) &&
           (may_be_called(f.parts[1]) || f.parts[1].is == form_kind::code);
}
bc_repeated repeats_over_items(const bc_form& f) {
    return reduces_call(f) ? bc_repeated::reduce : bc_repeated::for_each;
}
bool makes_space(const bc_form& f) { return f.is == form_kind::code && bc_makes_space(f.code); }
bool is_new(const bc_form& f) { return f.is_code(sysfn_function_code(u"NEW")); }
bool needs_frame(const bc_form& f) { return f.is == form_kind::braces || f.is == form_kind::self; } // as a value
bool is_fetched(const bc_form& f) { return f.is == form_kind::cell || f.is == form_kind::array; }

// What may be applied on trial, or once more: see bc_apply_pure.
bool may_be_pure(const bc_form& f) {
    return !f.has([](const bc_form& part) {
        return needs_frame(part) || part.is == form_kind::operated || part.is_code(token::roll) || makes_space(part);
    });
}

// Not the trains that may have a quicker way as a whole: atops, and forks that begin with an array.
bool goes_in_parts(const bc_form& f, bool dyadic) {
    if (!may_be_pure(f) || f.has(is_call)) return false;
    const auto arrays = std::ranges::count(f.parts, form_kind::array, &bc_form::is);
    if (f.is_derived_by(token::jot)) return arrays == 0 || (arrays == 1 && !dyadic);
    return f.is == form_kind::train && f.parts.size() > 2 && arrays == 0;
}

bc_form with_kept_parts(bc_form f) {
    f.value.operand.kept = true;
    for (bc_form& part : f.parts) part = with_kept_parts(std::move(part));
    return f;
}

class phrase_translator : bc_token_reader {
    bc_program& program = t.program;
    const bc_ending ending;
    const bool takes_assigned;

    word at; // the token that is read next
    bc_level level;
    unsigned depth = 0;
    std::bitset<most_cells> in_use;
    bool alpha_is_there = false;
    bool assigned = false;   // the last thing that happened
    word idiom_marker = 0;   // stands before the function that comes
    std::uint32_t point = 0; // the latest

    struct place_in_program {
        std::size_t instructions;
        std::uint32_t point;
    };
    std::optional<place_in_program> selection; // (i⊃x)←v that has begun

    // Cells and instructions.

    bc_cell new_cells(unsigned count = 1) {
        for (unsigned first = bc_window::first_free, run = 0; first + run < most_cells;) {
            if (in_use[first + run]) {
                first += std::exchange(run, 0) + 1;
            } else if (++run == count) {
                while (run-- != 0) in_use.set(first + run);
                bc_cell& cells = program.routines[t.routine].cells;
                cells = std::max(cells, bc_cell(first + count));
                return bc_cell(first);
            }
        }
        throw gives_up{};
    }
    void free_cell(bc_operand o) {
        if (!o.kept) in_use.reset(o.cell);
    }
    static bc_list_item in_cell(bc_cell cell, bool single = true) { return {{cell, false}, {}, 0, single}; }

    std::uint32_t keep_level(const bc_level& l) {
        program.levels.push_back(l);
        return std::uint32_t(program.levels.size() - 1);
    }
    void mark() { mark(at); }
    void mark(word token) {
        program.points.push_back({std::uint32_t(program.statements.size() - 1), keep_level(level), std::uint16_t(token),
                                  level.statement_offset});
        point = std::uint32_t(program.points.size() - 1);
    }
    bc_point& here() { return program.points[point]; }

    bc_instruction instruction(bc_op op, const bc_list_item& y = {}) const {
        bc_instruction in{op};
        in.point = point;
        in.y = y.operand;
        in.constant = y.constant;
        return in;
    }
    void emit(const bc_instruction& in) { program.instructions.push_back(in); }
    bc_list_item emit_value(bc_instruction in, bool single = true) {
        in.to = new_cells();
        emit(in);
        return in_cell(in.to, single);
    }
    bc_instruction about_name(bc_op op, unsigned name, const bc_list_item& y = {}) const {
        bc_instruction in = instruction(op, y);
        in.name = std::uint16_t(name);
        return in;
    }
    void drop(const bc_list_item& value) {
        if (!value.operand.kept) emit(instruction(bc_op::drop, value));
        free_cell(value.operand);
    }
    static bc_list_item kept(bc_list_item value) {
        value.operand.kept = true;
        return value;
    }

    // An instruction has room for one constant.
    void give_left(bc_instruction& in, bc_list_item& x) {
        if (x.operand.cell == bc_window::constant && in.y.cell == bc_window::constant)
            x = emit_value(instruction(bc_op::copy, x));
        in.x = x.operand;
        if (x.operand.cell == bc_window::constant) in.constant = x.constant;
    }

    // Values.

    // The values that wait become one; afterwards the point is that of the same token.
    void form_strand() {
        if (level.left.size() < 2) return;
        bc_instruction in = instruction(bc_op::strand);
        in.list = t.keep_list({level.left.rbegin(), level.left.rend()});
        const bc_list_item strand = emit_value(in, false);
        for (const bc_list_item& part : level.left) free_cell(part.operand);
        level.left = {strand};
        mark(here().token);
    }
    bc_list_item take_left() {
        const bc_list_item value = level.left.empty() ? bc_list_item{} : level.left[0];
        level.left.clear();
        return value;
    }

    bc_list_item literal(unsigned index, bool single) {
        const bc_value number = single ? bc_number_in(entry(index)->value.get()) : bc_none;
        if (!number.empty()) return {{bc_window::constant}, number};
        return emit_value(about_name(bc_op::literal, index), single);
    }

    void need_alpha() {
        bc_instruction in = instruction(bc_op::need_value);
        in.x = {bc_window::alpha};
        if (!std::exchange(alpha_is_there, true)) emit(in);
    }

    // The name or dotted reference is its subject; `token` goes to what stands before that.
    bc_instruction about_subject(bc_op op, word& token) {
        if (const auto name = name_at(token)) {
            token = before(token);
            return about_name(op, *name);
        }
        const std::optional<bc_path> path = read_path(token);
        if (!path || path->from == bc_path::start::pick) throw gives_up{};
        return about_path(op, *path);
    }
    bc_instruction about_path(bc_op op, const bc_path& path) {
        bc_instruction in = instruction(op);
        in.path = std::uint32_t(program.paths.size());
        program.paths.push_back(path);
        return in;
    }

    // The same, or (i⊃x).name, or x[i].name. The space that this picks is dropped when the instruction is there.
    bc_instruction about_member(bc_op op, word& token) {
        word end = token;
        std::optional<bc_path> path = name_at(token) ? std::nullopt : read_path(end);
        if (!path || path->from != bc_path::start::pick) return about_subject(op, token);
        path->first = pick_space(path->first);
        path->from = bc_path::start::cell;
        token = end;
        return about_path(op, *path);
    }
    void drop_picked_space(const bc_instruction& in) {
        if (in.path == bc_nowhere) return;
        const bc_path& path = program.paths[in.path];
        if (path.from == bc_path::start::cell && path.first >= bc_window::first_free) drop(in_cell(path.first));
    }

    // If any of this declines, the token executor begins the whole reference.
    bc_cell pick_space(word end) {
        word token = before(end);
        bc_list_item array = fetch_value(token);
        bc_list_item index = fetch_value(token = before(token));
        if (code(end) == token::close_bracket) std::swap(array, index);
        bc_instruction pick = instruction(bc_op::pick_space, array);
        give_left(pick, index);
        const bc_cell space = emit_value(pick).operand.cell;
        for (const bc_operand used : {pick.x, pick.y}) free_cell(used);
        return space;
    }

    bc_wanted result_wanted(bool branch = false) const { // of a call that ends the phrase, which `at` has reached
        const bool keyword = code(at) == token::control && !t.direct();
        if (ending == bc_ending::result) return bc_wanted::as_by_caller;
        return ending == bc_ending::shown && !keyword && !branch ? bc_wanted::no : bc_wanted::yes;
    }

    bc_list_item call_niladic() {
        // x.f⍬: if f is a method of .NET that takes no argument, the ⍬ is dropped (exec_drop_needless_argument).
        if (code(at) == token::reference_end && code(at + 1) == token::zilde) throw gives_up{};
        bc_instruction call = instruction(bc_op::call);
        call.f = emit_value(about_subject(bc_op::niladic_name, at)).operand;
        if (depth == 0 && !level.function && level.left.empty() && ends_phrase(at)) call.wanted = result_wanted();
        return finish_application(call, {});
    }

    bc_list_item read_value() {
        if (is_named(at) && role_at(at) == bc_role::niladic) return call_niladic();
        if (is_literal(at) && !level.function && level.left.empty()) latest_literal = at;
        return fetch_value(at);
    }

    bc_list_item fetch_value(word& next) { // which goes to what stands before it
        const word token = next;
        if (is_named(token)) {
            const bc_instruction in = about_member(name_at(token) ? bc_op::variable : bc_op::member, next);
            const bc_list_item value = emit_value(in);
            drop_picked_space(in);
            return value;
        }
        next = before(token);
        if (is_operand(token)) return emit_value(about_name(bc_op::operand, code(token - 1)));
        switch (code(token)) {
        case token::constant:
        case token::numeric_vector: return literal(code(token - 1), code(token) == token::constant);
        case token::zilde: return emit_value(instruction(bc_op::zilde));
        case token::niladic_name: return emit_value(about_name(bc_op::system_constant, code(token - 1)));
        case token::system_variable:
            if (!bc_is_setting(code(token - 1))) throw gives_up{};
            return emit_value(about_name(bc_op::setting, code(token - 1)));
        default:
            if (is_special(token, special::omega)) return {{bc_window::omega}};
            need_alpha();
            return {{bc_window::alpha}};
        }
    }

    void join(const bc_list_item& value) {
        level.left.push_back(value);
        assigned = false;
        if (level.left.size() > most_parts) {
            mark();
            form_strand();
        }
        if (level.function.is_code(token::open_bracket)) index();
    }

    // Parentheses and brackets.

    void open(opening by) {
        if (++depth > deepest_nesting) throw gives_up{};
        const std::uint16_t offset = level.statement_offset;
        level = {by, keep_level(level), std::uint16_t(at), offset};
        --at;
    }
    void back_to_outer() {
        level = program.levels[level.outer];
        --depth;
    }

    void close_parenthesis() {
        if (level.selects) return end_selection();
        finish_pending();
        if (level.by != opening::parenthesis || level.left.empty()) throw gives_up{};
        bc_list_item value = take_left();
        value.single = true;
        back_to_outer();
        --at;
        join(value);
    }

    bool ends_argument(word token) const {
        return what_is(token) == (code(token) == token::close_bracket ? token_is::other : token_is::value);
    }

    void require_no_strand(word token) {
        if (!cannot_join_strand(token)) throw gives_up{};
        if (is_named(token) || is_operand(token)) emit(function_load(token));
    }

    bool in_brackets() const { return level.by == opening::bracket || level.by == opening::semicolon; }

    void open_bracket() {
        finish_pending();
        if (!in_brackets()) throw gives_up{};
        if (is_target()) return assign_items();
        if (!ends_argument(at - 1)) throw gives_up{};
        level.right = take_left();
        level.function = bc_form::primitive(token::open_bracket);
        level.statement_offset = std::uint16_t(at--);
    }

    // The first index is given; the levels of the brackets are left.
    std::vector<bc_list_item> take_indices(const bc_list_item& first) {
        std::vector<bc_list_item> indices{first};
        while (level.by == opening::semicolon) {
            back_to_outer();
            indices.push_back(take_left());
        }
        back_to_outer();
        return indices;
    }

    // The brackets apply to this value alone if no other follows it.
    void index() {
        mark();
        require_no_strand(at);
        bc_instruction in = instruction(bc_op::index);
        bc_list_item array = take_left();
        give_left(in, array);
        const std::vector<bc_list_item> indices = take_indices(level.right);
        in.list = t.keep_list(indices);
        const bc_list_item value = emit_value(in);
        free_cell(array.operand);
        for (const bc_list_item& i : indices) free_cell(i.operand);
        join(value);
    }

    // Functions.

    bc_instruction function_load(word token) {
        if (is_named(token)) {
            const bc_role role = role_at(token);
            bc_instruction in = about_subject(bc_op::function_name, token);
            in.function = std::uint16_t(role);
            return in;
        }
        bc_instruction in = about_name(bc_op::operand, code(token - 1));
        in.flag = true;
        return in;
    }

    std::uint32_t new_routine(word opening_brace) {
        t.bodies.push_back(ctrl_link(t.code + opening_brace));
        program.routines.push_back({&program});
        program.routines.back().direct = true;
        return std::uint32_t(program.routines.size() - 1);
    }

    void make_closure(bc_form& operand) {
        if (operand.is != form_kind::braces) return;
        bc_instruction in = instruction(bc_op::closure);
        in.function = operand.code;
        in.target = operand.routine;
        operand = {.is = form_kind::cell, .value = emit_value(in)};
    }

    void make_closures(bc_form& within) {
        make_closure(within);
        for (bc_form& part : within.parts) make_closures(part);
    }

    // The parts that haven't been fetched yet, from the right.
    void fetch_parts(bc_form& f) {
        for (bc_form& part : f.parts | std::views::reverse) fetch_parts(part);
        const bool looks_at_operand = f.is == form_kind::operated || f.is_derived_by(token::key);
        if (looks_at_operand) std::ranges::for_each(f.parts, [&](bc_form& part) { make_closure(part); });
        word token = f.code;
        if (f.is == form_kind::braces) f.routine = new_routine(ctrl_link(t.code + token));
        if (!is_fetched(f) || f.value.operand.present()) return;
        f.value = f.is == form_kind::cell ? emit_value(function_load(token)) : fetch_value(token);
        if (f.is == form_kind::array && !is_literal(f.code)) emit(instruction(bc_op::need_array, kept(f.value)));
    }

    bool has_names(const bc_form& f) const {
        return f.has([&](const bc_form& part) { return is_fetched(part) && !is_literal(part.code); });
    }

    // Nothing can stop between its tokens, so it is fetched as a whole.
    void fetch_function(written_function& f) {
        fetch_parts(f.form);
        if (f.form.leftmost().is == form_kind::array) require_no_strand(f.end);
    }

    void let_wait(written_function& f) {
        if (idiom_marker) {
            const bool takes_last = idiom(code(idiom_marker - 1)) == idiom::upper_right_pick;
            mark(std::exchange(idiom_marker, 0));
            emit(instruction(bc_op::need_small, kept(level.left[0])));
            program.instructions.back().flag = takes_last;
        }
        level.right = take_left();
        level.function = std::move(f.form);
        level.statement_offset = std::uint16_t(f.first_read + 1);
        at = f.end;
        assigned = false;
    }

    // The function that waits is applied once the first token of this one has been read, or its first group.
    void meet_function() {
        std::optional<written_function> f = read_function(at);
        if (!f || (!level.function && level.left.empty())) throw gives_up{};
        if (bc_has_open_slash(f->form) && !ends_argument(f->end) && !f->form.is_derived_by(token::commute))
            throw gives_up{};
        if (bc_has_open_slash(level.function) && level.left.empty()) throw gives_up{};
        const bool only_shows = f->form.is_code(token::right_tack) && ends_phrase(f->end);
        if (only_shows && t.direct() && is_called(level.function))
            throw gives_up{}; // a tail call, though it doesn't look like one
        form_strand();
        const bool calls = level.function.has(is_call) || is_new(level.function);
        calls ? fetch_first_name(*f) : fetch_function(*f);
        if (level.function) {
            apply(bc_wanted::yes);
            mark(idiom_marker ? idiom_marker : at);
        }
        if (calls) fetch_function(*f);
        let_wait(*f);
    }

    // The call that comes may give the name another meaning.
    void fetch_first_name(written_function& f) {
        if (is_closing_group(at) && has_names(f.form)) throw gives_up{};
        if (!is_named(at)) return;
        if (is_monadic_operator(at)) throw gives_up{};
        bc_form* first = &f.form;
        while (!first->parts.empty()) first = &first->parts.back();
        fetch_parts(*first);
        here().pending = first->value.operand.cell;
        here().behind_pending = std::uint16_t(f.first_read);
    }

    // f⍤1⊢y: the value that was read last is the right operand, so the function that waits has no left argument.
    void meet_dyadic_operator() {
        if (level.left.empty() || level.function.is != form_kind::code || !bc_is_primitive(level.function.code))
            throw gives_up{};
        form_strand();
        std::optional<written_function> f = read_with_operand(at, level.left[0]);
        if (!f) throw gives_up{};
        fetch_function(*f);
        level.left.clear();
        apply(bc_wanted::yes);
        let_wait(*f);
    }

    // 0=≡y, ⊃⌽y, ⊃⍋y and ⊃⍒y need only a part of what the function before them answers.
    void ask_for_part(unsigned function, const bc_list_item& x, const bc_list_item& y) {
        bc_instruction& last = program.instructions.back();
        if (last.op != bc_op::primitive || last.x.present() || y.operand.kept || last.to != y.operand.cell) return;
        if (last.function == token::depth)
            last.flag = function == token::equal && x.constant.bits == bc_value::whole(0).bits;
        else if (last.function == token::reverse || last.function == token::grade_up ||
                 last.function == token::grade_down)
            last.flag = function == token::disclose && !x.operand.present();
    }

    bc_list_item apply_primitive(unsigned function, bc_list_item x, const bc_list_item& y) {
        if (function == token::right_tack || function == token::left_tack) {
            const bool gives_left = function == token::left_tack && x.operand.present();
            drop(gives_left ? y : x);
            return gives_left ? x : y;
        }
        if (!x.operand.present() && asks_for_alpha(function)) {
            const bc_list_item its_class = emit_value(instruction(bc_op::class_of_alpha));
            drop(y);
            return its_class;
        }
        ask_for_part(function, x, y);
        bc_instruction in = instruction(bc_primitive_op(function, x.operand.present()), y);
        in.function = std::uint16_t(function);
        return finish_application(in, x);
    }

    bc_list_item finish_application(bc_instruction in, bc_list_item x) {
        give_left(in, x);
        const bc_list_item value = emit_value(in);
        if (!bc_lengthens_argument(in)) // or it may have to wait
            for (const bc_operand used : {in.x, in.y, in.f}) free_cell(used);
        return value;
    }

    // The call, between the instructions that bring its next arguments and collect its answers.
    void emit_repeated(bc_instruction call, bc_repeated how) {
        static constexpr struct {
            bc_op begin, next;
        } steps[] = {{},
                     {bc_op::each_begin, bc_op::each_next},
                     {bc_op::power_begin, bc_op::power_next},
                     {bc_op::reduce_begin, bc_op::reduce_next}};
        const auto [begin, next] = steps[unsigned(how)];
        bc_instruction step = call;
        step.op = begin;
        emit(step);
        call.repeated = how;
        if (how == bc_repeated::reduce) call.x = call.y; // it has a left argument
        call.x.kept = call.y.kept = call.f.kept = true;
        emit(call);
        step.op = next;
        emit(step);
    }

    bc_list_item apply_to_groups(bc_instruction call, bc_list_item x) {
        constexpr unsigned cells = 5, to_the_end = 4; // the last cells are for the keys and their groups
        give_left(call, x);
        call.to = new_cells(cells);
        bc_instruction step = call;
        step.op = bc_op::cells_begin;
        step.function = token::key;
        step.target = to_the_end;
        emit(step);
        call.x = {bc_cell(call.to + cells - 2), false};
        call.y = {bc_cell(call.to + cells - 1), false};
        call.f.kept = true;
        emit_repeated(call, bc_repeated::for_each);
        step.op = bc_op::cells_end;
        emit(step);
        for (const bc_operand used : {step.x, step.y, step.f}) free_cell(used);
        for (bc_cell cell = call.to + 1; cell != call.to + cells; ++cell) free_cell({cell, false});
        return in_cell(call.to);
    }

    bc_list_item apply_repeated(const bc_form& f, bc_instruction call, bc_list_item x) {
        if (f.is_derived_by(token::key)) return apply_to_groups(call, x);
        constexpr unsigned cells = 3; // the answers, their number, and an item on its way
        const bool by_power = f.is_derived_by(token::power_operator);
        if (by_power && call.wanted == bc_wanted::no) throw gives_up{};
        give_left(call, x);
        call.to = new_cells(cells);
        if (by_power) call.list = t.keep_list({f.parts[1].value});
        if (reduces_call(f)) call.function = f.code;
        emit_repeated(call, by_power ? bc_repeated::power : repeats_over_items(f));
        for (const bc_operand used :
             {call.x, call.y, call.f, {bc_cell(call.to + 1), false}, {bc_cell(call.to + 2), false}})
            free_cell(used);
        return in_cell(call.to);
    }

    // The strand of a class and its argument need not be made when the next instruction would take it apart.
    void mark_pair_for_new(const bc_list_item& y) {
        if (program.instructions.empty()) return;
        bc_instruction& strand = program.instructions.back();
        if (strand.op != bc_op::strand || strand.to != y.operand.cell || y.operand.kept) return;
        const bc_list_item* const items = &program.lists[strand.list];
        if (items[0].single && items[1].single && items[1].last) strand.op = bc_op::pair_for_new;
    }

    bc_list_item apply_new(const bc_list_item& y, bc_wanted wanted) {
        constexpr unsigned cells = 3; // the instance, its constructor, and the argument of that
        bc_instruction making = instruction(bc_op::new_instance, y), call = instruction(bc_op::construct);
        making.wanted = wanted;
        making.to = new_cells(cells);
        call.wanted = bc_wanted::no;
        call.f = {bc_cell(making.to + 1), false};
        call.y = {bc_cell(making.to + 2), false};
        call.to = call.y.cell;
        mark_pair_for_new(y);
        emit(making);
        emit(call);
        for (const bc_operand used : {making.y, call.f, call.y}) free_cell(used);
        return in_cell(making.to);
    }

    bc_list_item apply_call(const bc_form& f, const bc_list_item& x, const bc_list_item& y, bc_wanted wanted) {
        const bool repeats = repeats_call(f) || reduces_call(f);
        bc_form called = repeats ? f.parts[0] : f;
        const bool composed = composes_calls(called), made = composed || called.is == form_kind::operated;
        if (composed) make_closures(called);
        bc_instruction in = instruction(made || called.is == form_kind::cell ? bc_op::call : bc_op::call_inner, y);
        in.f = made ? make_function(called) : called.value.operand;
        in.flag = called.is == form_kind::self;
        in.target = called.routine;
        in.wanted = wanted;
        if (is_call(f) && !made && wanted == bc_wanted::as_by_caller && x.operand.present())
            bc_let_join_wait(program.instructions, y.operand.cell);
        const bc_list_item value = repeats ? apply_repeated(f, in, x) : finish_application(in, x);
        if (f.is_derived_by(token::power_operator)) drop(f.parts[1].value);
        if (made) drop_parts(called);
        return value;
    }

    // Both calls leave their arguments: a hand-over between them gives these to the operator's frame.
    bc_list_item apply_until(const bc_form& f, bc_list_item x, const bc_list_item& y, bc_wanted wanted) {
        const auto call_of = [&](const bc_form& part, bc_repeated how) {
            bc_instruction call = instruction(part.is == form_kind::braces ? bc_op::call_inner : bc_op::call);
            call.f = part.is == form_kind::code ? make_function(part) : part.value.operand;
            call.target = part.routine;
            call.wanted = wanted;
            call.repeated = how;
            return call;
        };
        bc_instruction call = call_of(f.parts[0], bc_repeated::until);
        bc_instruction test = call_of(f.parts[1], bc_repeated::until_test);
        give_left(call, x);
        const bc_operand functions[] = {call.f, test.f};
        const bc_list_item current = emit_value(instruction(bc_op::copy, kept(y)));
        call.y = kept(current).operand;
        call.to = new_cells();
        call.x.kept = call.f.kept = true;
        emit(call);
        test.x = {call.to};
        test.y = call.y;
        test.to = new_cells();
        test.f.kept = true;
        emit(test);
        test.op = bc_op::until_next;
        test.target = std::uint32_t(-2);
        emit(test);
        for (const bc_operand done : {x.operand, y.operand, functions[0], functions[1]}) drop({done});
        free_cell(current.operand);
        free_cell({test.to, false});
        return in_cell(call.to);
    }

    bc_operand make_function(const bc_form& f) {
        if (f.has(needs_frame)) throw gives_up{};
        bc_instruction in = instruction(bc_op::function);
        in.list = keep_form(f);
        return emit_value(in).operand;
    }

    void drop_parts(const bc_form& f) {
        for (const bc_form& part : f.parts) drop_parts(part);
        drop(f.value);
    }

    bc_list_item apply_derived(const bc_form& f, const bc_list_item& x, const bc_list_item& y) {
        if (!may_be_pure(f)) throw gives_up{};
        bc_instruction in = instruction(bc_op::derived, y);
        const bool reduces = f.is_derived_by(token::slash) || f.is_derived_by(token::slash_first);
        if (reduces && !x.operand.present() && f.parts[0].is == form_kind::code && scal_is_dyadic(f.parts[0].code)) {
            in.op = bc_op::fold;
            in.function = f.parts[0].code;
        }
        in.list = keep_form(f);
        const bc_list_item value = finish_application(in, x);
        drop_parts(f);
        return value;
    }

    // A fork or a composition of primitives is applied part by part. Any of these may decline or fail, and then the
    // whole begins again: so all that it needs is kept to the end.
    bc_list_item apply_in_parts(const bc_form& f, const bc_list_item& x, const bc_list_item& y) {
        bc_list_item value = apply_parts(with_kept_parts(f), kept(x), kept(y));
        if (value.operand.kept) value = emit_value(instruction(bc_op::copy, value));
        drop_parts(f);
        drop(x);
        drop(y);
        return value;
    }

    bc_list_item apply_parts(const bc_form& f, const bc_list_item& x, const bc_list_item& y) {
        const auto apply = [&](const bc_form& part, const bc_list_item& left, const bc_list_item& right) {
            return apply_function(part, left, right, bc_wanted::yes);
        };
        const bc_form &first = f.parts.front(), &last = f.parts.back();
        if (first.is == form_kind::array) return apply(last, first.value, y);
        if (last.is == form_kind::array) return apply(first, y, last.value);
        if (f.is_derived_by(token::jot)) return apply(first, x, apply(last, {}, y));
        const bc_list_item right = apply(last, x, y);
        return apply(f.parts[1], apply(first, x, y), right);
    }

    std::uint32_t keep_form(const bc_form& f) {
        program.forms.push_back(f);
        return std::uint32_t(program.forms.size() - 1);
    }

    bc_list_item apply_function(const bc_form& f, const bc_list_item& x, const bc_list_item& y, bc_wanted wanted) {
        const bool dyadic = x.operand.present();
        const bool reduces = reduces_call(f) && !dyadic && wanted != bc_wanted::no;
        if (is_called(f) || repeats_call(f) || reduces) return apply_call(f, x, y, wanted);
        if (repeats_until(f) && wanted != bc_wanted::no) return apply_until(f, x, y, wanted);
        if (f.is_derived_by(token::commute) && f.parts[0].is == form_kind::code && dyadic)
            return apply_function(f.parts[0], y, x, wanted);
        if (f.is != form_kind::code) return goes_in_parts(f, dyadic) ? apply_in_parts(f, x, y) : apply_derived(f, x, y);
        if (makes_space(f) ? dyadic : bc_is_slash(f.code) && !dyadic) throw gives_up{};
        if (!makes_space(f)) return apply_primitive(f.code, x, y);
        return is_new(f) ? apply_new(y, wanted) : finish_application(instruction(bc_op::new_space, y), x);
    }

    // Afterwards the answer waits as a value.
    void apply(bc_wanted wanted) {
        if (!level.right.operand.present()) throw gives_up{};
        const bc_list_item value =
            apply_function(level.function, level.left.empty() ? bc_list_item{} : level.left[0], level.right, wanted);
        level.function = {};
        level.right = {};
        level.left = {value};
        level.left[0].single = true;
    }

    void finish_pending(bc_wanted wanted = bc_wanted::yes) {
        form_strand();
        if (!level.function) return;
        apply(wanted);
        mark();
    }

    // Assignment. Up to the last store the point is the one before the arrow.

    bool is_target() const {
        const bc_level* l = &level;
        while (l->by == opening::semicolon) l = &program.levels[l->outer];
        return program.levels[l->outer].target;
    }

    bool may_follow_target(word token) const { // what a name there means is for the token executor to find out
        return ends_phrase(token) || code(token) == token::open_parenthesis || code(token) == token::assign ||
               (!is_named(token) && what_is(token) == token_is::function);
    }
    bool value_is_taken(word token) const {
        return takes_assigned || !ends_phrase(token) || depth != 0 || (code(token) == token::control && !t.direct());
    }

    // Of an assignment: a name, a dotted reference or a setting.
    using target = bc_instruction;

    // From the right. Of a name that is given twice the last value counts.
    static bool become_local(const std::vector<target>& targets) {
        std::set<std::uint16_t> names;
        return std::ranges::all_of(
            targets, [&](const target& in) { return in.op == bc_op::store_local && names.insert(in.name).second; });
    }

    void assign_strand(const std::vector<target>& targets, const bc_list_item& value) {
        for (const target& name : targets)
            if (name.op != bc_op::store_setting) emit(about_name(bc_op::need_plain_name, name.name));
        bc_instruction check = instruction(bc_op::need_items, kept(value));
        check.target = std::uint32_t(targets.size());
        emit(check);
        const bool from_right = become_local(targets);
        const std::size_t count = targets.size();
        for (std::size_t i = 0; i < count; ++i) {
            const std::size_t target = from_right ? i : count - 1 - i;
            bc_instruction pick = instruction(bc_op::item, kept(value));
            pick.target = std::uint32_t(count - 1 - target);
            const bc_list_item item = emit_value(pick);
            emit(with_value(targets[target], item));
            free_cell(item.operand);
        }
        if (!value.operand.kept) emit(instruction(bc_op::drop, value));
    }

    static bc_instruction with_value(bc_instruction in, const bc_list_item& value) {
        in.y = value.operand;
        in.constant = value.constant;
        return in;
    }

    void modify(const bc_form& f, target subject, const bc_list_item& value) {
        const bool plain = f.is == form_kind::code;
        subject.function = f.leftmost().code;
        if (plain && scal_is_dyadic(f.code)) {
            subject.op = bc_op::variable_to_change;
            const bc_list_item changed = apply_primitive(f.code, emit_value(subject), value);
            subject.op = bc_op::store;
            emit(with_value(subject, changed));
            return free_cell(changed.operand);
        }
        subject.op = bc_op::modify;
        if (f.is_code(token::comma) || f.is_code(token::table)) subject.op = bc_op::append;
        if (f.is_code(token::right_tack)) subject.op = bc_op::replace_variable;
        subject.list = keep_form(bc_form::derived(token::assign, f));
        emit(with_value(subject, value));
    }

    // The primitive before an arrow, perhaps commuted; `token` goes to what stands before it.
    bc_form modifier(word& token) const {
        const bool commuted = code(token) == token::commute;
        const unsigned function = code(token - commuted);
        if (!(bc_is_primitive(function) || (commuted && bc_is_slash(function))) || function == token::roll) return {};
        token -= 1 + commuted;
        return commuted ? bc_form::derived(token::commute, bc_form::primitive(function)) : bc_form::primitive(function);
    }

    // From the right; `token` goes to what stands before them. Settings don't mix with names.
    std::vector<target> read_targets(word& token, bc_op store) {
        if (code(token) == token::reference_end) return {about_member(bc_op::store, token)};
        const bool enclosed = code(token) == token::close_parenthesis;
        token -= enclosed;
        std::vector<target> targets;
        for (; code(token) == token::system_variable && bc_is_setting(code(token - 1)); token = before(token))
            targets.push_back(about_name(bc_op::store_setting, code(token - 1)));
        if (targets.empty())
            while (name_at(token)) targets.push_back(about_subject(store, token));
        if (targets.empty() || (enclosed && (targets.size() == 1 || code(token--) != token::open_parenthesis)))
            throw gives_up{};
        return targets;
    }

    void assign() {
        finish_pending();
        if (level.left.empty()) throw gives_up{};
        word token = at - 1;
        const bc_form function = modifier(token);
        here().failing = std::uint16_t(at);
        const bool jot = code(token) == token::jot;
        if (jot && function) throw gives_up{};       // x∘+←5 isn't x+←5
        const bool makes_local = t.direct() && !jot; // x∘←5 doesn't
        token -= jot;
        if (code(token) == token::close_bracket) return let_arrow_wait(function, token, opening::bracket);
        if (assign_end(function, token) || begin_selection(function, token)) return;

        const std::vector<target> targets = read_targets(token, makes_local ? bc_op::store_local : bc_op::store);
        const bool only_one = function || (t.direct() && !makes_local);
        if (!may_follow_target(token) || (only_one && (targets.size() > 1 || targets[0].op == bc_op::store_setting)))
            throw gives_up{};
        const bool taken = value_is_taken(token);
        const bc_list_item value = taken ? kept(level.left[0]) : level.left[0];
        if (targets.size() > 1)
            assign_strand(targets, value);
        else if (function)
            modify(function, targets[0], value);
        else
            emit(with_value(targets[0], value));
        drop_picked_space(targets[0]);
        if (!taken && !function && makes_local) let_go_of_argument(value);
        if (!taken) free_cell(take_left().operand);
        level.statement_offset = std::uint16_t(at);
        at = token;
        assigned = true;
    }

    // x←⍵ or (x y)←⍵ as a statement: if ⍵ is needed no more, the rest of the function can change x where it lies. That
    // has to be one line without error guards, or ⍵ could be looked at after an error, and must have nothing that might
    // run ⍎.
    void let_go_of_argument(const bc_list_item& argument) {
        const bool is_omega = argument.operand.cell == bc_window::omega;
        if (!is_omega && argument.operand.cell != bc_window::alpha) return;
        unsigned delimiter = unsigned(t.bodies[t.routine]);
        for (; !ctrl_closes_braces(t.code[delimiter]); delimiter = ctrl_link(t.code + delimiter))
            if (t.code[delimiter] == control::line_end || t.code[delimiter] == control::error_guard) return;
        std::vector<bc_list_item> names;
        bool changes_items = false;
        const word end = program.statements.back().first_token;
        for (word token = before(delimiter + 1), right = 0; token > end; right = std::exchange(token, before(token))) {
            const std::optional<unsigned> name = name_at(token);
            if (name) names.push_back({.name = std::uint16_t(*name)});
            if (!name && !is_harmless(token, is_omega ? special::omega : special::alpha)) return;
            changes_items |= !name && code(right) == token::assign;
        }
        if (!changes_items || names.empty()) return;
        bc_instruction in = instruction(bc_op::let_go, argument);
        in.list = t.keep_list(names);
        emit(in);
    }

    bool is_harmless(word token, special argument) const {
        switch (code(token)) {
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
        case token::control: return code(token - 1) == control::diamond || code(token - 1) == control::guard;
        case token::special_name:
            return !is_special(token, argument) && !is_operand(token) && !is_special(token, special::del);
        default: return bc_is_primitive(code(token)) || bc_is_slash(code(token));
        }
    }

    // name←{...} or name←+/÷≢ as a statement of a direct function, and not its last one.
    bool define_function() {
        std::optional<written_function> f = t.direct() && !takes_assigned ? read_function(at) : std::nullopt;
        if (!f || code(f->end) != token::assign || !name_at(f->end - 1) || !ends_phrase(before(f->end - 1)))
            return false;
        const bool tacit = !f->form.parts.empty() && !f->form.has(is_call) && !bc_has_open_slash(f->form);
        if (!tacit && f->form.is != form_kind::braces) return false;
        fetch_parts(f->form);
        bc_instruction in = about_name(bc_op::define, *name_at(f->end - 1));
        in.function = f->form.code;
        in.target = f->form.routine;
        f->form.complete = true;
        if (tacit) in.f = make_function(f->form);
        emit(in);
        free_cell(in.f);
        drop_parts(f->form);
        program.roles[in.name] = bc_role::function;
        at = before(f->end - 1);
        return assigned = true;
    }

    // x[i]←v and (i⊃x)←v: the places are evaluated while the arrow waits.
    void let_arrow_wait(const bc_form& function, word bracket, opening by) {
        take_value_of_arrow(function, by);
        at = bracket;
        open(by);
    }
    void take_value_of_arrow(const bc_form& function, opening by) {
        if (depth != 0 || (takes_assigned && ending != bc_ending::result)) throw gives_up{};
        const bool joins =
            function.is_code(token::comma) || (function.is_code(token::table) && by == opening::parenthesis);
        if (function && !joins && (function.is != form_kind::code || !scal_is_dyadic(function.code))) throw gives_up{};
        level.right = take_left();
        level.function = function ? bc_form::derived(token::assign, function) : bc_form::primitive(token::assign);
        level.target = true;
        level.statement_offset = std::uint16_t(at);
    }

    // (⊃x)←v and (⊃⌽x)←v
    bool assign_end(const bc_form& function, word bracket) {
        if (code(bracket) != token::close_parenthesis || !name_at(bracket - 1)) return false;
        word token = before(bracket - 1);
        if (code(token) == token::idiom) token = before(token);
        const bool is_last = code(token) == token::reverse;
        if (is_last) token = before(token);
        if (code(token) != token::disclose || code(token - 1) != token::open_parenthesis) return false;
        bc_instruction in = about_name(bc_op::store_selected, *name_at(bracket - 1));
        in.flag = true;
        in.target = is_last ? bc_end::last : bc_end::first;
        take_value_of_arrow(function, opening::parenthesis);
        store_items(in, {{{bc_window::constant}, bc_value::whole(0)}}, token - 2);
        return true;
    }

    // (i⊃x)←v and (i j⌷x)←v
    bool begin_selection(const bc_form& function, word bracket) {
        if (code(bracket) != token::close_parenthesis || !name_at(bracket - 1)) return false;
        const word function_token = before(bracket - 1);
        const bool selects = code(function_token) == token::disclose || code(function_token) == token::squad;
        if (!selects || code(function_token - 1) == token::open_parenthesis) return false;
        const unsigned name = *name_at(bracket - 1);
        selection = {program.instructions.size(), point};
        emit(about_name(bc_op::need_variable, name));
        let_arrow_wait(function, bracket, opening::parenthesis);
        level.selects = true;
        level.place = std::uint16_t(name);
        level.function = bc_form::primitive(code(function_token));
        level.statement_offset = std::uint16_t(function_token);
        at = function_token - 1;
        return true;
    }

    void end_selection() {
        const std::span<const bc_instruction> since_x_was_read =
            std::span(program.instructions).subspan(selection->instructions + 1);
        const auto may_change_x = [](const bc_instruction& in) { return in.op >= bc_op::call; };
        if (std::ranges::any_of(since_x_was_read, may_change_x)) throw gives_up{};
        if (!std::ranges::all_of(level.left, &bc_list_item::single)) form_strand();
        if (level.left.empty()) throw gives_up{};
        bc_instruction in = about_name(bc_op::store_selected, level.place);
        in.flag = level.function.is_code(token::disclose);
        const std::vector<bc_list_item> places(level.left.rbegin(), level.left.rend());
        back_to_outer();
        store_items(in, places, at - 1);
        selection.reset();
    }

    // What selects from x may change it, and the token executor has x before that.
    void take_back_selection() {
        program.instructions.erase(program.instructions.begin() + std::ptrdiff_t(selection->instructions),
                                   program.instructions.end());
        point = selection->point;
    }

    void assign_items() {
        word token = at - 1;
        if (!is_named(token)) throw gives_up{};
        const bc_instruction in = about_member(bc_op::store_item, token);
        here().failing = std::uint16_t(at);
        const std::vector<bc_list_item> indices = take_indices(take_left());
        store_items(in, indices, token);
    }

    void store_items(bc_instruction in, const std::vector<bc_list_item>& places, word end) {
        if (!ends_phrase(end) || value_is_taken_at_top(end)) throw gives_up{};
        const bc_list_item value = level.right;
        in = with_value(in, takes_assigned ? kept(value) : value);
        in.function = level.function.parts.empty() ? 0 : level.function.parts[0].code;
        const bool joins = in.function == token::comma || in.function == token::table;
        if (joins || in.op == bc_op::store_selected) here().failing = level.statement_offset; // the arrow
        in.list = t.keep_list(places);
        emit(in);
        drop_picked_space(in);
        level = {};
        if (takes_assigned) level.left = {value};
        at = end;
        assigned = true;
    }
    bool value_is_taken_at_top(word token) const { return code(token) == token::control && !t.direct(); }

    // The phrase as a whole.

    void meet_idiom() {
        const unsigned number = code(at - 1);
        if (number >= idiom_count || idiom(number) == idiom::euler) throw gives_up{};
        if (idiom_rows[number].use == idiom_use::body) {
            bc_instruction in = instruction(bc_op::need_small, {{bc_window::omega}});
            in.x = {bc_window::alpha};
            emit(in);
        } else if (code(before(at)) != token::assign) {
            idiom_marker = at;
        }
        at = before(at);
    }

    bc_phrase end(bool branch) {
        if (depth != 0) throw gives_up{};
        const bool keyword = code(at) == token::control && !t.direct();
        form_strand();
        if (ending == bc_ending::guard) {
            here().for_guard = true;
            here().failing = std::uint16_t(at + 1);
        }
        finish_pending(result_wanted(branch));
        using kind = bc_phrase::kind;
        const bool as_value = keyword || ending == bc_ending::guard || ending == bc_ending::value;
        kind is = level.left.empty() ? kind::empty : kind::value;
        if (assigned && !as_value) is = kind::assignment;
        if (branch) is = kind::branch;
        return {is, instruction(bc_op::leave, level.left.empty() ? bc_list_item{} : level.left[0]), at};
    }

    bc_phrase read_tokens() {
        for (;;) {
            mark(idiom_marker ? idiom_marker : at);
            if (idiom_marker && what_is(at) != token_is::function) idiom_marker = 0;
            if (ends_phrase(at)) return end(false);
            switch (code(at)) {
            case token::comment:
            case token::comment_blanks:
            case token::keyword_text: at = before(at); continue;
            case token::idiom: meet_idiom(); continue;
            case token::close_parenthesis:
            case token::close_bracket:
                if (what_is(at) == token_is::function) break;
                open(code(at) == token::close_bracket ? opening::bracket : opening::parenthesis);
                continue;
            case token::open_parenthesis: close_parenthesis(); continue;
            case token::open_bracket: open_bracket(); continue;
            case token::semicolon:
                finish_pending();
                if (!in_brackets()) throw gives_up{};
                open(opening::semicolon);
                continue;
            case token::assign: assign(); continue;
            case token::branch:
                if (t.direct() || code(at - 1) == token::control || !ends_phrase(at - 1) ||
                    (!level.function && level.left.empty()))
                    throw gives_up{};
                return end(true);
            }
            if (depth == 0 && !level.function && level.left.empty() && define_function()) continue;
            switch (what_is(at)) {
            case token_is::value: join(read_value()); break;
            case token_is::function: meet_function(); break;
            case token_is::other: meet_dyadic_operator(); break;
            }
        }
    }

  public:
    phrase_translator(bc_translation& translation, word first_token, bc_ending how, bool takes)
        : bc_token_reader(translation), ending(how), takes_assigned(takes), at(first_token) {}

    bc_phrase run() {
        try {
            return read_tokens();
        } catch (gives_up) {
            if (selection) take_back_selection();
            emit(instruction(bc_op::leave));
            return {bc_phrase::kind::untranslated, {}, at};
        }
    }
};

} // namespace

bool bc_is_primitive(unsigned code) {
    switch (code) {
    case token::execute: return false;
    case token::plus... token::circle:
    case token::tilde... token::not_equal:
    case token::depth... token::encode:
    case token::format... token::squad:
    case token::nest:
    case token::left_tack:
    case token::right_tack:
    case token::where: return true;
    default: return false;
    }
}

bc_op bc_primitive_op(unsigned function, bool dyadic) {
    if (!(dyadic ? scal_is_dyadic(function) : scal_is_monadic(function))) return bc_op::primitive;
    if (!dyadic) return bc_op::scalar;
    switch (function) {
    case token::plus: return bc_op::add;
    case token::minus: return bc_op::subtract;
    case token::less: return bc_op::less;
    case token::less_equal: return bc_op::less_equal;
    case token::equal: return bc_op::equal;
    case token::greater_equal: return bc_op::greater_equal;
    case token::greater: return bc_op::greater;
    case token::not_equal: return bc_op::not_equal;
    default: return bc_op::scalar;
    }
}

bc_phrase bc_translate_phrase(bc_translation& t, word first_token, bc_ending ending, bool takes_assigned) {
    return phrase_translator(t, first_token, ending, takes_assigned).run();
}

} // namespace zalvor
