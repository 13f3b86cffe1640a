/*
 * Stores items into arrays that already exist, at positions or along paths through nested arrays,
 * and adds or drops major cells in place where it can. A store first finds the type that old and
 * new items have in common, then makes the array private and of that type, and then writes; a
 * nested array that ends up with simple scalars of one kind is made simple again. Stores along
 * paths go through a change log that puts back what gave way if a later step fails. The functions
 * for cells return false while the array is still as it was, so that the caller can go another
 * way.
 */
#include "arrays/select/store.h"

#include "arrays/mixed.h"
#include "arrays/runs.h"
#include "codes/err.h"
#include "memory/heap/mapped.h"
#include "memory/heap/memory1.h"
#include "memory/layouts.h"
#include "memory/values/fsup.h"
#include "memory/values/heldlist.h"
#include "memory/values/items.h"
#include "memory/values/movs.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "spaces/stack.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <vector>

namespace zalvor {

namespace {

using enum element_type;

enum class content { numbers, old_characters, characters, others };
// char8 is a content of its own: together with another character type it makes the array nested,
// as numbers and characters do.
constexpr content content_of(element_type t) {
    if (is_numeric(t)) return content::numbers;
    if (t == char8) return content::old_characters;
    return is_character(t) ? content::characters : content::others;
}
// Types of equal order are told apart by their enum value, so that the result is the same
// whichever operand comes first.
constexpr element_type wider_of(element_type a, element_type b) {
    const unsigned x = info_of(a).order, y = info_of(b).order;
    if (x == y) return std::max(a, b);
    return x > y ? a : b;
}

// The type in which an array of one type takes items of another.
constexpr auto joined_types = [] {
    std::array<std::array<element_type, element_type_count>, element_type_count> table{};
    for (unsigned i = 0; i < element_type_count; ++i)
        for (unsigned j = 0; j < element_type_count; ++j) {
            const auto a = element_type(i), b = element_type(j);
            const element_type wider = wider_of(a, b);
            // Decimals come out as decf_bid even where both sides are decf_dpd. An array in
            // decf_dpd is therefore converted by its first store, and iass_append and iass_prepend
            // refuse it, since the joined type is never its own.
            table[i][j] = wider == decf_dpd ? decf_bid : wider;
            if (content_of(a) != content_of(b)) table[i][j] = nested;
        }
    return table;
}();
element_type joined_type(element_type a, element_type b) { return joined_types[unsigned(a)][unsigned(b)]; }

bool is_single_boolean(const pocket* p) { return p->element() == int8 && *p->data() < 2 && p->item_count() == 1; }

// The type in which the value's items come. Wide values are first brought to their narrowest type.
element_type type_of_items(element_type array, slot& value) {
    if (!value->is_array()) return nested;
    if (array == boolean && is_single_boolean(value.get())) return boolean;
    if (value->is_plain() && joined_type(array, value->element()) != array) pock_squeeze(value.get());
    return value->element();
}

// The copy is made in an entry and put into the slot at the very end. If there is no room or a
// mapped page is lost, the slot still has the old array.
void change_type(slot& array, element_type type) {
    temp_entry made;
    pock_new_like(made, type, array);
    pock_copy_items(made, 0, array, 0, array->item_count());
    map_meet_lost_page();
    array.take(made);
}

// After this the array can be written to in the given type. A mapped array that takes the store
// stays where it is; others are converted or, if shared, copied. The squeezed flag goes in either
// case, because the items that are about to come may let the array fit a narrower type.
void make_room(slot& array, element_type type) {
    if (map_is_mapped(array.get()) && map_takes_store(array.get(), type))
        return void(array->type &= ~type_flag::squeezed);
    if (array->element() != type)
        change_type(array, type);
    else
        pock_unshare(array);
    array->type &= ~type_flag::squeezed;
}

word count_of(const slot& value) { return value->is_array() ? value->item_count() : 1; }

// Takes over the caller's reference. The old item is released after the new one is in, so the
// array doesn't hold a released item at any moment.
void put_item(pocket* nested_array, word at, held owned) {
    held old = std::exchange(nested_array->items()[at], owned);
    pock_release(old);
}

bool is_scalar_item(held item) { return !item->is_array() || item->is_simple_scalar(); }

// Whether the positions lie side by side.
bool is_one_run(const word* at, word count) {
    if (at[0] == 0 || at[count - 1] != at[0] + count - 1) return false;
    word strays = 0;
    for (word i = 0; i < count; ++i) strays |= at[i] ^ (at[0] + i);
    return strays == 0;
}

// Simple items of one type, or a single one again and again.
void store_run(pocket* array, word first, pocket* items, word count, bool single) {
    item_place to(array, first), from(items);
    if (!single) return items_copy(to, from, count);
    if (array->element() == boolean) return pock_fill_bits(array->data(), first, bit_at(items->data(), 0), count);
    with_unit(info_of(array->element()).bytes,
              [&]<class Unit>(Unit) { units_fill(array->data<Unit>() + first, *items->data<Unit>(), count); });
}

// Whether a store of that type leaves the array the pocket that it is.
bool changes_in_place(const slot& array, element_type type) {
    return array->element() == type && pock_is_private(array.get());
}

void repeat_items(slot& items, word count) {
    temp_entry made{pock_new(nested, 1, count)};
    std::fill_n(made->items(), count, items->items()[0]);
    // The new list holds the same item count times, so its reference count grows by as much. The
    // reference of the old list goes when take releases that list.
    items->items()[0]->count += count;
    items.take(made);
}

} // namespace

// Lengths of 1 are skipped on both sides: places of shape 2 1 3 take a value of shape 2 3, but not
// one of shape 3 2. A value with one item fits any shape, and so does one that is no array, which
// must return here because it has no shape to read.
void iass_check_conform(unsigned rank, const word* shape, const slot& value) {
    if (count_of(value) == 1) return;
    const word *a = shape, *const a_end = shape + rank;
    const word *b = value->shape(), *const b_end = b + value->rank();
    for (;; ++a, ++b) {
        while (a != a_end && *a == 1) ++a;
        while (b != b_end && *b == 1) ++b;
        if (a == a_end && b == b_end) return;
        if (a == a_end || b == b_end || *a != *b) err_signal(err::length);
    }
}

// Brings array and value to one type before anything is stored. For a nested result the first item
// is looked at, so there must be at least one place and one item; iass_store_positions has
// returned before when there are no places.
item_store::item_store(slot& array, slot& value, word places) : array_(array) {
    const element_type type = joined_type(array->element(), type_of_items(array->element(), value));
    if (!value->is_array()) {
        pocket* const made = pock_new(nested, 0, 1);
        made->items()[0] = pock_share(value.value);
        items.set(made);
    } else if (value->element() == type) {
        items.share(value.value);
    } else {
        pock_new_like(items, type, value);
        pock_copy_items(items, 0, value, 0, value->item_count());
    }
    if (type == nested) {
        if (!items->items()[0]->is_simple_scalar())
            keeps_nested_ = true;
        else if (items->item_count() == 1 && places != 1)
            repeat_items(items, places);
        else
            pock_unshare(items);
        // The old array is kept only where make_room is going to replace it. A second reference to
        // an array that changes in place would make it shared, and make_room would copy it for
        // nothing.
        if (!changes_in_place(array, type)) before_.share(array.value);
    }
    make_room(array, type);
    if (map_is_mapped(array.get()) && map_is_mapped(items.get())) pock_unshare(items); // they may be one file
}

// An item that keeps the array nested is sought on both sides of the place: one that is filled item by item, from
// whichever end, is not read from there again at every store.
void iass_simplify(slot& array, word position) {
    const held* const items = array->items();
    const word count = array->item_count(), middle = std::min(position, count - 1);
    const auto keeps_nested = [first = items[0]](held item) {
        return !item->is_simple_scalar() || !first->is_simple_scalar() || item->is_numeric() != first->is_numeric();
    };
    // With 5 items and position 1 the items are seen in the order 1, 0 and 2, 3, 4. The first one
    // that is no simple scalar, or that differs from item 0 in being a number, ends the search,
    // and the array stays nested.
    for (word distance = 0, furthest = std::max(middle, count - 1 - middle); distance <= furthest; ++distance) {
        if (distance <= middle && keeps_nested(items[middle - distance])) return;
        if (distance < count - middle && keeps_nested(items[middle + distance])) return;
    }
    pock_simplify(array);
}

// The position is counted from 0 and must lie in the array. If this throws, the array is as it
// was, which change_log relies on when one_item is set.
void iass_store_one(slot& array, word position, slot& value) {
    const element_type type = joined_type(array->element(), type_of_items(array->element(), value));
    if (type != nested) {
        make_room(array, type);
        cursor_acc to(type, array->data(), position), from(value->element(), value->data());
        return pock_convert_run(to, from, 1);
    }
    // The item is taken out of the value before the array is touched, as this may need room. After
    // the swap the entry holds the old item, ready to be put back or to be released at the end.
    temp_entry item{pock_item_at(value, 0)}, before;
    if (!changes_in_place(array, type)) before.share(array.value);
    make_room(array, type);
    std::swap(array->items()[position], item.value);
    if (!is_scalar_item(array->items()[position])) return;
    try {
        iass_simplify(array, position);
    } catch (...) {
        // First the old item returns to its place, then the array that was there before make_room
        // replaced it, if it did.
        std::swap(array->items()[position], item.value);
        if (before) array.take(before);
        throw;
    }
}

void iass_store_positions(slot& array, const slot& positions, slot& value) {
    const word count = positions->item_count();
    iass_check_conform(positions->rank(), positions->shape(), value);
    if (count == 0) return;
    const word size = array->item_count();
    const word *at = positions->data<word>(), *const end = at + count;
    const bool one_run = is_one_run(at, count);
    // The last position of a run is its highest. It is compared with the size before anything
    // changes, so an INDEX ERROR leaves the array whole.
    const word highest = one_run ? end[-1] : *std::max_element(at, end);
    if (highest > size) err_signal(err::index);
    if (highest == 0) return; // only fills were selected
    const bool single = count_of(value) == 1;
    if (count == 1) return iass_store_one(array, *at - 1, value);

    item_store store(array, value, count);
    const auto each_place = [&](auto visit) {
        // Read anew for each pass: item_store allocates, and the positions may have moved in the
        // heap since.
        const word* const at = positions->data<word>();
        for (word i = 0; i < count; ++i)
            if (at[i] != 0) visit(at[i] - 1, i);
    };
    if (array->is_nested()) return store.put_items(highest - 1, each_place);
    at = positions->data<word>();
    pocket *const to = array.get(), *const from = store.items.get();
    // A single value gives its item 0 to all places. Places are visited in the order of the list,
    // so where a position occurs twice the later item stays: 8 9 at 3 3 leaves 9.
    const auto each = [&](auto put) { each_place([&](word p, word i) { put(p, single ? 0 : i); }); };
    if (one_run) return store_run(to, *at - 1, from, count, single);
    if (to->element() == boolean)
        return each([=](word p, word i) { set_bit_at(to->data(), p, bit_at(from->data(), i)); });
    with_unit(info_of(to->element()).bytes, [&](auto sample) {
        using unit = decltype(sample);
        each([=, to = to->data<unit>(), from = from->data<unit>()](word p, word i) { to[p] = from[i]; });
    });
}

namespace {

// How many major cells the value adds to an array that has some; 0 when it doesn't fit.
word cells_to_add(const pocket* array, const pocket* value, bool rows) {
    const unsigned rank = array->rank(), given = value->rank();
    if (rank == 0 || (!rows && rank != 1) || (given != rank && given + 1 != rank)) return 0;
    // A value of the same rank has its number of cells in front, which needn't match and is
    // skipped.
    const word* const cell = value->shape() + (given == rank);
    if (!std::equal(array->shape() + 1, array->shape() + rank, cell)) return 0;
    return given == rank ? value->shape()[0] : 1;
}

// A scalar as often as a major cell of the array has items.
void spread_over_cell(slot& cell, const slot& array, const slot& scalar) {
    pocket* const made = pock_new_shaped(cell, scalar->element(), array->rank() - 1, array->shape() + 1);
    const word count = std::max<word>(made->item_count(), made->is_nested()); // an empty one keeps a prototype
    if (count == 0) return;
    item_place to(made), from(scalar.get());
    items_copy(to, from, 1);
    // References are copied as plain words here. items_share then counts them, once they are all
    // in place.
    items_repeat(made, 1, count);
    items_share(made);
}

// The same array at the start of a larger block; the room behind it is free for the next items.
void move_with_headroom(slot& array, word count, word length) {
    // A tenth more, but at least 100 items: 2000 items get room for 200 others, 50 get room for
    // 100. The next appends can then grow the block in place.
    const word headroom = std::max<word>(count / 10, 100);
    temp_entry made{pock_new(array->element(), array->rank(), count + headroom)};
    std::copy_n(array->shape(), array->rank(), made->shape());
    made->shape()[0] = length;
    made->type |= array->type & type_flag::squeezed;
    const word moved = array->item_count();
    const bool gives_items_away = array->is_nested() && pock_is_private(array.get()); // no need to look at any of them
    if (!gives_items_away) pock_copy_items(made, 0, array, 0, moved);
    pock_trim_to_headroom(made.get());
    map_meet_lost_page(); // the last that may fail
    // The references change sides without any counting, and the old array is left with the fresh
    // items of the new one. From here on nothing may fail, or the caller would lose its items.
    if (gives_items_away) std::swap_ranges(array->items(), array->items() + moved, made->items());
    array.take(made);
}

} // namespace

// False means that the array hasn't changed: it is empty, the shapes don't fit or the items would
// need another type. With rows, a 3 4 matrix and a value of shape 2 4, there are 12 items and 8 to
// add, and the first length becomes 5.
bool iass_append(slot& array, slot& value, bool rows) {
    if (!array->is_array()) return false;
    if (array->is_nested() && ns_is_space(value.value)) {
        temp_entry scalar{pock_share(value.value)};
        prim_enclose_ref_in_slot(scalar);
        return iass_append(array, scalar, rows);
    }
    if (!value->is_array()) return false;
    if (rows && value->rank() == 0 && array->rank() > 1) {
        temp_entry cell;
        spread_over_cell(cell, array, value);
        return iass_append(array, cell, rows);
    }
    const word have = array->item_count(), added = value->item_count();
    const word cells = have == 0 || added == 0 ? 0 : cells_to_add(array.get(), value.get(), rows);
    const element_type type = array->element();
    if (cells == 0 || joined_type(type, type_of_items(type, value)) != type) return false;
    const word length = array->shape()[0] + cells;
    temp_entry made;
    if (type == nested && !value->is_nested()) { // all that needs room comes first
        made.share(value.value);
        pock_to_nested(made);
    }
    slot& items = made ? made : value;
    // Growing in place needs a private array. A shared one is moved instead, and the other holders
    // keep the old one.
    if (pock_is_private(array.get()) && pock_try_grow(array.get(), type, array->rank(), have + added))
        array->shape()[0] = length;
    else
        move_with_headroom(array, have + added, length);
    if (have == 1) array->type &= ~type_flag::squeezed; // a single item may have been in a wider type than needed
    pock_copy_items(array, have, items, 0, added);
    return true;
}

// Works like iass_append, for vectors only. Booleans are left out because the items are shifted by
// whole bytes.
bool iass_prepend(slot& array, slot& value) {
    if (!array->is_array() || array->rank() != 1 || !value->is_array() || value->rank() > 1) return false;
    const word have = array->item_count(), added = value->item_count();
    const element_type type = array->element();
    if (have < 2 || added == 0 || type == boolean || joined_type(type, type_of_items(type, value)) != type)
        return false;
    temp_entry items; // all that needs room comes first
    if (value->element() == type) {
        items.share(value.value);
    } else {
        pock_new_like(items, type, value);
        pock_copy_items(items, 0, value, 0, added);
    }
    if (pock_is_private(array.get()) && pock_try_grow(array.get(), type, 1, have + added))
        array->shape()[0] = have + added;
    else
        move_with_headroom(array, have + added, have + added);
    const word bytes = info_of(type).bytes;
    // The old items overlap their new places, hence memmove.
    std::memmove(array->data() + added * bytes, array->data(), have * bytes);
    std::memcpy(array->data(), items->data(), added * bytes);
    // memcpy has doubled the references without counting them, and items releases its own at the
    // end.
    for (word i = 0; type == nested && i < added; ++i) pock_share(array->items()[i]);
    return true;
}

namespace {

// How many cells a single whole number drops; 0: it is none.
std::int64_t cells_dropped_by(const slot& amount) {
    const bool is_one = amount->is_plain() && amount->rank() <= 1 && amount->item_count() == 1;
    return is_one && pock_holds(int32, amount->element()) ? pock_item_int(amount.get(), 0, 0) : 0;
}

// Whether these items, which are left of a nested array, would make a simple one.
bool are_of_one_kind(const held* items, word count) {
    return std::all_of(items, items + count, [=](held item) {
        return item->is_simple_scalar() && item->is_numeric() == items[0]->is_numeric();
    });
}

} // namespace

// Drops from the front of a private vector in the heap, without allocating a new one. At least 2
// items must stay. False is returned before any change, also when the rest of a nested vector
// would have to become simple.
bool iass_drop_first(slot& array, const slot& amount) {
    const std::int64_t dropped = cells_dropped_by(amount);
    pocket* const p = array.get();
    if (dropped <= 0 || !p->is_array() || p->rank() != 1 || !pock_is_private(p) || !ws_in_heap(p)) return false;
    const word length = p->shape()[0], left = length - word(dropped);
    const element_info& info = info_of(p->element());
    if (word(dropped) >= length || left < 2 || info.bytes == 0 || p->type & type_flag::keep_type) return false;
    if (p->is_nested() && are_of_one_kind(p->items() + dropped, left)) return false;
    // The dropped items are released while they can still be reached; after the move their places
    // belong to something else.
    for (std::int64_t i = 0; p->is_nested() && i < dropped; ++i) pock_release(p->items()[i]);
    const word gone = info.bytes * word(dropped);
    // Four int16 items are 8 bytes, a whole word, so the header can move. Three are 6 bytes, and
    // then the remaining items are moved down to the header instead.
    if (gone % sizeof(word) == 0 && info.alignment == 1) { // the header moves up to the items that stay
        array.value = pock_begin_later(p, std::int64_t(gone / sizeof(word)));
        array->shape()[0] = left;
    } else {
        std::memmove(p->data(), p->data() + gone, left * info.bytes);
        p->shape()[0] = left;
        pock_trim_to_headroom(p);
    }
    // The item that needed this type may be among those that are gone.
    array->type &= ~type_flag::squeezed;
    return true;
}

// A negative amount drops from the end, a positive one from the front. ¯2 on 5 cells leaves 3 and
// goes to iass_chop; for 2, iass_cells_left gives 0 and iass_drop_first takes over.
bool iass_drop(slot& array, const slot& amount) {
    const word cells_left = iass_cells_left(array, amount);
    if (cells_left == 0) return iass_drop_first(array, amount);
    iass_chop(array, cells_left);
    return true;
}

// 0 stands for not from the end: the amount isn't negative, reaches the whole length, or would
// leave fewer than 2 items.
word iass_cells_left(const slot& array, const slot& amount) {
    if (!array->is_array() || array->rank() == 0) return 0;
    const std::int64_t dropped = -cells_dropped_by(amount);
    const word length = array->shape()[0];
    if (dropped <= 0 || word(dropped) >= length) return 0;
    const word left = length - word(dropped);
    return array->item_count() / length * left > 1 ? left : 0;
}

// cells_left must be at least 1 and below the length, as iass_cells_left gives it. For a 5 4
// matrix cut to 3 cells, 20 / 5 * 3 gives 12 items to keep.
void iass_chop(slot& array, word cells_left) {
    pock_unshare(array);
    const word before = array->item_count(), count = before / array->shape()[0] * cells_left;
    if (array->is_nested() && are_of_one_kind(array->items(), count)) {
        temp_entry kept;
        word shape[max_rank] = {cells_left};
        std::copy_n(array->shape() + 1, array->rank() - 1, shape + 1);
        pock_new_shaped(kept, nested, array->rank(), shape);
        std::copy_n(array->items(), count, kept->items());
        // Both arrays hold these items for a moment, so they are counted again; take then releases
        // the old array with its references.
        items_share(kept.get());
        pock_simplify(kept);
        return array.take(kept);
    }
    array->shape()[0] = cells_left;
    array->type &= ~type_flag::squeezed;
    // The shape no longer covers these items, so nothing else would release them.
    for (word i = count; array->is_nested() && i < before; ++i) pock_release(array->items()[i]);
    pock_trim_to_headroom(array.get());
}

namespace {

// The item as one that may be changed, still in its array; the entry holds it too.
void own_item(slot& container, word at, temp_entry& item) {
    item.share(container->items()[at]);
    exec_resolve_cell(item);
    // A count of 2 is the array's reference and the one of the entry: nobody else has the item,
    // and it can be changed where it is. If resolving has put another value into the entry, that
    // one goes into the array below.
    if (!item->is_array() || (item.value == container->items()[at] && item->count == 2)) return;
    pock_unshare(item);
    put_item(container.get(), at, pock_share(item.value));
}

bool is_nested_array(const slot& s) { return s->is_array() && s->is_nested(); }

word checked_position(const slot& array, std::int64_t p) {
    // One unsigned comparison covers both ends: 0 and negative positions wrap round to huge
    // numbers.
    if (word(p) - 1 >= count_of(array)) err_signal(err::index);
    return word(p) - 1;
}

// Follows the path as long as it leads through nested arrays and calls change(item, steps that were gone).
template <class Change> void at_path(slot& array, const std::int64_t* path, word steps, Change change) {
    if (steps == 0 || !is_nested_array(array)) return change(array, word(0));
    pock_unshare(array);
    temp_entry container{pock_share(array.value)}, item;
    for (word gone = 1;; ++gone) {
        const word at = checked_position(container, path[gone - 1]);
        own_item(container, at, item);
        if (gone != steps && is_nested_array(item)) {
            container.take(item);
            continue;
        }
        // The entry's reference must go first. With it the item would look shared, and change
        // would work on a copy.
        item.release();
        lent_value last(container, &container->items()[at]);
        return change(last.value, gone);
    }
}

// What gave way while an assignment reached into nested arrays. To undo it takes no room.
class change_log {
    struct change {
        word first_step, steps; // to the array
        word position;          // in it, counted from 1; 0: another array has taken its place
    };
    std::vector<change> changes_;
    std::vector<std::int64_t> steps_;
    held_list gone_;

