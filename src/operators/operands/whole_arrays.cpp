/*
 * Runs primitives on whole arrays through the registers they read and write, while the caller's
 * own registers wait in temporary entries. `transform` feeds one slot to an engine as right
 * argument and puts the answer back in its place; reshaping, repeating and filling are built on
 * it. The rest looks into operands' cells without counting them, or settles the element types of
 * arrays that have to meet.
 */
#include "operators/operands/whole_arrays.h"

#include "arrays/mixed.h"
#include "arrays/replicate.h"
#include "core/parse.h"
#include "kernels/kern_table.h"
#include "memory/values/movs.h"
#include "memory/values/number_types.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"

namespace zalvor {

namespace {

// The registers of a primitive are empty while one of these lives.
class registers_set_aside {
    temp_entry left, right, result;

  public:
    registers_set_aside() : left(reg.left.give()), right(reg.right.give()), result(reg.result.give()) {}
    ~registers_set_aside() {
        reg.left.take(left);
        reg.right.take(right);
        reg.result.take(result);
    }
};

// The slot may be one of the registers.
template <class Engine> void transform(slot& s, Engine engine) {
    // The slot is emptied before the registers are set aside and filled only after they are back.
    // If it is reg.right itself, filling it inside the block would let the destructor put the old
    // value over the result.
    temp_entry array{s.give()};
    {
        const registers_set_aside aside;
        reg.right.take(array);
        engine();
        array.take(reg.result);
    }
    s.take(array);
}

element_type common_type(const slot& a, const slot& b) {
    return pock_common_type(1u << unsigned(a->element()) | 1u << unsigned(b->element()));
}

template <class T> double largest_magnitude(const pocket* array) {
    const unsigned row = kernel_row(array->element());
    T high, low;
    kernels::kern_table.extreme[0][row](&high, array->data(), array->item_count());
    kernels::kern_table.extreme[1][row](&low, array->data(), array->item_count());
    // Items 3 ¯7 5 have high 5 and low ¯7, which gives 7. Negating as a double lets the least
    // int8, ¯128, become 128 without overflow.
    return std::max(double(high), -double(low));
}

} // namespace

const code_cell* op_derived_by(held function, unsigned operator_code) {
    function = exec_unwrapped(function);
    // A train keeps a function in `code`, where a derived function has its operator, so it is
    // turned away before the comparison.
    if (!function.is_pocket() || function->kind() != pocket_class::code_cell || function->type & code_cell::train)
        return nullptr;
    const code_cell* const cell = function.as<code_cell>();
    return cell->code == held::immediate(operator_code) ? cell : nullptr;
}

held op_constant_of(held function) {
    const code_cell* const cell = op_derived_by(function, token::commute);
    return cell && !exec_is_function(cell->left) ? cell->left : held{};
}

bool op_is_commuted(held function, unsigned primitive) {
    const code_cell* const cell = op_derived_by(function, token::commute);
    return cell && cell->left == held::immediate(primitive);
}

held op_compute(unsigned function, const slot& left, const slot& right) {
    // Shared before the registers are set aside, since `left` and `right` may be those very
    // registers and would then be empty.
    temp_entry first{pock_share(left.value)}, second{pock_share(right.value)};
    const registers_set_aside aside;
    reg.left.take(first);
    reg.right.take(second);
    static_cast<void>(reg.left ? handler_table[function].dyadic() : handler_table[function].monadic());
    return reg.result.give();
}

void op_reshape(slot& s, unsigned rank, const word* shape) {
    transform(s, [=] { prim_reshape_to(rank, shape); });
}

void op_repeat_items(slot& s, word times, unsigned rank, const word* shape) {
    const word count = s->item_count();
    // Items 5 8 three times are 5 5 5 8 8 8, while a reshape alone would cycle 5 8 5 8 5 8. They
    // become a vector first, so that replicating takes single items and not rows. One item, or one
    // time, needs only the reshape.
    if (count > 1 && times > 1) {
        op_reshape(s, 1, &count);
        transform(s, [=] {
            reg.left.set(pock_from_u64(times));
            prim_replicate_expand(0, false);
        });
    }
    op_reshape(s, rank, shape);
}

void op_fill_result(held item, unsigned rank, const word* shape) {
    reg.result.share(item);
    prim_enclose_in_slot(reg.result);
    op_reshape(reg.result, rank, shape);
}

void op_fill_bits(bool value, unsigned rank, const word* shape) {
    op_fill_result(value ? reg.scalar_one : reg.scalar_zero, rank, shape);
}

bool op_unify_exact_types() {
    if (!reg.left->is_plain() || !reg.right->is_plain()) return false;
    const element_type type = common_type(reg.left, reg.right);
    // Floats are refused because 0 and ¯0 are equal with different bits. This comes before either
    // register is coerced, so false leaves both as they were.
    if (type == element_type::nested || info_of(type).floating) return false;
    pock_coerce_slot(reg.left, type);
    pock_coerce_slot(reg.right, type);
    return true;
}

bool op_has_real_items(const pocket* value) { return value->is_numeric() && value->element() <= element_type::float64; }

double op_largest_magnitude(const pocket* array) {
    switch (array->element()) {
    case element_type::boolean: return pock_find_bit(array->data(), 0, array->item_count(), true) < array->item_count();
    case element_type::int8: return largest_magnitude<std::int8_t>(array);
    case element_type::int16: return largest_magnitude<std::int16_t>(array);
    case element_type::int32: return largest_magnitude<std::int32_t>(array);
    default: return largest_magnitude<double>(array);
    }
}

void result_in_parts::append(held owned) {
    temp_entry part{owned};
    if (all.empty()) {
        pock_new_shaped(all, part->element(), rank, shape);
    } else if (part->element() != all->element() && common_type(all, part) != all->element()) {
        // An int16 part after int8 ones makes a wider array, into which the `done` items so far
        // are copied. A part whose type `all` can already take in causes no new array.
        temp_entry wider;
        pock_new_shaped(wider, common_type(all, part), rank, shape);
        pock_copy_items(wider, 0, all, 0, done);
        all.take(wider);
    }
    pock_copy_items(all, done, part, 0, part->item_count());
    done += part->item_count();
}

} // namespace zalvor
