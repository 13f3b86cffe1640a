// The decimal128 library behind our own value type. Its exception flags gather in one status word.
#pragma once

#include "memory/acc.h"

#define DECIMAL_CALL_BY_REFERENCE 0
#define DECIMAL_GLOBAL_ROUNDING 0
#define DECIMAL_GLOBAL_EXCEPTION_FLAGS 0
#include <bid_conf.h>
#include <bid_functions.h>

namespace zalvor {

inline _IDEC_flags dec_status = 0;
constexpr _IDEC_round dec_rounding = BID_ROUNDING_TO_NEAREST;

inline BID_UINT128 to_bid(decimal_value v) { return {{v.low, v.high}}; }
inline decimal_value from_bid(BID_UINT128 v) { return {v.w[0], v.w[1]}; }

constexpr decimal_value dec_zero = {0, 0x3040000000000000}; // exponent 0
constexpr decimal_value dec_one = {1, 0x3040000000000000};
constexpr decimal_value dec_largest = {0x378d8e63ffffffff, 0x5fffed09bead87c0}; // 9.99…E6144

inline decimal_value dec_negate(decimal_value v) { return {v.low, v.high ^ word(1) << 63}; }
inline decimal_value dec_from_float(double v) { return from_bid(binary64_to_bid128(v, dec_rounding, &dec_status)); }
inline double dec_to_float(decimal_value v) { return bid128_to_binary64(to_bid(v), dec_rounding, &dec_status); }

} // namespace zalvor
