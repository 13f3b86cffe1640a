/*
 * Describes selected places by a first place and a step per axis, so that taking, dropping,
 * reversing and reshaping change a few numbers and no list. Steps may be negative, and sums in
 * unsigned words rely on wrapping round.
 */
#include "arrays/select/even_places.h"

#include <algorithm>
#include <utility>

namespace zalvor {

even_places even_places::all_of(unsigned rank, const word* shape) {
    even_places all;
    all.rank = rank;
    std::copy_n(shape, rank, all.shape);
    std::int64_t step = 1;
    // Shape 2 3 4 gets the steps 12 4 1.
    for (unsigned axis = rank; axis-- != 0; step *= std::int64_t(shape[axis])) all.step[axis] = step;
    return all;
}

// A falling axis has its highest place at its start, which `first` already includes. A turn
// changes only the order, so it doesn't matter here.
word even_places::last() const {
    word place = first;
    for (unsigned axis = 0; axis < rank; ++axis) {
        const bool rises = step[axis] > 0;
        if (axis == uneven_axis && !picked.empty())
            place += word((rises ? picked.back() : picked.front()) * step[axis]);
        else if (rises)
            place += (shape[axis] - 1) * word(step[axis]);
    }
    return place;
}

// Splits the number by the shape, last axis first. On a turned axis of length 5 with turn 2, the
// numbers 0 to 4 along it become 2 3 4 0 1.
word even_places::at(word number) const {
    word place = first;
    for (unsigned axis = rank; axis-- != 0; number /= shape[axis]) {
        word along = number % shape[axis];
        if (axis == uneven_axis) along = picked.empty() ? (along + turn) % shape[axis] : word(picked[along]);
        place += along * word(step[axis]);
    }
    return place;
}

void even_places::keep(unsigned axis, word from, word length) {
    first += from * word(step[axis]);
    shape[axis] = length;
}

void even_places::rotate(unsigned axis, word to_front) {
    if (to_front == 0) return;
    uneven_axis = axis;
    turn = to_front;
}

void even_places::pick(unsigned axis, std::vector<std::int64_t> ascending) {
    const word count = ascending.size();
    // Ascending places that fill the axis are all of it. None or one are a block, so in these
    // cases the places stay even.
    if (count == shape[axis]) return;
    if (count < 2) return keep(axis, count == 0 ? 0 : word(ascending[0]), count);
    shape[axis] = count;
    uneven_axis = axis;
    picked = std::move(ascending);
}

void even_places::drop_axis(unsigned axis, word at) {
    first += at * word(step[axis]);
    std::copy(shape + axis + 1, shape + rank, shape + axis);
    std::copy(step + axis + 1, step + rank, step + axis);
    --rank;
}

bool even_places::reshape(unsigned new_rank, const word* new_shape) {
    const word have = count(), wanted = pock_shape_count(new_rank, new_shape);
    if (have == 0 || wanted > have) return false;
    std::int64_t between = 0; // neighbours in ravel order
    for (unsigned axis = rank, inner = rank; axis-- != 0;) {
        // The step of an axis of length 1 is never taken, so it can't spoil the evenness. Each
        // longer axis has to continue where the next inner one ends: steps 3 1 with shape 2 3
        // pass, but with shape 2 2 they leave a gap, as 3 isn't 2 × 1.
        if (shape[axis] == 1) continue;
        if (inner == rank)
            between = step[axis];
        else if (step[axis] != std::int64_t(shape[inner]) * step[inner])
            return false;
        inner = axis;
    }
    even_places made = all_of(new_rank, new_shape);
    for (unsigned axis = 0; axis < new_rank; ++axis) made.step[axis] *= between;
    made.first = first;
    *this = made;
    return true;
}

} // namespace zalvor
