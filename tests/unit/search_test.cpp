// Searches against their plain definition: every item with every other. Arrays of each type are drawn from a list of
// values whose equality is asked of match, so that long arrays cost little.
#include "arrays/search/itemhash.h"
#include "arrays/search/match.h"
#include "codes/handlers.h"
#include "memory/tables/hashed.h"
#include "memory/values/movs.h"
#include "memory/values/pockutil.h"
#include "spaces/sysvars/quadvar.h"
#include "spaces/wsinit.h"

#include <cmath>
#include <gtest/gtest.h>
#include <random>
#include <string>
#include <vector>

using namespace zalvor;

namespace {

using enum element_type;

// Checks what the iota, epsilon and not_equal handlers find against a plain scan, then tries
// numbers at the edge of the tolerance and the hash tables behind the searches. value_at makes
// items, make_list gathers them, equalities asks prim_match_values about each pair from two lists,
// and drawn fills long arrays from a list and keeps the indices, so that equality becomes a table
// lookup. apply passes arguments and results through the shared registers. The arithmetic has to
// be set before equalities is called and must stay until the searches are done, or the two sides
// compare under different settings.
constexpr element_type numbers[] = {boolean, int8, int16, int32, float64, cmpx, decf_bid, nested};
constexpr element_type characters[] = {wchar8, wchar16, wchar32, nested};
// Two lists need 150 * 150 = 22,500 calls of match, whatever the length of the arrays that are
// drawn from them.
constexpr word list_length = 150;

// The product wraps at 64 bits and the shift drops its weakest 20 bits. Adding 1 keeps index 0
// from giving 0. Nothing here is random, so a failure comes back on the next run.
word scatter(word i) { return (i + 1) * 0x9E3779B97F4A7C15 >> 20; }

// Whole numbers close together or far apart, fractions, and neighbours on both sides of the tolerance.
double number_at(element_type type, bool wide, word i) {
    const word r = scatter(i);
    if (type == boolean) return r % 2;
    if (type == int8) return double(r % 90) - 40;
    // Wide gives -30000 to 29999, otherwise -20 to 29; both fit the type that value_at casts to.
    if (type == int16) return double(r % (wide ? 60000 : 50)) - (wide ? 30000 : 20);
    // Every third index gives a whole number to the fractional types too, so that they have values
    // in common with the integers. The wide range, -2000000000 to 1999999999, stays within 32
    // bits.
    if (type == int32 || i % 3 == 0) return double(r % (wide ? 4000000000 : 60)) - (wide ? 2000000000 : 20);
    constexpr double bases[] = {1, 1.0 / 3, 2, 0.1, 65536.5, -7, 0, 1e-9, 123456.789};
    // The factor moves in steps of 0.4e-14, from -8 to 7 of them. With a tolerance of 1e-14,
    // neighbours two steps apart (0.8e-14) are equal and those three apart (1.2e-14) aren't. The
    // cast to int comes before the subtraction, which would wrap in an unsigned word.
    return bases[r % 9] * (1 + double(int(r >> 10 & 15) - 8) * 0.4e-14);
}

held value_at(element_type type, bool wide, word i) {
    if (type == nested) {
        const word r = scatter(i);
        // A quarter of the scattered values become short strings of the numbers 0 to 63; the
        // others become pairs of numbers, of which those with remainder 3 are enclosed once more.
        if (r % 4 == 0) return pock_from_bytes(std::to_string(r >> 5 & 63));
        temp_entry pair{pock_new(r % 4 == 1 ? cmpx : float64, 1, 2)};
        for (word k = 0; k < 2; ++k) {
            const double x = number_at(float64, wide, i + k * 7);
            // Remainder 1 modulo 8 gives an imaginary part, 5 gives complex pairs without one,
            // which can be compared with the real pairs as equal numbers of another type.
            if (r % 4 == 1)
                pair->data<complex_value>()[k] = {x, r % 8 == 1 ? x / 2 : 0};
            else
                pair->data<double>()[k] = x;
        }
        if (r % 4 != 3) return pair.give();
        pocket* const p = pock_new(nested, 0, 1);
        p->items()[0] = pair.give();
        return p;
    }
    pocket* const p = pock_new(type, 0, 1);
    // Codes are 60 to 99, and in wide lists about a third of them is multiplied by 7, up to 693.
    // wchar8 is left out because that wouldn't fit into a byte.
    const word code = (scatter(i) % 40 + 60) * (wide && scatter(i) % 3 == 0 && type != wchar8 ? 7 : 1);
    switch (type) {
    case wchar8: p->data()[0] = std::uint8_t(code); break;
    case wchar16: p->data<char16_t>()[0] = char16_t(code * (wide ? 20 : 1)); break;
    // Wide codes start at 60 * 300 = 18000 and reach 693 * 300 = 207900, beyond what 16 bits hold;
    // the factor 20 for wchar16 ends at 13860, which still fits.
    case wchar32: p->data<char32_t>()[0] = char32_t(code * (wide ? 300 : 1)); break;
    // Booleans are packed as bits, and the first item is the highest bit of the byte.
    case boolean: p->data()[0] = number_at(type, wide, i) != 0 ? 0x80 : 0; break;
    case int8: *p->data<std::int8_t>() = std::int8_t(number_at(type, wide, i)); break;
    case int16: *p->data<std::int16_t>() = std::int16_t(number_at(type, wide, i)); break;
    case int32: *p->data<std::int32_t>() = std::int32_t(number_at(type, wide, i)); break;
    case float64: *p->data<double>() = number_at(type, wide, i); break;
    case cmpx: {
        // Imaginary parts as multiples of the real one: none, one far below the tolerance of
        // 1e-14, and three that count.
        constexpr double parts[] = {0, 1e-16, 0.5, 1, -3};
        const double x = number_at(type, wide, i);
        *p->data<complex_value>() = {x, parts[i % 5] * x};
        break;
    }
    default: *p->data<decimal_value>() = dec_from_double(number_at(type, wide, i)); break;
    }
    return p;
}

struct drawn { // an array, and where in its list each item stands
    temp_entry array;
    std::vector<word> from;

