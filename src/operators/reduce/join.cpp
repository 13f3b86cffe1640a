/*
 * Catenates all items along an axis at once instead of pair by pair. The operand is first
 * recognised as a catenation; for a nested argument a `joiner` then picks the shape that the
 * pieces must fit, measures them and copies them into an array made at its final size. Pieces are
 * read through the right register, so the argument has to be there whenever one is looked at.
 * measure() comes before join(), which works from the length and the types it has gathered. Simple
 * arguments and windows skip the joiner and copy runs of items.
 */
#include "operators/reduce/join.h"

#include "arrays/mixed.h"
#include "arrays/runs.h"
#include "core/parse.h"
#include "memory/heap/long_work.h"
#include "memory/values/movs.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "operators/operands/operand_body.h"
#include "operators/operands/whole_arrays.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>

namespace zalvor {

namespace {

using enum element_type;

// The items of the right argument that make one item of the result.
struct pieces {
    word first, step, count;
    // Lends a pointer out of the array now in the right register: with another array there, all
    // pieces refer to something else.
    pocket* operator[](word i) const { return reg.right->items()[first + i * step].get(); }
};

unsigned rank_of(const pocket* p) { return p->is_array() ? p->rank() : 0; }

// The axis of its arguments along which an operand catenates.
struct catenation {
    enum { first, last, given } along;
    // Read for `first` too, where zero is the axis wanted. For `last` it depends on the rank, so
    // the joiner works it out.
    unsigned axis = 0;
};

// The constant x of {⍺,x,⍵}; an empty `held` for {⍺,⍵}, and nullopt for all other functions.
std::optional<held> constant_between(held function) {
    // The body is read from its end: ⍵, a comma, perhaps a constant with one more comma before it,
    // then ⍺ with nothing left over.
    body_reader body(function);
    if (!body.take(special::omega) || !body.take({token::comma})) return {};
    const held constant = body.take_constant();
    if (constant && !body.take({token::comma})) return {};
    return body.take(special::alpha) && body.at_start() ? std::optional(constant) : std::nullopt;
}

std::optional<catenation> catenation_of(held operand) {
    const code_cell* const with_axis = op_derived_by(operand, token::open_bracket);
    const held function = with_axis ? exec_unwrapped(with_axis->left) : operand;
    // nullopt differs from held{}, so {⍺,⍵} passes here, while a function with a constant, or any
    // other, does not.
    const bool comma =
        function == held::immediate(token::comma) || (!with_axis && constant_between(function) == held{});
    if (!comma && function != held::immediate(token::table)) return {};
    if (!with_axis) return catenation{comma ? catenation::last : catenation::first};
    // The number in brackets counts from the index origin: with origin 1, ,[2] gives axis 1. A
    // number that matches no axis ends in nullopt.
    for (unsigned axis = 0; axis < max_rank; ++axis)
        if (op_is_number(with_axis->right, std::int8_t(axis + quad_io()))) return catenation{catenation::given, axis};
    return {};
}

class joiner {
  public:
    // Catenation begins with the last two pieces: the one of higher rank says what shape all others must fit.
    joiner(pieces all, catenation c) : all(all) {
        // There must be two pieces or more. With equal ranks the last one is the model.
        const pocket *const last = all[all.count - 1], *const before = all[all.count - 2];
        const pocket* const model = rank_of(before) > rank_of(last) ? before : last;
        // Scalars alone join into a vector, hence a rank of at least 1.
        rank = std::max(rank_of(model), 1u);
        axis = c.along == catenation::last ? rank - 1 : c.axis;
        has_axis = c.along != catenation::given || axis < rank_of(model);
        if (rank > 1) std::copy_n(model->shape(), rank, shape);
        // measure() adds up the lengths from this zero. Even an axis beyond the rank lies within
        // `shape`, as catenation_of keeps it below max_rank.
        shape[axis] = 0;
    }

    bool measure() {
        if (!has_axis) return false;
        for (word i = 0; i < all.count; ++i) {
            const pocket* const p = all[i];
            if (!fits(p)) return false;
            const word length = length_of(p);
            if (__builtin_add_overflow(shape[axis], length, &shape[axis])) err_signal(err::limit);
            // A piece without length brings no items, so it has no say in the type of the result.
            if (length != 0) types |= 1u << unsigned(p->is_array() ? p->element() : nested);
        }
        return true;
    }

    held join() const {
        if (pock_shape_count(rank, shape) == 0) return nothing();
        temp_entry made, piece;
        const element_type type = pock_common_type(types);
        pock_new_shaped(made, type, rank, shape);
        // For a 2 3 matrix and a vector of 2 along the last axis, rows is 2, below is 1 and
        // row_length is 4: the matrix fills places 0 to 2 of each row, the vector place 3.
        const word rows = pock_shape_count(axis, shape), below = pock_shape_count(rank - axis - 1, shape + axis + 1);
        const word row_length = shape[axis] * below;
        for (word i = 0, at = 0; i < all.count; ++i) {
            ws_work_on();
            const word n = length_of(all[i]) * below;
            if (n == 0) continue;
            if (!all[i]->is_array()) {
                // fits() admits what is no array into vectors only, so this is exactly one item.
                made->items()[at] = pock_share(all[i]);
            } else if (all[i]->element() == type && type != nested && all[i]->item_count() == n * rows) {
                item_place to(made.get(), at), from(all[i]);
                rows == 1 ? items_copy(to, from, n) : items_copy_rows(to, row_length, from, n, n, rows);
            } else {
                piece.share(all[i]);
                if (const word count = n * rows; piece->item_count() != count) op_reshape(piece, 1, &count); // a scalar
                for (word row = 0; row < rows; ++row) pock_copy_items(made, at + row * row_length, piece, row * n, n);
            }
            at += n;
        }
        if (type == int8) pock_squeeze(made.get()); // single booleans are kept in that type
        return made.give();
    }

