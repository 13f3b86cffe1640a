/*
 * Finds the places where a pattern lies in an array and sets a bit at the first item of each. A
 * single item goes to membership instead. Otherwise a placement works out from the shapes alone
 * where the pattern can begin and where its rows lie. Both arrays are then brought to one type,
 * and by that type and the lengths the search goes by stretches of starts, by a rule for each
 * item, or by bytes. All these ways walk the starts through visit_rows and rely on a result that
 * was filled with zeros before.
 */
#include "arrays/search/find.h"

#include "arrays/mixed.h"
#include "arrays/search/itemhash.h"
#include "arrays/search/sets.h"
#include "memory/heap/long_work.h"
#include "memory/values/fsup.h"
#include "memory/values/pockutil.h"

#include <algorithm>
#include <cstring>

namespace zalvor {

namespace {

using enum element_type;

// How the pattern can lie in the array. A pattern of fewer axes lies in the last ones.
struct placement {
    unsigned rank;
    word lengths[max_rank], pattern[max_rank], starts[max_rank]; // along each axis of the array
    // Empty when the pattern doesn't fit or has no items; visit_rows doesn't need it.
    std::vector<word> rows;                                      // where the pattern's rows lie from its beginning
    bool fits = true;

    // The array needs at least one axis unless the pattern has more: prim_find sends a scalar
    // sought in a scalar to membership, so rank - 1 is a valid index.
    placement(const pocket* small, const pocket* large) : rank(large->rank()) {
        if (small->rank() > rank) {
            fits = false;
            return;
        }
        const unsigned new_axes = rank - small->rank();
        word count = 1;
        for (unsigned i = 0; i < rank; ++i) {
            lengths[i] = large->shape()[i];
            pattern[i] = i < new_axes ? 1 : small->shape()[i - new_axes];
            if (pattern[i] > lengths[i]) fits = false;
            // Length 5 and pattern 2 leave 4 starts. A pattern axis of length 0 would give 6 for
            // the same 5 items, so the smaller number is taken.
            starts[i] = std::min(lengths[i], lengths[i] - pattern[i] + 1);
            if (i + 1 < rank) count *= pattern[i];
        }
        if (!fits || small->item_count() == 0) return;
        rows.resize(count);
        for (word r = 0; r < count; ++r) {
            // The row number is taken apart by the pattern's axes and put together by the array's.
            // With lengths 2 3 4 and a pattern of 2 2 2, row 3 is 1 1, which lies 1×4 + 1×12 = 16
            // items from the beginning.
            word rest = r, step = lengths[rank - 1];
            for (unsigned i = rank - 1; i-- > 0; step *= lengths[i]) {
                rows[r] += rest % pattern[i] * step;
                rest /= pattern[i];
            }
        }
    }
    word row_length() const { return pattern[rank - 1]; }

    // Calls visit(first item, how many starts) for each row of the array in which the pattern may begin.
    template <class Visit> void visit_rows(Visit&& visit) const {
        // Works like an odometer over the leading axes. The last entry of `at` stays 0, as visit
        // takes all starts of a row at once. A leading axis without starts makes count 0, and
        // nothing is visited.
        word count = 1, at[max_rank] = {};
        for (unsigned i = 0; i + 1 < rank; ++i) count *= starts[i];
        if (starts[rank - 1] == 0) return;
        for (; count != 0; --count) {
            word first = 0;
            for (unsigned i = 0; i < rank; ++i) first = first * lengths[i] + at[i];
            visit(first, starts[rank - 1]);
            // Steps the nearest leading axis, and carries to the one before it when its starts are
            // used up.
            for (unsigned i = rank - 1; i-- > 0;) {
                if (++at[i] < starts[i]) break;
                at[i] = 0;
            }
        }
    }
};

// The first item has the highest bit of its byte: i = 10 sets 0x20 in byte 1.
void mark(std::uint8_t* bits, word i) { bits[i >> 3] |= std::uint8_t(0x80 >> (i & 7)); }

// Items that are the same when their bytes are: rows are compared as a whole once their first item is right.
template <class T> void find_exact(const placement& place, const T* pattern, const T* items, std::uint8_t* bits) {
    const word length = place.row_length(), bytes = length * sizeof(T);
    place.visit_rows([&](word first, word starts) {
        for (word i = first; i < first + starts; ++i) {
            // This cheap test drops most starts before rows are compared. The pattern has a first
            // item, because prim_find deals with empty ones earlier.
            if (items[i] != pattern[0]) continue;
            ws_work_on();
            bool same = true;
            for (word r = 0; same && r < place.rows.size(); ++r)
                same = std::memcmp(items + i + place.rows[r], pattern + r * length, bytes) == 0;
            if (same) mark(bits, i);
        }
    });
}

// Long rows: a stretch of starts is tried at once, with one item of the pattern after the other, as long as any is
// left.
class stretch_finder {
  public:
    static bool suits(const placement& place) {
        constexpr word shortest_row = 64;
        constexpr word longest_pattern = 64; // each match of a longer one keeps a whole stretch going
        return place.starts[place.rank - 1] >= shortest_row &&
               place.rows.size() * place.row_length() <= longest_pattern;
    }

