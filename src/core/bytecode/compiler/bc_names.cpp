// What names are to the compiler, and how it assigns to them. Whether x is an array or a function is settled here, and
// not when the code runs.
#include "core/bytecode/compiler/bc_nodes.h"
#include "core/doors/callin.h"
#include "core/functions/dfn.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"

#include <cmath>

namespace zalvor {

namespace {

using kind = bc_node::kind;

// An undefined name is shown by at most this many UTF-16 units; substr leaves a shorter one whole.
constexpr std::size_t longest_text = 100;

// The callbacks tell what names outside the compiled function are: ⎕NC and ⎕AT, or the user's functions quadNC, quadAT
// and getValue. Empty when there is no such callback, or it fails. ⎕NC itself tells subclasses only of an enclosed
// name.
void ask(bc_compilation& c, const slot& callback, unsigned index, slot& answer, bool enclose = false) {
    // Without a callback the answer stays as it came, so callers hand in a fresh temp_entry and
    // take an empty one for "unknown".
    if (callback.empty()) return;
    const std::u16string name(c.entry(index)->text());
    const temp_entry argument{enclose ? pock_from_texts(std::span(&name, 1)) : pock_from_wstr(name)};
    // After a failure the answer is emptied, so callers have to look at the answer alone and need
    // no error code.
    if (exec_call_from_outside({.quiet = true}, nullptr, &argument, callback, &answer) != 0) answer.release();
}

// The valence of a function or the number of an operator's operands; negative when nobody tells.
int ask_attribute(bc_compilation& c, unsigned index, unsigned position) {
    // The answer must be nested with exactly four items, and the first of them holds the numbers
    // asked for. INT32_MIN stands for no answer because a valence may itself be negative: ⎕AT
    // gives ¯2 for an ambivalent function.
    constexpr word attributes = 4;
    temp_entry answer;
    ask(c, c.attributes_callback, index, answer);
    if (!answer.is_pocket() || !answer->is_nested() || answer->item_count() != attributes) return INT32_MIN;
    return pock_item_int(answer->items()[0].get(), position, INT32_MIN);
}

// Gives a constant for a name whose value is fixed at compile time, or null. A nested scalar is
// opened once, and what is then not plain is refused. After null, bc_resolve_name makes a variable
// node, and the value is read when the code runs.
bc_node* bc_name_value_of(bc_compilation& c, unsigned index) {
    temp_entry value;
    ask(c, c.value_callback, index, value);
    if (value.is_pocket() && value->is_nested() && value->rank() == 0) value.share(value->items()[0]);
    return value.is_pocket() && value->is_plain() ? c.new_constant(value) : nullptr;
}

// Goes through bc_error, not bc_fail, so callers must be ready to go on after it with a name of no
// class.
void undefined_name(bc_compilation& c, unsigned index, word offset) {
    c.bc_error(err::nonce, offset,
               u"Undefined name: " + std::u16string(c.entry(index)->text().substr(0, longest_text)));
}

// Does not return, so callers need no guard after it. The same mistake is a nonce error in a
// direct function and a syntax error elsewhere.
[[noreturn]] void class_would_change(bc_compilation& c, word offset) {
    c.bc_fail(c.unit->direct() ? err::nonce : err::syntax, offset, u"Attempt to change nameclass on assignment");
}

// As a function around the unit knows a name of its own.
const bc_name* local_around(const bc_unit& unit, unsigned index) {
    // The search starts at the enclosing unit and goes outwards, so the nearest local wins and the
    // unit's own names are not looked at. It uses find, since operator[] would enter the name in
    // units that never mention it.
    for (const bc_unit* around = unit.enclosing; around; around = around->enclosing)
        if (const auto found = around->names.find(index); found != around->names.end() && found->second.local)
            return &found->second;
    return nullptr;
}

// The name as the unit knows it from now on.
bc_name& met(bc_compilation& c, unsigned index, word offset) {
    // The entry is created blank at first sight, with neither local nor outer set. Those two flags
    // tell whether the name has been settled, so the callbacks are asked here once for each name
    // and unit, even if they know nothing.
    bc_name& name = c.unit->names[index];
    if (name.local || name.outer) return name;
    name.outer = true;
    if (const bc_name* const local = local_around(*c.unit, index)) {
        // A local of an enclosing unit that has no class yet counts as an array, so that the one
        // error below isn't followed by another about an undefined name.
        name.is = local->is == bc_class::undefined ? bc_class::array : local->is;
        c.bc_error(err::nonce, offset, u"Non-local name");
        return name;
    }
    name.is = bc_name_class_of(c, index);
    // Functions and operators get no constant; they stay names that are read where they are used.
    if (name.is == bc_class::array) name.constant = bc_name_value_of(c, index);
    return name;
}

} // namespace

// Tells whether (f x)←v can work, as the result of f has to consist of items of x. The left
// argument decides for many functions: (2⍴x) repeats items of x, but (⍴x) is its shape; (,x) keeps
// the items, but (2,x) brings in a new one.
bool bc_is_selection(const bc_node* function, bool dyadic) {
    // Each and an axis don't change what is selected, so they are peeled off from the outside:
    // ⌽[1]¨ becomes ⌽[1], then ⌽.
    while (function->is == kind::derived && (function->operands[bc_node::function]->is_code(token::each) ||
                                             function->operands[bc_node::function]->is_code(token::open_bracket)))
        function = function->operands[bc_node::left];
    if (function->is != kind::code) return false;
    switch (function->number) {
    case token::transpose:
    case token::reverse:
    case token::reverse_first:
    case token::disclose:
    case token::up: return true;
    case token::rho:
    case token::down:
    case token::squad:
    case token::slash... token::backslash_first: return dyadic;
    case token::comma:
    case token::table:
    case token::epsilon: return !dyadic;
    default: return false;
    }
}

namespace {

// Follows the target inwards to the name whose array will change: in (2↑x[1;])←v from the
// application to its right argument, then from the index to its array, x. Null when a step is no
// selection or the end is no place.
bc_node* selected_name(bc_node* target) {
    for (;;) {
        if (target->is == kind::index)
            target = target->operands[0];
        else if (target->is == kind::application &&
                 bc_is_selection(target->operands[bc_node::function], target->operands[bc_node::left]))
            target = target->operands[bc_node::right];
        else
            return target->is == kind::name && target->selects ? target : nullptr;
    }
}

// The name is about to be given an array.
void check_array_name(bc_compilation& c, const bc_node* target, word offset) {
    bc_name& name = c.unit->names[target->number];
    if (!name.local) c.bc_error(err::nonce, offset, u"Non-local assignment");
    // A constant can't be assigned either: it is a label, or a value that earlier nodes have
    // already taken in place of the name. Undefined names and arrays pass.
    if (name.is > bc_class::array || name.constant) class_would_change(c, offset);
}

void assign_name(bc_compilation& c, const bc_node* target, bc_node* value, word offset, bc_node* modifier) {
    check_array_name(c, target, offset);
    // x+←5 becomes x←x+5. The name is resolved before its class is set below, so an undefined x is
    // still reported here.
    if (modifier && c.unit->names[target->number].local)
        value = bc_new_apply(c, bc_resolve_name(c, target->number, target->offset).node, modifier, value, offset);
    bc_store(c, target->number, value);
    // Names get their class as the statements are read, so what follows may now read the name as
    // an array.
    c.unit->names[target->number].is = bc_class::array;
}

void assign_system_variable(bc_compilation& c, unsigned code, bc_node* value, word offset, bc_node* modifier) {
    if (modifier)
        value = bc_new_apply(c, c.add({.is = kind::system_variable, .number = code}), modifier, value, offset);
    c.add({.is = kind::set_system_variable, .operands = {value}, .number = code, .offset = offset});
    // After ⎕IO+←1 this is the node of the sum and not the 1, since value has been replaced above.
    if (code == sysvar::io) c.unit->origin = value;
}

void assign_selection(bc_compilation& c, bc_node* target, bc_node* value, word offset, bc_node* modifier) {
    bc_node* const name = selected_name(target);
    if (!name) return c.bc_error(err::syntax, offset, u"Invalid assignment");
    check_array_name(c, name, offset);
    // A selection changes an array that must already be there, unlike x←5, which may create it.
    if (c.unit->names[name->number].local && c.unit->names[name->number].is == bc_class::undefined)
        undefined_name(c, name->number, name->offset);
    name->flag = true;
    bc_node* arrow = c.function_code(token::assign);
    // In x[1]+←2 the function that is carried along is + derived with the arrow, instead of the
    // arrow alone.
    if (modifier) arrow = bc_new_derived(c, modifier, arrow, nullptr);
    // The first three operands stand at left, function and right, with the name as a fourth. The
    // outcome is stored in the name again, so later reads see the changed array.
    bc_store(c, name->number,
             c.add({.is = kind::assign_through, .operands = {target, arrow, value, name}, .offset = offset}));
}

bool may_be_function(bc_compilation& c, unsigned index) {
    // This looks without calling met: that would mark the name as outer, and
    // bc_mark_assigned_locals would then complain when the name becomes local.
    const bc_name& name = c.unit->names[index];
    if (name.local || name.outer) return name.is >= bc_class::function;
    if (const bc_name* const local = local_around(*c.unit, index)) return local->is >= bc_class::function;
    if (const held f = c.function.value; is_dfn(f) && !dfn_text_sees(f.as<dfn_frame>(), c.entry(index))) return false;
    const bc_class is = bc_name_class_of(c, index);
    const name_class today = c.entry(index)->classified(); // counts when the callbacks don't know the name
    const bool is_function_today = today == name_class::function || today == name_class::op;
    // The callbacks come first. When they give no usable class, the name's class in the symbol
    // table at this moment decides.
    return is == bc_class::undefined ? is_function_today : is >= bc_class::function;
}

} // namespace

// The store takes the offset of its value, which therefore mustn't be null. As add appends to the
// unit's list, the store runs after everything added so far.
bc_node* bc_store(bc_compilation& c, std::uint32_t variable, bc_node* value) {
    return c.add({.is = kind::store, .operands = {value}, .number = variable, .offset = value->offset});
}
bc_node* bc_variable(bc_compilation& c, std::uint32_t variable, word offset) {
    // The field `of` keeps its default here, which is_outer_name reads as local; bc_resolve_name
    // sets it for names from outside.
    return c.add({.is = kind::name, .number = variable, .offset = offset});
}

bc_class bc_name_class_of(bc_compilation& c, unsigned index) {
    // These are ten times the numbers that ⎕NC gives for an enclosed name, so 3.2 is looked up as
    // 32. Rounding is needed because 3.2 has no exact binary form.
    enum subclass { variable = 21, defined = 31, direct = 32, defined_operator = 41, direct_operator = 42, space = 91 };
    constexpr unsigned valence = 1, operands = 2;
    temp_entry answer;
    ask(c, c.class_callback, index, answer, c.class_callback.value.is_immediate());
    switch (answer.is_pocket() ? std::lround(10 * pock_item_float(answer.get(), 0, 0)) : 0) {
    case variable:
    case space: return bc_class::array;
    case defined:
    case direct: {
        const int arguments = ask_attribute(c, index, valence);
        // The comparison is with INT32_MIN exactly, so ¯2 arguments still make a function, and 0
        // makes a niladic one.
        if (arguments == INT32_MIN) return bc_class::undefined;
        return arguments != 0 ? bc_class::function : bc_class::niladic;
    }
    case defined_operator:
    case direct_operator: {
        switch (ask_attribute(c, index, operands)) {
        case 1: return bc_class::monadic_operator;
        case 2: return bc_class::dyadic_operator;
        default: return bc_class::undefined;
        }
    }
    default: return bc_class::undefined;
    }
}

bc_meaning bc_resolve_name(bc_compilation& c, unsigned index, word offset) {
    const bc_name name = met(c, index, offset);
    // An undefined name still gets a node below, so that reading can go on and find further
    // errors.
    if (name.is == bc_class::undefined) undefined_name(c, index, offset);
    if (name.constant) return {name.constant, bc_class::array};
    bc_node* const node = bc_variable(c, index, offset);
    // The cast relies on both enumerations numbering these classes alike. An undefined outer name
    // is treated as an array.
    if (name.outer) node->of = bc_kind(std::max(name.is, bc_class::array));
    if (name.is != bc_class::niladic) return {node, name.is};
    // A niladic function is called where it is named: the application has neither argument, and
    // what the reader gets is an array.
    return {c.add({.is = kind::application, .operands = {nullptr, node, nullptr}, .offset = offset}), bc_class::array};
}

void bc_localise_system_variable(bc_compilation& c, unsigned code, word offset) {
    // Assigning ⎕ or ⍞ is output, so there is no value to localise.
    if (code == sysvar::quad || code == sysvar::quote_quad) return;
    if (code == sysvar::trap || code == sysvar::sm || code == sysvar::se || code == sysvar::dmx)
        return c.bc_error(err::nonce, offset,
                          u"Unsupported system variable: " +
                              sysfn_name_by_code(std::uint8_t(code), sysname_kind::variable));
    // One bit for each system variable, so a code must be below 32.
    c.unit->system_variables |= 1u << code;
}

// Walks left from the arrow over the tokens, before they are parsed, and collects what is being
// assigned. Nothing is marked until the walk is over, because a name in parentheses may turn out
// to belong to a selection and is then dropped.
void bc_mark_assigned_locals(bc_compilation& c, word arrow) {
    std::vector<unsigned> names, variables;
    unsigned depth = 0, targets = 0; // a list in parentheses is one
    std::size_t names_outside = 0;
    for (word at = arrow - 1;; at -= tok_token_bytes(&c.code[at])) {
        const unsigned code = c.code[at];
        if (code == token::reference_end) c.bc_fail(err::nonce, at, u"Dotted namespace reference");
        if (code >= token::first_name || (code == token::extension && c.code[at - 3] == token::first_name)) {
            const unsigned index =
                code == token::extension ? c.code[at - 2] << 8 | c.code[at - 1] : code - token::first_name;
            // The name right beside the arrow is a target whatever its class. One further left may
            // be a function that is called with the assigned value, and then it must not become
            // local.
            const bool follows_target = depth == 0 && at != arrow - 1;
            if (follows_target && may_be_function(c, index)) { // g x←5
                // In g a b←5 there are two targets when g is met, which is refused; g (a b)←5 has
                // one.
                if (targets > 1) c.bc_fail(err::nonce, at, u"Call of a function with several assigned names");
                break;
            }
            names.push_back(index);
            targets += depth == 0;
        } else if (code == token::system_variable) {
            variables.push_back(c.code[at - 1]);
            targets += depth == 0;
        } else if (code == token::close_parenthesis) {
            // Only the outermost parenthesis records the count; nested ones just add to the depth.
            if (depth++ == 0) names_outside = names.size();
        } else if (code == token::open_parenthesis && depth != 0) {
            targets += --depth == 0;
        } else {
            if (depth != 0) names.resize(names_outside); // a selection: (2↑x)←5 makes no new name
            break;
        }
    }
    for (const unsigned code : variables) bc_localise_system_variable(c, code, arrow);
    for (const unsigned index : names) {
        bc_name& name = c.unit->names[index];
        if (name.outer) c.bc_error(err::nonce, arrow, u"Name used both locally and non-locally");
        // A name that was local already keeps its class. One used as outer before is entered
        // afresh, so after the report it counts as local.
        if (!name.local) name = {.local = true};
    }
}

void bc_compile_assign(bc_compilation& c, bc_node* target, bc_node* value, word offset, bc_node* modifier) {
    if (!target) c.bc_fail(err::syntax, offset, u"Assignment requires a left argument");
    // A stack replaces recursion. The items of a strand are pushed from the last to the first, so
    // the first is popped first: (a (b c))←v stores a, then b, then c.
    std::vector<std::pair<bc_node*, bc_node*>> waiting{{target, value}};
    while (!waiting.empty()) {
        std::tie(target, value) = waiting.back();
        waiting.pop_back();
        if (!target->selects) {
            c.bc_error(err::syntax, offset, u"Invalid assignment");
        } else if (target->is == kind::name) {
            assign_name(c, target, value, offset, modifier);
        } else if (target->is == kind::system_variable) {
            assign_system_variable(c, target->number, value, offset, modifier);
        } else if (target->is == kind::strand) {
            const auto count = unsigned(target->operands.size());
            for (unsigned i = count; i-- != 0;) {
                const kind is = target->operands[i]->is;
                // Within a strand only names, system variables and further strands can be places;
                // (a b[1])←v is refused.
                if (is == kind::index || is == kind::application)
                    c.bc_error(err::syntax, offset, u"Invalid assignment");
                // Each target gets its own item, and a modifier is applied to each separately: (a
                // b)+←1 2 is a←a+1 and b←b+2.
                waiting.push_back({target->operands[i], bc_new_item(c, value, i, count, offset)});
            }
        } else {
            assign_selection(c, target, value, offset, modifier);
        }
    }
}

void bc_compile_fn_assign(bc_compilation& c, bc_node* target, bc_meaning value, word offset) {
    if (!target) c.bc_fail(err::syntax, offset, u"Function assignment requires a left argument");
    if (target->is != kind::name) c.bc_fail(err::syntax, offset, u"Invalid function assignment");
    bc_name& name = c.unit->names[target->number];
    // A function may replace another of the same class, as in f←+ and later f←-, but not an array,
    // nor an operator a function.
    if (name.is != bc_class::undefined && name.is != value.is) class_would_change(c, offset);
    if (!name.local) return c.bc_error(err::nonce, offset, u"Non-local function assignment");
    bc_store(c, target->number, value.node);
    // From here on the parser reads the name by this class, so f x is now a call and no strand.
    name.is = value.is;
}

} // namespace zalvor
