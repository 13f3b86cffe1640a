// Code in the form in which the bytecode executor runs it. It lies outside the workspace and holds no pocket but the
// functions that are made once: names are places in the name table, values stand in the cells of a call's window.
//
// An instruction either does all its work or, having changed nothing, declines; then its `point` says how the token
// executor would stand there, and that one goes on.
#pragma once

#include "core/bytecode/unboxed.h"
#include "spaces/shadow.h"

#include <algorithm>
#include <map>
#include <memory>
#include <vector>

namespace zalvor {

using bc_cell = std::uint16_t;
namespace bc_window { // the first cells of every window
enum : bc_cell { omega, alpha, constant, nothing, first_free };
}

struct bc_operand {
    bc_cell cell = bc_window::nothing;
    bool kept = true;         // otherwise the instruction takes the value out of its cell
    bool is_last_use = false; // though it is kept: see translation/bc_last_uses.h
    constexpr bool present() const { return cell != bc_window::nothing; }
};

// x and y are the left and the right argument, `to` takes the answer. The subject of an instruction is its `name`, or
// the dotted reference `path`.
enum class bc_op : std::uint8_t {
    // Values
    copy,
    replace, // copy into a cell that has a value
    drop,
    let_go,  // y, an argument, goes before the call ends, unless a name in `list` is a function: see bc_last_uses.h
    literal, // the constant `name`
    zilde,
    variable,           // `name`
    member,             // `path`
    variable_to_change, // in x+←1: the value that x has so far. A `store` follows
    setting,            // the system variable `name`
    system_constant,    // the niladic one `name`
    class_of_alpha,     // ⎕NC'⍺'
    pick_space,         // x⊃y, ⊃y or with the flag ⊃⌽y; declines unless the item is a namespace
    function_name,      // or operator: `function` is its role
    niladic_name,       // also a property; a call without arguments follows
    closure,            // of the routine `target`, whose closing brace is at `function`
    function,           // the form `list`
    operand,            // ⍺⍺ or ⍵⍵ by `name`; flag: it is a function
    part,               // `function` of the composition that runs
    need_value,         // declines if x is empty, as a missing ⍺ is, or a space_ref
    need_array,
    need_small, // declines if x or y is large: an idiom's own routine is quicker then. flag: y may be a long vector
    strand,     // of the operands in `list`
    index,      // x[list]
    // Functions. `function` is a code; f holds any other.
    add,
    subtract,
    less,
    less_equal,
    equal,
    greater_equal,
    greater,
    not_equal,
    scalar,
    primitive, // flag: of ≡ it only matters whether it is 0, of ⍋ what it begins with
    fold,      // function/
    derived,   // the form `list`
    execute,   // ⍎y, where that is a text of numbers
    // Up to here an instruction calls nobody and changes no variable.
    call,       // f
    call_inner, // the routine `target`: braces, or with the flag ∇
    // The instructions of a repeated call stand side by side, in the order that bc_repeats.cpp tells.
    each_begin,  // `to` collects, the cell after it counts; the call that follows is `repeated`. flag: of vectors only
    each_next,   // goes back by one instruction, or to `target`
    power_begin, // likewise, as often as the operand in `list` says; the cell after the next has the latest answer
    power_next,
    until_next,   // f⍣g: ends if `to`, the answer of g, is 1. Otherwise x, the answer of f, takes the place of y, and
                  // `target` leads back to the call of f
    reduce_begin, // f/: the cell after `to` counts the items to come, the next has the latest answer. A primitive has
                  // done it all, and the count is empty
    reduce_next,
    beginning,   // f\ : begins f/ of the first items of y: of one, then of two, and so on
    cells_begin, // by `function`, one of ⌸ ⍤ ∘. and / : the call that follows is for each group, cell or pair. If there
                 // is no need to call, it goes on at `target`
    cells_end,   // mixes the answers of ⌸ and ⍤
    at_begin, // f@g: the places x, or a mask of them, select from y. What else the end needs is laid aside at `target`
    at_end,   // which puts f into those places
    pair_for_new, // a strand that does the work of the new_instance behind it, and is made only if that declines
    new_space,    // ⎕NS y, where that names nothing
    new_instance, // ⎕NEW y; the two cells after `to` get the constructor, if there is one, and its argument
    construct,    // follows it, and never declines
    implements,   // the keyword, where it has nothing to do; flag: in a constructor
    signal,       // ⎕SIGNAL y always declines: it fails where the running function was called
    // Assignment
    need_plain_name,
    need_items, // y is a vector of `target` arrays
    item,       // number `target` of y
    store,
    store_local,
    store_setting,
    store_item,     // subject[list]←y, or subject[list] function←y
    need_variable,  // holds an array: the places that come are sought in it
    store_selected, // (list⌷subject)←y, or with a function before the arrow; flag: (list⊃subject)←y, where `target` may
                    // name an end of the subject in place of the list, or say that the last place is in brackets
    resize,         // subject,←y subject⍪←y or subject↓⍨←y
    replace_variable, // subject⊢←y
    modify,           // by the form `list`, which ends with the arrow
    store_alpha,
    define, // name←f, or name←{...}: the routine `target`, whose closing brace is at `function`
    // As their namesakes, but without a frame the name's value is in the cell `own`.
    own_variable,
    own_to_change,
    need_own_name,
    store_own,
    store_own_local,
    // Control. Jumps go `target` instructions on. Structures are known by their depth, which is `name`.
    jump,
    jump_when, // y is the flag
    jump_with_alpha,
    branch,     // to a line; those in the same structures are `target` lines from `list` on
    begin_loop, // of the names in `list` over y; flag: over each of its items. It leads to the keyword at `function`
    next_pass,
    begin_selection, // likewise
    try_case,        // flag: y is a list
    begin_trap,      // it leads to the keyword at `function`, or is the error guard there. After an error it goes on at
                     // `target`, if that is known, and the flag says whether the trap lasts beyond
    leave_structures, // from that depth on; flag: and the traps from the depth `function` on
    result,           // of a direct function; flag: shy
    exit,             // from a defined function
    leave,            // always declines; flag: the line driver is to begin the line
    leave_with_value,
    finish, // the call from outside has ended
    // Short forms (translation/bc_short_forms.h). If x and y are whole numbers and all else is as simple, they do the
    // work of other instructions and go on at `next`; otherwise they do nothing.
    short_function,   // `to` takes x function y, vectors too
    short_sum,        // the same for +
    short_jump,       // when x function y is the flag
    short_comparison, // the same for a comparison: `function` says for which orders of x and y it holds
    short_repeat,     // that of the loop that begins again here
    short_index,      // `to` takes x[y]
    short_extension,  // of subject←subject,y, where x is what the subject held. flag: it has to be in its own cell
    short_front,      // of subject←x,subject and subject←x↓subject, likewise
    short_queue,      // of subject←x↓subject, where the subject is nothing but a queue
    short_store_item, // own[x]←y
    short_pass,       // stored :For: `to` takes the next item of y, if the cells at `target` know of one
    try_store_item,   // store_item as a short form
    // Stored bytecode has these besides:
    empty_slots,    // `target` of them, as its body begins
    need_arguments, // of the call that follows
    more_items,     // :For: whether there is another; the cells at `target` count the passes
    loop_item,
    stored, // any other operation of stored bytecode. `function` is its opcode, as in the two before this
};

constexpr bool bc_only_computes(bc_op op) { return op < bc_op::call; }
constexpr bool bc_is_short_form(bc_op op) { return op >= bc_op::short_function && op <= bc_op::try_store_item; }

constexpr std::uint32_t bc_nowhere = ~std::uint32_t(0);
namespace bc_end {
enum : std::uint32_t { none, first, last, in_brackets };
}

enum class bc_wanted : std::uint8_t { yes, no, as_by_caller };                            // the result of a call
enum class bc_repeated : std::uint8_t { no, for_each, power, reduce, until, until_test }; // a call by ¨ ⍣ or /
inline bool bc_is_until(bc_repeated how) { return how >= bc_repeated::until; }            // f or g of f⍣g

struct bc_instruction {
    bc_op op;
    bool flag = false;
    bc_repeated repeated = bc_repeated::no;
    bc_wanted wanted = bc_wanted::yes;
    std::uint16_t function = 0;
    bc_cell to = bc_window::nothing;
    bc_operand x{}, y{}, f{};
    std::uint16_t name = 0;
    mutable std::uint16_t cached = 0; // where the callee's program was found last; how often a queue has moved up
    bc_cell own = bc_window::nothing;
    bool ends_statement = false;
    std::uint8_t next_token = 0; // instructions to where the next token's work begins; 0: this token's goes on
    std::uint32_t target = 0, list = 0, path = bc_nowhere, point = 0;
    std::int32_t goes_on = 0; // of a short form: how far from it
    bc_value constant{};      // stands in the window's cell of that name
    const bc_instruction* next = nullptr;

