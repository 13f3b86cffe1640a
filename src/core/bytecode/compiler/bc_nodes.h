// The compiler behind 400⌶. Each body, a unit, is parsed into a list of nodes in the order in which they run
// (bc_parse, bc_names, bc_control); these are folded (bc_fold) and cleared of what is needless (bc_passes), and
// become words of bytecode (bc_generate). dfn_compile.cpp leads through all that.
#pragma once

#include "codes/err.h"
#include "codes/sysname.h"
#include "core/bytecode/stored/bc_format.h"

#include <array>
#include <deque>
#include <map>
#include <vector>

namespace zalvor {

enum class bc_class : std::uint8_t { undefined, array, function, niladic, monadic_operator, dyadic_operator };

struct bc_unit;

struct bc_node {
    enum class kind : std::uint8_t {
        label,
        ret,                 // operands: the value, or none; flag: shy; number: 1 when it is needed in any case
        store,               // the value into variable `number`
        set_system_variable, // flag: only if there is a value
        for_start,           // the array; flag: :InEach
        error,
        jump,
        conditional_jump, // the condition; flag: when it is true
        branch,
        left_argument,
        right_argument,
        name,        // variable `number`; flag: it is changed through a function
        constant,    // item `number` of the name table, or beyond it of the compilation's constants
        application, // left, function, right; flag: nobody needs a result
        index,       // the array, the indices; flag: places
        strand,
        item_of, // item `number` of `count`
        system_constant,
        system_variable,
        argument_test, // flag: inverted
        for_condition,
        for_item,
        assign_through, // the name, left, function, right
        nested,         // a function in braces: `unit`
        derived,        // left, operator, right; flag: an axis follows, so ,/ in ,/[1]x is not the idiom ,/
        // These stand in no list: they are what an operand word says.
        code,
        operand, // of kind `of`
    };
    enum : unsigned { left, function, right }; // among the operands
    static constexpr int unknown = -1;

    kind is;
    std::vector<bc_node*> operands{};
    std::uint32_t number = 0, count = 0;
    bool flag = false;
    bool selects = false;       // part of an assignment's target
    bc_kind of = bc_kind::code; // also of a name that isn't local
    int rank = unknown;
    word offset = 0;             // of its token
    std::vector<bool> singles{}; // of a strand: in `x 1 2` x is a single item (true), the constant 1 2 is not
    bc_node* other = nullptr;    // a jump's label; the start of a :For; what stands in place of a folded node
    bool replaced = false;
    bc_unit* unit = nullptr;

    // For the passes and the generator.
    unsigned uses = 0;
    bool was_stored = false; // in a variable that nobody reads: without a result it fails all the same
    int slot = unknown;
    unsigned in_register = 0;
    bool marked = false;

    bool is_code(unsigned code) const { return is == kind::code && number == code; }
    bool is_outer_name() const { return is == kind::name && of != bc_kind::code; }
    bool is_outer_function() const { return is_outer_name() && of != bc_kind::variable; } // read where it is used
};

struct bc_name {
    bc_class is = bc_class::undefined;
    bool local = false, outer = false;
    bc_node* constant = nullptr; // a label, or a value that is fixed now
};

struct bc_unit {
    std::uint32_t flags; // of a header
    word body = 0, closing = 0;
    bc_unit* enclosing = nullptr;
    name_class left_operand = name_class::undefined, right_operand = name_class::undefined;

    std::vector<bc_node*> nodes{};
    std::map<unsigned, bc_name> names{};
    std::uint32_t variables = 0; // hidden ones follow the names
    std::uint32_t alpha = 0;     // the variable that holds the left argument
    std::uint32_t system_variables = 0;
    bc_node *left = nullptr, *right = nullptr, *origin = nullptr; // origin: what ⎕IO is known to be
    std::vector<bc_node*> lines{};                                // their labels

    bool direct() const { return flags & header::direct; }
};

struct bc_abandoned {}; // thrown: the function can't be compiled

struct bc_compilation {
    temp_entry function, names, constants; // constants: a nested vector, of which `constant_count` items are in use
    // These tell what names outside the function are: see bc_names.cpp.
    temp_entry class_callback, attributes_callback, value_callback;
    std::vector<std::uint8_t> code; // a copy, which doesn't move
    unsigned name_count = 0, constant_count = 0;
    bool report = false, has_lines = false;

