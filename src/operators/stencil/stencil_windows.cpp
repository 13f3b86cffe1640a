/*
 * Lays windows over the padded argument in the right-argument register and copies them out, one at
 * a time or all together. Callers pad first: stencil_pad puts in the margins of fills and sets the
 * strides, from which the copying routines find where a window begins. A single window is built
 * with its trailing axes whole and handed back to the caller. The bulk copy leaves its result in
 * the result register, either as an array of enclosed windows or with their items side by side.
 */
#include "operators/stencil/stencil_windows.h"

#include "arrays/mixed.h"
#include "arrays/prototypes.h"
#include "arrays/runs.h"
#include "arrays/takedrop.h"
#include "memory/heap/long_work.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"

#include <algorithm>

namespace zalvor {

namespace {

using enum element_type;

// The mask has one bit for each window axis: two axes give (1 << 2) - 1 = 3. The result goes back
// into the right register, so that one take can follow another.
void take_along_window_axes(td_request& request, const stencil_geometry& g) {
    request.axes = (1u << g.axes) - 1;
    prim_take_drop_core(false, request, td_new_axes::never);
    reg.right.take(reg.result);
}

void window_shape(const stencil_geometry& g, word* shape) {
    std::copy_n(reg.right->shape(), reg.right->rank(), shape);
    for (word a = 0; a < g.axes; ++a) shape[a] = g.axis[a].size;
}

// A window's items lie in runs: one for each position along all window axes but the last.
void copy_window(const stencil_geometry& g, word start, pocket* window) {
    // In a padded matrix of 7 by 7 with windows of 3 by 3, the strides are 7 and 1 and a run is 3
    // items. The last window axis has the trailing axes in its stride, so a run takes them along.
    const word last = g.axes - 1, run = g.axis[last].size * g.axis[last].stride;
    word position[max_rank];
    std::fill_n(position, last, word(0));
    item_place to(window);
    for (;;) {
        item_place from(reg.right.get(), start);
        items_copy(to, from, run);
        word a = last;
        // Counts like an odometer. An axis that has run through goes back to its first position,
        // which takes start back by 2 × 7 = 14 in the example, and the axis before it steps on. At
        // 0 there is no axis left to step; a window with one axis gets there after its single run.
        for (; a != 0 && ++position[a - 1] == g.axis[a - 1].size; --a) {
            position[a - 1] = 0;
            start -= (g.axis[a - 1].size - 1) * g.axis[a - 1].stride;
        }
        if (a == 0) return;
        start += g.axis[a - 1].stride;
    }
}

void copy_enclosed(const stencil_geometry& g) {
    word shape[max_rank], index[max_rank];
    g.result_shape(shape);
    pock_new_shaped(reg.result, nested, unsigned(g.axes), shape);
    for (word i = 0, n = g.windows(); i < n; ++i) {
        g.window_index(i, index);
        // Made before the result's items are addressed: making a window allocates, and the result
        // may move.
        const held window = stencil_window(g, index);
        reg.result->items()[i] = window;
    }
}

// One window after the other. A vector counts as a matrix of one row.
void copy_side_by_side(const stencil_geometry& g) {
    constexpr stencil_axis one_row{.length = 1, .size = 1, .movement = 1, .windows = 1, .stride = 0};
    constexpr word chunk = 16; // short runs are copied with what follows them; the next run covers that
    const stencil_axis down = g.axes == 2 ? g.axis[0] : one_row, along = g.axis[g.axes - 1];
    const word bytes = info_of(reg.right->element()).bytes, run = along.size * bytes, pitch = down.stride * bytes;
    const std::uint8_t *const items = reg.right->data(), *const end = items + reg.right->item_count() * bytes;
    std::uint8_t *to = reg.result->data(), *const to_end = to + reg.result->item_count() * bytes;
    for (word row = 0; row < down.windows; ++row) {
        ws_work_on();
        for (word column = 0; column < along.windows; ++column) {
            const std::uint8_t* const corner = items + row * pitch + column * bytes;
            // A chunk can reach past its run, so the window's last row needs 16 bytes of room in
            // both arrays. With 3 rows of 3 bytes the last write begins at byte 6 and ends before
            // byte 22, which is 2 × 3 + 16. Where there is less, the runs are copied exactly.
            const bool has_room = word(end - corner) >= (down.size - 1) * pitch + chunk &&
                                  word(to_end - to) >= (down.size - 1) * run + chunk;
            if (run <= chunk && has_room)
                for (word r = 0; r < down.size; ++r, to += run) std::memcpy(to, corner + r * pitch, chunk);
            else
                for (word r = 0; r < down.size; ++r, to += run) copy_bytes(to, corner + r * pitch, run);
        }
    }
}

} // namespace

// No window reaches beyond both ends: it is at most one item longer than the axis.
std::int64_t stencil_axis::fills(word window) const {
    // With length 5, size 3 and movement 1 the margin is 1. Window 0 begins at 0 and answers 1;
    // window 4 ends at 7, one beyond 1 + 5, and answers -1; those between answer 0.
    const word first = window * movement, end = first + size;
    if (first < margin()) return std::int64_t(margin() - first);
    return end > margin() + length ? -std::int64_t(end - margin() - length) : 0;
}

word stencil_geometry::windows() const {
    word shape[max_rank];
    result_shape(shape);
    return pock_shape_count(unsigned(axes), shape);
}

word stencil_geometry::window_size() const {
    word size = 1;
    for (word a = 0; a < axes; ++a) size = pock_mul_count(size, axis[a].size);
    return size;
}

void stencil_geometry::result_shape(word* shape) const {
    for (word a = 0; a < axes; ++a) shape[a] = axis[a].windows;
}

void stencil_geometry::window_index(word window, word* index) const {
    // Takes the digits from the last axis back: of 4 by 5 windows, number 13 has index 3 along the
    // last axis and 2 along the first.
    for (word a = axes; a > 1; window /= axis[--a].windows) index[a - 1] = window % axis[a - 1].windows;
    index[0] = window;
}

void stencil_pad(stencil_geometry& g) {
    td_request before, after;
    // A take from the end puts its fills in front. So the first take makes the margin before the
    // items and the second, from the beginning, the one after them: length 5 with size 3 becomes
    // 6, then 7.
    before.negative = (1u << g.axes) - 1;
    for (word a = 0; a < g.axes; ++a) {
        before.amount[a] = g.axis[a].length + g.axis[a].margin();
        after.amount[a] = g.axis[a].padded_length();
    }
    take_along_window_axes(before, g);
    take_along_window_axes(after, g);
    word stride = 1;
    // The strides come from the padded shape, so this has to follow both takes. Trailing axes get
    // theirs too: a shape of 7 by 4 gives 4 and 1.
    for (word a = reg.right->rank(); a-- != 0; stride *= reg.right->shape()[a]) g.axis[a].stride = stride;
}

held stencil_window(const stencil_geometry& g, const word* index) {
    if (g.axes == 0) return pock_share(reg.right.value);
    if (reg.right->item_count() == 0) return stencil_fill_window(g);
    word shape[max_rank], start = 0;
    window_shape(g, shape);
    for (word a = 0; a < g.axes; ++a) start += index[a] * g.axis[a].movement * g.axis[a].stride;
    temp_entry window;
    copy_window(g, start, pock_new_shaped(window, reg.right->element(), reg.right->rank(), shape));
    items_share(window.get());
    pock_simplify(window);
    return window.give();
}

held stencil_fill_window(const stencil_geometry& g) {
    word shape[max_rank];
    window_shape(g, shape);
    // The shape had to be read before this, as the right register now serves for the prototype.
    // The padded array waits here and goes back at the end, so that the next window finds it in
    // place.
    temp_entry padded{pock_share(reg.right.value)};
    reg.right.set(prim_prototype(padded));
    prim_enclose_in_slot(reg.right);
    prim_reshape_to(padded->rank(), shape);
    reg.right.take(padded);
    return reg.result.give();
}

void stencil_copy(const stencil_geometry& g, window_form form) {
    if (form == window_form::enclosed) return copy_enclosed(g);
    word shape[max_rank];
    g.result_shape(shape);
    // The window's own axes follow those that count the windows: 3 by 3 windows, 4 by 5 of them,
    // give the shape 4 5 3 3, or 4 5 9 when ravelled.
    unsigned rank = unsigned(g.axes);
    if (form == window_form::ravelled)
        shape[rank++] = g.window_size();
    else
        for (word a = 0; a < g.axes; ++a) shape[rank++] = g.axis[a].size;
    const bool bits = reg.right->element() == boolean;
    // The copy works with byte addresses, so booleans are widened to a byte each first, and the
    // result is squeezed afterwards.
    if (bits) pock_coerce_slot(reg.right, int8);
    pock_new_shaped(reg.result, reg.right->element(), rank, shape);
    copy_side_by_side(g);
    if (bits) pock_squeeze(reg.result.get());
}

} // namespace zalvor
