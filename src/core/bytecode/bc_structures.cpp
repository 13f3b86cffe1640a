/*
 * Runs the instructions that open, repeat, test and leave loops, selections and traps. Open loops
 * and selections form a chain of records that starts at the activation, innermost first, while
 * traps lie in a table shared by all activations. push and pop keep one emptied record aside for
 * reuse. An instruction tests its operand before it takes it out of the window, so after a
 * declined one the operand is still there, though deeper structures may already be gone. A loop or
 * case instruction first drops what a jump has left deeper in the chain.
 */
#include "core/bytecode/bc_structures.h"

#include "arrays/search/match.h"
#include "codes/handlers.h"
#include "core/bytecode/arrays/bc_short.h"
#include "core/structures/ctrl_left.h"
#include "core/structures/ctrl_loops.h"
#include "core/structures/ctrl_traps.h"

#include <ranges>

namespace zalvor {

namespace {

bc_value as_number(bc_value v) { return v.is_pocket() ? bc_number_in(v.get()) : v; } // none: it is no single one

// Goes from cheap to costly: two whole numbers compare by their bits, two characters by their
// codes, two pockets by prim_match_values. Only a mixed pair reaches the registers, where the
// dyadic handler of token::depth leaves its answer in reg.result.
bool match(bc_value x, bc_value y) {
    if (const bc_value left = as_number(x), right = as_number(y); bc_both_whole(left, right))
        return left.bits == right.bits;
    if (const std::int32_t c = bc_character_in(x), d = bc_character_in(y); c != bc_no_character && d != bc_no_character)
        return c == d;
    if (x.is_pocket() && y.is_pocket()) return prim_match_values(x.boxed(), y.boxed());
    if (x.is_pocket()) reg.left.share(x.boxed()); // before a number's pocket is made
    if (y.is_pocket()) reg.right.share(y.boxed());
    if (x.is_number()) reg.left.value = bc_box(x);
    if (y.is_number()) reg.right.value = bc_box(y);
    if (handler_table[token::depth].dyadic() != action::act_none) err_signal(err::nonce);
    bc_clear(reg.left);
    bc_clear(reg.right);
    return bc_unbox(reg.result.give()).integer() != 0;
}

structure_frame* innermost(const bc_activation* a) { return a->structures.as<structure_frame>(); }
loop_frame* loop_of(const bc_activation* a) { return a->structures.as<loop_frame>(); }

void pop(bc_activation* a) {
    // The inner exchange runs first and empties the frame's link, then the outer one makes the
    // next frame the head. The popped frame thus keeps no hold on the outer ones, whether it is
    // released or becomes the spare.
    held structure = std::exchange(a->structures, std::exchange(innermost(a)->link, held{}));
    // Somebody else still holds this record, so its slots must stay as they are and only this
    // reference goes.
    if (structure->count != 1) return pock_release(structure);
    const std::span<held> values(structure.as<structure_frame>()->begin(), structure.as<structure_frame>()->slots);
    // A spare must own nothing. Each slot is emptied before its old value is dropped, so no slot
    // ever shows a value that is already gone.
    for (held& value : values)
        if (const held old = std::exchange(value, held{}); old.is_pocket()) bc_drop(old.get());
    if (bc.spare_structure) ws_free(bc.spare_structure.get());
    bc.spare_structure = structure;
}

bool is_innermost(bc_activation* a, unsigned depth, structure_size size) { // deeper ones were left by a jump
    return bc_pop_structures(a, depth + 1) && innermost(a) && innermost(a)->depth() == depth && innermost(a)->has(size);
}

// Reuses the spare record when it has exactly as many slots as are wanted. Its type is written
// anew because the depth is part of it. The new record becomes the head, and the former head
// becomes its link.
template <class Structure> Structure* push(bc_activation* a, const bc_instruction* begun, structure_size size) {
    const unsigned depth = begun->name;
    held structure = std::exchange(bc.spare_structure, held{});
    if (structure && structure.as<structure_frame>()->slots == size.slots) {
        structure->type = frame_type(structure_frame::frame_class, depth);
    } else {
        pock_release(structure);
        structure = ctrl_new_structure(depth, size);
    }
    structure.as<structure_frame>()->set_keyword_link(begun->function);
    structure.as<structure_frame>()->link = std::exchange(a->structures, structure);
    return structure.as<Structure>();
}

// Loops.

bool is_storable_item(const pocket* array, word index) {
    return array->is_plain() || bc_is_storable(bc_value::of(array->data<held>()[index]));
}

bool is_plain_target(held name) { // and of this space: the function may have moved since the loop began
    return name->kind() == pocket_class::name && bc_is_here(name.as<symtab_entry>()) &&
           bc_takes_store(name.as<symtab_entry>());
}

// The pass gives each of so many names a value without any fuss. One name stands alone, not in a strand.
bool has_items_for(word names, const pocket* array, word index, bool of_each) {
    // Looks without storing, so that a pass can still be declined as a whole. With of_each, two
    // names need two arrays, and item `index` of both must be storable. Otherwise a single name
    // takes the item itself, and several names share out the parts of that one item.
    const held* const items = array->data<held>();
    if (of_each)
        return names > 1 && names == array->item_count() &&
               std::all_of(items, items + names, [&](held one) { return is_storable_item(one.get(), index); });
    if (names == 1) return is_storable_item(array, index);
    return array->is_nested() && bc_has_items(bc_value::of(items[index]), names);
}

void assign_names(const bc_instruction* in, const bc_activation* a) {
    const word index = loop_of(a)->index;
    const bool of_each = in->flag;
    if (bc_is_in_own_cell(in, a)) {
        bc_assign(a->window[in->own], bc_item(bc_value::of(loop_of(a)->array), index));
    } else if (!loop_of(a)->names->is_array()) {
        const bc_value item = bc_item(bc_value::of(loop_of(a)->array), index);
        bc_store(loop_of(a)->names.as<symtab_entry>(), item);
    } else {
        for (word i = 0; i < loop_of(a)->names->item_count(); ++i) {
            const held* const arrays = loop_of(a)->array->items();
            // For pass 2 and name 0, of_each takes item 2 of array 0, while the plain form takes
            // item 0 of item 2.
            const bc_value item = bc_item(bc_value::of(arrays[of_each ? i : index]), of_each ? index : i);
            bc_store(loop_of(a)->names->items()[i].as<symtab_entry>(), item);
        }
    }
    ++loop_of(a)->index; // an interrupt may have come before: the loop goes on with this item then
}

// Equal shapes let bc_begin_loop take the number of passes from the first array alone. An empty or
// simple array fails, so items[0] exists wherever it is read.
bool are_alike(const pocket* arrays) {
    if (!arrays->is_nested() || arrays->rank() != 1 || arrays->item_count() == 0) return false;
    const held* const items = arrays->data<held>();
    return std::all_of(items, items + arrays->item_count(), [&](held one) {
        return one->is_array() &&
               std::ranges::equal(std::span(one->shape(), one->rank()), std::span(items[0]->shape(), items[0]->rank()));
    });
}

// The list has no stored length: its final entry carries the mark `last`, and the span includes
// that entry.
std::span<const bc_list_item> list_of(const bc_instruction* in, const bc_activation* a) {
    const bc_list_item *const first = &a->routine->program->lists[in->list], *last = first;
    while (!last->last) ++last;
    return {first, last + 1};
}

// assign_names and bc_next_pass tell one name from several by whether this is a strand, so a
// single name must not be wrapped.
held places_of(std::span<const bc_list_item> names, const bc_activation* a) {
    if (names.size() == 1) return pock_share(bc_name(a, names[0].name));
    pocket* const strand = pock_new(element_type::nested, 1, names.size());
    std::ranges::transform(names, strand->items(),
                           [&](const bc_list_item& n) { return pock_share(bc_name(a, n.name)); });
    return strand;
}

// Selections.

bool is_among(const slot& selected, const bc_value& cases) {
    // The short form serves a scalar, and its answer counts only if it is a whole number. In all
    // other cases the items are matched one after the other, up to the first that agrees.
    if (selected->rank() == 0)
        if (const bc_value found = bc_short_dyadic(token::epsilon, bc_value::of(selected.value), cases);
            found.is_whole())
            return found.integer() != 0;
    for (word i = 0; i < cases->item_count(); ++i) {
        const temp_entry one{bc_box(bc_item(cases, i))};
        if (match(bc_value::of(selected.value), bc_value::of(one.value))) return true;
    }
    return false;
}

// Traps.

void end_traps(const bc_activation* a, unsigned depth) { // of that depth and deeper
    while (bc_latest_trap(a) && bc_latest_trap(a)->begun->name >= depth) bc_end_trap();
    if (bc_has_frame(a)) ctrl_end_traps(depth);
}

} // namespace

// When it returns false, the frame that acts is still the innermost, but those deeper than it have
// been popped. A caller that wants to keep the structure at its own depth passes depth + 1.
bool bc_pop_structures(bc_activation* a, unsigned depth) {
    for (; innermost(a) && innermost(a)->depth() >= depth; pop(a))
        if (ctrl_acts_when_left(innermost(a))) return false;
    return true;
}

bc_outcome bc_begin_loop(const bc_instruction* in, bc_activation* a) {
    const bc_value& array = a->window[in->y.cell];
    if (!array.is_pocket() || !array->is_array() || (in->flag && !are_alike(array.get()))) return bc_outcome::declined;
    // With the flag, arrays 3 4 5 and 6 7 8 give three passes for two names, not two passes.
    const word count = in->flag ? array->items()[0]->item_count() : array->item_count();
    // An empty array gets no record: the operand is finished with, and the jump skips the loop.
    if (count == 0) {
        bc_done_with(a->window, in->y);
        return bc_outcome::jumps;
    }
    const std::span<const bc_list_item> names = list_of(in, a);
    const bool in_own_cell = bc_is_in_own_cell(in, a);
    const auto takes_store = [&](const bc_list_item& n) { return in_own_cell || bc_takes_store(bc_name(a, n.name)); };
    // Popping comes last in this test because it alone changes something. Once it has succeeded,
    // nothing below declines.
    if (!std::ranges::all_of(names, takes_store) || !has_items_for(names.size(), array.get(), 0, in->flag) ||
        !bc_pop_structures(a, in->name))
        return bc_outcome::declined;
    temp_entry places{in_own_cell ? pock_share(bc_name_here(a, names[0].name)) : places_of(names, a)};
    loop_frame* const loop = push<loop_frame>(a, in, loop_frame::size);
    loop->names = places.give();
    loop->array = bc_take(a->window, in->y).boxed();
    loop->index = 0;
    loop->passes = count;
    assign_names(in, a);
    return bc_outcome::goes_on;
}

// Between two passes the program may have changed the names or left the loop, so everything is
// tested again. With three passes, index 3 ends the loop and pops its record.
bc_outcome bc_next_pass(const bc_instruction* in, bc_activation* a) {
    if (!is_innermost(a, in->name, loop_frame::size)) return bc_outcome::declined;
    const loop_frame* const loop = loop_of(a);
    if (loop->type & structure_frame::fetches) return bc_outcome::declined;
    if (loop->index >= loop->passes) {
        pop(a);
        return bc_outcome::goes_on;
    }
    if (!loop->names.is_pocket() || !ctrl_has_items_for_passes(loop, in->flag)) return bc_outcome::declined;
    const bool several = loop->names->is_nested();
    // For a single name the span covers the field `names` itself, so both forms go through the
    // same tests. A strand of fewer than two names is declined below.
    const std::span<const held> names(several ? loop->names->items() : &loop->names,
                                      several ? loop->names->item_count() : 1);
    if (several != (names.size() > 1) || !(bc_is_in_own_cell(in, a) || std::ranges::all_of(names, is_plain_target)) ||
        !has_items_for(names.size(), loop->array.get(), loop->index, in->flag))
        return bc_outcome::declined;
    assign_names(in, a);
    return bc_outcome::jumps;
}

bool bc_begin_selection(const bc_instruction* in, bc_activation* a) {
    if (!a->window[in->y.cell].is_array() || !bc_pop_structures(a, in->name)) return false;
    push<structure_frame>(a, in, structure_frame::value_size);
    // The slot is reached through innermost again, so no pointer to the record is held across the
    // boxing.
    const held value = bc_box(bc_take(a->window, in->y));
    (*innermost(a))[0] = value;
    return true;
}

bc_outcome bc_try_case(const bc_instruction* in, bc_activation* a) {
    const bc_value& cases = a->window[in->y.cell];
    if (!cases.is_array() || !is_innermost(a, in->name, structure_frame::value_size)) return bc_outcome::declined;
    const held selected = (*innermost(a))[0];
    if (!selected.is_pocket() || !selected->is_array()) return bc_outcome::declined;
    // With the flag, cases 1 2 3 hold for a selected 2. Without it they hold only if the whole
    // vector 1 2 3 was selected. A number outside a pocket has no items to go through and is
    // matched directly.
    const bool holds = in->flag && cases.is_pocket() ? is_among(temp_entry{pock_share(selected)}, cases)
                                                     : match(bc_value::of(selected), cases);
    bc_done_with(a->window, in->y);
    return holds ? bc_outcome::goes_on : bc_outcome::jumps;
}

bool bc_begin_trap(const bc_instruction* in, bc_activation* a) {
    bc_short numbers;
    // A full table, text, or a negative number declines before any older trap is ended.
    if (bc.trap_count == std::size(bc.traps) || !numbers.read(a->window[in->y.cell]) || numbers.is_text ||
        std::any_of(numbers.items, numbers.items + numbers.count, [](std::int32_t n) { return n < 0; }))
        return false;
    if (a->routine->direct && bc_has_frame(a)) return false; // its local names get frames at once, above the guard's
    end_traps(a, in->name);                                  // a jump has left them
    bc.traps[bc.trap_count++] = {a, in, bc_take(a->window, in->y), bc.bindings_top};
    return true;
}

// Declines before anything is marked if the jump would have to end a structure. Then it visits
// this activation's traps, newest first, up to the first of another owner. is_left is written
// either way, so a jump back into a trap's lines makes it count again.
bool bc_leave_by_jump(bc_activation* a, word line) {
    const auto code = bc_tokens_of(a).as<code_pocket>();
    if (ctrl_next_to_end(innermost(a), code, line)) return false;
    for (bc_trap& trap : std::span(bc.traps, bc.trap_count) | std::views::reverse) {
        if (trap.owner != a) break;
        trap.is_left = !ctrl_holds_line(code, trap.begun->function, line);
    }
    if (bc_has_frame(a)) ctrl_follow_jump(code, line);
    return true;
}

bool bc_leave_structures(const bc_instruction* in, bc_activation* a) {
    // Structures go first because only they can decline, and then the traps must still be in
    // place.
    if (!bc_pop_structures(a, in->name)) return false;
    if (!in->flag) return true;
    end_traps(a, in->function);
    return true;
}

} // namespace zalvor