    // The salt makes two draws differ even when they come from lists with the same values.
    drawn(const slot& list, word n, word salt) : from(n) {
        array.set(pock_new(list->is_nested() ? nested : list->element(), 1, n));
        // A nested array without items still has one item slot, therefore at least one is filled;
        // the next line puts a zero there.
        if (list->is_nested()) std::fill_n(array->items(), std::max<word>(n, 1), held());
        if (n == 0 && list->is_nested()) array->items()[0] = pock_bool_zero();
        temp_entry source{pock_share(list.value)};
        for (word i = 0; i < n; ++i) {
            // 5000 items drawn from 150 values repeat each about 33 times, so first occurrences
            // really matter.
            from[i] = scatter(i * 31 + salt) % list_length;
            pock_copy_items(array, i, source, from[i], 1);
        }
    }
};

class searches : public testing::Test {
  protected:
    void SetUp() override { ws_init_workspace(); }

    static void make_list(slot& list, element_type type, bool wide) {
        list.set(pock_new(type, 1, list_length));
        // The slots are emptied before value_at allocates further arrays, so that the list has no
        // unset item while it is being filled.
        if (type == nested) std::fill_n(list->items(), list_length, held());
        for (word i = 0; i < list_length; ++i) {
            temp_entry item{value_at(type, wide, i)};
            if (type == nested)
                list->items()[i] = item.give();
            else
                pock_copy_items(list, i, item, 0, 1);
        }
    }

    // Rows belong to items of a, columns to items of b. The answers hold for the arithmetic in
    // force now, so call this after set_arithmetic.
    static std::vector<std::vector<bool>> equalities(const slot& a, const slot& b) {
        std::vector<std::vector<bool>> equal(list_length, std::vector<bool>(list_length));
        for (word i = 0; i < list_length; ++i)
            for (word j = 0; j < list_length; ++j) {
                temp_entry x{pock_item_at(a, i)}, y{pock_item_at(b, j)};
                equal[i][j] = prim_match_values(x.value, y.value);
            }
        return equal;
    }

