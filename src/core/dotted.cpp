// Dotted references: a.b.c is evaluated from the left, each segment in the space that the one before it named. Only
// then is it known whether f.g names something in a space or is the product of two functions. Behind an array of spaces
// the rest is evaluated in each of them.
#include "core/cells/isolates.h"
#include "core/cells/resolve.h"
#include "core/doors/bytecode.h"
#include "core/parse.h"
#include "memory/values/acc.h"
#include "memory/values/fsup.h"
#include "memory/values/unshare.h"
#include "operators/op.h"
#include "spaces/levels.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"
#include "syntax/scan.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr unsigned most_segments = 256;

struct dotted_frame : slots_frame { // a space frame lies below it
    held function;                  // 5   left operand of a product
    word current, count;            // 6, 7   segment being evaluated
    word resume;                    // 8   where the statement goes on
    word target;                    // 9
    word statement_offset;
    word function_follows; // 11  the last segment was a direct function, which waits already
    static constexpr unsigned held_words = 1;
    word segments[]; // offset of each one's code byte, the leftmost first
};
dotted_frame* frame() { return static_cast<dotted_frame*>(si_top()); }

// A segment gave an array of spaces: in each of them the rest is evaluated, by a dotted frame of its own above this
// one.
struct spread_frame : slots_frame {
    held spaces, answers; // 5, 6
    word index;           // 7   of the space whose turn it is
    word given;           // 8   token_state: what the first one gave
    static constexpr unsigned held_words = 2;
};
constexpr word spread_type = frame_type(frame_kind::other, entry::spread);
spread_frame* spread() { return static_cast<spread_frame*>(si_top()); }

bool is_spread() { return frame()->below()->below()->whole_type() == spread_type; } // in one of several spaces

unsigned length_at(const std::uint8_t* low) { return unsigned(low[-1]) << 8 | low[0]; }

// Each segment has its length behind it: a.b.c is a, length, dot, b, length, dot, c, length, end. It is read backwards.
void push_frame(bool function_follows) {
    const std::uint8_t* at = token_pointer(); // the length of the segment to the left
    word offsets[most_segments];
    unsigned count = 0;
    for (;;) {
        if (count == most_segments) err_signal(err::limit);
        offsets[count++] = at - 2 - code_start();
        const std::uint8_t* before = at - 2 - length_at(at);
        if (*before != token::reference_dot) {
            at = before;
            break;
        }
        at = before - 1;
    }
    const word resume = at - code_start();
    ns_push_space_frame();
    auto f = pock_push_frame<dotted_frame>(entry::dotted, count);
    f->count = count;
    f->resume = resume;
    f->statement_offset = exec.statement_offset;
    f->target = exec.modes.target;
    f->function_follows = function_follows;
    for (unsigned i = 0; i < count; ++i) f->segments[i] = offsets[count - 1 - i];
}

answer<token_state> name_here(unsigned index, bool of_base) {
    const auto written = [=] { return (*reg.name_table.as<pocket_list>())[index].as<symtab_entry>(); };
    if (of_base ||
        (ns_current_space()->flags & space_flag::has_members && !sym_lookup(written()->text(), insert::no))) {
        const answer<token_state> member = exec_eval_member(written(), of_base);
        if (member.go != action::act_none || member.value != token_state::next) return member;
        if (of_base) err_value_error_name(written());
    }
    const held entry = written();
    const bool first = frame()->current == 0 || !frame()->function.empty();
    if (!first && iso_is_current()) return iso_query_member(entry.as<symtab_entry>());
    const temp_entry here{pock_share(
        first ? exec_name_entry(index) : sym_lookup(std::u16string(entry.as<symtab_entry>()->text()), insert::yes))};
    const auto name = here.value.as<symtab_entry>();
    if (name->classified() == name_class::op && !exec.modes.target && is_spread())
        return exec_function(op_waiting_cell(name->value)); // operands are bound once, to the operators of all spaces
    return exec_eval_name(name, first);
}

