/*
 * Runs loops by means of a frame that keeps the source, the names, the index of the next item and
 * the number of passes. The frame is pushed once the source is known and gets its names
 * afterwards, before the first assignment. Each pass then takes the item at the index, moves the
 * index on and assigns, until the index reaches the passes or the source gives nothing more; then
 * the frame is popped. A source whose items are fetched starts with no passes, and each arrival
 * adds one before the same keyword runs again.
 */
#include "core/structures/ctrl_loops.h"

#include "classes/oo_props.h"
#include "core/assign.h"
#include "core/exec.h"
#include "core/statements.h"
#include "core/structures/ctrl_frames.h"
#include "core/structures/ctrl_jumps.h"
#include "core/structures/ctrl_statement.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "spaces/doors/foreign_doors.h"
#include "spaces/doors/net_doors.h"
#include "spaces/levels.h"
#include "spaces/space.h"

#include <optional>

namespace zalvor {

namespace {

using enum control::keyword;
using control::clause_end;

// May be null, when a jump has led past the place where the frame is pushed; ctrl_for_next and
// ctrl_for_first test for that.
loop_frame* loop_of(unsigned depth) { return static_cast<loop_frame*>(ctrl_structure_of(depth, loop_frame::size)); }

// Code is read towards lower addresses, so adding the token's size steps back to the keyword,
// which then runs a second time.
action read_keyword_again() {
    token_pointer() += control_token_size;
    return action::act_next_token;
}

// Puts passes above index, so await_item doesn't wait again when the keyword is repeated.
action item_is_there() {
    ++function_frame()->structures.as<loop_frame>()->passes;
    return read_keyword_again();
}

// The next item of a source may have to be waited for.
action await_item(unsigned depth) {
    const loop_frame* const loop = loop_of(depth);
    // Equal counts mean that the items announced so far have been taken: with index 2 and passes 2
    // it waits, with passes 3 the third item is ready.
    const bool waits = loop && loop->type & structure_frame::fetches && loop->index == loop->passes;
    return waits ? net_await_item(loop->array, item_is_there) : action::act_none;
}

void begin_loop(word link, unsigned depth, word count) { // over the array in reg.right
    const auto loop = static_cast<loop_frame*>(ctrl_push_frame(link, depth, loop_frame::size));
    loop->passes = count;
    loop->array = reg.right.give();
}

// From (1 2 3)(4 5 6) and index 1 it makes the row 2 5.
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

void assign_plain(symtab_entry* name, held value) {
    // The old value is released last, when the name already has its new one.
    std::swap(name->value, value);
    name->classify(name_class::variable);
    pock_release(value);
}

// The function may have moved to another space since the loop began. The names of a class are where their level is.
bool is_of_other_space(held name) {
    return name->kind() == pocket_class::name && name.as<symtab_entry>()->classified() != name_class::system &&
           name.as<symtab_entry>()->owner != reg.current_table.as<symtab_entry>()->owner &&
           !(ns_current_space()->flags & space_flag::has_members);
}

void rebind_name(slot& name) { name.share(ns_resolve_alias(ns_rebind_entry(name.value.as<symtab_entry>()))); }

// Takes one name or a list of them. The list is unshared before an entry is exchanged, so the
// names kept in the loop's frame stay as they were, and the next pass starts from them again.
void rebind_names(slot& names) {
    if (is_of_other_space(names.value)) return rebind_name(names);
    for (word i = 0; names->is_nested() && i < names->item_count(); ++i) {
        if (!is_of_other_space(names->items()[i])) continue;
        temp_entry name{pock_share(names->items()[i])};
        rebind_name(name);
        pock_unshare(names);
        std::swap(names->items()[i], name.value);
    }
}

// False when the loop is over.
bool ctrl_for_assign_next(unsigned depth, bool of_each) {
    const loop_frame* const loop = loop_of(depth);
    if (loop->names.empty()) return false; // they were at fault, and a jump has led into the loop
    if (loop->index >= loop->passes) return false;
    temp_entry item;
    if (loop->type & structure_frame::fetches) {
        if (!net_take_item(item)) return false;
    } else if (!ctrl_has_items_for_passes(loop, of_each)) {
        err_signal(err::index);
    } else if (of_each) {
        item.value = next_of_each(loop);
    } else {
        temp_entry array{pock_share(loop->array)};
        item.value = pock_item_at(array, loop->index);
    }
    // Moves on before the assignment. If that fails, the item counts as taken, unless
    // assign_next_at puts the index back.
    ++loop_of(depth)->index;
    const held names = loop_of(depth)->names;
    // The short way, for an array that goes to a single name of the current space: it needs
    // neither the registers nor idx_indexed_assign.
    if (names->kind() == pocket_class::name && item->is_array()) {
        const auto entry = names.as<symtab_entry>();
        if (iass_takes_plain_store(entry) && entry->owner == reg.current_table.as<symtab_entry>()->owner) {
            assign_plain(entry, item.give());
            return true;
        }
    }
    reg.left.share(names);
    rebind_names(reg.left);
    oo_property_for_check(reg.left.value);
    reg.right.take(item);
    exec.modes.result_expected = 0;
    // The assignment has to be complete on return, since the registers are released right after it
    // and the pass goes on.
    if (idx_indexed_assign() != action::act_none) err_signal(err::nonce);
    reg.left.release();
    reg.right.release();
    reg.result.release();
    return true;
}

// The arrays in reg.right are alike. Collections of .NET may be longer, and where one is shorter it ends the loop.
word passes_over_each() {
    const word count = reg.right->item_count();
    const pocket* first = nullptr;
    for (word i = 0; i < count; ++i) {
        const pocket* const item = reg.right->items()[i].get();
        if (!item->is_array()) continue;
        if (!first) first = item;
        if (item->rank() != first->rank()) err_signal(err::rank);
        if (!std::equal(item->shape(), item->shape() + item->rank(), first->shape())) err_signal(err::length);
    }
    // Without any array there is no limit yet, so the largest number stands in until the first
    // collection sets one. Arrays of 5 items beside a collection of 3 give 3 passes.
    word passes = first ? first->item_count() : ~word();
    for (word i = 0; i < count; ++i) {
        temp_entry items{pock_share(reg.right->items()[i])};
        if (items->is_array()) continue;
        if (!net_collect_items(items, passes)) err_signal(err::domain);
        passes = std::min(passes, items->item_count());
        pock_unshare(reg.right);
        std::swap(reg.right->items()[i], items.value);
    }
    return passes;
}

bool runs_over_each(word end_for) { return keyword_at(link_at(end_for)) == in_each; }

// What a loop runs over is said where it begins, so that is the line at fault when a later item doesn't suit.
bool assign_next_at(word end_for, unsigned depth) {
    const temp_entry loop{pock_share(loop_of(depth))}; // what is broken off may leave frames above the call's
    const word index = loop.value.as<loop_frame>()->index;
    std::optional<ws_uninterrupted> whole;
    if (loop->type & structure_frame::fetches) whole.emplace(); // such an item comes only once
    try {
        return ctrl_for_assign_next(depth, runs_over_each(end_for));
    } catch (const apl_error& error) {
        // If the index went from 2 to 3 before the interrupt, it becomes 2 again, and the same
        // item is assigned on resumption.
        if (err_is_interrupt(error.number)) { // the loop goes on from here, with this item
            loop.value.as<loop_frame>()->index = index;
            throw;
        }
        // From :EndFor by way of :In to :For, whose statement and line are then reported.
        const word opener = link_at(link_at(end_for));
        exec.statement_offset = opener + 1;
        if (reg.code->kind() == pocket_class::code)
            function_frame()->line = exec_line_of_offset(reg.code.value.as<code_pocket>(), opener);
        throw;
    }
}

} // namespace

// A plain loop needs exactly as many items as passes. With :InEach more will do, since a shorter
// collection may have lowered the passes below the length of the arrays.
bool ctrl_has_items_for_passes(const loop_frame* loop, bool of_each) {
    const pocket* const array = loop->array.get();
    if (!of_each) return array->item_count() == loop->passes;
    return array->is_nested() && std::all_of(array->items(), array->items() + array->item_count(), [&](held one) {
               return one->is_array() && one->item_count() >= loop->passes;
           });
}

action ctrl_for_begin(word link, unsigned depth) {
    need_value();
    if (!reg.right->is_array() && net_open_items(reg.right)) {
        // No passes yet: item_is_there counts them as the items arrive.
        begin_loop(link, depth, 0);
        loop_of(depth)->type |= structure_frame::fetches;
        return action::act_none;
    }
    if (!reg.right->is_array()) prim_net_object_to_array(reg.right);
    // It is wrapped as a scalar with one item, which gives a single pass.
    if (!reg.right->is_array()) { // a space stands for itself
        pocket* alone = pock_new(element_type::nested, 0, 1);
        *alone->items() = reg.right.give();
        reg.right.set(alone);
    }
    const word count = reg.right->item_count();
    // No frame is pushed and :For isn't reached, so the names keep their values.
    if (count == 0) {
        reg.right.release();
        return ctrl_jump_past(link_at(link));
    }
    begin_loop(link, depth, count);
    return action::act_none;
}

action ctrl_for_each_begin(word link, unsigned depth) {
    need_value();
    if (!reg.right->is_array()) err_signal(err::domain);
    if (reg.right->rank() > 1) err_signal(err::rank);
    if (reg.right->item_count() == 0) err_signal(err::length);
    pock_to_nested(reg.right);
    // A scalar becomes a vector of one item. The item gets a share of its own first, because
    // replacing reg.right lets go of the scalar that held it.
    if (reg.right->rank() == 0) {
        const held only = pock_share(*reg.right->items());
        temp_entry kept{only};
        pocket* vector = pock_new(element_type::nested, 1, 1);
        *vector->items() = kept.give();
        reg.right.set(vector);
    }
    // This may be 0, when a collection is empty. The loop begins all the same, and ctrl_for_next
    // ends it on entering.
    const word count = passes_over_each();
    begin_loop(link, depth, count);
    return action::act_none;
}

action ctrl_for_next(word end_for, unsigned depth, bool entering) {
    if (!loop_of(depth)) return action::act_none; // a jump has led into it
    PASS_ON(await_item(depth));
    // On entering, control is still at :For and has to jump over the body. Otherwise the next
    // statement simply follows.
    if (!assign_next_at(end_for, depth)) {
        ctrl_pop_frame();
        return entering ? ctrl_jump_past(end_for) : action::act_none;
    }
    // Two links from :EndFor lead to :For; the body begins behind it.
    return entering ? action::act_none : ctrl_jump_past(link_at(link_at(end_for)));
}

action ctrl_for_first(word end_for, unsigned depth) {
    need_value();
    // Must come before the names are taken from reg.right: if there is a wait, this keyword runs
    // again and needs them there.
    PASS_ON(await_item(depth));
    loop_frame* const loop = loop_of(depth);
    const pocket_class kind = reg.right->kind();
    if (!loop || (kind != pocket_class::name && kind != pocket_class::nested && kind != pocket_class::code_cell))
        err_signal(err::syntax);
    loop->names = reg.right.give();
    return ctrl_for_next(end_for, depth, true);
}

} // namespace zalvor
