// f\ and f⍀: every beginning of the axis, reduced.
#include "arrays/cat.h"
#include "arrays/takedrop.h"
#include "arrays/transpose.h"
#include "codes/handlers.h"
#include "codes/messages/general_messages.h"
#include "core/parse.h"
#include "memory/heap/long_work.h"
#include "memory/values/items.h"
#include "memory/values/number_types.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "numeric/fphelp.h"
#include "operators/reduce/bits.h"
#include "operators/reduce/fold.h"
#include "operators/reduce/fold_fast.h"
#include "scalar/axis.h"
#include "scalar/scal.h"
#include "scalar/scalrows.h"
#include "scalar/scalsource.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numeric>

namespace zalvor {

namespace {

using enum element_type;

using kernels::kern_table;

// A kernel knows no interrupt: many items are done piece by piece.
bool run_kernel(kernels::scan_kernel kernel, element_type result, const axis_layout& l) {
    // Counted in items, not bytes.
    constexpr word piece = 1 << 20;
    std::uint8_t* out = pock_new_like(reg.result, result, reg.right)->data();
    const std::uint8_t* x = reg.right->data();
    const word block = l.items * l.step;
    bool fits = true;
    // Both pointers move on by the same number of items, but each by the size of its own type.
    // `goes_on` is true for a part that continues a block begun by an earlier call.
    const auto run = [&](word blocks, word rows, bool goes_on) {
        ws_work_on();
        fits &= kernel(out, x, blocks, rows, l.step, goes_on);
        out += blocks * rows * l.step * info_of(result).bytes;
        x += blocks * rows * l.step * info_of(reg.right->element()).bytes;
    };
    // Short blocks are done several at a time: with blocks of 1000 items, 1048 go into one call. A
    // result that does not fit ends the loop, and what has been written by then is of no use.
    if (block <= piece) {
        const word together = piece / std::max<word>(block, 1);
        for (word done = 0; done < l.blocks && fits; done += together)
            run(std::min(together, l.blocks - done), l.items, false);
        return fits;
    }
    // At least 2, because with a step above 2^20 the division gives 0 and the loop would not
    // advance.
    const word together = std::max<word>(piece / l.step & ~word(1), 2); // even, as the signs of x0-x1+x2-... alternate
    for (word i = 0; i < l.blocks; ++i)
        for (word done = 0; done < l.items && fits; done += together)
            run(1, std::min(together, l.items - done), done != 0);
    return fits;
}

// Compares the argument with 0 and looks for a first 1 among the answers; pock_find_bit gives the
// count when there is none. The right register gets its argument back, while the answers stay in
// the result register.
bool op_scan_all_nonzero() {
    const temp_entry argument{pock_share(reg.right.value)};
    reg.left.set(pock_bool_zero());
    static_cast<void>(scal_dyadic(token::equal)); // plain data: no APL code runs
    reg.left.release();
    reg.right.share(argument.value);
    const word count = argument->item_count();
    return pock_find_bit(reg.result->data(), 0, count, true) == count;
}

// No sum or difference of some of these decimals is rounded, in whatever order they meet: even the largest fits in the
// digits that begin with the last one of any item.
bool add_exactly(const pocket* decimals) {
    // The high word of such a decimal holds its 14 exponent bits from bit 49 on. The sign above
    // them is masked away.
    const auto exponent = [](decimal_value x) { return x.high >> 49 & 0x3FFF; };
    const auto* const x = decimals->data<decimal_value>();
    // x0 goes in here and again in the loop, so the sum is an upper bound for the sizes of all
    // partial sums. There must be at least one item.
    decimal_value sum = dec_abs(x[0]);
    auto lowest = exponent(sum);
    dec_take_errors();
    for (word i = 0, n = decimals->item_count(); i < n; ++i) {
        // A negative zero could come out with another sign when the order changes, so it is
        // refused.
        if (dec_is_negative(x[i]) && dec_is_zero(x[i])) return false;
        lowest = std::min(lowest, exponent(x[i]));
        sum = sum + dec_abs(x[i]);
    }
    // Both tests are needed. Thirty-four nines plus one is exact, but the sum must raise its
    // exponent above that of its items, and then a last digit may have no place.
    return !(dec_status & dec_flag::inexact) && exponent(sum) == lowest;
}

// Items become doubles before their sign is dropped, so the least int32 has a size here too.
template <class Item> double sum_of_sizes(const Item* x, word count) {
    return std::accumulate(x, x + count, 0.0, [](double sum, double item) { return sum + std::fabs(item); });
}

// Below 2^53 a double holds all whole numbers, and no partial sum is larger than the sum of sizes,
// whatever the signs.
bool add_exactly(const std::int32_t* x, word count) { return sum_of_sizes(x, count) < 0x1p53; }

// Each is a multiple of what the last of the 53 binary digits stands for in a larger number.
bool add_exactly(const double* x, word count) {
    // Sizes adding up to 10 give logb 3 and 1.5×2^6 = 96. Doubles from 64 to 128 are 2^-46 apart,
    // so adding 96 and taking it away again rounds an item to a multiple of that. An item that
    // survives unchanged is such a multiple, and sums of these within the bound need no rounding.
    // The factor 1.5 keeps 96 plus or minus an item between the same two powers of 2.
    const double larger = 1.5 * std::exp2(std::logb(sum_of_sizes(x, count)) + 3);
    return std::all_of(x, x + count, [larger](double item) {
        return std::bit_cast<word>((item + larger) - larger) == std::bit_cast<word>(item); // ¯0 isn't such a one
    });
}

bool subtracts_exactly(const axis_layout& l) {
    // 2^22 items of a size up to 2^31 add up to no more than 2^53, so for int32 the length of the
    // axis can settle the matter without a look at the items.
    constexpr word exact_int32_sums = 1 << 22;
    const element_type type = reg.right->element();
    const word count = reg.right->item_count();
    if (type < int32 || (type == int32 && l.items <= exact_int32_sums)) return true;
    if (type == cmpx) return false;
    if (decimal_arithmetic()) {
        scal_convert_argument(reg.right, decf_bid);
        return add_exactly(reg.right.get());
    }
    if (type == int32) return add_exactly(reg.right->data<std::int32_t>(), count);
    return type == float64 && add_exactly(reg.right->data<double>(), count);
}

// x0-(x1-(x2-...)) is x0-x1+x2-..., and likewise with ÷ and ×, as long as nothing is rounded or divided by zero. With
// the shortcut flag, which 9191⌶ sets, rounding is accepted.
bool may_alternate(unsigned function, const axis_layout& l) {
    // Only subtraction can qualify by being exact. Division needs the flag and no zeros: 1÷(2÷0)
    // divides by zero, but 1÷2×0 is 0.
    if (function == token::minus && subtracts_exactly(l)) return true;
    return op_reduce_shortcut_flag &&
           (function == token::minus || (function == token::divide && op_scan_all_nonzero()));
}

bool scan_by_kernel(unsigned function, const axis_layout& l) {
    const std::optional<kernels::fold_op> op = op_fold_kernel(function);
    const element_type type = reg.right->element();
    if (!op || type < int8 || type > float64 || (type == float64 && decimal_arithmetic())) return false;
    if (function == token::minus && !may_alternate(function, l)) return false;
    const unsigned column = kernel_row(type);
    kernels::scan_kernel kernel = kern_table.scan[*op][column];
    // A maximum or minimum is one of the items, so it fits the argument's type and needs no second
    // attempt.
    if (function == token::ceiling || function == token::floor) return run_kernel(kernel, type, l);
    // Whole sums are tried in int32 first and start again as floats when one does not fit.
    // Products go to floats at once.
    if (type != float64 && function != token::times) {
        if (run_kernel(kernel, int32, l)) return true;
        kernel = kern_table.float_sums[*op][column];
    }
    // Floats would round what decimals may hold, so false passes the work on to op_scan_linear.
    if (decimal_arithmetic()) return false;
    run_kernel(kernel, float64, l);
    // One look at the last slice of each block is enough. With 2 blocks, 3 items and step 4 these
    // slices begin at 8 and 20.
    for (word block = 1; block <= l.blocks; ++block) // what is not finite stays so to the end of the axis
        op_require_finite(reg.result->data<double>() + (block * l.items - 1) * l.step, l.step);
    return true;
}

// Each slice of the result follows from the one before; `even` and `odd` are the functions for places of that kind.
bool run_rows(const scal_row& even, const scal_row& odd, const axis_layout& l) {
    const scal_mode mode = scal_mode_in_force();
    scal_convert_argument(reg.right, even.argument);
    std::uint8_t* const out = pock_new_like(reg.result, even.result, reg.right)->data();
    const std::uint8_t* const x = reg.right->data();
    const word slice = l.step * info_of(even.result).bytes;
    // Old flags are cleared, or the check at the end would blame this scan for errors from earlier
    // work.
    scal_take_fp_exceptions();
    dec_take_errors();
    for (word block = 0, at = 0; block < l.blocks; ++block) {
        // The first slice is its own result. One byte offset serves argument and result alike, so
        // a row must give results as wide as its argument.
        std::copy_n(x + at, slice, out + at);
        at += slice;
        for (word i = 1; i < l.items; ++i, at += slice) {
            ws_work_on();
            // For x0-x1+x2 place 1 takes `odd`, the minus, and place 2 takes `even`, the plus.
            // False means that a result does not fit the type of this row.
            if (!(i % 2 ? odd : even).run({out + at, out + at - slice, x + at, l.step, false, false, mode}))
                return false;
        }
    }
    scal_check_exceptions(even);
    return true;
}

bool associates(unsigned function) {
    return function == token::plus || function == token::times || function == token::ceiling ||
           function == token::floor || function == token::or_ || function == token::and_;
}

// Numbers of any type, through the rows of the scalar functions.
bool op_scan_linear(unsigned function, const axis_layout& l) {
    // True for more functions than - and ÷, but may_alternate lets no others through. So times, as
    // the inverse below, stands for ÷ alone.
    const bool alternates = !associates(function);
    if (alternates && !may_alternate(function, l)) return false;
    const unsigned inverse = function == token::minus ? token::plus : token::times,
                   even = alternates ? inverse : function;
    // Read after may_alternate, which can turn the argument into decimals.
    const element_type type = reg.right->element();
    // Moves on to the next row whenever results do not fit. Success is the one way out, so the
    // last row must take whatever comes. `odd` is looked up by the argument type of `even`, since
    // both work on the same converted argument.
    for (const scal_row* row = scal_find_row(even, type, type, decimal_arithmetic());; ++row) {
        const scal_row* const odd = scal_find_row(function, row->argument, row->argument, decimal_arithmetic());
        if (run_rows(*row, *odd, l)) return true;
    }
}

// Whether the order in which the items of a nested array meet changes nothing.
bool items_associate(unsigned function) {
    // Sums qualify up to int32, as adding floats in another order can round differently. ∨ and ∧
    // qualify for booleans alone; on other numbers they are GCD and LCM. Empty items are left to
    // the general way, except for catenation.
    const held* const items = reg.right->items();
    return std::all_of(items, items + reg.right->item_count(), [function](held item) {
        if (function == token::comma) return item->is_array() && item->rank() <= 1;
        if (!item->is_numeric() || item->item_count() == 0) return false;
        const element_type type = item->element();
        if (function == token::plus) return type <= int32;
        if (function == token::ceiling || function == token::floor) return type <= float64;
        return (function == token::or_ || function == token::and_) && type == boolean;
    });
}

// Builds ((x0 f x1) f x2) from the left, one application for each item, where the definition
// groups from the right. So it serves only functions and items for which both come to the same.
void scan_items(unsigned function, const axis_layout& l) {
    temp_entry items, result;
    items.take(reg.right);
    pock_new_like(result, nested, items);
    for (word i = 0, n = items->item_count(); i < n; ++i) {
        reg.result.set(pock_item_at(items, i));
        // Zero marks the first slice of a block, which has nothing before it. With step 4 and 3
        // items these are places 0 to 3, 12 to 15 and so on.
        if (i / l.step % l.items != 0) {
            reg.right.take(reg.result);
            reg.left.share(result->items()[i - l.step]);
            static_cast<void>(handler_table[function].dyadic()); // no APL code runs
        }
        result->items()[i] = reg.result.give();
    }
    reg.left.release();
    reg.result.take(result);
    pock_simplify(reg.result);
}

// Calls scan_rows(rows) with the axis in the last place.
template <class Body> void along_last_axis(const axis_layout& l, unsigned axis, Body scan_rows) {
    // Moving the axis replaces the right register, so scan_rows must fetch its data pointer inside
    // the call. The argument is gone afterwards; a caller that may still need it keeps a share.
    if (l.step != 1) {
        prim_move_axes_last(axis, 1);
        reg.right.take(reg.result);
    }
    // The items of a row now lie side by side, and there is a row for each place of each slice.
    scan_rows(l.blocks * l.step);
    if (l.step == 1) return;
    reg.right.take(reg.result);
    prim_move_last_axis_to(axis);
}

bool scan_bits(unsigned function, const axis_layout& l, unsigned axis) {
    const unsigned truth = scal_truth_table(function);
    // No truth table: the function is not one that maps bits to bits, and the caller tries numbers
    // instead.
    if (truth == 0) return false;
    const bit_fold f(truth);
    if (f.suits_column_scan(l.step)) {
        pock_new_like(reg.result, boolean, reg.right);
        f.scan_columns(reg.result->data(), reg.right->data(), l.blocks, l.items, l.step);
        return true;
    }
    along_last_axis(l, axis, [&](word rows) {
        pock_new_like(reg.result, boolean, reg.right);
        f.scan(reg.result->data(), reg.right->data(), rows, l.items);
    });
    return true;
}

// The definition, for numbers of one type: x0, x0 f x1, x0 f (x1 f x2), ... From the last item to the first, each
// becomes the left argument of all results behind it at once.
template <class Item>
bool scan_by_definition(element_type type, unsigned function, const axis_layout& l, unsigned axis) {
    const scal_row* row = scal_find_row(function, type, type, decimal_arithmetic());
    // Checked before anything is converted: results are written over left and right arguments of
    // the next round, so all must have one type.
    if (row->argument != type || row->result != type) return false;
    scal_convert_argument(reg.right, type);
    const scal_mode mode = scal_mode_in_force();
    // Kept for the case of failure, as along_last_axis may have put a moved copy into the right
    // register.
    temp_entry argument{pock_share(reg.right.value)};
    bool fits = true;
    dec_take_errors();
    along_last_axis(l, axis, [&](word rows) {
        pock_new_like(reg.result, type, reg.right);
        const Item* x = reg.right->data<Item>();
        Item* out = reg.result->data<Item>();
        // For 1-2-3 the row grows from its end: 3, then 2 ¯1, then 1 ¯1 2. Each step applies x[i]
        // to all later results in place, so the work grows with the square of the length.
        for (word r = 0; r < rows && fits; ++r, x += l.items, out += l.items)
            for (word i = l.items; i-- != 0 && fits;) {
                ws_work_on();
                out[i] = x[i];
                Item* const later = out + i + 1;
                fits = i + 1 == l.items || row->run({later, x + i, later, l.items - i - 1, true, false, mode});
            }
    });
    // A decimal error makes the scan fail quietly, whereas floats that are not finite are
    // reported. A complex item counts as two doubles there.
    if (type == decf_bid)
        fits &= !dec_take_errors();
    else if (fits)
        op_require_finite(reg.result->data<double>(), reg.result->item_count() * sizeof(Item) / sizeof(double));
    if (fits)
        pock_squeeze_slot(reg.result);
    else // complex numbers, say
        reg.right.take(argument);
    return fits;
}

// Complex numbers come here for subtraction only. Other functions on them return false and end up
// in the general fold.
bool scan_by_definition(unsigned function, const axis_layout& l, unsigned axis) {
    if (reg.right->element() == cmpx)
        return function == token::minus && scan_by_definition<complex_value>(cmpx, function, l, axis);
    if (decimal_arithmetic()) return scan_by_definition<decimal_value>(decf_bid, function, l, axis);
    return reg.right->element() <= float64 && scan_by_definition<double>(float64, function, l, axis);
}

// x0<(x1<(x2<...)): only its last item meets one like itself, all others meet 0 or 1. So what stands before a pair
// makes of it one of the four functions of a bit, and an item more is another of them.
void scan_comparisons(unsigned function, unsigned axis) {
    const temp_entry items{pock_share(reg.right.value)};
    const axis_layout l(items.get(), axis);
    const word pairs = l.items - 1;
    temp_entry earlier, with_next, with_zero, with_one;
    prim_slice(axis, 0, pairs);
    earlier.take(reg.result);
    // Must leave bits behind, since the loop below reads the answers with bit_at.
    const auto compare = [&](slot& answers) { // with the right register
        reg.left.share(earlier.value);
        static_cast<void>(scal_dyadic(function)); // plain data: no APL code runs
        answers.take(reg.result);
        pock_coerce_slot(answers, boolean);
    };
    prim_slice(axis, 1, pairs);
    reg.right.take(reg.result);
    compare(with_next);
    reg.right.set(pock_bool_zero());
    compare(with_zero);
    reg.right.set(pock_bool_one());
    compare(with_one);

    std::uint8_t* const out = pock_new_like(reg.result, boolean, with_next)->data();
    for (word row = 0; row < l.blocks * l.step; ++row) {
        ws_work_on();
        // Bit 0 is what the items so far make of a 0 behind them, bit 1 what they make of a 1.
        // With no items yet a bit stays itself, hence 0b10.
        unsigned answers = 0b10; // to 0 and to 1, of the items so far
        const auto answer = [&](const slot& bits, word at) { return answers >> bit_at(bits->data(), at) & 1; };
        // The three arrays of answers have `pairs` places along the axis, one fewer than the
        // argument, so offsets are worked out with `pairs` instead of l.items.
        for (word i = 0, at = row / l.step * pairs * l.step + row % l.step; i < pairs; ++i, at += l.step) {
            set_bit_at(out, at, answer(with_next, at));
            // Both answers still see the old `answers`, as it is assigned last. For 3<5<4, the
            // item 3 makes 0 of both bits; then 5<4 is 0, and so is the result.
            answers = answer(with_zero, at) | answer(with_one, at) << 1;
        }
    }
    // The beginning of one item is that item unchanged, not a bit, so the first slice of the
    // argument is put in front of the answers.
    earlier.take(reg.result);
    reg.right.share(items.value);
    prim_slice(axis, 0, 1);
    reg.left.take(reg.result);
    reg.right.take(earlier);
    prim_catenate_axis(axis, false);
    reg.left.release();
    pock_simplify(reg.result);
}

// Primitives that need no application pair by pair.
bool scan_primitive(unsigned function, const axis_layout& l, unsigned axis) {
    // x0⊢(x1⊢x2) is the last item of each beginning, and that is the argument itself.
    if (function == token::right_tack) {
        reg.result.take(reg.right);
        return true;
    }
    if (function == token::left_tack) {
        scan_items(function, l);
        return true;
    }
    if (reg.right->is_nested() ? items_associate(function) : function == token::comma) {
        scan_items(function, l);
        return true;
    }
    const bool compares = function >= token::less && function <= token::not_equal;
    if (compares && reg.right->is_plain() && reg.right->element() != boolean) {
        scan_comparisons(function, axis);
        return true;
    }
    if (!reg.right->is_numeric() || !scal_is_dyadic(function)) return false;
    if (reg.right->element() == boolean) {
        if (scan_bits(function, l, axis)) return true;
        // scan_by_kernel refuses booleans, so bits without a truth table go on as int8.
        pock_coerce_slot(reg.right, int8);
        if (l.items <= INT16_MAX && scan_by_kernel(function, l)) {
            pock_squeeze_slot(reg.result); // sums of up to 32767 bits fit into int16
            return true;
        }
    }
    // From the quickest to the slowest. One that returns false leaves the argument in the right
    // register, perhaps in another type, for the next to try.
    return scan_by_kernel(function, l) || op_scan_linear(function, l) || scan_by_definition(function, l, axis);
}

action op_scan(unsigned token) {
    if (!reg.left.empty()) err_signal(err::syntax, why::function_does_not_take_left_argument);
    if (ns_is_reference(reg.right.value)) {
        prim_axis_single(0, true); // it has none
        reg.result.take(reg.right);
        return action::act_none;
    }
    pock_require_array(reg.right);
    const unsigned axis = prim_axis_single(reg.right->rank(), token == token::backslash);
    const held operand = exec_unwrapped(reg.function.as<code_cell>()->left);
    if (operand.empty()) err_signal(err::syntax);
    // With no items, a single one or an axis of length 1, nothing meets anything, and the operand
    // is not applied.
    if (reg.right->item_count() < 2 || reg.right->shape()[axis] == 1) {
        reg.result.take(reg.right);
        return action::act_none;
    }
    if (op_lift_space_along(axis)) return exec_apply_function(false);
    // These two are defined on bits alone. All others get the narrowest type, which lets numbers
    // that are all 0 or 1 take the way for bits.
    if (operand == held::immediate(token::nor) || operand == held::immediate(token::nand))
        pock_coerce_slot(reg.right, boolean);
    else
        pock_squeeze_slot(reg.right);
    const axis_layout l(reg.right.get(), axis);
    if (operand.is_immediate() && scan_primitive(unsigned(operand.bits), l, axis)) return action::act_none;
    // The general way: op_fold applies the operand item by item and needs a nested array to put
    // its results in.
    pock_new_like(reg.result, nested, reg.right);
    return op_fold(token, l);
}

} // namespace

// Needs numbers in the right register. The answer can be ignored, since addition associates and
// op_scan_linear then goes on until a type fits.
void op_scan_plus(unsigned axis) { scan_primitive(token::plus, axis_layout(reg.right.get(), axis), axis); }

// Returns the setting as it was before. An empty vector just asks for it, a scalar 0 or 1 also
// changes it.
action ibx_reduce_shortcut_switch() {
    if (reg.left) err_signal(err::syntax);
    if (reg.right->rank() > 1) err_signal(err::rank);
    const bool before = op_reduce_shortcut_flag;
    if (reg.right->rank() == 0)
        op_reduce_shortcut_flag = pock_require_numeric_singleton(reg.right.value, 0, 1, 0);
    else if (reg.right->item_count() != 0)
        err_signal(err::domain);
    return give(pock_bool(before));
}

action op_scan_last() { return op_scan(token::backslash); }
action op_scan_first() { return op_scan(token::backslash_first); }

} // namespace zalvor
