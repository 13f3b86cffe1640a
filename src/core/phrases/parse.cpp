// How operators find their operands, trains their tines and strands their items, from right to left. When a+b has been
// read, the registers hold b (right), + (function) and a (left). What has just been read comes in `result` or in
// `pending_function`.
#include "core/parse.h"

#include "arrays/select/selassi.h"
#include "classes/oo_props.h"
#include "codes/messages/general_messages.h"
#include "core/assign.h"
#include "core/cells/resolve.h"
#include "core/errors/passed_on.h"
#include "core/statements.h"
#include "core/watch/aplmon.h"
#include "memory/heap/mapped.h"
#include "memory/heap/memory1.h"
#include "memory/values/movs.h"
#include "memory/values/unshare.h"
#include "operators/op.h"
#include "session/io.h"
#include "spaces/doors/net_doors.h"
#include "spaces/space.h"
#include "syntax/scan.h"

namespace zalvor {

namespace {

// While reg.function holds this, brackets have been read and wait for the value to their left,
// which exec_join_values collects in reg.left.
constexpr held slot_for_index = held::immediate(token::open_bracket);
constexpr held arrow = held::immediate(token::assign);

bool is_forming(held h) { return h.is(pocket_class::code_cell) && !(h->type & code_cell::complete); }

// Operators bind tighter than anything else and reach for what stands next to them. That is always the leftmost
// function of what has been formed so far, however deep it lies: +/ of +/¨, f of f∘g, the left tine of a train.
struct leftmost_operand {
    // `where` points at the slot, not at the function in it, so that callers can put an operand
    // there or wrap what it holds. An empty slot means that `cell` is an operator still without
    // its left operand.
    held* where = &reg.function;
    code_cell* cell = nullptr;   // whose operand it is
    code_cell* around = nullptr; // whose operand `cell` is
    bool in_other_space = false;

    leftmost_operand() {
        if (reg.long_chain) [[unlikely]]
            skip_known_part();
        unsigned steps = 0;
        for (; is_forming(*where); ++steps) {
            // The exchange hands the old `cell` to `around` while `cell` moves one level down. For
            // ¨ with left operand /, one step ends with `cell` at ¨, `around` null and `where` at
            // the slot of /. If that slot holds an unfinished cell, the walk goes on through it.
            around = std::exchange(cell, where->as<code_cell>());
            in_other_space |= cell->code == held::immediate(cell_code::in_space);
            where = &cell->left;
        }
        constexpr unsigned many_steps = 32;
        // A chain is remembered after more than 32 new steps, so short ones cost nothing extra.
        // One that passes through an in_space cell is left out, since a search that starts at the
        // far end would not set in_other_space. A train at the top is left out too: join_train
        // moves its tines from slot to slot.
        if (steps > many_steps && !in_other_space && !(reg.function->type & code_cell::train)) [[unlikely]] {
            forget_long_chain();
            reg.long_chain = pock_share(reg.function);
            reg.long_chain_end = pock_share(cell);
        }
    }

    static void forget_long_chain() {
        pock_release(reg.long_chain);
        pock_release(reg.long_chain_end);
    }

