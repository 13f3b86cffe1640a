/*
 * Joins, cuts, turns, compresses and fills short vectors by copying runs of items into a newly
 * made one. The entry points at the end sort out the function and refuse vectors whose items can't
 * be moved as plain data; the helpers then settle the result's type and length before they make
 * anything. That order is what lets a null answer mean that the caller can start afresh on the
 * general route.
 */
#include "arrays/vectors.h"

#include "kernels/kern_table.h"
#include "memory/values/items.h"
#include "memory/values/movs.h"
#include "memory/values/number_types.h"
#include "memory/values/pockutil.h"
#include "memory/values/short_vector.h"

#include <cstring>

namespace zalvor {

using kernels::kern_table;

namespace {

using enum element_type;

// Nested items are refused because copy_run copies bare bytes and counts no references.
bool is_movable(const pocket* p) {
    return short_vector::is(p) && p->element() != nested && info_of(p->element()).alignment < 2;
}

// Positions and counts are in items, and both vectors must have the same element type. Items
// smaller than a byte have `bytes` 0 and go the bitwise way.
void copy_run(pocket* to, word at, const held& from, word first, word count) {
    const word bytes = info_of(from->element()).bytes;
    std::uint8_t* const out = to->data();
    if (bytes == 0)
        pock_copy_bits(out, at, from->data(), first, count);
    else
        std::memcpy(out + at * bytes, from->data() + first * bytes, count * bytes);
}

pocket* part(const held& vector, word first, word count) {
    if (count < 2) return nullptr; // single items have types of their own
    pocket* const made = short_vector::make(vector->element(), count);
    copy_run(made, 0, vector, first, count);
    return made;
}

// Items of a narrower type are converted on the way.
void put_run(pocket* to, word at, element_type type, const void* items, word count) {
    cursor_acc in(type, const_cast<void*>(items)), out(to->element(), to->data(), at);
    pock_convert_run(out, in, count);
}

void put_vector(pocket* to, word at, const held& from) {
    if (from->element() == to->element())
        copy_run(to, at, from, 0, from->shape()[0]);
    else
        put_run(to, at, from->element(), from->data(), from->shape()[0]);
}

// From boolean to float64 the larger type can take the items of the smaller, so bits joined to
// int32 give int32. Outside that range only equal types are joined.
pocket* join(const held& x, const held& y) {
    const element_type a = x->element(), b = y->element();
    if (a != b && (std::min(a, b) < boolean || std::max(a, b) > float64)) return nullptr;
    const word n = x->shape()[0];
    pocket* const made = short_vector::make(std::max(a, b), n + y->shape()[0]);
    put_vector(made, 0, x);
    put_vector(made, n, y);
    return made;
}

bool is_whole(element_type type) { return type >= boolean && type <= int32; }

pocket* join(const held& vector, std::int32_t number, bool number_first) {
    // A bit vector stays one only if the number is 0 or 1, the two values without any bit above
    // the lowest.
    const bool is_bit = vector->element() == boolean && (number & ~1) == 0;
    const element_type type = is_bit ? boolean : std::max(vector->element(), type_for_number(number));
    if (type > float64) return nullptr;
    const word n = vector->shape()[0];
    pocket* const made = short_vector::make(type, n + 1);
    // `number_first` serves as the offset: with 3 items, a number in front takes place 0 and the
    // vector starts at 1; otherwise the vector starts at 0 and the number takes place 3.
    put_vector(made, number_first, vector);
    put_run(made, number_first ? 0 : n, int32, &number, 1);
    return made;
}

// A vector of one item at most, and a longer one.
pocket* join_few(const held& few, const held& vector, bool few_first) {
    if (!few->is_plain() || few->rank() != 1 || few->shape()[0] > 1) return nullptr;
    // Joining nothing leaves the vector as it is, so it is shared instead of copied, unless one of
    // these two flags is set.
    if (few->shape()[0] == 0)
        return vector->type & (type_flag::mapped | type_flag::keep_type) ? nullptr : pock_share(vector).get();
    if (few->element() == vector->element()) return few_first ? join(few, vector) : join(vector, few);
    return is_whole(few->element()) ? join(vector, pock_item_int(few.get(), 0, 0), few_first) : nullptr;
}

pocket* repeated(std::int32_t number, word n) {
    const bool is_bit = (number & ~1) == 0;
    const element_type type = is_bit ? boolean : type_for_number(number);
    pocket* const made = short_vector::make(type, n);
    // Negating 1 gives a byte of all ones, and 0 stays 0. Ten bits fill two bytes, spare bits
    // included. Wider types take the first bytes of `number`, which are its low ones on a
    // little-endian machine.
    if (is_bit)
        std::memset(made->data(), -number, (n + 7) / 8);
    else
        for (word i = 0, bytes = info_of(type).bytes; i < n; ++i) std::memcpy(made->data() + i * bytes, &number, bytes);
    return made;
}

// What a mask leaves of whole numbers or a text when that is one item at most.
pocket* pick_few(const held& mask, const held& vector, word kept) {
    const bool is_text = vector->element() == wchar8;
    if (!is_text && !is_whole(vector->element())) return nullptr;
    if (kept == 0) return (is_text ? pock_empty_text() : pock_empty_numeric()).get();
    const word at = pock_find_bit(mask->data(), 0, mask->shape()[0], true);
    // Exactly one bit is set here, so the search finds it. Going through repeated() chooses the
    // type anew: a 1 picked from an int32 vector becomes a boolean.
    if (!is_text) return repeated(pock_item_int(vector.get(), at, 0), 1);
    pocket* const made = short_vector::make(wchar8, 1);
    copy_run(made, 0, vector, at, 1);
    return made;
}

pocket* compress(const held& mask, const held& vector) {
    const word n = vector->shape()[0];
    if (mask->element() != boolean || mask->shape()[0] != n) return nullptr;
    const word kept = word(kern_table.count_ones(mask->data(), 0, n));
    if (kept < 2) return pick_few(mask, vector, kept);
    const element_type type = vector->element();
    pocket* const made = short_vector::make(type, kept);
    // The table starts at 8-bit items, hence the 3 taken from log2_bits: 64-bit items use entry 3.
    // Bits would fall below it and have a kernel of their own.
    if (type == boolean)
        kern_table.compress_bits(made->data(), 0, vector->data(), 0, mask->data(), n);
    else
        kern_table.compress[info_of(type).log2_bits - 3](made->data(), vector->data(), mask->data(), n, kept);
    return made;
}

pocket* rotate(const held& vector, std::int64_t distance) {
    const auto n = std::int64_t(vector->shape()[0]);
    // The second remainder brings negative distances into range: with n 5 and distance ¯2 it is
    // (¯2 + 5) % 5, or 3, so items 3 4 come before 0 1 2. n must not be 0.
    const word first = word((distance % n + n) % n);
    pocket* const made = short_vector::make(vector->element(), word(n));
    copy_run(made, 0, vector, first, word(n) - first);
    copy_run(made, word(n) - first, vector, 0, first);
    return made;
}

pocket* reverse(const held& vector) {
    const word n = vector->shape()[0];
    pocket* const made = short_vector::make(vector->element(), n);
    if (vector->element() == boolean)
        kern_table.reverse_bits(made->data(), vector->data(), 0, n);
    else
        kern_table.reverse[info_of(vector->element()).log2_bits - 3](made->data(), vector->data(), n);
    return made;
}

} // namespace

pocket* vec_apply(unsigned function, const held& vector) {
    const bool reverses = function == token::reverse || function == token::reverse_first;
    return reverses && is_movable(vector.get()) ? reverse(vector) : nullptr;
}

pocket* vec_apply(unsigned function, const held& left, const held& right) {
    if (function != token::comma && function != token::slash && function != token::slash_first) return nullptr;
    const bool movable = is_movable(right.get()), joins = function == token::comma;
    // With one side unfit, only a join can still succeed, and only if that side has one item at
    // most.
    if (!is_movable(left.get())) return movable && joins ? join_few(left, right, true) : nullptr;
    if (!movable) return joins ? join_few(right, left, false) : nullptr;
    return joins ? join(left, right) : compress(left, right);
}

pocket* vec_apply(unsigned function, std::int32_t number, const held& vector) {
    if (!is_movable(vector.get())) return nullptr;
    // Widened before abs, so that the smallest int32 has an absolute value, too. For 5 items, ¯2↑
    // copies 2 from item 3 on and ¯2↓ copies 3 from item 0 on. Taking more than there is would
    // need fill items and is left to others.
    const word n = vector->shape()[0], amount = word(std::abs(std::int64_t(number)));
    switch (function) {
    case token::comma: return join(vector, number, true);
    case token::up: return amount > n ? nullptr : part(vector, number < 0 ? n - amount : 0, amount);
    case token::down: return amount > n ? nullptr : part(vector, number < 0 ? 0 : amount, n - amount);
    case token::reverse:
    case token::reverse_first: return rotate(vector, number);
    default: return nullptr;
    }
}

pocket* vec_fill(std::int32_t count, std::int32_t number) {
    // The subtraction makes counts of 0 and 1 wrap round to huge numbers, and negative counts are
    // huge already, so one comparison refuses them all.
    const word n = word(std::int64_t(count));
    return n - 2 < short_vector::longest ? repeated(number, n) : nullptr;
}

pocket* vec_append(const held& vector, std::int32_t number) {
    return is_movable(vector.get()) ? join(vector, number, false) : nullptr;
}

} // namespace zalvor
