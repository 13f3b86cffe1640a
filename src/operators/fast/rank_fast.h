// f⍤k without cutting out a cell: one primitive on the whole arrays, or a loop that reads the cells where they lie.
#pragma once

#include "memory/regs.h"

namespace zalvor {

struct rank_spec { // of the cells; no higher than the arguments' own
    unsigned left = 0, right = 0;
};

// An argument as a frame of cells. It keeps the shape that the array had.
struct cell_view {
    slot& array;
    unsigned rank, frame_rank;
    word shape[max_rank];
    word cells, items; // in the frame; in a cell

    cell_view(slot& array, unsigned cell_rank);
    const word* cell_shape() const { return shape + frame_rank; }
    bool has_cell_shape_of(const cell_view& other) const;
};

// The arguments in reg.left, which may be empty, and reg.right are arrays, and one of them has a frame. True: the
// result is in reg.result. False: the operand has to be called.
bool op_rank_fast(held operand, rank_spec ranks);

// Lays both arguments out in the shape of the result, so that a scalar function can be applied to them as a whole.
// False when the cells don't conform.
bool op_rank_scalar_dyadic(rank_spec ranks);

} // namespace zalvor
