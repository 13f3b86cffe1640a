#include "core/bytecode/arrays/bc_assign_items.h"

#include "arrays/mixed.h"
#include "arrays/select/store.h"
#include "core/assign.h"
#include "core/bracket.h"
#include "core/bytecode/arrays/bc_changed_array.h"
#include "core/bytecode/arrays/bc_index.h"
#include "core/bytecode/arrays/bc_items.h"
#include "core/bytecode/arrays/bc_known_errors.h"
#include "core/bytecode/arrays/bc_lengthen.h"
#include "core/bytecode/arrays/bc_short.h"
#include "memory/values/unshare.h"
#include "scalar/scal.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

bool are_simple(const bc_list_item* index, const bc_value* window) {
    for (;; ++index) {
        if (const bc_value i = bc_peek(window, *index); i.is_pocket() && !i->is_plain()) return false;
        if (index->last) return true;
    }
}

// None: there is an array, or a character.
bc_value number_at(const pocket* array, word position) {
    if (!array->is_nested()) return bc_number_at(array, array->data(), position);
    const held item = array->items()[position];
    return item.is_pocket() ? bc_number_in(item.get()) : bc_none;
}

// A few whole numbers at a few places of a vector, or what a function makes of the old ones and these: one after the
// other, since a place may come twice. False: it has not been touched.
bool put_numbers(pocket* vector, unsigned function, bc_value indices, bc_value values) {
    if (function != 0 && bc.decimal) return false;
    bc_short places, numbers;
    bc_value made[bc_short::most];
    const auto latest = [&](word i) {
        for (word earlier = i; earlier-- > 0;)
            if (places.items[earlier] == places.items[i]) return made[earlier];
        return bc_number_at(vector, vector->data(), word(places.items[i] - bc.origin));
    };
    if (vector->rank() != 1 || !places.read(indices) || !numbers.read(values) || places.is_text || numbers.is_text ||
        (!numbers.is_scalar && (places.is_scalar || places.count != numbers.count)))
        return false;
    const element_type type = vector->element();
    if (type < element_type::int8 || type > element_type::float64) return false;
    for (word i = 0; i < places.count; ++i) {
        const bc_value number = bc_value::whole(numbers.items[numbers.is_scalar ? 0 : i]);
        if (word(std::int64_t(places.items[i]) - bc.origin) >= vector->shape()[0]) return false;
        made[i] = function == 0 ? number : bc_dyadic_scalar(function, latest(i), number);
        if (made[i].empty() || bc_type_of(made[i]) > type) return false;
    }
    for (word i = 0; i < places.count; ++i) bc_put_number(vector, word(places.items[i] - bc.origin), made[i]);
    return true;
}

bool ascends(const pocket* list) {
    if (!list->is_plain() || list->rank() != 1) return false;
    const auto item = [=](word i) { return bc_number_at(list, list->data(), i); };
    for (word i = 0; i < list->shape()[0]; ++i)
        if (!item(i).is_whole() || (i != 0 && item(i).integer() <= item(i - 1).integer())) return false;
    return true;
}

// No place comes twice.
bool are_distinct(const bc_list_item* index, const bc_value* window) {
    for (;; ++index) {
        if (const bc_value i = bc_peek(window, *index); i.is_pocket() && !ascends(i.get())) return false;
        if (index->last) return true;
    }
}

// x[i;]f←v. Whatever is wrong with it is left to the token executor, which knows where to show it: so nothing is given
// away before the end.
bool modify_selected(const bc_instruction* in, const bc_activation* a, const bc_list_item* index) {
    bc_value* const window = a->window;
    temp_entry value{bc_box(bc_share(window[in->y.cell]))};
    index_lists lists;
    for (const bc_list_item* i = index;; ++i) {
        lists.add().value = bc_box(bc_share(bc_peek(window, *i)));
        if (i->last) break;
    }
    bool conforms = false;
    bc_change_array(in, a, [&](slot& changed) {
        reg.left.share(changed.value);
        idx_select(lists, bc.origin);
        reg.left.take(reg.result);
        conforms = value->rank() == 0 || std::equal(value->shape(), value->shape() + value->rank(), reg.left->shape(),
                                                    reg.left->shape() + reg.left->rank());
        if (!conforms) return;
        reg.right.take(value);
        static_cast<void>(scal_dyadic(in->function)); // of plain arrays
        value.take(reg.result);
        idx_store_selected(changed, lists, bc.origin, value);
    });
    bc_clear(reg.left);
    bc_clear(reg.right);
    if (!conforms) return false;
    bc_done_with(window, in->y);
    do bc_done_with(window, index->operand);
    while (!index++->last);
    return true;
}

} // namespace

