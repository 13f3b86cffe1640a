/*
 * Finds the indices that put the cells of an array, taken along its first axis, in ascending or
 * descending order; equal cells keep the order they had. grade_monadic checks reg.right, makes the
 * pocket in reg.result and passes a `grading` to grade, which picks a way by element type and cell
 * length: counting, inverting, radix sorting of 64-bit words with a key above and the cell number
 * below, or comparison. The collating forms turn characters into numbers first and then go the
 * same way, while grade_first gets only the leading place, without sorting. Pointers into pockets
 * must be fetched again after an allocation in the workspace.
 */
#include "arrays/search/grade.h"

#include "arrays/search/cmp.h"
#include "arrays/search/radix.h"
#include "codes/err.h"
#include "kernels/kern_table.h"
#include "memory/heap/long_work.h"
#include "memory/values/acc.h"
#include "memory/values/number_types.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "spaces/doors/net_doors.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <array>
#include <bit>
#include <numeric>
#include <optional>
#include <unordered_map>
#include <vector>

namespace zalvor {

namespace {

using enum element_type;

// Calls body(data) for the types whose items have keys; complex numbers are two floats each.
template <class Body> void with_items(const pocket* p, Body body) {
    switch (p->element()) {
    case int8: return body(p->data<std::int8_t>());
    case int16: return body(p->data<std::int16_t>());
    case int32: return body(p->data<std::int32_t>());
    case int64: return body(p->data<std::int64_t>());
    case float64:
    case cmpx: return body(p->data<double>());
    case wchar16: return body(p->data<char16_t>());
    case wchar32: return body(p->data<char32_t>());
    // Booleans would land here as bytes of packed bits, so callers that may have them branch off
    // before.
    default: return body(p->data<std::uint8_t>());
    }
}

template <class Body> void with_indices(pocket* p, Body body) {
    switch (p->element()) {
    case int8: return body(p->data<std::int8_t>());
    case int16: return body(p->data<std::int16_t>());
    case int32: return body(p->data<std::int32_t>());
    default: return body(p->data<double>());
    }
}

// One grade to be made. It has no data of its own: keys come from the functions passed in, and the
// answer goes to reg.result, which must already have `cells` items of a type that holds cells - 1
// + origin.
struct grading {
    const bool down;
    const word origin, cells, length; // items in each cell

    template <class Indices> void write(Indices next_index) const {
        with_indices(reg.result.get(), [&](auto* to) {
            ws_in_stretches(cells, [&](word start, word end) {
                for (word i = start; i < end; ++i) to[i] = std::remove_pointer_t<decltype(to)>(next_index(i) + origin);
            });
        });
    }

    // For keys within a small range: each one's place is counted out.
    template <class Key> void count_out(word range, Key key) const {
        // Keys must be below `range`. For the keys 2 0 2 1 the counts are 1 1 2, which become the
        // first places 0 1 2, and the cells go out as 1 3 0 2. Going down, the sums run from the
        // back: places 3 2 0, cells 0 2 3 1.
        std::vector<std::uint32_t> places = count_keys(cells, range, key);
        std::uint32_t start = 0;
        const auto take_place = [&](std::uint32_t& n) { start += std::exchange(n, start); };
        if (down)
            std::for_each(places.rbegin(), places.rend(), take_place);
        else
            std::for_each(places.begin(), places.end(), take_place);
        with_indices(reg.result.get(), [&, at = places.data()](auto* to) {
            ws_in_stretches(cells, [&](word from, word end) {
                // The counter moves on with each cell, so the stretches have to run one after the
                // other. As cells are taken in ascending order in both directions, equal ones stay
                // in theirs.
                for (word i = from; i < end; ++i) to[at[key(i)]++] = std::remove_pointer_t<decltype(to)>(i + origin);
            });
        });
    }

    // Many keys up to a highest one of 32 bits.
    template <class Key> void sort_by_digits(slot& room, word highest, Key key) const {
        // Flipping all 32 bits turns the order round. The bits above the width of `highest` are
        // then alike in all keys, so the passes still need only that width: with a highest key of
        // 5, the keys 5 and 2 become 010 and 101 in the three lowest bits.
        const std::uint32_t reversal = down ? ~std::uint32_t(0) : 0;
        word* const words = room->data<word>();
        with_indices(reg.result.get(), [&](auto* to) {
            radix_passes(
                cells, radix_digits(unsigned(std::bit_width(highest))), words, words + cells,
                [=, origin = origin](word i) { return word(std::uint32_t(key(i)) ^ reversal) << 32 | (i + origin); },
                [](word w) { return w >> 32; },
                [=](word place, word w) { to[place] = std::remove_pointer_t<decltype(to)>(std::uint32_t(w)); });
        });
    }