answer<token_state> evaluate_segment() {
    const bool last = frame()->current + 1 == frame()->count && !frame()->function_follows;
    exec.modes.target = last && frame()->target;
    std::uint8_t*& next = token_pointer();
    next = code_start() + frame()->segments[frame()->current];
    const std::uint8_t code = *next;
    exec.statement_offset = frame()->segments[frame()->current];
    const segment_kind kind = token_properties[code].kind;
    const bool of_base = std::exchange(exec.modes.member_context, 0); // the segment before was ⎕BASE
    if (of_base && kind != segment_kind::name && kind != segment_kind::extension) err_signal(err::syntax);
    switch (kind) {
    case segment_kind::name: --next; return name_here(code - token::first_name, of_base);
    case segment_kind::extension:
        if (next[-3] != token::first_name) err_signal(err::syntax);
        next -= 4;
        return name_here(length_at(next + 3), of_base);
    case segment_kind::close_parenthesis:
    case segment_kind::close_bracket: {
        const std::uint8_t target = exec.modes.target;
        exec.modes.result_expected = 1;
        exec.modes.target = target;
        return action::act_next_token; // the group's value comes back here
    }
    case segment_kind::primitive:
    case segment_kind::slash:
    case segment_kind::monadic_operator:
    case segment_kind::system_function:
    case segment_kind::system_variable:
    case segment_kind::niladic_name:
    case segment_kind::special_name:
    case segment_kind::root_space:
    case segment_kind::parent_space: return exec_read_token();
    default: err_signal(err::syntax);
    }
}

bool is_array_of_spaces(const slot& value) { return value.is_pocket() && value->is_nested(); }

void enter_space_of_result() {
    exec_resolve_cell(reg.result); // the prototype of an empty array of spaces
    if (!ns_is_space(reg.result.value)) exec_no_space_before_dot();
    ns_switch_to_space(reg.result.value);
    reg.result.release();
}

bool has_its_place(held function) { // as a method has
    return function.is(pocket_class::code_cell) && function->type & code_cell::complete &&
           function.as<code_cell>()->code == held::immediate(cell_code::in_space);
}

// ##.f←⎕THIS.g, or ##.f←-⎕THIS.op: it would otherwise run where the new name is.
bool is_given_to_other_space(token_state state) {
    const bool is_applied = !reg.right.empty();
    if (state == token_state::value || state == token_state::next || is_applied) return false;
    for (const std::uint8_t* at = token_pointer(); *at != token::control && !exec_at_statement_start(at);
         at -= tok_token_bytes(at))
        if (*at == token::assign && at[-1] == token::reference_end) return true;
    return false;
}

// What the chain named belongs to its space; the statement goes on in its own.
token_state leave(token_state state) {
    token_pointer() = code_start() + frame()->resume;
    exec.modes.target = std::uint8_t(frame()->target);
    if (reg.function && !frame()->function_follows)
        exec.statement_offset = frame()->statement_offset; // of the function that waits
    const bool target = frame()->target, function_follows = frame()->function_follows;
    si_drop_top();
    const temp_entry space{pock_share(ns_current_place())};
    ns_pop_space_frame();
    const bool elsewhere = space.value != ns_current_place() || is_given_to_other_space(state);
    exec.modes.current_single = 1;
    if (function_follows) {
        if (elsewhere) exec_bind_leftmost_to_space(space.value);
        return token_state::next;
    }
    if (!elsewhere || (state == token_state::function && has_its_place(reg.pending_function))) return state;
    if (state != token_state::value) {
        exec_bind_read_to_space(state, space.value);
    } else if (target) {
        code_cell* cell = op_new_code_cell(held::immediate(cell_code::in_space));
        cell->left = reg.result.give();
        cell->right = pock_share(space.value);
        cell->type |= code_cell::complete;
        reg.result.set(cell);
    }
    return state;
}

held product_of(temp_entry& left, held right) {
    const temp_entry keep{right};
    code_cell* const cell = op_new_code_cell(held::immediate(token::product_dot));
    cell->left = left.give();
    cell->right = pock_share(keep.value);
    cell->type |= code_cell::complete;
    return cell;
}

// f op.g: the operator's operand stands to the left of all this.
bool may_begin_product(token_state state) {
    return state == token_state::function || (state == token_state::monadic_operator && frame()->function.empty());
}

// The pending function stands before a dot.
void begin_product() {
    temp_entry left;
    left.take(frame()->function);
    held function = std::exchange(reg.pending_function, held{});
    if (!left.empty()) function = product_of(left, function);
    frame()->function = function;
}

token_state finish_product(token_state state) {
    temp_entry left;
    left.take(frame()->function);
    if (frame()->function_follows) { // it waits, maybe as the operand of an operator
        leave(state);
        reg.pending_function = held::immediate(token::product_dot);
        static_cast<void>(exec_bind_dyadic_operator());
        reg.pending_function = left.give();
        return state;
    }
    if (state != token_state::function) err_signal(err::syntax);
    const bool operand_follows = left.is(pocket_class::code_cell) && !(left->type & code_cell::complete);
    reg.pending_function = product_of(left, std::exchange(reg.pending_function, held{}));
    if (!operand_follows) return leave(state);
    reg.pending_function->type &= ~code_cell::complete;
    return leave(token_state::monadic_operator);
}

