/*
 * Writes the instructions that bring the values and functions behind tokens into cells, moving
 * `token` to the left as it reads. fetch_value chooses by the kind of token and is called again
 * for the items of a strand in parentheses. Names and dotted references become the subject of an
 * instruction; a space that must be picked first stays in a cell from pick_space until
 * drop_picked_space. fetch_parts does the same for functions and leaves what it fetched in their
 * form.
 */
#include "core/bytecode/translation/bc_fetcher.h"

#include "core/bytecode/bc_variables.h"
#include "core/bytecode/translation/bc_application.h"
#include "core/bytecode/translation/bc_form_kinds.h"

#include <ranges>

namespace zalvor {

namespace {

using form_kind = bc_form::kind;

// Of names that are given together: o.(o k)←1 2, where the way to k begins with what the first store replaces.
bool change_their_way(const std::vector<bc_path>& paths) {
    // In o.(o k) the path to the first o begins at the name o and ends in o, so is_first holds.
    // The count finds a name that comes twice further along. A lone path passes, as no second
    // store follows it.
    return paths.size() > 1 && std::ranges::any_of(paths, [](const bc_path& path) {
               const std::uint16_t name = path.names.back();
               const bool is_first = path.from == bc_path::start::name && path.first == name;
               return is_first || std::ranges::count(path.names, name) > 1;
           });
}

} // namespace

// Values.

bc_list_item bc_fetcher::fetch_value(word& token) {
    const word read = token;
    if (name_at(read)) return w.emit_value(about_subject(bc_op::variable, token));
    if (is_named(read)) return fetch_members(token);
    token = before(read);
    if (is_operand(read)) return w.emit_value(w.about_name(bc_op::operand, code(read - 1)));
    switch (code(read)) {
    case token::constant:
    case token::numeric_vector: return literal(code(read - 1), code(read) == token::constant);
    case token::close_parenthesis: return fetch_strand(token);
    case token::zilde: return w.emit_value(w.instruction(bc_op::zilde));
    case token::niladic_name: return w.emit_value(w.about_name(bc_op::system_constant, code(read - 1)));
    case token::system_variable:
        if (!bc_is_setting(code(read - 1))) throw bc_gives_up{};
        return w.emit_value(w.about_name(bc_op::setting, code(read - 1)));
    default:
        // What no case matches and isn't ⍵ is taken for ⍺, so callers must pass a token that is a
        // value.
        if (is_special(read, special::omega)) return {{bc_window::omega}};
        need_alpha();
        return {{bc_window::alpha}};
    }
}

bc_list_item bc_fetcher::fetch_members(word& token) {
    const std::vector<bc_instruction> members = about_members(bc_op::member, token);
    std::vector<bc_list_item> values;
    for (const bc_instruction& in : members) {
        // Several members are joined into a strand, so each must be known to be a value.
        if (members.size() > 1 && role_of(w.program.paths[in.path]) != bc_role::value) throw bc_gives_up{};
        // Members come from the right; inserting at the front gives x.(a b) the order a, b.
        values.insert(values.begin(), w.emit_value(in));
    }
    // The members share one picked space, so it is dropped once, after the last of them has been
    // read.
    drop_picked_space(members[0]);
    return values.size() == 1 ? values[0] : w.emit_strand(values);
}

bc_list_item bc_fetcher::fetch_strand(word& token) {
    std::vector<bc_list_item> parts;
    while (code(token) != token::open_parenthesis) parts.insert(parts.begin(), fetch_value(token));
    --token;
    return w.emit_strand(parts);
}

bc_list_item bc_fetcher::literal(unsigned index, bool single) {
    // A single number needs no instruction, as it goes along as a constant operand. Anything else
    // gets a literal instruction and a cell.
    const bc_value number = single ? bc_number_in(entry(index)->value.get()) : bc_none;
    if (!number.empty()) return {{bc_window::constant}, number};
    return w.emit_value(w.about_name(bc_op::literal, index), single);
}

void bc_fetcher::need_alpha() {
    bc_instruction in = w.instruction(bc_op::need_value);
    in.x = {bc_window::alpha};
    if (!std::exchange(alpha_is_there, true)) w.emit(in);
}

// Subjects.

bc_instruction bc_fetcher::about_subject(bc_op op, word& token) {
    if (const auto name = name_at(token)) {
        token = before(token);
        return w.about_name(op, *name);
    }
    const std::optional<bc_path> path = read_path(token);
    // A space that is picked needs instructions of its own first, which about_members writes.
    if (!path || path->from == bc_path::start::pick) throw bc_gives_up{};
    return w.about_path(op, *path);
}

bc_instruction bc_fetcher::about_member(bc_op op, word& token) {
    if (name_at(token)) return about_subject(op, token);
    const std::vector<bc_instruction> members = about_members(op, token);
    if (members.size() > 1) throw bc_gives_up{};
    return members[0];
}

std::vector<bc_instruction> bc_fetcher::about_members(bc_op op, word& token) {
    std::vector<bc_path> paths = read_paths(token);
    if (paths.empty() || (op == bc_op::store && change_their_way(paths))) throw bc_gives_up{};
    const bool picks = paths[0].from == bc_path::start::pick;
    // Picked once, before the loop. The paths then begin in its cell, so x[i].(a b) doesn't pick
    // x[i] twice.
    const std::uint16_t first = picks ? pick_space(paths[0].first) : paths[0].first;
    std::vector<bc_instruction> members;
    for (bc_path& path : paths) {
        path.first = first;
        if (picks) path.from = bc_path::start::cell;
        members.push_back(w.about_path(op, path));
    }
    return members;
}

// If any of this declines, the token executor begins the whole reference.
bc_cell bc_fetcher::pick_space(word end) {
    word token = before(end);
    // The right token is the array in (i⊃x) but the index in x[i]. Both are read in the same way,
    // and for the bracket the two change places below.
    bc_list_item array = fetch_value(token), index;
    const bool takes_last = skip_reverse(token);
    token = before(token);
    // In (⊃x) the parenthesis follows at once, and `index` stays empty.
    if (code(token) != token::open_parenthesis) index = fetch_value(token);
    if (code(end) == token::close_bracket) std::swap(array, index);
    bc_instruction pick = w.instruction(bc_op::pick_space, array);
    pick.flag = takes_last;
    w.give_left(pick, index);
    const bc_cell space = w.emit_value(pick).operand.cell;
    w.free_cells({pick.x, pick.y});
    return space;
}

void bc_fetcher::drop_picked_space(const bc_instruction& in) {
    // An instruction about a plain name has no path, so callers needn't ask whether anything was
    // picked.
    if (in.path == bc_nowhere) return;
    const bc_path& path = w.program.paths[in.path];
    if (path.from == bc_path::start::cell && path.first >= bc_window::first_free) w.drop(bc_in_cell(path.first));
}

std::vector<bc_instruction> bc_fetcher::read_targets(word& token, bc_op store) {
    // The op is store even if store_local was asked for: a dotted reference doesn't become local.
    if (code(token) == token::reference_end) return about_members(bc_op::store, token);
    const bool enclosed = code(token) == token::close_parenthesis;
    token -= enclosed;
    std::vector<bc_instruction> targets;
    for (; code(token) == token::system_variable && bc_is_setting(code(token - 1)); token = before(token))
        targets.push_back(w.about_name(bc_op::store_setting, code(token - 1)));
    if (targets.empty()) // settings don't mix with names
        while (name_at(token)) targets.push_back(about_subject(store, token));
    // Parentheses need at least two targets, so (x)←5 gives up, while a b←v is read as two targets
    // without them. The decrement steps over the opening one.
    if (targets.empty() || (enclosed && (targets.size() == 1 || code(token--) != token::open_parenthesis)))
        throw bc_gives_up{};
    return targets;
}

// Functions.

bc_instruction bc_fetcher::about_function(word token) {
    if (is_named(token)) {
        // Read first, because about_subject moves `token` past the name.
        const bc_role role = role_at(token);
        bc_instruction in = about_subject(bc_op::function_name, token);
        in.function = std::uint16_t(role);
        return in;
    }
    bc_instruction in = w.about_name(bc_op::operand, code(token - 1));
    // Tells an operand that is wanted as a function from one that fetch_value reads with the same
    // op.
    in.flag = true;
    return in;
}

std::uint32_t bc_fetcher::new_routine(word opening_brace) {
    // Bodies and routines each gain one entry, and the answer is the index of the new routine.
    t.bodies.push_back(ctrl_link(t.code + opening_brace));
    w.program.routines.push_back({&w.program});
    w.program.routines.back().direct = true;
    return std::uint32_t(w.program.routines.size() - 1);
}

void bc_fetcher::fetch_parts(bc_form& f) {
    for (bc_form& part : f.parts | std::views::reverse) fetch_parts(part);
    const bool looks_at_operand = f.is == form_kind::operated || f.is_derived_by(token::key);
    // Closures come after the parts have been fetched, since braces get their routine there.
    if (looks_at_operand)
        for (bc_form& part : f.parts) bc_write_closure(w, part);
    word token = f.code;
    if (f.is == form_kind::braces) f.routine = new_routine(ctrl_link(t.code + token));
    if (!bc_is_fetched(f) || f.value.operand.present()) return;
    f.value = f.is == form_kind::cell ? w.emit_value(about_function(token)) : fetch_value(token);
    // Kept, because the test must leave the value for the function. A literal is an array in any
    // case and needs no test.
    if (f.is == form_kind::array && !is_literal(f.code)) w.emit(w.instruction(bc_op::need_array, bc_kept(f.value)));
}

void bc_fetcher::fetch_function(written_function& f) {
    fetch_parts(f.form);
    // In x 2∘f the x would join the 2, so what stands on the left matters here.
    if (f.form.leftmost().is == form_kind::array) require_no_strand(f.end);
}

void bc_fetcher::require_no_strand(word token) {
    if (!cannot_join_strand(token)) throw bc_gives_up{};
    // A name that is a function now may be a value when this runs: then the instruction declines.
    if (is_named(token) || is_operand(token)) w.emit(about_function(token));
}

} // namespace zalvor
