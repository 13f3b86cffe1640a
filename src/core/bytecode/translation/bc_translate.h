// Tokens into a program for the bytecode executor, one that does just what the token executor would do with them.
// Whatever has no translation becomes an instruction that hands over, so every function has a program.
#pragma once

#include "core/bytecode/bc_program.h"

#include <optional>

namespace zalvor {

// Translates the code that is running: all of it if `body` is 0, else the direct function with that dfn_frame::body. A
// name is taken for what it is now, a function or a variable, unless an `earlier` translation has met it as something
// else. Null when lines have marks (stop, trace or monitor), or the code is too long.
std::unique_ptr<bc_program> bc_translate(word body, const bc_program* earlier);

// What the two halves of the translation share: the bodies (bc_translate.cpp) and the phrases (bc_phrase.cpp).
struct bc_translation {
    bc_program& program;
    const std::uint8_t* const code;
    std::vector<word> bodies; // of the routines; those beyond `routine` are still to come
    std::uint32_t routine = 0;

    bool direct() const { return program.routines[routine].direct; }
    word before(word offset) const; // the token to the left of that one
    std::optional<unsigned> name_at(word offset) const;
    std::uint32_t keep_list(std::vector<bc_list_item> items);
};

// How a statement's phrase ends.
enum class bc_ending {
    value,  // in ⍺←3, which takes it
    guard,  // at a colon
    shown,  // in a line of a defined function: a value that nobody takes is shown
    result, // in a direct function, which may end with it
};

struct bc_phrase {
    enum class kind { untranslated, empty, value, assignment, branch };
    kind is;
    bc_instruction use; // its y is the value, its point the phrase's end
    word end;           // offset of the token that ended it
};

// Translates from `first_token`, the rightmost of the latest statement in the program, to the next delimiter or keyword
// on the left. `takes_assigned`: somebody takes the value of an assignment, as the guard does in {x←⍵:1 ⋄ 2}.
bc_phrase bc_translate_phrase(bc_translation& t, word first_token, bc_ending ending, bool takes_assigned);

} // namespace zalvor
