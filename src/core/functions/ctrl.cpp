/*
 * Carries out the control keywords of APL code as their tokens are read from right to left. A
 * keyword token holds a depth and a link to another keyword of its structure. ctrl_execute finds
 * the step for that pair in a table, and the step tests or keeps the value in the right-argument
 * register, jumps, or pushes or pops a structure frame. These frames hang innermost first on the
 * context frame. :Trap instead localises ⎕DMX and ⎕TRAP in a frame below it, through which
 * ctrl_trap_catch resumes. ctrl_route_of describes the same transitions as routes without
 * executing them.
 */
#include "core/functions/ctrl.h"

#include "classes/oo_props.h"
#include "codes/err.h"
#include "codes/handlers.h"
#include "codes/messages.h"
#include "core/assign.h"
#include "core/doors/safepoint.h"
#include "core/exec.h"
#include "core/functions/dfn.h"
#include "core/functions/move_call.h"
#include "core/statements.h"
#include "core/threads/hold.h"
#include "core/watch/aplmon.h"
#include "memory/heap/memory1.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "spaces/levels.h"
#include "spaces/object_doors.h"
#include "spaces/shadow.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"
#include "spaces/thread.h"
#include "spaces/trap.h"
#include "syntax/ctrl_match.h"
#include "syntax/keywords.h"

#include <algorithm>
#include <array>
#include <initializer_list>

