// What a cell of the bytecode executor holds: a single number that needs no pocket, or whatever a `held` may be.
// Arithmetic on such numbers answers `none` wherever the scalar functions would have to think.
#pragma once

#include "codes/token_codes.h"
#include "memory/heap/memory1.h"
#include "memory/values/number_types.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace zalvor {

// Addresses stay below 2 to the power 49. Above them lie the bits of finite floats, moved up, and at the top 32-bit
// integers.
struct bc_value {
    word bits = 0;

    static constexpr word first_number = word(1) << 49, first_whole = word(0xFFFE) << 48;

    static constexpr bc_value whole(std::int32_t i) { return {first_whole | std::uint32_t(i)}; }
    static bc_value of(held h) { return {h.bits}; }

    bool empty() const { return bits == 0; }
    bool is_whole() const { return bits >= first_whole; }
    bool is_number() const { return bits >= first_number; }
    bool is_pocket() const { return bits - first_address < first_number - first_address; }
    bool is_array() const { return is_number() || (is_pocket() && get()->is_array()); }
    bool is_truth() const { return (bits | 1) == whole(1).bits; }

    std::int64_t integer() const { return std::int32_t(bits); }
    double real() const { return is_whole() ? double(integer()) : std::bit_cast<double>(bits - first_number); }
    held boxed() const { return held::immediate(bits); } // of what is no number
    pocket* get() const { return boxed().get(); }
    pocket* operator->() const { return get(); }
};
constexpr bc_value bc_none;
constexpr bc_value bc_elsewhere{1}; // in the cell of a name whose value is in the symbol table

inline bool bc_both_whole(bc_value x, bc_value y) { return (x.bits & y.bits) >= bc_value::first_whole; }

inline bc_value bc_real(double d) {
    if (d >= INT32_MIN && d <= INT32_MAX && d == std::int32_t(d)) return bc_value::whole(std::int32_t(d));
    return std::isfinite(d) ? bc_value{std::bit_cast<word>(d) + bc_value::first_number} : bc_none;
}

// An item of a simple array; none unless it is such a number.
[[gnu::always_inline]] inline bc_value bc_number_at(const pocket* array, const void* data, word index) {
    using enum element_type;
    const element_type type = array->element(); // tests are foreseen better than a jump through a table
    if (type == int32) return bc_value::whole(static_cast<const std::int32_t*>(data)[index]);
    if (type == float64) return bc_real(static_cast<const double*>(data)[index]);
    if (type > int16 || type == char8) return bc_none;
    if (type == int16) return bc_value::whole(static_cast<const std::int16_t*>(data)[index]);
    if (type == int8) return bc_value::whole(static_cast<const std::int8_t*>(data)[index]);
    return bc_value::whole(bit_at(static_cast<const std::uint8_t*>(data), index));
}

constexpr word bc_scalar_bits = 0xFF, bc_simple_scalar = word(pocket_class::plain); // of a type word: rank and class

inline bc_value bc_number_in(const pocket* p) {
    if ((p->type & (bc_scalar_bits | type_flag::keep_type)) != bc_simple_scalar) return bc_none;
    return bc_number_at(p, p + 1, 0);
}

// A block's length is negative while it is in use.
constexpr std::int64_t bc_scalar_words = 4;
inline bool bc_is_reusable(const pocket* p) { // a single number or character could take its place
    return p->count == 1 && p->length == -bc_scalar_words &&
           (p->type & (bc_scalar_bits | type_flag::mapped)) == bc_simple_scalar;
}

// Names hold numbers in pockets, and those of a call come and go all the time: a few are kept for the next ones.
struct bc_spare_scalars {
    held scalars[8];
    std::size_t count;
};
inline bc_spare_scalars bc_spares;

inline void bc_drop(pocket* p) {
    if (p->is_array() && p->count > 1) [[likely]] {
        --p->count;
    } else if (bc_is_reusable(p) && bc_spares.count < std::size(bc_spares.scalars)) {
        bc_spares.scalars[bc_spares.count++] = p;
    } else if (p->is_plain()) {
        ws_free(p);
    } else {
        held last = p;
        pock_release_pocket(last);
    }
}
inline void bc_let_go(held& shared) { // of a frame or a name table, which goes with its last reference and no sooner
    if (shared && shared->count > 1)
        --std::exchange(shared, held{})->count;
    else
        pock_release(shared);
}
inline void bc_release(bc_value& cell) {
    if (cell.is_pocket()) bc_drop(std::exchange(cell, bc_none).get());
}
inline void bc_clear(slot& s) {
    if (s.is_pocket()) bc_drop(s.get());
    s = {};
}
inline void bc_assign(bc_value& cell, bc_value value) { // takes over the value's reference
    if (const bc_value old = std::exchange(cell, value); old.is_pocket()) bc_drop(old.get());
}
inline bc_value bc_share(bc_value v) {
    if (v.is_pocket()) ++v->count;
    return v;
}

