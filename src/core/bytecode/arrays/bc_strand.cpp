/*
 * Builds the vector that values side by side make. A short run of whole numbers is packed at once.
 * Otherwise a first pass counts the items and gathers their element types as bits, and a second
 * takes each value from the window into a block of the common type. The first pass only peeks, so
 * an empty cell raises its error while the others still have their values.
 */
#include "core/bytecode/arrays/bc_strand.h"

#include "codes/messages/general_messages.h"
#include "core/bytecode/arrays/bc_items.h"
#include "core/bytecode/arrays/bc_short.h"
#include "memory/values/movs.h"
#include "memory/values/unshare.h"

namespace zalvor {

namespace {

// A part of the strand that isn't `single` is a strand itself, whose items join in: 2 3 in `2 3 x`.
unsigned type_bit(bc_value item, bool single) {
    if (item.is_number()) return 1u << unsigned(item.is_truth() ? element_type::boolean : bc_type_of(item));
    return 1u << unsigned(single && !item->is_simple_scalar() ? element_type::nested : item->element());
}

bc_value strand_of_wholes(const bc_list_item* item, const bc_value* window) {
    bc_short strand;
    do {
        const bc_value number = bc_peek(window, *item);
        if (!number.is_whole() || strand.count == bc_short::most) return bc_none;
        strand.items[strand.count++] = std::int32_t(number.integer());
    } while (!item++->last);
    return strand.packed();
}

word count_of(bc_value v) { return v.is_pocket() ? v->item_count() : 1; }

} // namespace

void bc_no_value(bc_cell cell) {
    err_signal(err::value, cell == bc_window::alpha ? why::function_requires_left_argument : why::none);
}

bc_value bc_make_strand(const bc_list_item* items, bc_value* window) {
    if (const bc_value numbers = strand_of_wholes(items, window); !numbers.empty()) return numbers;
    word count = 0;
    unsigned types = 0;
    const bc_list_item* end = items;
    do {
        const bc_value item = bc_peek(window, *end);
        if (item.empty()) bc_no_value(end->operand.cell);
        // In `2 3 x` the part 2 3 isn't single and adds two; x adds one, however many items it
        // has.
        count += end->single ? 1 : count_of(item);
        types |= type_bit(item, end->single);
    } while (!end++->last);
    const element_type type = pock_common_type(types);

    temp_entry strand{pock_new(type, 1, count)};
    for (word at = 0; items != end; ++items) {
        // Constants share one cell of the window, so each entry's own must be put there before its
        // operand is taken.
        window[bc_window::constant] = items->constant;
        const bc_value item = bc_take(window, items->operand);
        if (item.is_number() && bc_put_number(strand.get(), at, item)) {
            ++at;
        } else if (items->single && type == element_type::nested) {
            // Boxed before the strand's items are addressed, as boxing may allocate; the reference
            // then belongs to the strand.
            const held boxed = bc_box(item);
            strand->items()[at++] = boxed;
        } else {
            temp_entry from{bc_box(item)};
            const word length = from->item_count();
            pock_copy_items(strand, at, from, 0, length);
            at += length;
        }
    }
    return bc_value::of(strand.give());
}

} // namespace zalvor
