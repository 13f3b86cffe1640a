/*
 * Converts whole arrays in both directions between workspace values and the item blocks of other
 * programs. Outward, com_array_to_safearray settles the type of the items, gets a block for them
 * and has fill choose between one plain copy, a checked loop over numbers, and a conversion item
 * by item. Inward, com_safearray_to_array chooses in the same way by the type it is told. The
 * routes that go item by item call com_array_to_variant and com_variant_to_array, and the latter
 * comes back here for an array within an array. So both routes count their depth in one shared
 * counter, and long loops let the user interrupt them.
 */
#include "com/values/array_values.h"

#include "codes/err.h"
#include "com/types/type_names.h"
#include "com/values/dates_and_money.h"
#include "com/values/from_value.h"
#include "com/values/to_value.h"
#include "memory/heap/memory1.h"
#include "memory/values/acc.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "platform/memory/memory.h"
#include "spaces/space.h"

#include <cmath>
#include <cstring>

namespace zalvor {

namespace {

// Arrays within arrays are converted by calls within calls.
class nesting {
  public:
    // 500 levels pass and the next one is a LIMIT ERROR, before the machine's stack runs out. An
    // object whose constructor doesn't finish is not destroyed, so the count is taken back here
    // before the error is signalled.
    nesting() {
        constexpr unsigned deepest = 500;
        if (++depth > deepest) {
            --depth;
            err_signal(err::limit);
        }
    }
    ~nesting() { --depth; }
    nesting(const nesting&) = delete;