    // Keys that are the numbers below the count, each once: the order is the inverse. False when one is missing.
    template <class Key> bool invert(Key key) const {
        // Keys must be below `cells`. As there are as many keys as places, no place taken twice
        // means that none is missing. The keys 2 0 1 give 1 2 0, or 0 2 1 going down. After a
        // false return the result is partly filled, and the caller has to write it anew.
        bool distinct = true;
        with_indices(reg.result.get(), [&](auto* to) {
            using index = std::remove_pointer_t<decltype(to)>;
            // The mark for a free place; no index may be equal to it.
            ws_fill(to, cells, index(-1));
            ws_in_stretches(cells, [&](word start, word end) {
                for (word i = start; i < end && distinct; ++i) {
                    index& place = to[down ? cells - 1 - key(i) : key(i)];
                    distinct = place == index(-1);
                    place = index(i + origin);
                }
            });
        });
        return distinct;
    }

    // Every cell has a series of keys of 32 bits. Words hold cells in their lower halves and the first keys in the
    // upper ones. They are sorted by these, then, wherever several cells agree, by the next, which set_keys(first,
    // last, k) puts there. A series may end early, with a key that has none of the bits of `goes_on`. agreeing(first,
    // last) gets those that agree to the end.
    template <class SetKeys, class Agreeing = std::nullptr_t>
    void sort_words(word* words, word* spare, word count, word keys, SetKeys set_keys, std::uint32_t goes_on = 0,
                    Agreeing agreeing = nullptr) const {
        constexpr bool looks_for_agreeing = !std::is_null_pointer_v<Agreeing>;
        radix_sort(words, spare, count);

        // A stretch of words that agree in all keys before number `key`: `next` is where the
        // search for runs goes on. An explicit stack is used because the depth can reach the
        // number of keys, which is large for long cells that begin alike.
        struct level {
            word next, end, key;
        };
        std::vector<level> levels;
        if (keys > 1 || looks_for_agreeing) levels.push_back({0, count, 1});
        while (!levels.empty()) {
            level& l = levels.back();
            word start = l.next, end = start + 1;
            const auto agree = [&](word i) { return i < l.end && (words[i] ^ words[start]) >> 32 == 0; };
            // Skips words that are alone with their key, as their place is final. For the key
            // pairs (5,1) (3,9) (5,0) the first sort gives the cells 1 0 2; cell 1 is passed over,
            // the run 0 2 gets the keys 1 and 0, and the order becomes 1 2 0.
            for (; start < l.end && !agree(end); start = end++) ws_work_on();
            while (agree(end)) ++end;
            l.next = end;
            if (start >= l.end) {
                levels.pop_back();
                continue;
            }
            // Copied, since the push below may move the levels and leave `l` dangling.
            const word k = l.key;
            // The reversal is undone before the test, because `goes_on` describes keys as they
            // were made.
            if (k == keys || (goes_on != 0 && ((words[start] >> 32 ^ reversal()) & goes_on) == 0)) {
                // The run may be reordered by the callee: the search has already gone past it.
                if constexpr (looks_for_agreeing) agreeing(words + start, words + end);
                continue;
            }
            ws_work_on();
            set_keys(words + start, words + end, k);
            radix_sort(words + start, spare, end - start);
            // After the last key there is nothing left to split, so the run is looked at again
            // only if someone wants to know which cells agree.
            if (k + 1 < keys || looks_for_agreeing) levels.push_back({start, end, k + 1});
        }
    }
    std::uint32_t reversal() const { return down ? ~std::uint32_t(0) : 0; }
    // Uses only the lower 32 bits of both arguments. So a whole word may be passed as `cell`, and
    // a key of 64 bits to get its lower half. The cell number is never reversed, so equal cells
    // ascend in both directions.
    static word keyed(word cell, word key, std::uint32_t reversal) {
        return word(std::uint32_t(key) ^ reversal) << 32 | std::uint32_t(cell);
    }