namespace zalvor {

namespace {

using enum control::keyword;
using control::clause_end, control::error_guard, control::line_end;

// What a keyword does depends on the keyword that it links to.
enum class step : std::uint8_t {
    // Must stay first: the table below is value-initialised, so a pair of keywords that no
    // transition names has the value 0, which is this one.
    refused,
    // From here to jump_past the order matters, because run sends that whole range to route_of and
    // follow. A step that needs more than a test and a jump has to stand outside it.
    nothing,
    skip_when_true,
    enter_when_true,
    jump_past_when_false,
    clause_when_false,
    marker_when_false,
    jump_when_false,
    skip_when_false,
    until_when_false,
    jump,
    jump_past,
    select_nothing,
    skip,
    for_first,
    for_begin,
    for_each_begin,
    for_next,
    pop,
    pop_and_jump_past,
    select,
    case_,
    case_list,
    leave_function,
    go_to,
    continue_loop,
    leave_loop,
    trap_begin,
    trap_end,
    leave_clause,
    hold_begin,
    hold_end,
    with_begin,
    with_end,
    disposable_begin,
    disposable_end,
};

// `from` is the keyword that is run and `to` the one that its link leads to.
struct transition {
    std::uint8_t from, to;
    step what;
};
// For example, a false :If that links to :Else goes on after the :Else, while :EndIf does nothing.
// Conditions can't be mixed: :AndIf leading to :OrIf, or the reverse, has no entry here and is a
// SYNTAX ERROR.
constexpr transition transitions[] = {
    {if_, and_if, step::clause_when_false},
    {if_, or_if, step::enter_when_true},
    {if_, else_, step::jump_past_when_false},
    {if_, end_if, step::jump_past_when_false},
    {if_, clause_end, step::marker_when_false},
    {if_, end, step::jump_past_when_false},
    {and_if, and_if, step::clause_when_false},
    {and_if, else_, step::jump_past_when_false},
    {and_if, end_if, step::jump_past_when_false},
    {and_if, end_while, step::jump_past_when_false},
    {and_if, until, step::skip_when_false},
    {and_if, clause_end, step::marker_when_false},
    {and_if, end, step::jump_past_when_false},
    {or_if, or_if, step::enter_when_true},
    {or_if, else_, step::jump_past_when_false},
    {or_if, end_if, step::jump_past_when_false},
    {or_if, end_while, step::jump_past_when_false},
    {or_if, until, step::skip_when_false},
    {or_if, clause_end, step::marker_when_false},
    {or_if, end, step::jump_past_when_false},
    {else_if, and_if, step::clause_when_false},
    {else_if, or_if, step::enter_when_true},
    {else_if, else_, step::jump_past_when_false},
    {else_if, end_if, step::jump_past_when_false},
    {else_if, clause_end, step::marker_when_false},
    {else_if, end, step::jump_past_when_false},
    {else_, end_if, step::jump_past},
    {else_, end_select, step::pop_and_jump_past},
    {else_, end, step::leave_clause},
    {else_, end_trap, step::leave_clause},
    {else_, end_hold, step::leave_clause},
    {end_if, if_, step::nothing},
    {while_, and_if, step::skip_when_false},
    {while_, or_if, step::enter_when_true},
    {while_, end_while, step::jump_past_when_false},
    {while_, until, step::skip_when_false},
    {while_, end, step::jump_past_when_false},
    {end_while, while_, step::jump},
    {repeat, until, step::nothing},
    {repeat, end_repeat, step::nothing},
    {repeat, end, step::nothing},
    {until, while_, step::jump_when_false},
    {until, repeat, step::jump_past_when_false},
    {until, until_and, step::until_when_false},
    {until, until_or, step::skip_when_true},
    {end_repeat, repeat, step::jump_past},
    {for_, end_for, step::for_first},
    {for_, end, step::for_first},
    {in, for_, step::for_begin},
    {in_each, for_, step::for_each_begin},
    {end_for, in, step::for_next},
    {end_for, in_each, step::for_next},
    {select, else_, step::select},
    {select, clause_end, step::select},
    {select, end_select, step::select_nothing},
    {select, end, step::select_nothing},
    {case_, else_, step::case_},
    {case_, clause_end, step::case_},
    {case_, end_select, step::case_},
    {case_, end, step::case_},
    {case_, end_trap, step::case_},
    {case_list, else_, step::case_list},
    {case_list, clause_end, step::case_list},
    {case_list, end_select, step::case_list},
    {case_list, end, step::case_list},
    {case_list, end_trap, step::case_list},
    {clause_end, else_if, step::skip},
    {clause_end, case_, step::leave_clause},
    {clause_end, case_list, step::leave_clause},
    {end_select, select, step::pop},
    {end, if_, step::nothing},
    {end, while_, step::jump},
    {end, repeat, step::jump_past},
    {end, in, step::for_next},
    {end, select, step::pop},
    {end, trap, step::trap_end},
    {end, hold, step::hold_end},
    {end, with, step::with_end},
    {end, in_each, step::for_next},
    {end, disposable, step::disposable_end},
    {until_and, while_, step::jump_when_false},
    {until_and, repeat, step::jump_past_when_false},
    {until_and, until_and, step::until_when_false},
    {until_or, while_, step::jump_when_false},
    {until_or, repeat, step::jump_past_when_false},
    {until_or, until_or, step::skip_when_true},
    {go_to, go_to, step::go_to},
    {return_, return_, step::leave_function},
    {continue_, while_, step::continue_loop},
    {continue_, repeat, step::continue_loop},
    {continue_, in, step::continue_loop},
    {continue_, in_each, step::continue_loop},
    {leave, while_, step::leave_loop},
    {leave, repeat, step::leave_loop},
    {leave, in, step::leave_loop},
    {leave, in_each, step::leave_loop},
    {trap, else_, step::trap_begin},
    {trap, clause_end, step::trap_begin},
    {trap, end, step::trap_begin},
    {trap, end_trap, step::trap_begin},
    {end_trap, trap, step::trap_end},
    {hold, else_, step::hold_begin},
    {hold, end, step::hold_begin},
    {hold, end_hold, step::hold_begin},
    {end_hold, hold, step::hold_end},
    {with, end, step::with_begin},
    {with, end_with, step::with_begin},
    {end_with, with, step::with_end},
    {disposable, end, step::disposable_begin},
    {disposable, end_disposable, step::disposable_begin},
    {end_disposable, disposable, step::disposable_end},
};

// Turned into a square table at compile time, so that a keyword costs one lookup. If a pair were
// listed twice the later entry would win without a warning.
constexpr auto steps = [] {
    std::array<std::array<step, control::count>, control::count> table{};
    for (const transition& t : transitions) table[t.from][t.to] = t.what;
    return table;
}();

// The links of a structure run in a ring, from the opener through its clauses to the closing
// keyword and back, so the walks along them stop here. For a loop the opener is :In or :InEach and
// not :For: it is read first, being further to the right, and its link leads to :For.
constexpr bool is_opener(unsigned code) {
    switch (code) {
    case if_:
    case while_:
    case repeat:
    case in:
    case in_each:
    case select:
    case trap:
    case hold:
    case with:
    case disposable: return true;
    default: return false;
    }
}

// Keywords in the code, by the offset of their code byte.
const std::uint8_t* code_bytes() { return reinterpret_cast<const std::uint8_t*>(reg.code.get()); }
unsigned keyword_at(word offset) { return code_bytes()[offset]; }
// A token lies to the left of its code byte in memory, hence the negative offset.
unsigned depth_at(word offset) { return code_bytes()[offset - 3]; }
word link_at(word offset) { return ctrl_link(code_bytes() + offset); }

// The context frame is on top, or directly below the list of statements of a line that has
// several. Ask for it again after anything that may allocate or move the call, rather than keep
// the pointer.
context_frame* function_frame() {
    si_frame* top = si_top();
    if (top->frame_class() == frame_kind::statements) top = top->below();
    if (top->frame_class() != frame_kind::context) err_signal(err::syntax);
    return static_cast<context_frame*>(top);
}

// For keywords that take no expression: a value left in the right-argument register means that
// something was written there. Code that jumps after using a value has to release it first, since
// ctrl_jump checks this too.
void no_value() {
    if (!reg.right.empty()) err_signal(err::syntax);
}
void need_value() {
    if (reg.right.empty()) err_signal(err::syntax);
}

// Structure frames.
structure_frame* innermost(context_frame* f) { return f->structures.as<structure_frame>(); }

// Words to allocate, then how many of them are slots. The three words of a :With are also its
// mark, see is_with.
constexpr structure_size with_size{3, 2}, value_size = structure_frame::value_size, disposable_size{2, 1};

// A :With is known by the size of its block alone and not by a flag, so no other kind of structure
// may ask for three words.
bool is_with(const structure_frame* s) { return s->block_words() == words_in<slots_frame> + with_size.words; }

// Only gives the objects up to be disposed of; the frame and its references stay, for the caller
// to release or leave.
void dispose_of_contents(structure_frame* s) {
    if (s->type & structure_frame::disposes) net_dispose_when_left((*s)[0]);
    if (s->type & structure_frame::fetches) net_dispose_when_left(static_cast<loop_frame*>(s)->array);
}

void discard_structure(context_frame* f) {
    structure_frame* s = innermost(f);
    // First what leaving means outside the frame: the former space comes back, held tokens are
    // released, objects are disposed of. The frame must still be whole for that.
    if (is_with(s)) ns_switch_with_previous((*s)[0], (*s)[1]);
    if (s->type & structure_frame::holds_tokens) thr_release_holds((*s)[0].get());
    dispose_of_contents(s);
    held old = s;
    // The reference to the next structure moves from the frame to the function. The link is
    // emptied so that releasing the old frame doesn't take the outer structures with it.
    f->structures = std::exchange(s->link, held{});
    pock_release(old);
}

// A function's local names go with it into the space of a :With, and out again. A session line has none.
void change_space(held space, held previous) {
    // Only a running function has a call whose names can be moved; in other contexts a plain
    // switch is enough.
    if (function_frame()->entry_type() != entry::running) return ns_switch_with_previous(space, previous);
    ns_move_call(function_frame(), space, previous);
}

void ctrl_pop_frame() {
    // There must be a structure, so callers test for one first. change_space may move the call,
    // which is why the next line asks for the function's frame anew.
    if (structure_frame* const s = innermost(function_frame()); is_with(s)) change_space((*s)[0], (*s)[1]);
    discard_structure(function_frame());
}

void leave_structures_from(unsigned depth) {
    while (innermost(function_frame()) && innermost(function_frame())->depth() >= depth) ctrl_pop_frame();
}

// The innermost frame of that depth or less; deeper structures were left by a jump.
structure_frame* ctrl_find_frame(unsigned depth) {
    // With structures at depths 1, 2 and 3 and a request for 2, the one at 3 is popped and that at
    // 2 returned. With only depth 1 present, that one is returned, so a caller that needs the
    // exact depth uses structure_of.
    structure_frame* const s = innermost(function_frame());
    if (!s || s->depth() <= depth) return s;
    leave_structures_from(depth + 1);
    return innermost(function_frame());
}
// Null when the structure was never begun, for instance after a branch into its middle. Callers
// have to allow for that.
structure_frame* structure_of(unsigned depth) {
    structure_frame* s = ctrl_find_frame(depth);
    return s && s->depth() == depth ? s : nullptr;
}

structure_frame* ctrl_push_frame(unsigned depth, structure_size size) {
    // A structure that is begun again by a jump replaces its older self here, so depths strictly
    // increase from the outermost frame to the innermost.
    leave_structures_from(depth);
    structure_frame* const s = ctrl_new_structure(depth, size);
    // The function's frame is looked up after the allocation, which may have moved blocks. Its old
    // chain becomes the link of the new structure.
    s->link = std::exchange(function_frame()->structures, s);
    return s;
}

void keep_value(slot& value, unsigned depth, structure_size size = value_size) {
    structure_frame& s = *ctrl_push_frame(depth, size); // before the value leaves its slot: this may move it
    s[0] = value.give();
}

// Jumps. The target is a keyword; `past` goes on after it, otherwise its own statement runs.
using landing = ctrl_landing;

// Statements are numbered from the right end of the line, so 0 is the last to run, and the offsets
// of separators fall as the index rises. With separators 90, 60, 30 and a target at 40, 60 is
// greater and 30 is not, which gives statement 1. Separator 0 is not looked at.
unsigned statement_with(const statement_frame* list, word offset) {
    unsigned i = 0;
    while (i + 1 < list->statements() && list->separators[i + 1] > offset) ++i;
    return i;
}

// Within the statements of the line under way: false when the one after the target is on the next line.
bool jump_in_list(word target, landing how, action& go) {
    // Going on past statement 2 means running statement 1; past statement 0 there is nothing left
    // on this line, and the caller has to move on to the next.
    const unsigned index = statement_with(si_top<statement_frame>(), target);
    if (how == landing::past && index == 0) return false;
    const unsigned next = how == landing::past ? index - 1 : index;
    // Statements below `remaining` are still to come, so an index at or above it lies behind. This
    // must be worked out before si_run_statement changes the list. Such a backward jump passes
    // exec_safe_point, or a loop written on one line would never reach one.
    const bool back = next >= si_top<statement_frame>()->remaining;
    go = si_run_statement(next);
    if (back) go = exec_safe_point(go);
    return true;
}

action ctrl_jump(word target, landing how) {
    no_value();
    action go{};
    if (reg.code->kind() != pocket_class::code) { // a session line or an executed text
        // Without lines to go to, a jump either stays within the list of statements or, past the
        // last one, leaves none remaining and lets the line end.
        if (si_statements_on_top()) {
            if (jump_in_list(target, how, go)) return go;
            si_top<statement_frame>()->remaining = 0;
        }
        token_pointer() = const_cast<std::uint8_t*>(code_bytes()) + first_token_offset;
        return action::act_start_line;
    }
    const auto code = reg.code.value.as<code_pocket>();
    // The line is found from the target's offset, and its first token then tells whether it has
    // several statements.
    unsigned line = exec_line_of_offset(code, target);
    const std::uint8_t* start = code->at(code->lines()[line].offset());
    // The end mark of such a line carries the offset where the function continues, as two bytes
    // with the high one further left: 1 and 44 give 1 × 256 + 44 = 300. The line that holds this
    // offset replaces the target's own.
    if (how == landing::past && *start == token::control && start[-1] == line_end) // a direct function goes on below
        line = exec_line_of_offset(code, word(start[-6]) << 8 | start[-5]);
    if (*start == token::separator) {
        // The open list of statements serves only for the line it was made from. For another line
        // it is dropped, and a new one is opened from the line's first token before the target is
        // looked up in it.
        if (!si_statements_on_top() || function_frame()->line != line) {
            if (si_statements_on_top()) si_drop_top();
            function_frame()->line = line;
            token_pointer() = const_cast<std::uint8_t*>(start);
            si_open_statement_list();
        }
        if (jump_in_list(target, how, go)) return go;
        how = landing::past;
    }
    if (si_statements_on_top()) si_drop_top();
    function_frame()->line = line + (how == landing::past);
    return action::act_run_line;
}

action jump_past(word target) { return ctrl_jump(target, landing::past); }

// branch_resume has to be set before the jump, since the jump prepares the statement that is run
// next.
action enter_clause(word marker) { // behind the marker that ends the clause before
    exec.modes.branch_resume = 1;
    return ctrl_jump(marker, landing::at);
}

// A destination without a keyword is how the functions below say that they have no answer for a
// combination of links.
action go_to_destination(ctrl_destination to) {
    if (to.keyword == 0) err_signal(err::nonce);
    return to.how == landing::in_clause ? enter_clause(to.keyword) : ctrl_jump(to.keyword, to.how);
}

// Past the last keyword of the structure.
ctrl_destination end_of_structure(word from) {
    // `last` trails one link behind. From :Else the walk sees :Else, :EndIf and then :If, which is
    // an opener, and returns :EndIf with the default landing, past it.
    word last = from;
    for (word at = from; !is_opener(keyword_at(at)); at = link_at(at)) last = at;
    return {last};
}
action ctrl_skip_structure(word from) { return go_to_destination(end_of_structure(from)); }

// Where a failed condition goes: the remaining :AndIf tests can't change the result and are passed
// over unevaluated. An :Until found there closes the loop, so the false condition leaves it
// altogether.
ctrl_destination ctrl_clause_false(word at) {
    while (keyword_at(at) == and_if) at = link_at(at);
    switch (keyword_at(at)) {
    case else_:
    case end_if:
    case end_while:
    case end: return {at};
    case until: return end_of_structure(at);
    case clause_end: return {at, landing::in_clause};
    default: return {};
    }
}

// A false :Until goes round again. A :While has to be run itself, because its condition is tested
// there, whereas a :Repeat is just stepped over into the body.
ctrl_destination ctrl_until_false(word at) {
    while (!is_opener(keyword_at(at))) at = link_at(at);
    if (keyword_at(at) == while_) return {at, landing::at};
    return keyword_at(at) == repeat ? ctrl_destination{at} : ctrl_destination{};
}

// One true alternative is enough, so the body is entered behind the last :OrIf of the chain, and
// the conditions between are not evaluated.
ctrl_destination body_after(word at) { // behind the last of the alternatives
    while (keyword_at(link_at(at)) == or_if) at = link_at(at);
    return {at};
}

// Tells what a step would do without touching registers or frames, so it serves both follow, which
// acts on the result, and ctrl_route_of. Steps it doesn't know give an empty route.
ctrl_route route_of(step what, word link) {
    using enum ctrl_route::kind;
    switch (what) {
    case step::nothing: return {nothing};
    case step::skip_when_true: return {jump_when_true, end_of_structure(link)};
    case step::enter_when_true: return {jump_when_true, body_after(link)};
    case step::jump_past_when_false: return {jump_when_false, {link}};
    case step::clause_when_false: return {jump_when_false, ctrl_clause_false(link)};
    case step::marker_when_false: return {jump_when_false, {link, landing::in_clause}};
    case step::jump_when_false: return {jump_when_false, {link, landing::at}};
    case step::skip_when_false: return {jump_when_false, end_of_structure(link)};
    case step::until_when_false: return {jump_when_false, ctrl_until_false(link)};
    case step::jump: return {jump, {link, landing::at}};
    case step::jump_past: return {jump, {link}};
    case step::skip: return {jump, end_of_structure(link)};
    case step::leave_function: return {exit};
    case step::go_to: return {branch};
    default: return {};
    }
}

// ctrl_test uses up the value in the right-argument register, and runs only for conditional
// routes. An unconditional jump leaves that register for ctrl_jump to check.
action follow(ctrl_route route) {
    if (route.is == ctrl_route::kind::nothing) return action::act_none;
    const bool jumps =
        route.is == ctrl_route::kind::jump || ctrl_test() == (route.is == ctrl_route::kind::jump_when_true);
    return jumps ? go_to_destination(route.to) : action::act_none;
}

// The cast is sound only if the structure at that depth is a loop, which follows from the keyword
// that asks.
loop_frame* loop_of(unsigned depth) { return static_cast<loop_frame*>(structure_of(depth)); }

// Bytes of a keyword token. Adding this to the token pointer undoes the reading of it.
constexpr unsigned control_token_size = 5;

// Nothing in the registers may have been used up before this, because the keyword starts over from
// the beginning.
action read_keyword_again() {
    token_pointer() += control_token_size;
    return action::act_next_token;
}

// For a loop that fetches, `passes` counts the items that have arrived and not the length of the
// loop.
action item_is_there() {
    ++static_cast<loop_frame*>(innermost(function_frame()))->passes;
    return read_keyword_again();
}

// The next item of a source may have to be waited for.
action await_item(unsigned depth) {
    // Waits only when the items that arrived have been used up. At the start index and passes are
    // both 0, so it waits; item_is_there makes passes 1 and the keyword is read again; now 0
    // differs from 1 and the loop goes on. Whether there really was an item is for net_take_item
    // to say.
    const loop_frame* const loop = loop_of(depth);
    const bool waits = loop && loop->type & structure_frame::fetches && loop->index == loop->passes;
    return waits ? net_await_item(loop->array, item_is_there) : action::act_none;
}

// The index isn't set here: it starts from the cleared block that ctrl_new_structure hands out.
// The array leaves the register, so the names to the left can be read into it next.
void begin_loop(unsigned depth, word count) { // over the array in reg.right
    const auto loop = static_cast<loop_frame*>(ctrl_push_frame(depth, loop_frame::size));
    loop->passes = count;
    loop->array = reg.right.give();
}

// For (1 2 3)(4 5 6) at index 1 this gives the vector 2 5. The arrays are kept in temporary
// entries since making the row or an item may move them.
held next_of_each(const loop_frame* loop) { // one item of every array
    temp_entry arrays{pock_share(loop->array)};
    const word index = loop->index, count = arrays->item_count();
    temp_entry row{pock_new(element_type::nested, 1, count)};
    for (word i = 0; i < count; ++i) {
        temp_entry array{pock_share(arrays->items()[i])};
        const held item = pock_item_at(array, index);
        row->items()[i] = item;
    }
    return row.give();
}

// The old value is released last, when the name already holds the new one.
void assign_plain(symtab_entry* name, held value) {
    std::swap(name->value, value);
    name->classify(name_class::variable);
    pock_release(value);
}

// The function may have moved to another space since the loop began. The names of a class are where their level is.
bool is_of_other_space(held name) {
    // A system name belongs to no particular space here, and a name whose owner is the current
    // table needs no change.
    return name->kind() == pocket_class::name && name.as<symtab_entry>()->classified() != name_class::system &&
           name.as<symtab_entry>()->owner != reg.current_table.as<symtab_entry>()->owner &&
           !(ns_current_space()->flags & space_flag::has_members);
}

void rebind_name(slot& name) { name.share(ns_resolve_alias(ns_rebind_entry(name.value.as<symtab_entry>()))); }

// Takes a single name or a nested list of names. Each entry of a list is judged by itself, as some
// may already belong to the current space.
void rebind_names(slot& names) {
    if (is_of_other_space(names.value)) return rebind_name(names);
    for (word i = 0; names->is_nested() && i < names->item_count(); ++i) {
        if (!is_of_other_space(names->items()[i])) continue;
        temp_entry name{pock_share(names->items()[i])};
        rebind_name(name);
        // The list is shared with the loop's frame, so it is copied before the new name goes in.
        // The loop keeps its original names, and they are looked at again on each pass.
        pock_unshare(names);
        std::swap(names->items()[i], name.value);
    }
}

// False when the loop is over.
bool ctrl_for_assign_next(unsigned depth, bool of_each) {
    // Uses up one item and assigns it. The loop is looked up anew after an item has been made, as
    // that may allocate.
    const loop_frame* const loop = loop_of(depth);
    if (loop->index >= loop->passes) return false;
    temp_entry item;
    if (loop->type & structure_frame::fetches) {
        if (!net_take_item(item)) return false;
    } else if (of_each) {
        item.value = next_of_each(loop);
    } else {
        temp_entry array{pock_share(loop->array)};
        item.value = pock_item_at(array, loop->index);
    }
    // Counted before the assignment, so that an item whose assignment fails is not taken a second
    // time.
    ++loop_of(depth)->index;
    const held names = loop_of(depth)->names;
    if (names->kind() == pocket_class::name && item->is_array()) {
        const auto entry = names.as<symtab_entry>();
        // The usual case, one ordinary variable of the current space that gets an array, swaps the
        // value in and spares the general assignment its checks.
        if (iass_takes_plain_store(entry) && entry->owner == reg.current_table.as<symtab_entry>()->owner) {
            assign_plain(entry, item.give());
            return true;
        }
    }
    // Otherwise this is an assignment like any other, with the names to the left and the item to
    // the right, so lists of names and indexed targets work as well. It has to finish at once: an
    // action that would run APL code first is refused.
    reg.left.share(names);
    rebind_names(reg.left);
    oo_property_for_check(reg.left.value);
    reg.right.take(item);
    exec.modes.result_expected = 0;
    if (idx_indexed_assign() != action::act_none) err_signal(err::nonce);
    reg.left.release();
    reg.right.release();
    reg.result.release();
    return true;
}

// Run by :In, before the names and :For to its left have been read; `link` is the :For. The names
// are added to the frame by ctrl_for_first.
action ctrl_for_begin(word link, unsigned depth) {
    need_value();
    // An object whose items come one at a time starts with no passes; the flag makes await_item
    // raise the count as they arrive.
    if (!reg.right->is_array() && net_open_items(reg.right)) {
        begin_loop(depth, 0);
        loop_of(depth)->type |= structure_frame::fetches;
        return action::act_none;
    }
    if (!reg.right->is_array()) prim_net_object_to_array(reg.right);
    if (!reg.right->is_array()) { // a space stands for itself
        pocket* alone = pock_new(element_type::nested, 0, 1);
        *alone->items() = reg.right.give();
        reg.right.set(alone);
    }
    // An array of any rank is run over item by item, so a matrix of 2 rows and 3 columns gives 6
    // passes.
    const word count = reg.right->item_count();
    // With nothing to run over, the jump goes from :For's link past the :EndFor, and the names are
    // never read. The value is released first because a jump refuses one.
    if (count == 0) {
        reg.right.release();
        return jump_past(link_at(link));
    }
    begin_loop(depth, count);
    return action::act_none;
}

// The arrays in reg.right are alike. Collections of .NET may be longer, and where one is shorter it ends the loop.
word passes_over_each() {
    // Returns the number of passes. The shapes of the arrays are compared in a first run, so a
    // mismatch is reported before a collection has been read.
    const word count = reg.right->item_count();
    const pocket* first = nullptr;
    for (word i = 0; i < count; ++i) {
        const pocket* const item = reg.right->items()[i].get();
        if (!item->is_array()) continue;
        if (!first) first = item;
        if (item->rank() != first->rank()) err_signal(err::rank);
        if (!std::equal(item->shape(), item->shape() + item->rank(), first->shape())) err_signal(err::length);
    }
    // Without an array the largest word stands for "no limit yet". With arrays of 5 items and a
    // collection of 3 the result falls from 5 to 3.
    word passes = first ? first->item_count() : ~word();
    for (word i = 0; i < count; ++i) {
        temp_entry items{pock_share(reg.right->items()[i])};
        if (items->is_array()) continue;
        if (!net_collect_items(items, passes)) err_signal(err::domain);
        passes = std::min(passes, items->item_count());
        // The argument may also be the value of a variable, so it is made unshared before the
        // collected items replace the object in it.
        pock_unshare(reg.right);
        std::swap(reg.right->items()[i], items.value);
    }
    return passes;
}

action ctrl_for_each_begin(unsigned depth) {
    need_value();
    if (!reg.right->is_array()) err_signal(err::domain);
    if (reg.right->rank() > 1) err_signal(err::rank);
    if (reg.right->item_count() == 0) err_signal(err::length);
    pock_to_nested(reg.right);
    // A scalar holding one array becomes a vector of one item, because next_of_each wants a
    // vector. The item is kept in a temporary entry while the vector is allocated.
    if (reg.right->rank() == 0) {
        const held only = pock_share(*reg.right->items());
        temp_entry kept{only};
        pocket* vector = pock_new(element_type::nested, 1, 1);
        *vector->items() = kept.give();
        reg.right.set(vector);
    }
    // Unlike :In, this begins a loop even for 0 passes; ctrl_for_first then finds it over, pops it
    // and goes past the end.
    const word count = passes_over_each();
    begin_loop(depth, count);
    return action::act_none;
}

bool runs_over_each(word end_for) { return keyword_at(link_at(end_for)) == in_each; }

// What a loop runs over is said where it begins, so that is the line at fault when a later item doesn't suit.
bool assign_next_at(word end_for, unsigned depth) {
    try {
        return ctrl_for_assign_next(depth, runs_over_each(end_for));
    } catch (const apl_error&) {
        // From :EndFor the links lead to :In and then to :For, whose offset and line are put in
        // place of those of the :EndFor before the error goes on.
        const word opener = link_at(link_at(end_for));
        exec.statement_offset = opener + 1;
        if (reg.code->kind() == pocket_class::code)
            function_frame()->line = exec_line_of_offset(reg.code.value.as<code_pocket>(), opener);
        throw;
    }
}

// `entering` tells which end of the loop asks, :For or :EndFor. For one the body comes next anyway
// and the end of the loop needs a jump; for the other it is the reverse. Hence no action means
// "assigned" when entering and "over" when not.
action ctrl_for_next(word end_for, unsigned depth, bool entering) {
    PASS_ON(await_item(depth));
    if (!assign_next_at(end_for, depth)) {
        ctrl_pop_frame();
        return entering ? jump_past(end_for) : action::act_none;
    }
    return entering ? action::act_none : jump_past(link_at(link_at(end_for)));
}

action ctrl_for_first(word end_for, unsigned depth) {
    need_value();
    // Must come before the names leave the register: when the keyword is read again after a wait,
    // they have to be there still.
    PASS_ON(await_item(depth));
    loop_frame* const loop = loop_of(depth);
    const pocket_class kind = reg.right->kind();
    // Only names, unevaluated, can be assigned to. No loop at this depth means that :In hasn't
    // been run.
    if (!loop || (kind != pocket_class::name && kind != pocket_class::nested && kind != pocket_class::code_cell))
        err_signal(err::syntax);
    loop->names = reg.right.give();
    return ctrl_for_next(end_for, depth, true);
}

// :Select keeps its value.
action begin_select(word link, unsigned depth) {
    // The value is kept for the :Case clauses to compare with. Statements between :Select and the
    // first clause are not run, as control goes straight to that clause or past the :Else.
    need_value();
    keep_value(reg.right, depth);
    return keyword_at(link) == else_ ? jump_past(link) : enter_clause(link);
}

void ctrl_trap_unwind(unsigned depth, bool completely);

// Reached when a clause has run to its end and the next one begins: the rest of the structure is
// skipped, and its traps and frame go, since the closing keyword is jumped over and can't do it.
action ctrl_leave_structure(word at, unsigned depth) {
    word last = at;
    while (!is_opener(keyword_at(at))) {
        last = at;
        at = link_at(at);
    }
    if (keyword_at(at) == trap) ctrl_trap_unwind(depth, true);
    if (structure_of(depth)) ctrl_pop_frame();
    return jump_past(last);
}

// Compares with dyadic ≡, so structure and value both count: a :Case 1 2 takes the vector 1 2 but
// not the number 1. The value in the register is used up, whatever the answer.
bool matches_selection(unsigned depth) { // the value in reg.right
    reg.left.share((*structure_of(depth))[0]);
    if (handler_table[token::depth].dyadic() != action::act_none) err_signal(err::nonce);
    reg.left.release();
    reg.right.take(reg.result);
    return ctrl_test();
}

// A :CaseList 1 2 takes 1 or 2, but not the vector 1 2. Items are tried in order up to the first
// match, and an empty list never matches.
bool matches_any(unsigned depth) { // of the items in reg.right
    if (!reg.right->is_array()) return matches_selection(depth);
    temp_entry cases;
    cases.take(reg.right);
    for (word i = 0, count = cases->item_count(); i < count; ++i) {
        reg.right.set(pock_item_at(cases, i));
        if (matches_selection(depth)) return true;
    }
    return false;
}

action case_clause(word link, unsigned depth, bool list) {
    need_value();
    // The :Select was never run, or its structure has been left, so there is nothing to compare
    // with and the whole structure is skipped.
    if (!structure_of(depth)) {
        reg.right.release();
        return ctrl_leave_structure(link, depth);
    }
    if (list ? matches_any(depth) : matches_selection(depth)) return action::act_none;
    switch (keyword_at(link)) {
    case clause_end: return enter_clause(link);
    case else_: return jump_past(link);
    // This was the last clause and nothing has matched. The closing keyword is jumped over, so its
    // work is done here. In a :Trap the clauses compare with the error number that ctrl_trap_catch
    // has kept.
    default:
        ctrl_pop_frame();
        if (keyword_at(link_at(link)) == trap) ctrl_trap_unwind(depth, true);
        return jump_past(link);
    }
}

// Loops are left or continued from within other structures.
void enter_loop_level(word opener) {
    // Structures deeper than the loop and the traps set inside it end here, while the loop's own
    // frame stays for the caller to use or pop.
    no_value();
    ctrl_find_frame(depth_at(opener));
    ctrl_trap_unwind(depth_at(opener), true);
}

// Walks from the opener to the place where the next pass is decided. An :Until or :While is run
// itself so that its condition is evaluated; a :Repeat that is reached again has no test, and its
// body simply starts over.
ctrl_destination test_of_loop(word opener) { // of a :While or a :Repeat
    for (word at = link_at(opener);; at = link_at(at)) {
        if (keyword_at(at) == while_ || keyword_at(at) == until) return {at, landing::at};
        if (keyword_at(at) == repeat) return {at};
    }
}

action ctrl_continue(word opener) {
    enter_loop_level(opener);
    const unsigned kind = keyword_at(opener);
    if (kind == in || kind == in_each) {
        const word end_for = link_at(link_at(opener));
        // Not entering, so no action means that the loop is over and has been popped. Control is
        // still at the :Continue then, and has to be sent past the :EndFor.
        const action go = ctrl_for_next(end_for, depth_at(opener), false);
        return go == action::act_none ? jump_past(end_for) : go;
    }
    return go_to_destination(test_of_loop(opener));
}

action end_loop(word opener) {
    enter_loop_level(opener);
    // The frame is popped before the jump, as the closing keyword that would do so is passed over.
    // :While and :Repeat have none.
    if (structure_of(depth_at(opener))) ctrl_pop_frame();
    return ctrl_skip_structure(link_at(opener));
}

// The function's own frame, or that of a direct function, and what stands on it, out of the way of the names below.
class lifted_frames {
  public:
    // Localisations belong below the function's frame, but the routines for them work on the top
    // of the stack. So the function's frames are unhooked for the lifetime of this object;
    // meanwhile function_frame() must not be called.
    lifted_frames() : top_{reg.si_top} {
        last_ = si_top();
        if (last_->frame_class() == frame_kind::statements) last_ = last_->below();
        reg.si_top = std::exchange(last_->link, held{});
    }
    // Also runs when an error is thrown. The lowest lifted frame is found by following the links
    // rather than from last_, since blocks may have moved in between, and whatever is on the stack
    // by now goes under it.
    ~lifted_frames() {
        si_frame* last = static_cast<si_frame*>(top_.get());
        while (last->link) last = last->below();
        last->link = reg.si_top;
        reg.si_top = top_.give();
    }