  public:
    // Only one item is stored. If that fails, iass_store_one has undone it, and no note is needed. But an item of a
    // scalar gets one, since the arrays around that change as well.
    const bool one_item;

    explicit change_log(bool one_item) : one_item(one_item) {}
    // When the whole array is in the latest note, further stores into it need none. Only that note
    // is compared, which suits many stores into one array in a row.
    bool has_whole(const std::int64_t* path, word steps) const { // the latest note is of that array
        if (changes_.empty()) return false;
        const change& latest = changes_.back();
        return latest.position == 0 && latest.steps == steps &&
               std::equal(path, path + steps, steps_.data() + latest.first_step);
    }
    // Must come before the change itself, so that undo finds the old state even if the change
    // stops halfway.
    void note(const std::int64_t* path, word steps, word position, held gone) { // takes over the reference
        gone_.push(gone);
        steps_.insert(steps_.end(), path, path + steps);
        changes_.push_back({steps_.size() - steps, steps, position});
    }
    bool latest_is(const slot& array) const { return gone_.back() == array.value; }
    void forget_latest() {
        const temp_entry gone{gone_.pop()};
        changes_.pop_back();
    }
    void undo(slot& array) {
        // Goes backwards, so that the steps of a note lead through the same arrays as when it was
        // written. Old values are swapped in or converted in place, which needs no allocation.
        for (; !changes_.empty(); changes_.pop_back()) {
            const change& last = changes_.back();
            // Counted by changes_, since a note that failed halfway may have pushed a reference
            // without its change.
            held& gone = gone_[changes_.size() - 1];
            held* place = &array.value;
            for (word i = 0; i < last.steps; ++i) place = &(*place)->items()[steps_[last.first_step + i] - 1];
            if (last.position == 0) {
                std::swap(*place, gone);
            } else if (pocket* const in = place->get(); in->is_nested()) {
                std::swap(in->items()[last.position - 1], gone);
            } else {
                // The old item fits: a single position is noted only when the array keeps its
                // type, and later changes of type have been undone by now.
                cursor_acc to(in->element(), in->data(), last.position - 1), from(gone->element(), gone->data());
                pock_convert_run(to, from, 1);
            }
        }
    }
};

// The array at the end of the steps, out of its place.
struct reached_array {
    slot& array;
    const std::int64_t* path;
    word steps;
    change_log& log;

