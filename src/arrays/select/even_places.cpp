#include "arrays/select/even_places.h"

#include <algorithm>

namespace zalvor {

even_places even_places::all_of(unsigned rank, const word* shape) {
    even_places all;
    all.rank = rank;
    std::copy_n(shape, rank, all.shape);
    std::int64_t step = 1;
    for (unsigned axis = rank; axis-- != 0; step *= std::int64_t(shape[axis])) all.step[axis] = step;
    return all;
}

word even_places::last() const {
    word place = first;
    for (unsigned axis = 0; axis < rank; ++axis)
        if (step[axis] > 0) place += (shape[axis] - 1) * word(step[axis]);
    return place;
}

word even_places::at(word number) const {
    word place = first;
    for (unsigned axis = rank; axis-- != 0; number /= shape[axis]) place += number % shape[axis] * word(step[axis]);
    return place;
}

void even_places::keep(unsigned axis, word from, word length) {
    first += from * word(step[axis]);
    shape[axis] = length;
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