    // The cells of a repeated call: `to` collects its answers, and behind it are these.
    bc_cell counter() const { return bc_cell(to + 1); } // of calls made, or of those to come
    bc_cell latest() const { return bc_cell(to + 2); }  // answer
};

// An item of a strand, an index, or a name. Lists end with one that is `last`.
struct bc_list_item {
    bc_operand operand{};
    bc_value constant{};
    std::uint16_t name = 0;
    bool single = true, last = false;
};

// A function as it is written, or an operand or tine of one. The translation keeps it shallow.
struct bc_form {
    enum class kind : std::uint8_t {
        none,
        code,
        cell,
        array,
        braces,
        self,
        derived,
        train,
        operated
    }; // the last: by a direct operator
    kind is = kind::none;
    std::uint16_t code = 0;       // of a primitive or an operator; offset of the closing brace
    bool complete = false;        // an operator on its left cannot reach into it
    bool asks_for_alpha = false;  // ⎕NC'⍺'
    bc_list_item value{};         // of a cell or an array
    std::uint32_t routine = 0;    // of braces
    std::vector<bc_form> parts{}; // from the left; a direct operator stands among its operands

    static bc_form primitive(unsigned code) { return {kind::code, std::uint16_t(code)}; }
    static bc_form derived(unsigned by, auto... operands) {
        return {.is = kind::derived, .code = std::uint16_t(by), .parts = {std::move(operands)...}};
    }

