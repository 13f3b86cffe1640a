// Services of ⌶ from 9000 on about how arrays are stored, in which type and with which bytes: see ibx.h.
#include "arrays/enlist.h"
#include "arrays/runs.h"
#include "memory/layouts.h"
#include "memory/values/squeeze.h"
#include "system/extended/ibx.h"
#include "system/extended/ibx_args.h"

#include <bit>
#include <cmath>
#include <unordered_set>

namespace zalvor {

using namespace ibx;

namespace {

// A boxed item is a float, or hides in a NaN: a simple one with its type, a nested one as its address under the sign.
constexpr word word_bits = 64, type_position = 48, simple_box = 0x7FF0'BEEF'0000'0000,
               nested_box = 0xFFF0'0000'0000'0000;

word boxed(operand array, word i) {
    const element_type type = array.type();
    const word bytes = info_of(type).bytes;
    // A boolean has its bit put in here, so the copy that follows must move no bytes for that
    // type. For the others the item fills the low bytes and the rest stays 0: an int8 ¯1 becomes
    // 255, without extending the sign.
    word item = type == boolean && bit_at(array->data(), i);
    std::memcpy(&item, array->data() + i * bytes, bytes);
    if (type == float64) return item;
    // The type goes into the four lowest bits of the top 16. The constant bits below them keep the
    // fraction from being 0, so a box is a NaN and not an infinity even for type code 0 and item
    // 0.
    return type == nested ? nested_box | item : simple_box | word(type) << type_position | item;
}

// The order of the tests matters: what isn't a NaN is a plain float, and among the NaNs the sign
// marks a nested item. The type bits mean something only after both.
element_type type_in(word box) {
    if (!std::isnan(std::bit_cast<double>(box))) return float64;
    if (box >> (word_bits - 1)) return nested;
    const auto type = element_type(box >> type_position & 15);
    require(type < cmpx && type != nested);
    // Items boxed as char8 come back as wchar8.
    return type == char8 ? wchar8 : type;
}

// An address is believed only if a whole array of data lies there now.
void unbox_nested(std::span<const word> boxes) {
    std::unordered_set<word> live;
    // Collects the addresses of the arrays on the heap, up to the block of length 0 that ends the
    // walk. The result is left out, or a box could make it an item of itself.
    for (pocket* b = ws_heap.start; b->length != 0; b = ws_after(b, b->block_words()))
        if (b->length < 0 && b->count != 0 && b != reg.result.get()) live.insert(held(b).bits);
    for (word i = 0; i < boxes.size(); ++i) {
        const held item = held::immediate(boxes[i] & ~nested_box);
        // Has to come before the walk through the leaves, which follows the address.
        require(live.contains(item.bits));
        prim_dfs_leaves(item, [](held leaf) {
            require(leaf.is_pocket() && (leaf->is_plain() || ns_is_reference(leaf)));
            return true;
        });
        // The result gets its own reference to the item, beside those that already exist.
        reg.result->items()[i] = pock_share(item);
    }
}

void ibx_int_narrow_in_place() {
    const operand items = right().not_empty(err::nonce).of(integers_or_bits, err::nonce);
    const element_type narrowest = pock_narrowest_type(items.type(), items->data(), items.count());
    if (narrowest == items.type()) return;
    // The one change of type served is from int32 to int8. Items such as 1 200 would need int16
    // and are refused.
    require(items.type() == int32 && narrowest == int8, err::nonce);
    pock_squeeze(reg.right.get());
}

} // namespace

action ibx_box_items() {
    const bool as_floats = optional_selector();
    const operand array = right();
    // One place more than the greatest rank, for the axis of 64 that the line below puts after the
    // array's own.
    word shape[max_rank + 1];
    *std::copy_n(array->shape(), array->rank(), shape) = word_bits;
    // Shape 2 3 becomes 2 3 64 as bits but stays 2 3 as floats, so only bits need room for another
    // axis.
    require(as_floats || array->rank() < max_rank, err::rank);
    require(array.type() < cmpx || array.count() == 0, err::nonce);
    pock_new_shaped(reg.result, as_floats ? float64 : boolean, array->rank() + !as_floats, shape);
    // A box takes one word in either form, so the same loop fills a result of floats or of bits.
    for (word i = 0, n = array.count(); i < n; ++i) reg.result->data<word>()[i] = boxed(array, i);
    return action::act_none;
}

action ibx_unbox_items() {
    const operand given = sole().of({boolean, float64});
    const bool as_bits = given.type() == boolean;
    if (as_bits) require(given.with_axes()->shape()[given->rank() - 1] == word_bits, err::length);
    // Shape 2 64 of bits holds 128 / 64 = 2 boxes.
    const word count = as_bits ? given.count() / word_bits : given.count();
    // The first box decides the type of the whole result. Without boxes there is nothing to go by,
    // and the result is boolean.
    const element_type type = count == 0 ? boolean : type_in(*given->data<word>());
    pocket* const items = pock_new_shaped(reg.result, type, given->rank() - as_bits, given->shape());
    const std::span<const word> boxes(given->data<word>(), count);
    if (type == nested) {
        unbox_nested(boxes);
        return action::act_none;
    }
    const word bytes = info_of(type).bytes;
    for (word i = 0; i < count; ++i) {
        // Undoes boxed: a boolean is the lowest bit of its box, and other types take as many low
        // bytes as they have.
        if (type == boolean) set_bit_at(items->data(), i, boxes[i] & 1);
        std::memcpy(items->data() + i * bytes, &boxes[i], bytes);
    }
    return action::act_none;
}

// 9012⌶0 gives a million items 3.14159, 9012⌶1 a million NaNs, and an array its first 8 million bytes as floats.
action ibx_fill_copy_probe() {
    constexpr word words = 1000000, quiet_nan = 0x7FF8;
    // The two shifts clear the top 16 bits of the float, where the marks of a quiet NaN then go;
    // the lower 48 bits stay those of 3.14159.
    constexpr word filler = std::bit_cast<word>(3.14159), nan_filler = quiet_nan << type_position | filler << 16 >> 16;
    const operand source = right().simple();
    const bool copies = source->rank() != 0;
    // Measured in bits, so that packed booleans are counted right: it takes 64 million of them or
    // 2 million int32 items.
    require(!copies || source.count() << info_of(source.type()).log2_bits >= words * word_bits, err::length);
    word* const out = (reg.result.set(pock_new(float64, 1, words)), reg.result->data<word>());
    if (copies)
        std::copy_n(source->data<word>(), words, out);
    else
        std::fill_n(out, words, *source->data() ? nan_filler : filler);
    return action::act_none;
}

action ibx_pattern_fill() {
    const bool by_bytes = left().scalar().of({int8}).selector(3) == 0;
    const operand given = right().vector().of(integers);
    // The first item says how many items to make, the others are the bytes of one item. An empty
    // argument wraps round here to a huge number, which isn't a power of two and so fails the next
    // check.
    const word bytes = given.count() - 1;
    require(std::has_single_bit(bytes) && bytes <= (by_bytes ? 1 : sizeof(word)), err::length);
    for (word k = 1; k <= bytes; ++k) require(std::in_range<std::int8_t>(given.item(k)));
    require(given.item(0) != 0), require(given.item(0) > 0, err::limit);
    // Picks the integer or float type as wide as the pattern: 4 bytes lie 2 steps from int8 and
    // give int32.
    reg.result.set(pock_new(element_type(unsigned(int8) + std::countr_zero(bytes)), 1, given.item(0)));
    // Only the first item is written here, byte by byte in the order of storage. items_repeat then
    // spreads it over the rest.
    for (word k = 0; k < bytes; ++k) reg.result->data()[k] = std::uint8_t(given.item(k + 1));
    items_repeat(reg.result.get(), 1, given.item(0));
    return action::act_none;
}

action ibx_byte_copy() {
    constexpr std::int32_t methods[] = {0, 1, 2, 4, 8, 9};
    const std::int32_t method = left().scalar().of({int8}).item(0);
    const word bytes = right().vector().count() * info_of(right().type()).bytes;
    // The method is checked but makes no difference: the same copy serves for every one listed.
    require(std::ranges::count(methods, method));
    reg.result.set(pock_new(int8, 1, bytes));
    std::memcpy(reg.result->data(), reg.right->data(), bytes);
    return action::act_none;
}

action ibx_byte_match() {
    const operand a = left(), b = right().of({a.type()});
    if (!std::ranges::equal(std::span(a->shape(), a->rank()), std::span(b->shape(), b->rank())))
        return give(pock_bool_zero());
    // Only the last byte of a boolean array can be partly used. With 13 bits, one byte is compared
    // whole and then bits 8 to 12 one by one, so the unused bits have no say.
    const word bits = a.count() << info_of(a.type()).log2_bits;
    bool same = std::memcmp(a->data(), b->data(), bits / 8) == 0;
    for (word i = bits / 8 * 8; i < bits; ++i) same &= bit_at(a->data(), i) == bit_at(b->data(), i);
    return give(pock_bool(same));
}

action ibx_item_types() {
    constexpr word type_codes = 16;
    const bool as_mask = left(err::nonce).selector(1, err::nonce);
    std::int32_t mask = 0;
    for (const held item : right().of({nested}, err::nonce).items<held>()) {
        require(item.is_pocket() && item->is_array(), err::nonce);
        // Sets one bit per type code, so a type that occurs many times still counts once.
        mask |= 1 << unsigned(item->element());
    }
    if (as_mask) return give(pock_from_int(mask));
    // Takes the lowest bit and shifts the next one down, so flag k tells whether type code k
    // occurred: mask 5 starts 1 0 1.
    for (std::int8_t& flag : zeroed_result<std::int8_t>(int8, type_codes)) flag = mask & 1, mask >>= 1;
    return action::act_none;
}

// The effect is on the stored form of the right argument itself, and the result is empty either
// way. Without the selector, arrays that aren't plain are left alone.
action ibx_squeeze() {
    if (left().selector())
        ibx_int_narrow_in_place();
    else if (reg.right->is_plain())
        pock_squeeze(reg.right.get());
    return give(pock_empty_numeric());
}

} // namespace zalvor