    static std::vector<std::int64_t> apply(handler f, const slot& left, const slot& right) {
        // The arguments are shared and not given away: callers search the same arrays again. For a
        // monadic call the left one is an empty slot.
        reg.left.share(left.value);
        reg.right.share(right.value);
        // EXPECT and not ASSERT, which can't be used in a function that returns a value.
        EXPECT_EQ(f(), action::act_none);
        temp_entry result;
        result.take(reg.result);
        return pock_ints(result);
    }

    // Writes straight into the arrays of the two system variables, which therefore must already
    // hold a 32-bit integer and a double.
    static void set_arithmetic(std::int32_t representation, double tolerance) {
        *(*sysfn_sysvar_slot(sysvar::fr))->data<std::int32_t>() = representation;
        *(*sysfn_sysvar_slot(sysvar::ct))->data<double>() = tolerance;
    }

    // Both arrays as vectors and as matrices with rows of `items`.
    void compare(const drawn& table, const drawn& sought, word items, const std::vector<std::vector<bool>>& equal,
                 const std::string& what) {
        // A remainder is dropped: 7 items by 2 are 3 rows, and one item by 2 is a table without
        // rows, where each search must answer 1.
        const word rows = table.from.size() / items, sought_rows = sought.from.size() / items;
        temp_entry left{pock_share(table.array.value)}, right{pock_share(sought.array.value)};
        if (items != 1)
            for (temp_entry* s : {&left, &right}) {
                const word shape[2] = {(*s)->item_count() / items, items};
                // Keeps the flat array alive as the source of the copy, since the new matrix takes
                // its place in *s.
                temp_entry vector{pock_share(s->value)};
                pocket* const p = pock_new_shaped(*s, vector->element(), 2, shape);
                if (p->is_nested()) std::fill_n(p->items(), std::max<word>(p->item_count(), 1), held());
                if (shape[0] == 0) continue;
                pock_copy_items(*s, 0, vector, 0, shape[0] * items);
            }
        const std::vector<std::int64_t> found = apply(handler_table[token::iota].dyadic, left, right);
        ASSERT_EQ(found.size(), sought_rows) << what;
        // 0 means not worked out yet, which no real answer can be, as positions count from 1.
        std::vector<std::int64_t> known(list_length); // single items that occur again need no new comparisons
        for (word j = 0; j < sought_rows; ++j) {
            const auto same_row = [&](word i) {
                for (word k = 0; k < items; ++k)
                    if (!equal[table.from[i * items + k]][sought.from[j * items + k]]) return false;
                return true;
            };
            std::int64_t& expected = known[sought.from[j]];
            // For longer rows the first lookup by sought.from[j] says nothing about the whole row,
            // so the slot is cleared and serves as a plain variable.
            if (items != 1) expected = 0;
            if (expected == 0) {
                word i = 0;
                while (i < rows && !same_row(i)) ++i;
                // Without a match i ends at rows, which gives one more than the last position: 8
                // for a table of 7.
                expected = std::int64_t(i + 1);
            }
            ASSERT_EQ(found[j], expected) << what << ", sought " << j;
        }
        if (items != 1) return;
        // The arguments change sides here: the sought items are on the left, and an item is a
        // member exactly when its position lies within the table.
        const std::vector<std::int64_t> member = apply(handler_table[token::epsilon].dyadic, right, left);
        for (word j = 0; j < sought_rows; ++j)
            ASSERT_EQ(member[j] != 0, found[j] <= std::int64_t(rows)) << what << ", member " << j;
    }

