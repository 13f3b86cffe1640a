/*
 * Computes f¨ as a whole for operands that are constants, formulas or certain primitives, without
 * calling them item by item. op_each_fast tries constants and formulas first and then goes to
 * monadic or dyadic, according to whether the left register is filled; op_each_without_items
 * serves arguments that have no items. The helpers check the types and shapes they can deal with
 * and leave the value in reg.result. After a false answer op_each_start goes on to its loop with
 * the same registers, so a helper may change an argument only once it is sure to succeed.
 */
#include "operators/fast/each_fast.h"

#include "arrays/nest.h"
#include "arrays/runs.h"
#include "arrays/search/match.h"
#include "arrays/select/index.h"
#include "core/parse.h"
#include "kernels/kern_table.h"
#include "memory/heap/long_work.h"
#include "memory/values/items.h"
#include "memory/values/movs.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "operators/fast/each_search.h"
#include "operators/fast/formula.h"
#include "operators/fast/run_folds.h"
#include "operators/op.h"
#include "operators/operands/operand_body.h"
#include "operators/operands/whole_arrays.h"
#include "scalar/by_range.h"
#include "scalar/scal.h"
#include "session/display/fmt.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <bit>
#include <climits>

namespace zalvor {

namespace {

// Holds the shape of the value: that of the left argument if there is one and op_each_conform
// picks it, otherwise that of the right. The lengths are copied, so they stay good when the
// registers change afterwards.
struct result_shape {
    unsigned rank;
    word lengths[max_rank];

