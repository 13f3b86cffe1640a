// Direct functions as operands: some are known by their tokens, and need not be called.
#pragma once

#include "codes/idiom_rows.h"
#include "spaces/stack.h"

#include <optional>
#include <span>

namespace zalvor {

// The only statement of a direct function, read from the right: of {⍺⍵} take(special::omega) takes the ⍵, then
// take(special::alpha) the ⍺, and at_start() is true. What is taken stays taken, even if `take` finds only the last of
// several tokens. Nothing may allocate meanwhile. Any other function reads as a statement without tokens.
class body_reader {
  public:
    enum class watched { passed_over, read }; // a function with stops, or any while the user steps or profiles
    explicit body_reader(held function, watched those = watched::passed_over);

    bool has_no_tokens() const { return rest.data() && rest.empty(); } // {}
    bool at_start() { return next() == token::none; }
    bool is_at_name() { return next() >= token::first_name; }
    unsigned take_any(std::initializer_list<token::code> choices); // which one it was, or token::none
    unsigned take_if(bool suits(unsigned function));               // which one it was, or token::none
    bool take(std::initializer_list<token::code> as_written);
    bool take(special name);

    // Not counted; empty when something else stands there.
    held take_constant();
    held take_variable(); // the array that the function would find under the name, if that is known

  private:
    const dfn_frame* closure = nullptr;
    std::span<const std::uint8_t> rest;

    const symtab_entry* entry(unsigned index) const;
    unsigned next();
    unsigned pass(); // answers the token's first byte, which is its operand if it has one
};

bool op_is_number(held constant, std::int8_t n);

// {0}, {⍺⍵} and the sorts of vectors and matrices.
std::optional<idiom> op_direct_idiom(held function);
// {⍺}, {⍵} and {⍺⍵}, which have inverses.
std::optional<idiom> op_argument_idiom(held function);

// The idiom that a function is although nothing marks it in the line: {⍵}, ,/ or the ,← of a modified assignment.
std::optional<idiom> op_unmarked_idiom(held function, bool has_left_argument);

} // namespace zalvor
