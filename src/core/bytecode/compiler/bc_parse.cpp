// The compiler's reading of a statement: from the right, as the token executor reduces it, but with nodes for values.
#include "codes/idiom_rows.h"
#include "core/bytecode/compiler/bc_nodes.h"
#include "core/bytecode/translation/bc_form_kinds.h"
#include "core/parse.h"
#include "memory/constants.h"
#include "memory/values/pockutil.h"
#include "syntax/ctrl_match.h"

namespace zalvor {

namespace {

using kind = bc_node::kind;

namespace niladic { // codes of system names
enum : unsigned { alphabet = 0x10, digits = 0x14, line_counter = 0x16 };
}

// What has been read of a statement, or within parentheses or brackets. Once the 2 of 2×y+1 has been read, `right` is
// the node of y+1, `function` is × and `items` holds the 2. At the next function, or the end, all this becomes `right`.
struct parse_frame {
    // Frames other than the first are pushed by a closing token and leave at the opening one,
    // since reading goes from right to left.
    enum { statement, parentheses, brackets } is = statement;
    bool target = false;   // names are places
    bool assigned = false; // the last thing that happened
    bool applied = false;
    bool closed = false; // brackets that wait for what they index

    bc_node* right = nullptr; // the value so far
    bc_node* function = nullptr;
    struct waiting_operator {
        // The right operand of a dyadic operator, or the axis when the operation is an open
        // bracket; null for a monadic operator.
        bc_node *operation, *right;
    };
    // In +/¨x the ¨ is read before the /, so the innermost operator is at the back, where
    // take_function starts.
    std::vector<waiting_operator> operators; // the outermost first
    word offset = 0;                         // of the function's first token
    std::vector<bc_node*> items;             // of the left argument, from the right
    std::vector<bool> singles;
    // A null stands for an index left out, as in x[;1].
    std::vector<bc_node*> indices; // from the right
    // The function or operator right of an arrow, kept until the target on its left has been read.
    bc_meaning assigned_function{};

    // Also true when an operator is still waiting for its left operand.
    bool has_function() const { return function || !operators.empty(); }
};

// Reads tokens backwards in one pass, holding a stack of frames. Items, functions and operators
// pile up in the top frame until a function further left, an arrow or the end of the phrase forces
// a reduction. Reducing adds nodes to the unit's list, so the order of the reductions is the order
// in which the code runs. Start with run(): it calls read_token until a token ends the statement,
// then reduces what is left.
class parser {
    bc_compilation& c;
    bc_unit& unit = *c.unit;
    // Both count bytes. A token's code is its last byte, so `at` is the last byte of the next
    // token, while `token` is the first byte of the one in hand and serves as the offset for
    // errors.
    word at, token = at; // the next token; the first byte of the one that was read last
    // The 1 is a count: a single frame, that of the statement.
    std::vector<parse_frame> frames{1};
    bool branch = false;

    // The reference holds only until a frame is pushed or popped; call it again after that.
    parse_frame& top() { return frames.back(); }
    [[noreturn]] void malformed(const char16_t* message) { c.bc_fail(err::syntax, token, message); }
    [[noreturn]] void unsupported(const char16_t* message) { c.bc_fail(err::nonce, token, message); }

    static bool is_hybrid(const bc_node* f) {
        return f && f->is == kind::code && exec_is_hybrid(held::immediate(f->number));
    }
    // In x←5 the arrow is the frame's function. In x+←5 it has become the outermost waiting
    // operator, with + as its operand.
    static bool assigns(const parse_frame& f) {
        return f.operators.empty() ? f.function && f.function->is_code(token::assign)
                                   : f.operators[0].operation->is_code(token::assign);
    }

    // Reducing a frame.

