// The decimal library, for the sources of this folder that wrap it. Everybody else uses decimal.h.
#pragma once

#include "numeric/decimal.h"

#define DECIMAL_CALL_BY_REFERENCE 0
#define DECIMAL_GLOBAL_ROUNDING 0
#define DECIMAL_GLOBAL_EXCEPTION_FLAGS 0
#include <bid_conf.h>
#include <bid_functions.h>

#include <bit>

namespace zalvor {

inline BID_UINT128 bid(decimal_value a) { return {{a.low, a.high}}; }
inline decimal_value from_bid(BID_UINT128 a) { return {a.w[0], a.w[1]}; }

} // namespace zalvor