  private:
    // A chain grows only at its far end, so each search can go on where an earlier one ended.
    void skip_known_part() {
        // The remembered end is good just as long as reg.function is the same cell and both ends
        // are unfinished. Otherwise the record is dropped, and the search starts at reg.function
        // again.
        if (reg.long_chain != reg.function || !is_forming(reg.function) || !is_forming(reg.long_chain_end))
            return forget_long_chain();
        cell = reg.long_chain_end.as<code_cell>();
        where = &cell->left;
    }
};

[[noreturn]] void unpaired(const char16_t* what) { exec_misplaced_token(why::unpaired_token, what); }

// Whether a function to the left of `function` is its operand. ← is never that of a slash: x←/⍨v.
bool takes_as_operand(held function, held next) {
    // `next` is what stands to the left. For / the answer depends on it: + in +/v is an operand,
    // but ← in x←/⍨v is not. An empty slot takes whatever comes.
    return function.empty() || function == arrow || (exec_is_hybrid(function) && next != arrow);
}

// x∘← : a function that assigns to x.
bool is_bound_arrow(const code_cell* cell) {
    return cell && cell->code == held::immediate(token::jot) && cell->right == arrow;
}

// Functions inside a finished group or name are closed to operators outside.
void complete(held function) {
    if (function.is(pocket_class::code_cell)) function->type |= code_cell::complete;
}

// Functions arrive from the right, two tines to a cell. For d e f g h: g makes a cell with left g
// and code h; f shifts these to f g h; e starts a new cell whose code is that fork; d turns it
// into d e (f g h). An empty `right` marks the cell that has room for a third tine.
action join_train() {
    held function = reg.function;
    if (function == slot_for_index || reg.pending_function == slot_for_index) err_signal(err::syntax);
    // A train in parentheses is complete, hence not forming. It becomes a tine of the new train
    // and is not extended itself.
    const bool atop =
        is_forming(function) && function->type & code_cell::train && function.as<code_cell>()->right.empty();
    if (!atop) {
        code_cell* cell = op_new_code_cell({});
        cell->type |= code_cell::train;
        cell->left = std::exchange(reg.pending_function, held{});
        cell->code = std::exchange(reg.function, held(cell));
        return action::act_next_token;
    }
    code_cell* fork = function.as<code_cell>();
    fork->right = fork->code;
    fork->code = fork->left;
    fork->left = std::exchange(reg.pending_function, held{});
    return action::act_next_token;
}

// (A g h): the value is the fork's left tine.
action join_array_to_train() {
    // The train must have exactly two tines so far, g and h. With three, A would have to begin
    // another atop, which an array cannot do, so that is a syntax error. The fork is completed at
    // once, because nothing to the left of an array can join it.
    const held function = reg.function;
    const bool is_train = is_forming(function) && function->type & code_cell::train;
    if (!is_train) return err_pass_on(err::syntax, why::missing_right_argument);
    if (!function.as<code_cell>()->right.empty()) err_signal(err::syntax);
    code_cell* fork = function.as<code_cell>();
    fork->right = fork->code;
    fork->code = fork->left;
    fork->left = reg.left.give();
    fork->type |= code_cell::complete;
    return reg.pending_function.empty() ? action::act_next_token : action::act_apply_pending;
}

// f←+/ : the function is the value that ← assigns.
action function_as_value(bool is_operator) {
    // On entry ← is in pending_function and stays there, while the function moves through
    // reg.result to the right register as if it were an array. A primitive is no pocket, so it is
    // wrapped in a cell first: a variable's value has to be one.
    if (reg.function == arrow) err_signal(err::syntax);
    const held function = std::exchange(reg.function, held{});
    complete(function);
    reg.result.set(function);
    if (function.is_immediate()) {
        reg.result.value = {};
        reg.result.set(exec_function_cell(function));
    }
    exec_result_to_right();
    exec.modes.function_expression = is_operator ? operator_value : function_value;
    return action::act_next_token;
}

// A strand is put together in one allocation: the two values at hand, then the constants and plain variables that
// stand to their left.
struct strand_part {
    held value;
    bool single; // the value is one item, as x in x 2 3; else each of its items is one, as in 2 3
    explicit operator bool() const { return !value.empty(); }
};

// Takes one more item to the left and moves `token` past it: two bytes for a constant, whose name
// index lies before its code, and one for a name. An empty part ends the strand and leaves `token`
// where it was, so that the ordinary reader meets that token next. The value is lent, with no
// share counted.
strand_part next_part(const std::uint8_t*& token) {
    const pocket_list& names = *reg.name_table.as<pocket_list>();
    const std::uint8_t code = *token;
    if (code == token::constant || code == token::numeric_vector) {
        const held value = const_cast<pocket_list&>(names)[token[-1]].as<symtab_entry>()->value;
        token -= 2;
        return {value, code == token::constant};
    }
    if (code < token::first_name) return {};
    symtab_entry* entry = const_cast<pocket_list&>(names)[code - token::first_name].as<symtab_entry>();
    if (entry->owner != reg.current_table.as<symtab_entry>()->owner || exec.modes.member_context) return {};
    // In a target such as (a b)←v, the item is the symbol entry itself and not its value.
    if (exec.modes.target) {
        if (entry->classified() != name_class::variable) return {};
        --token;
        return {entry, true};
    }
    if (entry->classified() != name_class::variable || !entry->value->is_array()) return {};
    --token;
    return {entry->value, true};
}

// Parts are visited from right to left. reg.left was read earlier and so stands to the right of
// reg.result, which is why it goes with right_single. Without a token, these two are the whole
// strand.
template <class Visit> void each_part(bool left_single, bool right_single, const std::uint8_t* token, Visit visit) {
    visit(strand_part{reg.left.value, right_single});
    visit(strand_part{reg.result.value, left_single});
    if (!token) return;
    while (const strand_part part = next_part(token)) visit(part);
}

// The value before brackets may be the end of a strand, to the whole of which they apply. Places are indexed at once,
// and so is a segment of a dotted reference.
bool strand_may_go_on() {
    // True puts the indexing off: exec_join_values then leaves the value in reg.left, and more
    // items may be joined to it before the brackets apply. The cases listed are tokens that can
    // end a value; anything else, such as a primitive function, closes the strand.
    const std::uint8_t* const next = token_pointer();
    switch (*next) {
    case token::first_name... 255: {
        const symtab_entry* const entry = exec_name_entry(*next - token::first_name);
        if (entry->classified() == name_class::op) return false;
        if (entry->classified() == name_class::function && !exec_is_niladic(entry->value)) return false;
        break;
    }
    case token::special_name:
        if (special(next[-1]) != special::alpha && special(next[-1]) != special::omega) return false;
        break;
    case token::constant:
    case token::numeric_vector:
    case token::extension:
    case token::close_parenthesis:
    case token::close_bracket:
    case token::reference_end:
    case token::zilde:
    case token::system_variable:
    case token::niladic_name:
    case token::root_space:
    case token::parent_space: break;
    default: return false;
    }
    // Items already read lie above the frame of their brackets. What matters is the frame below
    // that one, which tells whether the brackets belong to a dotted reference.
    const si_frame* brackets = si_top();
    while (brackets->frame_class() == frame_kind::index_item) brackets = brackets->below();
    return !exec.modes.target && !brackets->below()->is(entry::dotted);
}

// An operator that runs in another space leaves its operand to run in this one. Functions that only move items have no
// need of a space.
bool needs_its_space(held function) {
    using namespace token;
    // Hybrids and arrays fall to the default and give false; for an array exec_is_function says
    // no.
    switch (function.bits) {
    case none:
    case rho:
    case comma:
    case table:
    case down:
    case reverse:
    case reverse_first:
    case left_tack:
    case right_tack: return false;
    default: return !exec_is_hybrid(function) && exec_is_function(function);
    }
}

// `function` is owned by the temp_entry until the cell exists, so it is not lost if the allocation
// fails. If it is itself an operator without its operand, the new cell stays open, and
// leftmost_operand can walk through it to the empty slot.
held bound_to_this_space(temp_entry& function) {
    code_cell* const bound = op_new_code_cell(held::immediate(cell_code::in_space));
    bound->left = function.give();
    bound->right = pock_share(ns_current_place());
    if (!is_forming(bound->left)) bound->type |= code_cell::complete;
    return bound;
}

// One bit for each element type, to be joined with | and handed to pock_common_type. The shared
// scalars 0 and 1 count as boolean whatever type they are stored in, so that 1 0 1 built from them
// needs no wider type. An item that is not a simple scalar makes the strand nested.
unsigned type_mask(strand_part part) {
    const pocket* p = part.value.get();
    if (part.single && !p->is_simple_scalar()) return 1u << unsigned(element_type::nested);
    if (part.value == reg.scalar_zero || part.value == reg.scalar_one) return 1u << unsigned(element_type::boolean);
    return 1u << unsigned(p->element());
}

} // namespace

// (S x)←v : from here on names have values again.
void exec_begin_selection() {
    exec.modes.target = 0;
    if (reg.right.empty()) return;
    exec.statement_offset = token_pointer() + 2 - code_start(); // the place
    const aplmon_measure measure(aplmon_category::selection_scan);
    selassi_take_place(reg.right);
}

// Reading goes leftwards and token_pointer() is already at the next token, so the one to blame
// lies one byte to its right.
void exec_misplaced_token(std::uint32_t message, std::u16string text) {
    exec.statement_offset = token_pointer() + 1 - code_start();
    err_signal(err::syntax, message, std::move(text));
}

bool exec_is_function(held value) {
    if (value.is_immediate()) return true;
    if (!value.is_pocket()) return false;
    return ns_value_class(value) == name_class::function;
}

// The cell has an empty `code` and the function in `left`. exec_unwrapped takes such wrappers off
// again, but stops at trains and at cells whose `right` means something, such as an axis.
code_cell* exec_function_cell(held function) {
    temp_entry keep{function};
    code_cell* cell = op_new_code_cell({});
    cell->left = keep.give();
    cell->type |= code_cell::complete;
    return cell;
}

held exec_unwrapped(held function) {
    while (function.is(pocket_class::code_cell) && function.as<code_cell>()->code.empty() &&
           !(function->type & code_cell::train) &&
           (function.as<code_cell>()->right.empty() || function->type & code_cell::with_search_table))
        function = function.as<code_cell>()->left;
    return function;
}

// These two differ for a slash alone: it waits for a function to its left, but not for ←. An empty
// slot, or an arrow in it, waits in both.
bool exec_operator_waits() { return !reg.function.empty() && takes_as_operand(*leftmost_operand().where, held{}); }
bool exec_arrow_is_operand() { return !reg.function.empty() && takes_as_operand(*leftmost_operand().where, arrow); }

bool exec_needs_operand() {
    const leftmost_operand operand;
    if (operand.where->empty()) return true;
    return reg.left.empty() && !reg.pending_function.empty() && takes_as_operand(*operand.where, reg.pending_function);
}

// `token` is the one to the left of the place in question. A control token has its kind in the
// byte before it.
bool exec_at_statement_start(const std::uint8_t* token) {
    switch (*token) {
    case token::separator:
    case token::line_start:
    case token::label_end: return true;
    case token::control:
        return token[-1] == control::open_brace || token[-1] == control::guard || token[-1] == control::diamond ||
               token[-1] == control::error_guard;
    default: return false;
    }
}

// Gives the leftmost operator what has been read to its left: an array from reg.left if there is
// one, else the function in pending_function. An array closes the cell. A function leaves it open,
// since that function may be a slash which takes an operand of its own.
action exec_bind_operator_operand() {
    if (!reg.left.empty()) {
        const leftmost_operand operand;
        // A slash with an array to its left is no operator here, so a slot that is already filled
        // cannot take the array.
        if (!operand.where->empty()) err_signal(err::syntax);
        // The x of x∘← has come, so names to its left are no targets. At the end of a phrase the mode goes by itself.
        if (is_bound_arrow(operand.cell) && !reg.pending_function.empty()) exec.modes.target = 0;
        *operand.where = reg.left.give();
        operand.cell->type |= code_cell::complete;
        return reg.pending_function.empty() ? action::act_next_token : action::act_apply_pending;
    }
    if (reg.pending_function.empty()) err_signal(err::syntax, why::none, u"The operator requires a left operand");
    if (reg.pending_function == slot_for_index) err_signal(err::syntax);
    // leftmost_operand is built anew for each use, because the allocations in between can move
    // things in the workspace and a pointer into a cell would not survive that.
    if (!takes_as_operand(*leftmost_operand().where, reg.pending_function))
        err_signal(err::syntax, why::function_requires_left_argument);
    if (is_bound_arrow(leftmost_operand().cell)) err_signal(err::syntax);
    if (leftmost_operand().in_other_space &&
        (is_forming(reg.pending_function) || needs_its_space(reg.pending_function))) {
        temp_entry operand{std::exchange(reg.pending_function, held{})};
        reg.pending_function = bound_to_this_space(operand);
    }
    // For +/¨ the slot in the cell of ¨ holds /. A new cell with code / and left + takes its
    // place, which gives (+/)¨ and not +(/¨).
    if (!leftmost_operand().where->empty()) { // a slash or an arrow turns out to be an operator
        code_cell* cell = op_new_code_cell(*leftmost_operand().where);
        cell->left = std::exchange(reg.pending_function, held{});
        *leftmost_operand().where = cell;
        return action::act_next_token;
    }
    *leftmost_operand().where = std::exchange(reg.pending_function, held{});
    return action::act_next_token;
}

// Makes a cell for the operator in pending_function and gives it its right operand. If that is an
// array, the cell stays pending and needs just a left operand, so it is reported as monadic. If it
// is a function, the cell moves into reg.function and pending_function becomes empty.
answer<token_state> exec_bind_dyadic_operator() {
    code_cell* cell = op_new_code_cell(std::exchange(reg.pending_function, held{}));
    reg.pending_function = cell;
    if (!reg.left.empty()) {
        const held operand = reg.left.value;
        cell->right = pock_share(exec_unwrapped(operand));
        reg.left.release();
        return token_state::monadic_operator;
    }
    if (reg.function.empty()) { // a defined operator may be named or shown without its operands
        // Allowed are a defined operator at the start of a statement, or one with ← to its left,
        // provided that no value stands to its right.
        const std::uint8_t* const next = exec_token_after_reference();
        if (cell->code.is_immediate() || reg.right || (*next != token::assign && !exec_at_statement_start(next)))
            exec_misplaced_token();
        return token_state::monadic_operator;
    }
    // The operator takes the leftmost function alone and then stands in its slot. In f∘g¨v the
    // slot under ¨ holds g; it gets the cell of ∘ with right operand g, whose empty `left` then
    // waits for f. The result is (f∘g)¨.
    const leftmost_operand operand;
    const word code = operand.where->bits;
    const bool is_arrow = code == token::assign && cell->code == held::immediate(token::jot);
    if (code == 0 || (code == token::assign && !is_arrow) || code == token::jot || code == token::open_bracket)
        exec_misplaced_token();
    // From here on names to the left are read as places to assign to, until
    // exec_bind_operator_operand has the x of x∘←.
    if (is_arrow) exec.modes.target = 1;
    cell->right = *operand.where;
    *operand.where = std::exchange(reg.pending_function, held{});
    return token_state::dyadic_operator;
}

// Wraps the leftmost function, or an operator that still lacks its left operand, in an in_space
// cell. Such an operator already has its right operand, which was named in the current space; it
// is bound to that space first, or it would run in the operator's.
void exec_bind_leftmost_to_space(held space) {
    const temp_entry keep{pock_share(space)};
    if (const leftmost_operand operand; operand.where->empty() && needs_its_space(operand.cell->right)) {
        temp_entry right{std::exchange(operand.cell->right, held{})};
        const held bound = bound_to_this_space(right);
        leftmost_operand().cell->right = bound;
    }
    code_cell* bound = op_new_code_cell(held::immediate(cell_code::in_space));
    bound->right = pock_share(keep.value);
    const leftmost_operand operand;
    held* where = operand.where;
    // The new cell must go around the operator and not into its empty slot, so the slot that holds
    // the operator is searched for from the top. The wrapper stays open, and the operand can still
    // be found through it.
    if (where->empty()) { // an operator whose operand is still to come
        where = &reg.function;
        while (where->as<code_cell>() != operand.cell) where = &where->as<code_cell>()->left;
    } else {
        bound->type |= code_cell::complete;
    }
    bound->left = std::exchange(*where, held(bound));
    // The chain now has a cell in its middle that a remembered end would skip, and in_other_space
    // would stay false.
    leftmost_operand::forget_long_chain();
}

// By now a dyadic operator with a function as right operand is in reg.function, and the other
// kinds are in pending_function. An operator that already has an in_space cell around it is not
// wrapped twice.
void exec_bind_read_to_space(token_state read, held space) {
    if (read == token_state::dyadic_operator) {
        const code_cell* const around = leftmost_operand().around; // a name has brought it, maybe
        const bool has_its_place = around && around->code == held::immediate(cell_code::in_space);
        if (!has_its_place) exec_bind_leftmost_to_space(space);
        return;
    }
    if (reg.pending_function.empty()) return;
    exec_bind_to_space(space);
    if (read == token_state::monadic_operator)
        reg.pending_function->type &= ~code_cell::complete; // its operand is still to come
}

answer<token_state> exec_bind_jot() {
    // x∘←5 is x←5, but makes no name of a direct function local: so it says that an outer one is meant.
    if (reg.function == arrow && reg.left.empty() && !reg.right.empty()) return token_state::next;
    if (reg.left.empty() && !reg.function.empty()) {
        const leftmost_operand operand;
        // In ∘.f the dot has taken f as its right operand and its left slot is empty. The jot
        // fills it and closes the cell. Under another operator with an empty slot, a jot is
        // misplaced.
        if (operand.where->empty()) { // ∘.f
            if (operand.cell->code != held::immediate(token::product_dot)) exec_misplaced_token();
            *operand.where = held::immediate(token::jot);
            operand.cell->type |= code_cell::complete;
            return token_state::next;
        }
    }
    reg.pending_function = held::immediate(token::jot);
    return exec_bind_dyadic_operator();
}

// f[k] becomes a cell with code [, left f and right k. The axis is taken out of reg.right before
// the frame of the brackets is popped.
action exec_bind_axis() {
    if (reg.pending_function.empty() || si_top()->frame_class() != frame_kind::arguments) err_signal(err::syntax);
    code_cell* cell = op_new_code_cell(held::immediate(token::open_bracket));
    cell->left = std::exchange(reg.pending_function, held(cell));
    cell->right = reg.right.give();
    reg.function = {};
    si_pop_arg_frame();
    const bool in_reference = si_top()->is(entry::dotted); // f[k].g
    return in_reference ? action::act_dotted_resume : action::act_apply_pending;
}

// Decides what a function without an argument means. An array at hand goes to an operator that
// waits for it, or else becomes the left tine of a fork. With a function pending, ← assigns what
// has been formed, a waiting operator or a slash takes it as operand, and otherwise the two form a
// train: +/ binds, +- joins.
action exec_function_without_argument() {
    const leftmost_operand operand;
    const bool array_operand = operand.where->empty() && !reg.left.empty();
    if (array_operand) return exec_bind_operator_operand();
    if (!reg.left.empty()) return join_array_to_train();
    if (reg.pending_function.empty()) err_signal(err::syntax);
    const bool waits = operand.where->empty() || exec_is_hybrid(*operand.where);
    if (reg.pending_function == arrow) return function_as_value(waits);
    return waits ? exec_bind_operator_operand() : join_train();
}

namespace {

// Leaves the value of the phrase in reg.result, or its function in pending_function if there were
// no arguments, as in (+/).
action apply_what_waits() {
    if (reg.function.empty()) {
        reg.result.take(reg.left.empty() ? reg.right : reg.left);
        return action::act_none;
    }
    if (reg.right.empty() && reg.left.empty()) {
        reg.pending_function = std::exchange(reg.function, held{});
        return action::act_none;
    }
    // The pointer goes back to the token that ends the phrase before the call. If PASS_ON leaves
    // early, that token is read again later; if the value is there at once, the pointer returns to
    // where it was.
    ++token_pointer();
    PASS_ON(exec_apply_function(true));
    --token_pointer();
    return action::act_none;
}

// After a transfer the token that ends the phrase is read again, and finds the value alone.
action fetch_cells_of_phrase(futures which) {
    if (reg.result.empty()) return action::act_none;
    reg.right.take(reg.result);
    ++token_pointer();
    PASS_ON(idx_traverse_slot_value(reg.right, action::act_next_token, which));
    --token_pointer();
    reg.result.take(reg.right);
    return action::act_none;
}

// A property, or an object that has one for it: what stands to its left has no part in it.
bool takes_brackets_alone() {
    return oo_indexed_property(reg.result.value, exec.modes.target) ||
           (strand_may_go_on() && net_has_indexer(reg.result.value));
}

} // namespace

// For parentheses: futures are kept as they are, and cells are fetched just under deep_resolution
// outside a target. exec_finish_phrase, for index items and the ends of statements, waits for
// futures.
action exec_finish_pending() {
    PASS_ON(apply_what_waits());
    const bool has_loose_cells = exec.modes.deep_resolution && !exec.modes.target;
    return has_loose_cells ? fetch_cells_of_phrase(futures::keep) : action::act_none;
}

action exec_finish_phrase() {
    PASS_ON(apply_what_waits());
    return exec_cells_abound() ? fetch_cells_of_phrase(futures::wait) : action::act_none;
}

namespace {

// The tacks and disclose can hand on a value that exists already, so a result of theirs may lie in
// a file without having been computed there. They are left alone.
bool computes(word function) {
    const bool hands_over =
        function == token::left_tack || function == token::right_tack || function == token::disclose;
    return function < first_system_function && !hands_over;
}

} // namespace

void exec_own_result(word function) {
    if (computes(function) && reg.result.is_pocket() && map_is_mapped(reg.result.get())) pock_unshare(reg.result);
}

// A result in a shared view is copied out. For other views one byte is read, and volatile keeps
// that read although its value is not used. The test for an empty view must come first, since
// there would be no byte to read.
void exec_leave_file(word function) {
    if (!computes(function)) return;
    const mapping_record* const file = map_record_of(reg.result.get());
    if (!file || file->view.empty()) return;
    if (file->use == mapping_record::kind::shared_view) return pock_unshare(reg.result);
    [[maybe_unused]] const std::uint8_t touched = *static_cast<const volatile std::uint8_t*>(file->view.data());
}

namespace {

action index_strand() {
    PASS_ON(handler_table[token::open_bracket].dyadic());
    map_meet_lost_page();
    return action::act_none;
}

} // namespace

// Adds the value in reg.result to what stands in reg.left. A first value is just moved, and its
// single flag goes with it to pending_single. After a join the flag is 0, because the strand is a
// vector whose items are one each.
action exec_join_values() {
    if (reg.function == slot_for_index && reg.left.empty() && !reg.result->is_array() && takes_brackets_alone())
        [[unlikely]] {
        if (exec_cells_abound()) PASS_ON(idx_traverse_slot_value(reg.right, action::act_resume_result_value));
        reg.left.take(reg.result);
        return index_strand();
    }
    // This comes before the strand is formed, as a strand copies items or shares them as they are.
    if (exec_cells_abound()) [[unlikely]]
        PASS_ON(exec_resolve_neighbours());
    if (reg.left.empty()) {
        exec.modes.pending_single = exec.modes.current_single;
    } else {
        PASS_ON(exec_form_strand(exec.modes.current_single, exec.modes.pending_single, true));
        exec.modes.pending_single = 0;
    }
    reg.left.take(reg.result);
    if (reg.function != slot_for_index || strand_may_go_on()) return action::act_none;
    return index_strand();
}

action exec_index_strand() {
    // The function is kept aside so that the indexing does not find it in pending_function.
    temp_entry next{std::exchange(reg.pending_function, held{})};
    const action go = index_strand();
    if (go != action::act_none) return go;
    reg.pending_function = next.give();
    return reg.pending_function.empty() ? action::act_next_token : action::act_apply_pending;
}

// Goes over the parts twice: first for the count and the common type, so that one allocation is
// enough, then to fill it from the right end. For x 2 3 y with y in reg.left and 2 3 in
// reg.result, the count is 4: y goes to 3, 2 3 to 1 and 2, x to 0.
action exec_form_strand(bool left_single, bool right_single, bool look_ahead) {
    if (reg.result.empty() || reg.left.empty()) err_signal(err::value);
    const aplmon_measure measure(aplmon_category::strand);
    word count = 0;
    unsigned types = 0;
    const std::uint8_t* start = look_ahead ? token_pointer() : nullptr;
    each_part(left_single, right_single, start, [&](strand_part part) {
        const word items = part.single ? 1 : part.value->item_count();
        count += items;
        // An empty part adds no item, so its type must not widen the strand.
        if (items != 0) types |= type_mask(part);
    });
    const element_type type = pock_common_type(types);

    temp_entry strand{pock_new(type, 1, count)};
    const std::uint8_t* token = look_ahead ? token_pointer() : nullptr;
    word at = count;
    temp_entry from;
    const auto place = [&](strand_part part) {
        // In a nested strand a single value is shared as an item. Otherwise its items are copied
        // and brought to the common type, and `from` keeps a share of the source meanwhile.
        if (part.single && type == element_type::nested) {
            strand->items()[--at] = pock_share(part.value);
            return;
        }
        const word items = part.single ? 1 : part.value->item_count();
        from.share(part.value);
        pock_copy_items(strand, at -= items, from, 0, items);
    };
    place({reg.left.value, right_single});
    place({reg.result.value, left_single});
    while (at != 0) {
        // Copying into a nested strand allocates, and the line may move: its place is kept in the register.
        token = token_pointer();
        const strand_part part = next_part(token);
        token_pointer() = const_cast<std::uint8_t*>(token);
        place(part);
    }
    reg.left.release();
    reg.result.take(strand);
    return action::act_none;
}

// Runs at the opening parenthesis, which is read last. The pending work is finished while the
// group's own registers are still in use; then the frame is popped, and the value or function goes
// on as one thing. That is why current_single is 1: (2 3) x has two items, not three.
answer<token_state> exec_close_group() {
    PASS_ON(exec_finish_pending());
    if (si_top()->is(entry::space)) ns_pop_space_frame();
    if (si_top()->frame_class() != frame_kind::arguments || si_top()->entry_type() != group::parenthesis)
        unpaired(u"parenthesis");
    const held function = reg.pending_function;
    if (function == arrow || (function.is(pocket_class::code_cell) && function.as<code_cell>()->code == arrow))
        exec_misplaced_token();
    // An operator with its right operand but no left one, as in (∘g), cannot leave the
    // parentheses. One that still waits for operands stays open; what is finished is closed to
    // operators outside.
    if (is_forming(function)) {
        const code_cell* cell = function.as<code_cell>();
        while (cell->code == held::immediate(cell_code::in_space) && is_forming(cell->left)) // (space.op)
            cell = cell->left.as<code_cell>();
        if (cell->left.empty() && !cell->right.empty()) exec_misplaced_token();
        if (!op_chain_waits(cell)) complete(function);
    }
    si_pop_arg_frame();
    if (si_top()->is(entry::dotted)) return exec_dotted_reference(dotted_step::resume);
    if (!function.empty()) return token_state::function;
    if (reg.result.empty()) exec_misplaced_token();
    exec.modes.current_single = 1;
    return token_state::value;
}

void exec_push_index_item() { // an elided one is empty
    auto frame = static_cast<index_frame*>(ws_alloc(words_in<index_frame>));
    frame->count = 1;
    frame->type = frame_type(frame_kind::index_item, entry::none);
    frame->item = reg.result.give();
    si_push(frame);
}

answer<token_state> exec_index_item() {
    PASS_ON(exec_finish_phrase());
    // Index items are pushed from right to left. On top there is thus either the frame of the
    // brackets, for the last item, or the item pushed before this one. A function cannot be an
    // index.
    const si_frame* top = si_top();
    const bool in_brackets = top->frame_class() == frame_kind::index_item ||
                             (top->frame_class() == frame_kind::arguments && top->entry_type() == group::bracket);
    if (!in_brackets || !reg.pending_function.empty()) exec_misplaced_token();
    exec_push_index_item();
    return token_state::next;
}

// The target mode is taken back from the frame of the brackets, so that what stands to their left
// is again read as a target if it was one before them.
answer<token_state> exec_bracket_start() {
    const si_frame* frame = si_top();
    while (frame->frame_class() == frame_kind::index_item) frame = frame->below();
    if (frame->frame_class() != frame_kind::arguments || frame->entry_type() != group::bracket) unpaired(u"bracket");
    exec.modes.target = static_cast<const argument_frame*>(frame)->modes.target;
    if (*token_pointer() == token::idiom) token_pointer() -= 3; // ,/[1]x : the axis is for / alone, so ,/ is no idiom
    return exec_function(token::open_bracket);
}

namespace {

action end_session_line() {
    ws_meet_interrupt(); // one that ended a delay, say
    if (!reg.result.empty()) {
        reg.right.take(reg.result);
        PASS_ON(io_display_value());
        reg.right.release();
    }
    if (si_top()->frame_class() == frame_kind::context && si_top()->entry_type() == entry::session_line)
        si_pop_function_frame();
    while (si_top()->frame_class() == frame_kind::locals) si_pop_localisation_frame(); // of a :Trap left by a branch
    return action::act_return_to_session;
}

} // namespace

// Groups are opened by their right bracket. If the left one is missing, the frame is still on top
// when the statement ends, and the offset kept in it puts the error at the bracket without a
// partner.
void exec_require_closed_groups() {
    const si_frame* const top = si_top();
    if (top->frame_class() != frame_kind::arguments) return;
    exec.statement_offset = static_cast<const argument_frame*>(top)->bracket;
    err_signal(err::syntax, why::unpaired_token, top->entry_type() == group::bracket ? u"bracket" : u"parenthesis");
}

// Finishes the last phrase, checks that no group is open and hands over to whatever ran the
// statement. result_expected is set first, because the last function is not applied until
// exec_finish_phrase.
action exec_end_of_statement() {
    exec.modes.result_expected = exec.modes.statement_value;
    PASS_ON(exec_finish_phrase());
    if (const held function = std::exchange(reg.pending_function, held{}); !function.empty()) {
        // A function is the statement's value.
        if (function == arrow) err_signal(err::syntax);
        const bool is_operator = op_kind_of(function) != token_state::function;
        // A primitive is wrapped, as reg.result needs a pocket, and then closed like any named
        // function.
        reg.result.set(function.is(pocket_class::code_cell) ? function : held(exec_function_cell(function)));
        complete(reg.result.value);
        exec.returned = exec.modes.function_expression = is_operator ? operator_value : function_value;
    }
    if (si_top()->frame_class() == frame_kind::statements) PASS_ON(si_end_statement());

    exec_require_closed_groups();
    // A statement may end just at the bottom, in a context or at the level of a direct function.
    // Any other frame means that something begun in the statement is not finished.
    const si_frame* const top = si_top();
    const bool dfn_level = is_dfn(held(top)) && static_cast<const dfn_frame*>(top)->flags & dfn_frame::level;
    if (top->frame_class() != frame_kind::bottom && top->frame_class() != frame_kind::context && !dfn_level)
        err_signal(err::syntax);
    switch (top->entry_type()) {
    case entry::none:
    case entry::suspended:
    case entry::session_line:
    case entry::dfn: return end_session_line();
    case entry::evaluated_input: return si_finish_evaluated_input();
    case entry::execute: return si_execute(execute_mode::line_ended);
    case entry::running: return si_function_step(line_step::statement_done);
    default: err_signal(err::syntax);
    }
}

} // namespace zalvor