    void compare_types(element_type l, element_type r, bool wide, const std::string& setting) {
        constexpr word lengths[][2] = {{0, 7},   {7, 0},    {1, 7},     {7, 1},      {3, 100},    {7, 7},
                                       {100, 7}, {7, 5000}, {100, 100}, {5000, 100}, {5000, 5000}};
        temp_entry a, b;
        make_list(a, l, wide);
        make_list(b, r, wide);
        const auto equal = equalities(a, b);
        for (const auto& [n, m] : lengths)
            for (const word items : {1, 2}) {
                // Rows of two have no remembered answers, so long arrays would be scanned anew for
                // each sought row. This leaves 8 of the 11 pairs of lengths.
                if (items == 2 && n + m > 1000) continue;
                const drawn table(a, n, 5), sought(b, m, 11);
                compare(table, sought, items, equal,
                        setting + info_of(l).name + " " + info_of(r).name + (wide ? " wide " : " ") +
                            std::to_string(n) + " " + std::to_string(m) + " by " + std::to_string(items));
                // A failed ASSERT leaves just the function it stands in, so each caller has to ask
                // and stop as well.
                if (HasFatalFailure()) return;
            }
    }
};

TEST_F(searches, find_what_every_item_compared_with_every_other_gives) {
    struct {
        const char* name;
        std::int32_t fr;
        double ct;
    } const settings[] = {{"", 645, 1e-14}, {"exact ", 645, 0}, {"decimal ", 1287, 1e-14}};
    for (const auto& [name, fr, ct] : settings) {
        set_arithmetic(fr, ct);
        for (const bool wide : {false, true}) {
            for (const element_type l : numbers)
                for (const element_type r : numbers) {
                    compare_types(l, r, wide, name);
                    if (HasFatalFailure()) return;
                }
            for (const element_type l : characters)
                for (const element_type r : characters) {
                    compare_types(l, r, wide, name);
                    if (HasFatalFailure()) return;
                }
        }
    }
}

// Numbers all over the range, each sought by one that is just equal to it: none may fall between two classes.
TEST_F(searches, find_numbers_at_the_edge_of_the_tolerance) {
    constexpr word n = 20000;
    // A fixed seed, because the test needs numbers of which no two are equal within the tolerance.
    std::mt19937_64 next(7);
    std::vector<double> number(n);
    // The shift leaves 53 bits, which a double holds exactly; the exponent then spreads them over
    // 60 powers of two.
    for (double& x : number) x = std::ldexp(double(next() >> 11), -int(next() % 60));
    for (const double ct : {1e-14, 1e-15, 1e-11, 0x1p-32}) {
        set_arithmetic(645, ct);
        for (const element_type type : {float64, cmpx, nested})
            for (const word items : {1, 3}) {
                const word shape[2] = {n / items, items};
                temp_entry lists[2];
                // The second list is moved by 0.7 of the tolerance, items with odd index up and
                // the others down, so that a pair is still equal but often lies on two sides of a
                // class boundary.
                for (const double moved : {0.0, 0.7 * ct}) {
                    temp_entry& list = lists[moved != 0];
                    // By 3 there are 6666 rows, and the last two numbers stay unused. Nested
                    // arrays are filled as doubles first and converted below.
                    pock_new_shaped(list, type == nested ? float64 : type, items == 1 ? 1 : 2, shape);
                    for (word i = 0; i < shape[0] * items; ++i) {
                        const double x = number[i] * (1 + (i & 1 ? moved : -moved));
                        if (type == cmpx)
                            list->data<complex_value>()[i] = {x, x * double(int(i % 7) - 3)};
                        else
                            list->data<double>()[i] = x;
                    }
                    if (type == nested) pock_to_nested(list);
                }
                const std::vector<std::int64_t> found = apply(handler_table[token::iota].dyadic, lists[0], lists[1]);
                for (word i = 0; i < shape[0]; ++i)
                    ASSERT_EQ(found[i], std::int64_t(i + 1)) << info_of(type).name << " " << ct << " by " << items;
            }
    }

    set_arithmetic(1287, 1e-14);
    temp_entry lists[2];
    for (const double moved : {0.0, 0.98e-28}) {
        pocket* const p = pock_new(decf_bid, 1, n);
        lists[moved != 0].set(p);
        for (word i = 0; i < n; ++i) {
            // 1 + 0.98e-28 would be 1 in a double, so the factor is formed in decimal arithmetic.
            // Dividing by 7 gives most numbers more digits than a double has.
            const decimal_value x = dec_from_double(number[i]) / dec_make(7),
                                change = dec_from_double(i & 1 ? moved : -moved);
            p->data<decimal_value>()[i] = x * (dec_one + change);
        }
    }
    const std::vector<std::int64_t> found = apply(handler_table[token::iota].dyadic, lists[0], lists[1]);
    for (word i = 0; i < n; ++i) ASSERT_EQ(found[i], std::int64_t(i + 1));
}

TEST_F(searches, keep_the_first_of_equal_cells) {
    for (const double ct : {0.0, 1e-14}) {
        set_arithmetic(645, ct);
        for (const element_type type : {boolean, int8, int16, int32, float64, cmpx, decf_bid, nested, wchar8, wchar32})
            for (const bool wide : {false, true}) {
                temp_entry list;
                make_list(list, type, wide);
                const auto equal = equalities(list, list);
                for (const word n : {2, 9, 100, 5000}) {
                    const drawn all(list, n, 3);
                    const std::vector<std::int64_t> first =
                        apply(handler_table[token::not_equal].monadic, {}, all.array);
                    std::vector<word> kept;
                    for (word i = 0; i < n; ++i) {
                        const bool known =
                            std::any_of(kept.begin(), kept.end(), [&](word k) { return equal[k][all.from[i]]; });
                        if (!known) kept.push_back(all.from[i]);
                        ASSERT_EQ(first[i] != 0, !known)
                            << info_of(type).name << " " << ct << " " << n << " item " << i;
                    }
                }
            }
    }
}

TEST_F(searches, lists_that_are_searched_by_turns_keep_their_tables) {
    constexpr unsigned turns = 200;
    temp_entry lists[5];
    for (temp_entry& list : lists) make_list(list, nested, false);
    const drawn sought(lists[0], 1, 3);
    // 1,000 searches with five lists in rotation, so that between two searches of one list the
    // other four have had their turn.
    for (unsigned i = 0; i < turns; ++i)
        for (const temp_entry& list : lists) apply(handler_table[token::iota].dyadic, list, sought.array);
    for (const temp_entry& list : lists) {
        const hashed_array_cell* const mark = hash_array_find(list.value);
        EXPECT_TRUE(mark && mark->table);
    }
}

// Numbers with equal steps between them, as programs have them, must not crowd together in a hash table.
TEST_F(searches, spread_numbers_with_equal_steps) {
    constexpr word n = 5000, size = 8192, fair_share = 2;
    const auto neighbours_met = [](const auto& cells, const auto& items) { // for each item that enters a table
        std::vector<bool> taken(size);
        word met = 0;
        for (const auto& item : items) {
            // The divisor is the number of hash values per place, so the highest 13 bits of the
            // hash choose one of 8192 places.
            word place = cells.hash(reinterpret_cast<const std::uint8_t*>(&item)) / (~word(0) / size + 1);
            // Steps on to the next free place, round the end of the table; with 5000 of 8192
            // places taken there always is one.
            for (; taken[place]; place = (place + 1) % size) ++met;
            taken[place] = true;
        }
        // Whole division, so the average may be anything below 3: 14,999 meetings for 5000 items
        // still give 2.
        return met / items.size();
    };
    const single_cells<real_rule> reals{real_rule(scal_mode_in_force())};
    std::vector<std::uint32_t> whole(n);
    std::vector<double> real(n);
    // Steps grow as 1, 2, 3, 5, 8 and so on up to 832040. The limit keeps the products in 32 bits:
    // 4999 * 832041 is 4,159,372,959.
    for (std::uint32_t step = 1, next = 2; step < UINT32_MAX / n; next += std::exchange(step, next))
        for (const std::uint32_t one_more : {0, 1}) {
            for (word i = 0; i < n; ++i) {
                whole[i] = std::uint32_t(i) * (step + one_more);
                // Dividing by a power of two is exact, so the steps between the doubles stay
                // equal.
                real[i] = whole[i] / 1024.0;
            }
            EXPECT_LE(neighbours_met(exact_cells<std::uint32_t>(), whole), fair_share) << step;
            EXPECT_LE(neighbours_met(reals, real), fair_share) << step;
        }
}

} // namespace