    // Names were taken for places left of an arrow, and turn out to belong to a function: x(f@i)←v, x(f⍣(i+1))←v.
    void read_places(parse_frame& f) {
        // The frame stops taking names for places, so those further left are read as values too.
        f.target = false;
        for (bc_node*& item : f.items) {
            if (!item->selects) continue;
            // A selection that was already built as a place can't be turned back into a value,
            // whereas a plain name can be resolved again.
            if (item->is != kind::name) malformed(u"Invalid assignment");
            item = bc_resolve_name(c, item->number, item->offset).node;
        }
    }

    // Empties the items and gives them as one node in written order, or null if there are none. A
    // single item stays itself and becomes no strand.
    bc_node* take_left() {
        parse_frame& f = top();
        std::vector<bc_node*> items(f.items.rbegin(), f.items.rend());
        std::vector<bool> singles(f.singles.rbegin(), f.singles.rend());
        f.items.clear();
        f.singles.clear();
        if (items.size() <= 1) return items.empty() ? nullptr : items[0];
        if (!f.target) return bc_fold_strand(c, items, singles);
        // A strand of places is only made and not added to the list, for it computes nothing;
        // bc_compile_assign takes it apart.
        return c.make({.is = kind::strand, .operands = items, .selects = true});
    }

    // Builds the function from the inside out, so +/¨ is first + with /, then that with ¨. The
    // outermost keep_operators stay waiting; reduce_assignment passes 1 to leave the arrow out of
    // the modifier.
    bc_node* take_function(std::size_t keep_operators = 0) {
        parse_frame& f = top();
        bc_node* function = std::exchange(f.function, nullptr);
        if (!function) {
            if (f.is == parse_frame::parentheses) read_places(f);
            // With no function read, the items are an array operand on the operator's left.
            function = take_left();
        }
        if (!function) malformed(u"Operator requires a left operand");
        for (; f.operators.size() > keep_operators; f.operators.pop_back()) {
            // Folding is off for an operator directly under an axis, or the ,/ in ,/[1]x would be
            // taken for the idiom ,/.
            const bool under_axis =
                f.operators.size() > 1 && f.operators.end()[-2].operation->is_code(token::open_bracket);
            function = bc_new_derived(c, function, f.operators.back().operation, f.operators.back().right, !under_axis);
        }
        return function;
    }

    void reduce_assignment() {
        parse_frame& f = top();
        bc_node* const modifier = f.operators.empty() ? nullptr : take_function(1);
        f.function = nullptr;
        f.operators.clear();
        bc_node* const target = take_left();
        if (f.assigned_function.node) {
            if (modifier) malformed(u"Invalid function assignment");
            bc_compile_fn_assign(c, target, f.assigned_function, f.offset);
            // The function stays in the frame, so that in g←f←+ the next arrow finds something to
            // assign.
            f.function = std::exchange(f.assigned_function, {}).node;
        } else {
            // The frame's value isn't touched: in y←x+←5 it is 5 that y gets, and not the sum.
            bc_compile_assign(c, target, f.right, f.offset, modifier);
        }
        f.target = false;
        f.assigned = true;
    }

    // Afterwards the frame has a value, or only a function, or nothing.
    void bc_reduce_frame() {
        parse_frame& f = top();
        if (assigns(f)) return reduce_assignment();
        if (!f.has_function()) {
            if (!f.items.empty()) f.right = take_left();
            return;
        }
        // Without a right argument, something like +/ stays as it is, as parentheses or an arrow
        // may still take it as a function. A left argument with nothing on the right, as in (2+),
        // is an error.
        if (!f.right) {
            if (f.function && !f.items.empty()) malformed(u"Function requires a right argument");
            return;
        }
        // This must come before take_left: if no function was read, the items are the operand, and
        // taking them as a left argument would leave the operator without one.
        bc_node* const function = take_function();
        if (!f.right->selects) read_places(f);
        bc_node* const left = take_left();
        // Part of a target, such as 2↑x in (2↑x)←v, is recorded as written and not folded, since
        // selected_name later has to walk through it to the name.
        if (f.right->selects)
            f.right = c.add(
                {.is = kind::application, .operands = {left, function, f.right}, .selects = true, .offset = f.offset});
        else
            f.right = bc_new_apply(c, left, function, f.right, f.offset);
        f.assigned = false;
        // The result of a tack is an argument handed on, so it is never shy, whatever was applied
        // before.
        f.applied = !function->is_code(token::right_tack) && !function->is_code(token::left_tack);
    }

