// What makes two cells the same, and hashes that agree with it: the rules on which searches build their tables.
//
// Numbers that are equal within the tolerance need not be equal to the same third number, so no hash can be the same
// for all that are. Values therefore fall into classes far wider than the tolerance, each marked by the number in its
// middle. A cell in a table stands under its own classes. A sought one is looked up under every class that a number
// equal to it may have: nearly always that is one.
//
// With the usual ⎕CT (1,1+9.05E¯13)⍳1+9.1E¯13 is 2. A class is known by the bits of the number in its middle, and is
// 8192 floats wide here:
//
//                   bits               own class          also looked up under
//     1             3FF0000000000000   3FF0000000000000
//     1+9.05E¯13    3FF0000000000FEC   3FF0000000000000   3FF0000000002000
//     1+9.1E¯13     3FF0000000001002   3FF0000000002000   3FF0000000000000
//
// The table has both its numbers under 3FF0000000000000. Nothing stands under the sought one's own class, but that lies
// near the border, so the other class is asked, too: there stand 1, which is not the same, and its equal.
#pragma once

#include "kernels/kern_table.h"
#include "memory/values/acc.h"
#include "scalar/scal.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>

namespace zalvor {

// Characters and numbers never meet.
bool items_may_agree(const slot& a, const slot& b);

// The type in which items of both arrays are compared. Floats that are all whole numbers become integers first.
element_type items_common_type(const slot& a, const slot& b, const scal_mode& mode);
void items_bring_to(slot& s, element_type type);

// Compares one item with many of the same type: float64, or whole numbers that stand for any items of their size.
inline kernels::compare_kernel kernel_of_equal_item(element_type type) {
    const unsigned log2_bytes = info_of(type).log2_bits - 3;
    constexpr unsigned first_row_of_single_items = 5;
    return kernels::kern_table.compare[kernels::op_equal][first_row_of_single_items + log2_bytes][log2_bytes];
}
inline bool has_kernel_of_equal_item(element_type type) {
    return type == element_type::float64 || (type != element_type::boolean && info_of(type).bytes <= 4);
}

// Every bit of the answer depends on all of x, also where the numbers of a list differ by equal steps.
inline word hash_mix(word x) {
    const auto product = (unsigned __int128)x * 0x9E3779B97F4A7C15;
    return (word(product) ^ word(product >> 64)) * 0xBF58476D1CE4E5B9;
}

// The few hashes that a cell may have, its own first.
struct hash_choices {
    static constexpr unsigned most = 32;
    word list[most];
    unsigned count = 1;
    bool too_many = false;

    explicit hash_choices(word seed = 0) { list[0] = seed; }
    void append(word value) {
        for (unsigned i = 0; i < count; ++i) list[i] = list[i] * multiplier + value;
    }
    void append_any(const word* values, unsigned n) {
        if (n * count > most) {
            too_many = true;
            n = 1;
        }
        for (unsigned v = n; v-- > 1;)
            for (unsigned i = 0; i < count; ++i) list[v * count + i] = list[i] * multiplier + values[v];
        append(values[0]);
        count *= n;
    }
    static constexpr word multiplier = 0xD1342543DE82EF95;
};

// One hash, where the first of them is all that is asked for.
struct single_hash {
    word value = 0;
    void append(word next) { value = value * hash_choices::multiplier + next; }
};

// Bytes by eights, the last ones as the high bytes of a word. What lies behind them in the last word must be readable.
constexpr word bytes_of_word = 8;
inline word hash_word(word hash, word next) {
    hash = (hash ^ next) * hash_choices::multiplier;
    return hash ^ hash >> 32;
}
inline word last_bytes(word bytes, word count) { return bytes << 8 * (bytes_of_word - count); }
template <class Char> word hash_text(word hash, const Char* text, word count) {
    // Wider characters give what they would give as bytes, if they are so small.
    const auto packed = [&](word n) {
        word bytes = 0;
        if constexpr (sizeof(Char) == 1)
            std::memcpy(&bytes, text, bytes_of_word);
        else
            for (word i = 0; i < n; ++i) bytes ^= word(text[i]) << 8 * i;
        return bytes;
    };
    if (count == 0) return hash;
    for (; count > bytes_of_word; count -= bytes_of_word, text += bytes_of_word)
        hash = hash_word(hash, packed(bytes_of_word));
    return hash_word(hash, last_bytes(packed(count), count));
}

// Most nested items are words: vectors of narrow characters.
inline bool is_word(held item) {
    constexpr word whole_array_type = 0xFFF;
    return item.is_pocket() && (item->type & whole_array_type) == array_type_word(element_type::wchar8, 1);
}
// What the hash of any simple array begins with. Words are hashed by a shorter way, and must get the same hash by it: a
// word may be equal to a text of wider characters.
inline word hash_as_text(const pocket* text, word count) { return text->rank() + 16 * count; }
inline bool same_words(const pocket* a, const pocket* b) {
    word count = a->shape()[0];
    if (count != b->shape()[0]) return false;
    if (count == 0) return true;
    const word *x = a->data<word>(), *y = b->data<word>();
    for (; count > bytes_of_word; count -= bytes_of_word)
        if (*x++ != *y++) return false;
    return last_bytes(*x ^ *y, count) == 0;
}

// Classes of real numbers, and of complex ones by both parts. A real number has the class of the same complex one.
class number_classes {
  public:
    static constexpr unsigned most = 9;

