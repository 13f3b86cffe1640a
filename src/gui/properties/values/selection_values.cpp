/*
 * Checks the shape and type of selection values before they are used, and raises an error for
 * those that don't fit the object. Nothing is changed or kept: the result is that the call
 * returns.
 */
#include "gui/properties/values/selection_values.h"

#include "gui/classes/class_rows.h"
#include "gui/properties/values/value_readers.h"

namespace zalvor {
namespace {

void require_two(held value) {
    gui_require_rank(value, 1, 1);
    gui_require_items(value, 2, 2);
}

} // namespace

void text_check_selitems(held selected, gui_class of, std::optional<word> item_count) {
    constexpr class_set lists{gui_class::list, gui_class::combo, gui_class::combo_ex};
    if (gui_rank_of(selected) == 0 || gui_is_empty(selected)) return;
    if (of == gui_class::grid) {
        gui_require(selected->is_nested());
        require_two(selected);
        // Each corner needs a last axis of 2. A vector of two numbers describes one block, a
        // matrix of shape 3 2 three blocks.
        for (const held corner : pock_span<held>(selected.get())) {
            gui_require(corner->is_numeric());
            gui_require(corner->rank() > 0 && corner->shape()[corner->rank() - 1] == 2,
                        err::length); // a row for each block
        }
    } else if (lists.has(of)) {
        gui_require(selected->is_numeric() && selected->rank() == 1);
        // Without a known item count the length isn't tested.
        gui_require(!item_count || *item_count == selected->item_count(), err::length);
        // The booleans are read just for the error that a wrong one raises.
        gui_each_item(temp_entry{pock_share(selected)}, gui_read_bool);
    }
}

void text_check_pair(held selected, gui_style style) {
    gui_require(!selected->is_character());
    require_two(selected);
    gui_require(!selected->is_nested() || style == gui_style::multi);
}

} // namespace zalvor