    // Brackets apply to the value on their left once it is whole.
    void apply_brackets() {
        // For x[1][2] two closed frames wait, with that of [1] on top. x is indexed by 1, the
        // result becomes an item of the frame of [2], and the loop goes round again.
        while (top().closed && !top().items.empty()) {
            bc_node* const array = take_left();
            std::vector<bc_node*> operands{array};
            operands.insert(operands.end(), top().indices.rbegin(), top().indices.rend());
            bc_node* const selected = c.add({.is = kind::index,
                                             .operands = operands,
                                             .flag = array->selects,
                                             .selects = array->selects,
                                             .offset = top().offset});
            // The frame must go before value() is called, so that the result lands in the frame
            // the brackets stood in.
            frames.pop_back();
            value(selected);
        }
    }

    // A function or an operator has been read: brackets before it are its axis.
    void apply_brackets_or_axis() {
        apply_brackets();
        // Still closed means that there was no item between the brackets and this function, so
        // they hold an axis and not indices.
        if (!top().closed) return;
        if (top().indices.size() != 1 || !top().indices[0]) malformed(u"Invalid axis specification");
        bc_node* const axis = top().indices[0];
        frames.pop_back();
        // An axis is handled as an operator with the axis as its right operand, so +/[1] is a
        // derived function like any other.
        monadic_operator(c.function_code(token::open_bracket), axis);
    }

    void end_phrase() {
        apply_brackets();
        if (top().closed) malformed(u"Indexing requires a left argument");
        bc_reduce_frame();
    }

    // What the tokens bring.

    void value(bc_node* node, bool single = true) {
        top().items.push_back(node);
        top().singles.push_back(single);
        // In a b[1]←v the brackets index b alone; the value a b[1] is (a b)[1].
        if (top().closed && top().target) apply_brackets();
    }

    // Makes room for a function or operator: as the operand of what waits, or as a new function.
    void begin_function() {
        apply_brackets_or_axis();
        parse_frame& f = top();
        if (f.items.empty() && is_hybrid(f.function)) // +/y: what was read as the function / is an operator
            f.operators.push_back({std::exchange(f.function, nullptr), nullptr});
        // What comes next is the left operand of the waiting operator, so nothing is reduced, and
        // the offset stays that of the token read first.
        if (f.items.empty() && !f.function && !f.operators.empty()) return;
        // When × of 2×y+1 arrives, y+1 is complete and is reduced to the right argument of ×.
        bc_reduce_frame();
        // A function that is left after reducing had no right argument, so two functions would
        // stand side by side.
        if (f.has_function()) unsupported(u"Function train");
        // In (n↑x)←v only x is a place; n, left of the function, is read as a value.
        if (f.right && f.right->selects) f.target = false;
        f.offset = token;
    }

    void function(bc_node* node) {
        begin_function();
        top().function = node;
    }

    void monadic_operator(bc_node* node, bc_node* right = nullptr) {
        begin_function();
        top().operators.push_back({node, right});
    }

    void dyadic_operator(bc_node* node) {
        apply_brackets();
        parse_frame& f = top();
        if (!f.items.empty()) {
            if (f.is == parse_frame::parentheses) read_places(f);
            // For f⍣2⊢x the 2 is taken out before begin_function reduces, or it would become the
            // left argument of ⊢.
            return monadic_operator(node, take_left());
        }
        if (!f.function) {
            // An operator directly right of an arrow, with nothing read after it, is itself what
            // is assigned.
            if (!f.has_function() && !f.right && c.code[at] == token::assign) return operator_alone(node);
            malformed(u"Dyadic operator requires a right operand");
        }
        if (f.function->is_code(token::assign)) unsupported(u"Excalibur"); // what the report calls x∘←v
        // It takes just the function beside it: in f∘g¨ the ∘ gets g, and ¨ stays outside, applied
        // to f∘g.
        f.operators.push_back({node, std::exchange(f.function, nullptr)});
    }

