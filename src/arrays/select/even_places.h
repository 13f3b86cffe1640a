// Places in an array that lie evenly along each axis, as those of a block, of a reversed or of a transposed array do.
// So (1000↓x)←5 needs no list of them. Along one axis they may also begin in the middle and go round, as in (1⌽x)←5, or
// be picked, as in (b⌿m)←5. After that they are no longer even, and a further selection, as in (2↑b⌿m)←5, needs the
// list.
#pragma once

#include "memory/pocket.h"

#include <vector>

namespace zalvor {

struct even_places {
    word first = 0; // in ravel order, counted from 0
    unsigned rank = 0;
    word shape[max_rank];
    std::int64_t step[max_rank]; // from one place to the next along the axis

    static constexpr unsigned no_axis = max_rank;
    unsigned uneven_axis = no_axis;
    word turn = 0;                    // the place along it that comes first
    std::vector<std::int64_t> picked; // or the places along it, counted from 0 and ascending

    static even_places all_of(unsigned rank, const word* shape);

    bool is_even() const { return uneven_axis == no_axis; }
    word count() const { return pock_shape_count(rank, shape); }
    word last() const; // the highest, if there are any
    word at(word number) const;

    void keep(unsigned axis, word from, word length);
    void reverse(unsigned axis) {
        if (shape[axis] != 0) first += word(std::int64_t(shape[axis] - 1) * step[axis]);
        step[axis] = -step[axis];
    }
    void rotate(unsigned axis, word to_front);
    void pick(unsigned axis, std::vector<std::int64_t> ascending);
    void drop_axis(unsigned axis, word at);                 // at this place along it
    bool reshape(unsigned new_rank, const word* new_shape); // false, and no change, if they don't lie evenly then
};

} // namespace zalvor
