/*
 * Decides whether two values match, answering true or false for the primitives and for callers in
 * C++. Identical references and vectors of bytes are settled at once, and anything else goes to a
 * comparison object. That object walks both values in step, keeping a stack of item lists still to
 * be compared, and stops at the first difference. Simple arrays pass from cheap tests to dearer
 * ones: shape, kind, raw bits, first item, then comparison within the tolerance.
 */
#include "arrays/search/match.h"

#include "kernels/kern_table.h"
#include "memory/heap/long_work.h"
#include "memory/layouts.h"
#include "memory/tables/pool.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "numeric/z.h"
#include "scalar/scal.h"
#include "spaces/doors/net_doors.h"
#include "spaces/space.h"
#include "spaces/stack.h"

#include <algorithm>
#include <cstring>
#include <optional>

namespace zalvor {

namespace {

using enum element_type;

// Both arrays must have the same element type. Items may be single bits, so the last byte can be
// partly used, and its used bits are the high ones. With 13 booleans, one whole byte is compared
// by memcmp, rest is 5, and the shift by 3 drops the unused low bits.
bool same_data(const pocket* a, const pocket* b, word count) {
    const unsigned log2_bits = info_of(a->element()).log2_bits;
    const word bits = count << log2_bits, bytes = bits >> 3;
    if (std::memcmp(a->data(), b->data(), bytes) != 0) return false;
    const unsigned rest = bits & 7;
    return rest == 0 || ((a->data()[bytes] ^ b->data()[bytes]) >> (8 - rest)) == 0;
}

// Real numbers in arrays of two types, the narrower one first, or both of floats.
bool same_real_numbers(const pocket* a, const pocket* b, word count, double tolerance) {
    // Two boolean arrays must not come here, for the kernels have no column for boolean;
    // same_arrays has already decided those by their bits.
    const unsigned narrow = unsigned(a->element()), wide = unsigned(b->element());
    // The kernels' rows begin with boolean, their columns with int8.
    const auto equal = kernels::kern_table.compare[kernels::op_equal][narrow - 1][wide - 2];
    constexpr word chunk = 2048;
    std::uint8_t bits[chunk / 8];
    // For 5000 items the runs are 64, 2048, 2048 and 840. Only the last can be shorter than
    // planned, so start stays a multiple of 64 and falls on a whole byte even in a boolean array.
    for (word start = 0, n = 64; start < count; start += n, n = chunk) { // most arrays that differ do so early
        n = std::min(n, count - start);
        equal(bits, a->data() + (start << info_of(a->element()).log2_bits >> 3),
              b->data() + (start << info_of(b->element()).log2_bits >> 3), n, tolerance);
        if (word(kernels::kern_table.count_ones(bits, 0, n)) != n) return false;
    }
    return true;
}

// The remaining pairs of types, item by item in the wider one.
bool same_items(const pocket* a, const pocket* b, word count, const scal_mode& mode) {
    element_type type = info_of(a->element()).order > info_of(b->element()).order ? a->element() : b->element();
    // Types that share the order of float64 are all read as decimals or all as float64, as the
    // mode says, whichever of them the arrays hold.
    if (info_of(type).order == info_of(float64).order) type = mode.decimal ? decf_bid : float64;
    cursor_acc x(a->element(), a->data()), y(b->element(), b->data());
    const acc_step read_x = acc_reader_table[unsigned(x.element)][unsigned(type)];
    const acc_step read_y = acc_reader_table[unsigned(y.element)][unsigned(type)];
    for (; count != 0; --count) {
        read_x(&x);
        read_y(&y);
        bool same = false;
        switch (type) {
        case float64: {
            const double largest = std::max(std::abs(x.float64), std::abs(y.float64));
            // The plain test comes first because two equal infinities have NaN as their
            // difference, which would fail the second. The tolerance is relative to the larger
            // magnitude: at 0.01, 100 and 101 are equal, as 1 is no more than 1.01.
            same = x.float64 == y.float64 || std::abs(x.float64 - y.float64) <= mode.tolerance * largest;
            break;
        }
        case cmpx: same = scal_complex_tolerant_equal(x.cmpx, y.cmpx, mode.tolerance); break;
        case decf_dpd:
        case decf_bid: same = dec_tolerant_equal(x.decf_bid, y.decf_bid, mode.decimal_tolerance); break;
        case int64: same = x.int64 == y.int64; break;
        case wchar16: same = x.wchar16 == y.wchar16; break;
        case wchar32: same = x.wchar32 == y.wchar32; break;
        default: same = x.wchar8 == y.wchar8;
        }
        if (!same) return false;
    }
    return true;
}

std::span<const std::uint8_t> tokens_of(held code) { // of a typed line or a definition
    if (code->is_array()) return {code->data(), code->item_count()};
    // The tokens begin where the table of lines ends, and the entry of the last line leads to
    // their length, so there must be at least one line.
    const auto text = code.as<code_pocket>();
    const code_pocket::line* const end = text->lines() + text->line_count();
    return {reinterpret_cast<const std::uint8_t*>(end), text->at(end[-1].offset() + 1)};
}

std::span<const held> names_in(held table) {
    if (table.empty()) return {};
    return {table.as<pocket_list>()->begin(), table.as<pocket_list>()->end()};
}

bool same_name(held a, held b) { // in whatever space; or the same constant
    if (a == b || !a.is_pocket() || !b.is_pocket()) return a == b;
    const auto x = a.as<symtab_entry>(), y = b.as<symtab_entry>();
    if (!pool_is_node(x) && !pool_is_node(y)) return x->text() == y->text();
    // A name is never the same as a constant, even if the constant's value is that name's text.
    return pool_is_node(x) && pool_is_node(y) && prim_match_values(x->value, y->value);
}

// Nesting is followed on a stack of its own, not by recursion, so deep arrays don't use up the
// native one.
class comparison {
  public:
    bool same(held a, held b) {
        for (;;) {
            // A true answer here may only mean that the items were pushed and are still to be
            // compared. The whole is the same once no level has anything left.
            if (!same_level(a, b)) return false;
            while (!levels.empty() && levels.back().count == 0) levels.pop_back();
            if (levels.empty()) return true;
            ws_work_on();
            // This reference is finished with before the next same_level, which may push and so
            // move the levels.
            level& l = levels.back();
            a = *l.a++;
            b = *l.b++;
            --l.count;
        }
    }