    void operator_alone(bc_node* node) {
        if (node->is == kind::code) malformed(u"Primitive dyadic operator assignment");
        // There is no has_function() for this case; arrow() finds the operator here and assigns it
        // as it stands.
        top().assigned_function = {node, bc_class::dyadic_operator};
    }

    void jot() {
        parse_frame& f = top();
        // In ∘.× the jot is the left operand of the dot and no operator of its own.
        if (f.items.empty() && !f.function && !f.operators.empty() &&
            f.operators.back().operation->is_code(token::product_dot)) {
            f.function = c.function_code(token::jot);
            f.function = take_function(f.operators.size() - 1); // whole: it may be an operand of 2∘∘.×
        } else if (frames.size() == 1 && f.items.empty() && !f.has_function() && !f.right &&
                   exec_at_statement_start(&c.code[at])) {
            // A statement that is only ∘ can be compiled: it fails when it runs.
            c.add({.is = kind::error, .number = err::syntax, .offset = token});
        } else {
            dyadic_operator(c.function_code(token::jot));
        }
    }

    void meaning(bc_meaning m) {
        switch (m.is) {
        case bc_class::function: return function(m.node);
        case bc_class::monadic_operator: return monadic_operator(m.node);
        case bc_class::dyadic_operator: return dyadic_operator(m.node);
        // Niladic functions arrive here as the result of their call, and undefined names as
        // arrays.
        default: return value(m.node);
        }
    }

    void arrow() {
        // Everything right of the arrow must be reduced first, so that its nodes stand before the
        // store.
        end_phrase();
        parse_frame& f = top();
        // A lone operator without any operand is assigned as a monadic operator, and anything else
        // without a value as a function.
        if (!f.right && !f.function && f.items.empty() && f.operators.size() == 1 && !f.operators[0].right) {
            f.assigned_function = {f.operators[0].operation, bc_class::monadic_operator};
            f.operators.clear();
        } else if (f.has_function()) {
            f.assigned_function = {take_function(), bc_class::function};
        }
        if (!f.right && !f.assigned_function.node) malformed(u"Assignment requires a right argument");
        // The next token to the left shows the target: a function goes to a plain name, so f[1]←+
        // and (f g)←+ are refused.
        if (f.assigned_function.node && (c.code[at] == token::close_bracket || c.code[at] == token::close_parenthesis))
            malformed(u"Invalid function assignment");
        // In a direct function an assignment makes its names local. This has to happen before the
        // targets are read, because names_function and bc_compile_assign go by the entries.
        if (unit.direct()) bc_mark_assigned_locals(c, token);
        f.function = c.function_code(token::assign);
        f.target = true;
        f.offset = token;
    }

    // Left of the arrow a name is a place, unless it is a function's.
    bool names_function(unsigned index) {
        // When a function is assigned, the name is its target even if it is a function already.
        // The same holds for the leftmost name while no item has been read: there it can't be a
        // call on an assigned value.
        if (top().assigned_function.node || (exec_at_statement_start(&c.code[at]) && top().items.empty())) return false;
        const bc_name& name = unit.names[index];
        // The lookup leaves `outer` unset, so asking doesn't yet settle the name as one from
        // outside.
        const bc_class is = name.local || name.outer ? name.is : bc_name_class_of(c, index);
        return is >= bc_class::function;
    }

    void name(unsigned index) {
        if (top().target && !names_function(index))
            return value(c.add({.is = kind::name, .number = index, .selects = true, .offset = token}));
        const bc_meaning m = bc_resolve_name(c, index, token);
        meaning(m);
        // A call may give a shy result or none, and no reduction will note that for a niladic
        // function, as it has no arguments.
        if (m.node->is == kind::application) top().applied = true; // a niladic function
    }

