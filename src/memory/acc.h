// Element accessors: read an array item by item in the type the caller computes in, write results in the type of
// their choice. A one-item source repeats its item, an empty one yields the fill.
#pragma once

#include "memory/regs.h"

namespace zalvor {

// What the caller wants to read: an element type, or one of three checked forms of whole numbers.
enum class value_type : std::uint32_t {
    char8, boolean, int8, int16, int32, float64, nested, wchar8, wchar16, wchar32, cmpx, rats, decf_dpd, int64,
    decf_bid,
    unsigned64,   // whole and not negative, else DOMAIN ERROR
    signed64,
    index,        // whole and not negative, else INDEX ERROR
};
constexpr value_type value_type_of(element_type t) { return value_type(unsigned(t)); }

struct complex_value { double re, im; };
struct decimal_value { alignas(16) word low, high; };   // decimal128, binary-integer significand

using acc_step = void (*)(pock_acc*);

struct pock_acc {
    union {
        bool boolean;
        std::int8_t int8;
        std::int16_t int16;
        std::int32_t int32;
        std::int64_t int64;
        word unsigned64;
        double float64;
        std::uint8_t wchar8;
        char16_t wchar16;
        char32_t wchar32;
        complex_value cmpx;
        decimal_value decf_bid{};
        word item;           // nested: the address of a borrowed item
    };
    std::uint8_t* cursor;
    std::uint8_t* start;
    acc_step step;
    value_type wanted;
    element_type element;
    std::uint32_t rank;
    std::uint32_t message;   // of the DOMAIN ERROR that a refused conversion raises
    word count;
    std::uint8_t bit_mask;
    word shape[max_rank];

    void next() { step(this); }
    held item_held() const { return held(reinterpret_cast<pocket*>(item)); }
};

extern pock_acc acc_left, acc_right, acc_result, acc_work;   // paired with the registers of the same name

void pock_acc_attach(pock_acc& acc, slot& s);
void pock_acc_open(pock_acc& acc, slot& s, value_type wanted, std::uint32_t message = 0);
void pock_acc_open_array(pock_acc& acc, slot& s, value_type wanted, std::uint32_t message = 0);
std::uint8_t* pock_acc_new_result(pock_acc& acc, slot& s);

// Makes sure the slot holds an array (cells are resolved); DOMAIN ERROR with the message otherwise.
void pock_require_array(slot& s, std::uint32_t message = 0);
void pock_require_nested(slot& s);

// The item at a ravel position as a scalar pocket (or the nested item itself), with one reference for the caller.
// Of an empty array: its prototype.
held pock_item_at(const slot& s, word position);

// Rows: element type read or written. Columns: value type.
extern const acc_step acc_reader_table[element_type_count][18];
extern const acc_step acc_store_table[element_type_count][element_type_count];
void rt_nop(pock_acc*);

} // namespace zalvor