  private:
    // One count for both directions, as put_items and each_by_itself both add to it.
    static inline unsigned depth = 0;
};

// Position 0 counts too, so even a short loop looks for an interrupt once, then again at 65536,
// 131072 and so on.
void meet_interrupt_now_and_then(word position) {
    constexpr word stretch = 1 << 16;
    if (position % stretch == 0) ws_meet_interrupt();
}

// Each item, checked, from whatever numeric type the array has.
template <class Item, class Accepts> void put_numbers(slot& value, Item* to, std::uint16_t code, Accepts accepts) {
    // Text and nested arrays are refused here, as the loop below can read nothing but numbers.
    if (!value->is_numeric()) com_error_cannot_convert_to(code);
    local_acc in(value, value_type::float64);
    for (word i = 0; i < in.count; ++i) {
        meet_interrupt_now_and_then(i);
        in.next();
        // The check has to come before the conversion: in C++ a double outside the range of an
        // integer type has no defined result there.
        if (!accepts(in.float64)) com_error_cannot_convert_to(code);
        to[i] = Item(in.float64);
    }
}

template <class Item> void put_whole(slot& value, void* to, std::uint16_t code) {
    using limits = std::numeric_limits<Item>;
    // For int8 this admits -128 to 127 and refuses 128 and 3.5; what is no number fails the
    // comparisons. The types used with it have at most 32 bits, so a double holds their limits
    // exactly.
    put_numbers(value, static_cast<Item*>(to), code, [](double x) {
        return x >= double(limits::min()) && x <= double(limits::max()) && x == std::trunc(x);
    });
}

void put_bytes(slot& value, void* to, std::uint16_t code) { // of characters their codes
    if (value->is_character()) {
        // Characters kept wider than a byte may still fit in one, so the array is squeezed and
        // looked at again before it is refused.
        if (value->element() != element_type::wchar8) pock_squeeze(value.get());
        if (value->element() != element_type::wchar8) com_error_cannot_convert_to(code);
        std::memcpy(to, value->data(), value->item_count());
    } else if (code == ZALVOR_VT_I1) {
        put_whole<std::int8_t>(value, to, code);
    } else {
        put_whole<std::uint8_t>(value, to, code);
    }
}

// What owns something, or is best converted one by one. Each character of a simple array is a text.
void put_items(slot& value, zalvor_items& items, std::uint16_t code) {
    const nesting deeper;
    const std::size_t size = zalvor_item_size(items.type);
    for (word i = 0; i < items.count; ++i) {
        meet_interrupt_now_and_then(i);
        // Holds the item for this pass only, so that a long array doesn't pile up its items.
        temp_entry item{pock_item_at(value, i)};
        // With give, whatever the value owns passes to the plain structure and by the copy below
        // into the block. Therefore nothing is released here.
        const zalvor_value one = com_array_to_variant(item, code).give();
        // An item of type VARIANT is the whole structure with its type; the others are just the
        // value's words, as many bytes of them as the type takes.
        const bool whole = items.type == ZALVOR_VT_VARIANT;
        std::memcpy(static_cast<char*>(items.first) + i * size, whole ? static_cast<const void*>(&one) : one.words,
                    size);
    }
}

// The array has its numbers as the items have them, and all of them suit.
bool is_kept_alike(const slot& value, std::uint16_t code) {
    // The width must agree as well: int16 numbers for I4 items aren't alike and take the checked
    // loop, which widens them.
    switch (value->element()) {
    case element_type::float64: return code == ZALVOR_VT_R8;
    case element_type::int32: return code == ZALVOR_VT_I4 || code == ZALVOR_VT_INT;
    case element_type::int16: return code == ZALVOR_VT_I2;
    default: return false;
    }
}

void fill(slot& value, zalvor_items& items, std::uint16_t code) {
    void* const to = items.first;
    // Comes first because it saves the checks: numbers kept alike can't be out of range.
    if (is_kept_alike(value, code)) {
        std::memcpy(to, value->data(), items.count * zalvor_item_size(items.type));
        return;
    }
    switch (code) {
    case ZALVOR_VT_UI1:
    case ZALVOR_VT_I1:
    case vt::byte: return put_bytes(value, to, code);
    case ZALVOR_VT_I2: return put_whole<std::int16_t>(value, to, code);
    case ZALVOR_VT_UI2: return put_whole<std::uint16_t>(value, to, code);
    case ZALVOR_VT_I4:
    case ZALVOR_VT_INT:
    case ZALVOR_VT_ERROR: return put_whole<std::int32_t>(value, to, code);
    case ZALVOR_VT_UI4:
    case ZALVOR_VT_UINT: return put_whole<std::uint32_t>(value, to, code);
    case ZALVOR_VT_R4: {
        // Floating numbers must come through a float unchanged: 0.5 does, 0.1 is refused. Whole
        // numbers from an integer array are rounded instead, so 16777217 becomes 16777216.
        const bool fractions = value->is_numeric() && info_of(value->element()).floating;
        return put_numbers(value, static_cast<float*>(to), code,
                           [=](double x) { return !fractions || double(float(x)) == x; });
    }
    case ZALVOR_VT_R8: return put_numbers(value, static_cast<double*>(to), code, [](double) { return true; });
    case ZALVOR_VT_BOOL:
        put_numbers(value, static_cast<std::int16_t*>(to), code, [](double x) { return x == 0 || x == 1; });
        // True is -1 in this form, all bits set. The loop above has left nothing but 0 and 1.
        for (word i = 0; i < items.count; ++i) static_cast<std::int16_t*>(to)[i] *= -1;
        return;
    // These don't go through put_numbers, as a double has 53 bits for the digits and would spoil
    // large 64-bit integers and decimals.
    case ZALVOR_VT_DECIMAL:
    case ZALVOR_VT_CY:
    case ZALVOR_VT_I8:
    case ZALVOR_VT_UI8:
    case ZALVOR_VT_VARIANT:
    case ZALVOR_VT_BSTR:
    case vt::istr: return put_items(value, items, code);
    case ZALVOR_VT_DATE:
    case ZALVOR_VT_DISPATCH:
    case ZALVOR_VT_UNKNOWN:
        // A simple array is refused before its items are looked at, so also when it has none.
        if (!value->is_nested()) com_error_cannot_convert_to(code);
        return put_items(value, items, code);
    default: err_signal(err::domain);
    }
}

// The two codes of our own say how APL sees the items, not how they are stored. The block must
// bear the standard code, since other programs read it.
std::uint16_t kept_as(std::uint16_t code) {
    if (code == vt::byte) return ZALVOR_VT_UI1;
    return code == vt::istr ? std::uint16_t(ZALVOR_VT_BSTR) : code;
}

// Copies the block as it is when both sides keep the items alike, and otherwise widens each one.
// Kept must hold every value of Item, as nothing is checked.
template <class Item, class Kept = Item> held numbers(element_type type, const zalvor_items& from) {
    temp_entry array;
    pock_new_shaped(array, type, from.rank, from.shape);
    const auto items = static_cast<const Item*>(from.first);
    if constexpr (std::is_same_v<Item, Kept>)
        std::memcpy(array->data(), items, from.count * sizeof(Item));
    else
        std::copy_n(items, from.count, array->data<Kept>());
    return array.give();
}

// Whatever isn't 0 counts as true, so both -1 and 1 give 1. The result has one bit for each item,
// hence set_bit_at and no plain copy.
held booleans(const zalvor_items& from) {
    temp_entry array;
    pock_new_shaped(array, element_type::boolean, from.rank, from.shape);
    const auto items = static_cast<const std::int16_t*>(from.first);
    for (word i = 0; i < from.count; ++i) set_bit_at(array->data(), i, items[i] != 0);
    return array.give();
}

template <class Read> held decimals(const zalvor_items& from, Read read) {
    temp_entry array;
    pock_new_shaped(array, element_type::decf_bid, from.rank, from.shape);
    for (word i = 0; i < from.count; ++i) array->data<decimal_value>()[i] = read(i);
    // Decimals are exact but bulky, so the array may shrink to a smaller type once all its items
    // are known.
    pock_squeeze_slot(array);
    return array.give();
}

held each_by_itself(const zalvor_items& from, std::uint16_t as) {
    const nesting deeper;
    const std::size_t size = zalvor_item_size(from.type);
    const tlib_type declared{.code = as};
    temp_entry array;
    pock_new_shaped(array, element_type::nested, from.rank, from.shape);
    // An array without items still has one place, for its prototype, hence at least 1. The places
    // must hold something definite before any other call is made.
    std::fill_n(array->items(), std::max<word>(from.count, 1), held{});
    if (from.count == 0) *array->items() = pock_empty_numeric();
    // Until its turn comes each place holds a proper item, so the array is whole if a conversion
    // fails or moves it.
    for (word i = 0; i < from.count; ++i) array->items()[i] = pock_bool_zero();
    for (word i = 0; i < from.count; ++i) {
        meet_interrupt_now_and_then(i);
        const char* const at = static_cast<const char*>(from.first) + i * size;
        zalvor_value one{};
        one.type = from.type;
        // Only a look at the item: the block goes on owning any text or object in it, so the copy
        // isn't released.
        std::memcpy(from.type == ZALVOR_VT_VARIANT ? static_cast<void*>(&one) : one.words, at, size);
        // Kept in a variable first, so that array->items() is worked out after the conversion and
        // not before.
        const held item = com_variant_to_array(one, &declared); // may move the array
        held filler = std::exchange(array->items()[i], item);
        pock_release(filler);
    }
    // Items that turn out to be simple scalars need no nesting. An empty array is left alone and
    // keeps its prototype.
    if (from.count) pock_simplify(array);
    return array.give();
}

// Infinities and what is no number have no place in the workspace.
held floats_checked(held array) {
    // Takes over the reference, so that the array is let go if an error is signalled below.
    temp_entry checked{array};
    const auto is_finite = [](double x) { return std::isfinite(x); };
    // Asked anew each time, as the array can change its place and its type in between.
    const auto all = [&] { return pock_span<double>(checked.get()); };
    if (std::ranges::all_of(all(), is_finite)) return checked.give();
    const held instead = com_substitute(substitute::of_unconvertible);
    if (!instead) err_signal(err::domain);
    // A real number can stand in the array itself: with 0 as the substitute, 1 ∞ 3 becomes 1 0 3.
    // A complex one can't be kept among float64 items and takes the longer way below.
    if (instead->is_simple_scalar() && instead->is_numeric() && instead->element() != element_type::cmpx) {
        const double number = pock_item_float(instead.get(), 0, 0);
        for (double& x : all())
            if (!is_finite(x)) x = number;
        return checked.give();
    }
    // The places are noted first because the next step wipes them out. They become 0 so that
    // pock_to_nested meets ordinary numbers only, and then each gets its own reference to the
    // substitute.
    std::vector<word> places;
    for (word i = 0; i < checked->item_count(); ++i)
        if (!is_finite(all()[i])) places.push_back(i);
    for (const word i : places) all()[i] = 0;
    pock_to_nested(checked);
    for (const word i : places) {
        held filler = std::exchange(checked->items()[i], pock_share(com_substitute(substitute::of_unconvertible)));
        pock_release(filler);
    }
    return checked.give();
}

} // namespace

std::uint16_t com_safearray_element_type(slot& value) {
    // Changes the caller's array, not its values: the choice below goes by the smallest type that
    // holds them.
    pock_squeeze_slot(value);
    if (value->is_nested()) {
        const std::span items(value->items(), value->item_count());
        const auto is_text = [](held item) { return item.is_pocket() && item->is_character(); };
        // A nested array without items passes as texts, since all_of holds when there is nothing
        // to test.
        return std::ranges::all_of(items, is_text) ? ZALVOR_VT_BSTR : ZALVOR_VT_VARIANT;
    }
    switch (value->element()) {
    case element_type::wchar8: return ZALVOR_VT_UI1;
    case element_type::boolean:
    case element_type::int8:
    case element_type::int16: return ZALVOR_VT_I2;
    case element_type::int32: return ZALVOR_VT_I4;
    case element_type::float64: return ZALVOR_VT_R8;
    // Each item then carries its own type, as no plain one here suits them all.
    case element_type::int64:
    case element_type::rats:
    case element_type::decf_bid: return ZALVOR_VT_VARIANT;
    default: err_signal(err::limit);
    }
}

zalvor_items* com_new_items(std::uint16_t type, unsigned rank, const std::uint64_t* shape) {
    constexpr std::uintptr_t worth_large_pages = 4 << 20,
                             page = 4096; // each page that is touched costs, large or small
    zalvor_items* const made = zalvor_new_items(type, std::uint16_t(rank), shape);
    const std::uint64_t bytes = made ? made->count * zalvor_item_size(type) : 0;
    // Also the way out when there was no memory: made is null and bytes is 0.
    if (bytes < worth_large_pages) return made;
    // Rounded up to a whole page, so 0x12345 becomes 0x13000. The block has at least 4 MiB here,
    // so start stays within it.
    const std::uintptr_t first = reinterpret_cast<std::uintptr_t>(made->first), start = (first + page - 1) & -page;
    os_prefer_large_pages(reinterpret_cast<std::uint8_t*>(start), first + bytes - start);
    return made;
}

com_variant com_array_to_safearray(slot& value, std::uint16_t of_items) {
    if (!value || !value->is_array()) com_error_cannot_convert_to(ZALVOR_VT_ARRAY | (of_items & vt::base));
    if (of_items == com_any_items) of_items = com_safearray_element_type(value);
    constexpr word one = 1;
    const unsigned rank = value->rank();
    com_variant made;
    // A scalar goes out as a vector of one item, because these arrays have at least one dimension.
    made.items = com_new_items(kept_as(of_items), std::max(rank, 1u), rank ? value->shape() : &one);
    if (!made.items) err_signal(err::limit);
    // Taken from the block and not from of_items, which may be a code of our own.
    made.type = ZALVOR_VT_ARRAY | made.items->type;
    fill(value, *made.items, of_items);
    return made;
}

held com_safearray_to_array(const zalvor_items* items, std::uint16_t as) {
    // A null array is an ordinary value here and no error.
    if (!items) return pock_empty_numeric();
    const zalvor_items& given = *items;
    if (given.rank > max_rank) err_signal(err::rank);
    // `as` must be stored the way the block's items are, since the cases read the raw bytes by it.
    // com_variant_to_array sees to that.
    switch (as) {
    // Plain bytes become characters. Declared as vt::byte they become numbers, in int16 since 200
    // is too large for int8.
    case ZALVOR_VT_UI1: return numbers<std::uint8_t>(element_type::wchar8, given);
    case vt::byte: return numbers<std::uint8_t, std::int16_t>(element_type::int16, given);
    case ZALVOR_VT_I1: return numbers<std::int8_t>(element_type::int8, given);
    case ZALVOR_VT_I2: return numbers<std::int16_t>(element_type::int16, given);
    // 65535 doesn't fit in int16, nor 4294967295 in int32, so the unsigned types take the next
    // type that holds them exactly.
    case ZALVOR_VT_UI2: return numbers<std::uint16_t, std::int32_t>(element_type::int32, given);
    case ZALVOR_VT_UI4:
    case ZALVOR_VT_UINT: return numbers<std::uint32_t, double>(element_type::float64, given);
    case ZALVOR_VT_I4:
    case ZALVOR_VT_INT:
    case ZALVOR_VT_ERROR: return numbers<std::int32_t>(element_type::int32, given);
    case ZALVOR_VT_R4: return floats_checked(numbers<float, double>(element_type::float64, given));
    case ZALVOR_VT_R8: return floats_checked(numbers<double>(element_type::float64, given));
    case ZALVOR_VT_BOOL: return booleans(given);
    case ZALVOR_VT_CY:
        return decimals(
            given, [&](word i) { return com_currency_to_decimal(static_cast<const std::int64_t*>(given.first)[i]); });
    case ZALVOR_VT_I8:
        return decimals(given,
                        [&](word i) { return dec_from_int64(static_cast<const std::int64_t*>(given.first)[i]); });
    case ZALVOR_VT_UI8:
        return decimals(given, [&](word i) { return dec_from_u64(static_cast<const std::uint64_t*>(given.first)[i]); });
    case ZALVOR_VT_DECIMAL:
        return decimals(given, [&](word i) {
            return com_decimal_from_variant_decimal(static_cast<const std::uint64_t(*)[2]>(given.first)[i]);
        });
    case ZALVOR_VT_BSTR:
    case vt::istr:
    case ZALVOR_VT_DATE:
    case ZALVOR_VT_DISPATCH:
    case ZALVOR_VT_UNKNOWN:
    case ZALVOR_VT_VARIANT: return each_by_itself(given, as);
    default: com_error_cannot_convert_of(std::uint16_t(ZALVOR_VT_ARRAY | as));
    }
}

} // namespace zalvor