  private:
    // Like a catenation, it takes its prototype from the first piece with a length along the axis, or else the first.
    held nothing() const {
        // When the axis has a length, some piece has one too, so the search ends. When it has
        // none, the first piece is taken at once.
        word i = 0;
        while (shape[axis] != 0 && length_of(all[i]) == 0) ++i;
        // The reshape takes its argument from the right register. The whole argument must return
        // there, as the next pieces are read from it.
        const temp_entry argument{pock_share(reg.right.value)};
        reg.right.share(all[i]);
        prim_reshape_to(rank, shape);
        reg.right.share(argument.value);
        return reg.result.give();
    }

    word length_of(const pocket* p) const { return rank_of(p) == rank ? p->shape()[axis] : 1; }

    bool fits(const pocket* p) const {
        if (!p->is_array()) return rank == 1 && ns_is_reference(p);
        if (p->rank() == 0) return true;
        if (p->rank() != rank && p->rank() + 1 != rank) return false;
        // A piece of full rank has a length of its own along the axis to step over, one of lower
        // rank has not. With shape 2 0 4 and axis 1, both 2 5 4 and 2 4 fit.
        const word* const after = p->shape() + axis + (p->rank() == rank);
        return rank == 1 ||
               (std::equal(shape, shape + axis, p->shape()) && std::equal(shape + axis + 1, shape + rank, after));
    }

    pieces all;
    unsigned rank, axis, types = 0;
    bool has_axis;
    word shape[max_rank];
};

// A vector of items of the simple right argument that lie `step` apart; a step may go backwards.
held vector_from(word first, word step, word count) {
    pocket* const made = pock_new(reg.right->element(), 1, count);
    item_place to(made), from(reg.right.get(), first);
    if (step == 1)
        items_copy(to, from, count);
    else
        items_copy_rows(to, 1, from, step, 1, count);
    return made;
}

} // namespace

bool op_join(held operand, const axis_layout& l, unsigned axis) {
    const std::optional<catenation> c = catenation_of(operand);
    // The items of a simple array are scalars, which have no axis that could be given.
    if (!c || (c->along == catenation::given && reg.right->is_plain())) return false;
    temp_entry result{op_new_reduced(nested, axis)};
    for (word i = 0; i < l.blocks * l.step; ++i) {
        // For a 2 3 4 array and its middle axis, i = 5 is place 1 of block 1: first is 1×3×4+1 =
        // 13, and the pieces are items 13, 17 and 21.
        const word first = i / l.step * l.items * l.step + i % l.step;
        held made;
        if (reg.right->is_plain()) {
            made = vector_from(first, l.step, l.items);
        } else {
            joiner j({first, l.step, l.items}, *c);
            if (!j.measure()) return false;
            made = j.join();
        }
        result->items()[i] = made;
    }
    reg.result.take(result);
    return true;
}

bool op_join_with_constant(held operand) {
    if (!reg.right->is_nested() || reg.right->rank() != 1) return false;
    // Empty both for {⍺,⍵} and for functions that are no catenation; neither is dealt with here.
    temp_entry constant{pock_share(constant_between(operand).value_or(held{}))};
    if (constant.empty()) return false;
    const word count = reg.right->shape()[0];
    // Items a b d with the constant c between them become a c b c d: 2×3-1 = 5 places, the even
    // ones from the argument.
    temp_entry pieces{pock_new(nested, 1, 2 * count - 1)}, argument;
    for (word i = 0; i < 2 * count - 1; ++i)
        pieces->items()[i] = pock_share(i % 2 == 0 ? reg.right->items()[i / 2] : constant.value);
    // Set aside while op_join reads the widened vector, and put back even when that returns false,
    // since the caller then goes on with it.
    argument.take(reg.right);
    reg.right.take(pieces);
    const bool joined = op_join(held::immediate(token::comma), axis_layout(reg.right.get(), 0), 0);
    reg.right.take(argument);
    return joined;
}

void op_join_windows(unsigned axis, word size, bool backwards) {
    const axis_layout l(reg.right.get(), axis);
    word shape[max_rank];
    std::copy_n(reg.right->shape(), reg.right->rank(), shape);
    // Five items and size 3 leave 3 windows. Their first items lie one behind the other in a
    // block, so `i` counts through windows and places together.
    const word in_block = (shape[axis] = l.items + 1 - size) * l.step;
    pock_new_shaped(reg.result, nested, reg.right->rank(), shape);
    for (word block = 0; block < l.blocks; ++block)
        for (word i = 0; i < in_block; ++i) {
            const word first = block * l.items * l.step + i;
            const held made =
                backwards ? vector_from(first + (size - 1) * l.step, -l.step, size) : vector_from(first, l.step, size);
            reg.result->items()[block * in_block + i] = made;
        }
}

} // namespace zalvor
