/*
 * Carries out brackets to the right of a value, and squad, both for values and for targets of an
 * assignment. The array and the first index list come in registers, further lists as frames on the
 * stack. idx_bracket_index picks one of several ways: a property's accessors, an owner that takes
 * keys, a store done at once, a proxy that collects positions, or a plain selection. The checks
 * that choose the way read the lists where they lie; they are gathered only once the way is
 * settled, because gathering empties the stack. After that the argument frame is popped and the
 * statement goes on with the result register.
 */
#include "core/bracket.h"

#include "arrays/select/index.h"
#include "arrays/select/pick.h"
#include "arrays/select/selassi.h"
#include "arrays/select/store.h"
#include "classes/oo_props.h"
#include "codes/messages/general_messages.h"
#include "core/assign.h"
#include "core/cells/resolve.h"
#include "core/doors/external_index.h"
#include "core/parse.h"
#include "core/watch/aplmon.h"
#include "memory/values/acc.h"
#include "memory/values/fsup.h"
#include "memory/values/unshare.h"
#include "operators/op.h"
#include "operators/operands/whole_arrays.h"
#include "scalar/axis.h"
#include "spaces/doors/foreign_doors.h"
#include "spaces/doors/member_doors.h"
#include "spaces/doors/net_doors.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <numeric>

