// Selective assignment, (S x)←v: the selection S runs on the positions of x's items in place of the items.
#pragma once

#include "memory/layouts.h"
#include "memory/regs.h"

#include <utility>

namespace zalvor {

struct selassi_proxy : pocket { // class 4
    held target;                // entry of the name
    held value;                 // its value, or the item that was picked
    held positions;             // int64, counted from 1; 0 stands for no item. Nested: paths. Empty: all items
    held path;                  // int64, what was picked: a position in each array on the way; or empty
};
inline bool selassi_is_proxy(const slot& s) { return s.is(pocket_class::context); }

// Left of ← names are places. The place in the slot becomes its proxy; SYNTAX ERROR for values.
void selassi_take_place(slot& place);

// The positions of all items, unless the proxy in the slot has some already.
void selassi_need_positions(slot& proxy);

// The array that the proxy in the slot stands for, as long as nothing has been selected from it; otherwise null.
const pocket* selassi_whole_array(const slot& proxy);
// Such a proxy, in the right-argument register, comes to the result register with the positions of a block of items.
void selassi_select_block(const word* first, const word* shape);

// The proxy moves from the right-argument register to the entry, the positions that it tracks take its place.
void selassi_open_proxy(temp_entry& proxy);
held selassi_shown(const slot& proxy);         // the array that selections see: positions or values
void selassi_pick(slot& proxy, word position); // the item at this place in it, counted from 0
void selassi_first();                          // ⊃ of the proxy in the right-argument register
void selassi_enlist();

// A selection that goes on in single items: each begins with a proxy of its own, made from the source, and gives what
// it has selected as paths in the array that the source stands for.
void selassi_begin_paths(slot& proxy, held source);
held selassi_paths(const slot& proxy); // one reference for the caller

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

void selassi_require_int64(slot& positions); // as a proxy's selections may have left them

// The proxy is in the left-argument register, which holds its name afterwards, the value in the right one. What is
// changed is the name's value, or the array that is given.
void selassi_store(slot* instead = nullptr);

} // namespace zalvor