    // `room` has to hold two words for each cell, the second half being the spare one for the
    // radix passes. Keys after the first are made only for cells that agree so far.
    template <class Key> void sort_by_keys(slot& room, word keys, Key key) const {
        word* const words = room->data<word>();
        const auto keyed_by = [=, reversal = reversal()](std::uint32_t cell, word k) {
            return keyed(cell, key(cell, k), reversal);
        };
        ws_in_stretches(cells, [&](word start, word end) {
            for (word i = start; i < end; ++i) words[i] = keyed_by(std::uint32_t(i), 0);
        });
        sort_words(words, words + cells, cells, keys, [&](word* first, word* last, word k) {
            for (word* w = first; w != last; ++w) *w = keyed_by(std::uint32_t(*w), k);
        });
        write([=](word i) { return std::uint32_t(words[i]); });
    }

    // Any order that is known by comparison alone. Many a list was in order before a few cells were joined to it. If
    // they aren't few, by_keys() may sort all, or decline.
    template <class Order, class ByKeys = bool (*)()>
    void sort_by_order(Order order, ByKeys by_keys = [] { return false; }) const {
        constexpr word few = 16; // one in so many
        std::vector<std::uint32_t> indices(cells);
        std::iota(indices.begin(), indices.end(), 0u);
        const auto before = in_direction(order);
        const auto joined = std::is_sorted_until(indices.begin(), indices.end(), before);
        // With 1000 cells, up to 62 behind the ordered part are sorted and merged in; from 63 on
        // by_keys is asked first. If it returns true, it has written the result itself. A list
        // wholly in order gets here with nothing to sort.
        if (word(indices.end() - joined) > cells / few && by_keys()) return;
        std::stable_sort(joined, indices.end(), before);
        std::inplace_merge(indices.begin(), joined, indices.end(), before);
        write([&](word i) { return indices[i]; });
    }
    template <class Order> auto in_direction(Order order) const {
        // Going down swaps the operands instead of negating the answer: a negated order would put
        // equal cells before each other, which the standard sorts don't allow.
        return [=, down = down](word a, word b) { return down ? order(b, a) : order(a, b); };
    }
};

held room_for_sort(word cells) { return pock_new(int64, 1, 2 * cells); }

// The keys' lowest and highest value.
template <class Item> std::pair<word, word> key_range(const Item* items, word count) {
    // Floats count as signed here, so they use the kernels too, in row 3; int64 has the same size
    // and therefore must take the loop. There has to be at least one item.
    if constexpr (std::is_arithmetic_v<Item> && std::is_signed_v<Item> && !std::is_same_v<Item, std::int64_t>) {
        constexpr unsigned row = std::countr_zero(sizeof(Item));
        Item low, high;
        kernels::kern_table.extreme[0][row](&high, items, count);
        kernels::kern_table.extreme[1][row](&low, items, count);
        return {key_of(low), key_of(high)};
    } else {
        word low = key_of(items[0]), high = low;
        for (word i = 1; i < count; ++i) {
            low = std::min<word>(low, key_of(items[i]));
            high = std::max<word>(high, key_of(items[i]));
        }
        return {low, high};
    }
}

void grade_items(const grading& g) {
    with_items(reg.right.get(), [&](const auto* items) {
        using item = std::remove_const_t<std::remove_pointer_t<decltype(items)>>;
        if (g.down ? std::is_sorted(items, items + g.cells, std::greater<>()) : std::is_sorted(items, items + g.cells))
            return g.write([](word i) { return i; });
        const auto [low, high] = key_range(items, g.cells);
        // Wraps to 0 if the keys span all 64 bits, hence the test for 0 below.
        const word range = high - low + 1;
        const auto offset = [=, low = low](word i) { return key_of(items[i]) - low; };
        if constexpr (!std::is_floating_point_v<item>) { // a forged NaN would lie outside the range
            // A list that passes for a permutation but has duplicates falls through to counting,
            // which overwrites what was written.
            if (range == g.cells && g.invert(offset)) return;
            if (range != 0 && range <= std::min<word>(2 * g.cells, 65536)) return g.count_out(range, offset);
        }
        temp_entry room{room_for_sort(g.cells)};
        // Making the room may have moved the argument. `offset` still has the old address, so the
        // keys below are formed from the new one.
        items = reg.right->data<item>();
        if constexpr (sizeof(item) == 2 || sizeof(item) == 4)
            if (g.cells >= radix_digits::shortest_list)
                return g.sort_by_digits(room, high - low, [=, low = low](word i) { return key_of(items[i]) - low; });
        if constexpr (sizeof(item) < 8) {
            g.sort_by_keys(room, 1, [=](word i, word) { return key_of(items[i]); });
        } else {
            // Shifts the differing bits to the top, so that the first key tells as much as it can:
            // if the differences have 40 bits, it holds 32 of them and the second key 8. A list of
            // equal items has left at the test for order, which keeps the shift below 64.
            const int unused = std::countl_zero(high - low);
            g.sort_by_keys(room, 2, [=, low = low](word i, word k) {
                const word key = (key_of(items[i]) - low) << unused;
                return k == 0 ? key >> 32 : key;
            });
        }
    });
}

// Up to 32 bits of a cell of booleans.
std::uint32_t bits_from(const std::uint8_t* bits, word first, word count) {
    // `count` is from 1 to 32, so at most five bytes are read, and none beyond the last that holds
    // a wanted bit. The bits end up at the top of the 32: for first 6 and count 4, two bytes are
    // read, and bits 6 to 9 become the four highest.
    const std::uint8_t *at = bits + first / 8, *const end = bits + (first + count + 7) / 8;
    word read = 0;
    for (unsigned shift = 56; at != end; shift -= 8) read |= word(*at++) << shift;
    return std::uint32_t(read << first % 8 >> (64 - count) << (32 - count));
}

void grade_rows(const grading& g) {
    // The room comes before any address is taken from the argument, as the allocation may move it.
    temp_entry room{room_for_sort(g.cells)};
    const pocket* const array = reg.right.get();
    if (array->element() == boolean) {
        const std::uint8_t* const bits = array->data();
        return g.sort_by_keys(room, (g.length + 31) / 32, [=, length = g.length](word cell, word k) {
            return bits_from(bits, cell * length + 32 * k, std::min<word>(32, length - 32 * k));
        });
    }
    const word length = array->element() == cmpx ? 2 * g.length : g.length;
    with_items(array, [&](const auto* items) {
        constexpr word bytes = sizeof *items;
        if constexpr (bytes == 8) {
            g.sort_by_keys(room, 2 * length, [=](word cell, word k) {
                const word key = key_of(items[cell * length + k / 2]);
                return k % 2 == 0 ? key >> 32 : key;
            });
        } else {
            // Several short items share a key, the first one highest. Of five int8 columns four
            // fill the first key, and the fifth is alone in the top byte of the second. key_of
            // must not exceed the width of the item, or it would spill into its neighbour.
            constexpr word together = 4 / bytes;
            g.sort_by_keys(room, (length + together - 1) / together, [=](word cell, word k) {
                const word first = k * together, last = std::min(first + together, length);
                std::uint32_t key = 0;
                for (word i = first; i < last; ++i)
                    key |= std::uint32_t(key_of(items[cell * length + i])) << (8 * bytes * (first + together - 1 - i));
                return key;
            });
        }
    });
}

template <class T, class Before> void grade_by_items(const grading& g, const T* items, Before before) {
    g.sort_by_order([=, length = g.length](word a, word b) {
        ws_work_on();
        const T *const x = items + a * length, *const y = items + b * length;
        return std::lexicographical_compare(x, x + length, y, y + length, before);
    });
}

// Keys of the texts and numbers that some rows have in one column. Each character or whole number gets as few bits as
// the range of all needs, so that a key holds several. Behind the last one stands the rank, as 'a' comes before ,'a',
// and both before 'ab'.
class column_keys {
  public:
    word count = 1; // and `goes_on`: as for sort_words
    std::uint32_t goes_on = 0;

