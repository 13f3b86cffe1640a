/*
 * Splits the array in reg.right along one axis into pieces, as the numbers in reg.left say.
 * Partition finds runs in the left argument, brings the axis to the end, cuts a vector from each
 * row for each run, and moves the axis back. Partitioned enclose turns the left argument into a
 * list of cuts and makes a vector of pieces that keep the argument's rank. Both share reg.right
 * and reg.result with the reshaping and axis-moving helpers, so an intermediate result is handed
 * to reg.right before the next helper runs.
 */
#include "arrays/partition.h"

#include "arrays/mixed.h"
#include "arrays/runs.h"
#include "arrays/transpose.h"
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "kernels/kern_table.h"
#include "memory/heap/long_work.h"
#include "memory/heap/stretches.h"
#include "memory/values/fsup.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "scalar/axis.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <vector>

namespace zalvor {

namespace {

using enum element_type;

// Both count positions along the axis, not items. Where a position holds several items, the caller
// multiplies by that number.
struct piece {
    word start, length;
};

// Reads the shape reg.right has at the time of the call, so it has to come after any step that
// moves axes or reshapes.
void replace_length(word (&shape)[max_rank], unsigned axis, word length) {
    std::copy_n(reg.right->shape(), reg.right->rank(), shape);
    shape[axis] = length;
}

// ---- ⊆ ----

// A run of ones begins or ends where a bit differs from the one before. Calls visit(these bits, start, count).
constexpr word stretch = 4096;
template <class Visit> void visit_changes(const std::uint8_t* bits, word length, Visit visit) {
    word changes[stretch / 64], before = 0;
    for (word start = 0; start < length; start += stretch) {
        ws_work_on();
        const word n = std::min(stretch, length - start);
        for (word i = 0; i * 64 < n; ++i) {
            // The swap puts the first item's bit at the top of the word, so that a shift by one
            // lines each bit up with the one before it, and `before` brings in the last bit of the
            // previous word. Bits 0 1 1 0 give 0 1 0 1: a run begins at 1 and ends before 3.
            const word w = __builtin_bswap64(reinterpret_cast<const word*>(bits + start / 8)[i]);
            changes[i] = __builtin_bswap64(w ^ (w >> 1 | before << 63));
            before = w & 1;
        }
        // The last word may hold bits beyond the length, so a visitor must look at the first n
        // only.
        visit(reinterpret_cast<const std::uint8_t*>(changes), start, n);
    }
}

std::vector<piece> runs_of_ones(const std::uint8_t* bits, word length) {
    using kernels::kern_table;
    word edges = 0;
    visit_changes(bits, length,
                  [&](const std::uint8_t* changes, word, word n) { edges += kern_table.count_ones(changes, 0, n); });
    std::vector<piece> pieces; // with their ends for lengths, at first
    // A run that lasts until the end of the axis has no closing edge and keeps this preset end.
    // Bits 0 1 1 0 1 have edges at 1, 3 and 4, so there are two pieces: 1 to 3, and 4 to 5.
    ws_append(pieces, (edges + 1) / 2, {0, length});
    edges = 0;
    visit_changes(bits, length, [&](const std::uint8_t* changes, word start, word n) {
        std::int16_t places[stretch];
        kern_table.where[0](places, stretch, changes, n, 0);
        for (word i = 0, found = word(kern_table.count_ones(changes, 0, n)); i < found; ++i, ++edges)
            (edges % 2 ? pieces[edges / 2].length : pieces[edges / 2].start) = start + word(places[i]);
    });
    for (piece& p : pieces) p.length -= p.start;
    return pieces;
}

std::vector<piece> runs_that_rise(word length) {
    if (reg.left->element() == boolean && reg.left->item_count() == length)
        return runs_of_ones(reg.left->data(), length);
    const auto given = pock_ints(reg.left);
    if (given.size() != 1 && !(given.empty() && length == 0) && given.size() != length)
        err_signal(err::length, why::mismatched_left_and_right_argument_lengths);
    std::vector<piece> pieces;
    // Starting from 0 makes the first number above 0 begin a piece, so pieces.back() exists
    // whenever a piece is made longer. A fall to another number above 0 goes on with the piece: 2
    // 1 3 0 1 gives pieces at 0, 2 and 4, of lengths 2, 1 and 1.
    std::int64_t previous = 0;
    for (word i = 0; i < std::min<word>(given.size(), length); ++i) {
        ws_work_on();
        const std::int64_t v = given[i];
        if (v < 0 || v > INT32_MAX) err_signal(err::domain);
        if (v > previous)
            pieces.push_back({i, 1});
        else if (v != 0)
            ++pieces.back().length;
        previous = v;
    }
    if (given.size() == 1 && !pieces.empty()) pieces[0].length = length; // one number stands for all
    return pieces;
}

// The result has no items. Its prototype is an empty vector of the argument's type.
void partition_nothing(unsigned axis, word pieces) {
    word shape[max_rank];
    const unsigned rank = reg.right->rank();
    // This shape has a 0 in it, either because there are no pieces or from the argument itself.
    // The enclosed empty vector therefore never appears as an item and serves the second reshape
    // only as the prototype.
    replace_length(shape, axis, pieces);
    const word none = 0;
    prim_reshape_to(1, &none);
    prim_enclose_in_slot(reg.result);
    reg.right.take(reg.result);
    prim_reshape_to(rank, shape);
}

// ---- ⊂ ----

// So many pieces begin at each position; all but the last of them are empty, and that one lasts until the next.
class piece_list {
  public:
    struct entry : piece {
        word empty; // pieces before it
    };