// The first way that fits is taken, from the quickest on: one item in its place; one item in an array that must be
// copied or widened; a few numbers in a vector; what bc_store_selected can do; whole selections, as x[i;]←v.
bool bc_store_item(const bc_instruction* in, const bc_activation* a) {
    pocket* const array = bc_array_to_change(in, a);
    if (!array) return false;
    bc_value* const window = a->window;
    const bc_list_item* const indices = &a->routine->program->lists[in->list];
    bc_value value = window[in->y.cell];
    const bool in_place = bc_may_change(array), in_copy = !in->flag && !(array->type & type_flag::mapped);
    if (word position; (in_place || in_copy) && bc_position_of(array, indices, window, position)) {
        if (in->function != 0) {
            const bc_value old = number_at(array, position);
            value =
                old.empty() || !value.is_number() || bc.decimal ? bc_none : bc_dyadic_scalar(in->function, old, value);
        }
        if (in_place && bc_put_item(array, position, value)) {
            array->type &= ~type_flag::squeezed;
            bc_done_with(window, in->y);
            return true;
        }
        const bool is_single = value.is_number() || bc_is_space(value) || (value.is_array() && value->rank() == 0);
        if (in_copy && is_single) { // others hold the array, it needs another type, or it holds arrays
            temp_entry scalar{bc_box(bc_share(value))};
            prim_enclose_ref_in_slot(scalar);
            bc_change_array(in, a, [&](slot& changed) { iass_store_one(changed, position, scalar); });
            bc_done_with(window, in->y);
            return true;
        }
    } else if (in->function != token::comma && !in->flag && indices->last && bc_may_change(array) &&
               put_numbers(array, in->function, bc_peek(window, *indices), value)) {
        array->type &= ~type_flag::squeezed;
        bc_done_with(window, in->y);
        bc_done_with(window, indices->operand);
        return true;
    }
    const bool modifies_nested = in->function != 0 && array->is_nested();
    if (in->flag || in->function == token::comma || modifies_nested || !are_simple(indices, window))
        return bc_store_selected(in, a);
    if (!value.is_array() || bc_known_error(in)) return false;
    if (in->function != 0) {
        const bool are_plain = array->is_plain() && (value.is_number() || value->is_plain());
        return are_plain && bc_begins_again(in, a) && are_distinct(indices, window) && modify_selected(in, a, indices);
    }
    temp_entry stored{bc_box(bc_take(window, in->y))};
    index_lists lists;
    bc_take_lists(lists, indices, window);
    bc_change_array(in, a, [&](slot& changed) { idx_store_selected(changed, lists, bc.origin, stored); });
    return true;
}

namespace {

// The way to an item as the store's routines take it: a position in each array, counted from 1.
struct item_path {
    std::int64_t steps[bc_short::most];
    word count = 0;
};

// The whole numbers that say where an item is: a list of them, a vector or, in brackets, an enclosed one.
bool read_places(const bc_list_item* item, const bc_value* window, bool in_brackets, bc_short& places) {
    if (const bc_value only = bc_peek(window, *item); item->last && only.is_pocket()) {
        const bool is_enclosed = only->is_array() && only->is_nested() && only->rank() == 0;
        if (!only->is_array() || is_enclosed != in_brackets) return false;
        return places.read(in_brackets ? bc_value::of(only->items()[0]) : only) && !places.is_text;
    }
    do {
        const bc_value number = bc_peek(window, *item);
        if (!number.is_whole() || places.count == bc_short::most) return false;
        places.items[places.count++] = std::int32_t(number.integer());
    } while (!item++->last);
    return true;
}

bool find_indexed(const pocket* array, const bc_short& places, item_path& path) {
    if (places.count == 0 || places.count != array->rank()) return false;
    word position = 0;
    for (word axis = 0; axis < places.count; ++axis) {
        const word length = array->shape()[axis], i = word(std::int64_t(places.items[axis]) - bc.origin);
        if (i >= length) return false;
        position = position * length + i;
    }
    path.steps[path.count++] = std::int64_t(position) + 1;
    return true;
}

bool find_picked(const pocket* array, const bc_short& places, item_path& path) {
    for (word step = 0; step < places.count; ++step) {
        const word i = word(std::int64_t(places.items[step]) - bc.origin);
        if (!array->is_array() || array->rank() != 1 || i >= array->shape()[0]) return false;
        path.steps[path.count++] = std::int64_t(i) + 1;
        if (step + 1 == places.count) return true;
        if (!array->is_nested()) return false;
        array = array->items()[i].get();
    }
    return false;
}

// What a function makes of an item and the value; none: it takes more than a look.
bc_value modified_item(const pocket* array, const item_path& path, unsigned function, bc_value value) {
    for (word step = 0; step + 1 != path.count; ++step) array = array->items()[path.steps[step] - 1].get();
    const word position = word(path.steps[path.count - 1] - 1);
    const bc_value old = number_at(array, position);
    if (old.is_number() && value.is_number()) return bc_dyadic_scalar(function, old, value);
    if (!array->is_nested()) return bc_none;
    return bc_short_scalar_function(function, bc_value::of(array->items()[position]), value);
}

// The array that the path ends in, if nobody else holds that or one on the way; otherwise null.
pocket* own_array_of(pocket* array, const item_path& path) {
    for (word step = 0;; array = array->items()[path.steps[step++] - 1].get()) {
        if (array->count != 1 || array->type & (type_flag::mapped | type_flag::keep_type)) return nullptr;
        if (step + 1 == path.count) return array;
    }
}

// The commonest picks: the array stays of its kind.
bool store_picked(pocket* array, word position, bc_value value) {
    if (array->is_plain()) {
        array->type &= ~type_flag::squeezed;
        return bc_put_item(array, position, value);
    }
    held& item = array->items()[position];
    const bool replaces_number = item->is_simple_scalar() && item->is_numeric();
    if (value.is_number() ? !replaces_number : value->rank() == 0) return false;
    const held boxed = value.is_number() ? bc_box_at_hand(value) : bc_share(value).boxed();
    if (boxed.empty()) return false;
    held old = std::exchange(item, boxed);
    pock_release(old);
    return true;
}

bool resize_picked(const bc_instruction* in, const bc_activation* a, const item_path& path) {
    const auto item = [&] {
        return &own_array_of(bc_array_to_change(in, a), path)->items()[path.steps[path.count - 1] - 1];
    };
    if (!(*item())->is_array()) return false;
    if (bc_resize_in_block(item()->get(), in->function, a->window, in->y)) return true;
    temp_entry made{bc_resize_short(*item(), in->function, a->window[in->y.cell]).boxed()};
    if (made) std::swap(*item(), made.value);
    return bool(made);
}

// What a single value gives to each place that it is assigned to.
held item_of_single(bc_value value) {
    return value.is_pocket() && value->is_nested() ? pock_share(value->items()[0]) : bc_box(bc_share(value));
}

} // namespace