// The last segment has been evaluated.
token_state finish(token_state state) {
    if (!frame()->function_follows) return frame()->function.empty() ? leave(state) : finish_product(state);
    if (may_begin_product(state)) {
        begin_product();
        return finish_product(state);
    }
    if (state != token_state::value || !frame()->function.empty()) err_signal(err::syntax);
    if (is_array_of_spaces(reg.result)) { // the function will run in each of them
        exec_bind_leftmost_to_space(reg.result.value);
        reg.result.release();
    } else {
        enter_space_of_result();
    }
    return leave(state);
}

// The space whose turn it is comes to the result register, as if the segment had named it alone.
void take_next_space() {
    temp_entry spaces{pock_share(spread()->spaces)};
    reg.result.set(pock_item_at(spaces, spread()->index));
    ns_push_space_frame();
    const auto outer = [](si_frame* space) { return static_cast<dotted_frame*>(space->below()->below()); };
    const word segments = outer(si_top())->count;
    auto f = pock_push_frame<dotted_frame>(entry::dotted, segments);
    const dotted_frame* const from = outer(f->below());
    std::copy(&from->current, from->segments + segments, &f->current);
    f->function_follows = false;
}

// What the last segment gives in one of several spaces, if it is a variable there. Empty: it takes an evaluation.
held variable_in(word index, unsigned name, bool target) {
    const auto written = [=] { return (*reg.name_table.as<pocket_list>())[name]; };
    const auto space = [=] { return reg.result->items()[index]; };
    if (!target) return pock_share(bc_value_behind_dot(space(), written()));
    temp_entry place{op_new_code_cell(held::immediate(cell_code::in_space))};
    const symtab_entry* const entry = bc_variable_behind_dot(space(), written());
    if (!entry || ns_deref_space(space()) == ns_current_space()) return {};
    const auto cell = place.value.as<code_cell>();
    cell->left = pock_share(entry);
    cell->right = pock_share(ns_deref_space(space()));
    cell->type |= code_cell::complete;
    return place.give();
}

// The last segment, behind an array of spaces. False: it is no variable of each, and takes its turn in all of them.
bool find_in_each_space() {
    const dotted_frame* const f = frame();
    const word last = f->segments[f->count - 1];
    const unsigned code = code_start()[last];
    const bool target = f->target;
    if (f->current + 2 != f->count || f->function_follows || bc_watchers || exec.modes.member_context ||
        token_properties[code].kind != segment_kind::name || reg.result->item_count() == 0)
        return false;
    temp_entry answers{op_nested_like(reg.result)};
    for (word i = 0, n = answers->item_count(); i < n; ++i) {
        const held found = variable_in(i, code - token::first_name, target);
        if (!found) return false;
        answers->items()[i] = found;
    }
    reg.result.take(answers);
    if (!target) pock_simplify(reg.result);
    exec.statement_offset = last;
    return true;
}

void begin_spread() {
    temp_entry spaces, answers;
    spaces.take(reg.result);
    answers.set(op_nested_like(spaces));
    pock_push_frame<spread_frame>(entry::spread);
    spread()->spaces = spaces.give();
    spread()->answers = answers.give();
}

// What the reference gave in one space; false when that was the last one.
bool collect_answer(token_state state) {
    if (state == token_state::monadic_operator || state == token_state::dyadic_operator) err_signal(err::nonce);
    const token_state kind = state == token_state::function ? op_kind_of(reg.pending_function) : state;
    if (spread()->index == 0) spread()->given = word(kind);
    if (spread()->given != word(kind)) err_signal(err::syntax);
    held answer = reg.result.give();
    if (state == token_state::function) answer = exec_function_cell(std::exchange(reg.pending_function, held{}));
    spread()->answers->items()[spread()->index++] = answer;
    return spread()->index < spread()->spaces->item_count();
}

// What the spaces gave, in the result register, becomes one function or operator.
void make_pending_array(unsigned code) {
    code_cell* const array = op_new_code_cell(held::immediate(code));
    array->type |= code_cell::complete;
    array->left = reg.result.give();
    reg.pending_function = array;
}

