// Arrays of numbers as .NET has them, turned into those of another type.
#pragma once

#include <cstdint>

namespace zalvor {

enum class clr_number : std::int32_t { // as System.TypeCode has them
    boolean = 3,
    int8 = 5,
    uint8,
    int16,
    uint16,
    int32,
    uint32,
    int64,
    uint64,
    float32,
    float64
};

// False: some number doesn't fit the wanted type, as 300 and 1.5 don't fit int8. Float types take every finite number,
// rounded. Infinities and NaNs fit no type. When `to` is null the numbers are only checked.
bool clr_copy_numbers(const void* from, clr_number type, void* to, clr_number wanted, std::int64_t count) noexcept;

} // namespace zalvor
