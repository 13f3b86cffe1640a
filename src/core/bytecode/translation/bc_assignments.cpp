/*
 * Turns assignments into bytecode while the tokens are read from right to left. Plain, modified
 * and strand stores are written as soon as the arrow is met. Where a place must still be read, the
 * value and the function before the arrow wait in the register level, and store_items takes them
 * out once the places are known. The tests for single forms run one after another, and one that
 * says no leaves the tokens for the next.
 */
#include "core/bytecode/translation/bc_assignments.h"

#include "core/bytecode/arrays/bc_lengthen.h"
#include "core/bytecode/translation/bc_application.h"
#include "core/bytecode/translation/bc_form_kinds.h"
#include "core/bytecode/translation/bc_last_uses.h"
#include "scalar/scal.h"

#include <set>
#include <span>

namespace zalvor {

namespace {

using form_kind = bc_form::kind;
using opening = bc_level::opening;

// (a b)←v makes its names local from the right, and in that order their values go when the call ends: destructors show
// it. All other strands are stored from the left, so that of a name that is given twice the last value counts.
bool become_local(const std::vector<bc_instruction>& targets) {
    // Insertion fails for a name already seen, so (a a)←1 2 is stored from the left, which leaves
    // 2 in a.
    std::set<std::uint16_t> names;
    return std::ranges::all_of(
        targets, [&](const bc_instruction& in) { return in.op == bc_op::store_local && names.insert(in.name).second; });
}

bool resizes(const bc_form& f) { // see bc_resizes
    const bool drops = f.is_derived_by(token::commute) && f.parts[0].is_code(token::down);
    return drops || f.is_code(token::comma) || f.is_code(token::table);
}

} // namespace

// Names.

void bc_assignments::assign() {
    r.finish_pending();
    if (r.level.left.empty()) throw bc_gives_up{};
    word token = r.at - 1;
    const bc_form function = modifier(token);
    // The token executor takes over at the arrow if the store declines.
    w.here().failing = std::uint16_t(r.at);
    const bool jot = tokens.code(token) == token::jot;
    if (jot && function) throw bc_gives_up{};           // x∘+←5 isn't x+←5
    const bool makes_local = tokens.t.direct() && !jot; // x∘←5 doesn't
    token -= jot;
    if (tokens.code(token) == token::close_bracket) return let_arrow_wait(function, token, opening::bracket);
    if (assign_end(function, token) || assign_deeper(function, token) || begin_selection(function, token)) return;

    const std::vector<target> targets = tokens.read_targets(token, makes_local ? bc_op::store_local : bc_op::store);
    // A modified store such as x+←5, and x∘←5 in a direct function, take one name or reference and
    // no setting.
    const bool only_one = function || (tokens.t.direct() && !makes_local);
    if (!may_follow_target(token) || (only_one && (targets.size() > 1 || targets[0].op == bc_op::store_setting)))
        throw bc_gives_up{};
    const bool taken = value_is_taken(token);
    // A value that something else still needs must outlive the store, so it is marked as kept.
    // Otherwise the store may use it up, and its cell is freed below.
    const bc_list_item value = taken ? bc_kept(r.level.left[0]) : r.level.left[0];
    if (targets.size() > 1)
        assign_strand(targets, value);
    else if (function)
        modify(function, targets[0], value);
    else
        w.emit(bc_with_value(targets[0], value));
    tokens.drop_picked_space(targets[0]);
    // This comes before the cell is freed, since let_go still refers to it.
    if (!taken && !function && makes_local) let_go_of_argument(value);
    if (!taken) w.free_cell(r.take_left().operand);
    r.level.statement_offset = std::uint16_t(r.at);
    r.at = token;
    r.assigned = true;
}

// The primitive before an arrow, perhaps commuted; `token` goes to what stands before it.
bc_form bc_assignments::modifier(word& token) const {
    const bool commuted = tokens.code(token) == token::commute;
    const unsigned function = tokens.code(token - commuted);
    // A slash is accepted together with a commute, as in x/⍨←v. Where the empty form is answered,
    // `token` hasn't moved, and assign looks for a target right there.
    if (!(bc_is_primitive(function) || (commuted && bc_is_slash(function))) || function == token::roll) return {};
    // One step in x+←1, two in x-⍨←1; both end at x.
    token -= 1 + commuted;
    return commuted ? bc_form::derived(token::commute, bc_form::primitive(function)) : bc_form::primitive(function);
}

bool bc_assignments::may_follow_target(word token) const { // what a name there means is for the token executor to say
    return tokens.ends_phrase(token) || tokens.code(token) == token::open_parenthesis ||
           tokens.code(token) == token::assign ||
           (!tokens.is_named(token) && tokens.what_is(token) == token_is::function);
}

bool bc_assignments::value_is_taken(word token) const {
    // The value lives on if a guard takes it, if something stands on the left, as in y+x←5, within
    // parentheses, or behind a keyword.
    return takes_assigned || !tokens.ends_phrase(token) || r.depth != 0 || tokens.is_keyword(token);
}

// With a scalar function, x+←5 reads x, applies + and stores the result, as separate steps. Other
// functions, and commuted ones, whose form isn't plain code, go as a whole into the list of a
// single instruction.
void bc_assignments::modify(const bc_form& f, target subject, const bc_list_item& value) {
    subject.function = f.leftmost().code;
    if (f.is == form_kind::code && scal_is_dyadic(f.code)) {
        subject.op = bc_op::variable_to_change;
        const bc_list_item changed = bc_write_application(w, f, w.emit_value(subject), value, bc_wanted::yes);
        subject.op = bc_op::store;
        w.emit(bc_with_value(subject, changed));
        return w.free_cell(changed.operand);
    }
    subject.op = bc_op::modify;
    if (resizes(f)) subject.op = bc_op::resize;
    if (f.is_code(token::right_tack)) subject.op = bc_op::replace_variable;
    // The same shape that take_value_of_arrow gives to an arrow that waits: the function is a part
    // of the arrow.
    subject.list = w.keep_form(bc_form::derived(token::assign, f));
    w.emit(bc_with_value(subject, value));
}

void bc_assignments::assign_strand(const std::vector<target>& targets, const bc_list_item& value) {
    // Names and the number of items are tested before the first store, so that a misfit is found
    // while nothing has been stored.
    for (target name : targets) {
        if (name.op == bc_op::store_setting) continue;
        name.op = bc_op::need_plain_name;
        w.emit(name);
    }
    // Kept here and in each pick, because the value is needed until the last item is out. It is
    // dropped after the loop unless the caller keeps it.
    bc_instruction check = w.instruction(bc_op::need_items, bc_kept(value));
    check.target = std::uint32_t(targets.size());
    w.emit(check);
    const bool from_right = become_local(targets);
    const std::size_t count = targets.size();
    for (std::size_t i = 0; i < count; ++i) {
        // Targets are listed from the right: for (a b c)←v they are c, b, a. From the left, i = 0
        // gives target 2, which is a, and item 3-1-2 = 0. From the right, i = 0 gives c and item
        // 2.
        const std::size_t target = from_right ? i : count - 1 - i;
        bc_instruction pick = w.instruction(bc_op::item, bc_kept(value));
        pick.target = std::uint32_t(count - 1 - target);
        const bc_list_item item = w.emit_value(pick);
        w.emit(bc_with_value(targets[target], item));
        w.free_cell(item.operand);
    }
    if (!value.operand.kept) w.emit(w.instruction(bc_op::drop, value));
}

void bc_assignments::let_go_of_argument(const bc_list_item& argument) {
    const std::vector<bc_list_item> names = bc_names_after_last_use(tokens, argument.operand.cell);
    if (names.empty()) return;
    bc_instruction in = w.instruction(bc_op::let_go, argument);
    in.list = w.keep_list(names);
    w.emit(in);
}

// Answers false before any instruction is written, so that the caller can still read the tokens in
// another way. The name must begin the phrase: y+f←{⍵} isn't a definition here.
bool bc_assignments::define_function() {
    std::optional<written_function> f =
        tokens.t.direct() && !takes_assigned ? tokens.read_function(r.at) : std::nullopt;
    if (!f || tokens.code(f->end) != token::assign) return false;
    const std::optional<unsigned> name = tokens.name_at(f->end - 1);
    if (!name || !tokens.ends_phrase(tokens.before(f->end - 1))) return false;
    // A name or braces among the parts is a call, so f←g∘÷ is refused while f←÷∘≢ passes. A form
    // without parts passes only if it is braces.
    const bool tacit = !f->form.parts.empty() && !f->form.has(bc_is_call) && !bc_has_open_slash(f->form);
    if (!tacit && f->form.is != form_kind::braces) return false;
    tokens.fetch_parts(f->form);
    bc_instruction in = w.about_name(bc_op::define, *name);
    in.function = f->form.code;
    in.target = f->form.routine;
    f->form.complete = true;
    // Braces are known by their routine, but a tacit function needs a cell that holds it whole.
    // That cell and the parts are let go after define has been written.
    if (tacit) in.f = bc_write_function(w, f->form);
    w.emit(in);
    w.free_cell(in.f);
    bc_drop_parts(w, f->form);
    // Later code in this translation then reads the name as a function.
    w.program.roles[in.name] = bc_role::function;
    r.at = tokens.before(f->end - 1);
    return r.assigned = true;
}

// Items.

void bc_assignments::let_arrow_wait(const bc_form& function, word bracket, opening by) {
    // The value must be put into this level before the next one is opened, because store_items
    // looks for it after the outer level has come back.
    take_value_of_arrow(function, by);
    r.at = bracket;
    r.open(by);
}

void bc_assignments::take_value_of_arrow(const bc_form& function, opening by) {
    if (r.depth != 0 || (takes_assigned && ending != bc_ending::result)) throw bc_gives_up{};
    // In x[i]f←v, f may be a scalar function or the comma, in (i⊃x)f←v also ⍪ or ↓⍨.
    if (resizes(function) ? by == opening::bracket && !function.is_code(token::comma)
                          : function && (function.is != form_kind::code || !scal_is_dyadic(function.code)))
        throw bc_gives_up{};
    r.level.right = r.take_left();
    // A plain arrow is a form without parts, a modified one has its function as a part.
    // store_items tells them apart by this.
    r.level.function = function ? bc_form::derived(token::assign, function) : bc_form::primitive(token::assign);
    r.level.target = true;
    r.level.statement_offset = std::uint16_t(r.at);
}

void bc_assignments::assign_items() {
    word token = r.at - 1;
    if (const std::optional<picked_place> x = read_picks(token)) { // (i⊃x)[j]←v
        const std::vector<bc_list_item> indices = r.take_indices(r.take_left());
        if (indices.size() != 1) throw bc_gives_up{};
        bc_instruction in = w.about_name(bc_op::store_selected, x->name);
        in.target = bc_end::in_brackets;
        return store_picked(*x, in, indices);
    }
    if (!tokens.is_named(token)) throw bc_gives_up{};
    const bc_instruction in = tokens.about_member(bc_op::store_item, token);
    // For x[i]←v the token executor takes over at the opening bracket. store_items moves this to
    // the arrow if the function resizes.
    w.here().failing = std::uint16_t(r.at);
    const std::vector<bc_list_item> indices = r.take_indices(r.take_left());
    store_items(in, indices, token);
}

// The place is known at once, so the arrow doesn't wait: the value goes into the level and
// store_items takes it out again. in.target says which end is meant, and the constant 0 fills the
// list of places.
bool bc_assignments::assign_end(const bc_form& function, word bracket) { // (⊃x)←v and (⊃⌽x)←v
    if (tokens.code(bracket) != token::close_parenthesis || !tokens.name_at(bracket - 1)) return false;
    word token = tokens.before(bracket - 1);
    const bool is_last = tokens.skip_reverse(token);
    if (tokens.code(token) != token::disclose || tokens.code(token - 1) != token::open_parenthesis) return false;
    bc_instruction in = w.about_name(bc_op::store_selected, *tokens.name_at(bracket - 1));
    in.flag = true;
    in.target = is_last ? bc_end::last : bc_end::first;
    take_value_of_arrow(function, opening::parenthesis);
    // `token` is at ⊃, so two further left is what stands before the opening parenthesis.
    store_items(in, {{{bc_window::constant}, bc_value::whole(0)}}, token - 2);
    return true;
}

// In (j⊃i⊃x) this walks from x to the left and notes the positions of i and then j. It writes
// nothing, so it can be used to test whether a phrase has this form.
std::optional<bc_assignments::picked_place> bc_assignments::read_picks(word bracket) const {
    if (tokens.code(bracket) != token::close_parenthesis || !tokens.name_at(bracket - 1)) return {};
    picked_place x{*tokens.name_at(bracket - 1), {}, tokens.before(bracket - 1)};
    while (tokens.code(x.end) == token::disclose) {
        const std::optional<written_function> place = tokens.read_array(x.end - 1);
        if (!place) return {};
        x.places.push_back(x.end - 1);
        x.end = place->end;
    }
    if (x.places.empty() || tokens.code(x.end--) != token::open_parenthesis) return {};
    return x;
}

bool bc_assignments::assign_deeper(const bc_form& function, word bracket) { // (j⊃i⊃x)←v
    const std::optional<picked_place> x = read_picks(bracket);
    // A single place is left to begin_selection, where it may be a longer expression. Here the
    // places are single tokens, which can be fetched at once.
    if (!x || x->places.size() < 2) return false;
    take_value_of_arrow(function, opening::parenthesis);
    store_picked(*x, w.about_name(bc_op::store_selected, x->name), {});
    return true;
}

void bc_assignments::store_picked(const picked_place& x, bc_instruction in,
                                  const std::vector<bc_list_item>& last_places) {
    std::vector<bc_list_item> places;
    // The innermost place is fetched first, as code is read from the right. An index in brackets
    // goes last, since it applies to what the picks have reached.
    for (word place : x.places) places.push_back(tokens.fetch_value(place));
    places.insert(places.end(), last_places.begin(), last_places.end());
    in.flag = true;
    store_items(in, places, x.end);
}

bool bc_assignments::begin_selection(const bc_form& function, word bracket) { // (i⊃x)←v and (i j⌷x)←v
    if (tokens.code(bracket) != token::close_parenthesis || !tokens.name_at(bracket - 1)) return false;
    const word function_token = tokens.before(bracket - 1);
    const bool selects = tokens.code(function_token) == token::disclose || tokens.code(function_token) == token::squad;
    // In (⊃x)←v the parenthesis stands right before ⊃, and there is no place to wait for.
    if (!selects || tokens.code(function_token - 1) == token::open_parenthesis) return false;
    const unsigned name = *tokens.name_at(bracket - 1);
    // Noted before need_variable is written, so that give_up takes that instruction back too.
    selection = w.now();
    w.emit(w.about_name(bc_op::need_variable, name));
    let_arrow_wait(function, bracket, opening::parenthesis);
    // This is the new inner level; value and arrow stay in the outer one. The expression before
    // the function is then translated until its opening parenthesis is reached.
    r.level.selects = true;
    r.level.place = std::uint16_t(name);
    r.level.function = bc_form::primitive(tokens.code(function_token));
    r.level.statement_offset = std::uint16_t(function_token);
    r.at = function_token - 1;
    return true;
}

void bc_assignments::assign_selected() {
    // The + 1 passes over need_variable. An assignment within i could change x after the point
    // where the token executor reads it, so anything that does more than compute gives up.
    const std::span<const bc_instruction> since_x_was_read =
        std::span(w.program.instructions).subspan(selection->instructions + 1);
    const auto may_change_x = [](const bc_instruction& in) { return !bc_only_computes(in.op); };
    if (std::ranges::any_of(since_x_was_read, may_change_x)) throw bc_gives_up{};
    if (!std::ranges::all_of(r.level.left, &bc_list_item::single)) r.form_strand();
    if (r.level.left.empty()) throw bc_gives_up{};
    bc_instruction in = w.about_name(bc_op::store_selected, r.level.place);
    in.flag = r.level.function.is_code(token::disclose);
    // Copied before back_to_outer, because the places belong to the inner level, while store_items
    // needs the value in the outer one.
    const std::vector<bc_list_item> places(r.level.left.rbegin(), r.level.left.rend());
    r.back_to_outer();
    store_items(in, places, r.at - 1);
    // Once the store is written, a later give_up must not take it back.
    selection.reset();
}

void bc_assignments::give_up() {
    if (selection) w.take_back(*selection);
}

void bc_assignments::store_items(bc_instruction in, const std::vector<bc_list_item>& places, word end) {
    // The store must be the last thing in its phrase, so y+x[i]←v gives up.
    if (!tokens.ends_phrase(end) || tokens.is_keyword(end)) throw bc_gives_up{};
    const bc_list_item value = r.level.right;
    in = bc_with_value(in, takes_assigned ? bc_kept(value) : value);
    // 0 stands for the plain arrow. In (i⊃x)↓⍨←2 the leftmost form within arrow and commute is ↓.
    in.function = r.level.function.parts.empty() ? 0 : r.level.function.leftmost().code;
    if (bc_resizes(in.function) || in.op == bc_op::store_selected)
        w.here().failing = r.level.statement_offset; // the arrow
    in.list = w.keep_list(places);
    w.emit(in);
    // Not before the emit, since the instruction still uses the picked space.
    tokens.drop_picked_space(in);
    // Clears the arrow that waited. A taken value is then put back for what follows on the left.
    r.level = {};
    if (takes_assigned) r.level.left = {value};
    r.at = end;
    r.assigned = true;
}

} // namespace zalvor
