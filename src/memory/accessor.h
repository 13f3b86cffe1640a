// What steps through the items of an array. The slot that it serves knows it, so whoever moves or counts pockets sees
// the item that it has borrowed. values/acc.h opens and uses them.
#pragma once

#include "memory/pocket.h"
#include "numeric/complex.h"
#include "numeric/decimal.h"

namespace zalvor {

// What the caller wants to read: an element type, or one of three checked forms of whole numbers.
enum class value_type : std::uint32_t {
    char8 = unsigned(element_type::char8),
    boolean = unsigned(element_type::boolean),
    int8 = unsigned(element_type::int8),
    int16 = unsigned(element_type::int16),
    int32 = unsigned(element_type::int32),
    float64 = unsigned(element_type::float64),
    nested = unsigned(element_type::nested),
    wchar8 = unsigned(element_type::wchar8),
    wchar16 = unsigned(element_type::wchar16),
    wchar32 = unsigned(element_type::wchar32),
    cmpx = unsigned(element_type::cmpx),
    rats = unsigned(element_type::rats),
    decf_dpd = unsigned(element_type::decf_dpd),
    int64 = unsigned(element_type::int64),
    decf_bid = unsigned(element_type::decf_bid),
    unsigned64, // whole and not negative, else DOMAIN ERROR
    signed64,
    index, // whole and not negative, else INDEX ERROR
};
constexpr unsigned value_type_count = 18;
constexpr value_type value_type_of(element_type t) { return value_type(unsigned(t)); }

struct pock_acc;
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
        word item; // nested: the address of a borrowed item, good until the next step
    };
    std::uint8_t* cursor = nullptr;
    std::uint8_t* start = nullptr;
    acc_step step = nullptr;
    value_type wanted{};
    element_type element{};
    std::uint32_t rank = 0;
    std::uint32_t message = 0; // of the DOMAIN ERROR that a refused conversion raises
    word count = 0;
    std::uint8_t bit_mask = 0x80;
    word shape[max_rank];

    void next() { step(this); }
    held item_held() const { return held(reinterpret_cast<pocket*>(item)); }
    template <class T> T& value() { return *reinterpret_cast<T*>(this); }

    void seek(word index) { // the next item read or written is the one at this ravel position
        const unsigned bits = info_of(element).log2_bits;
        cursor = start + (index << bits >> 3);
        bit_mask = bits == 0 ? 0x80 >> (index & 7) : 0x80;
    }

  protected: // a plain local variable would leave its address behind in the slot: see local_acc
    constexpr pock_acc() {}
    pock_acc(const pock_acc&) = default;
};

} // namespace zalvor