    // The classes are 2 to the power `width` times as wide as what is equal to a number.
    number_classes(double tolerance, unsigned width);

    word value(double x) const { return (std::bit_cast<word>(x + 0.0) + half_) & mask_; } // -0 + 0.0 is 0
    unsigned values(double x, word* out) const {
        const word middle = std::bit_cast<word>(x + 0.0) + half_, place = middle & ~mask_;
        out[0] = middle & mask_;
        if (place < margin_) {
            out[1] = out[0] - (0 - mask_);
            return 2;
        }
        if (place >= 0 - mask_ - margin_) {
            out[1] = out[0] + (0 - mask_);
            return 2;
        }
        return 1;
    }
    bool has_one(double x) const { // no number equal to it has another class
        const word place = (std::bit_cast<word>(x + 0.0) + half_) & ~mask_;
        return place - margin_ <= ~mask_ - 2 * margin_;
    }
    // Whole numbers of 32 bits end in 20 zeros as floats. If no class is wider than these bits, each number lies in
    // the middle of its class.
    bool short_numbers_have_one() const {
        constexpr unsigned zeros = 20;
        return ~mask_ >> zeros == 0;
    }
    word value(complex_value z) const;
    unsigned values(complex_value z, word* out) const;

  private:
    double tolerance_;
    word half_ = 0, mask_ = ~word(0), margin_ = 0; // in units of the last place

    struct part_steps;
    word joined(complex_value z, const part_steps& steps) const;
};

// Rules for the single items of a simple array.
struct real_rule {
    using item = double;
    number_classes classes;
    double tolerance;
    explicit real_rule(const scal_mode& mode, unsigned width = 6)
        : classes(mode.tolerance, width), tolerance(mode.tolerance) {}
    word value(double x) const { return classes.value(x); }
    unsigned values(double x, word* out) const { return classes.values(x, out); }
    bool has_one_hash(double x) const { return classes.has_one(x); }
    bool same(double a, double b) const {
        return a == b || std::abs(a - b) <= tolerance * std::max(std::abs(a), std::abs(b));
    }
    static bool identical(double a, double b) { return a == b; }
};

struct complex_rule {
    using item = complex_value;
    number_classes classes;
    double tolerance;
    explicit complex_rule(const scal_mode& mode) : classes(mode.tolerance, 6), tolerance(mode.tolerance) {}
    word value(complex_value z) const { return classes.value(z); }
    unsigned values(complex_value z, word* out) const { return classes.values(z, out); }
    static bool has_one_hash(complex_value) { return false; }
    bool same(complex_value a, complex_value b) const;
    static bool identical(complex_value a, complex_value b) { return a.re == b.re && a.im == b.im; }
};

class decimal_rule {
  public:
    using item = decimal_value;
    explicit decimal_rule(const scal_mode& mode);
    word value(decimal_value x) const;
    unsigned values(decimal_value x, word* out) const;
    static bool has_one_hash(decimal_value) { return false; }
    bool same(decimal_value a, decimal_value b) const { return dec_tolerant_equal(a, b, tolerance_); }
    static bool identical(decimal_value a, decimal_value b) { return a == b; }

  private:
    using digits = unsigned __int128;
    decimal_value tolerance_;
    digits margin_ = 0;  // of a number with 34 digits
    unsigned shift_ = 0; // so many low bits of the digits don't count for the class
    word class_of(digits coefficient, int exponent, bool negative) const;
};

struct nested_rule {
    using item = held;
    number_classes classes;
    bool lasting; // the hashes outlive this call, and namespaces may move
    explicit nested_rule(const scal_mode& mode, bool lasting = false);
    word value(held h) const { return is_word(h) ? value_of_word(h.get()) : value_of_any(h); }
    unsigned values(held h, word* out) const;
    bool has_one_hash(held h) const { return is_word(h) || any_has_one_hash(h); }
    static bool same(held a, held b) {
        return is_word(a) && is_word(b) ? same_words(a.get(), b.get()) : same_values(a, b);
    }
    bool identical(held a, held b) const {
        return is_word(a) && is_word(b) ? same_words(a.get(), b.get()) : identical_values(a, b);
    }