    column_keys(const held* column, word row_length) : column_(column), row_length_(row_length) {}

    bool fit(word* first, word* last) { // false if there are items without keys
        std::int64_t high = INT32_MIN;
        word longest = 0;
        bool have_keys = true, characters = false, numbers = false, floats = false, lists = false;
        each(first, last, [&](word, const pocket* item) {
            const bool is_float = item->is_plain() && item->element() == float64;
            // Whole numbers and characters of up to 4 bytes have keys, as do floats; anything
            // deeper, of higher rank or wider has none.
            have_keys &= item->is_plain() && item->rank() <= 1 && (is_float || info_of(item->element()).bytes <= 4);
            if (!have_keys) return;
            (item->is_character() ? characters : numbers) = true;
            floats |= is_float;
            lists |= item->rank() == 1;
            const word read = std::min(item->item_count(), most_read_);
            longest = std::max(longest, read);
            if (!is_float)
                each_item(item, 0, read, [&](auto x) {
                    low_ = std::min(low_, std::int64_t(x));
                    high = std::max(high, std::int64_t(x));
                });
        });
        if (!have_keys) return false;
        // Only the kind is sorted by at first: empty numbers, empty text, numbers, text, as 0 to
        // 3. Each kind is then a part of its own, fitted again for the same column.
        if (characters && numbers) {
            holds_ = kind;
            return true;
        }
        if (longest != 0) bits_ = unsigned(std::bit_width(word(high - low_ + lowest_code)));
        // Numbers that are too far apart are compared as doubles, in two halves. Lists can't be,
        // since two keys hold just one number.
        if (floats || bits_ > 32) {
            holds_ = half;
            count = 2;
            return !lists;
        }
        together_ = 32 / bits_;
        // One key more than the full ones leaves room for the rank behind the longest item. For
        // the letters a to z a code has 5 bits, 6 go into a key, and a longest text of 12 needs 3
        // keys. If reading stopped at the limit, there is no such end.
        count = longest / together_ + (longest < most_read_);
        // Covers the last place in a key, without its lowest bit. A code there is at least 2 and
        // has one of these bits; a rank or the empty places behind it have none, which tells that
        // the series is over.
        goes_on = std::uint32_t((word(1) << bits_) - lowest_code);
        return true;
    }
    bool tell_kinds_only() const { return holds_ == kind; }
    bool tell_all_of(word row) const { // else others with the same keys may differ
        return holds_ == half || (holds_ == several && item_of(row)->item_count() < count * together_);
    }