  private:
    struct level { // items still to be compared
        const held *a, *b;
        word count;
    };
    std::vector<level> levels;
    std::optional<scal_mode> mode;

    bool same_level(held a, held b) {
        if (a == b) return true;
        if (!a.is_pocket() || !b.is_pocket()) return false;
        if (a->is_array() && b->is_array()) return same_arrays(a.get(), b.get());
        if (ns_is_space(a) && ns_is_space(b)) return ns_deref_space(a) == ns_deref_space(b) || scal_ref_match(a, b);
        if (a->kind() != b->kind()) return false;
        if (a->kind() == pocket_class::code_cell) { // the same function of the same operands
            // Three operands are read as a list, so they must lie side by side from left on.
            levels.push_back({&a.as<code_cell>()->left, &b.as<code_cell>()->left, 3});
            return true;
        }
        if (is_dfn(a) && is_dfn(b))
            return a.as<dfn_frame>()->body == b.as<dfn_frame>()->body &&
                   same_source(a.as<dfn_frame>(), b.as<dfn_frame>());
        if (is_tfn(a)) {
            const auto f = a.as<function_object>(), g = b.as<function_object>();
            return f->header_flags() == g->header_flags() && f->lock() == g->lock() && same_source(f, g);
        }
        // Values of other kinds are the same only if they are the same pocket, which was settled
        // at the top.
        const bool is_its_words = a->kind() == pocket_class::cell || a->kind() == pocket_class::external;
        return is_its_words && pock_same_words(a.get(), b.get());
    }

    template <class Function> static bool same_source(const Function* f, const Function* g) {
        return std::ranges::equal(tokens_of(f->code), tokens_of(g->code)) &&
               std::ranges::equal(names_in(f->names), names_in(g->names), same_name);
    }

    bool same_arrays(pocket* a, pocket* b) {
        if (a->rank() != b->rank() || !std::equal(a->shape(), a->shape() + a->rank(), b->shape())) return false;
        // This comes before the test for no items, so an empty text and an empty numeric vector
        // differ.
        if (a->is_nested() != b->is_nested() || a->is_character() != b->is_character()) return false;
        const word count = a->item_count();
        if (a->is_nested()) {
            // An empty nested array still has one item, which stands for those it lacks, and that
            // is compared too.
            levels.push_back({a->items(), b->items(), std::max<word>(count, 1)});
            return true;
        }
        if (count == 0) return true;
        // Squeezing must come before the element types are compared, since all that follows is
        // chosen by the types it leaves.
        if (a->element() == cmpx) pock_squeeze(a);
        if (b->element() == cmpx) pock_squeeze(b);
        if (a->element() == b->element()) {
            if (same_data(a, b, count)) return true;
            // Different bits settle it for whole numbers and characters, but not for floating
            // types: 0 and -0 differ in their bits, and so do numbers equal within the tolerance.
            if (!info_of(a->element()).floating) return false;
        }
        const auto are_short_wholes = [](const pocket* p) { return p->is_numeric() && p->element() <= int32; };
        if (are_short_wholes(a) && are_short_wholes(b) && pock_item_int(a, 0, 0) != pock_item_int(b, 0, 0))
            return false; // most lists that differ do so at once
        // Fetched when first needed, then kept for all deeper levels.
        if (!mode) mode = scal_mode_in_force();
        const bool real = a->is_numeric() && a->element() <= float64 && b->element() <= float64;
        if (!real) return same_items(a, b, count, *mode);
        // The kernels want the narrower type first, and equality doesn't depend on the order.
        if (a->element() > b->element()) std::swap(a, b);
        return same_real_numbers(a, b, count, mode->tolerance);
    }
};

action answer_match(bool wanted) {
    reg.result.set(pock_bool(prim_match_values(reg.left.value, reg.right.value) == wanted));
    return action::act_none;
}

bool are_bytes(held a, held b) { // vectors of one type, so that the same bytes are the same items
    constexpr word whole_array_type = 0xFFF;
    if (!a.is_pocket() || !b.is_pocket() || ((a->type ^ b->type) & whole_array_type) != 0) return false;
    const word type = a->type & whole_array_type;
    return type == array_type_word(int8, 1) || type == array_type_word(wchar8, 1);
}

} // namespace

bool prim_match_values(held a, held b) {
    if (a == b) return true;
    // Byte vectors skip the comparison object and need no mode. Only their type is known to agree
    // so far, so the lengths must be compared before the data is read.
    if (!are_bytes(a, b)) return comparison().same(a, b);
    const word count = a->shape()[0];
    return count == b->shape()[0] && same_data(a.get(), b.get(), count);
}

action prim_match() { return answer_match(true); }
action prim_not_match() { return answer_match(false); }

} // namespace zalvor
