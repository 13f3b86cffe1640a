// Where the windows of ⌺ lie, and how they are copied out of the argument.
//
// The argument first gets a margin of fills along the window axes; then every window lies wholly inside it. The
// routines work from that padded array in the right-argument register.
#pragma once

#include "memory/regs.h"

namespace zalvor {

struct stencil_axis {
    word length, size, movement; // of the argument, of a window, from one window to the next
    word windows;
    word stride; // items of the padded array from one position to the next

    word margin() const { return (size - 1) / 2; }
    word padded_length() const { return length + 2 * margin(); }
    std::int64_t fills(word window) const; // positive: so many at its beginning; negative: at its end
};

// Plain words: a frame may hold it.
struct stencil_geometry {
    word axes; // the leading ones; the others go into every window whole
    stencil_axis axis[max_rank];

    word windows() const;
    word window_size() const; // along the window axes
    void result_shape(word* shape) const;
    void window_index(word window, word* index) const; // along each axis
};

void stencil_pad(stencil_geometry& g); // the argument in its register; fills in the strides

held stencil_window(const stencil_geometry& g, const word* index); // g may not lie in the heap
held stencil_fill_window(const stencil_geometry& g);               // one of nothing but fills

// All windows of a vector or matrix of simple items, in the result register. Each movement must be 1.
enum class window_form { whole, ravelled, enclosed };
void stencil_copy(const stencil_geometry& g, window_form form);

} // namespace zalvor
