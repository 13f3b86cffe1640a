// Pieces of a Grid's arrays: gathering blocks out of them, and storing blocks where they lie.
#include "arrays/select/store.h"
#include "gui/grid/model/grid_model.h"
#include "gui/properties/values/value_readers.h"
#include "memory/heap/memory1.h"
#include "memory/values/items.h"
#include "memory/values/movs.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"

namespace zalvor {

namespace {

word total_of(std::span<const line_run> runs) {
    word total = 0;
    for (const line_run run : runs) total += run.count;
    return total;
}

// An array out of its object while it is changed, so that it is copied only if somebody else holds it too.
class lent_array {
    const grid_state& g_;
    const prop::code code_;

  public:
    // Holds the array while it is away; a store may put another array here, and the destructor
    // gives back whatever it then holds.
    temp_entry value;

    // The share is taken before the placeholder goes in, because storing over the property gives
    // up the object's own hold on the array.
    lent_array(const grid_state& g, prop::code code) : g_(g), code_(code), value(pock_share(g.stored(code))) {
        g.keep(code, pock_bool_zero()); // its place stays, so that giving it back needs no room
    }
    // Runs when the scope is left by an exception too, so the property does not stay at the
    // placeholder zero.
    ~lent_array() { gui_store(g_.object, code_, value); }
};

} // namespace

// The corners may come in any order: (5, 1) and (2, 4) give first (2, 1) and last (5, 4).
grid_block grid_block::between(grid_cell one, grid_cell other) {
    return {{std::min(one.row, other.row), std::min(one.column, other.column)},
            {std::max(one.row, other.row), std::max(one.column, other.column)}};
}

// The last cell is part of the block, so a count of 0 ends one before its start: corner 3 with
// count 0 has last 2.
grid_block grid_block::at(grid_cell corner, grid_cell size) {
    const auto last = [](std::int64_t first, int count) {
        // Added in 64 bits, since a corner plus a huge count would overflow an int; the upper
        // limit leaves room for last + 1.
        return int(std::clamp<std::int64_t>(first + count - 1, -1, INT32_MAX - 1));
    };
    return {corner, {last(corner.row, size.row), last(corner.column, size.column)}};
}

// Below rank 2 an array counts as one row: a vector of 5 items is 1 by 5.
grid_cell grid_shape_of(held array) {
    if (array.empty()) return {};
    if (gui_rank_of(array) < 2) return {1, int(gui_count_of(array))};
    return {int(array->shape()[0]), int(array->shape()[1])};
}

std::vector<int> grid_ints_of(held array) {
    std::vector<int> numbers(array ? gui_count_of(array) : 0);
    for (word i = 0; i < numbers.size(); ++i) numbers[i] = pock_item_int(array.get(), i, 0);
    return numbers;
}

// No share is taken of the item, so it is good only while saved is held. A missing or simple
// array, an index past the end or an item that is no array gives an empty result.
held grid_part_of(held saved, word index) {
    const bool has_it = saved && saved->is_array() && saved->is_nested() && index < saved->item_count();
    return has_it && saved->items()[index]->is_array() ? saved->items()[index] : held{};
}

held grid_int_vector(std::span<const int> numbers) {
    return pock_from_vector(element_type::int32, numbers.data(), numbers.size());
}

held grid_filled_matrix(grid_cell shape, bool with) {
    pocket* const matrix = pock_new_matrix(element_type::boolean, shape.row, shape.column);
    pock_fill_bits(matrix->data(), 0, with, matrix->item_count());
    return matrix;
}

// Takes over owned. A simple scalar comes back as it is; anything else becomes the one item of a
// nested scalar, and is given up only once that scalar has been made.
held grid_enclosed(held owned) {
    temp_entry item{owned};
    if (item->is_simple_scalar()) return item.give();
    pocket* const scalar = pock_new(element_type::nested, 0, 1);
    *scalar->items() = item.give();
    return scalar;
}

// Copies the cells where the row runs and column runs cross, row by row. A matrix gives a matrix;
// anything else is read as one row and gives a vector.
held grid_gather_block(const slot& from, std::span<const line_run> rows, std::span<const line_run> columns) {
    const word shape[] = {total_of(rows), total_of(columns)}, width = grid_shape_of(from.value).column;
    const bool is_matrix = from->rank() == 2, is_empty = shape[0] * shape[1] == 0;
    temp_entry source{pock_share(from.value)}, block;
    // For a vector the shape is read from its second number on, which leaves out the row count.
    pock_new_shaped(block, is_empty && from->is_nested() ? element_type::wchar8 : from->element(), 1 + is_matrix,
                    shape + !is_matrix);
    if (is_empty) return block.give();
    word filled = 0;
    const auto append = [&](word first, word count) {
        if (count > 0) pock_copy_items(block, std::exchange(filled, filled + count), source, first, count);
    };
    for (const line_run run : rows) {
        // With whole rows wanted, a run of rows lies in one piece: rows 2 to 4 of a matrix 5 wide
        // are 15 items from item 10.
        if (columns.size() == 1 && shape[1] == width) {
            append(run.first * width, run.count * width);
            continue;
        }
        for (int row = run.first; row < run.first + run.count; ++row)
            for (const line_run part : columns) append(row * width + part.first, part.count);
    }
    // A part of a nested array can consist of simple scalars only, even if the whole does not.
    if (block->is_nested()) pock_simplify(block);
    return block.give();
}

held grid_gather_rect(const grid_state& g, prop::code matrix, grid_block block) {
    const line_run rows{block.first.row, block.size().row}, columns{block.first.column, block.size().column};
    return grid_gather_block(temp_entry{pock_share(g.stored(matrix))}, {&rows, 1}, {&columns, 1});
}

// Stores by position, counted from 1 through the whole array: in one 4 wide, row 1 and column 2 is
// 1 * 4 + 2 + 1 = 7. An empty block changes nothing.
void grid_store_block(slot& array, grid_block block, slot& items) {
    const grid_cell size = block.size();
    const word width = grid_shape_of(array.value).column;
    if (size.row <= 0 || size.column <= 0) return;
    const temp_entry positions{pock_new_matrix(element_type::int64, size.row, size.column)};
    word* position = positions->data<word>();
    for (int row = block.first.row; row <= block.last.row; ++row)
        for (int column = block.first.column; column <= block.last.column; ++column)
            *position++ = row * width + column + 1;
    iass_store_positions(array, positions, items);
}

// Takes over owned. The array is lent out for the store, so that the object's own hold on it does
// not force a copy.
void grid_assign_items(const grid_state& g, prop::code code, grid_block block, held owned) {
    temp_entry items{owned};
    lent_array array(g, code);
    grid_store_block(array.value, block, items);
}

} // namespace zalvor