    result_shape() {
        const slot& governing = reg.left && op_each_conform() ? reg.left : reg.right;
        rank = governing->rank();
        std::copy_n(governing->shape(), rank, lengths);
    }
};

// The value is the argument itself in the shape of the result. The argument is shared and
// reshaped, so a single 5 beside a 2 by 3 array becomes six of them.
bool extend(const slot& argument) {
    const result_shape shape;
    reg.result.share(argument.value);
    op_reshape(reg.result, shape.rank, shape.lengths);
    return true;
}

bool fill_with(held item) {
    const result_shape shape;
    op_fill_result(item, shape.rank, shape.lengths);
    return true;
}

// Gives x≡¨y, or x≢¨y if negate is set, as bits. When both arguments are plain their items are
// simple scalars, which match when they are equal, so the scalar comparison does it all.
bool op_each_match_fast(bool negate) {
    if (reg.left->is_plain() != reg.right->is_plain()) return false;
    const result_shape shape;
    if (reg.left->is_plain()) {
        reg.result.set(op_compute(negate ? token::not_equal : token::equal, reg.left, reg.right));
        return true;
    }
    if (shape.rank == 0) return false;
    pocket* const bits = pock_new_shaped(reg.result, element_type::boolean, shape.rank, shape.lengths);
    // An argument of one item gets step 0, so its pointer stays on that item while the other one
    // moves along.
    const word left_step = reg.left->item_count() != 1, right_step = reg.right->item_count() != 1;
    const held *left = reg.left->items(), *right = reg.right->items();
    for (word i = 0, n = bits->item_count(); i < n; ++i, left += left_step, right += right_step)
        set_bit_at(bits->data(), i, prim_match_values(*left, *right) != negate);
    return true;
}

bool apply_formula(held function) {
    const result_shape shape;
    return op_apply_formula(function, shape.rank, shape.lengths);
}

bool format_numbers() { // one text, cut at its blanks
    if (!reg.right->is_numeric() || reg.right->rank() != 1) return false;
    reg.result.set(disp_format_each_vector(reg.right));
    return true;
}

// Words and other short lists: the call of ⌽, ↑ or ↓ would cost several times what is done to them.
// Each is held meanwhile, since an allocation may give a narrower type to what nobody holds: so some may turn into
// bits.
bool holds_lists(const slot& s) {
    const auto is_list = [](held item) { return item->is_plain() && item->rank() == 1; };
    return s->is_nested() && std::ranges::all_of(pock_span<held>(s.get()), is_list);
}

bool reverse_lists() {
    if (!holds_lists(reg.right)) return false;
    pock_new_like(reg.result, element_type::nested, reg.right);
    for (word i = 0, n = reg.right->item_count(); i < n; ++i) {
        const temp_entry list{pock_share(reg.right->items()[i])};
        const element_type type = list->element();
        const word length = list->shape()[0];
        // Bits don't start at byte borders after reversal, so the general function does them.
        if (type == element_type::boolean) {
            const held bits = op_compute(token::reverse, temp_entry(), list);
            reg.result->items()[i] = bits;
            continue;
        }
        pocket* const reversed = pock_new(type, 1, length);
        reg.result->items()[i] = reversed;
        // Swapping the bytes of the word reverses the items, and the shift drops what lay past the
        // end: for abc, 40 bits go and cba remains. Length 0 is kept out because it would shift by
        // 64, which is undefined.
        if (info_of(type).bytes == 1 && length != 0 && length <= sizeof(word)) { // data take whole words
            *reversed->data<word>() = __builtin_bswap64(*list->data<word>()) >> CHAR_BIT * (sizeof(word) - length);
        } else {
            // The kernels are ordered by item size: 1, 2, 4 and 8 bytes give 0, 1, 2 and 3.
            kernels::kern_table.reverse[std::countr_zero(info_of(type).bytes)](reversed->data(), list->data(), length);
        }
    }
    return true;
}

// The first or last items of simple arrays make a simple one. They are read in the widest type of their kind.
enum class picked_item { first, last };
// The array must have an item, or the place of the last one would wrap round; pick_items refuses
// empty items beforehand.
template <class T> T read_item(const pocket* array, picked_item which) {
    const word at = which == picked_item::first ? 0 : array->item_count() - 1;
    switch (array->element()) {
    case element_type::boolean: return T(bit_at(array->data(), at));
    case element_type::int8: return T(array->data<std::int8_t>()[at]);
    case element_type::int16: return T(array->data<std::int16_t>()[at]);
    case element_type::int32: return T(array->data<std::int32_t>()[at]);
    case element_type::float64: return T(array->data<double>()[at]);
    case element_type::wchar8: return T(array->data()[at]);
    case element_type::wchar16: return T(array->data<char16_t>()[at]);
    default: return T(array->data<char32_t>()[at]);
    }
}
template <class T> void pick_items_as(element_type type, picked_item which) {
    T* const out = pock_new_like(reg.result, type, reg.right)->data<T>();
    std::ranges::transform(pock_span<held>(reg.right.get()), out,
                           [which](held item) { return read_item<T>(item.get(), which); });
    // The items were read in the widest type of their kind, and the values picked may fit a
    // narrower one.
    pock_squeeze(reg.result.get());
}
// The highest rank is 1 for ⊣/ and ⊢/, since on a matrix these give a vector and not a single
// item. First takes one item from an array of any rank.
bool pick_items(picked_item which, unsigned highest_rank = max_rank) {
    // The items of a plain array are simple scalars, and the first or last of such an item is the
    // item itself.
    if (reg.right->is_plain()) return extend(reg.right);
    if (!reg.right->is_nested()) return false;
    unsigned types = 0;
    for (const held item : pock_span<held>(reg.right.get())) {
        if (!item->is_plain() || item->rank() > highest_rank || item->item_count() == 0) return false;
        // Sets one bit for each element type that occurs, which lie_between then compares with a
        // range of types.
        types |= 1U << unsigned(item->element());
    }
    using enum element_type;
    // True if some type is at or above first, none is above last and none below first. If first
    // were 1 and last 3, bits 1 and 3 make 10: 10 shifted by 1 is not 0, 10 is less than 16, and
    // 10 leaves no remainder by 2. With bit 0 added, 11 leaves 1 and fails.
    const auto lie_between = [types](element_type first, element_type last) {
        return types >> unsigned(first) != 0 && types < 2U << unsigned(last) && types % (1U << unsigned(first)) == 0;
    };
    // Integers are tried before floats, so that they aren't turned into doubles without need.
    // Characters mixed with numbers fit none of the ranges and are refused.
    if (lie_between(wchar8, wchar32))
        pick_items_as<char32_t>(wchar32, which);
    else if (lie_between(boolean, int32))
        pick_items_as<std::int32_t>(int32, which);
    else if (lie_between(boolean, float64))
        pick_items_as<double>(float64, which);
    else
        return false;
    return true;
}

bool monadic(held operand) {
    switch (operand.bits) {
    case token::left_tack:
    case token::right_tack: return extend(reg.right);
    // Enclosing a simple scalar changes nothing, so a plain argument is its own value.
    case token::enclose: return reg.right->is_plain() && extend(reg.right);
    case token::disclose:
    case token::up: // ⎕ML tells which is which
        // True for the one of the two that is mix under the present ⎕ML: ↑ below 2, ⊃ from 2 on.
        // Mix leaves simple scalars as they are; the other symbol means first.
        if ((operand.bits == token::disclose) != (quad_ml() < 2)) return reg.right->is_plain() && extend(reg.right);
        return pick_items(picked_item::first);
    case token::format: return reg.right->is_character() ? extend(reg.right) : format_numbers();
    case token::reverse: return reverse_lists();
    case token::tally: prim_item_lengths(1); return true;
    }
    const code_cell* const reduction = op_derived_by(operand, token::slash);
    if (!reduction) return false;
    const held function = exec_unwrapped(reduction->left);
    if (function == held::immediate(token::left_tack)) return pick_items(picked_item::first, 1);
    if (function == held::immediate(token::right_tack)) return pick_items(picked_item::last, 1);
    return op_is_scalar_dyadic(function) && op_each_reduce_fast(unsigned(function.bits));
}

// An argument's items one after the other, held: or an allocation might give them a narrower type while they are read.
class items_by_turns {
  public:
    // Keeps a reference to the argument and not a share of it, so the register has to stay
    // unchanged while the items are read.
    explicit items_by_turns(const slot& argument) : argument_(argument), single_(argument->item_count() == 1) {}

