/*
 * Adds up a run of items and leaves the sum in a tagged union, where `type` says which member
 * holds it. Integer sums of every width end in take_integer if they fit 64 bits, so even an int64
 * vector can give an int32 total. Real items follow decimal_arithmetic() and not their own type:
 * doubles may give a decimal sum, and decimals a double. Complex items stay complex in either
 * mode.
 */
#include "operators/reduce/vecsum.h"

#include "kernels/kern_table.h"
#include "memory/heap/long_work.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

void take_integer(vector_total& total, std::int64_t sum) {
    // The cast back and forth is the range test: 2147483647 stays int32, while 2147483648 changes
    // in the cast and goes on to a wider type.
    if (sum == std::int32_t(sum)) {
        total.type = element_type::int32;
        total.int32 = std::int32_t(sum);
    } else if (decimal_arithmetic()) {
        total.type = element_type::decf_bid;
        total.decf_bid = dec_from_int64(sum);
    } else {
        total.type = element_type::float64;
        total.float64 = double(sum);
    }
}

// Beyond 64 bits the sum goes on in the wider arithmetic that is in force.
void add_int64(vector_total& total, const std::int64_t* x, word count) {
    __int128 sum = 0;
    for (word i = 0; i < count; ++i) sum += x[i];
    if (sum == std::int64_t(sum)) return take_integer(total, std::int64_t(sum));
    if (decimal_arithmetic()) {
        total.type = element_type::decf_bid;
        constexpr std::int64_t part = 1'000'000'000'000'000'000;
        // Division truncates toward zero, so both parts have the sign of the sum. For
        // 9223372036854775808 they are 9 and 223372036854775808, each small enough for
        // dec_from_int64.
        total.decf_bid =
            dec_from_int64(std::int64_t(sum / part)) * dec_from_int64(part) + dec_from_int64(std::int64_t(sum % part));
    } else {
        total.type = element_type::float64;
        total.float64 = double(sum);
    }
}

template <class T, class To> void add_decimals(vector_total& total, const T* x, word count, To to) {
    total.type = element_type::decf_bid;
    total.decf_bid = dec_zero;
    for (word i = 0; i < count; ++i) {
        ws_work_on();
        total.decf_bid = total.decf_bid + to(x[i]);
    }
}

} // namespace

bool op_vector_sum(element_type type, const std::uint8_t* data, word first, word count, vector_total& total) {
    const kernels::kernel_table& k = kernels::kern_table;
    // The null pointers only say which type the items have.
    const auto at = [&]<class T>(const T*) { return reinterpret_cast<const T*>(data) + first; };
    switch (type) {
    case element_type::boolean: take_integer(total, k.count_ones(data, first, count)); return true;
    case element_type::int8: take_integer(total, k.sum[0](at((std::int8_t*)nullptr), count)); return true;
    case element_type::int16: take_integer(total, k.sum[1](at((std::int16_t*)nullptr), count)); return true;
    case element_type::int32: take_integer(total, k.sum[2](at((std::int32_t*)nullptr), count)); return true;
    case element_type::int64: add_int64(total, at((std::int64_t*)nullptr), count); return true;
    case element_type::float64: {
        const double* x = at((double*)nullptr);
        if (decimal_arithmetic()) {
            // Each double is converted before it is added, so the additions themselves are
            // decimal.
            add_decimals(total, x, count, dec_from_double);
            return true;
        }
        total.type = type;
        total.float64 = 0;
        k.add_in_order[0](&total.float64, x, count);
        return true;
    }
    case element_type::cmpx: {
        const complex_value* x = at((complex_value*)nullptr);
        total.type = type;
        total.cmpx = {0, 0};
        // The items pass as 2 * count plain doubles, which needs re and im to lie side by side in
        // complex_value.
        k.add_in_order[1](&total.cmpx.re, &x->re, 2 * count);
        return true;
    }
    case element_type::decf_bid: {
        const decimal_value* x = at((decimal_value*)nullptr);
        if (decimal_arithmetic()) {
            add_decimals(total, x, count, [](decimal_value d) { return d; });
            return true;
        }
        total.type = element_type::float64;
        total.float64 = 0;
        for (word i = 0; i < count; ++i) {
            ws_work_on();
            total.float64 += dec_to_double(x[i]);
        }
        return true;
    }
    // Here `total` has not been written, so callers may read it only after true.
    default: return false;
    }
}

} // namespace zalvor
