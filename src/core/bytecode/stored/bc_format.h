// Bytecode as it is stored in a compiled function, and with it in saved workspaces: a vector of 32-bit words. Item 0 is
// the version; each body has three words of header and then its instructions. Whoever changes a number or a bit below
// raises the version: a function that was saved with another version refuses to run.
#pragma once

#include "memory/layouts.h"

#include <cstdint>

namespace zalvor {

constexpr std::uint32_t bc_version = 18, bc_first_entry = 1, bc_header_words = 3;

// At most 32: bc_word has five bits for them.
enum class bc_opcode : std::uint32_t {
    system_variables, // the header: a bit for each that the body localises,
    slots,            // how many cells its names have,
    loop_words,       // and how many its :For loops
    ret,    // flag: shy. Without a number, the function that was applied last is asked for a result only if this one is
    eval,   // applies a function to what is in left and right; without a number, the one in the function register.
            // With the flag its result is used; with the bit `niladic` there is nothing in right
    load,   // fills a register; with the register none, lets go of the operand
    store,  // from a register into a slot
    optos,  // a function from inner braces; the number is their entry
    derv,   // a derived function; loads of left_operand and right_operand follow
    strand, // a vector of the arguments that follow
    velt,   // one item of right, for one of the names in (a b)←
    quadcons,     // calls a system function without arguments, such as ⎕TS
    quadvar,      // reads a system variable
    setquadvar,   // with the flag: only if there is a value
    jumpfalse,    // to the word with this number, if right is 0
    jumptrue,     // the same, if it is 1
    tailrecurse,  // calls this function again, whose result is then its own
    tokoff,       // the place in the source, for errors, of what stands before it; or of a jump behind it
    bracketindex, // left[right], with the arguments that follow as further indices; with the flag: places to assign to
    argument,     // an operand of the strand or the brackets before it; with the flag: one item, as x is in x 1 2
    jump,         // to the word with this number
    defined,      // whether left has a value; with the flag: whether it has none
    branch,       // → to the line that right tells; the number is that of the first target
    target,       // behind the code, one for each line: where the line begins
    forin,        // begins a :For loop over right; with the flag, here and in forvelt: by :InEach
    forcond,      // whether it has another item
    forvelt,      // the next item
    error,        // raises the error with this number
    wrap,         // a variable's array, so that what selects from it can be assigned to
    unwrap,       // the array after that
};

namespace bc_register {
enum number : std::uint32_t { none, left, right, result, left_operand = 5, function, right_operand, count };
}

enum class bc_kind : std::uint32_t { // of an operand; at most 16
    in_register,
    variable, // this and the next four: a name that isn't local, and what it must be
    function,
    niladic,
    monadic_operator,
    dyadic_operator,
    code,
    slot,
    constant, // the value of an item of the name table
    parent_space,
    root_space,
    named_constant,
    of_call, // 0 the function itself, 1 and 2 its operands
    derived, // an item of the name table that describes a derived function
    name,
};

// An instruction is an opcode with a flag and a number, or with an operand: a register, and the place of its value,
// which is a kind and an index. `keep`: the value also stays where it was. load, store and argument have operands;
// forin, forcond and forvelt have the index of their loop in the same bits. All others have a number.
struct bc_word {
    std::uint32_t bits = 0;

    static constexpr unsigned flag_shift = 5, niladic_shift = 6, number_shift = 8, kind_shift = 9, index_shift = 13,
                              count_shift = 20;
    static constexpr std::uint32_t most_items = 4095; // of a strand of names, and of a name table

    bc_word() = default;
    explicit bc_word(std::uint32_t stored) : bits(stored) {}
    bc_word(bc_opcode op, std::uint32_t number = 0, bool flag = false)
        : bits(std::uint32_t(op) | flag << flag_shift | number << number_shift) {}
    bc_word(bc_opcode op, unsigned reg, bool keep, bc_kind kind, std::uint32_t index)
        : bits(std::uint32_t(op) | reg << flag_shift | keep << number_shift | std::uint32_t(kind) << kind_shift |
               index << index_shift) {}

    bc_opcode op() const { return bc_opcode(bits & 31); }
    bool flag() const { return bits >> flag_shift & 1; }
    bool niladic() const { return bits >> niladic_shift & 1; }
    unsigned reg() const { return bits >> flag_shift & 7; }
    std::uint32_t mask() const { return bits >> flag_shift; }
    std::uint32_t number() const { return bits >> number_shift; }
    bool keep() const { return number() & 1; }
    bc_kind kind() const { return bc_kind(bits >> kind_shift & 15); }
    std::uint32_t index() const { return bits >> index_shift; }
    std::uint32_t item() const { return number() & most_items; }
    std::uint32_t items() const { return bits >> count_shift; }
};

// Name tables hold only names and arrays. So a derived function that is a constant stands there as a vector of
// integers: `derived`, the operator, the left and the right operand, each a function code or described likewise.
namespace bc_described {
enum part : std::int32_t { nothing = 0, derived = -1, constant = -2 /* its index follows */, zilde = -3 };
}

// The constants that the compiler has added to a name table are counted in its type word. Where a function holds
// braces, the last of them lists each inner body's entry and the offset of its closing brace.
constexpr unsigned bc_added_shift = 16;
inline unsigned bc_added_constants(const pocket_list* names) {
    return names->type >> bc_added_shift & bc_word::most_items;
}

held& bc_code_of(held function); // the word that holds the bytecode of a defined or direct function
held& bc_names_of(held function);

} // namespace zalvor