    bc_meaning operand(unsigned which, name_class is) {
        if (is == name_class::undefined) malformed(u"Invalid token in function");
        // Operands that aren't functions are read as arrays. The number is 1 for the left operand
        // and 2 for the right; 0 is the called function itself.
        return {c.operand(bc_kind::of_call, which), is == name_class::function ? bc_class::function : bc_class::array};
    }

    void special_name(special k) {
        if (!unit.direct()) malformed(u"Invalid token in tradfn");
        const bool is_operator = unit.flags & header::left_operand, dyadic = unit.flags & header::right_operand;
        if (top().target && k == special::alpha) malformed(u"Invalid alpha assignment");
        if (top().target && (k <= special::omega || exec_at_statement_start(&c.code[at])))
            malformed(u"Invalid assignment");
        bc_node* const itself = c.operand(bc_kind::of_call, 0);
        switch (k) {
        case special::alpha: return value(bc_variable(c, unit.alpha, token));
        case special::omega: return value(unit.right);
        case special::del:
            // In an operator ∇ means the derived function, so the operator is given its own
            // operands again; ∇∇ is the bare operator.
            if (!is_operator) return function(itself);
            return function(bc_new_derived(c, c.operand(bc_kind::of_call, 1), itself,
                                           dyadic ? c.operand(bc_kind::of_call, 2) : nullptr));
        case special::alpha_alpha: return meaning(operand(1, unit.left_operand));
        case special::omega_omega: return meaning(operand(2, unit.right_operand));
        case special::del_del:
            if (!is_operator) malformed(u"Invalid token in function");
            return dyadic ? dyadic_operator(itself) : monadic_operator(itself);
        default: unsupported(u"Magic operator"); // operand_alpha or operand_omega, which the scanner never writes
        }
    }

    void system_variable(unsigned code) {
        const bool input = code == sysvar::quad || code == sysvar::quote_quad;
        if (top().target)
            return value(c.make({.is = kind::system_variable, .number = code, .selects = true, .offset = token}));
        if (input) c.bc_error(err::nonce, token, code == sysvar::quad ? u"Evaluated input" : u"Character input");
        value(
            c.add({.is = kind::system_variable, .number = code, .rank = bc_system_rank(code, sysname_kind::variable)}));
    }

    void system_constant(unsigned code) {
        if (code == niladic::line_counter)
            c.bc_fail(err::nonce, token,
                      u"Unsupported system constant: " + sysfn_name_by_code(std::uint8_t(code), sysname_kind::niladic));
        // These two are taken from the named constants, while other system constants become nodes
        // in the list.
        if (code == niladic::alphabet || code == niladic::digits)
            return value(
                c.operand(bc_kind::named_constant, code == niladic::alphabet ? constant::alphabet : constant::digits));
        value(c.add({.is = kind::system_constant,
                     .number = code,
                     .rank = bc_system_rank(code, sysname_kind::niladic),
                     .offset = token}));
    }

    void literal(unsigned index, bool single) {
        // A constant needs no step when the code runs, so it is made but not added. Its rank is
        // known now, for the folding.
        value(c.make({.is = kind::constant, .number = index, .rank = int(c.entry(index)->value->rank())}), single);
    }