token_state end_spread() {
    const auto given = token_state(spread()->given);
    if (given != token_state::next) reg.result.take(spread()->answers);
    si_drop_top();
    if (given == token_state::value && !frame()->target)
        reg.result->item_count() == 0 ? op_fill_empty_result() : pock_simplify(reg.result);
    if (given == token_state::next || given == token_state::value) return given;
    if (given == token_state::function) {
        make_pending_array(cell_code::function_array);
        return given;
    }
    const bool dyadic = given == token_state::dyadic_operator;
    make_pending_array(dyadic ? op_dyadic_array : op_monadic_array);
    if (dyadic && !is_spread()) return exec_bind_dyadic_operator().value;
    // The array gets a cell that takes the operands, as a single operator does. In (p q).s.op, where p.s and q.s are
    // arrays of spaces, this cell counts as a function at first: see name_here.
    reg.pending_function = op_new_code_cell(std::exchange(reg.pending_function, held{}));
    return is_spread() ? token_state::function : given;
}

} // namespace

void exec_no_space_before_dot() { err_signal(err::syntax, why::none, u"What stands before the dot is no namespace"); }

void exec_skip_to_last_segment(const slot& place) {
    --token_pointer();
    push_frame(false);
    frame()->current = frame()->count - 1;
    ns_switch_to_space(place.value);
    exec.statement_offset = frame()->segments[frame()->current];
    token_pointer() = code_start() + exec.statement_offset;
}

bool exec_more_segments() {
    if (!si_top()->is(entry::dotted)) return false;
    return frame()->current + 1 < frame()->count || frame()->function_follows;
}

bool exec_is_alone() {
    if (!si_top()->is(entry::dotted)) return true;
    return !exec_more_segments() && !is_spread();
}

void exec_drop_needless_argument() {
    if (!si_top()->is(entry::dotted) || exec_more_segments()) return;
    constexpr word to_the_right = 4; // of a segment: its length and the end of the reference stand between
    const word segment = frame()->segments[frame()->count - 1];
    const bool is_zilde = code_start()[segment + to_the_right] == token::zilde;
    if (is_zilde && reg.left && reg.left->is_array() && reg.left->item_count() == 0) reg.left.release();
}

bool exec_is_behind_dot() {
    for (const si_frame* f = si_top(); !is_dfn(f) && !si_begins_stack(f); f = f->below())
        if (f->is(entry::dotted))
            if (static_cast<const dotted_frame*>(f)->current != 0) return true;
    return false;
}

const std::uint8_t* exec_token_after_reference() {
    const bool in_reference = si_top()->is(entry::dotted);
    return in_reference ? code_start() + frame()->resume : token_pointer();
}

answer<token_state> exec_dotted_reference(dotted_step step) {
    token_state state = token_state::value;
    bool evaluated = step == dotted_step::resume; // what the current segment gives is there already
    if (evaluated) {
        if (reg.result.empty() && reg.pending_function.empty()) {
            if (exec_needs_result() || exec_more_segments()) err_signal(err::value);
            state = token_state::next;
        }
        if (!reg.pending_function.empty()) {
            const bool is_operator = op_kind_of(reg.pending_function) != token_state::function;
            state = is_operator ? token_state::monadic_operator : token_state::function; // it stands there alone
        }
    } else {
        if (step == dotted_step::after_function && reg.function.empty()) exec_misplaced_token();
        push_frame(step == dotted_step::after_function);
    }
    for (;;) {
        if (!std::exchange(evaluated, false)) {
            const answer<token_state> segment = evaluate_segment();
            if (segment.go != action::act_none) return segment;
            state = segment.value;
        }
        if (exec_cells_abound() && state == token_state::value && exec_more_segments())
            PASS_ON(idx_traverse_slot_value(reg.result, action::act_dotted_resume));
        if (frame()->current + 1 < frame()->count) {
            if (may_begin_product(state)) {
                begin_product();
            } else if (state != token_state::value || !frame()->function.empty()) {
                err_signal(err::syntax);
            } else if (is_array_of_spaces(reg.result)) {
                evaluated = true;
                if (!find_in_each_space()) {
                    begin_spread();
                    take_next_space();
                    continue;
                }
            } else {
                enter_space_of_result();
            }
            ++frame()->current;
            continue;
        }
        for (state = finish(state); si_top()->whole_type() == spread_type; state = finish(state)) {
            if (collect_answer(state)) {
                take_next_space();
                state = token_state::value;
                evaluated = true;
                break;
            }
            state = end_spread();
        }
        if (!evaluated) return state;
    }
}

} // namespace zalvor
