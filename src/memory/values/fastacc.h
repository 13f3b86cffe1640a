// Control numbers: axes, ranks, sizes of windows, shapes. An item counts as a whole number when it lies within 1E¯14 of
// one, however large it is and whatever ⎕CT says.
//
// The tables are indexed by the element type of the source; they have no entry for characters and nested items. Their
// routines allocate nothing. Those that answer a status signal nothing: which error it becomes is the caller's choice.
#pragma once

#include "memory/pocket.h"

#include <array>

namespace zalvor {

constexpr double facc_near_integer_tolerance = 1e-14;

enum class facc_status : std::int32_t {
    too_low = -1,
    converted = 0,
    too_high = 1, // or clamped, at either end
    not_whole = 2,
};

template <class Routine> using facc_table = std::array<Routine*, element_type_count>;

// A number that the output's type can't hold is clamped, and the conversion goes on. Only facc_uint64_kernels end at a
// negative one, with too_low.
extern const facc_table<facc_status(std::int32_t* out, const void* items, word count)> facc_int32_kernels;
extern const facc_table<facc_status(word* out, const void* items, word count)> facc_uint64_kernels;

// Positions counted from 0, of which there are `bound`.
extern const facc_table<facc_status(std::uint32_t* out, const void* items, word count, std::uint32_t origin,
                                    std::uint32_t bound)>
    facc_index_kernels;

// One item, as a float or as a count. DOMAIN ERROR: it isn't real, or no count. Items of integer types are answered as
// they are, negative ones too.
extern const facc_table<double(const void* items, word index)> facc_double_readers;
extern const facc_table<std::int64_t(const void* items, word index)> facc_count_readers;

// The table's routine for a value's items; null unless it is a simple array of numbers.
template <class Routine> Routine* facc_routine_for(const facc_table<Routine>& table, held value) {
    return value.is_pocket() && value->is_plain() ? table[unsigned(value->element())] : nullptr;
}

// What control arguments may be: numbers, or an array of any kind without items.
bool facc_is_control_array(held value);

} // namespace zalvor
