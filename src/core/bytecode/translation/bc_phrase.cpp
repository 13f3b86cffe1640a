// Translates a statement by going through its tokens as the token executor would, with cells in place of values. What
// that one would have in its registers is known at every token; it is noted wherever an instruction may decline.
#include "codes/function_codes.h"
#include "codes/idiom_rows.h"
#include "codes/sysname.h"
#include "core/bytecode/bc_variables.h"
#include "core/bytecode/translation/bc_translate.h"
#include "core/functions/dfn.h"
#include "core/parse.h"
#include "memory/values/pockutil.h"
#include "scalar/scal.h"
#include "syntax/ctrl_match.h"

#include <bitset>

namespace zalvor {

namespace {

using opening = bc_level::opening;
using form_kind = bc_form::kind;

constexpr unsigned most_cells = 240, deepest_nesting = 32, most_parts = 64;

struct gives_up {}; // the token executor goes on from the last point

enum class token_is { value, function, other };

bool is_slash(unsigned code) { return code >= token::slash && code <= token::backslash_first; }

bool is_new(unsigned function) { return function == sysfn_function_code(u"NEW"); }

bool is_one_of(unsigned operand, sysname_kind kind, std::initializer_list<std::u16string_view> names) {
    const std::u16string name = sysfn_name_by_code(std::uint8_t(operand), kind);
    return std::ranges::find(names, name) != names.end();
}

class phrase_translator {
    bc_translation& t;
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
    word latest_literal = 0; // while it is all that has been read
    std::uint32_t point = 0; // the latest

    // Tokens.

    unsigned code(word offset) const { return t.code[offset]; }
    word before(word offset) const { return t.before(offset); }
    static symtab_entry* entry(unsigned index) { return (*reg.name_table.as<pocket_list>())[index].as<symtab_entry>(); }

    std::optional<unsigned> name_at(word offset) const { return t.name_at(offset); }
    bool is_special(word offset, special k) const {
        return code(offset) == token::special_name && special(code(offset - 1)) == k;
    }
    bool is_operand(word offset) const {
        return is_special(offset, special::alpha_alpha) || is_special(offset, special::omega_omega);
    }
    bool is_closing_brace(word offset) const {
        return code(offset) == token::control && code(offset - 1) == control::close_brace;
    }
    bool ends_phrase(word offset) const {
        if (code(offset) != token::control) return exec_at_statement_start(t.code + offset);
        return code(offset - 1) < control::close_brace || code(offset - 1) > control::close_dyadic_operator;
    }

    // a.b.c, ⍵.b, #.b, ##.b; `token` goes to what stands before it. Nothing: it is another kind of reference.
    std::optional<bc_path> read_path(word& token) const {
        bc_path path;
        for (token = before(token); code(before(token)) == token::reference_dot; token = before(before(token))) {
            if (!name_at(token)) return {};
            path.names.insert(path.names.begin(), std::uint16_t(*name_at(token)));
        }
        if (name_at(token)) {
            path.first = std::uint16_t(*name_at(token));
        } else if (code(token) == token::root_space || code(token) == token::parent_space) {
            path.from = code(token) == token::root_space ? bc_path::start::root : bc_path::start::parent;
        } else if (t.direct() && (is_special(token, special::alpha) || is_special(token, special::omega))) {
            path.from = bc_path::start::cell;
            path.first = is_special(token, special::alpha) ? bc_window::alpha : bc_window::omega;
        } else {
            return {};
        }
        token = before(token);
        return path.names.empty() ? std::optional<bc_path>{} : path;
    }

    bool is_named(word offset) const { return name_at(offset) || code(offset) == token::reference_end; }

    bc_role role_at(word offset) const { // of a name or a dotted reference
        const std::optional<unsigned> name = name_at(offset);
        const std::optional<bc_path> path = name ? std::nullopt : read_path(offset);
        if (!name && !path) return bc_role::value; // whose translation gives up
        if (const auto known = program.roles.find(name ? *name : path->key()); known != program.roles.end())
            return known->second;
        return bc_role_of(name ? bc_look_up(reg.name_table, *name) : bc_find_member(reg.name_table, *path, nullptr));
    }

    token_is named_is(word offset) const {
        const bc_role role = role_at(offset);
        if (role == bc_role::other) return token_is::other;
        return role == bc_role::function ? token_is::function : token_is::value;
    }