    // The log's reference makes the array shared. The next store therefore works on a copy, and
    // the old one stays untouched in the log.
    void note_whole() const { log.note(path, steps, 0, pock_share(array.value)); }

    // Chooses the cheapest way back. If the store undoes itself or the array is noted already,
    // nothing is written down. A large array that changes in place gets a note of one item, and
    // any other is noted whole, which also serves the stores that follow.
    void put(word position, const slot& item) const {
        temp_entry value{pock_share(item.value)};
        prim_enclose_in_slot(value);
        if (!array->is_array()) {
            note_whole();
            return array.take(value);
        }
        constexpr word few_items = 64; // to copy them costs no more than a note
        const element_type type = joined_type(array->element(), type_of_items(array->element(), value));
        const bool is_noted = (log.one_item && array->rank() != 0) || log.has_whole(path, steps);
        if (!is_noted && changes_in_place(array, type) && array->item_count() > few_items) {
            log.note(path, steps, position + 1, pock_item_at(array, position));
            if (type == nested) return put_nested(position, value);
        } else if (!is_noted) {
            note_whole();
        }
        iass_store_one(array, position, value);
    }

  private:
    void put_nested(word position, slot& value) const {
        value.set(pock_item_at(value, 0));
        std::swap(array->items()[position], value.value);
        if (!is_scalar_item(array->items()[position])) return;
        // iass_simplify may replace the array, and a note of one position couldn't bring that
        // back. If the same array is still there afterwards, the note of the position is enough,
        // and dropping this one makes the array private again.
        note_whole();
        iass_simplify(array, position);
        if (log.latest_is(array)) log.forget_latest();
    }
};

void change_at_path(slot& array, const std::int64_t* path, word steps, change_log& log,
                    const std::function<void(reached_array)>& change) {
    // An item of a simple array is changed outside it and goes back as a value. So does one that becomes a simple
    // scalar: the array around it may then be simple, too.
    temp_entry item;
    word place = 0;
    // Either the steps have led to an item of a nested array, which is changed in its place, or
    // they ended early at a simple array, whose item is taken out, changed and later stored by the
    // loop below.
    at_path(array, path, steps, [&](slot& found, word gone) {
        if (gone == steps) {
            change({found, path, steps, log});
            if (is_scalar_item(found.value)) item.share(found.value);
            place = gone;
            return;
        }
        item.set(pock_item_at(found, checked_position(found, path[gone])));
        // Below a simple scalar there is only itself, so further steps must be 1.
        if (std::any_of(path + gone + 1, path + steps, [](std::int64_t p) { return p != 1; })) err_signal(err::index);
        change_log of_item(true); // nothing changes before it goes back
        change({item, path, steps, of_item});
        place = gone + 1;
        for (word i = place; i < steps; ++i) prim_enclose_in_slot(item);
    });
    // Goes outwards as long as the container has itself become a scalar. In 7 (1 2) with path 2,
    // an item changed to 9 is put at position 2, and the array becomes the simple vector 7 9. That
    // is no scalar, so item is left empty and the loop ends.
    for (; item && place != 0; --place)
        at_path(array, path, place - 1, [&](slot& container, word) {
            // No check is needed, since this step was checked on the way in.
            reached_array{container, path, place - 1, log}.put(word(path[place - 1]) - 1, item);
            item.share(is_scalar_item(container.value) ? container.value : held{});
        });
}

void store_at_path(slot& array, const std::int64_t* path, word steps, const slot& value, change_log& log) {
    // A 0 anywhere in the path stands for no item, and nothing is stored.
    if (std::find(path, path + steps, 0) != path + steps) return;
    if (steps == 0) {
        log.note(path, 0, 0, pock_share(array.value));
        return array.share(value.value);
    }
    // The last step is left to put, which has to know the container to decide on its type and its
    // note.
    change_at_path(array, path, steps - 1, log, [&](reached_array container) {
        container.put(checked_position(container.array, path[steps - 1]), value);
    });
}

template <class Change> void all_or_nothing(slot& array, bool one_item, Change change) {
    change_log log(one_item);
    try {
        change(log);
    } catch (...) {
        log.undo(array);
        throw;
    }
}

} // namespace

void iass_change_at_path(slot& array, const std::int64_t* path, word steps, const std::function<void(slot&)>& change) {
    all_or_nothing(array, true, [&](change_log& log) {
        change_at_path(array, path, steps, log, [&](reached_array reached) {
            // Other arrays get no note here, so change has to leave its array as it was when it
            // fails.
            if (is_scalar_item(reached.array.value)) reached.note_whole(); // the arrays around it may change as well
            change(reached.array);
        });
    });
}

void iass_store_at_path(slot& array, const std::int64_t* path, word steps, const slot& value) {
    all_or_nothing(array, true, [&](change_log& log) { store_at_path(array, path, steps, value, log); });
}

// Gives the caller a reference of its own. A step into something that is no array can only be 1
// and ends the walk there.
held iass_item_at_path(const slot& array, const std::int64_t* path, word steps) {
    temp_entry item{pock_share(array.value)};
    for (word i = 0; i < steps; ++i) {
        const word at = checked_position(item, path[i]);
        if (!item->is_array()) break;
        const held inner = pock_item_at(item, at);
        item.set(inner);
        // A cell with fetch at the very end of the path is handed out as it is; those on the way
        // are resolved, as the next step has to look into them.
        const bool for_the_executor = i + 1 == steps && exec_is_cell(inner) && exec_kind_of(inner).fetch;
        if (!for_the_executor) exec_resolve_cell(item);
    }
    return item.give();
}

namespace {

// Calls visit(path, item) for every path, whatever its depth.
template <class Visit> void each_path(const slot& paths, const slot& value, Visit visit) {
    temp_entry list{pock_share(paths.value)}, values{pock_share(value.value)}; // of the level that is gone through
    // The next index on each level, the innermost last. The outer lists wait on the hold stack
    // meanwhile and come back in the opposite order, values before list.
    std::vector<word> next{0};
    iass_check_conform(list->rank(), list->shape(), values);
    for (;;) {
        if (next.back() == list->item_count()) {
            next.pop_back();
            if (next.empty()) return;
            pock_pop_hold(values);
            pock_pop_hold(list);
            continue;
        }
        const word i = next.back()++;
        // Both are entries of this round alone, so visit may give them away, as iass_flatten_paths
        // does.
        temp_entry path{pock_item_at(list, i)}, item{pock_item_at(values, i)};
        if (!path->is_nested()) {
            visit(path, item);
            continue;
        }
        pock_push_hold(list);
        pock_push_hold(values);
        list.take(path);
        values.take(item);
        next.push_back(0);
        iass_check_conform(list->rank(), list->shape(), values);
    }
}

// Each ¨ of the expression has made a level of lists.
void check_fit(const slot& paths, const slot& value) {
    iass_check_conform(paths->rank(), paths->shape(), value);
    for (word i = 0, n = paths->item_count(); i < n; ++i) {
        if (!paths->items()[i]->is_nested()) continue;
        temp_entry inner{pock_share(paths->items()[i])}, item{pock_item_at(value, i)};
        check_fit(inner, item);
    }
}

} // namespace

void iass_store_paths(slot& array, const slot& paths, const slot& value) {
    check_fit(paths, value); // before anything changes
    all_or_nothing(array, false, [&](change_log& log) {
        each_path(paths, value, [&](slot& path, slot& item) {
            const auto steps = pock_ints(path);
            store_at_path(array, steps.data(), steps.size(), item, log);
        });
    });
}

void iass_flatten_paths(slot& paths, slot& value) {
    word count = 0, done = 0;
    // The first pass only counts, so that both lists can be allocated at their full length before
    // the second pass fills them.
    each_path(paths, value, [&](slot&, slot&) { ++count; });
    temp_entry all_paths{pock_new(nested, 1, count)}, all_items{pock_new(nested, 1, count)};
    each_path(paths, value, [&](slot& path, slot& item) {
        all_paths->items()[done] = path.give();
        all_items->items()[done++] = item.give();
    });
    // The slots change once both lists are complete; a failure before that leaves them as they
    // were.
    paths.take(all_paths);
    value.take(all_items);
}

} // namespace zalvor