    word key(const pocket* item, word k) const {
        const word length = item->item_count();
        if (holds_ == kind) return (length != 0) << 1 | item->is_character();
        word key = 0;
        if (holds_ == half) {
            each_item(item, 0, 1, [&](auto x) { key = key_of(double(x)); });
            return k == 0 ? key >> 32 : key;
        }
        const word first = k * together_, end = std::clamp(length, first, first + together_);
        each_item(item, first, end, [&](auto x) { key = key << bits_ | word(std::int64_t(x) - low_ + lowest_code); });
        const word left = first + together_ - end;
        // With 'a' and 'b' only, codes are 2 and 3 in two bits each: 'a' begins 10 00, ,'a' 10 01
        // and 'ab' 10 11 01. If the items fill the key exactly, the rank starts the next one.
        return left == 0 ? key : (key << bits_ | item->rank()) << (left - 1) * bits_;
    }

    // The rows lie far apart, so what will be read soon is fetched.
    template <class Visit> void each(word* first, word* last, Visit visit) const {
        constexpr std::ptrdiff_t soon = 16;
        for (word* w = first; w != last; ++w) {
            ws_work_on();
            if (last - w > 2 * soon) __builtin_prefetch(&item_of(w[2 * soon]));
            if (last - w > soon) __builtin_prefetch(item_of(w[soon]).get());
            visit(*w, item_of(*w).get());
        }
    }

  private:
    static constexpr word lowest_code = 2; // above the ranks
    const held* const column_;
    // Must stay declared before most_read_, which is initialized from it.
    const word row_length_;
    // In tables, longer items that begin alike are compared. For texts that is quicker, but for numbers and bits, which
    // lists have more often, it takes ten times as long.
    const word most_read_ = row_length_ == 1 ? UINT64_MAX : 256;
    std::int64_t low_ = INT32_MAX;
    unsigned bits_ = 1, together_ = 0;
    enum { kind, half, several } holds_ = several; // what a key holds: a kind, half a number, several items