    struct problem {
        std::uint32_t error;
        word offset;
        std::u16string message;
    };
    std::vector<problem> problems;

    std::deque<bc_unit> units;
    bc_unit* unit = nullptr; // being worked on
    std::deque<bc_node> arena;

    bc_node* make(bc_node node) { return &arena.emplace_back(std::move(node)); }
    bc_node* add(bc_node node) { return unit->nodes.emplace_back(make(std::move(node))); }
    bc_node* function_code(unsigned code, word offset = 0);
    bc_node* operand(bc_kind kind, unsigned index = 0);
    bc_node* new_constant(slot& value);
    bc_node* number(std::int32_t value);
    held value_of(const bc_node* node) const; // not counted; empty unless it is a constant
    symtab_entry* entry(unsigned index) const { return (*names.value.as<pocket_list>())[index].as<symtab_entry>(); }
    unsigned line_of(word offset) const;

    [[noreturn]] void bc_fail(std::uint32_t error, word offset, std::u16string message);
    void bc_error(std::uint32_t error, word offset, std::u16string message); // a report goes on, to find more of them
};

inline bc_node* bc_resolved(bc_node* node) {
    while (node && node->replaced) node = node->other;
    return node;
}

// bc_parse.cpp: a statement, from its last token to the first one that is no part of an expression.
struct bc_parsed {
    bc_node* value = nullptr;
    bool is_function = false, assigned = false, branch = false,
         applied = false;    // applied: the value may be shy, or none
    word end = 0, first = 0; // offsets: of the token that ended it, and of its own first one
};
enum class bc_reading { expression, targets };
bc_parsed bc_parse_statement(bc_compilation& c, word last_token, bc_reading what = bc_reading::expression);

// bc_names.cpp. `index` is that of a name in the name table, `offset` that of the token which an error is shown at.
struct bc_meaning {
    bc_node* node;
    bc_class is;
};
bc_meaning bc_resolve_name(bc_compilation& c, unsigned index, word offset); // as the unit knows it
bc_class bc_name_class_of(bc_compilation& c, unsigned index);               // of a name outside: asks the callbacks
void bc_mark_assigned_locals(bc_compilation& c, word arrow);                // what this arrow assigns becomes local
void bc_localise_system_variable(bc_compilation& c, unsigned code, word offset);
// target←value, or target f←value, where f is the modifier.
void bc_compile_assign(bc_compilation& c, bc_node* target, bc_node* value, word offset, bc_node* modifier = nullptr);
void bc_compile_fn_assign(bc_compilation& c, bc_node* target, bc_meaning value, word offset);
bc_node* bc_store(bc_compilation& c, std::uint32_t variable, bc_node* value);
bc_node* bc_variable(bc_compilation& c, std::uint32_t variable, word offset = 0);
bool bc_is_selection(const bc_node* function, bool dyadic); // what it gives are items of its right argument

// bc_control.cpp
void bc_compile_unit(bc_compilation& c);

// bc_fold.cpp. The first four make a node, or find a simpler one that gives the same.
bc_node* bc_new_apply(bc_compilation& c, bc_node* left, bc_node* function, bc_node* right, word offset);
bc_node* bc_new_derived(bc_compilation& c, bc_node* left, bc_node* operation, bc_node* right, bool fold = true);
bc_node* bc_fold_strand(bc_compilation& c, std::vector<bc_node*> items, std::vector<bool> singles);
bc_node* bc_new_item(bc_compilation& c, bc_node* value, unsigned index, unsigned count, word offset); // for (a b)←value
void bc_jump_when(bc_compilation& c, bc_node* condition, bool truth, bc_node* label, word offset = 0);
int bc_system_rank(unsigned code, sysname_kind kind);
void bc_fold_unit(bc_compilation& c);

// bc_passes.cpp
void bc_count_uses(bc_unit& unit);
void bc_optimise(bc_unit& unit);
void bc_finish(bc_compilation& c);

// bc_generate.cpp: the function gets its bytecode, and a name table with the constants.
void bc_check_sysfn(bc_compilation& c);
void bc_generate(bc_compilation& c);

} // namespace zalvor
