// The built-in functions that are written in APL. A number is given for good: it keys the function that the workspace
// keeps for its source.
#pragma once

namespace zalvor {

enum class apl_source : unsigned {
    first_inverse = 500, // up to 599, numbered in operators/inverse.cpp
    inner_scalar_right = 620,
    inner_scalar_left = 621,
    inner_same_length = 622,
    inner_single_right = 623,
    inner_single_left = 624,
    decode_single_digit = 660,
    unique_model = 700,
    prime_factors = 900,
    function_as_c = 901,
    first_idiom = 4000, // two for each: without a left argument, and with one
};

} // namespace zalvor