namespace zalvor {

namespace {

bool index_item_on_top() { return si_top()->frame_class() == frame_kind::index_item; }

void take_lists(index_lists& lists) {
    // The register has the list of the first axis and the top frame that of the next, so adding
    // them in this order gives lists[0] for axis 0, lists[1] for axis 1 and so on.
    lists.add().take(reg.right);
    while (index_item_on_top()) {
        lists.add().take(static_cast<index_frame*>(si_top())->item);
        si_drop_emptied_top();
    }
}

// The statement goes on with the selected value in place of the brackets.
action go_on() {
    reg.left.release();
    reg.right.release();
    si_pop_arg_frame();
    exec.modes.current_single = 1;
    // Looked at only after the pop, when the top frame is the one that was beneath the brackets'
    // own.
    if (si_top()->is(entry::dotted)) return action::act_value_ready;
    return exec_take_value();
}

// Nothing to the left of the brackets' value makes a strand with it.
bool is_whole_target(const std::uint8_t* token) { return *token == token::assign || exec_at_statement_start(token); }

// Steps over the lists without removing them. The cast isn't checked: beneath the lists there must
// be an argument frame, whose function and right argument are those of the assignment when the
// brackets are a target.
const argument_frame* frame_below_items() {
    const si_frame* frame = si_top();
    while (frame->frame_class() == frame_kind::index_item) frame = frame->below();
    return static_cast<const argument_frame*>(frame);
}

// For F.x the name is the left part of the cell, otherwise the register has it directly. The
// reference isn't counted, so whoever keeps it must share it, as store_at_once does.
held name_of_place() { // in whatever space
    const auto cell = reg.left.value.as<code_cell>();
    return reg.left->kind() == pocket_class::code_cell && cell->code.bits == cell_code::in_space ? cell->left
                                                                                                 : reg.left.value;
}

// x[i]←v, by far the most frequent, is done at once.
bool may_store_at_once() {
    // Only looks, and changes nothing, so that any other way is still open when it says no.
    const held name = name_of_place();
    if (!name.is_pocket() || name->kind() != pocket_class::name || !is_whole_target(token_pointer())) return false;
    // A list that isn't plain may hold coordinates or paths, and these need the proxy.
    if (reg.right.is_pocket() && !reg.right->is_plain()) return false;
    const auto entry = name.as<symtab_entry>();
    const argument_frame* frame = frame_below_items();
    // The function must be ← itself with no left argument: x[i]+←v has another function there and
    // takes the long way. The name must have an array already, and the value must be there and not
    // be a cell that has yet to be fetched.
    return iass_takes_plain_store(entry) && entry->value && entry->value->is_array() &&
           frame->function.bits == token::assign && frame->left.empty() && !frame->right.empty() &&
           !exec_is_cell(frame->right) && !exec.modes.function_expression && !exec.returned;
}

void store_at_once(index_lists& lists) {
    // The frame keeps its own reference to the value until go_on pops it, so this one is shared.
    temp_entry value{pock_share(frame_below_items()->right)};
    // From here the register has the name itself, for F.x too, and the slot of its value is lent
    // to the store.
    reg.left.share(name_of_place());
    lent_value array(reg.left, &reg.left.value.as<symtab_entry>()->value);
    idx_store_selected(array.value, lists, word(quad_io()), value);
}

// A single nested list holds coordinates or paths.
bool is_nested_index(index_lists& lists) {
    // With x[(1 2)(3 4)] the one list names two places, row 1 column 2 and row 3 column 4. Only
    // the first list is examined: if it is nested, a second one is a syntax error. No lists, or an
    // elided first one, is an ordinary selection.
    if (lists.size() == 0 || lists[0].empty()) return false;
    exec_resolve_cell(lists[0]);
    if (!lists[0]->is_array() || !lists[0]->is_nested()) return false;
    if (lists.size() != 1) err_signal(err::syntax);
    return true;
}

held keys_of(index_lists& lists) { // for something that isn't ours; the lists keep theirs
    held_list keys;
    for (unsigned axis = 0; axis < lists.size(); ++axis) keys.push_shared(lists[axis].value);
    return keys.finish();
}
held take_keys() {
    temp_entry keys;
    {
        // The lists end with this block. The keys outlive them because they have references of
        // their own.
        index_lists lists;
        take_lists(lists);
        keys.set(keys_of(lists));
    }
    return keys.give();
}

bool takes_keys(held value) { return ns_is_space(value) || gui_is_keyed_member(value); }

held value_of_place() { // not counted. ⎕THIS is no name
    const held place = name_of_place();
    if (place.is(pocket_class::name)) return place.as<symtab_entry>()->value;
    return ns_is_space(place) ? place : held{};
}

// x[i]←v and F.x[i]←v where x, or what it fetches, is an object.
bool place_takes_keys() {
    const held value = value_of_place();
    return takes_keys(value) || (exec_is_cell(value) && value->subtype() == indirect::net_member);
}

} // namespace

void idx_select_values(index_lists& lists) {
    // The keys are shared from the lists, so if the object declines, the lists are still whole for
    // the selection below.
    if (takes_keys(reg.left.value) && idx_index_object(temp_entry{keys_of(lists)})) return;
    pock_require_array(reg.left);
    const word origin = word(quad_io());
    if (!is_nested_index(lists)) return idx_select(lists, origin);
    // idx_choose_or_reach gets its index in the right register, not as a list.
    reg.right.take(lists[0]);
    idx_choose_or_reach(origin);
}

namespace {

// Single positions along some axes, and all along the others.
bool select_cell_evenly(index_lists& lists, word origin) {
    // Needs no list of positions. With a matrix of shape 3 4 and x[2;] at origin 1, at[0] becomes
    // 1, axis 0 is dropped, and one axis of length 4 remains. False leaves the proxy to the
    // general way.
    even_places places;
    if (!selassi_lies_evenly(reg.left, places) || lists.size() != places.rank || places.rank == 0) return false;
    // An elided list keeps its axis whole; a given one must be a simple scalar, as even a vector
    // of one item would keep an axis.
    for (unsigned i = 0; i < lists.size(); ++i)
        if (!lists[i].empty() && !(lists[i].is_pocket() && lists[i]->is_simple_scalar())) return false;
    word at[max_rank];
    // All positions are found before any axis is dropped, so each is checked against its length in
    // the full shape.
    for (unsigned i = 0; i < lists.size(); ++i)
        if (!lists[i].empty()) at[i] = idx_single_position(lists[i], origin, places.shape[i]);
    // From the last axis down, so that dropping one doesn't renumber those still to be dropped.
    for (unsigned i = lists.size(); i-- != 0;)
        if (!lists[i].empty()) places.drop_axis(i, at[i]);
    selassi_keep_even(reg.left, places);
    reg.result.take(reg.left);
    return true;
}

} // namespace

void idx_select_places(index_lists& lists) {
    const word origin = word(quad_io());
    if (select_cell_evenly(lists, origin)) return;
    selassi_list_places(reg.left);
    // Its positions are about to be replaced, which another holder of the same proxy must not see.
    pock_unshare(reg.left);
    temp_entry proxy;
    proxy.take(reg.left);
    const auto parts = [&] { return proxy.value.as<selassi_proxy>(); };
    const bool selected = !parts()->positions.empty();
    // The first selection works on the shape of the value and makes positions. A later one selects
    // among those: if the positions so far are three, a further [2] keeps the second of them.
    reg.left.share(selected ? parts()->positions : parts()->value);
    pock_require_array(reg.left);
    if (is_nested_index(lists)) {
        reg.right.take(lists[0]);
        selected ? idx_choose_or_reach_selected(proxy, origin) : idx_choose_or_reach_places(origin);
    } else {
        selected ? idx_select(lists, origin) : idx_positions(lists, origin);
    }
    // The new positions are in the proxy before the old ones are released, so it doesn't point to
    // something released in between.
    held old = std::exchange(parts()->positions, reg.result.give());
    pock_release(old);
    reg.result.take(proxy);
}

namespace {

// Whether the token before a value may make a strand with it, which the brackets would then be for.
bool strand_may_begin_at(const std::uint8_t* token) {
    // Works from the token alone, without running anything. A name may belong to a strand unless
    // it is a function that needs arguments: a niladic one gives a value.
    if (*token >= token::first_name) {
        const symtab_entry* const name = exec_name_entry(*token - token::first_name);
        const bool niladic =
            is_tfn(name->value) && !(name->value.as<function_object>()->header_flags() & header::right);
        return name->classified() != name_class::function || niladic;
    }
    switch (token_properties[*token].kind) {
    case segment_kind::primitive:
    case segment_kind::slash:
    case segment_kind::monadic_operator:
    case segment_kind::system_function:
    case segment_kind::open_parenthesis:
    case segment_kind::open_bracket: return false;
    default: break;
    }
    using namespace zalvor::token;
    // These are excluded by token, whatever the switch makes of their kind.
    constexpr std::uint8_t between_values[] = {semicolon,      jot,           over,   at, stencil,
                                               power_operator, rank_operator, variant};
    return !is_whole_target(token) && std::ranges::count(between_values, *token) == 0;
}

// In x[i]+←v the function in the frame is derived by ← from +, and + is the left part of that
// cell. For a plain ← nothing is derived, and the answer is false.
bool modifies_by_scalar_function(held assignment) {
    const code_cell* const modified = op_derived_by(assignment, token::assign);
    return modified && op_is_scalar_dyadic(exec_unwrapped(modified->left));
}

// Each item that the brackets select from a numbered property is then fetched or assigned by itself. Not so in a
// strand, by paths, or where a modified assignment may meet an item twice or open it.
bool selects_single_items() {
    const bool target = exec.modes.target, modifies = target && frame_below_items()->function.bits != token::assign;
    if (modifies && !modifies_by_scalar_function(frame_below_items()->function)) return false;
    // An elided list suits. For a modified assignment each given list must be a scalar: p[1 1]+←5
    // would meet item 1 twice.
    const auto suits = [=](held list) { return !list || (list->is_plain() && (!modifies || list->rank() == 0)); };
    // The frames are only read, since the brackets need them again if the answer is no.
    for (const si_frame* frame = si_top(); frame->frame_class() == frame_kind::index_item; frame = frame->below())
        if (!suits(static_cast<const index_frame*>(frame)->item)) return false;
    if (!suits(reg.right.value)) return false;
    return target ? is_whole_target(token_pointer()) : !strand_may_begin_at(token_pointer());
}

// The result stands for a value that lies elsewhere, which goes on in place of the brackets.
action go_on_with_cell() {
    // Noted before the pop, and put back only if no function is waiting in its register.
    const word brackets = exec.statement_offset;
    si_pop_arg_frame();
    if (reg.function.empty()) exec.statement_offset = brackets; // where an error of its owner is shown
    PASS_ON(exec_resolve_register(reg.result, action::act_value_ready));
    return action::act_value_ready;
}

action index_by_accessors() {
    held_list keys;
    {
        index_lists lists;
        take_lists(lists);
        // Moves the lists into the keys, so they are empty when they end.
        for (unsigned axis = 0; axis < lists.size(); ++axis) keys.push(lists[axis]);
    }
    reg.result.set(oo_bracket_access(reg.left, keys, exec.modes.target));
    reg.left.release();
    return go_on_with_cell();
}

// An index of paths, which lead into the items.
bool reaches_inside() {
    // The items of (1 2)(3 4) are plain, so these are coordinates and the answer is false. In ⊂(1
    // 2)3 the one item is itself nested, a path, and the answer is true.
    const held index = reg.right.value;
    if (!index || !index->is_nested()) return false;
    return !std::all_of(index->items(), index->items() + index->item_count(),
                        [](held item) { return item->is_plain(); });
}

// Unless its accessors take the indexes, its value is fetched and meets the brackets again.
action index_property(const property_cell* property) {
    reg.left.share(property);
    if (oo_is_keyed_property(reg.left.value) || (oo_is_numbered_property(reg.left.value) && selects_single_items()))
        return index_by_accessors();
    reg.result.take(reg.left);
    // The same action is given to the calls below and returned after them, so the brackets are
    // resumed alike whether the value comes at once or later.
    constexpr action again = action::act_resume_result_value;
    if (exec.modes.target)
        PASS_ON(oo_stage_property(again));
    else
        PASS_ON(reaches_inside() ? exec_resolve_register(reg.result, again) : oo_fetch_with_cells(reg.result, again));
    return again;
}

// The owner is asked where it can wait.
action index_object() {
    // The owner leaves the register first and is held here while the keys are gathered and its
    // place is made.
    temp_entry owner;
    owner.take(reg.left);
    temp_entry keys{take_keys()};
    reg.result.set(idx_external_place(owner, keys));
    return go_on_with_cell();
}

// The keys are taken only once the owner is known to want them, so after false the lists are still
// on the stack for the proxy's way.
bool take_external_place() { // false: it is an array after all
    temp_entry owner{pock_share(value_of_place())};
    if (!takes_keys(owner.value)) exec_resolve_cell(owner);
    if (!takes_keys(owner.value)) return false;
    temp_entry keys{take_keys()}, place{idx_external_place(owner, keys)};
    reg.result.set(oo_under_a_name(place));
    reg.left.release();
    si_pop_arg_frame();
    return true;
}

// An instance stands for its default property.
action fetch_default_property() {
    // With no default property the right argument stays as it is and the caller simply continues.
    const property_cell* const property = oo_find_default_property(reg.right.value);
    if (!property) return action::act_none;
    reg.right.share(property);
    return oo_fetch_with_cells(reg.right, action::act_apply_then_resume);
}

} // namespace

action idx_bracket_index() {
    if (reg.left.empty()) err_signal(err::syntax);
    if (reg.left.is_pocket() && !reg.left->is_array())
        if (const property_cell* const property = oo_indexed_property(reg.left.value, exec.modes.target)) [[unlikely]]
            return index_property(property);
    if (!exec.modes.target && takes_keys(reg.left.value) && net_takes_keys(reg.left.value)) [[unlikely]]
        return index_object();
    // The quick store is tried before the question about objects, which the commonest assignments
    // thus skip.
    const bool target = exec.modes.target, at_once = target && may_store_at_once();
    if (target && !at_once && place_takes_keys()) [[unlikely]]
        if (take_external_place()) return action::act_value_ready;
    // If the place turned out to be an array after all, control arrives here too.
    if (target && !at_once) selassi_take_place(reg.left);
    {
        // The measure and the lists end with this block, before go_on pops the frame and takes up
        // the rest of the statement.
        const aplmon_measure measure(aplmon_category::indexing);
        index_lists lists;
        take_lists(lists);
        if (at_once)
            store_at_once(lists);
        else if (target)
            idx_select_places(lists);
        else
            idx_select_values(lists);
    }
    // Tells ← that nothing is left to store.
    if (at_once) reg.result.value = iass_already_stored;
    return go_on();
}

namespace {

// One list for each axis: those of the left argument stand for the first axes, or for the axes given in brackets.
void read_squad_lists(index_lists& lists, unsigned rank) {
    // Marks an axis that the left argument doesn't mention. With 2 5⌷[3 1]A and A of rank 3,
    // item_of becomes 1, whole, 0, which selects as A[5;;2] does.
    constexpr unsigned whole = ~0u;
    unsigned item_of[max_rank];
    std::fill_n(item_of, rank, whole);
    const word count = reg.left->item_count();
    if (reg.axis) {
        unsigned axes[max_rank];
        // Once the counts agree, every axes[i] read below has been filled in.
        if (op_axis_list(axes, rank) != count) err_signal(err::length, why::invalid_axis);
        for (unsigned i = unsigned(count); i-- != 0;) {
            if (item_of[axes[i]] != whole) err_signal(err::domain, why::repeated_axis);
            item_of[axes[i]] = i;
        }
    } else {
        // Fewer items than axes are allowed: 2⌷M selects as M[2;] does.
        if (count > rank) err_signal(err::length);
        std::iota(item_of, item_of + count, 0u);
    }
    for (unsigned axis = 0; axis < rank; ++axis) {
        temp_entry& list = lists.add();
        if (item_of[axis] != whole) list.set(pock_item_at(reg.left, item_of[axis]));
    }
}

} // namespace

action idx_squad() {
    // Comes before anything is read from the right argument, which the fetch may replace.
    PASS_ON(fetch_default_property());
    const bool places = selassi_is_proxy(reg.right);
    if (!places && !reg.right->is_array()) err_signal(ns_is_space(reg.right.value) ? err::domain : err::syntax);
    if (reg.left->rank() > 1) err_signal(err::rank);
    const unsigned rank = (places ? selassi_shape(reg.right) : array_shape(reg.right.value)).rank;
    index_lists lists;
    read_squad_lists(lists, rank);
    // Tested after the lists are read, so a scalar with a left argument that isn't empty has
    // already been refused.
    if (rank == 0) return idx_materialise();
    // The lists have their own items by now, so the left argument's register is free for the
    // array, where the selection looks for it.
    reg.left.take(reg.right);
    if (places)
        idx_select_places(lists);
    else
        idx_select(lists, word(quad_io()));
    return action::act_none;
}

action idx_materialise() {
    PASS_ON(fetch_default_property());
    // A proxy goes on as a target, so it must have its positions even though nothing was selected.
    if (selassi_is_proxy(reg.right)) selassi_need_positions(reg.right);
    reg.result.take(reg.right);
    return action::act_none;
}

} // namespace zalvor
