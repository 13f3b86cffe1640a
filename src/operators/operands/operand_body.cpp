/*
 * Recognises operands that amount to a known whole-array operation, so that a caller gets an idiom
 * to act on. A body_reader walks the only statement of a dfn from its right end, taking tokens as
 * they match; the dfn counts as an idiom only if nothing is left over at the start.
 * op_unmarked_idiom puts these readings together with a table of derived functions such as ,/ and
 * answers nothing when none fits.
 */
#include "operators/operands/operand_body.h"

#include "core/doors/bytecode.h"
#include "core/functions/dfn.h"
#include "core/functions/profile.h"
#include "core/functions/stepping.h"
#include "core/parse.h"
#include "memory/values/items.h"
#include "operators/operands/whole_arrays.h"

#include <algorithm>

namespace zalvor {

namespace {

// ⍵[⍋⍵] and ⍵[⍋⍵;], or with ⍒. The closing bracket has been taken: a body is read from the right.
std::optional<idiom> read_sort(body_reader& body) {
    // For ⍵[⍋⍵;] the semicolon comes next, then ⍵, ⍋, the bracket and the outer ⍵. What may stand
    // before that is for the caller to check.
    const bool rows = body.take({token::semicolon});
    if (!body.take(special::omega)) return {};
    const unsigned grade = body.take_any({token::grade_up, token::grade_down});
    if (grade == token::none || !body.take({token::open_bracket}) || !body.take(special::omega)) return {};
    if (grade == token::grade_up) return rows ? idiom::sort_up_matrix : idiom::sort_up_vector;
    return rows ? idiom::sort_down_matrix : idiom::sort_down_vector;
}

// The last token decides the branch, and no other is tried after it: a body that ends in ⍵ can
// only be the pair ⍺⍵ here.
std::optional<idiom> read_idiom(body_reader& body) {
    if (body.take({token::close_bracket})) return read_sort(body);
    if (body.take(special::omega)) return body.take(special::alpha) ? std::optional(idiom::pair) : std::nullopt;
    if (op_is_number(body.take_constant(), 0)) return idiom::zero;
    return {};
}

constexpr struct {
    unsigned operation, operand;
    idiom which;
} derived_idioms[] = {
    {token::slash, token::comma, idiom::join},
    {token::slash, token::table, idiom::join_first},
    {token::slash, token::left_tack, idiom::left_slash},
    {token::slash, token::right_tack, idiom::right_slash},
    {token::slash_first, token::left_tack, idiom::left_slash_bar},
    {token::slash_first, token::right_tack, idiom::right_slash_bar},
    {token::assign, token::comma, idiom::append},
    {token::assign, token::table, idiom::append_first},
};

// Expects a dfn. The sorts that op_direct_idiom also finds are not passed on: of its answers only
// zero counts here.
std::optional<idiom> unmarked_direct_idiom(held function) {
    if (body_reader(function).has_no_tokens()) return idiom::sink;
    if (const std::optional<idiom> of_arguments = op_argument_idiom(function)) return of_arguments;
    return op_direct_idiom(function) == idiom::zero ? std::optional(idiom::zero) : std::nullopt;
}

} // namespace

body_reader::body_reader(held function, watched those) {
    if (!is_dfn(function)) return;
    // Stops, profiling and stepping need the body to run, so by that choice the reader stays empty
    // and no idiom is found.
    const bool is_watched = function.as<dfn_frame>()->flags & dfn_frame::has_stops || profile_active || si_stepping;
    if (is_watched && those == watched::passed_over) return;
    closure = function.as<dfn_frame>();
    rest = dfn_sole_statement(function);
}

unsigned body_reader::take_any(std::initializer_list<token::code> choices) {
    const unsigned code = next();
    if (std::ranges::find(choices, code) == choices.end()) return token::none;
    pass();
    return code;
}

// An exhausted body offers token::none, which suits must refuse, since pass needs a token to
// remove.
unsigned body_reader::take_if(bool suits(unsigned function)) {
    const unsigned code = next();
    if (!suits(code)) return token::none;
    pass();
    return code;
}

// Compared from the last code to the first. A mismatch halfway leaves the later tokens taken, so
// after a false the reader can't simply try another sequence.
bool body_reader::take(std::initializer_list<token::code> as_written) {
    return std::all_of(std::rbegin(as_written), std::rend(as_written),
                       [&](token::code code) { return take_any({code}); });
}

bool body_reader::take(special name) {
    if (next() != token::special_name || special(rest[rest.size() - 2]) != name) return false;
    pass();
    return true;
}

held body_reader::take_constant() { return next() == token::constant ? entry(pass())->value : held{}; }

// An empty answer doesn't tell whether the token was taken: the early returns leave it, but a name
// that is no array variable of the current space has been passed by then.
held body_reader::take_variable() {
    const unsigned code = next();
    // A translation keeps local names elsewhere, and its calls have no frames: whose name this is can't be seen.
    if (code < token::first_name || bc_running) return {};
    if (dfn_frame* const running = exec_running_dfn(); dfn_scope_of_call(closure, running) != running) return {};
    pass();
    const symtab_entry* const name = entry(code - token::first_name);
    const bool here = name->owner == reg.current_table.as<symtab_entry>()->owner;
    return here && name->classified() == name_class::variable && name->value->is_array() ? name->value : held{};
}

const symtab_entry* body_reader::entry(unsigned index) const {
    return (*closure->names.as<pocket_list>())[index].as<symtab_entry>();
}

// Drops idiom tokens on the way, so a pattern matches with or without them; any other token stays
// until pass.
unsigned body_reader::next() {
    while (!rest.empty() && rest.back() == token::idiom) pass();
    return rest.empty() ? unsigned(token::none) : rest.back();
}

// A token's code is its last byte, which is what makes reading backwards possible. With 5 bytes
// left and a token of 2, first is 3: byte 3 is returned and 3 bytes remain. For a token of one
// byte the answer is the code itself.
unsigned body_reader::pass() {
    const std::size_t first = rest.size() - tok_token_bytes(&rest.back());
    const unsigned operand = rest[first];
    rest = rest.first(first);
    return operand;
}

// The test is narrow: a one-item vector fails, and so does an equal number whose element type lies
// beyond int8.
bool op_is_number(held constant, std::int8_t n) {
    return constant.is_pocket() && constant->is_simple_scalar() && constant->is_numeric() &&
           constant->element() <= element_type::int8 && pock_item_int(constant.get(), 0, 0) == n;
}

std::optional<idiom> op_direct_idiom(held function) {
    if (!is_dfn(function)) return {};
    body_reader body(function);
    const std::optional<idiom> found = read_idiom(body);
    // In {1+⍺⍵} the pair is found, but 1+ remains, so the answer is nothing.
    return body.at_start() ? found : std::nullopt;
}

std::optional<idiom> op_argument_idiom(held function) {
    body_reader body(function, body_reader::watched::read); // even a watched one: f⍣¯1 doesn't run f
    // The order matters: {⍵ ⍺} ends in ⍺, so ⍵ isn't taken first, remains at the start and rules
    // the body out.
    const bool omega = body.take(special::omega), alpha = body.take(special::alpha);
    if (!body.at_start() || !(alpha || omega)) return {};
    if (!alpha) return idiom::right;
    return omega ? idiom::pair : idiom::left;
}

std::optional<idiom> op_unmarked_idiom(held function, bool has_left_argument) {
    if (is_dfn(function)) return unmarked_direct_idiom(function);
    if (const code_cell* const modified = op_derived_by(function, token::assign);
        modified && op_is_commuted(modified->left, token::down))
        return idiom::chop;
    // With a left argument the slash rows don't apply, as 2,/x joins neighbours instead of the
    // whole; the assignments hold either way.
    for (const auto& [operation, operand, which] : derived_idioms)
        if (const code_cell* const cell = op_derived_by(function, operation);
            cell && cell->left == held::immediate(operand) && (operation == token::assign || !has_left_argument))
            return which;
    const code_cell* const each = has_left_argument ? nullptr : op_derived_by(function, token::each);
    return each && op_direct_idiom(each->left) == idiom::zero ? std::optional(idiom::zero_each) : std::nullopt;
}

} // namespace zalvor
