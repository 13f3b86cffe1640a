// Idioms about the beginnings and the ends of rows: leading ones, leading and trailing blanks.
#include "core/idioms/ideval.h"
#include "memory/values/chars.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"

#include <algorithm>

namespace zalvor {

namespace {

using enum element_type;

// The right argument as rows along its last axis.
struct argument_rows {
    // These three are initialized in the order they stand in, each from the one before. A 2 by 3
    // matrix has length 3 and count 2. A scalar or an empty array gets count 0, which spares the
    // division by zero and makes both tests below fail.
    const unsigned rank = reg.right->rank();
    const word length = rank == 0 ? 0 : reg.right->shape()[rank - 1];
    const word count = length == 0 ? 0 : reg.right->item_count() / length;

    // The limit on the length lets a count within a row fit the int32 items of answer_with.
    bool are_text() const { return count != 0 && length <= INT32_MAX && reg.right->is_character(); }
    bool are_bits() const {
        return count != 0 && length <= INT32_MAX && reg.right->is_plain() && reg.right->element() == boolean;
    }

    // Drops the last axis, so a vector's answer is a scalar.
    pocket* make_one_item_each(element_type type) const {
        return pock_new_shaped(reg.result, type, rank - 1, reg.right->shape());
    }
    template <class Count> bool answer_with(Count count_in_row) const {
        if (rank == 1) {
            reg.result.set(pock_from_u64(count_in_row(0)));
            return true;
        }
        // The pointer is taken once for all rows, so count_in_row must not allocate.
        std::int32_t* const counts = make_one_item_each(int32)->data<std::int32_t>();
        for (word row = 0; row < count; ++row) counts[row] = std::int32_t(count_in_row(row));
        return true;
    }

    // The pointers given to read are good until the next allocation.
    template <class Read> auto read_text(word row, Read read) const { // read(first character, end)
        return with_chars(reg.right.get(),
                          [&](const auto* text, word) { return read(text + row * length, text + (row + 1) * length); });
    }
    word leading_blanks(word row) const {
        return read_text(row, [](const auto* first, const auto* end) {
            return word(std::find_if(first, end, [](char32_t c) { return c != U' '; }) - first);
        });
    }
    // Has to agree with what the copying in idiom_split_rows writes, since the new text gets
    // exactly this size. Of 'a b ' it keeps 2 characters without any blanks, and 3 without the
    // trailing one.
    word characters_kept(word row, dropped_blanks which) const {
        return read_text(row, [=](const auto* first, const auto* end) {
            if (which == dropped_blanks::all) return word(end - first - std::count(first, end, U' '));
            while (end != first && end[-1] == U' ') --end;
            return word(end - first);
        });
    }

    // A vector of `kept` characters, which copy(first character of the row, its end, to) writes.
    template <class Copy> held text_from(word row, word kept, Copy copy) const {
        if (kept == 0) return pock_empty_text();
        // Allocated before read_text fetches the row's address, which an allocation could make
        // stale.
        pocket* const made = pock_new(reg.right->element(), 1, kept);
        read_text(row, [&]<class T>(const T* first, const T* end) { copy(first, end, made->data<T>()); });
        return made;
    }
};

} // namespace

bool idiom_leading_ones() {
    const argument_rows rows;
    return rows.are_bits() && rows.answer_with([&](word row) {
        // The place of the first 0 within the row is the number of ones before it: 2 for 1 1 0 1.
        return pock_find_bit(reg.right->data(), row * rows.length, rows.length, false);
    });
}

bool idiom_leading_blanks() {
    const argument_rows rows;
    if (!rows.are_text()) return false;
    rows.answer_with([&](word row) { return rows.leading_blanks(row); });
    if (idiom_tuning_switches & 1) pock_coerce_slot(reg.result, float64);
    return true;
}

bool idiom_mask_leading_blanks() {
    const argument_rows rows;
    if (!rows.are_text() || rows.count * rows.length == 1) return false; // single items are never stored as bits
    std::uint8_t* const bits = pock_new_like(reg.result, boolean, reg.right)->data();
    // All bits are cleared first, since the loop sets only the leading ones of each row. The rows
    // '  a' and ' bc' give 1 1 0 and 1 0 0.
    pock_fill_bits(bits, 0, false, rows.count * rows.length);
    for (word row = 0; row < rows.count; ++row) pock_fill_bits(bits, row * rows.length, true, rows.leading_blanks(row));
    return true;
}

bool idiom_trim_leading_blanks() {
    const argument_rows rows;
    if (!rows.are_text() || rows.rank != 1) return false;
    const word kept = rows.length - rows.leading_blanks(0);
    // Copies from the end, so later blanks stay: '  ab ' keeps its last 3 characters.
    reg.result.set(
        rows.text_from(0, kept, [=](const auto*, const auto* end, auto* to) { std::copy(end - kept, end, to); }));
    return true;
}

bool idiom_split_rows(dropped_blanks which) {
    const argument_rows rows;
    if (!rows.are_text()) return false;
    rows.make_one_item_each(nested);
    for (word row = 0; row < rows.count; ++row) {
        const word kept = rows.characters_kept(row, which);
        // The text is made before the result's items are addressed, because making it may move the
        // result.
        const held text = rows.text_from(row, kept, [=](const auto* first, const auto* end, auto* to) {
            if (which == dropped_blanks::all)
                std::remove_copy(first, end, to, U' ');
            else
                std::copy_n(first, kept, to);
        });
        reg.result->items()[row] = text;
    }
    return true;
}

} // namespace zalvor