  private:
    std::vector<entry> entries_;
    word total_ = 0, end_;

  public:
    explicit piece_list(word axis_length) : end_(axis_length) {
        pock_make_integral(reg.left);
        if (reg.left->rank() > 1) err_signal(err::rank);
        const word count = reg.left->item_count();
        // One number more than there are positions is allowed: it asks for empty pieces behind the
        // last position. Fewer numbers are fine too, as the last piece then runs to the end.
        if (reg.left->rank() != 0 && count > end_ + 1)
            err_signal(err::length, why::mismatched_left_and_right_argument_lengths);
        if (reg.left->rank() != 0 && reg.left->element() == boolean)
            from_bits(reg.left->data(), count);
        else
            from_counts(pock_ints(reg.left));
        finish(end_);
    }
    const std::vector<entry>& entries() const { return entries_; }
    word total() const { return total_; }

  private:
    void from_bits(const std::uint8_t* bits, word count) {
        entries_.reserve(word(kernels::kern_table.count_ones(bits, 0, count)));
        for (word at = 0; (at += pock_find_bit(bits, at, count - at, true)) < count; ++at) {
            ws_work_on();
            begin(at, 1);
        }
    }
    void from_counts(const std::vector<std::int64_t>& counts) {
        const bool scalar = reg.left->rank() == 0;
        for (word i = 0, n = scalar ? end_ : counts.size(); i < n; ++i) {
            ws_work_on();
            const std::int64_t pieces = counts[scalar ? 0 : i];
            if (pieces < 0) err_signal(err::domain);
            if (pieces != 0) begin(i, word(pieces));
        }
    }
    void begin(word at, word pieces) {
        finish(at);
        // The length stays 0 until the next entry or the end of the axis closes it. Counts 0 2 0 1
        // on an axis of 5 give an entry at 1 with length 2 and one empty piece before it, and one
        // at 3 with length 2: three pieces in all. Position 0 belongs to none.
        entries_.push_back({{at, 0}, pieces - 1});
        if (__builtin_add_overflow(total_, pieces, &total_)) err_signal(err::limit);
    }
    void finish(word at) {
        if (!entries_.empty()) entries_.back().length = at - entries_.back().start;
    }
};

// A part of the right argument along an axis: of every block before it the same stretch.
void cut(slot& made, const piece& p, word blocks, word length, word step, const word* shape) {
    const element_type type = reg.right->element();
    pocket* const result = pock_new_shaped(made, type, reg.right->rank(), shape);
    item_place to(result);
    // A block spans `length` positions of `step` items each. Cutting positions 1 and 2 from a 2 by
    // 5 matrix along its last axis copies items 1 to 2 and then 6 to 7.
    for (word block = 0; block < blocks && p.length * step != 0; ++block) {
        item_place from(reg.right.get(), (block * length + p.start) * step);
        items_copy(to, from, p.length * step);
    }
    if (type != nested) return;
    if (result->item_count() == 0) result->items()[0] = reg.right->items()[0]; // reg.right is empty, too: its prototype
    items_share(result);
    pock_simplify(made);
}

// ⍴ makes the piece, and so it gets the right prototype: (0 0), if the argument begins with (1 2).
void make_empty_piece(slot& made, const word* shape) {
    // The reshape works from reg.right into reg.result, while the caller's unfinished result is in
    // reg.result. Both are put aside here and restored afterwards.
    temp_entry right{pock_share(reg.right.value)}, result{reg.result.give()};
    prim_reshape_to(right->rank(), shape);
    made.take(reg.result);
    reg.right.take(right);
    reg.result.take(result);
}

} // namespace

action prim_partition() {
    pock_require_array(reg.left);
    prim_enclose_ref_in_slot(reg.right);
    if (reg.left->rank() > 1 || reg.right->rank() == 0) err_signal(err::rank);
    const unsigned rank = reg.right->rank(), axis = prim_axis_single(rank, true);
    const auto pieces = runs_that_rise(reg.right->shape()[axis]);
    if (reg.right->item_count() == 0 || pieces.empty()) {
        partition_nothing(axis, pieces.size());
        return action::act_none;
    }
    if (axis != rank - 1) {
        // With the axis at the end each piece is one unbroken stretch of a row. A 2 by 3 by 4
        // argument cut along axis 0 becomes 3 by 4 by 2 here, and the last step turns the result
        // of 3 by 4 by k into k by 3 by 4.
        prim_move_axes_last(axis, 1);
        reg.right.take(reg.result);
    }
    word shape[max_rank];
    // The length cannot be 0 here, since an argument without items has already been dealt with.
    const word length = reg.right->shape()[rank - 1], rows = reg.right->item_count() / length;
    replace_length(shape, rank - 1, pieces.size());
    pock_new_shaped(reg.result, nested, rank, shape);
    temp_entry made;
    for (word row = 0, next = 0; row < rows; ++row)
        for (const piece& p : pieces) {
            made.value = pock_new(reg.right->element(), 1, p.length);
            item_place to(made.get()), from(reg.right.get(), row * length + p.start);
            items_copy(to, from, p.length);
            if (made->is_nested()) {
                items_share(made.get());
                pock_simplify(made);
            }
            reg.result->items()[next++] = made.give();
        }
    if (axis == rank - 1) return action::act_none;
    reg.right.take(reg.result);
    prim_move_last_axis_to(axis);
    return action::act_none;
}

void prim_partitioned_enclose_axis(unsigned axis) {
    pock_require_array(reg.left, why::invalid_left_argument);
    if (reg.right->rank() == 0) {
        // A scalar is repeated to one item for each number on the left before the axis is
        // measured.
        const word length = reg.left->item_count();
        prim_reshape_to(1, &length);
        reg.right.take(reg.result);
    }
    word shape[max_rank], blocks = 1, step = 1;
    const unsigned rank = reg.right->rank();
    const word length = reg.right->shape()[axis];
    replace_length(shape, axis, 0);
    for (unsigned i = 0; i < axis; ++i) blocks *= shape[i];
    for (unsigned i = axis + 1; i < rank; ++i) step *= shape[i];

    const piece_list list(length);
    const word count = list.total();
    pock_new_shaped(reg.result, nested, 1, &count);
    temp_entry made, empty;
    // A result without pieces still keeps an item at place 0, as its prototype: an empty piece of
    // the argument's type.
    if (count == 0) {
        make_empty_piece(made, shape);
        reg.result->items()[0] = made.give();
    }
    word next = 0;
    // One empty piece is made when first needed, and all further ones share it. The axis length is
    // set back to 0 because cutting an earlier piece may have changed it.
    const auto put_empty = [&](word pieces) {
        if (pieces != 0 && empty.empty()) {
            shape[axis] = 0;
            make_empty_piece(empty, shape);
        }
        for (; pieces != 0; --pieces) reg.result->items()[next++] = pock_share(empty.value);
    };
    for (const piece_list::entry& p : list.entries()) {
        put_empty(p.empty);
        if (p.length == 0) {
            put_empty(1);
            continue;
        }
        // A piece as long as the axis is the whole argument, so it is shared instead of copied.
        // Length 0 has to be tested before this, or an axis of length 0 would end up here.
        if (p.length == length) {
            made.share(reg.right.value);
        } else {
            shape[axis] = p.length;
            cut(made, p, blocks, length, step, shape);
        }
        reg.result->items()[next++] = made.give();
    }
}

action prim_partitioned_enclose() {
    if (quad_ml() >= 3) return prim_partition();
    prim_enclose_ref_in_slot(reg.right);
    prim_partitioned_enclose_axis(prim_axis_single(reg.right->rank(), true));
    return action::act_none;
}

} // namespace zalvor