    // Both arrays are boolean, or of one type that has a kernel.
    stretch_finder(const placement& place, const pocket* pattern, const pocket* items, double tolerance)
        : place_(place), pattern_(pattern->data()), items_(items->data()), bytes_(info_of(items->element()).bytes),
          tolerance_(items->element() == float64 ? tolerance : 0),
          equal_(bytes_ == 0 ? nullptr : kernel_of_equal_item(items->element())) {}

    void mark_all(std::uint8_t* bits) {
        place_.visit_rows([&](word first, word starts) {
            for (const word end = first + starts; first < end; first += stretch) {
                ws_work_on();
                const word n = std::min(stretch, end - first);
                if (try_starts(first, n)) pock_copy_bits(bits, first, bytes_of(left_), 0, n);
            }
        });
    }

  private:
    static constexpr word stretch = 2048, words = stretch / 64;
    const placement& place_;
    const std::uint8_t *pattern_, *items_;
    // 0 for boolean items, which are smaller than a byte; equal_ is then null and compare works on
    // bits.
    const word bytes_;
    const double tolerance_;
    const kernels::compare_kernel equal_;
    // A 1 for each start of the stretch that has agreed with the pattern so far.
    word left_[words];

    static std::uint8_t* bytes_of(word* bits) { return reinterpret_cast<std::uint8_t*>(bits); }

    void compare(word (&same)[words], word item, word first, word n) const {
        if (equal_) return equal_(bytes_of(same), pattern_ + item * bytes_, items_ + first * bytes_, n, tolerance_);
        // The copied bits are right as they are for a pattern item of 1; for a 0 they are
        // inverted, so that 1 means equal either way. Bits from n on say nothing, and mark_all
        // copies only the first n.
        pock_copy_bits(bytes_of(same), 0, items_, first, n);
        if (!bit_at(pattern_, item))
            for (word& bits : same) bits = ~bits;
    }