[[gnu::noinline]] bool bc_store_selected(const bc_instruction* in, const bc_activation* a) {
    pocket* array = bc_array_to_change(in, a);
    bc_value* const window = a->window;
    const bc_list_item* place = &a->routine->program->lists[in->list];
    const bool resizes = bc_resizes(in->function), modifies = in->function != 0 && !resizes,
               in_brackets = in->op != bc_op::store_selected && !in->flag;
    bc_value value = window[in->y.cell];
    bc_short numbers;
    item_path path;
    if (!array || !value.is_array() || (modifies && bc.decimal)) return false;
    if (!in->flag && value.is_pocket() && value->rank() != 0) return false;
    if (in->target == bc_end::in_brackets && value.is_pocket() && !value->is_simple_scalar()) return false;
    if (!read_places(place, window, in_brackets, numbers)) return false;
    if (in->target == bc_end::first || in->target == bc_end::last) {
        if (array->rank() != 1 || array->shape()[0] > INT32_MAX || quad_ml() > 1) return false;
        // The list only holds a 0 here: the index depends on ⎕IO and on the vector's length.
        numbers.items[0] = bc.origin + (in->target == bc_end::last ? std::int32_t(array->shape()[0]) - 1 : 0);
    }
    if (!(in->flag ? find_picked(array, numbers, path) : find_indexed(array, numbers, path))) return false;
    temp_entry made;
    if (modifies) {
        value = modified_item(array, path, in->function, value);
        if (value.empty()) return false;
        if (value.is_pocket()) {
            made.set(value.boxed());
            array = bc_array_to_change(in, a); // it may have moved
        }
    }

    const auto done = [&] {
        bc_done_with(window, in->y);
        do bc_done_with(window, place->operand);
        while (!place++->last);
        return true;
    };
    if (pocket* const own = in->flag ? own_array_of(array, path) : nullptr) {
        const word position = word(path.steps[path.count - 1] - 1);
        if (resizes ? own->is_nested() && resize_picked(in, a, path) : store_picked(own, position, value))
            return done();
    }

    reg.right.value = in->flag ? bc_box(bc_share(value)) : item_of_single(value);
    const auto resize = [&](slot& item) { bc_resize(item, in->function); };
    bc_change_array(in, a, [&](slot& changed) {
        const bool in_own_item = resizes && path.count == 1 && changed->is_nested() && pock_is_private(changed.get());
        if (held* const item = in_own_item ? &changed->items()[path.steps[0] - 1] : nullptr;
            item && (*item)->is_array()) {
            lent_value own(changed, item);
            resize(own.value); // which makes no scalar of a list, so x stays nested
        } else if (resizes) {
            iass_change_at_path(changed, path.steps, path.count, resize);
        } else {
            iass_store_at_path(changed, path.steps, path.count, reg.right);
        }
    });
    bc_clear(reg.right);
    return done();
}

} // namespace zalvor