// The value of a pocket, with a reference of its own if it needs one.
inline bc_value bc_read(pocket* p) {
    if (const bc_value number = bc_number_in(p); !number.empty()) return number;
    ++p->count;
    return bc_value::of(p);
}
inline bc_value bc_unbox(held owned) {
    if (!owned.is_pocket()) return bc_value::of(owned);
    const bc_value number = bc_number_in(owned.get());
    if (number.empty()) return bc_value::of(owned);
    bc_drop(owned.get());
    return number;
}

inline element_type bc_type_of(bc_value number) {
    if (!number.is_whole()) return element_type::float64;
    return type_for_number(std::int32_t(number.integer()));
}

inline void bc_write_scalar(pocket* p, bc_value number) {
    p->type = bc_simple_scalar | word(bc_type_of(number)) << 8 | type_flag::squeezed;
    *reinterpret_cast<word*>(p + 1) = number.is_whole() ? word(number.integer()) : number.bits - bc_value::first_number;
}

inline pocket* bc_spare_scalar() { return bc_spares.count ? bc_spares.scalars[--bc_spares.count].get() : nullptr; }
pocket* bc_new_scalar(); // its type and its item are the caller's to write

inline held bc_box_at_hand(bc_value number) { // empty: it takes an allocation
    if (number.is_whole() && number.integer() >= ws_heap.small_int_low && number.integer() <= ws_heap.small_int_high)
        return pock_share(reg.small_integers->items()[number.integer() - ws_heap.small_int_low]);
    pocket* const p = bc_spare_scalar();
    if (p) bc_write_scalar(p, number);
    return p;
}

// Takes over the value's reference. Only a number may need an allocation.
inline held bc_box(bc_value v) {
    if (!v.is_number()) return v.boxed();
    if (const held boxed = bc_box_at_hand(v)) return boxed;
    pocket* const p = bc_new_scalar();
    bc_write_scalar(p, v);
    return p;
}

// Characters stay in pockets. Of an item of a simple array: its code point, or none.
constexpr std::int32_t bc_no_character = -1;
inline std::int32_t bc_character_at(const pocket* array, word index) {
    switch (array->element()) {
    case element_type::wchar8: return array->data()[index];
    case element_type::wchar16: return array->data<char16_t>()[index];
    case element_type::wchar32: return array->data<std::int32_t>()[index];
    default: return bc_no_character;
    }
}
inline std::int32_t bc_character_in(bc_value v) {
    return v.is_pocket() && v->is_simple_scalar() ? bc_character_at(v.get(), 0) : bc_no_character;
}

inline void bc_write_character(pocket* p, element_type type, std::int32_t code) {
    p->type = array_type_word(type, 0);
    *reinterpret_cast<word*>(p + 1) = word(code);
}

// Scalar functions of single numbers in binary arithmetic, by token code.

inline bc_value bc_integer(std::int64_t i) {
    return i == std::int32_t(i) ? bc_value::whole(std::int32_t(i)) : bc_real(double(i));
}

template <class Number> bc_value bc_compare(unsigned function, Number x, Number y) {
    switch (function) {
    case token::less: return bc_value::whole(x < y);
    case token::less_equal: return bc_value::whole(x <= y);
    case token::equal: return bc_value::whole(x == y);
    case token::greater_equal: return bc_value::whole(x >= y);
    case token::greater: return bc_value::whole(x > y);
    case token::not_equal: return bc_value::whole(x != y);
    default: return bc_none;
    }
}

// A comparison is a set of the orders for which it holds, one bit each: less, equal, greater.
constexpr unsigned bc_orders(unsigned comparison) { // none: it isn't one
    switch (comparison) {
    case token::less: return 0b001;
    case token::less_equal: return 0b011;
    case token::equal: return 0b010;
    case token::greater_equal: return 0b110;
    case token::greater: return 0b100;
    case token::not_equal: return 0b101;
    default: return 0;
    }
}
inline bool bc_are_in_order(unsigned orders, bc_value x, bc_value y) { // of whole numbers
    return orders >> ((x.integer() >= y.integer()) + (x.integer() > y.integer())) & 1;
}

// x and y are 32-bit integers, so their sum and product fit.
inline bc_value bc_of_wholes(unsigned function, std::int64_t x, std::int64_t y) {
    const bool truths = ((x | y) & ~1) == 0;
    switch (function) {
    case token::plus: return bc_integer(x + y);
    case token::minus: return bc_integer(x - y);
    case token::times: return bc_integer(x * y);
    case token::divide: return y == 0 ? bc_none : bc_real(double(x) / double(y));
    case token::ceiling: return bc_integer(std::max(x, y));
    case token::floor: return bc_integer(std::min(x, y));
    case token::stile: {
        if (x > 0 && y >= 0) return bc_integer(std::uint32_t(y) % std::uint32_t(x));
        const std::int64_t rest = x == 0 ? y : y % x;
        return bc_integer(rest != 0 && (rest < 0) != (x < 0) ? rest + x : rest);
    }
    case token::or_: return truths ? bc_integer(x | y) : bc_none;
    case token::and_: return truths ? bc_integer(x & y) : bc_none;
    default: return bc_compare(function, x, y);
    }
}

bc_value bc_dyadic_scalar(unsigned function, bc_value x, bc_value y);
bc_value bc_monadic_scalar(unsigned function, bc_value y);

} // namespace zalvor