  private:
    temp_entry top_;
    si_frame* last_;
};

// A trap localises ⎕DMX and ⎕TRAP in one frame; high bits of its first flags word tell where it goes on.
constexpr word trap_mark = local_entry::trap_mark;
constexpr unsigned link_shift = local_entry::trap_link_shift, depth_shift = local_entry::trap_depth_shift;

word& mark_of(si_frame* names) { return static_cast<local_frame*>(names)->begin()->flags; }
// Two entries and the mark identify the frame. The mark stands with the first entry, while ⎕TRAP
// is the second to be localised, so a disarmed trap is still recognised and can be removed at the
// end of its structure.
bool is_trap(si_frame* f) {
    return f->frame_class() == frame_kind::locals && static_cast<local_frame*>(f)->entries == 2 &&
           mark_of(f) & trap_mark;
}
unsigned trap_depth(si_frame* f) { return mark_of(f) >> depth_shift & 0xFF; }
// Sixteen bits for the offset of the keyword and eight for the depth, as ctrl_trap_begin packs
// them.
word trap_link(si_frame* f) { return mark_of(f) >> link_shift & 0xFFFF; }

// The error's description outlives the trap that caught it, up to the end of the structure.
void disarm_top() {
    trap_keeping_diagnostics([] { shadow_restore(1); });
}

// Ends the traps of this depth and deeper. `completely` gives both names their outer values back;
// otherwise only ⎕TRAP gets its own, and the frame stays to keep the error's ⎕DMX.
void ctrl_trap_unwind(unsigned depth, bool completely) {
    // Spares lifting the frames in the common case that there is no such trap.
    if (!ctrl_has_traps(depth)) return;
    const lifted_frames function;
    temp_entry others; // names localised after the trap stay
    // Moves the top frame to a second chain by passing references on, without counting them.
    const auto set_aside = [&] {
        si_frame* f = si_top();
        reg.si_top = f->link;
        f->link = others.value;
        others.value = f;
    };
    while (si_top()->frame_class() == frame_kind::locals) {
        si_frame* f = si_top();
        if (!is_trap(f) || trap_depth(f) < depth) {
            set_aside();
        } else if (completely) {
            si_pop_localisation_frame();
        } else {
            disarm_top();
            set_aside();
        }
    }
    // That chain is in reverse order, so pushing it back restores the old one. With names above
    // traps of depths 2 and 1, ending depth 2 sets aside the names, drops the first trap and sets
    // aside the second; the trap of depth 1 returns first, and the names on top of it.
    while (others) {
        held f = others.value;
        others.value = f.as<si_frame>()->link;
        si_push(f.as<si_frame>());
    }
}

// Checks what :Trap was given: a number or vector of numbers, none negative. A single number comes
// back as a vector of one, so later code need not tell them apart.
held error_numbers() {
    if (!reg.right->is_plain() || !reg.right->is_numeric()) err_signal(err::domain);
    if (reg.right->rank() > 1) err_signal(err::rank);
    const std::vector<std::int64_t> numbers = pock_ints(reg.right);
    if (std::any_of(numbers.begin(), numbers.end(), [](std::int64_t n) { return n < 0; })) err_signal(err::domain);
    pocket* list = pock_new(element_type::int32, 1, numbers.size());
    std::copy(numbers.begin(), numbers.end(), list->data<std::int32_t>());
    list->type |= type_flag::keep_type;
    return list;
}

// The value for the localised ⎕TRAP: one entry of error numbers, the character ':' and a pair of
// link and depth. For :Trap 11 at depth 2 with its link at offset 120, that is (,11) ':' (120 2).
held trap_entry(word link, unsigned depth) {
    temp_entry entry{pock_new(element_type::nested, 1, 3)};
    held part = error_numbers();
    entry->items()[0] = part;
    part = pock_char(U':');
    entry->items()[1] = part;
    pocket* record = pock_new(element_type::int32, 1, 2);
    record->data<std::int32_t>()[0] = link;
    record->data<std::int32_t>()[1] = depth;
    record->type |= type_flag::keep_type;
    entry->items()[2] = record;
    pocket* value = pock_new(element_type::nested, 1, 1);
    *value->items() = entry.give();
    return value;
}

action ctrl_hold_begin(word link, unsigned depth) {
    need_value();
    ctrl_push_frame(depth, value_size); // first: an older one of this depth may hold the same tokens
    const bool has_else = keyword_at(link) == else_;
    const answer<bool> taken = thr_hold(reg.right.get(), !has_else);
    // The tokens aren't free and the thread has to wait. The value stays in the register, and the
    // second reading replaces the still empty frame by a new one of the same depth.
    if (taken.go != action::act_none) {
        token_pointer() += control_token_size; // the keyword is read again
        return taken.go;
    }
    // Only a :Hold with an :Else gets here, since thr_hold was told that it need not wait for
    // ever. The frame holds no tokens and is popped at the end of the structure.
    if (!taken.value) {
        reg.right.release();
        return jump_past(link);
    }
    structure_frame& s = *structure_of(depth);
    s[0] = reg.right.give();
    // Set only once the tokens are held, so that a frame popped before this releases nothing.
    s.type |= structure_frame::holds_tokens;
    return action::act_none;
}

void ctrl_with_begin(unsigned depth) {
    need_value();
    if (!ns_is_space(reg.right.value)) err_signal(err::domain);
    structure_frame& s = *ctrl_push_frame(depth, with_size);
    // The spaces to return to are saved before the change; leaving the structure in whatever way
    // switches back to them.
    s[0] = pock_share(reg.current_space);
    s[1] = pock_share(reg.previous_space);
    const held space = ns_deref_space(reg.right.value);
    change_space(space, space == reg.current_space ? reg.previous_space : held{}); // a method keeps its private names
    reg.right.release();
}

void end_structure(unsigned depth) {
    no_value();
    if (structure_of(depth)) ctrl_pop_frame();
}

// The regular end of :Disposable. A structure that is left by a jump or an error goes through
// dispose_of_contents instead.
void ctrl_dispose(unsigned depth) {
    no_value();
    structure_frame* const s = structure_of(depth);
    if (!s) return;
    const temp_entry value{pock_share((*s)[0])};
    // Without this, popping the frame would dispose of the value as well. The value is shared
    // first to outlive the frame, and disposal comes last, when the structure is already gone.
    s->type &= ~structure_frame::disposes;
    ctrl_pop_frame();
    net_dispose_value(value.value);
}

// Popping the frame has released the tokens; thr_after_hold then decides what this thread does
// next.
action ctrl_hold_end(unsigned depth) {
    end_structure(depth);
    return thr_after_hold();
}

// The routes of keywords whose structures keep something. A clause is left by way of the keyword that ends them all.
ctrl_route route_with_structure(step what, word link, unsigned depth) {
    using kind = ctrl_route::kind;
    // A closing keyword is landed at and not past, because on this path it pops the structure
    // itself, where case_clause does so on the spot.
    const auto next_clause = [&]() -> ctrl_destination {
        if (keyword_at(link) == clause_end) return {link, landing::in_clause};
        return {link, keyword_at(link) == else_ ? landing::past : landing::at};
    };
    // `opener` is the :In or :InEach, and its link is the :For, so the next pass goes on past the
    // :For into the body.
    const auto pass_of = [](word opener) -> ctrl_route {
        return {.is = kind::next_pass,
                .to = {link_at(opener)},
                .depth = depth_at(opener),
                .over_each = keyword_at(opener) == in_each};
    };
    switch (what) {
    case step::for_begin:
    case step::for_each_begin:
        return {
            .is = kind::begin_loop, .to = {link_at(link)}, .depth = depth, .over_each = what == step::for_each_begin};
    case step::for_next: return pass_of(link);
    case step::select: return {.is = kind::begin_selection, .to = next_clause(), .depth = depth};
    case step::case_: return {.is = kind::one_case, .to = next_clause(), .depth = depth};
    case step::case_list: return {.is = kind::case_list, .to = next_clause(), .depth = depth};
    case step::pop_and_jump_past: return {kind::jump, {link, landing::at}};
    case step::leave_clause: {
        const word last = end_of_structure(link).keyword;
        const unsigned opener = keyword_at(link_at(last));
        // For :Hold the route stays empty: this way out has none.
        return opener == hold ? ctrl_route{} : ctrl_route{kind::jump, {last, landing::at}};
    }
    case step::pop:
    case step::trap_end:
        return {.is = kind::nothing, .depth = depth, .leaves_from = depth, .ends_traps = what == step::trap_end};
    case step::trap_begin: return {.is = kind::begin_trap, .to = {link}, .depth = depth};
    case step::leave_loop:
    case step::continue_loop: break;
    default: return route_of(what, link);
    }
    const bool leaves = what == step::leave_loop, counts = keyword_at(link) == in || keyword_at(link) == in_each;
    ctrl_route route = leaves   ? ctrl_route{kind::jump, end_of_structure(link_at(link))}
                       : counts ? pass_of(link)
                                : ctrl_route{kind::jump, test_of_loop(link)};
    // :Continue in a counted loop may find no further item, and then goes on past the :EndFor.
    if (!leaves && counts) route.afterwards = {link_at(link_at(link))};
    route.depth = depth_at(link);
    // For a loop at depth 2, :Leave drops structures from 2 and so the loop itself, whereas
    // :Continue drops them from 3 and keeps it.
    route.leaves_from = route.depth + !leaves;
    route.ends_traps = true;
    return route;
}

action run(step what, word link, unsigned depth) {
    switch (what) {
    case step::refused: err_signal(err::syntax);
    case step::nothing... step::jump_past:
    case step::skip: return follow(route_of(what, link));
    case step::select_nothing:
        need_value();
        reg.right.release();
        return jump_past(link);
    case step::for_first: return ctrl_for_first(link, depth);
    case step::for_begin: return ctrl_for_begin(link, depth);
    case step::for_each_begin: return ctrl_for_each_begin(depth);
    // `link` is the :In, from which two links lead back round to the :EndFor. Without a loop at
    // this depth, control just falls through the end.
    case step::for_next:
        no_value();
        return structure_of(depth) ? ctrl_for_next(link_at(link_at(link)), depth, false) : action::act_none;
    case step::pop: end_structure(depth); return action::act_none;
    case step::pop_and_jump_past: end_structure(depth); return jump_past(link);
    case step::select: return begin_select(link, depth);
    case step::case_: return case_clause(link, depth, false);
    case step::case_list: return case_clause(link, depth, true);
    case step::leave_function:
        no_value();
        reg.right.set(pock_bool_zero());
        exec.modes.result_expected = 0;
        return si_branch();
    // Without an action the branch went nowhere, so the value is dropped and the next statement
    // follows.
    case step::go_to:
        need_value();
        exec.modes.result_expected = 0;
        PASS_ON(si_branch());
        reg.right.release();
        return action::act_none;
    case step::continue_loop: return ctrl_continue(link);
    case step::leave_loop: return end_loop(link);
    case step::trap_begin:
        need_value();
        ctrl_trap_begin(link, depth);
        return action::act_none;
    case step::trap_end:
        end_structure(depth);
        ctrl_trap_unwind(depth, true);
        return action::act_none;
    case step::leave_clause: return ctrl_leave_structure(link, depth);
    case step::hold_begin: return ctrl_hold_begin(link, depth);
    case step::hold_end: return ctrl_hold_end(depth);
    case step::with_begin: ctrl_with_begin(depth); return action::act_none;
    case step::disposable_begin:
        need_value();
        if (!ns_is_space(reg.right.value) && !reg.right->is_nested())
            err_signal(err::domain, why::array_of_refs_required);
        net_begin_disposable(reg.right);
        keep_value(reg.right, depth, disposable_size);
        // The flag follows the push, so an error on the way leaves nothing marked for disposal.
        structure_of(depth)->type |= structure_frame::disposes;
        return action::act_none;
    case step::disposable_end: ctrl_dispose(depth); return action::act_none;
    case step::with_end: end_structure(depth); return action::act_none;
    }
    err_signal(err::nonce);
}

} // namespace

// The truth of the condition in the right-argument register, which is empty afterwards. On an
// error the value stays where it is.
bool ctrl_test() {
    constexpr auto message = why::boolean_singleton_value_required;
    if (reg.right.empty()) err_signal(err::syntax, message);
    bool result;
    // Comparisons mostly give one of these two shared scalars, which can be told by identity.
    // Other values need exactly one item that reads as 0 or 1, of any rank, so a vector of one
    // will do.
    if (reg.right.value == reg.scalar_one) {
        result = true;
    } else if (reg.right.value == reg.scalar_zero) {
        result = false;
    } else {
        pock_require_array(reg.right, message);
        if (reg.right->item_count() != 1) err_signal(err::length, message);
        local_acc reader(reg.right, value_type::boolean, message);
        reader.next();
        result = reader.boolean;
    }
    reg.right.release();
    return result;
}

action ctrl_execute(unsigned code, word link, unsigned depth) {
    // A link of 0 means that the keyword has no partner. A function waiting to the right of a
    // keyword has no argument to be applied to.
    if (link == 0 || !reg.function.empty() || code >= control::count) err_signal(err::syntax);
    const aplmon_measure measure(aplmon_category::control_structure);
    PASS_ON(run(steps[code][keyword_at(link)], link, depth));
    return action::act_none;
}

// Must agree with run: a step changed in one has to be changed in the other. An empty route means
// that this keyword has no such description.
ctrl_route ctrl_route_of(word keyword) {
    const unsigned code = keyword_at(keyword);
    // These only declare or group, and don't act when the code is run, so their links don't
    // matter.
    if (code == access || code == signature || code == attribute || code == section || code == end_section)
        return {ctrl_route::kind::nothing};
    const word link = link_at(keyword);
    if (link == 0 || code >= control::count) return {};
    return route_with_structure(steps[code][keyword_at(link)], link, depth_at(keyword));
}

structure_frame* ctrl_new_structure(unsigned depth, structure_size size) {
    const auto s = static_cast<structure_frame*>(ws_alloc(words_in<slots_frame> + size.words));
    // Cleared before use, since frames are also popped before their slots have been filled; loops
    // count from the zeros as well.
    std::fill_n(s->begin(), size.words, held{});
    s->count = 1;
    s->type = frame_type(structure_frame::frame_class, depth);
    s->link = {};
    s->slots = size.slots;
    return s;
}

// Whether leaving the structure does more than free memory: it changes the space, releases tokens
// or disposes of objects.
bool ctrl_acts_when_left(const structure_frame* s) {
    return is_with(s) ||
           s->type & (structure_frame::holds_tokens | structure_frame::disposes | structure_frame::fetches);
}

// Traps lie among the localisation frames directly below the function's own, so the first frame of
// another class ends the search.
bool ctrl_has_traps(unsigned depth) {
    for (si_frame* f = function_frame()->below(); f->frame_class() == frame_kind::locals; f = f->below())
        if (is_trap(f) && trap_depth(f) >= depth) return true;
    return false;
}

void ctrl_end_traps(unsigned depth) { ctrl_trap_unwind(depth, true); }

// Works on the frame it is given and switches spaces without moving the call's names, unlike
// ctrl_pop_frame.
void ctrl_discard_structures(context_frame* f) {
    while (f->structures) discard_structure(f);
}

// Disposes of objects only: the frames stay linked, tokens stay held and the space isn't switched.
void ctrl_abandon_structures(context_frame* f) {
    for (structure_frame* s = innermost(f); s; s = s->link.as<structure_frame>()) dispose_of_contents(s);
}

void ctrl_trap_begin(word link, unsigned depth) {
    // Built before the frames are lifted, so wrong error numbers are reported while the stack is
    // still untouched.
    temp_entry value{trap_entry(link, depth)};
    reg.right.release();
    const lifted_frames function;
    si_push_local_frame(2);
    // If a name can't be localised the half-filled frame is removed again, before lifted_frames
    // puts the function back on top.
    try {
        shadow_localise_sysvar(sysvar::dmx);
        shadow_localise_sysvar(sysvar::trap);
    } catch (...) {
        si_pop_localisation_frame();
        throw;
    }
    mark_of(si_top()) |= trap_mark | link << link_shift | word(depth) << depth_shift;
    // From here on the trap is armed. This comes last, when the frame already carries the mark by
    // which it is found; what the slot held before is released with `value`.
    std::swap(*sysfn_sysvar_slot(sysvar::trap), value.value);
}

namespace {

// An error guard goes on with the expression to its right; names set since it was read are as they were.
action catch_in_direct_function(word link) {
    // Looked up on each use, because the frame is off the stack in the block below and may have
    // moved.
    const auto frame = [] { return si_top<dfn_frame>(); };
    {
        const lifted_frames function;
        const auto at_guard = [=] { return is_trap(si_top()) && trap_link(si_top()) == link; };
        // Localisation frames above the guard's were made after it was read. Popping them undoes
        // those assignments, with the error's diagnostics kept.
        while (si_top()->frame_class() == frame_kind::locals && !at_guard())
            trap_keeping_diagnostics(si_pop_localisation_frame);
        if (at_guard()) disarm_top(); // ⎕DMX stays local until the function ends
    }
    reg.code.share(frame()->code);
    pock_release(reg.name_table);
    reg.name_table = pock_share(frame()->names);
    // A resume point that was set has to name the guard's line, and not the one where the error
    // occurred.
    if (frame()->resume != 0) frame()->resume = dfn_statement_offset(frame(), dfn_line_at(frame(), link)); // its line
    const word end = link_at(link);
    const unsigned token_size = keyword_at(end) == line_end ? 6 : 4;
    // Statements are read from right to left, so the expression starts just left of the token that
    // ends it. That token takes 6 bytes at the end of a line and 4 elsewhere.
    token_pointer() = reinterpret_cast<std::uint8_t*>(reg.code.get()) + end - token_size;
    return action::act_start_line;
}

} // namespace

// Called when the trap set at this link has caught an error, with the function on top of the
// stack. Depending on what follows the :Trap, the error is either passed over or offered to the
// clauses.
action ctrl_trap_catch(word link, unsigned depth) {
    if (is_dfn(si_top())) return catch_in_direct_function(link);
    context_frame* f = function_frame();
    // A suspended function is made to run again, and the registers for its code and names are
    // filled from its frame.
    if (f->entry_type() == entry::suspended) {
        f->set_entry_type(entry::running);
        reg.code.share(f->function.as<function_object>()->code);
        pock_release(reg.name_table);
        reg.name_table = pock_share(f->source);
    }
    const unsigned next = keyword_at(link);
    const bool has_clauses = next == else_ || next == clause_end;
    leave_structures_from(depth);
    // Without clauses the structure ends at once and the trap goes entirely. With them only ⎕TRAP
    // is restored, so an error inside a clause isn't caught by the same trap, while ⎕DMX can still
    // be read there.
    ctrl_trap_unwind(depth, !has_clauses);
    if (!has_clauses) return jump_past(link);
    const held number = pock_from_int(err_number());
    temp_entry kept{number};
    // Kept as :Select keeps its value, so that the clauses :Case and :CaseList work on the error
    // number unchanged.
    keep_value(kept, depth);
    return next == else_ ? jump_past(link) : enter_clause(link);
}

// Hides the pair of link and depth that trap_entry adds: (,11) ':' (120 2) is shown as (,11) ':'.
// Other values are returned as they are, and either way the caller owns a reference.
held ctrl_trap_visible_value(held trap) {
    if (!trap->is_nested() || trap->item_count() == 0) return pock_share(trap);
    const held* entry = (*trap->items())->items();
    if (!entry[1]->is_character() || *entry[1]->data() != ':') return pock_share(trap);
    // Held in a temporary entry, and its parts reached through it anew, because the allocation
    // that follows may move the value; `entry` must not be used after this.
    temp_entry whole{pock_share(trap)};
    temp_entry visible{pock_new(element_type::nested, 1, 2)};
    for (unsigned i = 0; i < 2; ++i) visible->items()[i] = pock_share((*whole->items())->items()[i]);
    pocket* value = pock_new(element_type::nested, 1, 1);
    *value->items() = visible.give();
    return value;
}

} // namespace zalvor