  private:
    static word value_of_word(const pocket* text) {
        const word count = text->shape()[0];
        return hash_text(hash_as_text(text, count), text->data(), count);
    }
    word value_of_any(held h) const;
    bool any_has_one_hash(held h) const;
    static bool same_values(held a, held b);
    static bool identical_values(held a, held b);
};

// Rules for cells, given by address; `bytes` of each. `same` heeds ⎕CT, and `identical` doesn't. Where a cell has more
// than one hash, `others` calls f with every further one under which an equal cell may stand; false when there are too
// many. `hash_decides`: cells with the same hash are the same, and need not be compared.
template <class T> struct exact_cells { // one value, the same when its bits are
    static constexpr bool tolerant = false, hash_decides = sizeof(T) <= 4;
    static constexpr word bytes = sizeof(T);
    static T at(const std::uint8_t* cell) {
        T value;
        std::memcpy(&value, cell, sizeof value);
        return value;
    }
    word hash(const std::uint8_t* cell) const {
        if constexpr (!hash_decides) return hash_mix(at(cell));
        constexpr word low_half = 0xFFFFFFFF; // is the value
        const word x = at(cell);
        return (hash_mix(x) & ~low_half) | x;
    }
    bool same(const std::uint8_t* a, const std::uint8_t* b) const { return at(a) == at(b); }
    bool identical(const std::uint8_t* a, const std::uint8_t* b) const { return at(a) == at(b); }
    static bool has_one_hash(const std::uint8_t*) { return true; }
    template <class F> bool others(const std::uint8_t*, F&&) const { return true; }
};

struct byte_cells {
    static constexpr bool tolerant = false, hash_decides = false;
    word bytes;
    word hash(const std::uint8_t* cell) const {
        word h = bytes, part = 0, left = bytes;
        for (; left >= bytes_of_word; left -= bytes_of_word, cell += bytes_of_word) {
            std::memcpy(&part, cell, bytes_of_word);
            h = hash_word(h, part);
        }
        part = 0;
        std::memcpy(&part, cell, left);
        return hash_mix(h ^ part);
    }
    bool same(const std::uint8_t* a, const std::uint8_t* b) const { return std::memcmp(a, b, bytes) == 0; }
    bool identical(const std::uint8_t* a, const std::uint8_t* b) const { return same(a, b); }
    static bool has_one_hash(const std::uint8_t*) { return true; }
    template <class F> bool others(const std::uint8_t*, F&&) const { return true; }
};

template <class Rule> struct single_cells {
    static constexpr bool tolerant = true, hash_decides = false;
    using item = typename Rule::item;
    static constexpr word bytes = sizeof(item);
    Rule rule;
    static const item& at(const std::uint8_t* cell) { return *reinterpret_cast<const item*>(cell); }
    word hash(const std::uint8_t* cell) const { return hash_mix(rule.value(at(cell))); }
    bool same(const std::uint8_t* a, const std::uint8_t* b) const { return rule.same(at(a), at(b)); }
    bool identical(const std::uint8_t* a, const std::uint8_t* b) const { return rule.identical(at(a), at(b)); }
    bool has_one_hash(const std::uint8_t* cell) const { return rule.has_one_hash(at(cell)); }
    template <class F> bool others(const std::uint8_t* cell, F&& f) const {
        word values[hash_choices::most];
        const unsigned n = rule.values(at(cell), values);
        for (unsigned i = 1; i < n; ++i) f(hash_mix(values[i]));
        return n != 0;
    }
};

template <class Rule> struct rows {
    static constexpr bool tolerant = true, hash_decides = false;
    using item = typename Rule::item;
    Rule rule;
    word items, bytes = items * sizeof(item);
    static const item* at(const std::uint8_t* cell) { return reinterpret_cast<const item*>(cell); }
    word hash(const std::uint8_t* cell) const {
        word h = 0;
        for (word i = 0; i < items; ++i) h = h * hash_choices::multiplier + rule.value(at(cell)[i]);
        return hash_mix(h);
    }
    bool same(const std::uint8_t* a, const std::uint8_t* b) const {
        for (word i = 0; i < items; ++i)
            if (!rule.same(at(a)[i], at(b)[i])) return false;
        return true;
    }
    bool identical(const std::uint8_t* a, const std::uint8_t* b) const {
        for (word i = 0; i < items; ++i)
            if (!rule.identical(at(a)[i], at(b)[i])) return false;
        return true;
    }
    bool has_one_hash(const std::uint8_t* cell) const {
        return std::all_of(at(cell), at(cell) + items, [this](const item& x) { return rule.has_one_hash(x); });
    }
    template <class F> bool others(const std::uint8_t* cell, F&& f) const {
        hash_choices all;
        word values[hash_choices::most];
        for (word i = 0; i < items; ++i) {
            const unsigned n = rule.values(at(cell)[i], values);
            if (n == 0) return false;
            all.append_any(values, n);
        }
        if (all.too_many) return false;
        for (unsigned i = 1; i < all.count; ++i) f(hash_mix(all.list[i]));
        return true;
    }
};

} // namespace zalvor