    explicit operator bool() const { return is != kind::none; }
    bool is_code(unsigned function) const { return is == kind::code && code == function; }
    bool is_derived_by(unsigned operation) const { return is == kind::derived && code == operation; }
    bool lasts() const { // it is the same function each time: primitives and constants
        return !has([](const bc_form& part) {
            const bool is_constant = part.is == kind::array && part.value.operand.cell == bc_window::constant;
            return part.is != kind::code && part.is != kind::derived && part.is != kind::train && !is_constant;
        });
    }
    const bc_form& leftmost() const { return parts.empty() ? *this : parts[0].leftmost(); }
    bool has(const auto& test) const { // it holds for the whole or for any part
        return test(*this) || std::ranges::any_of(parts, [&](const bc_form& part) { return part.has(test); });
    }
};

// A dotted reference.
struct bc_path {
    enum class start : std::uint8_t { name, cell, root, parent, pick }; // the last: (i⊃x) or kin, not yet in a cell
    start from = start::name;
    std::uint16_t first = 0; // that name or cell, or where the pick ends
    std::vector<std::uint16_t> names{};
    bc_cell own = bc_window::nothing; // of the first name, as an instruction has it
    bool may_be_outer = false;        // in a direct function: while `own` is empty, an outer variable is meant

    unsigned key() const { return 1u << 16 | names.back(); } // among the roles, apart from the plain names
};

enum class bc_role : std::uint8_t { value, niladic, function, monadic_operator, dyadic_operator, other }; // of a name

// The registers of the token executor within one pair of parentheses or brackets.
struct bc_level {
    enum class opening : std::uint8_t { statement, parenthesis, bracket, semicolon };
    opening by = opening::statement;
    std::uint32_t outer = bc_nowhere;
    std::uint16_t opened_at = 0, statement_offset = 0;
    bool target = false;  // ← was read: names and brackets to its left are targets
    bool selects = false; // (i⊃x)←v: the function that waits selects from the variable `place`
    std::uint16_t place = 0;
    std::vector<bc_list_item> left{}; // a value, or the parts of a strand from the right
    bc_list_item right{};
    bc_form function{};
};

struct bc_statement {
    std::uint16_t first_token = 0; // the one that is read first
    std::uint16_t line = 0;
    std::uint16_t resume = 0;    // direct functions: the delimiter at which their line began
    std::int16_t remaining = -1; // statements behind it in a line that has several
    bool begins_line = false;
};

struct bc_point {
    std::uint32_t statement = 0, level = bc_nowhere;
    std::uint16_t token = 0;   // that is read next
    std::uint16_t failing = 0; // where an error is shown
    // While a function is called here:
    bc_cell pending = bc_window::nothing; // the name at `token` has been read, and this holds its function
    std::uint16_t behind_pending = 0;     // the token before that name
    bool for_guard = false;               // the value will be the condition of a guard
};

struct bc_program;

// A function's body. Braces within it have routines of their own in the same program.
struct bc_routine {
    bc_program* program;
    const bc_instruction* entry = nullptr;
    std::uint32_t first = 0; // that instruction's number
    word body = 0;           // as in dfn_frame
    bc_cell cells = bc_window::first_free;
    bc_cell own_cells = 0;            // the last of them stand for local names: see translation/bc_own_names.h
    std::uint32_t first_own_name = 0; // of these, among the program's
    bool direct = false;
    bool stored = false;                               // bytecode that lies in the function: its local names are cells
    bc_cell lasting_from = UINT16_MAX, lasting_to = 0; // then: the cells that may hold pockets in the end
    bool needs_frame = false;                          // a call without one would be in vain
    bool composes = false;                             // it has no program: see core/calls/bc_compositions.cpp
    std::uint32_t lines = 0, line_count = 0;           // its part of the program's line_starts
};

struct bc_program {
    std::vector<bc_instruction> instructions;
    std::vector<bc_routine> routines; // the outermost first
    std::vector<bc_list_item> lists;
    std::vector<bc_form> forms;
    std::vector<held> functions; // of the forms that last: made at their first use, and held by the cache
    std::vector<bc_path> paths;
    std::vector<bc_level> levels;
    std::vector<bc_statement> statements;
    std::vector<bc_point> points;
    std::vector<std::uint32_t> line_starts;
    std::vector<std::uint16_t> own_names;