    // They look at nothing but their arguments and the settings; ⎕NC at no more than a name, if that is written out.
    bool is_pure_system_function(word offset) const {
        if (is_one_of(code(offset - 1), sysname_kind::function, {u"⎕UCS", u"⎕C", u"⎕VFI"})) return true;
        const word argument = offset + 2; // its code stands behind its operand
        if (!is_one_of(code(offset - 1), sysname_kind::function, {u"⎕NC"}) || argument != latest_literal) return false;
        const pocket* const text = entry(code(argument - 1))->value.get();
        return text->is_character() && ns_is_name(pock_to_u16(text));
    }

    token_is operand_is(word offset) const {
        if (t.routine != 0 || !t.direct()) return token_is::other;
        const auto frame = si_top<dfn_frame>();
        const held operand = is_special(offset, special::alpha_alpha) ? frame->alpha_alpha : frame->omega_omega;
        return operand.empty() ? token_is::other : exec_is_function(operand) ? token_is::function : token_is::value;
    }

    // What ends with this token. A parenthesis is taken for a value; where it is none, its translation gives up.
    token_is what_is(word offset) const {
        if (is_named(offset)) return named_is(offset);
        if (is_operand(offset)) return operand_is(offset);
        if (bc_is_primitive(code(offset)) || is_slash(code(offset)) || is_closing_brace(offset))
            return token_is::function;
        switch (code(offset)) {
        case token::each:
        case token::commute: return token_is::function;
        case token::system_function:
            return is_pure_system_function(offset) || is_new(system_function_code(code(offset - 1)))
                       ? token_is::function
                       : token_is::other;
        case token::niladic_name:
            return is_one_of(code(offset - 1), sysname_kind::niladic, {u"⎕A", u"⎕D"}) ? token_is::value
                                                                                      : token_is::other;
        case token::special_name:
            if (!t.direct()) return token_is::other;
            if (is_special(offset, special::alpha) || is_special(offset, special::omega)) return token_is::value;
            return is_special(offset, special::del) &&
                           (t.routine != 0 || si_top<dfn_frame>()->kind_of() == dfn_frame::function)
                       ? token_is::function
                       : token_is::other;
        case token::constant:
        case token::numeric_vector:
        case token::zilde:
        case token::system_variable:
        case token::close_parenthesis: return token_is::value;
        default: return token_is::other;
        }
    }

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
        if (!path) throw gives_up{};
        bc_instruction in = instruction(op);
        in.path = std::uint32_t(program.paths.size());
        program.paths.push_back(*path);
        return in;
    }

    bc_wanted result_wanted(bool branch = false) const { // of a call that ends the phrase, which `at` has reached
        const bool keyword = code(at) == token::control && !t.direct();
        if (ending == bc_ending::result) return bc_wanted::as_by_caller;
        return ending == bc_ending::shown && !keyword && !branch ? bc_wanted::no : bc_wanted::yes;
    }

    bc_list_item call_niladic() {
        bc_instruction call = instruction(bc_op::call);
        call.f = emit_value(about_subject(bc_op::niladic_name, at)).operand;
        if (depth == 0 && !level.function && level.left.empty() && ends_phrase(at)) call.wanted = result_wanted();
        return finish_application(call, {});
    }

