// The definition rows: for each scalar function the types in which it can compute, from the narrowest to complex
// numbers, one set for binary and one for decimal arithmetic. Plus, minus, times, maximum, minimum, divide and the
// comparisons come here only with what the vector kernels don't take.
#pragma once

#include "memory/pocket.h"
#include "scalar/scal.h"

namespace zalvor {

// One stretch of items. Operands have the row's argument type; a repeated one is a single item.
struct scal_run {
    void* out;
    const void* left;
    const void* right;
    word count;
    bool left_repeats, right_repeats;
    const scal_mode& mode;
};

struct scal_row {
    enum class after : std::uint8_t {
        nothing,
        narrow,            // the result goes into the narrowest type
        refuse_exceptions, // a raised floating-point or decimal exception is DOMAIN ERROR
        squeeze,           // both, but exceptions count only when an item isn't finite
    };
    bool (*run)(const scal_run& run); // false: a result does not fit, the next row takes over
    element_type argument, result;
    after finish;
};

// DOMAIN ERROR for those raised since they were last taken. Only for rows whose `finish` is `nothing` or
// `refuse_exceptions`.
void scal_check_exceptions(const scal_row& row);

// The first row that can hold items of both types. When its `run` answers false, the caller goes on to the next row,
// `++row`. Nobody looks for an end: a function's widest row must never answer false.
const scal_row* scal_find_row(unsigned token, element_type left, element_type right, bool decimal);

} // namespace zalvor
