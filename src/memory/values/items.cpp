/*
 * Reads single numbers out of arrays. The two item readers look into the data directly by element
 * type and give back the caller's default where there is no pocket, no such item or no suitable
 * type. The other functions leave the conversion to a local_acc on a slot.
 */
#include "memory/values/items.h"

#include "memory/values/convert.h"

namespace zalvor {

using enum element_type;

std::int32_t pock_item_int(const pocket* p, word index, std::int32_t otherwise) {
    if (!p || !p->is_plain()) return otherwise;
    const word count = p->item_count();
    // This has to come before the range test: with one item, index 3 becomes 0 and passes, while
    // an empty array still fails.
    if (count == 1) index = 0;
    if (index >= count) return otherwise;
    switch (p->element()) {
    case boolean: return bit_at(p->data(), index);
    case int8: return p->data<std::int8_t>()[index];
    case int16: return p->data<std::int16_t>()[index];
    case int32: return p->data<std::int32_t>()[index];
    case int64: return std::int32_t(p->data<std::int64_t>()[index]);
    case float64: return convert::cast_item<std::int32_t>(p->data<double>()[index]);
    case decf_bid: return std::int32_t(dec_to_int64(p->data<decimal_value>()[index]));
    default: return otherwise;
    }
}

double pock_item_float(const pocket* p, word index, double otherwise) {
    if (!p || !p->is_plain() || index >= p->item_count()) return otherwise;
    switch (p->element()) {
    case int64: return double(p->data<std::int64_t>()[index]);
    case float64: return p->data<double>()[index];
    case cmpx: return p->data<complex_value>()[index].re;
    case decf_bid: return dec_to_double(p->data<decimal_value>()[index]);
    case boolean:
    case int8:
    case int16:
    // The tests above have passed, so the 0 given here as default is not used.
    case int32: return pock_item_int(p, index, 0);
    default: return otherwise;
    }
}

std::int32_t pock_require_numeric_singleton(held value, std::int32_t low, std::int32_t high, std::uint32_t message) {
    if (!value.is_pocket() || !value->is_numeric() || value->item_count() != 1) err_signal(err::domain, message);
    // The accessor works on a slot, so a second reference goes into one; the caller keeps its own.
    temp_entry kept(pock_share(value));
    const std::int32_t n = local_acc(kept, value_type::int32, message).int32;
    if (n < low || n > high) err_signal(err::domain, message);
    return n;
}

double pock_first_to_float(slot& s) { return local_acc(s, value_type::float64).float64; }
decimal_value pock_first_to_decimal(slot& s) { return local_acc(s, value_type::decf_bid).decf_bid; }

} // namespace zalvor
