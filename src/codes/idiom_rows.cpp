/*
 * Holds the table of idiom phrases and decides, from the token to the left of a phrase, whether it
 * may count as an idiom there. tok_phrase_neighbour sorts that token into a class, and idiom_suits
 * sets the class against the use that the phrase's row asks for. So `⍴⍴` suits in `a←⍴⍴x`, where
 * the assignment gives it no left argument, but not in `(2 3)⍴⍴x`, where the first ⍴ reshapes. The
 * table is constant, and both tests depend on their arguments alone.
 */
#include "codes/idiom_rows.h"

#include "codes/err.h"
#include "codes/token_codes.h"

namespace zalvor {

using enum idiom_form;
using enum idiom_use;

// A row's place is the idiom's number, as `enum class idiom` has it.
constexpr std::array<idiom_row, idiom_count> idiom_rows = {{
    {u"⍴⍴", "idiom: rank", functions, monadic},
    {u"/⍳", "idiom: slash iota", functions, dyadic},
    {u"/⍳⍴", "idiom: slash iota rho", functions, dyadic},
    {u"⊃¨⊂", "idiom: pick each encl", functions, dyadic},
    {u"{}", "idiom: sink {}", direct_function, unmarked},
    {u"{⍺}", "idiom: lev {a}", direct_function, unmarked},
    {u"{⍵}", "idiom: dex {w}", direct_function, unmarked},
    {u"{⍺⍵}", "idiom: pair {a w}", direct_function, unmarked},
    {u"{0}", "idiom: zero {0}", direct_function, unmarked},
    {u"{0}¨", "idiom: zero each", derived_function, unmarked},
    {u",/", "idiom: join (comma slash)", derived_function, unmarked},
    {u"⊃⌽", "idiom: upper right (ml< 2)", functions, monadic},
    {u"↑⌽", "idiom: upper right (ml>=2)", functions, monadic},
    {u"⊃⌽,", "idiom: lower right (ml< 2)", functions, monadic},
    {u"↑⌽,", "idiom: lower right (ml>=2)", functions, monadic},
    {u"0=⍴", "idiom: zero shape", functions, monadic},
    {u"0=⍴⍴", "idiom: zero rank", functions, monadic},
    {u"0=≡", "idiom: zero depth", functions, monadic},
    {u"", "idiom: []AV iota", functions, unmarked},
    {u"↓⍉↑", "idiom: split trans mix", functions, monadic},
    {u"↓⍉⊃", "idiom: split trans mix", functions, monadic},
    {u"+/∧\\", "idiom: leading ones", functions, monadic},
    {u"", "idiom: leading ones", functions, unmarked},
    {u"+/∧\\' '=", "idiom: leading blanks", functions, monadic},
    {u"", "idiom: leading blanks", functions, unmarked},
    {u"{(↓⍺)⍳↓⍵}", "idiom: matrix iota", direct_function, body},
    {u"~∘' '¨↓", "idiom: no blank split", functions, monadic},
    {u"{(+/∨\\' '≠⌽⍵)↑¨↓⍵}", "idiom: no traling blank split", direct_function, body},
    {u"∧\\' '=", "idiom: mask leading blanks", functions, monadic},
    {u"{(∨\\' '≠⍵)/⍵}", "idiom: trim leading blanks 1", direct_function, body},
    {u"{(+/∧\\' '=⍵)↓⍵}", "idiom: trim leading blanks 2", direct_function, body},
    {u"", "idiom: (retained hash tables)", functions, unmarked},
    {u"", "idiom: (retained hash tables)", functions, unmarked},
    {u"", "idiom: (retained hash tables)", functions, unmarked},
    {u"", "idiom: (retained hash tables)", functions, unmarked},
    {u"", "idiom: (retained hash tables)", functions, unmarked},
    {u"1=≡", "idiom: depth 1", functions, monadic},
    {u"1=≡,", "idiom: depth 0 or 1", functions, monadic},
    {u"0∊⍴", "idiom: null (0 in shape)", functions, monadic},
    {u"~0∊⍴", "idiom: non-null (not 0 in shape)", functions, monadic},
    {u"⊃∘⍴¨", "idiom: rows (first jot rho each)", derived_function, monadic},
    {u"↑∘⍴¨", "idiom: rows (first jot rho each)", derived_function, monadic},
    {u",←", "idiom: append (comma assign)", derived_function, unmarked},
    {u"{⍵[⍋⍵]}", "idiom: sort up vector", direct_function, body},
    {u"{⍵[⍒⍵]}", "idiom: sort down vector", direct_function, body},
    {u"{⍵[⍋⍵;]}", "idiom: sort up matrix", direct_function, body},
    {u"{⍵[⍒⍵;]}", "idiom: sort down matrix", direct_function, body},
    {u"⍪←", "idiom: comma bar assign", derived_function, unmarked},
    {u"⍪/", "idiom: comma bar slash", derived_function, unmarked},
    {u"", "idiom: (retained up grade)", functions, unmarked},
    {u"", "idiom: (retained down grade)", functions, unmarked},
    {u"*○", "idiom: Euler", functions, ambivalent},
    {u"⊣/", "idiom: left slash", derived_function, unmarked},
    {u"⊢/", "idiom: right slash", derived_function, unmarked},
    {u"⊣⌿", "idiom: left slash bar", derived_function, unmarked},
    {u"⊢⌿", "idiom: right slash bar", derived_function, unmarked},
    {u"0=⊃⍴", "idiom: 1st dimension empty?", functions, monadic},
    {u"0≠⊃⍴", "idiom: 1st dimension non-empty?", functions, monadic},
    {u"⌊0.5+", "idiom: round to nearest", functions, monadic},
    {u"≢⍴", "idiom: rank", functions, monadic},
    {u"↓⍨←", "idiom: chop", derived_function, unmarked},
    {u"{(⊂⍋⍵)⌷⍵}", "idiom: sort up", direct_function, body},
    {u"{(⊂⍒⍵)⌷⍵}", "idiom: sort down", direct_function, body},
}};

// The table lives as long as the program, so the reference may be kept. The number is unsigned,
// hence one comparison covers the range; anything past the end is a NONCE ERROR. A number whose
// phrase is empty, such as 18, still gets its row.
const idiom_row& sysfn_idiom_row(unsigned number) {
    if (number >= idiom_count) err_signal(err::nonce);
    return idiom_rows[number];
}

// Lines are read from their end: what belongs to a token stands before its code, as code[-1] does.
phrase_neighbour tok_phrase_neighbour(const std::uint8_t* code) {
    using enum phrase_neighbour;
    // Two branches, for special names and control codes, also read code[-1]: with those codes the
    // byte before must belong to the line.
    switch (*code) {
    // Codes with a case of their own must stay below first_name: overlapping ranges do not
    // compile.
    case token::first_name... UINT8_MAX: return name;
    case token::special_name: return code[-1] == unsigned(special::del_del) ? takes_operand : argument_or_function;
    // A dyadic operator that ends here takes the first function of the phrase as its right
    // operand, which would tear the phrase apart.
    case token::control: return code[-1] == control::close_dyadic_operator ? takes_operand : no_argument;
    case token::constant:
    case token::numeric_vector:
    case token::zilde:
    case token::system_variable:
    // What is closed here may be a value, as in `(2 3)`, or a function, as in `(+)`. The token
    // alone cannot tell, hence the shared answer.
    case token::close_parenthesis:
    case token::close_bracket: return argument_or_function;
    case token::line_start:
    case token::separator:
    case token::label_end:
    case token::open_parenthesis:
    case token::open_bracket:
    case token::semicolon:
    case token::assign:
    case token::branch:
    case token::idiom:
    case token::system_function:
    // The operand of such an operator stands further left, and the derived function takes the
    // phrase's result as its right argument: in `+/⍴⍴x` the slash leaves `⍴⍴` monadic.
    case token::slash... token::backslash_first:
    case token::each:
    case token::commute:
    case token::key:
    case token::plus... token::circle:
    case token::tilde... token::not_equal:
    case token::depth... token::squad:
    case token::nest:
    case token::left_tack:
    case token::right_tack:
    case token::where: return no_argument;
    default: return takes_operand; // or may do so
    }
}

// Matches what a phrase needs with what its left neighbour can give. In `1 0 1/⍳3` the vector lets
// the dyadic `/⍳` through; in `+/⍳3` the plus refuses it, so the slash still reduces.
bool idiom_suits(idiom_use use, phrase_neighbour left) {
    switch (left) {
    case phrase_neighbour::no_argument: return use != dyadic;
    case phrase_neighbour::argument_or_function: return use != monadic;
    // A name may turn out to be a value or a function, so no use can be ruled out from the token.
    case phrase_neighbour::name: return true;
    // Where an operand is taken, even unmarked and ambivalent phrases are refused.
    default: return false;
    }
}

} // namespace zalvor
