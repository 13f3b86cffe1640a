/*
 * Looks for one character or whole number in each list of a nested array without a call per list.
 * The three entries first test the arguments with is_single and may_hold, so that declining leaves
 * the registers untouched, and then make a result shaped like the nested argument. search_each
 * runs over the lists, where place_in gives the item's place, or the list's length if it isn't
 * there. A callback turns that into a bit, an index or a shortened list.
 */
#include "operators/fast/each_search.h"

#include "codes/token_codes.h"
#include "memory/heap/long_work.h"
#include "memory/values/chars.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "operators/operands/whole_arrays.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <bit>
#include <climits>
#include <cstdint>

namespace zalvor {

namespace {

using enum element_type;

constexpr word longest_list = 1000; // beyond, the search itself is quicker

bool is_single(const slot& sought) {
    return sought->is_plain() && sought->item_count() == 1 &&
           (sought->is_character() || op_is_whole(sought->element()));
}

// The lists have to be all text or all numbers, as the sought item is. The test element() <= int32
// rests on the order of element_type, and place_in reads a type without a case of its own as
// char32_t.
bool may_hold(const slot& lists, const slot& sought) {
    const bool are_texts = sought->is_character();
    return lists->is_nested() && lists->rank() != 0 && lists->item_count() > 1 &&
           std::ranges::all_of(pock_span<held>(lists.get()), [are_texts](held list) {
               return list->is_plain() && list->rank() == 1 && list->shape()[0] <= longest_list &&
                      (are_texts ? list->is_character() : list->element() <= int32);
           });
}

template <class T> word place_among(const pocket* list, std::int64_t sought) {
    const T* const items = list->data<T>();
    return word(std::find(items, items + list->shape()[0], sought) - items);
}

// Words of text are so short that no branch could foretell where a character stands: eight are compared at once.
template <> word place_among<std::uint8_t>(const pocket* list, std::int64_t sought) {
    // ones has a 1 in each byte, so multiplying repeats the character eight times, and the XOR
    // leaves 0 where it stands. Seeking 'a' in 'banana' makes the first two differences 3 and 0;
    // the lowest bit of same is then bit 15, and 15 / 8 gives place 1.
    constexpr word ones = ~word(0) / UINT8_MAX, high_bits = ones << (CHAR_BIT - 1);
    const word count = list->shape()[0];
    // No byte can equal a wider character, and its product with ones would spill over into
    // neighbouring bytes.
    if (sought > UINT8_MAX) return count;
    for (word i = 0; i < count; i += sizeof(word)) {
        const word differences = list->data<word>()[i / sizeof(word)] ^ ones * word(sought);
        // The lowest bit stands for the first byte that is the same. Those above it may be wrong.
        const word same = (differences - ones) & ~differences & high_bits;
        // The last word can reach past the end of the list, where a byte may happen to match; min
        // turns that into the length, which means not found.
        if (same != 0) return std::min(count, i + word(std::countr_zero(same)) / CHAR_BIT);
    }
    return count;
}

word place_in(const pocket* list, std::int64_t sought) { // its length if it isn't there
    switch (list->element()) {
    case boolean: // has no numbers but 0 and 1
        // As a word a negative number is huge, so -1 is ruled out here just as 2 is.
        return word(sought) > 1 ? list->shape()[0] : pock_find_bit(list->data(), 0, list->shape()[0], sought != 0);
    case int8: return place_among<std::int8_t>(list, sought);
    case int16: return place_among<std::int16_t>(list, sought);
    case int32: return place_among<std::int32_t>(list, sought);
    case wchar8: return place_among<std::uint8_t>(list, sought);
    case wchar16: return place_among<char16_t>(list, sought);
    default: return place_among<char32_t>(list, sought);
    }
}

// Calls found(i, place, length) for each list.
template <class Found> void search_each(const slot& lists, const slot& item, Found found) {
    const std::int64_t sought =
        item->is_character() ? std::int64_t(rt_char_at(item.get(), 0)) : pock_item_int(item.get(), 0, 0);
    for (word i = 0, n = lists->item_count(); i < n; ++i) {
        ws_work_on();
        const pocket* const list = lists->items()[i].get();
        found(i, place_in(list, sought), list->shape()[0]);
    }
}

} // namespace

bool op_each_member_fast() {
    if (!is_single(reg.left) || !may_hold(reg.right, reg.left)) return false;
    std::uint8_t* const bits = pock_new_like(reg.result, boolean, reg.right)->data();
    search_each(reg.right, reg.left, [=](word i, word place, word length) { set_bit_at(bits, i, place != length); });
    return true;
}

bool op_each_index_of_fast() {
    if (!is_single(reg.right) || !may_hold(reg.left, reg.right)) return false;
    std::int32_t* const places = pock_new_like(reg.result, int32, reg.left)->data<std::int32_t>();
    const word origin = quad_io();
    // place is at most longest_list, so int32 is wide enough. With origin 1, 'a' gives 2 in 'cat'
    // and 4 in 'dog', one more than its length.
    search_each(reg.left, reg.right, [=](word i, word place, word) { places[i] = std::int32_t(origin + place); });
    pock_squeeze(reg.result.get());
    return true;
}

bool op_each_without_fast() {
    if (!is_single(reg.right) || !may_hold(reg.left, reg.right)) return false;
    pock_new_like(reg.result, nested, reg.left);
    search_each(reg.left, reg.right, [](word i, word place, word length) {
        temp_entry list{pock_share(reg.left->items()[i])};
        // A list without the item goes into the result as it is, and only the others cost a call
        // of ~. That call has to leave the registers alone, since they are read again for the next
        // list.
        const held rest = place == length ? list.give() : op_compute(token::tilde, list, reg.right);
        reg.result->items()[i] = rest;
    });
    return true;
}

} // namespace zalvor
