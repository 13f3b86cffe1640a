#include "arrays/runs.h"

#include "memory/regs.h"
#include "memory/values/pockutil.h"
#include "numeric/decimal.h"

#include <algorithm>

namespace zalvor {

void items_copy(item_place& to, item_place& from, word count) {
    if (to.log2_bits == 0)
        pock_copy_bits(to.data, to.index, from.data, from.index, count);
    else
        copy_bytes(to.address(), from.address(), count << to.log2_bits >> 3);
    to.index += count;
    from.index += count;
}

void items_fill(item_place& to, element_type type, word count, held item) {
    std::uint8_t* const at = to.address();
    if (type == element_type::nested)
        std::fill_n(reinterpret_cast<held*>(at), count, item);
    else if (type == element_type::boolean)
        pock_fill_bits(to.data, to.index, false, count);
    else if (type == element_type::decf_bid || type == element_type::decf_dpd)
        std::fill_n(reinterpret_cast<decimal_value*>(at), count, dec_zero);
    else if (type == element_type::wchar16)
        std::fill_n(reinterpret_cast<char16_t*>(at), count, u' ');
    else if (type == element_type::wchar32)
        std::fill_n(reinterpret_cast<char32_t*>(at), count, U' ');
    else
        std::memset(at, is_character(type) ? ' ' : 0, count << to.log2_bits >> 3);
    to.index += count;
}

void items_repeat(pocket* p, word have, word count) {
    const unsigned log2_bits = info_of(p->element()).log2_bits;
    std::uint8_t* const data = p->data();
    if (log2_bits == 0) {
        for (; have < count && (have & 7) != 0; have = std::min(2 * have, count))
            pock_copy_bits(data, have, data, 0, std::min(have, count - have));
        if (have == count) return;
    }
    // The pattern doubles until it is worth a copy of its own, and is then read from the cache.
    constexpr word worthwhile = 16384;
    word bytes = have << log2_bits >> 3;
    const word wanted = ((count << log2_bits) + 7) >> 3;
    for (; bytes < wanted && bytes < worthwhile; bytes = std::min(2 * bytes, wanted))
        std::memcpy(data + bytes, data, std::min(bytes, wanted - bytes));
    for (word at = bytes; at < wanted; at += bytes) std::memcpy(data + at, data, std::min(bytes, wanted - at));
}

void items_share(pocket* nested, word from) {
    if (!nested->is_nested()) return;
    const held* const items = nested->items();
    for (word i = from, n = std::max<word>(nested->item_count(), 1); i < n; ++i) pock_share(items[i]);
}

} // namespace zalvor
