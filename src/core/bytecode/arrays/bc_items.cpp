#include "core/bytecode/arrays/bc_items.h"

#include "memory/heap/mapped.h"
#include "memory/values/acc.h"

#include <algorithm>

namespace zalvor {

namespace {

bc_value character_scalar(const pocket* array, word index) { // in the type of its array, as the primitives give it
    const element_type type = array->element();
    const std::int32_t code = bc_character_at(array, index);
    pocket* const scalar = bc_new_scalar();
    bc_write_character(scalar, type, code);
    return bc_value::of(scalar);
}

} // namespace

held bc_take_enclosed(bc_value* window, bc_operand o) {
    pocket* const scalar = window[o.cell].get();
    const held item = scalar->items()[0];
    if (o.kept || scalar->count != 1)
        pock_share(item);
    else
        bc_write_scalar(scalar, bc_value::whole(0));
    return item;
}

bool bc_has_items(bc_value y, word count) {
    if (y.is_number()) return true;
    if (!y->is_array() || y->rank() != 1 || y->shape()[0] != count) return false;
    return y->is_plain() ||
           std::all_of(y->items(), y->items() + count, [](held item) { return bc_is_storable(bc_value::of(item)); });
}

bc_value bc_item(const bc_value& array, word index) {
    if (!array.is_pocket()) return array;
    if (!array->is_array()) return bc_share(array);
    if (array->rank() != 1 ? array->item_count() == 1 : array->shape()[0] == 1) index = 0;
    if (array->is_nested()) return bc_read(array->items()[index].get());
    const bc_value number = bc_number_at(array.get(), array->data(), index);
    map_meet_lost_page(); // the array may lie in a file that somebody has cut short
    if (!number.empty()) return number;
    if (bc_character_at(array.get(), index) != bc_no_character) return character_scalar(array.get(), index);
    const temp_entry keep{pock_share(array.boxed())};
    return bc_unbox(pock_item_at(keep, index));
}

} // namespace zalvor