    void braces(word closing) {
        const word opening = ctrl_link(&c.code[closing]);
        // The link leads from the closing brace to the opening one; 0 means that there is none.
        if (opening == 0) malformed(u"Mismatched braces");
        // Reading goes on left of the opening brace. The body is not read here; the unit records
        // only where it begins and ends.
        at = opening + 1 - tok_token_bytes(&c.code[opening + 1]);
        token = at + 1;
        // Any function in braces may be called with or without a left argument. The kind of
        // closing brace tells which operands it takes besides.
        std::uint32_t flags = header::valid | header::right | header::left | header::left_optional | header::result |
                              header::direct | header::always;
        if (c.code[closing] != control::close_brace) flags |= header::left_operand;
        if (c.code[closing] == control::close_dyadic_operator) flags |= header::right_operand;
        // The units are in a deque, so this pointer and those to enclosing units stay good when
        // more are added.
        bc_unit* const inner = &c.units.emplace_back(bc_unit{flags, ctrl_link(&c.code[opening]), closing, &unit});
        // A lambda, because adding fixes the node's place in the running order; below it is called
        // after begin_function has reduced what was waiting.
        const auto closure = [&] { return c.add({.is = kind::nested, .unit = inner}); };
        if (flags & header::right_operand) return dyadic_operator(closure());
        begin_function(); // what waits is applied first
        if (flags & header::left_operand)
            top().operators.push_back({closure(), nullptr});
        else
            top().function = closure();
    }

    // Groups.

    void open(decltype(parse_frame::is) is) {
        // Parentheses in a target hold places too, as in (a b)←v, but the i of x[i]←v is read as a
        // value. This must be fetched before the new frame is on top.
        const bool target = is == parse_frame::parentheses && top().target;
        frames.emplace_back().is = is;
        top().target = target;
    }

    void close_parentheses() {
        end_phrase();
        if (top().is != parse_frame::parentheses) malformed(u"Mismatched brackets or parentheses");
        if (!top().right && !top().has_function()) malformed(u"Empty parentheses");
        bc_node* const array = top().right;
        // Must be taken while the frame is still on top; only then is it popped and the result
        // given to the frame outside.
        bc_node* const derived = array ? nullptr : take_function();
        // The flags assigned and applied go with the frame, so (x←5) is an ordinary value to what
        // surrounds it.
        frames.pop_back();
        array ? value(array) : function(derived);
    }

    void end_index(const char16_t* complaint) {
        end_phrase();
        if (top().is != parse_frame::brackets) malformed(complaint);
        if (top().has_function()) malformed(u"Invalid index or axis");
        // Leaves null behind, so the next index starts empty. For x[1;2] the list becomes 2, 1,
        // and apply_brackets reverses it.
        top().indices.push_back(std::exchange(top().right, nullptr));
    }

    void close_brackets() {
        end_index(u"Mismatched brackets or parentheses");
        top().closed = true;
        // While closed, this frame collects what stands left of the brackets, and that is a place
        // if the surrounding frame reads places.
        top().target = frames.end()[-2].target;
        top().offset = token;
    }

    void branch_arrow() {
        end_phrase();
        // A branch must be the leftmost token of its statement and stand outside all parentheses
        // and brackets.
        if (unit.direct() || frames.size() != 1 || !exec_at_statement_start(&c.code[at]))
            malformed(u"Invalid use of branch");
        if (!top().right) c.bc_error(err::nonce, token, u"Naked branch");
        branch = true;
    }

    void extended(word code) {
        // The high byte comes first: bytes 1 and 44 before the code give index 1×256+44, or 300.
        // The byte before those tells what the index is for.
        const unsigned index = c.code[code - 2] << 8 | c.code[code - 1], what = c.code[code - 3];
        if (what == token::first_name) return name(index);
        if (what == token::constant || what == token::numeric_vector) literal(index, what == token::constant);
    }

