/*
 * Converts, copies and fills runs of items with a routine chosen for each pair of element types.
 * At compile time bulk and fill choose the routines and three tables store them; pock_convert_run
 * then picks an entry of the unchecked table by the element types of its two accessors. A position
 * among booleans is a cursor together with a mask of one bit, so steps over them go through fetch,
 * place or skip_bits. Pairs without a conversion get a routine that signals an error unless the
 * count is zero.
 */
#include "memory/values/movs.h"

#include "kernels/kern_table.h"
#include "memory/values/convert.h"
#include "memory/values/pockutil.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace zalvor {

namespace {

using namespace convert;
using enum element_type;

// An empty run is no error even between types that do not convert, so an empty numeric array can
// be copied into a character one.
void domain_if_count(word count) {
    if (count != 0) err_signal(err::domain);
}
void nonce_if_count(word count) {
    if (count != 0) err_signal(err::nonce);
}

// The first item of a byte is its highest bit: mask 0x80 is offset 0, mask 0x10 is offset 3.
word bit_offset(const pock_acc& acc) { return 7 - std::countr_zero(acc.bit_mask); }
void skip_bits(pock_acc& acc, word count) {
    // From offset 5, a step of 6 makes 11: the cursor moves on by one byte and the mask becomes
    // 0x10, offset 3.
    const word at = bit_offset(acc) + count;
    acc.cursor += at >> 3;
    acc.bit_mask = 0x80 >> (at & 7);
}

// Booleans travel as bytes of 0 and 1 in between, eight at a time.
constexpr word chunk = 1024;

void bits_expand_to_bytes(pock_acc& from, std::uint8_t* to, word count) {
    word i = 0;
    for (; i < count && from.bit_mask != 0x80; ++i) to[i] = fetch<boolean>(from);
    for (; i + 8 <= count; i += 8) {
        // The product repeats the byte eight times and the mask keeps another bit in each copy,
        // the highest one in the byte that comes first in memory. Adding 0x7F then carries
        // whatever is not zero into bit 7, and the shift brings it down as a 1. The byte 0xA0
        // gives 1, 0, 1 and five zeros.
        const word spread = word(*from.cursor++) * 0x0101010101010101 & 0x0102040810204080;
        const word bytes = (spread + 0x7F7F7F7F7F7F7F7F) >> 7 & 0x0101010101010101;
        std::memcpy(to + i, &bytes, sizeof bytes);
    }
    for (; i < count; ++i) to[i] = fetch<boolean>(from);
}

void bytes_to_bits(pock_acc& to, const std::uint8_t* from, word count) {
    word i = 0;
    for (; i < count && to.bit_mask != 0x80; ++i) place<boolean>(to, from[i]);
    // The product collects the eight low bits in its top byte, the first item highest: 1, 0, 1 and
    // five zeros give 0xA0. The bytes must be exactly 0 or 1; then no two partial products meet in
    // one bit and nothing carries.
    for (; i + 8 <= count; i += 8) {
        word bytes;
        std::memcpy(&bytes, from + i, sizeof bytes);
        *to.cursor++ = bytes * 0x8040201008040201 >> 56;
    }
    for (; i < count; ++i) place<boolean>(to, from[i]);
}

// The plain loops. The checked forms notice what does not survive the way there and back.
template <class To, class From, bool Checked>
void convert_loop(To* __restrict to, const From* __restrict from, word n) {
    // Changes are gathered and tested once after the loop, which spares it a branch for each item.
    // When the error comes, the target has already been overwritten. A NaN equals nothing, so the
    // checked form refuses it too.
    bool changed = false;
    for (word i = 0; i < n; ++i) {
        const To y = cast_item<To>(from[i]);
        if constexpr (Checked) {
            if constexpr (is_complex<From>)
                changed |= from[i].im != 0 || double(cast_item<double>(y)) != from[i].re;
            else
                changed |= !(cast_item<From>(y) == from[i]);
        }
        to[i] = y;
    }
    if (changed) err_signal(err::domain);
}

// The vector kernels take booleans from and to whole bytes. Answers how many items are left for the plain loops.
template <element_type S, element_type D> word convert_by_kernel(pock_acc& to, pock_acc& from, word n) {
    constexpr auto plain = [](element_type t) { return t >= int8 && t <= float64; };
    if constexpr (S == boolean && plain(D)) {
        // The kernel gets no bit offset, so a run that starts inside a byte is left whole to the
        // plain loops.
        if (from.bit_mask != 0x80) return n;
        const item_of<D> pair[2] = {0, 1};
        // The row follows from the width: 8 bits have log2 3 and row 0, 64 bits have row 3. The
        // pair holds what a 0 and a 1 turn into.
        kernels::kern_table.bool_select[info_of(D).log2_bits - 3](to.cursor, from.cursor, pair, n);
        to.cursor += n * sizeof(item_of<D>);
        skip_bits(from, n);
        return 0;
    } else if constexpr (D == boolean && plain(S)) {
        if (to.bit_mask != 0x80) return n;
        constexpr unsigned single_int8 = 5; // the kernels' row for a single item of that type
        const std::int8_t zero = 0;
        // The kernel writes full bytes, so the rest is placed bit by bit and the bits after the
        // run stay as they are. Of 21 items, 16 are done here and 5 are left.
        const word whole = n & ~word(7);
        kernels::kern_table.compare[kernels::op_not_equal][single_int8][unsigned(S) - unsigned(int8)](
            to.cursor, &zero, from.cursor, whole, 0);
        to.cursor += whole >> 3;
        from.cursor += whole * sizeof(item_of<S>);
        return n - whole;
    }
    return n;
}

template <element_type S, element_type D, bool Checked> void convert_run(pock_acc& to, pock_acc& from, word n) {
    using source = item_of<S>;
    using target = item_of<D>;
    // The kernels do not report values that change, so checked runs go through the plain loops
    // from the start.
    if constexpr (!Checked) n = convert_by_kernel<S, D>(to, from, n);
    if constexpr (S == boolean || D == boolean) {
        std::uint8_t bytes[chunk];
        for (word done = 0; done < n;) {
            // The buffer lies on the stack, so long runs go in steps: 2500 items take 1024, 1024
            // and 452. As the step is a multiple of 8, a bit position at the start of a byte is
            // there again after each full step.
            const word m = std::min(chunk, n - done);
            if constexpr (S == boolean) {
                bits_expand_to_bytes(from, bytes, m);
                // 0 and 1 survive in the number types, so this is unchecked even within a checked
                // run.
                convert_loop<target, std::uint8_t, false>(reinterpret_cast<target*>(to.cursor), bytes, m);
                to.cursor += m * sizeof(target);
            } else {
                convert_loop<bool, source, Checked>(reinterpret_cast<bool*>(bytes),
                                                    reinterpret_cast<const source*>(from.cursor), m);
                from.cursor += m * sizeof(source);
                bytes_to_bits(to, bytes, m);
            }
            done += m;
        }
    } else {
        convert_loop<target, source, Checked>(reinterpret_cast<target*>(to.cursor),
                                              reinterpret_cast<const source*>(from.cursor), n);
        from.cursor += n * sizeof(source);
        to.cursor += n * sizeof(target);
    }
}

template <element_type E, bool Checked> void copy_run(pock_acc& to, pock_acc& from, word n) {
    if constexpr (E == boolean) {
        pock_copy_bits(to.cursor, bit_offset(to), from.cursor, bit_offset(from), n);
        skip_bits(to, n);
        skip_bits(from, n);
    } else {
        // Between equal types no value changes, but the checked form still refuses infinities and
        // NaN in float64. It does so before anything is written.
        if constexpr (E == float64 && Checked) {
            const auto* x = reinterpret_cast<const double*>(from.cursor);
            if (!std::all_of(x, x + n, [](double v) { return std::isfinite(v); })) err_signal(err::domain);
        }
        const word bytes = n * sizeof(item_of<E>);
        // With memmove the two runs may overlap, as when items shift within one array.
        std::memmove(to.cursor, from.cursor, bytes);
        to.cursor += bytes;
        from.cursor += bytes;
    }
}

void share_run(pock_acc& to, pock_acc& from, word n) {
    for (; n != 0; --n) place<nested>(to, pock_share(fetch<nested>(from)));
}

// Items of a nested array: each has its own type, and one value is taken from each.
template <element_type D> void unwrap_run(pock_acc& to, pock_acc& from, word n) {
    for (; n != 0; --n) {
        const pocket* const item = fetch<nested>(from).get();
        if (!item->is_plain() || item->item_count() == 0) err_signal(err::domain);
        // The reader starts at the item's first element, so an item with several gives its first
        // and the others are ignored.
        cursor_acc one(item->element(), item->data());
        one.message = from.message;
        acc_reader_table[unsigned(item->element())][unsigned(D)](&one);
        place<D>(to, one.value<item_of<D>>());
    }
}

// A scalar pocket for each item. The cursors are read again for each: the arrays may move.
template <element_type S> void wrap_run(pock_acc& to, pock_acc& from, word n) {
    for (; n != 0; --n) {
        // The value is copied out before its pocket is made, since that allocation may move the
        // source.
        const item_of<S> x = fetch<S>(from);
        held item;
        if constexpr (S == boolean)
            item = pock_bool(x);
        else if constexpr (S == int8 || S == int16 || S == int32 || S == int64)
            item = pock_from_int64(x);
        else
            item = new_scalar<S>(x);
        place<nested>(to, item);
    }
}

// The order of the cases matters. Nested types are settled before characters are compared with
// numbers, so text can be wrapped and unwrapped. Then int8 to wchar16 is a domain error, float64
// to int64 is nonce, and int16 to float64 reaches convert_run. Apart from nested arrays, char8
// goes only with itself.
template <element_type S, element_type D, bool Checked> constexpr bulk_kernel bulk() {
    if constexpr (S == rats || D == rats) {
        if (is_character(S) || is_character(D)) return [](pock_acc&, pock_acc&, word n) { domain_if_count(n); };
        return [](pock_acc&, pock_acc&, word n) { nonce_if_count(n); };
    } else if constexpr (S == nested && D == nested)
        return share_run;
    else if constexpr (S == nested)
        return unwrap_run<D>;
    else if constexpr (D == nested)
        return wrap_run<S>;
    else if constexpr (std::is_same_v<item_of<S>, item_of<D>> && is_character(S) == is_character(D) &&
                       (S == char8) == (D == char8))
        return copy_run<S, Checked>;
    else if constexpr (is_character(S) != is_character(D) || S == char8 || D == char8)
        return [](pock_acc&, pock_acc&, word n) { domain_if_count(n); };
    else if constexpr (D == int64 && (S == float64 || S == cmpx))
        return [](pock_acc&, pock_acc&, word n) { nonce_if_count(n); };
    else
        return convert_run<S, D, Checked>;
}

template <element_type V, element_type D> void fill_run(pock_acc& to, const void* value, word n) {
    item_of<V> x;
    std::memcpy(&x, value, sizeof x);
    // The value is converted once, before the run, and not for each item.
    const auto y = cast_item<item_of<D>>(x);
    if constexpr (D == boolean) {
        pock_fill_bits(to.cursor, bit_offset(to), y, n);
        skip_bits(to, n);
    } else {
        std::fill_n(reinterpret_cast<item_of<D>*>(to.cursor), n, y);
        to.cursor += n * sizeof y;
        // Each copy in the run is a reference, and all are added in one step: a run of 5 raises
        // the count by 5. The caller's own reference is not used up.
        if constexpr (D == nested) x->count += n;
    }
}

template <element_type V, element_type D> constexpr fill_kernel fill() {
    constexpr auto domain = [](pock_acc&, const void*, word n) { domain_if_count(n); };
    constexpr auto nonce = [](pock_acc&, const void*, word n) { nonce_if_count(n); };
    // Equal types come first, which lets a nested value fill a nested array. Other pairs with a
    // nested side are refused here, where bulk would wrap or unwrap.
    if constexpr (V == D && V != rats)
        return fill_run<V, D>;
    else if constexpr (is_character(V) != is_character(D) && V != nested && D != nested)
        return domain;
    else if constexpr (V == rats || D == rats || D == nested)
        return nonce;
    else if constexpr (V == nested || V == char8 || D == char8)
        return domain;
    else if constexpr (D == int64 && info_of(V).floating)
        return nonce;
    else
        return fill_run<V, D>;
}

} // namespace

// These tables are complete before any code runs, so code that runs during static initialisation
// can use them too.
constinit const type_table<fill_kernel, element_type_count> acc_fill_table =
    make_table<fill_kernel, element_type_count>(
        []<std::size_t V, std::size_t D>() { return fill<element_type(V), element_type(D)>(); });
constinit const type_table<bulk_kernel, element_type_count> acc_bulk_table =
    make_table<bulk_kernel, element_type_count>(
        []<std::size_t S, std::size_t D>() { return bulk<element_type(S), element_type(D), false>(); });
constinit const type_table<bulk_kernel, element_type_count> acc_bulk_checked_table =
    make_table<bulk_kernel, element_type_count>(
        []<std::size_t S, std::size_t D>() { return bulk<element_type(S), element_type(D), true>(); });

void pock_copy_items(slot& to, word to_index, slot& from, word from_index, word count) {
    local_acc target(to), source(from);
    target.seek(to_index);
    source.seek(from_index);
    // This is the unchecked table: a number that the target's type cannot hold is altered without
    // an error.
    pock_convert_run(target, source, count);
}

} // namespace zalvor