    // Functions that are called don't see the names that their caller keeps in cells. Once some program seeks such a
    // name, the program that hides it is translated again, and shows it: see bc_cache.cpp.
    std::vector<std::uint16_t> sought_names;          // among those of its callers
    bool seeks_any_name = false, hides_names = false; // it uses ⎕NC; it calls others while it has names in cells
    std::vector<std::u16string> hidden_names;

    // Where the outermost routine may be entered, by the offset of a statement's first token; 0: nowhere.
    std::uint32_t lowest_offset = 0;
    std::vector<std::uint32_t> entries;

    // Of a defined function: the flags of its header, and the names that a call localises.
    std::uint32_t header = 0;
    std::vector<planned_name> locals;
    std::vector<bc_cell> local_cells; // theirs; `nothing` for one that stays a name
    // (a b)←f(c d) has two right names and two result names. The latter begin at `first_result` in `locals`.
    unsigned right_names = 0, first_result = 0, result_names = 0;

    // Names that turned out to be something else than the translation had taken them for, with what they are, and how
    // often that has happened. After a few times the code is translated again, with what is known of them by then. Each
    // translation allows for twice as many surprises as the one before.
    std::map<unsigned, bc_role> roles;
    unsigned times_surprised = 0, earlier_attempts = 0;
    bool is_outdated = false; // somebody looks for a name that it hides
    bool has_worn_out() const {
        constexpr unsigned patience = 4;
        return is_outdated || times_surprised >> earlier_attempts >= patience;
    }

    void link() {
        for (bc_routine& r : routines) r.entry = &instructions[r.first];
        for (bc_instruction& in : instructions) in.next = &in + in.goes_on;
        functions.resize(forms.size());
        for (std::size_t i = 0; i + 1 < instructions.size(); ++i)
            instructions[i].next_token = distance_to_next_token(i);
    }

  private:
    std::uint8_t distance_to_next_token(std::size_t from) const {
        const bc_op ahead = instructions[from + 1].op;
        const std::uint8_t distance = bc_is_short_form(ahead) ? 2 : 1;
        const bc_instruction &in = instructions[from], &next = instructions[from + distance];
        if (in.ends_statement) return distance;
        const bool belongs_to_call = next.op == bc_op::each_next || next.op == bc_op::power_next ||
                                     next.op == bc_op::until_next || next.op == bc_op::reduce_next ||
                                     next.op == bc_op::cells_end || next.repeated == bc_repeated::until_test ||
                                     next.op == bc_op::construct;
        if (belongs_to_call || next.op == bc_op::result) return 0; // a result goes on to the caller's next token
        return next.point != in.point || routines[0].stored ? distance : 0;
    }
};

} // namespace zalvor
