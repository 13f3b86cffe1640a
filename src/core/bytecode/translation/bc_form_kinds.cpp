/*
 * Sorts functions, given as codes or as whole forms, into the kinds that the translation treats
 * differently. Small tests for what can be called serve the larger ones, which look at a form's
 * operator and its parts. The answers come from the form alone and change nothing.
 */
#include "core/bytecode/translation/bc_form_kinds.h"

#include "codes/function_codes.h"
#include "scalar/scal.h"

#include <array>

namespace zalvor {

namespace {

using form_kind = bc_form::kind;

// A name or braces: these can be called from where the operator stands.
bool may_be_called(const bc_form& f) { return f.is == form_kind::cell || f.is == form_kind::braces; }

} // namespace

// The case ranges, an extension of GCC and Clang, rely on the order of the token codes: a code
// added within a range counts as primitive at once.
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

// The answer depends on the number of arguments: x+y gives add, but + with one argument gives
// scalar if it is scalar there. Functions that aren't scalar give primitive.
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

bool bc_has_own_op(unsigned function) {
    return function == token::execute || function == sysfn_function_code(u"NEW") ||
           function == sysfn_function_code(u"NS") || function == sysfn_function_code(u"SIGNAL");
}

bool bc_is_call(const bc_form& f) { return may_be_called(f) || f.is == form_kind::self || f.is == form_kind::operated; }

bool bc_composes_calls(const bc_form& f) {
    static constexpr std::array operators{
        token::jot,         token::commute, token::over,      token::rank_operator,   token::each,       token::slash,
        token::slash_first, token::at,      token::backslash, token::backslash_first, token::product_dot};
    const auto is_derived_by = [&](token::code by) { return f.is_derived_by(by); };
    // Both halves are needed: f∘÷ has an operator from the list and the call f, while ÷∘≢ has no
    // call.
    return (f.is == form_kind::train || std::ranges::any_of(operators, is_derived_by)) && f.has(bc_is_call);
}

bool bc_repeats_call(const bc_form& f) {
    // In f⍣3 the second part is an array. With a function there, as in f⍣≡, bc_repeats_until
    // answers instead.
    if (f.is_derived_by(token::power_operator)) return f.parts[1].is == form_kind::array && bc_is_called(f.parts[0]);
    return (f.is_derived_by(token::each) || f.is_derived_by(token::key)) && bc_is_called(f.parts[0]);
}

bool bc_reduces_call(const bc_form& f) { // not (f∘g)/, which is called as a composition
    return (f.is_derived_by(token::slash) || f.is_derived_by(token::slash_first)) && may_be_called(f.parts[0]);
}

bool bc_repeats_until(const bc_form& f) {
    return f.is_derived_by(token::power_operator) && may_be_called(f.parts[0]) &&
           (may_be_called(f.parts[1]) || f.parts[1].is == form_kind::code);
}

bool bc_has_own_op(const bc_form& f) { return f.is == form_kind::code && bc_has_own_op(f.code); }
bool bc_is_new(const bc_form& f) { return f.is_code(sysfn_function_code(u"NEW")); }

bool bc_needs_frame(const bc_form& f) { return f.is == form_kind::braces || f.is == form_kind::self; }

// A name doesn't count against purity here, so bc_goes_in_parts has to ask for calls as well.
bool bc_may_be_pure(const bc_form& f) {
    return !f.has([](const bc_form& part) {
        return bc_needs_frame(part) || part.is == form_kind::operated || part.is_code(token::roll) ||
               bc_has_own_op(part);
    });
}

// Not the trains that may have a quicker way as a whole: atops, and forks that begin with an array.
bool bc_goes_in_parts(const bc_form& f, bool dyadic) {
    if (!bc_may_be_pure(f) || f.has(bc_is_call)) return false;
    // 2∘+ has one array, so it goes in parts with one argument but not with two; +∘÷ has none and
    // goes either way. The train +/÷≢ has three parts and no array, so it passes.
    const auto arrays = std::ranges::count(f.parts, form_kind::array, &bc_form::is);
    if (f.is_derived_by(token::jot)) return arrays == 0 || (arrays == 1 && !dyadic);
    return f.is == form_kind::train && f.parts.size() > 2 && arrays == 0;
}

} // namespace zalvor
