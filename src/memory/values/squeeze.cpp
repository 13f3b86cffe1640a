/*
 * Changes the element type in which an array's items are stored: to the narrowest that holds them,
 * to one that a caller demands, or to an integer type. A scan of the data finds the narrowest
 * type, while a table tells from two types alone whether one can hold the other's values.
 * Narrowing can write over the same pocket through a buffer; otherwise a new array is filled first
 * and only then replaces the old one in its slot. The squeezed flag links the calls: it records
 * that a scan was made, and coercion in place clears it again.
 */
#include "memory/values/squeeze.h"

#include "kernels/kern_table.h"
#include "memory/heap/stretches.h"
#include "memory/values/convert.h"
#include "memory/values/movs.h"
#include "memory/values/pockutil.h"

#include <algorithm>
#include <xmmintrin.h>

namespace zalvor {

namespace {

using namespace convert;
using enum element_type;

constexpr std::uint16_t bits_of(std::initializer_list<element_type> types) {
    std::uint16_t mask = 0;
    for (const element_type t : types) mask |= 1 << unsigned(t);
    return mask;
}

// For each element_type, in its order: the types whose values it can all hold. Nested arrays hold anything, and nobody
// makes rationals.
constexpr std::uint16_t holds_every[element_type_count] = {
    bits_of({char8}),
    bits_of({boolean}),
    bits_of({boolean, int8}),
    bits_of({boolean, int8, int16}),
    bits_of({boolean, int8, int16, int32}),
    bits_of({boolean, int8, int16, int32, float64}),
    0x7FFF,
    bits_of({char8, wchar8}),
    bits_of({char8, wchar8, wchar16}),
    bits_of({char8, wchar8, wchar16, wchar32}),
    bits_of({boolean, int8, int16, int32, float64, cmpx}),
    0,
    bits_of({boolean, int8, int16, int32, float64, decf_dpd}),
    bits_of({boolean, int8, int16, int32, float64, cmpx, decf_dpd, int64}),
    bits_of({boolean, int8, int16, int32, float64, decf_dpd, int64, decf_bid}),
};

element_type narrowest_by_kernel(element_type type, const void* data, word count) {
    // The rows have no gap for nested, which stands between the numbers and the wide characters.
    // int8 has the number 2 and gets row 0, float64 has 5 and gets row 3, wchar16 has 8 and gets
    // row 5. Types below int8 must not come here, since the unsigned difference would wrap.
    const unsigned row = unsigned(type) - (is_character(type) ? 3 : 2);
    return element_type(kernels::kern_table.narrowest_type[row](data, count));
}

element_type narrowest_float(const double* x, word count) {
    for (word i = 0; i < std::min<word>(count, 8); ++i) // settles most arrays that stay as they are
        if (!is_int32(x[i])) return float64;
    const unsigned state = _mm_getcsr(); // a refused conversion is no arithmetic exception
    const element_type type = narrowest_by_kernel(float64, x, count);
    _mm_setcsr(state);
    return type;
}

// Negative values count as their complement; bit 1 keeps them from making a boolean.
element_type type_of_extent(std::uint32_t extents) {
    // The values were ORed together, so the highest bit that occurs decides: 5 and 300 give 301,
    // hence int16. A lone -1 gives 0 | 2 = 2 and int8; -128 gives 127 and still int8; -129 gives
    // 130 and int16.
    if (extents < 2) return boolean;
    if (extents < 128) return int8;
    return extents < 32768 ? int16 : int32;
}

element_type narrowest_decimal(const decimal_value* x, word count) {
    std::uint32_t extents = 0;
    for (word i = 0; i < count; ++i) {
        // The range is tested before the conversion below, so that neither dec_to_int64 nor the
        // cast to 32 bits can lose anything. One item that fails settles the answer.
        if (!(x[i] == dec_round(x[i]) && x[i] >= dec_from_int64(INT32_MIN) && x[i] <= dec_from_int64(INT32_MAX)))
            return decf_bid;
        const auto v = std::int32_t(dec_to_int64(x[i]));
        extents |= v < 0 ? ~v | 2 : v;
    }
    return type_of_extent(extents);
}

// Narrows the data where they lie: front to back, through a buffer, since source and target overlap.
void convert_in_place(pocket* p, element_type target) {
    const element_type source = p->element();
    constexpr word step = 1024;
    alignas(16) std::uint8_t buffer[step * 16];
    cursor_acc from(source, p->data()), to(target, p->data());
    for (word left = p->item_count(); left != 0;) {
        const word n = std::min(left, step);
        cursor_acc made(target, buffer), copied(target, buffer);
        pock_convert_run(made, from, n);
        pock_convert_run(to, copied, n);
        left -= n;
    }
    // The element type sits in bits 8 to 11 of the type word. It changes only after the loop, when
    // all items have their new form, and before pock_trim looks at the pocket.
    p->type = (p->type & ~word(0xF00)) | word(target) << 8;
    pock_trim(p);
}

element_type narrowest_type_of(const pocket* p) {
    return pock_narrowest_type(p->element(), p->data(), p->item_count());
}

void replace_by_empty(slot& s, element_type target) {
    temp_entry made;
    pock_new_like(made, target, s);
    s.take(made);
}

} // namespace

bool pock_holds(element_type target, element_type source) {
    // The row belongs to the target and the bit to the source: int16 holds int8, but not the other
    // way round, whatever the values are.
    return holds_every[unsigned(target)] >> unsigned(source) & 1;
}

element_type pock_narrowest_type(element_type type, const std::uint8_t* data, word count) {
    switch (type) {
    case int8:
    case int16:
    case int32:
    case wchar16:
    case wchar32: return narrowest_by_kernel(type, data, count);
    case float64: return narrowest_float(reinterpret_cast<const double*>(data), count);
    case decf_dpd:
    case decf_bid: return narrowest_decimal(reinterpret_cast<const decimal_value*>(data), count);
    case cmpx: {
        const auto* x = reinterpret_cast<const complex_value*>(data);
        // One imaginary part other than zero keeps the array complex. Otherwise the pairs are
        // scanned as a row of 2 × count doubles.
        if (!std::all_of(x, x + count, [](complex_value z) { return z.im == 0; })) return cmpx;
        return narrowest_float(&x->re, 2 * count); // the zeros between change nothing
    }
    default: return type;
    }
}

// Works on the pocket itself even if it is shared: all holders see the narrower type, and the
// values stay equal. The flag is set before the scan, also when nothing changes, so that a second
// call returns at once.
bool pock_squeeze(pocket* p) {
    if (!p->is_plain() || p->type & (type_flag::squeezed | type_flag::keep_type | type_flag::mapped)) return false;
    p->type |= type_flag::squeezed;
    element_type narrowest = narrowest_type_of(p);
    if (narrowest == boolean && p->item_count() < 2) narrowest = int8; // single booleans are kept as int8
    // The second test is for a boolean array of fewer than two items: the line above has just
    // asked for int8, which would mean widening in place.
    if (narrowest == p->element() || (p->element() == boolean && narrowest == int8)) return false;
    convert_in_place(p, narrowest);
    return true;
}

void pock_squeeze_slot(slot& s) {
    if (!s.is_pocket() || !s->is_array()) err_signal(err::domain);
    // A nested array is handled one level deep: its direct items are offered to pock_squeeze, and
    // nothing descends further.
    if (!s->is_nested()) return (void)pock_squeeze(s.get());
    for (word i = 0, n = s->item_count(); i < n; ++i)
        if (const held item = s->items()[i]; item.is_pocket()) pock_squeeze(item.get());
}

void pock_coerce_slot(slot& s, element_type target) {
    if (!s.is_pocket() || !s->is_array()) err_signal(err::domain);
    pocket* const p = s.get();
    const element_type source = p->element();
    const word count = p->item_count();
    if (target == decf_dpd) target = decf_bid;
    // An empty array has no values that could fail to fit, so it changes to the target type even
    // from text or nested, and keeps its shape.
    if (count == 0 && p->rank() > 0) {
        if (source != target) replace_by_empty(s, target);
        return;
    }
    if (source == nested) err_signal(err::domain);
    if (source == target) return;
    if (is_character(source) != is_character(target) || is_numeric(source) != is_numeric(target))
        err_signal(err::domain);

    if (!pock_holds(target, source)) {
        // A squeezed array already has its narrowest type, so a scan could not help. The exception
        // is a single int8, which may be a 0 or 1 that pock_squeeze declined to store as a
        // boolean. Floating items that fail here still get the checked conversion, one by one;
        // other types end in DOMAIN ERROR.
        const bool narrowest = p->type & type_flag::squeezed && !(source == int8 && count == 1);
        if (narrowest || !pock_holds(target, narrowest_type_of(p))) {
            if (!info_of(source).floating) err_signal(err::domain);
            return pock_convert_checked(s, target);
        }
    }
    const element_info &to = info_of(target), &from = info_of(source);
    // Converting in place needs items that are neither wider nor more strictly aligned: float64 to
    // int32 can stay where it is, int32 to float64 cannot.
    const bool fits = to.log2_bits <= from.log2_bits && to.alignment <= from.alignment;
    // Whoever else holds it may rely on its type: the pool of constants is ordered by it.
    if (!fits || p->count > 1 || p->type & type_flag::mapped) {
        temp_entry made;
        pock_new_like(made, target, s);
        ws_in_stretches(count, [&](word start, word end) { pock_copy_items(made, start, s, start, end - start); });
        s.take(made);
    } else {
        convert_in_place(p, target);
        // The type was now chosen by the caller and may be wider than the values need, so a later
        // pock_squeeze has to scan again.
        p->type &= ~type_flag::squeezed;
    }
}

void pock_convert_checked(slot& s, element_type target) {
    temp_entry made;
    pock_new_like(made, target, s);
    {
        // This inner block ends both accessors, which point into the two arrays, before the slot
        // gives up its old one. An error in the loop leaves the slot's array as it was.
        local_acc to(made), from(s);
        const acc_step read = acc_reader_table[unsigned(from.element)][unsigned(target)];
        const acc_step store = acc_store_table[unsigned(to.element)][unsigned(target)];
        for (word n = from.count; n != 0; --n) {
            read(&from);
            to.decf_bid = from.decf_bid; // the widest value: all 16 bytes
            store(&to);
        }
    }
    s.take(made);
}

namespace {

struct bounds {
    double low = 0, high = 0;
    template <class T> static bounds of(const T* x, word count) {
        // Reads the first item unasked, so the array must not be empty; pock_make_integral deals
        // with empty ones beforehand.
        bounds b{cast_item<double>(x[0]), cast_item<double>(x[0])};
        for (word i = 1; i < count; ++i) {
            const double v = cast_item<double>(x[i]);
            b.low = v < b.low ? v : b.low;
            b.high = v > b.high ? v : b.high;
        }
        return b;
    }
    static bounds of(const pocket* p) {
        switch (p->element()) {
        case float64: return of(p->data<double>(), p->item_count());
        case cmpx: return of(p->data<double>(), 2 * p->item_count());
        default: return of(p->data<decimal_value>(), p->item_count());
        }
    }
    element_type integral_type(element_type beyond) const {
        // A negative low counts as its complement, so one bound serves both signs: low -128 gives
        // 127, and 127.25 < 128 makes int8, while -129 gives 128 and int16. A low of -1 with a
        // high of 0 gives 0, which is why the sign is asked again before boolean is chosen.
        const double bound = low <= 0 && -1 - low > high ? -1 - low : high;
        // Items may be a rounding error away from whole numbers, hence the quarters.
        if (!(bound - 0.25 <= int32_high)) return beyond;
        if (bound + 0.25 < 2) return low < 0 ? int8 : boolean;
        if (bound + 0.25 < 128) return int8;
        return bound + 0.25 < 32768 ? int16 : int32;
    }
};

} // namespace

void pock_make_integral(slot& s) {
    const element_type source = s->element();
    // An empty array of whatever type becomes an empty numeric one: a vector becomes the common
    // empty vector, while other ranks keep their shape.
    if (s->item_count() == 0) {
        if (s->rank() == 1)
            s.set(pock_empty_numeric());
        else
            replace_by_empty(s, boolean);
    } else if (!s->is_numeric())
        err_signal(err::domain);
    else if (!info_of(source).floating)
        pock_squeeze(s.get());
    else if (const auto target = bounds::of(s.get()).integral_type(source == cmpx ? float64 : source); target != source)
        pock_convert_checked(s, target);
}

} // namespace zalvor