    const held& item_of(word row) const { return column_[std::uint32_t(row) * row_length_]; }
    template <class Visit> static void each_item(const pocket* list, word first, word end, Visit visit) {
        if (list->element() == boolean)
            for (word i = first; i < end; ++i) visit(bit_at(list->data(), i));
        else
            with_items(list, [&](const auto* items) {
                for (word i = first; i < end; ++i) visit(items[i]);
            });
    }
};

// Rows are sorted by their first column, then, wherever several agree, by the next. Few rows, and those without keys,
// are compared by order_from(column). False if that is all of them.
template <class OrderFrom> bool sort_by_columns(const grading& g, OrderFrom order_from) {
    constexpr word shortest = 16;
    if (g.cells < shortest) return false;
    const auto room = std::make_unique_for_overwrite<word[]>(2 * g.cells); // not in the workspace: no pocket moves
    word *const words = room.get(), *const spare = words + g.cells;
    ws_in_stretches(g.cells, [=](word start, word end) { std::iota(words + start, words + end, start); });
    const auto compare = [&](word* first, word* last, word column) {
        std::stable_sort(first, last, g.in_direction([=, order = order_from(column)](word a, word b) {
            return order(std::uint32_t(a), std::uint32_t(b));
        }));
    };

    struct part {
        word *first, *last;
        word column;
    };
    // The parts still to be sorted, each with the column in which its rows may differ next. All
    // share `words`, and their ranges never overlap.
    std::vector<part> parts{{words, spare, 0}};
    while (!parts.empty()) {
        const auto [first, last, column] = parts.back();
        parts.pop_back();
        const word count = last - first;
        column_keys keys(reg.right->items() + column, g.length);
        if (!keys.fit(first, last)) {
            // Nothing has been written yet, so the caller can compare all rows itself.
            if (count == g.cells) return false;
            compare(first, last, column);
            continue;
        }
        const auto set_keys = [&](word* from, word* to, word k) {
            keys.each(from, to, [&](word& w, const pocket* item) { w = g.keyed(w, keys.key(item, k), g.reversal()); });
        };
        set_keys(first, last, 0);
        g.sort_words(first, spare, count, keys.count, set_keys, keys.goes_on, [&](word* from, word* to) {
            const bool is_same = keys.tell_all_of(*from);
            // Stays at this column if the keys didn't tell everything, so that the remaining
            // difference isn't skipped.
            const word next = column + is_same;
            // The rows are equal in every column, and they already stand in ascending order.
            if (next == g.length) return;
            if (word(to - from) < shortest || !(is_same || keys.tell_kinds_only()))
                compare(from, to, next);
            else
                parts.push_back({from, to, next});
        });
    }
    g.write([=](word i) { return std::uint32_t(words[i]); });
    return true;
}

void grade_nested(const grading& g) {
    array_order order;
    // The address is kept during the whole sort, so nothing on the way may allocate in the
    // workspace.
    const auto order_from = [&, items = reg.right->items(), length = g.length](word column) {
        return [=, &order](word a, word b) {
            ws_work_on();
            const held *const x = items + a * length, *const y = items + b * length;
            const double first = first_number(x[column]), other = first_number(y[column]);
            // A quick decision where the first numbers differ. If neither is less, the full
            // comparison decides, from this column on.
            if (first < other || first > other) return first < other;
            for (word i = column; i < length; ++i)
                if (const int r = order.compare(x[i], y[i]); r != 0) return r < 0;
            return false;
        };
    };
    g.sort_by_order(order_from(0), [&] { return sort_by_columns(g, order_from); });
}

void grade(const grading& g) {
    const pocket* const array = reg.right.get();
    switch (array->element()) {
    case nested: return grade_nested(g);
    // Relies on err_signal not returning, or these cells would be read as decimals.
    case rats: err_signal(err::domain);
    case decf_dpd:
    case decf_bid:
        return grade_by_items(g, array->data<decimal_value>(),
                              [](const decimal_value& a, const decimal_value& b) { return a < b; });
    case boolean:
        if (g.length == 1) return g.count_out(2, [bits = array->data()](word i) { return bit_at(bits, i); });
        return grade_rows(g);
    case cmpx: return grade_rows(g);
    default: return g.length == 1 ? grade_items(g) : grade_rows(g);
    }
}

} // namespace

void grade_monadic(grade_direction direction, word origin) {
    pock_require_array(reg.right);
    if (reg.right->rank() == 0) err_signal(err::rank);
    // Objects of .NET have an order of their own.
    if (reg.right->is_nested() && scal_ref_grade(direction == grade_direction::up, origin)) return;
    const word cells = reg.right->shape()[0], count = reg.right->item_count();
    // Cell numbers have to fit into the lower half of a word, and the counters have 32 bits as
    // well.
    if (cells >= UINT32_MAX) err_signal(err::limit);
    pock_squeeze(reg.right.get());
    // Wraps for an array without cells, but then the type isn't used.
    const word last = cells - 1 + origin;
    const element_type type = type_for_numbers_up_to(double(last));
    if (cells == 0) return reg.result.set(pock_empty_numeric());
    reg.result.set(pock_new(type, 1, cells));
    const grading g{direction == grade_direction::down, origin, cells, count / cells};
    // There are cells but no items, as with shape 3 0: all cells are equal, and no way below may
    // look at a first item.
    if (count == 0)
        g.write([](word i) { return i; });
    else
        grade(g);
}

// The place counts from 0, whatever the index origin: for 3 1 2 1 going up it is 1. Nothing is
// returned for arrays that need the full grade, or that have no first cell.
std::optional<word> grade_first(grade_direction direction, const pocket* array) {
    const element_type type = array->element();
    const bool has_other_order = type == cmpx || type == rats || type == decf_dpd || type == decf_bid;
    if (!array->is_plain() || has_other_order || array->rank() != 1 || array->shape()[0] == 0) return {};
    const word count = array->shape()[0];
    const bool down = direction == grade_direction::down;
    if (type == boolean) return pock_find_bit(array->data(), 0, count, down) % count; // if all are equal, the first
    word place;
    with_items(array, [&](const auto* items) {
        const auto [low, high] = key_range(items, count);
        const auto leads = [first = down ? high : low](auto item) { return key_of(item) == first; };
        place = word(std::find_if(items, items + count, leads) - items);
    });
    return place;
}

namespace {

// The places of a character in the collating array: the lowest along each axis, the last axis first.
using coordinates = std::array<std::uint32_t, max_rank>;

void check_characters(const slot& s) {
    if (!s->is_plain() || (!s->is_character() && s->item_count() != 0)) err_signal(err::domain);
    if (s->rank() == 0) err_signal(err::rank);
}

std::unordered_map<char32_t, coordinates> places_of_characters(const pocket* collating, unsigned axes) {
    const std::u32string characters = pock_to_u32(collating);
    std::unordered_map<char32_t, coordinates> places;
    for (word i = 0; i < characters.size(); ++i) {
        const auto [place, first] = places.try_emplace(characters[i]);
        word rest = i;
        for (unsigned k = 0; k < axes; ++k) {
            const word length = collating->shape()[axes - 1 - k];
            const auto at = std::uint32_t(rest % length);
            // Each axis has its own minimum, so the place may be one where the character doesn't
            // stand: in a collating array with the rows 'abc' and 'cab', 'c' gets 0 and 0.
            place->second[k] = first ? at : std::min(place->second[k], at);
            rest /= length;
        }
    }
    return places;
}

// The cells become cells of numbers: first where their characters stand along the last axis of the collating array,
// then along the one before it, and so on. Their ordinary grade is the answer.
action grade_collating(grade_direction direction) {
    check_characters(reg.left);
    check_characters(reg.right);
    const unsigned axes = reg.left->rank();
    const auto places = places_of_characters(reg.left.get(), axes);
    coordinates absent;
    // One past the highest coordinate on each axis, so characters that aren't in the collating
    // array come after all others.
    for (unsigned k = 0; k < axes; ++k) absent[k] = std::uint32_t(reg.left->shape()[axes - 1 - k]);

    const std::u32string characters = pock_to_u32(reg.right.get());
    const word cells = reg.right->shape()[0], length = cells == 0 ? 0 : characters.size() / cells;
    // Each row has one block of `length` numbers for each axis. With a 2 by 3 collating array, 4
    // rows of 5 characters become 4 rows of 10, the first 5 for the last axis.
    const word shape[2] = {cells, length * axes};
    // Replaces reg.right, whose characters and shape have been copied by now. If there are no
    // items, the loop doesn't run, so it never divides by a `length` of 0.
    auto* row = pock_new_shaped(reg.right, wchar32, 2, shape)->data<std::uint32_t>();
    for (word i = 0; i < characters.size(); ++i) {
        const auto found = places.find(characters[i]);
        const coordinates& place = found == places.end() ? absent : found->second;
        const word item = i % length;
        for (unsigned k = 0; k < axes; ++k) row[k * length + item] = place[k];
        if (item + 1 == length) row += length * axes;
    }
    grade_monadic(direction, word(quad_io()));
    return action::act_none;
}

} // namespace

action grade_up_collating() { return grade_collating(grade_direction::up); }
action grade_down_collating() { return grade_collating(grade_direction::down); }

action grade_up() {
    grade_monadic(grade_direction::up, word(quad_io()));
    return action::act_none;
}
action grade_down() {
    grade_monadic(grade_direction::down, word(quad_io()));
    return action::act_none;
}

} // namespace zalvor