    // False: the token ends the statement.
    bool read_token() {
        const word here = at;
        const unsigned code = c.code[here], operand = c.code[here - 1];
        // A closing brace has the code of a control word but belongs to the expression, so it must
        // not end the statement.
        const bool closes =
            code == token::control && operand >= control::close_brace && operand <= control::close_dyadic_operator;
        if (!closes && (code == token::control || exec_at_statement_start(&c.code[here]))) return false;
        // Both positions move before the switch, because the handlers look at c.code[at] to see
        // what stands to the left.
        at -= tok_token_bytes(&c.code[here]);
        token = at + 1;
        switch (code) {
        case token::first_name... 255: name(code - token::first_name); break;
        case token::extension: extended(here); break;
        case token::constant:
        case token::numeric_vector: literal(operand, code == token::constant); break;
        case token::zilde: value(c.operand(bc_kind::named_constant, constant::empty_numeric)); break;
        case token::root_space: value(c.operand(bc_kind::root_space)); break;
        case token::parent_space: value(c.operand(bc_kind::parent_space)); break;
        case token::special_name: special_name(special(operand)); break;
        case token::system_variable: system_variable(operand); break;
        case token::quad: system_variable(sysvar::quad); break;
        case token::quote_quad: system_variable(sysvar::quote_quad); break;
        case token::niladic_name: system_constant(operand); break;
        case token::system_function: function(c.function_code(system_function_code(operand), token)); break;
        // After the error it goes on as an ordinary function, so a report can find more in the
        // same statement.
        case token::execute: c.bc_error(err::nonce, token, u"Execute"); [[fallthrough]];
        case token::slash... token::backslash_first: function(c.function_code(code)); break;
        case token::each:
        case token::spawn:
        case token::commute:
        case token::ibeam:
        case token::key: monadic_operator(c.function_code(code)); break;
        case token::product_dot:
        case token::power_operator:
        case token::over:
        case token::rank_operator:
        case token::at:
        case token::stencil: dyadic_operator(c.function_code(code)); break;
        case token::variant: dyadic_operator(c.function_code(variant_operator)); break;
        case token::system_operator: dyadic_operator(c.function_code(first_system_operator + operand)); break;
        case token::jot: jot(); break;
        case token::assign: arrow(); break;
        case token::branch: branch_arrow(); break;
        case token::control: braces(here - 1); break;
        // Reading backwards, a closing parenthesis or bracket opens a group, and the opening one
        // closes it.
        case token::close_parenthesis: open(parse_frame::parentheses); break;
        case token::open_parenthesis: close_parentheses(); break;
        case token::close_bracket: open(parse_frame::brackets); break;
        case token::semicolon: end_index(u"Semicolon used outside of brackets"); break;
        case token::open_bracket: close_brackets(); break;
        case token::unrecognised:
            malformed(here + 1 < c.code.size() && c.code[here + 1] == token::close_parenthesis &&
                              pock_to_u32(c.entry(c.code[here - 2] << 8 | operand)->value.get()) == U"("
                          ? u"Empty parentheses"
                          : u"Invalid token");
        case token::reference_dot:
        case token::reference_end: unsupported(u"Dotted namespace reference");
        case token::idiom:
        case token::comment:
        case token::comment_blanks:
        case token::keyword_text:
        case token::opaque:
        // These tokens add nothing to the nodes and are just passed over.
        case token::block: break;
        default:
            if (!bc_is_primitive(code)) malformed(u"Invalid token");
            function(c.function_code(code));
        }
        return true;
    }

  public:
    parser(bc_compilation& compilation, word last_token, bc_reading what) : c(compilation), at(last_token) {
        // With targets, names are places from the start although no arrow was read, and the value
        // that comes out is a node marked `selects`.
        top().target = what == bc_reading::targets;
    }

    bc_parsed run() {
        while (read_token()) {
        }
        end_phrase();
        // A frame that is left over belongs to a closing parenthesis or bracket whose partner was
        // never reached.
        if (frames.size() != 1) malformed(u"Mismatched brackets or parentheses");
        const parse_frame& f = top();
        // Something like ∘g is left when the statement ends before the operator's left operand.
        if (!f.function && f.items.empty() && !f.operators.empty() && f.operators.back().right)
            c.bc_error(err::syntax, token, u"Dyadic operator requires operands");
        // `at` is still the token that stopped the reading, so the caller can go on from there.
        return {f.right, f.has_function(), f.assigned, branch, f.applied, at, token};
    }
};

} // namespace

bc_parsed bc_parse_statement(bc_compilation& c, word last_token, bc_reading what) {
    // The parser lives for this one statement; its nodes belong to the compilation and outlast it.
    return parser(c, last_token, what).run();
}

} // namespace zalvor
