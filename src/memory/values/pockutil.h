// Constructors for the values that most code makes: numbers, texts and arrays of a given shape, and small helpers over
// whole pockets. A held that is returned carries one reference for the caller, to a shared pocket where there is one.
#pragma once

#include "codes/action.h"
#include "memory/values/acc.h"

#include <algorithm>
#include <span>
#include <string>
#include <string_view>

namespace zalvor {

held pock_from_int(std::int32_t value);
held pock_from_int64(std::int64_t value);
held pock_from_i64_as_float(std::int64_t value); // a float beyond 32 bits
held pock_from_u64(word value);                  // likewise
held pock_from_float(double value);
held pock_from_complex(complex_value value); // a real or an integer where it is one
held pock_from_decimal(decimal_value value); // an integer where it is one

held pock_from_bytes(std::string_view latin1);
held pock_from_utf8(std::string_view text);                  // in the narrowest character type
held pock_from_wstr(std::u16string_view text);               // wchar16
held pock_from_u32str(std::u32string_view text);             // wchar32
held pock_from_texts(std::span<const std::u16string> texts); // a vector with one text in each item
held pock_from_texts(std::span<const std::u32string> texts);
held pock_text_matrix(std::span<const std::u16string> rows); // filled up with blanks
held pock_text_matrix(std::span<const std::u32string> rows);
held pock_char(char32_t c); // scalar, in the narrowest character type

// Text of a simple character array, its shape ignored.
std::u32string pock_to_u32(const pocket* text);
std::u16string pock_to_u16(const pocket* text);
std::string pock_to_utf8(const pocket* text);

// A new array in the slot, its shape written, its items the caller's to write. The shape may lie in the heap, and the
// model may be what the slot held before.
pocket* pock_new_shaped(slot& into, element_type type, unsigned rank, const word* shape);
pocket* pock_new_like(slot& into, element_type type, const slot& model);
template <class T> held pock_from_vector(element_type type, const T* items, word count) {
    pocket* const p = pock_new(type, 1, count);
    std::copy_n(items, count, p->data<T>());
    return p;
}

// Runs of bits; the bits around the run in the target are kept.
void pock_copy_bits(std::uint8_t* to, word to_bit, const std::uint8_t* from, word from_bit, word count);
void pock_fill_bits(std::uint8_t* to, word to_bit, bool value, word count);
// How many of the bits from `first` on stand before one of that value; `count`: there is none.
word pock_find_bit(const std::uint8_t* bits, word first, word count, bool value);

bool pock_same_words(const pocket* a, const pocket* b);
void pock_to_nested(slot& s); // the same array with every item a scalar pocket

// The end of a handler that has its answer at hand.
inline action give(held value) { // takes over the reference
    reg.result.set(value);
    return action::act_none;
}

} // namespace zalvor
