// Results of single numbers: the narrowest type that holds the value, shared small integers, and the pocket of an
// argument that nobody else holds in place of a new one.
#pragma once

#include "memory/heap/memory1.h"
#include "memory/regs.h"
#include "numeric/decimal.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

// The low byte of a type word is the rank, here 0, and the class, which is 0xF for simple arrays.
inline bool is_simple_scalar(held h) { return h.is_pocket() && (h->type & 0xFF) == 0x0F; }

template <class T> T& scalar_item(pocket* p) { return *reinterpret_cast<T*>(p->words() + 3); }

// The number of a simple scalar that is whole by its type.
inline bool scal_whole_item(pocket* p, std::int64_t& v) {
    switch (p->element()) {
    case element_type::int8: v = scalar_item<std::int8_t>(p); return true;
    case element_type::int16: v = scalar_item<std::int16_t>(p); return true;
    case element_type::int32: v = scalar_item<std::int32_t>(p); return true;
    case element_type::boolean: v = scalar_item<std::uint8_t>(p) >> 7; return true;
    default: return false;
    }
}

namespace scal_detail {

constexpr unsigned one_word_types = 1u << unsigned(element_type::boolean) | 1u << unsigned(element_type::int8) |
                                    1u << unsigned(element_type::int16) | 1u << unsigned(element_type::int32) |
                                    1u << unsigned(element_type::float64);

inline bool is_spare(const slot& s) { // an unshared scalar of one data word, not in a mapped file
    return s.is_pocket() && s->count == 1 && (s->type & (0xFF | type_flag::mapped)) == 0x0F &&
           one_word_types >> unsigned(s->element()) & 1;
}

inline pocket* one_word_result(element_type type) {
    const word type_word = array_type_word(type, 0) | type_flag::squeezed;
    for (slot* const s : {&reg.right, &reg.left})
        if (is_spare(*s)) {
            reg.result.set(s->give());
            reg.result->type = type_word;
            return reg.result.get();
        }
    pocket* const p = ws_alloc(4);
    p->count = 1;
    p->type = type_word;
    reg.result.set(p);
    return p;
}

} // namespace scal_detail

inline void scal_result_float(double x) {
    scalar_item<double>(scal_detail::one_word_result(element_type::float64)) = x;
}
void scal_result_decimal(decimal_value x);

inline void scal_result_bool(bool b) { reg.result.set(pock_bool(b)); }

// The whole data word is written, though the type is narrower: a pocket that is used again has old bytes there.
inline void scal_narrow_int32(std::int32_t v) {
    if (v >= ws_heap.small_int_low && v <= ws_heap.small_int_high)
        reg.result.set(pock_share(reg.small_integers->items()[v - ws_heap.small_int_low]));
    else if (v == std::int8_t(v))
        scalar_item<std::int64_t>(scal_detail::one_word_result(element_type::int8)) = std::int8_t(v);
    else if (v == std::int16_t(v))
        scalar_item<std::int64_t>(scal_detail::one_word_result(element_type::int16)) = v;
    else
        scalar_item<std::int64_t>(scal_detail::one_word_result(element_type::int32)) = v;
}
inline void scal_narrow_int64(std::int64_t v) { // a number beyond 32 bits is a float or a decimal
    if (v == std::int32_t(v)) return scal_narrow_int32(std::int32_t(v));
    if (decimal_arithmetic())
        scal_result_decimal(dec_from_int64(v));
    else
        scal_result_float(double(v));
}
inline void scal_narrow_double(double x) { // ¯0 becomes 0
    if (x >= -2147483648.0 && x <= 2147483647.0 && x == double(std::int32_t(x)))
        scal_narrow_int32(std::int32_t(x));
    else
        scal_result_float(x);
}

} // namespace zalvor