    bc_list_item read_value() {
        const word token = at;
        if (is_named(token)) {
            if (role_at(token) == bc_role::niladic) return call_niladic();
            return emit_value(about_subject(name_at(token) ? bc_op::variable : bc_op::member, at));
        }
        at = before(token);
        if (is_operand(token)) return emit_value(about_name(bc_op::operand, code(token - 1)));
        switch (code(token)) {
        case token::constant:
        case token::numeric_vector:
            if (!level.function && level.left.empty()) latest_literal = token;
            return literal(code(token - 1), code(token) == token::constant);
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
        if (level.function.is == form_kind::code && level.function.code == token::open_bracket) index();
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
        finish_pending();
        if (level.by != opening::parenthesis || level.left.empty()) throw gives_up{};
        bc_list_item value = take_left();
        value.single = true;
        back_to_outer();
        --at;
        join(value);
    }

    bool in_brackets() const { return level.by == opening::bracket || level.by == opening::semicolon; }

    void open_bracket() {
        finish_pending();
        if (!in_brackets()) throw gives_up{};
        if (is_target()) return assign_items();
        if (what_is(at - 1) != token_is::value && code(at - 1) != token::close_bracket) throw gives_up{};
        level.right = take_left();
        level.function = {form_kind::code, token::open_bracket};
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
        if (what_is(at) == token_is::value) throw gives_up{};
        if (what_is(at) == token_is::other && !ends_phrase(at) && code(at) != token::open_parenthesis &&
            code(at) != token::open_bracket && code(at) != token::semicolon && code(at) != token::assign &&
            code(at) != token::idiom && code(at) != token::branch)
            throw gives_up{};
        if (is_named(at) && what_is(at) != token_is::function) throw gives_up{};
        if (is_named(at) || is_operand(at)) emit(function_load(at));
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
        if (is_named(token)) return about_subject(bc_op::function_name, token);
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

    struct written_function {
        bc_form form;
        word primary;         // its token
        word first_read, end; // the tokens before the first one that is read, and before all
    };

    written_function read_function() {
        written_function f{{}, at, before(at), 0};
        const auto is_operator = [&](word token) {
            if (is_slash(code(token))) return what_is(token - 1) == token_is::function;
            return code(token) == token::each || code(token) == token::commute;
        };
        for (; is_operator(f.primary); --f.primary)
            f.form.operators.insert(f.form.operators.begin(), t.code[f.primary]);
        const word token = f.primary;
        f.end = before(token);
        if (what_is(token) != token_is::function) throw gives_up{};
        if (is_named(token) || is_operand(token)) {
            f.form.is = form_kind::cell;
            if (code(token) == token::reference_end && !read_path(f.end = token)) throw gives_up{};
            if (token == at) f.first_read = f.end;
        } else if (is_closing_brace(token)) {
            const word opening = ctrl_link(t.code + token - 1);
            if (opening == 0) throw gives_up{};
            f.form.is = form_kind::braces;
            f.form.code = std::uint16_t(token - 1);
            f.form.routine = new_routine(opening);
            f.end = before(opening + 1);
            if (token == at) f.first_read = f.end;
        } else if (code(token) == token::special_name) {
            f.form.is = form_kind::self;
        } else if (code(token - 1) == token::product_dot && bc_is_primitive(code(token)) &&
                   (bc_is_primitive(code(token - 2)) || code(token - 2) == token::jot)) {
            f.form.is = form_kind::product;
            f.form.code = std::uint16_t(code(token - 2));
            f.form.right_code = std::uint16_t(code(token));
            f.end = token - 3;
        } else {
            f.form.is = form_kind::code;
            f.form.code = std::uint16_t(code(token) == token::system_function ? system_function_code(code(token - 1))
                                                                              : code(token));
            const bool argument_follows = what_is(f.end) == token_is::value || code(f.end) == token::close_bracket;
            if (is_slash(code(token)) && !argument_follows &&
                f.form.operators != std::vector<std::uint8_t>{token::commute})
                throw gives_up{};
        }
        if (code(f.end) == token::reference_dot) throw gives_up{};
        return f;
    }

    // The function that waits is applied once the first token of this one has been read.
    void meet_function() {
        written_function f = read_function();
        const bool named = f.form.is == form_kind::cell, named_first = named && f.primary == at;
        if (!level.function && level.left.empty()) throw gives_up{};
        const bool only_shows = code(at) == token::right_tack && f.form.operators.empty() && ends_phrase(f.end);
        if (only_shows && t.direct() && level.function && level.function.is != form_kind::code &&
            level.function.operators.empty())
            throw gives_up{}; // a tail call, though it doesn't look like one
        form_strand();
        if (named_first) f.form.cell = emit_value(function_load(at)).operand.cell;
        if (level.function) {
            if (named_first && is_named(at)) {
                here().pending = f.form.cell;
                here().behind_pending = std::uint16_t(f.end);
            }
            apply(bc_wanted::yes);
            mark();
        }
        if (idiom_marker) {
            mark(std::exchange(idiom_marker, 0));
            emit(instruction(bc_op::need_small, kept(level.left[0])));
        }
        if (named && !named_first) {
            mark();
            f.form.cell = emit_value(function_load(f.primary)).operand.cell;
        }
        level.right = take_left();
        level.function = f.form;
        level.statement_offset = std::uint16_t(f.first_read + 1);
        at = f.end;
        assigned = false;
    }

    bc_list_item apply_primitive(unsigned function, bc_list_item x, const bc_list_item& y) {
        if (function == token::right_tack || function == token::left_tack) {
            const bool gives_left = function == token::left_tack && x.operand.present();
            drop(gives_left ? y : x);
            return gives_left ? x : y;
        }
        if (bc_instruction& last = program.instructions.back();
            function == token::equal && x.constant.bits == bc_value::whole(0).bits && !y.operand.kept &&
            last.op == bc_op::primitive && last.function == token::depth && !last.x.present() &&
            last.to == y.operand.cell)
            last.flag = true;
        bc_instruction in = instruction(bc_primitive_op(function, x.operand.present()), y);
        in.function = std::uint16_t(function);
        return finish_application(in, x);
    }

    bc_list_item finish_application(bc_instruction in, bc_list_item x) {
        give_left(in, x);
        const bc_list_item value = emit_value(in);
        for (const bc_operand used : {in.x, in.y, in.f}) free_cell(used);
        return value;
    }

    bc_list_item apply_each(bc_instruction call, bc_list_item x) {
        constexpr unsigned cells = 3; // the answers, their number so far, and an item on its way
        give_left(call, x);
        call.to = new_cells(cells);
        bc_instruction step = call;
        step.op = bc_op::each_begin;
        emit(step);
        call.for_each = call.x.kept = call.y.kept = call.f.kept = true;
        emit(call);
        step.op = bc_op::each_next;
        emit(step);
        for (const bc_operand used :
             {step.x, step.y, step.f, {bc_cell(call.to + 1), false}, {bc_cell(call.to + 2), false}})
            free_cell(used);
        return in_cell(call.to);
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
        emit(making);
        emit(call);
        for (const bc_operand used : {making.y, call.f, call.y}) free_cell(used);
        return in_cell(making.to);
    }

    bc_list_item apply_function(const bc_form& f, const bc_list_item& x, const bc_list_item& y, bc_wanted wanted) {
        const bool plain = f.operators.empty(), dyadic = x.operand.present();
        const auto with = [&](unsigned operation) { return f.operators.size() == 1 && f.operators[0] == operation; };
        bc_instruction in = instruction(bc_op::derived, y);
        if (f.is == form_kind::cell) in.f = {f.cell, false};
        if (f.is == form_kind::code && is_new(f.code)) {
            if (!plain || dyadic) throw gives_up{};
            return apply_new(y, wanted);
        }
        if (f.is == form_kind::code) {
            if (is_slash(f.code) && !dyadic && !with(token::commute)) throw gives_up{};
            if (plain) return apply_primitive(f.code, x, y);
            if (with(token::commute) && dyadic) return apply_primitive(f.code, y, x);
            if (f.code == token::roll) throw gives_up{};
            if ((with(token::slash) || with(token::slash_first)) && !dyadic && scal_is_dyadic(f.code))
                in.op = bc_op::fold;
            in.function = f.code;
        } else if (f.is == form_kind::product) {
            if (f.code == token::roll || f.right_code == token::roll) throw gives_up{};
        } else if (plain || with(token::each)) {
            in.op = f.is == form_kind::cell ? bc_op::call : bc_op::call_inner;
            in.flag = f.is == form_kind::self;
            in.target = f.routine;
            in.wanted = wanted;
            return plain ? finish_application(in, x) : apply_each(in, x);
        } else if (f.is != form_kind::cell) {
            throw gives_up{};
        }
        in.list = std::uint32_t(program.forms.size());
        program.forms.push_back(f);
        return finish_application(in, x);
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

    bool may_follow_target(word token) const {
        return ends_phrase(token) || bc_is_primitive(code(token)) || code(token) == token::open_parenthesis ||
               code(token) == token::assign;
    }
    bool value_is_taken(word token) const {
        return takes_assigned || !ends_phrase(token) || depth != 0 || (code(token) == token::control && !t.direct());
    }

    bc_op store_op() const { return t.direct() ? bc_op::store_local : bc_op::store; }

    // Of an assignment: a name, a dotted reference or a setting.
    using target = bc_instruction;

    void assign_strand(const std::vector<target>& targets, const bc_list_item& value) {
        for (const target& name : targets)
            if (name.op != bc_op::store_setting) emit(about_name(bc_op::need_plain_name, name.name));
        bc_instruction check = instruction(bc_op::need_items, kept(value));
        check.target = std::uint32_t(targets.size());
        emit(check);
        for (std::uint32_t i = 0; i < targets.size(); ++i) {
            bc_instruction pick = instruction(bc_op::item, kept(value));
            pick.target = i;
            const bc_list_item item = emit_value(pick);
            emit(with_value(targets[targets.size() - 1 - i], item));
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
        subject.function = f.code;
        if (f.operators.empty() && scal_is_dyadic(f.code)) {
            subject.op = bc_op::variable_to_change;
            const bc_list_item changed = apply_primitive(f.code, emit_value(subject), value);
            subject.op = bc_op::store;
            emit(with_value(subject, changed));
            return free_cell(changed.operand);
        }
        subject.op =
            f.operators.empty() && (f.code == token::comma || f.code == token::table) ? bc_op::append : bc_op::modify;
        subject.list = std::uint32_t(program.forms.size());
        program.forms.push_back(f);
        program.forms.back().operators.push_back(token::assign);
        emit(with_value(subject, value));
    }

    // The primitive before an arrow, perhaps commuted; `token` goes to what stands before it.
    bc_form modifier(word& token) const {
        const bool commuted = code(token) == token::commute;
        const unsigned function = code(token - commuted);
        if (!(bc_is_primitive(function) || (commuted && is_slash(function))) || function == token::roll) return {};
        token -= 1 + commuted;
        return {.is = form_kind::code,
                .code = std::uint16_t(function),
                .operators = std::vector<std::uint8_t>(commuted, token::commute)};
    }

    // From the right; `token` goes to what stands before them. Settings don't mix with names.
    std::vector<target> read_targets(word& token) {
        if (code(token) == token::reference_end) return {about_subject(bc_op::store, token)};
        const bool enclosed = code(token) == token::close_parenthesis;
        token -= enclosed;
        std::vector<target> targets;
        for (; code(token) == token::system_variable && bc_is_setting(code(token - 1)); token = before(token))
            targets.push_back(about_name(bc_op::store_setting, code(token - 1)));
        if (targets.empty())
            while (name_at(token)) targets.push_back(about_subject(store_op(), token));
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
        if (code(token) == token::close_bracket) return begin_items(function, token);

        const std::vector<target> targets = read_targets(token);
        if (!may_follow_target(token) || (function && (targets.size() > 1 || targets[0].op == bc_op::store_setting)))
            throw gives_up{};
        const bool taken = value_is_taken(token);
        const bc_list_item value = taken ? kept(level.left[0]) : level.left[0];
        if (targets.size() > 1)
            assign_strand(targets, value);
        else if (function)
            modify(function, targets[0], value);
        else
            emit(with_value(targets[0], value));
        if (!taken) free_cell(take_left().operand);
        level.statement_offset = std::uint16_t(at);
        at = token;
        assigned = true;
    }

    // name←{...} as a statement of a direct function, and not its last one.
    bool define_function() {
        if (!t.direct() || takes_assigned || !is_closing_brace(at)) return false;
        const word opening = ctrl_link(t.code + at - 1), arrow = opening ? before(opening + 1) : 0;
        if (!opening || code(arrow) != token::assign || !name_at(arrow - 1) || !ends_phrase(before(arrow - 1)))
            return false;
        bc_instruction in = about_name(bc_op::define, *name_at(arrow - 1));
        in.function = std::uint16_t(at - 1);
        in.target = new_routine(opening);
        emit(in);
        program.roles[in.name] = bc_role::function;
        at = before(arrow - 1);
        return assigned = true;
    }

    // x[i]←v: the indices are evaluated while the arrow waits.
    void begin_items(const bc_form& function, word bracket) {
        if (depth != 0 || takes_assigned) throw gives_up{};
        if (function && (!scal_is_dyadic(function.code) || !function.operators.empty())) throw gives_up{};
        level.right = take_left();
        level.function = function ? function : bc_form{form_kind::code, token::assign};
        if (function) level.function.operators = {token::assign};
        level.target = true;
        level.statement_offset = std::uint16_t(at);
        at = bracket;
        open(opening::bracket);
    }

    void assign_items() {
        word token = at - 1;
        if (!is_named(token)) throw gives_up{};
        bc_instruction in = about_subject(bc_op::store_item, token);
        if (!ends_phrase(token) || value_is_taken_at_top(token)) throw gives_up{};
        here().failing = std::uint16_t(at);
        const std::vector<bc_list_item> indices = take_indices(take_left());
        in = with_value(in, level.right);
        in.function = level.function.operators.empty() ? 0 : level.function.code;
        in.list = t.keep_list(indices);
        emit(in);
        level = {};
        at = token;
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
        const kind is = branch                  ? kind::branch
                        : assigned && !as_value ? kind::assignment
                        : level.left.empty()    ? kind::empty
                                                : kind::value;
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
            case token::close_parenthesis: open(opening::parenthesis); continue;
            case token::open_parenthesis: close_parenthesis(); continue;
            case token::close_bracket: open(opening::bracket); continue;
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
            case token_is::other: throw gives_up{};
            }
        }
    }

  public:
    phrase_translator(bc_translation& translation, word first_token, bc_ending how, bool takes)
        : t(translation), ending(how), takes_assigned(takes), at(first_token) {}

    bc_phrase run() {
        try {
            return read_tokens();
        } catch (gives_up) {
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
    case token::equal: return bc_op::equal;
    default: return bc_op::scalar;
    }
}

bc_phrase bc_translate_phrase(bc_translation& t, word first_token, bc_ending ending, bool takes_assigned) {
    return phrase_translator(t, first_token, ending, takes_assigned).run();
}

} // namespace zalvor
