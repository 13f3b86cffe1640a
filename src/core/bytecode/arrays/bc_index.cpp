#include "core/bytecode/arrays/bc_index.h"

#include "core/bracket.h"
#include "core/bytecode/arrays/bc_items.h"
#include "core/bytecode/arrays/bc_known_errors.h"
#include "core/bytecode/arrays/bc_short.h"
#include "memory/heap/mapped.h"

namespace zalvor {

bool bc_position_of(const pocket* array, const bc_list_item* index, const bc_value* window, word& position) {
    const std::int64_t origin = bc.origin;
    position = 0;
    for (unsigned axis = 0; axis < array->rank(); ++axis, ++index) {
        const bc_value i = bc_peek(window, *index);
        if (!i.is_whole() || word(i.integer() - origin) >= array->shape()[axis]) return false;
        position = position * array->shape()[axis] + word(i.integer() - origin);
        if (index->last) return axis + 1 == array->rank();
    }
    return false;
}

void bc_take_lists(index_lists& lists, const bc_list_item* index, bc_value* window) {
    do {
        temp_entry& list = lists.add();
        window[bc_window::constant] = index->constant;
        list.value = bc_box(bc_take(window, index->operand));
    } while (!index++->last);
}

namespace {

bool is_its_own_item(const pocket* array, word position) { // x[i] then is what i⊃x is
    if (array->is_plain()) return true;
    const held item = array->items()[position];
    return ns_is_space(item) || item->is_simple_scalar();
}

} // namespace

bool bc_index(const bc_instruction* in, const bc_list_item* indices, bc_value* window) {
    const bc_value array = window[in->x.cell];
    if (!array.is_array()) return false;
    if (word position; array.is_pocket() && bc_position_of(array.get(), indices, window, position) &&
                       is_its_own_item(array.get(), position)) {
        const bc_value item = bc_item(array, position);
        bc_done_with(window, in->x);
        window[in->to] = item;
        map_meet_lost_page();
        return true;
    }
    if (const bc_value items = indices->last ? bc_short_index(array, bc_peek(window, *indices)) : bc_none;
        !items.empty()) {
        bc_done_with(window, in->x);
        bc_done_with(window, indices->operand);
        window[in->to] = items;
        map_meet_lost_page();
        return true;
    }
    if (bc_known_error(in)) return false;
    reg.left.value = bc_box(bc_take(window, in->x));
    index_lists lists;
    bc_take_lists(lists, indices, window);
    idx_select_values(lists);
    map_meet_lost_page();
    bc_clear(reg.left);
    bc_clear(reg.right);
    window[in->to] = bc_unbox(reg.result.give());
    return true;
}

} // namespace zalvor
