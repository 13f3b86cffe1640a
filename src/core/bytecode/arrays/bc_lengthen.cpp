#include "core/bytecode/arrays/bc_lengthen.h"

#include "arrays/select/store.h"
#include "codes/handlers.h"
#include "core/assign.h"
#include "core/bytecode/arrays/bc_changed_array.h"
#include "core/bytecode/arrays/bc_items.h"
#include "core/bytecode/arrays/bc_short.h"
#include "memory/heap/region.h"
#include "memory/tables/hashed.h"
#include "memory/values/squeeze.h"
#include "operators/op.h"

#include <cstring>

namespace zalvor {

namespace {

// In the block's last word, or in the headroom that earlier items have left behind it.
inline bool has_room_behind(pocket* vector, word added) {
    const element_type type = vector->element();
    const word room = word(vector->block_words() - words_in<pocket> - 1) * 64 >> info_of(type).log2_bits;
    const word length = vector->shape()[0] + added;
    return length <= room || pock_try_grow(vector, type, 1, length);
}

bool put_item_behind(pocket* vector, bc_value item) {
    if (!bc_may_change(vector) || vector->rank() != 1) return false;
    if (item.is_pocket() && !item->is_simple_scalar()) return false;
    const word length = vector->shape()[0];
    if (length <= 1 && (length == 0 || vector->is_numeric())) return false; // a single number has a type of its own
    if (!has_room_behind(vector, 1) || !bc_put_item(vector, length, item)) return false;
    ++vector->shape()[0];
    return true;
}

// An enclosed array or a namespace behind other items, or a vector behind one of its type.
[[gnu::noinline]] bool put_array_behind(pocket* vector, bc_value* window, bc_operand added) {
    constexpr word unusual = type_flag::mapped | type_flag::keep_type;
    const bc_value array = window[added.cell];
    const bool is_marked = vector->count == 2 && hash_array_cell_of(held(vector)); // its mark holds it, too
    if (!array.is_pocket() || vector->count != 1U + is_marked || vector->rank() != 1 || vector->type & unusual)
        return false;
    if (is_marked && !hash_array_is_data(array.boxed())) return false;
    const unsigned expected_rank = vector->is_nested() ? 0 : 1;
    const bool is_space = !array->is_array();
    if (is_space ? !vector->is_nested() : array->element() != vector->element() || array->rank() != expected_rank)
        return false;
    const element_info& info = info_of(vector->element());
    if (info.bytes == 0 || info.alignment != 1 || (!is_space && array->type & type_flag::mapped)) return false;
    const word length = vector->shape()[0], more = is_space ? 1 : array->item_count();
    if (length == 0 || more == 0) return false;
    vector->count -= is_marked;
    const bool has_room = has_room_behind(vector, more);
    vector->count += is_marked;
    if (!has_room) return false;
    if (vector->is_nested())
        vector->items()[length] = is_space ? bc_take(window, added).boxed() : bc_take_enclosed(window, added);
    else
        std::memcpy(vector->data() + length * info.bytes, array->data(), more * info.bytes);
    vector->shape()[0] += more;
    if (length == 1) vector->type &= ~type_flag::squeezed; // its item may have been in a wider type than needed
    return true;
}

inline bool put_behind(pocket* vector, bc_value* window, bc_operand added) {
    return put_item_behind(vector, window[added.cell]) || put_array_behind(vector, window, added);
}

// ¯n↓vector, if several simple items stay.
bool drop_behind(pocket* vector, bc_value amount) {
    if (!bc_may_change(vector) || vector->rank() != 1 || !amount.is_whole() || amount.integer() >= 0) return false;
    const std::int64_t left = std::int64_t(vector->shape()[0]) + amount.integer();
    if (left < 2) return false;
    vector->shape()[0] = word(left);
    vector->type &= ~type_flag::squeezed;
    pock_trim_to_headroom(vector);
    return true;
}

} // namespace

bool bc_resize_in_block(pocket* array, unsigned function, bc_value* window, bc_operand by) {
    if (function == token::down) return drop_behind(array, window[by.cell]);
    return put_behind(array, window, by);
}

// Longer ones are left to bc_resize, which gives them room for the next items. So are hashed arrays, which keep their
// tables there.
bc_value bc_resize_short(held vector, unsigned function, bc_value by) {
    const bool drops = function == token::down;
    if (vector->rank() != 1 || (!drops && vector->shape()[0] > 1)) return bc_none;
    if (vector->type & type_flag::mapped || hash_array_cell_of(vector)) return bc_none;
    const bc_value old = bc_value::of(vector);
    return drops ? bc_short_dyadic(token::down, by, old) : bc_short_dyadic(token::comma, old, by);
}

void bc_resize(slot& array, unsigned function) {
    const bool drops = function == token::down;
    if (drops ? op_drop_assign(array) : op_catenate_assign(array, function == token::table)) return;
    reg.left.share(array.value);
    if (drops) std::swap(reg.left.value, reg.right.value);
    if (handler_table[function].dyadic() != action::act_none) err_signal(err::nonce);
    array.take(reg.result);
    bc_clear(reg.left);
}

bool bc_resize_variable(const bc_instruction* in, const bc_activation* a) {
    const bc_value given = a->window[in->y.cell];
    if (in->function == token::down ? !given.is_array() : !bc_is_storable(given)) return false;
    if (bc_value& own = a->window[in->own]; bc_is_in_own_cell(in, a) && own.is_number())
        own = bc_value::of(bc_box(own));
    const bc_value value = a->window[in->y.cell]; // not before the box, which may have moved it
    pocket* const vector = bc_array_to_change(in, a);
    if (!vector) return false;
    if (bc_resize_in_block(vector, in->function, a->window, in->y)) {
        bc_done_with(a->window, in->y);
        return true;
    }
    if (bc_take_changed(in, a, bc_resize_short(vector, in->function, value))) return true;
    reg.right.value = bc_box(bc_share(value));
    bc_change_array(in, a, [&](slot& array) { bc_resize(array, in->function); });
    bc_clear(reg.right);
    bc_done_with(a->window, in->y);
    return true;
}

namespace {

// Whether a value is the variable's own array, which nobody else holds. Then it is only the variable's.
bool give_back(const bc_instruction* in, const bc_activation* a, bc_value& read) {
    constexpr word holders = 2; // the variable, and the cell that it has been read into
    if (!read.is_pocket() || read->count != holders || read->type & (type_flag::mapped | type_flag::keep_type))
        return false;
    if (!read->is_array() || read->rank() == 0 || (in->flag && !bc_is_in_own_cell(in, a)) ||
        bc_array_to_change(in, a) != read.get())
        return false;
    --std::exchange(read, bc_none)->count;
    return true;
}

// The variable's array is changed by the value. False: it is not, and has been read again.
bool change_by(const bc_instruction* in, const bc_activation* a, bc_operand value, bc_operand read,
               const auto& change) {
    bool changed = false;
    reg.right.value = bc_box(bc_share(a->window[value.cell]));
    bc_change_array(in, a, [&](slot& array) { changed = change(array); });
    bc_clear(reg.right);
    if (changed)
        bc_done_with(a->window, value);
    else
        a->window[read.cell] = bc_share(bc_value::of(held(bc_array_to_change(in, a))));
    return changed;
}

// A long queue of small numbers would move up at each step. After some moves it goes on in a type of whole words, which
// stay where they are, if the heap may grow by as much.
void widen_queue(const bc_instruction* in, slot& array, bc_value dropped) {
    using enum element_type;
    constexpr unsigned moves_at_least = 16;
    const element_type type = array->element();
    if (array->rank() != 1 || type < int8 || type > int32 || !dropped.is_whole() || dropped.integer() <= 0) return;
    if (info_of(type).bytes * word(dropped.integer()) % sizeof(word) == 0) return;
    if (++in->cached % moves_at_least != 0) return;
    if (ws_may_grow_by(word(pock_words_needed(float64, 1, array->shape()[0])))) pock_coerce_slot(array, float64);
}

} // namespace

bool bc_extend(const bc_instruction* in, const bc_activation* a) {
    const bc_value value = a->window[in->y.cell];
    if (!bc_is_storable(value) || !give_back(in, a, a->window[in->x.cell])) return false;
    if (put_behind(bc_array_to_change(in, a), a->window, in->y)) {
        bc_done_with(a->window, in->y);
        return true;
    }
    return change_by(in, a, in->y, in->x,
                     [&](slot& array) { return iass_append(array, reg.right, in->function == token::table); });
}

bool bc_change_front(const bc_instruction* in, const bc_activation* a) {
    const bc_value value = a->window[in->x.cell], read = a->window[in->y.cell];
    // A short array of numbers is copied faster than it is changed, above all where its items have to move up.
    const std::int64_t worth_it = in->function == token::down ? 1 << 7 : 1 << 11; // words
    if (!value.is_array() || !read.is_pocket() || (read->is_plain() && read->block_words() < worth_it)) return false;
    if (!give_back(in, a, a->window[in->y.cell])) return false;
    return change_by(in, a, in->x, in->y, [&](slot& array) {
        if (in->op == bc_op::short_queue) widen_queue(in, array, value);
        return in->function == token::down ? iass_drop(array, reg.right) : iass_prepend(array, reg.right);
    });
}

namespace {

// The function that runs. A tail call of it takes the place of this one.
bool is_running(held function) {
    if (!is_dfn(function)) return false;
    const auto direct = function.as<dfn_frame>();
    return direct->code == bc_tokens_of(bc.top) && direct->body == bc.top->routine->body;
}

// A long array that nobody else needs.
bool may_become_answer(bc_operand o, const bc_value* window) {
    constexpr word most_of_workspace = 8; // there may be no room for headroom behind a huge one
    const bc_value v = window[o.cell];
    return (!o.kept || o.is_last_use) && v->count == 1 && v->is_array() && v->rank() != 0 &&
           !(v->type & (type_flag::mapped | type_flag::keep_type)) && v->item_count() >= bc_long_enough &&
           word(v->block_words()) < ws_usable_bytes() / (most_of_workspace * sizeof(word));
}

} // namespace

[[gnu::noinline]] bc_value bc_change_argument(const bc_instruction* in, bc_value* window) {
    const bool drops = in->function == token::down;
    if (!drops && in->function != token::comma && in->function != token::table) return bc_none;
    const bc_operand changed = drops ? in->y : in->x, other = drops ? in->x : in->y;
    const bc_value added = window[other.cell];
    if (!may_become_answer(changed, window) || !(drops ? added.is_array() : bc_is_storable(added))) return bc_none;
    // In (⍺-1)∇⍵,⍺ the answer goes to the function in `f`. If that were another one, this call might stay while it
    // runs, and show a changed ⍵.
    if (in->f.present() && !is_running(window[in->f.cell].boxed())) return bc_none;
    bool done = !drops && put_behind(window[changed.cell].get(), window, other);
    if (!done) {
        reg.right.value = bc_box(bc_share(window[other.cell]));
        bc_lent_cell array{window[changed.cell]};
        done = drops ? iass_drop(array.value, reg.right)
                     : iass_append(array.value, reg.right, in->function == token::table);
    }
    bc_clear(reg.right);
    return done ? std::exchange(window[changed.cell], bc_none) : bc_none;
}

} // namespace zalvor
