/*
 * Answers primitives on short arrays by copying their items into a bc_short on the stack, working
 * on them there as 32-bit numbers, and packing the outcome into a new array. bc_short::read and
 * bc_short::packed are the two ends of that path, and the helpers between them mostly overwrite
 * one of the copies. The arguments themselves are never written to, so a function can give up
 * halfway with bc_none and leave its caller free to go another way. Characters travel as their
 * code numbers, with is_text telling them from numbers.
 */
#include "core/bytecode/arrays/bc_short.h"

#include "arrays/vectors.h"
#include "core/bytecode/arrays/bc_items.h"
#include "core/bytecode/bc_variables.h"
#include "memory/values/short_vector.h"
#include "spaces/sysvars/quadvar.h"

#include <charconv>
#include <cstring>
#include <functional>
#include <limits>
#include <numeric>
#include <optional>

namespace zalvor {

namespace {

using enum element_type;

// The count must already be set and checked against bc_short::most, since it alone bounds the
// loop.
template <class Item> void unpack(bc_short& to, const pocket* from) {
    const Item* const items = from->data<Item>();
    for (word i = 0; i < to.count; ++i) to.items[i] = std::int32_t(items[i]);
}

// The items are left for the caller to write. Their bits are rounded up to whole words: 5 items of
// 16 bits are 80 bits, so (80+63)/64 gives 2 words, besides the header and one word for the shape.
pocket* new_vector(element_type type, word count, word bits_of_item) {
    constexpr word word_bits = 64;
    pocket* const vector =
        ws_alloc(words_in<pocket> + 1 + std::int64_t((count * bits_of_item + word_bits - 1) / word_bits));
    vector->count = 1;
    vector->type = array_type_word(type, 1) | type_flag::squeezed;
    vector->shape()[0] = count;
    return vector;
}

template <class Item> bc_value pack(const bc_short& from, element_type type) {
    pocket* const vector = new_vector(type, from.count, 8 * sizeof(Item));
    Item* const items = vector->data<Item>();
    for (word i = 0; i < from.count; ++i) items[i] = Item(from.items[i]);
    return bc_value::of(vector);
}

// Takes 64 items at most, as they share one word. Item 0 goes to the highest bit, and the byte
// swap then brings that bit into the first byte in memory: 1 0 1 is stored as the byte 0xA0
// followed by zeros.
bc_value pack_bits(const bc_short& from) {
    word bits = 0;
    for (word i = 0; i < from.count; ++i) bits |= word(from.items[i]) << (63 - i);
    pocket* const vector = new_vector(boolean, from.count, 1);
    *vector->data<word>() = __builtin_bswap64(bits);
    return bc_value::of(vector);
}

bool is_vector(bc_value v) { return v.is_pocket() && v->is_array() && v->rank() == 1; }

// The answers take the place of the right argument's items. False: one is no whole number of 32 bits.
template <class Function> bool combine(const bc_short& x, bc_short& y, Function function) {
    // A single y is spread out to the length of x, because the answers need that room. A single x
    // needs no copies: with a step of 0 its one item is read again and again.
    if (y.is_scalar) std::fill_n(y.items, x.count, std::int32_t(y.items[0]));
    if (y.is_scalar) y.count = x.count;
    const word step = !x.is_scalar;
    bool fits = true;
    for (word i = 0; i < y.count; ++i) {
        const std::int64_t answer = function(std::int64_t(x.items[i * step]), std::int64_t(y.items[i]));
        // The sum is done in 64 bits, which even a product of two 32-bit numbers can't overflow.
        // 100000×100000 is cut to 1410065408 here, differs from the true answer, and so clears
        // `fits`.
        y.items[i] = std::int32_t(answer);
        fits &= answer == y.items[i];
    }
    return fits;
}

// Cut to 32 bits this becomes ¯1, which is not equal to it, so combine() refuses it like a number
// that is too large.
constexpr std::int64_t does_not_fit = INT64_MAX;
std::int64_t as_whole(bc_value v) { return v.is_whole() ? v.integer() : does_not_fit; }

bool combine_by(unsigned function, const bc_short& x, bc_short& y) {
    switch (function) {
    case token::plus: return combine(x, y, std::plus{});
    case token::minus: return combine(x, y, std::minus{});
    case token::times: return combine(x, y, std::multiplies{});
    case token::less: return combine(x, y, std::less{});
    case token::equal: return combine(x, y, std::equal_to{});
    case token::greater: return combine(x, y, std::greater{});
    default:
        // The other functions go through the reckoning for single numbers, one pair at a time. An
        // answer that is not whole, such as that of 1÷2, makes the whole attempt fail.
        return combine(x, y, [function](std::int64_t a, std::int64_t b) {
            return as_whole(
                bc_dyadic_scalar(function, bc_value::whole(std::int32_t(a)), bc_value::whole(std::int32_t(b))));
        });
    }
}

bc_value item_of(const bc_value vector, std::int64_t index) { // what ⊃ gives
    // A negative index turns into a huge word, so one comparison refuses both ends, and an empty
    // vector too.
    if (word(index) >= vector->shape()[0] ||
        (vector->is_nested() && !bc_is_storable(bc_value::of(vector->items()[index]))))
        return bc_none;
    return bc_item(vector, word(index));
}

// The items of y are written behind those of x, so x must have room for both. Text with numbers is
// declined, as a bc_short has one kind for all its items. Two scalars make a vector of two.
bc_value catenate(bc_short& x, const bc_short& y) {
    if (x.is_text != y.is_text) return bc_none;
    std::copy_n(y.items, y.count, x.items + x.count);
    x.count += y.count;
    x.is_scalar = false;
    return x.packed();
}

// Works in place: each item is written to the next free position, which moves on only if the mask
// has 1 there. With 1 0 1/5 6 7 the 6 is overwritten by the 7, leaving 5 7.
bc_value compress(const bc_short& mask, bc_short& y) {
    if (mask.is_text || (!mask.is_scalar && mask.count != y.count)) return bc_none;
    word kept = 0;
    for (word i = 0; i < y.count; ++i) {
        const auto times = std::uint32_t(mask.items[mask.is_scalar ? 0 : i]);
        // As an unsigned number a negative count is large as well, so this refuses both repetition
        // and negative counts.
        if (times > 1) return bc_none;
        y.items[kept] = y.items[i];
        kept += times;
    }
    y.count = kept;
    y.is_scalar = false;
    return y.packed();
}

// Taking or dropping more items than there are is declined, so no fill items are ever needed here.
bc_value take_or_drop(bool takes, std::int64_t amount, bc_short& y) {
    const word part = word(std::abs(amount));
    if (y.is_scalar || part > y.count) return bc_none;
    const word kept = takes ? part : y.count - part;
    // The tail is what remains after a negative take or a positive drop, and has to move to the
    // front: 2↓5 6 7 moves the 7. For ¯1↓5 6 7 the items 5 6 already lie right, and the new count
    // is enough.
    if (takes == (amount < 0)) std::copy_n(y.items + y.count - kept, kept, y.items);
    y.count = kept;
    return y.packed();
}

// Each sought item becomes what its position among the others says; that of a missing one is their number.
template <class Answer> bc_value search(bc_short& among, bc_short& sought, Answer answer) {
    // Numbers and text are not compared, because a character's code could equal a number by
    // chance.
    if (among.is_text != sought.is_text) return bc_none;
    for (std::int32_t& item : sought.all())
        item = answer(word(std::ranges::find(among.all(), item) - among.all().begin()));
    // The answers are positions or truths even when the sought items were characters. is_scalar
    // stays, so the answer has the shape of what was sought.
    sought.is_text = false;
    return sought.packed();
}

// The items before `kept` are the distinct ones found so far, and `kept` never overtakes the item
// being read. 3 1 3 2 becomes 3 1 2.
bc_value first_of_each(bc_short& items) {
    std::int32_t* kept = items.items;
    for (const std::int32_t item : items.all())
        if (std::find(items.items, kept, item) == kept) *kept++ = item;
    items.count = word(kept - items.items);
    return items.packed();
}

bc_value digits_of(std::int64_t number) {
    // digits10 is 9 for 32 bits, and the longest magnitude, 2147483648, has 10 digits. The number
    // comes in 64 bits, so that std::abs can also take the lowest 32-bit number.
    char digits[std::numeric_limits<std::int32_t>::digits10 + 1];
    const char* const end = std::to_chars(digits, std::end(digits), std::abs(number)).ptr;
    bc_short text;
    text.is_text = true;
    if (number < 0) text.items[text.count++] = u'¯';
    for (const char* digit = digits; digit != end; ++digit) text.items[text.count++] = *digit;
    return text.packed();
}

// Where a character first stands in a text, or the text's length. Empty: these are no such arguments.
std::optional<word> place_in_text(bc_value text, bc_value sought) {
    const std::int32_t character = bc_character_in(sought);
    if (character == bc_no_character || !is_vector(text) || text->element() != wchar8) return {};
    const word length = text->shape()[0];
    if (length > short_vector::longest) return {};
    // A character above 255 can't occur in a text of single bytes, and memchr would look only at
    // its low byte, so it counts as missing without a search.
    const void* const found = character <= UINT8_MAX ? std::memchr(text->data(), character, length) : nullptr;
    return found ? word(static_cast<const std::uint8_t*>(found) - text->data()) : length;
}

} // namespace

// False if the value is of another kind, has more than one axis or is longer than `most`; the
// members may have been partly set by then. Arrays flagged keep_type are declined too, since
// packed() chooses the item type anew.
bool bc_short::read(bc_value value) {
    if (value.is_whole()) {
        items[0] = std::int32_t(value.integer());
        count = is_scalar = true;
        return true;
    }
    if (!value.is_pocket() || !value->is_plain() || value->rank() > 1 || value->type & type_flag::keep_type)
        return false;
    const pocket* const array = value.get();
    is_scalar = array->rank() == 0;
    count = is_scalar ? 1 : array->shape()[0];
    if (count > most) return false;
    is_text = array->is_character();
    switch (array->element()) {
    case boolean:
        for (word i = 0; i < count; ++i) items[i] = bit_at(array->data(), i);
        return true;
    case int8: unpack<std::int8_t>(*this, array); return true;
    case int16: unpack<std::int16_t>(*this, array); return true;
    case int32: unpack<std::int32_t>(*this, array); return true;
    case wchar8: unpack<std::uint8_t>(*this, array); return true;
    case wchar16: unpack<std::uint16_t>(*this, array); return true;
    default: return false;
    }
}

// Picks the narrowest type that holds all items. A single character is declined, while a single
// number needs no array at all.
bc_value bc_short::packed() const {
    if (is_scalar) return is_text ? bc_none : bc_value::whole(items[0]);
    if (count == 0) return bc_value::of(is_text ? pock_empty_text() : pock_empty_numeric());
    std::uint32_t bits = 0, magnitudes = 0;
    for (word i = 0; i < count; ++i) {
        bits |= std::uint32_t(items[i]);
        // ~ turns ¯128 into 127, so negative numbers are measured by the same limits as positive
        // ones. Since those limits are of the form 2*n-1, the items or-ed together stay within one
        // just when each item does: 5 ¯128 gives 127 and fits int8.
        magnitudes |= std::uint32_t(items[i] < 0 ? ~items[i] : items[i]);
    }
    if (is_text) return bits <= UINT8_MAX ? pack<std::uint8_t>(*this, wchar8) : pack<std::uint16_t>(*this, wchar16);
    // A negative item sets the top bit, so only zeros and ones pass.
    if (bits <= 1) return pack_bits(*this);
    if (magnitudes <= INT8_MAX) return pack<std::int8_t>(*this, int8);
    return magnitudes <= INT16_MAX ? pack<std::int16_t>(*this, int16) : pack<std::int32_t>(*this, int32);
}

// An empty x means that the function has one argument. Text is accepted only for = and ≠ between
// two texts, and vectors of different lengths are declined.
bc_value bc_short_scalar_function(unsigned function, bc_value x, bc_value y) {
    bc_short left, right;
    if (!right.read(y) || right.count == 0) return bc_none;
    if (x.empty()) {
        if (right.is_text) return bc_none;
        for (std::int32_t& item : right.all()) {
            const bc_value answer = bc_monadic_scalar(function, bc_value::whole(item));
            if (!answer.is_whole()) return bc_none;
            item = std::int32_t(answer.integer());
        }
        return right.packed();
    }
    if (!left.read(x) || left.is_text != right.is_text) return bc_none;
    if (left.is_text && function != token::equal && function != token::not_equal) return bc_none;
    if ((!left.is_scalar && !right.is_scalar && left.count != right.count) || !combine_by(function, left, right))
        return bc_none;
    // combine() has put the answers into `right`, which still carries the marks of the right
    // argument. The answer is a scalar only if both arguments were, and comparing texts gives
    // truths.
    right.is_scalar &= left.is_scalar;
    right.is_text = false;
    return right.packed();
}

bc_value bc_short_monadic(unsigned function, bc_value y) {
    bc_short items;
    switch (function) {
    case token::tally:
        // A single value or an array without axes counts as one item.
        if (!y.is_pocket() || !y->is_array() || y->rank() == 0) return bc_is_storable(y) ? bc_value::whole(1) : bc_none;
        return y->shape()[0] <= INT32_MAX ? bc_value::whole(std::int32_t(y->shape()[0])) : bc_none;
    case token::disclose: return is_vector(y) && quad_ml() <= 1 ? item_of(y, 0) : bc_none;
    case token::rho:
        if (!is_vector(y) || y->shape()[0] > INT32_MAX) return bc_none;
        items.items[items.count++] = std::int32_t(y->shape()[0]);
        return items.packed();
    case token::iota:
        // A negative number becomes a huge word and is refused along with those above the limit.
        // ⍳0 passes, and packed() makes it the empty numeric vector.
        if (!y.is_whole() || word(y.integer()) > bc_short::most) return bc_none;
        items.count = word(y.integer());
        std::iota(items.items, items.items + items.count, bc.origin);
        return items.packed();
    case token::reverse:
    case token::reverse_first:
        // With one axis at most, both directions of reversal come to the same.
        if (!items.read(y)) return bc_none;
        std::ranges::reverse(items.all());
        return items.packed();
    case token::format: return y.is_whole() ? digits_of(y.integer()) : bc_none;
    case token::unique: return items.read(y) && !items.is_scalar ? first_of_each(items) : bc_none;
    default: return bc_none;
    }
}

bc_value bc_short_dyadic(unsigned function, bc_value x, bc_value y) {
    bc_short left, right;
    const auto read_both = [&] { return right.read(y) && left.read(x); };
    switch (function) {
    case token::disclose: return x.is_whole() && is_vector(y) ? item_of(y, x.integer() - bc.origin) : bc_none;
    case token::comma: return read_both() ? catenate(left, right) : bc_none;
    case token::rho:
        if (!x.is_whole() || !y.is_whole()) return bc_none;
        return bc_value::of(vec_fill(std::int32_t(x.integer()), std::int32_t(y.integer())));
    case token::slash:
    case token::slash_first: return read_both() ? compress(left, right) : bc_none;
    case token::up:
    case token::down:
        return x.is_whole() && right.read(y) ? take_or_drop(function == token::up, x.integer(), right) : bc_none;
    case token::epsilon:
        // The text is searched where it lies, so it may be longer than a bc_short can hold.
        // Arguments that don't suit this are then read as copies.
        if (const std::optional<word> place = place_in_text(y, x)) return bc_value::whole(*place != y->shape()[0]);
        // In x∊y the items of x are sought among those of y, hence the exchanged order. A missing
        // item gets the count as its position.
        return read_both() ? search(right, left, [&](word position) { return position != right.count; }) : bc_none;
    case token::iota:
        // A missing character gets the position after the last: 'abc'⍳'z' is 3 plus the origin, so
        // 4 if that is 1.
        if (const std::optional<word> place = place_in_text(x, y))
            return bc_value::whole(std::int32_t(*place + bc.origin));
        if (!read_both() || left.is_scalar) return bc_none;
        return search(left, right, [](word position) { return std::int32_t(position + bc.origin); });
    case token::depth:
        if (!read_both() || left.count == 0) return bc_none; // empty arrays match by other rules
        // A scalar and a vector of one item don't match, so the shapes are compared as well as the
        // items. If only the right side is empty, the lengths differ and the answer is 0.
        return bc_value::whole(left.is_scalar == right.is_scalar && left.is_text == right.is_text &&
                               std::ranges::equal(left.all(), right.all()));
    default: return bc_none;
    }
}

// Only the indices have to be few; the vector may have any length. Each index in the copy is
// replaced by the item it points to, so the answer takes the shape of the indices.
bc_value bc_short_index(bc_value vector, bc_value indices) {
    bc_short items;
    if (!is_vector(vector) || !vector->is_plain() || !items.read(indices) || items.is_text) return bc_none;
    const bool is_text = vector->element() == wchar8 || vector->element() == wchar16;
    for (std::int32_t& item : items.all()) {
        // The subtraction is done in 64 bits, and an index below the origin wraps to a huge
        // position, which the next test refuses with those past the end.
        const word position = word(std::int64_t(item) - bc.origin);
        if (position >= vector->shape()[0]) return bc_none;
        const bc_value found = is_text ? bc_value::whole(bc_character_at(vector.get(), position))
                                       : bc_number_at(vector.get(), vector->data(), position);
        if (!found.is_whole()) return bc_none;
        item = std::int32_t(found.integer());
    }
    items.is_text = is_text;
    return items.count == 0 ? bc_none : items.packed();
}

} // namespace zalvor
