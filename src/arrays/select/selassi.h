// Selective assignment, (S x)←v: the selection S runs on the positions of x's items in place of the items. In
// (¯2↑x)←8 9, with 5 items in x, a proxy stands for x and has the positions 1 2 3 4 5. ¯2↑ leaves 4 5 of them, and
// there the 8 and the 9 are stored.
#pragma once

#include "arrays/select/even_places.h"
#include "memory/cell_words.h"
#include "memory/layouts.h"
#include "memory/regs.h"

#include <utility>

namespace zalvor {

struct selassi_proxy : pocket { // of pocket_class::context
    held target;                // entry of the name
    held value;                 // its value, or the item that was picked
    held positions;             // int64, counted from 1; 0 stands for no item. Nested: paths. Empty: all items
                                // With the flag: even_places, as int64
    held path;                  // int64, what was picked: a position in each array on the way; or empty
    static constexpr word lies_evenly = 0x10; // in the type word
};
static_assert(sizeof(selassi_proxy) == (proxy_word::first + proxy_word::count) * sizeof(word));

struct array_shape { // as it lies in the heap, until something allocates
    unsigned rank;
    const word* lengths;

    array_shape(unsigned rank, const word* lengths) : rank(rank), lengths(lengths) {}
    explicit array_shape(held value)
        : array_shape(value->is_array() ? value->rank() : 0, value->is_array() ? value->shape() : nullptr) {}
    word count() const { return pock_shape_count(rank, lengths); }
};

inline bool selassi_is_proxy(const slot& s) { return s.is(pocket_class::context); }

// Left of ← names are places. The place in the slot becomes its proxy; SYNTAX ERROR for values.
void selassi_take_place(slot& place);

// The proxy in the slot gets a list of positions, unless it has one already. But while nothing has been selected yet,
// selassi_list_places makes none: a proxy without positions stands for all items.
void selassi_need_positions(slot& proxy);
void selassi_list_places(slot& proxy);

// Whether the slot holds a proxy whose places lie evenly, and these.
bool selassi_lies_evenly(const slot& proxy, even_places& places);
void selassi_keep_even(slot& proxy, const even_places& places);

// A selection for which change(places) says that they still lie evenly is made without a list of them, from the
// right-argument register to the result register. False: nothing has happened.
template <class Change> bool selassi_select_evenly(Change&& change) {
    even_places places;
    if (!selassi_lies_evenly(reg.right, places) || !change(places)) return false;
    selassi_keep_even(reg.right, places);
    reg.result.take(reg.right);
    return true;
}

// The proxy moves from the right-argument register to the entry, the positions that it tracks take its place.
void selassi_open_proxy(temp_entry& proxy);
held selassi_shown(slot& proxy);               // the array that selections see: positions or values
array_shape selassi_shape(const slot& proxy);  // of this array
bool selassi_is_one_item(const slot& proxy);   // a scalar of positions, or what picks have led to
void selassi_pick(slot& proxy, word position); // the item at this place in it, counted from 0
void selassi_first();                          // ⊃ of the proxy in the right-argument register
void selassi_enlist();
bool selassi_is_simple(const slot& proxy); // enlist then only makes a vector of it

// A selection that goes on in single items: each begins with a proxy of its own, made from the source, and gives what
// it has selected as paths in the array that the source stands for.
void selassi_begin_paths(slot& proxy, held source);
held selassi_paths(slot& proxy); // one reference for the caller

// Runs a selection from the right-argument register to the result register, on data or on positions.
template <class Selection> void selassi_select(Selection&& select) {
    if (!selassi_is_proxy(reg.right)) return select();
    temp_entry proxy;
    selassi_open_proxy(proxy);
    select();
    held& positions = proxy.value.as<selassi_proxy>()->positions;
    pock_release(positions);
    proxy.value.as<selassi_proxy>()->positions = reg.result.give();
    reg.result.take(proxy);
}

void selassi_require_int64(slot& positions); // a selection may have left them in another type

// Stores the right-argument register at the places of the proxy in the left one, which holds the proxy's name
// afterwards. What changes is the name's value, or the array in `instead`.
void selassi_store(slot* instead = nullptr);

} // namespace zalvor
