/*
 * Makes pockets from C++ numbers and texts, turns texts back into strings, and handles runs of
 * bits. Integers are answered with a shared pocket where there is one, otherwise with a new scalar
 * whose type depends on the size of the value. Texts end in text_vector or matrix_of_texts, and a
 * text without characters is the shared empty one. As results can be shared, a caller must not
 * write into one without knowing that it is the sole owner. Bits are counted from the highest of
 * each byte, which is why words are byte-swapped around shifts.
 */
#include "memory/values/pockutil.h"

#include "memory/heap/memory1.h"
#include "memory/values/convert.h"
#include "memory/values/nested_vector.h"
#include "memory/values/squeeze.h"
#include "runtime/text/utf.h"

#include <algorithm>

namespace zalvor {

namespace {

using enum element_type;

template <element_type E, class T> held whole_scalar(T value) {
    const held h = convert::new_scalar<E>(convert::item_of<E>(value));
    // The callers have chosen the type by the value, so the mark is set at once and no search for
    // a narrower type is needed.
    h->type |= type_flag::squeezed;
    return h;
}

template <element_type E, class Text> held text_vector(const Text& text) {
    if (text.empty()) return pock_empty_text();
    pocket* const p = pock_new(E, 1, text.size());
    std::memcpy(p->data(), text.data(), text.size() * sizeof text[0]);
    return p;
}

template <element_type E, class Texts> held vector_of_texts(const Texts& texts) {
    return pock_vector_of(texts.size(), [&](word i) { return text_vector<E>(texts[i]); });
}

template <element_type E, class Texts> held matrix_of_texts(const Texts& rows) {
    // The width is that of the longest row. Rows of 2, 1 and 0 characters give a matrix of 3 by 2
    // with 0, 1 and 2 blanks added; without rows it is 0 by 0.
    std::size_t width = 0;
    for (const auto& row : rows) width = std::max(width, row.size());
    pocket* const matrix = pock_new_matrix(E, rows.size(), width);
    auto* to = matrix->data<convert::item_of<E>>();
    // What fill_n returns is the start of the next row, as text and blanks together are exactly
    // one width.
    for (const auto& row : rows) to = std::fill_n(std::copy(row.begin(), row.end(), to), width - row.size(), U' ');
    return matrix;
}

} // namespace

held pock_from_int(std::int32_t value) {
    if (value == 0 || value == 1) {
        const held shared = value ? reg.scalar_one : reg.scalar_zero;
        if (shared) return pock_share(shared); // none yet while a workspace is being set up
    }
    // The table begins at the low bound: if that were -10, the value 3 would be item 13.
    if (reg.small_integers && value >= ws_heap.small_int_low && value <= ws_heap.small_int_high)
        return pock_share(reg.small_integers->items()[value - ws_heap.small_int_low]);
    if (value == std::int8_t(value)) return whole_scalar<int8>(value);
    if (value == std::int16_t(value)) return whole_scalar<int16>(value);
    return whole_scalar<int32>(value);
}

held pock_from_int64(std::int64_t value) {
    // The way to 32 bits and back shows whether the value fits: 3000000000 comes back as
    // -1294967296 and so becomes an int64.
    return value == std::int32_t(value) ? pock_from_int(std::int32_t(value)) : whole_scalar<int64>(value);
}
held pock_from_i64_as_float(std::int64_t value) {
    return value == std::int32_t(value) ? pock_from_int(std::int32_t(value)) : whole_scalar<float64>(value);
}
held pock_from_u64(word value) {
    return value <= INT32_MAX ? pock_from_int(std::int32_t(value)) : whole_scalar<float64>(value);
}

// There is no squeeze here, so 3.0 stays a float64, unlike the complex and decimal values below.
held pock_from_float(double value) { return convert::new_scalar<float64>(value); }
held pock_from_complex(complex_value value) {
    const held h = convert::new_scalar<cmpx>(value);
    pock_squeeze(h.get());
    return h;
}
held pock_from_decimal(decimal_value value) {
    const held h = convert::new_scalar<decf_bid>(value);
    pock_squeeze(h.get());
    return h;
}

held pock_from_bytes(std::string_view latin1) { return text_vector<wchar8>(latin1); }
held pock_from_wstr(std::u16string_view text) { return text_vector<wchar16>(text); }
held pock_from_u32str(std::u32string_view text) { return text_vector<wchar32>(text); }
held pock_from_texts(std::span<const std::u16string> texts) { return vector_of_texts<wchar16>(texts); }
held pock_from_texts(std::span<const std::u32string> texts) { return vector_of_texts<wchar32>(texts); }
held pock_text_matrix(std::span<const std::u16string> rows) { return matrix_of_texts<wchar16>(rows); }
held pock_text_matrix(std::span<const std::u32string> rows) { return matrix_of_texts<wchar32>(rows); }
held pock_from_utf8(std::string_view text) {
    // ASCII has the same bytes in UTF-8 and in wchar8, so such text needs no decoding.
    const bool ascii = std::all_of(text.begin(), text.end(), [](char c) { return std::uint8_t(c) < 0x80; });
    if (ascii) return pock_from_bytes(text);
    const held h = pock_from_u32str(utf32_from_utf8(text));
    // An empty result is the shared pocket, which must not be changed in place.
    if (h != reg.empty_text) pock_squeeze(h.get());
    return h;
}

held pock_char(char32_t c) {
    if (c <= 0xFF) return convert::new_scalar<wchar8>(std::uint8_t(c));
    if (c <= 0xFFFF) return convert::new_scalar<wchar16>(char16_t(c));
    return convert::new_scalar<wchar32>(c);
}

std::u32string pock_to_u32(const pocket* text) {
    const word count = text->item_count();
    // This comes before the type test, so an empty numeric array gives an empty string and no
    // error.
    if (count == 0) return {};
    if (!text->is_character()) err_signal(err::domain);
    switch (text->element()) {
    case wchar16: return {text->data<char16_t>(), text->data<char16_t>() + count};
    case wchar32: return {text->data<char32_t>(), text->data<char32_t>() + count};
    default: return {text->data(), text->data() + count};
    }
}
std::u16string pock_to_u16(const pocket* text) {
    const word count = text->item_count();
    if (text->element() == wchar16) return {text->data<char16_t>(), count};
    if (text->element() == wchar8) return {text->data(), text->data() + count};
    // Numbers come this way too and get their domain error from pock_to_u32.
    return utf16_from_utf32(pock_to_u32(text));
}
std::string pock_to_utf8(const pocket* text) { return utf8_from_utf32(pock_to_u32(text)); }

pocket* pock_new_shaped(slot& into, element_type type, unsigned rank, const word* shape) {
    if (rank <= 1) {
        into.set(pock_new(type, rank, rank == 0 ? 1 : *shape));
        return into.get();
    }
    // The shape is copied out first, because pock_new may move the pocket it lies in and into.set
    // may release it. Up to rank 1 the length is passed by value, so no copy is needed.
    word own[max_rank + 1] = {};
    std::copy_n(shape, rank, own);
    pocket* const p = pock_new(type, rank, pock_shape_count(rank, own));
    std::copy_n(own, rank, p->shape());
    into.set(p);
    return p;
}
pocket* pock_new_like(slot& into, element_type type, const slot& model) {
    return pock_new_shaped(into, type, model->rank(), model->shape());
}

namespace {

// The next 64 bits of a run that has at least as many left.
word load_bits(const std::uint8_t* from, unsigned shift) {
    word bits;
    std::memcpy(&bits, from, sizeof bits);
    bits = __builtin_bswap64(bits);
    // With shift 3, the lowest three bits come from the top of the ninth byte. With shift 0 that
    // byte is not read, since the run may end before it.
    return shift == 0 ? bits : bits << shift | from[8] >> (8 - shift);
}

} // namespace

void pock_copy_bits(std::uint8_t* to, word to_bit, const std::uint8_t* from, word from_bit, word count) {
    to += to_bit >> 3;
    from += from_bit >> 3;
    to_bit &= 7;
    from_bit &= 7;
    const auto copy_within_byte = [&](word n) { // of the target
        if (n == 0) return;
        // Two source bytes side by side are shifted until the first wanted bit is bit 15, then
        // down to its place in the target. The second byte is read only if the run reaches it, as
        // it may lie past the end. From bit 6 to bit 3, 5 bits use both bytes and the mask 0x1F.
        const unsigned bits = (from[0] << 8 | (from_bit + n > 8 ? from[1] : 0)) << from_bit >> (8 + to_bit);
        const unsigned mask = (0xFF00 >> n & 0xFF) >> to_bit;
        *to = std::uint8_t((*to & ~mask) | (bits & mask));
        count -= n, to_bit += n, from_bit += n;
        to += to_bit >> 3;
        from += from_bit >> 3;
        to_bit &= 7;
        from_bit &= 7;
    };
    // This brings the target to the start of a byte for the loops below. For 20 bits from bit 6 to
    // bit 3, 5 go here, 8 in the byte loop and 7 at the end.
    if (to_bit != 0) copy_within_byte(std::min(count, 8 - to_bit));
    if (from_bit == 0) {
        std::memmove(to, from, count >> 3);
        to += count >> 3;
        from += count >> 3;
        count &= 7;
    }
    for (; count >= 64; count -= 64, to += 8, from += 8) {
        const word bits = __builtin_bswap64(load_bits(from, unsigned(from_bit)));
        std::memcpy(to, &bits, sizeof bits);
    }
    // Here from_bit is not 0, since the branch above would have left fewer than 8 bits. The run
    // therefore does reach into from[1].
    for (; count >= 8; count -= 8, ++to, ++from) *to = std::uint8_t(from[0] << from_bit | from[1] >> (8 - from_bit));
    copy_within_byte(count);
}

void pock_fill_bits(std::uint8_t* to, word to_bit, bool value, word count) {
    if (count == 0) return;
    std::uint8_t *const first = to + to_bit / 8, *const last = to + (to_bit + count - 1) / 8;
    // For 10 bits from bit 3, the last is bit 4 of the next byte: head is 0x1F and the low byte of
    // tail 0xF8. The higher bits of tail are lost in the cast.
    const unsigned head = 0xFF >> to_bit % 8, tail = 0xFF00 >> ((to_bit + count - 1) % 8 + 1);
    const auto fill = [value](std::uint8_t& byte, unsigned mask) {
        byte = std::uint8_t(value ? byte | mask : byte & ~mask);
    };
    // Within one byte both masks apply: 3 bits from bit 2 give 0x38.
    if (first == last) return fill(*first, head & tail);
    fill(*first, head);
    std::memset(first + 1, value ? 0xFF : 0, last - first - 1);
    fill(*last, tail);
}

word pock_find_bit(const std::uint8_t* bits, word first, word count, bool value) {
    const word end = first + count, flip = value ? 0 : ~word(0);
    for (word at = first; at < end;) {
        word next;
        const unsigned offset = at & 7;
        if (end - at >= 64) {
            std::memcpy(&next, bits + (at >> 3), sizeof next);
        } else { // the last bytes
            next = 0;
            // Only bytes that hold bits of the run are read, and the rest of the word stays zero.
            std::memcpy(&next, bits + (at >> 3), std::min<word>(sizeof next, (end + 7) / 8 - (at >> 3)));
        }
        // Inverting before the shift keeps the zeros that are shifted in from counting as hits.
        // Bits after the run can still look like one, hence the comparison with seen. From bit 5,
        // with the first match at bit 9, found is 4 and so is the answer.
        next = (__builtin_bswap64(next) ^ flip) << offset;
        const word seen = std::min<word>(64 - offset, end - at);
        if (next != 0) {
            const word found = word(__builtin_clzll(next));
            if (found < seen) return at + found - first;
        }
        at += seen;
    }
    return count;
}

bool pock_same_words(const pocket* a, const pocket* b) {
    if (a == b) return true;
    // The lengths come first, since equal takes the extent of both blocks from a. The first two
    // words of each block are left out.
    return a->length == b->length && std::equal(a->words() + 2, a->words() + a->block_words(), b->words() + 2);
}

void pock_to_nested(slot& s) {
    if (s->is_nested()) return;
    temp_entry made;
    pock_new_like(made, nested, s);
    {
        local_acc in(s, value_type::nested);
        // An empty array has a prototype in place of items, and it becomes item 0 of the result.
        if (in.count == 0) made->items()[0] = pock_share(in.item_held());
        for (word i = 0; i < in.count; ++i) {
            in.next();
            // The items of made are looked up anew in each round, as making a scalar may move it.
            made->items()[i] = pock_share(in.item_held());
        }
    }
    // The block above has ended the accessor on s before s gets its new pocket.
    s.take(made);
}

} // namespace zalvor