    void go_to(word i) {
        // A single item is fetched at place 0 and then kept for all later places, so the first
        // call must be go_to(0).
        if (i != 0 && single_) return;
        item_.set(argument_->is_plain() ? pock_item_at(argument_, i) : pock_share(argument_->items()[i]));
    }
    slot& item() { return item_; }

    bool are_lists() const {
        const auto is_list = [](held item) { return item->is_plain() && item->rank() <= 1; };
        return argument_->is_plain() ||
               (argument_->is_nested() && std::ranges::all_of(pock_span<held>(argument_.get()), is_list));
    }

  private:
    const slot& argument_;
    bool single_;
    temp_entry item_;
};

// Words and numbers joined to others: again the call would cost several times what it does.
held join_lists(slot& head, slot& tail) {
    using enum element_type;
    constexpr word few = 16; // , looks whether more items fit a narrower type
    const auto length = [](const slot& list) { return list->rank() == 0 ? 1 : list->shape()[0]; };
    const element_type of_head = head->element(), of_tail = tail->element(), type = std::max(of_head, of_tail);
    const word before = length(head), after = length(tail), count = before + after;
    // Empty lists and bits go to the general function below, where the type of the value or the
    // packing takes more care.
    const bool alike = of_head == of_tail, simple = before != 0 && after != 0 && type != boolean;
    // Two int8 items that are both 0 or 1 have to become bits when joined. For 1 and 0 the test
    // gives 0 and holds; for 1 and 2 it gives 2 and fails.
    const bool two_bits = type == int8 && count == 2 && ((*head->data() | *tail->data()) & 0xFE) == 0;
    if (simple && alike && !two_bits) {
        const word first_bytes = before * info_of(type).bytes, bytes = count * info_of(type).bytes;
        // The flag of a single item tells nothing: 0 or 1 alone is a squeezed int8, though several would be bits.
        const word flags = (before > 1 ? head->type : 0) | (after > 1 ? tail->type : 0);
        pocket* const joined = pock_new(type, 1, count);
        // For ab and cd the first part takes 16 bits: the mask keeps ab, and cd is shifted in
        // above it. Neither part is empty here, so the shift stays below 64.
        if (bytes <= sizeof(word)) { // data take whole words
            const unsigned bits = CHAR_BIT * unsigned(first_bytes);
            *joined->data<word>() = (*head->data<word>() & ((word(1) << bits) - 1)) | *tail->data<word>() << bits;
        } else {
            copy_bytes(joined->data(), head->data(), first_bytes);
            copy_bytes(joined->data() + first_bytes, tail->data(), bytes - first_bytes);
        }
        // If one part is known to need its type, the joined list needs it too.
        joined->type |= flags & type_flag::squeezed;
        return joined;
    }
    // What remains for direct copying is short lists of two different integer types, which are
    // widened to the larger one.
    if (!simple || alike || !op_is_whole(of_head) || !op_is_whole(of_tail) || count >= few)
        return op_compute(token::comma, head, tail);
    temp_entry joined{pock_new(type, 1, count)};
    pock_copy_items(joined, 0, head, 0, before);
    pock_copy_items(joined, before, tail, 0, after);
    return joined.give();
}
bool join_each() {
    // These refer to the argument registers, which join_each leaves alone until it is done.
    items_by_turns left(reg.left), right(reg.right);
    if (!left.are_lists() || !right.are_lists()) return false;
    const result_shape shape;
    pock_new_shaped(reg.result, element_type::nested, shape.rank, shape.lengths);
    for (word i = 0, n = reg.result->item_count(); i < n; ++i) {
        ws_work_on();
        left.go_to(i);
        right.go_to(i);
        const held joined = join_lists(left.item(), right.item());
        reg.result->items()[i] = joined;
    }
    return true;
}

// n↑¨ and n↓¨
bool cut_lists(bool drop) {
    // Needs one whole number on the left and several simple lists on the right; all refusals come
    // before reg.left is reshaped.
    const bool is_single = reg.left->is_plain() && reg.left->item_count() == 1;
    if (!is_single || !op_is_whole(reg.left->element()) || reg.right->item_count() == 1 || !holds_lists(reg.right))
        return false;
    const std::int32_t number = pock_item_int(reg.left.get(), 0, 0);
    // Widened first, because the absolute value of the lowest int32 doesn't fit into an int32.
    const word amount = word(std::abs(std::int64_t(number)));
    // The end of the list is kept by a negative take and a positive drop: ¯2↑ and 2↓ give true, 2↑
    // and ¯2↓ false.
    const bool from_end = drop != (number < 0);
    op_reshape(reg.left, 0, nullptr); // as each takes it
    pock_new_like(reg.result, element_type::nested, reg.right);
    for (word i = 0, n = reg.right->item_count(); i < n; ++i) {
        ws_work_on();
        const temp_entry list{pock_share(reg.right->items()[i])};
        const element_type type = list->element();
        if (type == element_type::boolean) {
            const held bits = op_compute(drop ? token::down : token::up, reg.left, list);
            reg.result->items()[i] = bits;
            continue;
        }
        const word length = list->shape()[0], bytes = info_of(type).bytes;
        // For a list of 5, 7↑ wants 7 and keeps 5, which leaves 2 fills, while 2↓ wants and keeps
        // 3. A drop of 9 is cut to 5 and wants nothing.
        const word wanted = drop ? length - std::min(amount, length) : amount, kept = std::min(wanted, length);
        if (wanted == 0) {
            reg.result->items()[i] = list->is_character() ? pock_empty_text() : pock_empty_numeric();
            continue;
        }
        pocket* const part = pock_new(type, 1, wanted);
        reg.result->items()[i] = part;
        // Fills go before the items if the end is kept, and after them if not.
        item_place fills(part, from_end ? 0 : kept);
        if (wanted > kept) items_fill(fills, type, wanted - kept);
        // For ¯7↑ on 5 items the copy starts at place 2 of the new list, behind the fills; for ¯3↑
        // it reads from place 2 of the old one.
        copy_bytes(part->data() + (from_end ? wanted - kept : 0) * bytes,
                   list->data() + (from_end ? length - kept : 0) * bytes, kept * bytes);
    }
    return true;
}

// Numbers that select from one simple vector are its indices.
bool index_vector() {
    if (!reg.left->is_plain() || !op_is_whole(reg.left->element()) || reg.right->rank() != 0 || !reg.right->is_nested())
        return false;
    const held vector = reg.right->items()[0];
    const auto origin = std::int32_t(quad_io());
    // With ⎕IO 1 and length 5, the highest index 5 gives 4 and passes, while 6 gives 5 and is
    // refused. The lower bound is tested first, so the difference can't be negative when it is
    // cast. Bad indices are left to the ordinary call to deal with.
    if (!vector->is_plain() || vector->rank() != 1 || scal_whole_extreme(reg.left.get(), lowest) < origin ||
        word(scal_whole_extreme(reg.left.get(), highest) - origin) >= vector->shape()[0])
        return false;
    // The vector needs a holder of its own, because the next line lets go of the array that
    // encloses it. Afterwards the vector is on the left and the indices are on the right.
    temp_entry items{pock_share(vector)};
    reg.right.take(reg.left);
    reg.left.take(items);
    idx_select_cells(word(origin));
    // The items selected may fit a narrower type than the whole vector did.
    pock_squeeze(reg.result.get());
    return true;
}

// Both tacks give one argument in the shape of the result, even when that argument is a single
// item and the other is not.
bool dyadic(held operand) {
    switch (operand.bits) {
    case token::depth: return op_each_match_fast(false);
    case token::tally: return op_each_match_fast(true);
    case token::left_tack: return extend(reg.left);
    case token::right_tack: return extend(reg.right);
    case token::comma: return join_each();
    case token::up: return cut_lists(false);
    case token::down: return cut_lists(true);
    case token::epsilon: return op_each_member_fast();
    case token::iota: return op_each_index_of_fast();
    case token::tilde: return op_each_without_fast();
    case token::disclose:
    case token::squad: return index_vector();
    default: return false;
    }
}

} // namespace

// Constants and the zero idiom come first, since their value depends on the shape of the arguments
// and not on the items. A remaining dfn is tried as a formula, and its refusal is final here.
bool op_each_fast(held operand) {
    if (const held constant = op_constant_of(operand)) return fill_with(constant);
    if (op_direct_idiom(operand) == idiom::zero) return fill_with(reg.scalar_zero);
    if (is_dfn(operand)) return apply_formula(operand);
    return reg.left ? dyadic(operand) : monadic(operand);
}

// The value has no items, so what counts is its shape and the kind of its fill. Match and tally
// would give numbers, so 0 stands in for them; a tack passes on its argument, reshaped to the
// empty shape if it had a single item.
bool op_each_without_items(held operand) {
    const bool compares = reg.left && operand.bits == token::depth;
    if (compares || operand.bits == token::tally || op_direct_idiom(operand) == idiom::zero)
        return fill_with(reg.scalar_zero);
    if (operand.bits == token::right_tack) return extend(reg.right);
    return operand.bits == token::left_tack && extend(reg.left ? reg.left : reg.right);
}

} // namespace zalvor