    bool try_starts(word first, word n) {
        std::fill_n(left_, words, ~word(0));
        word same[words] = {};
        word item = 0;
        for (const word row : place_.rows)
            for (word k = 0; k < place_.row_length(); ++k) {
                // `item` runs through the pattern without gaps, while row + k is where the same
                // item lies in the array.
                compare(same, item++, first + row + k, n);
                // Each word of left_ is narrowed first and then gathered in `any`; at 0 the rest
                // of the pattern can't change the answer.
                word any = 0;
                for (word i = 0; i < words; ++i) any |= left_[i] &= same[i];
                if (any == 0) return false;
            }
        return true;
    }
};

// For items that may be equal though their bytes differ. The pattern's rows follow each other
// closely, so row r begins at r * length, and in the array at place.rows[r].
template <class Rule>
void find_by_rule(const placement& place, const Rule& rule, const void* pattern_data, const void* data,
                  std::uint8_t* bits) {
    const auto* const pattern = static_cast<const typename Rule::item*>(pattern_data);
    const auto* const items = static_cast<const typename Rule::item*>(data);
    const word length = place.row_length();
    place.visit_rows([&](word first, word starts) {
        for (word i = first; i < first + starts; ++i) {
            ws_work_on();
            bool same = true;
            for (word r = 0; same && r < place.rows.size(); ++r)
                for (word k = 0; same && k < length; ++k)
                    same = rule.same(pattern[r * length + k], items[i + place.rows[r] + k]);
            if (same) mark(bits, i);
        }
    });
}

// Both arrays must have the same element type by now, since only that of `items` is looked at.
void find_pattern(const placement& place, const pocket* pattern, const pocket* items, std::uint8_t* bits,
                  const scal_mode& mode) {
    if (has_kernel_of_equal_item(items->element()) && stretch_finder::suits(place))
        return stretch_finder(place, pattern, items, mode.tolerance).mark_all(bits);
    const void *p = pattern->data(), *d = items->data();
    switch (items->element()) {
    case float64: return find_by_rule(place, real_rule(mode), p, d, bits);
    case cmpx: return find_by_rule(place, complex_rule(mode), p, d, bits);
    case decf_dpd:
    case decf_bid: return find_by_rule(place, decimal_rule(mode), p, d, bits);
    case nested: return find_by_rule(place, nested_rule(mode), p, d, bits);
    default: break;
    }
    // The argument serves only to name a type of the right width; its value isn't used.
    const auto exact = [&](auto sample) {
        using T = decltype(sample);
        find_exact(place, pattern->data<T>(), items->data<T>(), bits);
    };
    switch (info_of(items->element()).bytes) {
    case 1: return exact(std::uint8_t());
    case 2: return exact(std::uint16_t());
    case 4: return exact(std::uint32_t());
    default: return exact(word());
    }
}

} // namespace

action prim_find() {
    for (slot* s : {&reg.left, &reg.right}) {
        exec_resolve_cell(*s);
        prim_enclose_ref_in_slot(*s);
    }
    // A pattern of one item begins just where that item is, so this asks which items of the array
    // are members of the pattern, and the arguments change sides. A one-item vector sought in a
    // scalar isn't taken here, as it has too many axes to fit.
    if (reg.left->rank() <= std::min(reg.right->rank(), 1u) && reg.left->item_count() == 1) { // a member, or not
        temp_entry pattern;
        pattern.take(reg.left);
        reg.left.take(reg.right);
        reg.right.take(pattern);
        return prim_membership();
    }
    const placement place(reg.left.get(), reg.right.get());
    pock_new_like(reg.result, boolean, reg.right);
    const word count = reg.right->item_count();
    // The finders set only what matches, and the early returns below give this as their answer.
    pock_fill_bits(reg.result->data(), 0, false, count);
    if (!place.fits || count == 0) return action::act_none;

    // An empty pattern in a vector of 5 marks all 5 items, while a matrix axis longer than the
    // array's has already ended above.
    if (reg.left->item_count() == 0) { // nothing is found wherever there is room for it
        place.visit_rows([](word first, word starts) {
            for (word i = first; i < first + starts; ++i) mark(reg.result->data(), i);
        });
        return action::act_none;
    }
    if (!items_may_agree(reg.left, reg.right)) return action::act_none;
    if (reg.left->element() == boolean && reg.right->element() == boolean && stretch_finder::suits(place)) {
        stretch_finder(place, reg.left.get(), reg.right.get(), 0).mark_all(reg.result->data());
        return action::act_none;
    }
    const scal_mode mode = scal_mode_in_force();
    const element_type type = items_common_type(reg.left, reg.right, mode);
    items_bring_to(reg.left, type);
    // `place` keeps lengths rather than pointers, so it still holds after this. The pockets'
    // addresses are taken only afterwards.
    items_bring_to(reg.right, type);
    find_pattern(place, reg.left.get(), reg.right.get(), reg.result->data(), mode);
    return action::act_none;
}

} // namespace zalvor
