#include "codes/err.h"
#include "memory/heap/memory1.h"
#include "memory/heap/region.h"
#include "memory/values/items.h"
#include "memory/values/movs.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "system/ibeam/ibeam_heap.h"

#include <gtest/gtest.h>

#include <cstring>
#include <limits>

using namespace zalvor;
using enum element_type;

namespace {

class conversion : public testing::Test {
  protected:
    void SetUp() override {
        ws_heap_init();
        reg.scalar_zero = pock_from_int(0);
        reg.scalar_one = pock_from_int(1);
        reg.empty_numeric = pock_new(int8, 1, 0);
        reg.empty_text = pock_new(wchar8, 1, 0);
    }
    void TearDown() override {
        ws_set_stress(0);
        ws_clear_registers();
        ws_heap_init();
    }
};

template <class T> held vector(element_type type, std::initializer_list<T> items) {
    return pock_from_vector(type, items.begin(), items.size());
}
held floats(std::initializer_list<double> items) { return vector(float64, items); }
held bytes(std::initializer_list<std::int8_t> items) { return vector(int8, items); }
held decimal(std::string_view text) {
    const decimal_value x[] = {dec_from_text(text)};
    return pock_from_vector(decf_bid, x, 1);
}
held list(std::initializer_list<held> items) { return vector(nested, items); }

} // namespace

// What the last item of an array reads as in a wanted type: a number, or the error.
TEST_F(conversion, reading_checks_within_a_fixed_tolerance) {
    constexpr double nan = std::numeric_limits<double>::quiet_NaN();
    const std::uint32_t ok = 0;
    using v = value_type;
    const complex_value near[] = {{1000000, 1e-9}}, far[] = {{0, 1e-13}};
    const char16_t greek[] = {256};
    const std::int16_t wide[] = {200};
    const struct {
        held array;
        v wanted;
        std::uint32_t error;
        std::int64_t result;
    } cases[] = {
        {floats({1.00000000000001}), v::boolean, ok, 1},
        {floats({0.99999999999999}), v::boolean, ok, 1},
        {floats({1.0000000000001}), v::boolean, err::domain, 0},
        {floats({-1e-14}), v::boolean, ok, 0},
        {floats({2147483647}), v::int32, ok, 2147483647},
        {floats({2147483647.4}), v::int32, err::domain, 0},
        {floats({2147483647.5}), v::int32, err::domain, 0},
        {floats({1e-15}), v::int32, ok, 0},
        {floats({2e-14}), v::int32, err::domain, 0},
        {floats({-3.0000000000000004}), v::int32, ok, -3},
        {floats({2.9999999999999996}), v::int32, ok, 3},
        {floats({nan}), v::int32, err::domain, 0},
        {floats({200}), v::int8, err::domain, 0},
        {floats({3.5}), v::int64, err::domain, 0},
        {floats({9223372036854775808.0}), v::int64, err::domain, 0},
        {floats({nan}), v::int64, err::domain, 0},
        {floats({nan}), v::index, err::domain, 0},
        {floats({-1}), v::index, err::index, 0},
        {floats({-1}), v::unsigned64, err::domain, 0},
        {floats({-1}), v::signed64, ok, -1},
        {floats({-9223372036854775808.0}), v::signed64, ok, INT64_MIN},
        {bytes({-1}), v::index, err::index, 0},
        {bytes({-1}), v::unsigned64, err::domain, 0},
        {bytes({-1}), v::signed64, ok, -1},
        {bytes({1}), v::boolean, ok, 1},
        {bytes({2}), v::boolean, err::domain, 0},
        {pock_from_vector(int16, wide, 1), v::int8, err::domain, 0},
        {decimal("1E-15"), v::int64, ok, 0},
        {decimal("0.5"), v::int64, err::domain, 0},
        {decimal("9223372036854775807"), v::int64, ok, INT64_MAX},
        {decimal("9223372036854775808"), v::int64, err::domain, 0},
        {decimal("-1"), v::index, err::index, 0},
        {decimal("1E309"), v::float64, err::domain, 0},
        {pock_from_vector(cmpx, near, 1), v::int32, ok, 1000000},
        {pock_from_vector(cmpx, far, 1), v::int32, err::domain, 0},
        {pock_from_vector(wchar16, greek, 1), v::wchar8, err::domain, 0},
        {pock_from_bytes("a"), v::float64, err::domain, 0},
        {pock_from_bytes("a"), v::char8, err::nonce, 0},
        {floats({1}), v::wchar8, err::domain, 0},
        {floats({1}), v::rats, err::nonce, 0},
        {list({pock_from_float(3)}), v::int32, ok, 3},
        {list({floats({3})}), v::int32, err::domain, 0},
    };
    for (const auto& c : cases) {
        temp_entry array(c.array);
        SCOPED_TRACE(testing::Message() << "case " << &c - cases);
        std::int64_t result = 0;
        EXPECT_EQ(err_guard([&] {
                      const local_acc in(array, c.wanted);
                      result = in.int64;
                      if (c.wanted == v::int8 || c.wanted == v::boolean) result = in.int8;
                      if (c.wanted == v::int32) result = in.int32;
                  }),
                  c.error);
        EXPECT_EQ(result, c.result);
        EXPECT_EQ(array.accessor, nullptr);
    }
}

TEST_F(conversion, empty_sources_yield_the_fill_and_single_ones_repeat) {
    temp_entry numbers(floats({})), text(pock_from_bytes("")), one(bytes({7})), mixed(floats({1, 2.5}));
    EXPECT_EQ(local_acc(numbers, value_type::char8).wchar8, ' ');
    EXPECT_EQ(local_acc(text, value_type::float64).float64, 0);
    EXPECT_EQ(local_acc(numbers, value_type::nested).item_held(), reg.scalar_zero);
    local_acc seven(one, value_type::float64);
    for (int i = 0; i < 3; ++i) seven.next();
    EXPECT_EQ(seven.float64, 7);
    local_acc in(mixed, value_type::int32);
    in.next();
    EXPECT_EQ(in.int32, 1);
    EXPECT_EQ(err_guard([&] { in.next(); }), err::domain);
}

// Every pair of numeric types, through the bulk kernels there and back, from odd bit positions.
TEST_F(conversion, runs_of_every_numeric_pair_agree_with_single_items) {
    const element_type types[] = {boolean, int8, int16, int32, float64, cmpx, decf_bid};
    constexpr word count = 2100, offset = 5;
    temp_entry bits(pock_new(boolean, 1, count + offset));
    for (word i = 0; i < count + offset; ++i) set_bit_at(bits->data(), i, i * i % 7 < 3);
    for (const element_type a : types)
        for (const element_type b : types) {
            temp_entry first(pock_new(a, 1, count)), second(pock_new(b, 1, count + 3));
            temp_entry back(pock_new(boolean, 1, count));
            std::memset(second->data(), 0, second->block_words() * 8 - 32);
            pock_copy_items(first, 0, bits, offset, count);
            pock_copy_items(second, 3, first, 0, count);
            pock_copy_items(back, 0, second, 3, count);
            for (word i = 0; i < count; ++i)
                ASSERT_EQ(bit_at(back->data(), i), bit_at(bits->data(), i + offset)) << unsigned(a) << unsigned(b) << i;
        }
}

TEST_F(conversion, checked_runs_refuse_what_changes) {
    constexpr double infinity = std::numeric_limits<double>::infinity();
    const struct {
        held from;
        element_type to;
        bool survives;
    } cases[] = {
        {bytes({1, 2}), boolean, false},      {bytes({1, 0}), boolean, true},
        {floats({127, -128}), int8, true},    {floats({127, -129}), int8, false},
        {floats({1, 0.5}), int32, false},     {floats({1e300}), int32, false},
        {floats({infinity}), float64, false}, {floats({1, 0.1}), decf_bid, true},
        {decimal("0.1"), float64, true},      {decimal("0.10000000000000000001"), float64, false},
    };
    for (const auto& c : cases) {
        temp_entry from(c.from), to(pock_new(c.to, 1, c.from->item_count()));
        local_acc source(from), target(to);
        const std::uint32_t error = err_guard([&] {
            acc_bulk_checked_table[unsigned(source.element)][unsigned(target.element)](target, source, source.count);
        });
        EXPECT_EQ(error, c.survives ? 0u : err::domain) << "case " << &c - cases;
    }
}

TEST_F(conversion, bit_runs_keep_their_surroundings) {
    std::uint8_t from[64], to[64];
    for (unsigned i = 0; i < sizeof from; ++i) from[i] = std::uint8_t(i * 37 + 11);
    for (const word from_bit : {0, 3, 6, 8})
        for (const word to_bit : {0, 1, 7, 8})
            for (const word count : {0, 1, 3, 7, 8, 9, 63, 64, 65, 200}) {
                std::memset(to, 0xA5, sizeof to);
                pock_copy_bits(to, to_bit, from, from_bit, count);
                for (word i = 0; i < 8 * sizeof to; ++i) {
                    const bool inside = i >= to_bit && i < to_bit + count;
                    const bool expected = inside ? bit_at(from, i - to_bit + from_bit) : (0xA5 >> (7 - i % 8)) & 1;
                    ASSERT_EQ(bit_at(to, i), expected) << from_bit << ' ' << to_bit << ' ' << count << " at " << i;
                }
                pock_fill_bits(to, to_bit, true, count);
                for (word i = 0; i < count; ++i) ASSERT_TRUE(bit_at(to, to_bit + i));
                ASSERT_EQ(bit_at(to, to_bit + count), 0xA5 >> (7 - (to_bit + count) % 8) & 1);
            }
}

TEST_F(conversion, squeezing_finds_the_narrowest_type) {
    const complex_value real[] = {{1, 0}, {2, 0}}, imaginary[] = {{1, 1}, {2, 0}};
    const char32_t latin[] = {'A', 'B'}, greek[] = {'A', 1000};
    const std::int64_t longs[] = {1, 2};
    const struct {
        held array;
        element_type narrowest;
    } cases[] = {
        {floats({1, 0, 1}), boolean},
        {floats({1.5, 1}), float64},
        {floats({3000000000, 1}), float64},
        {floats({-128, 0}), int8},
        {floats({-129, 0}), int16},
        {floats({-32769, 0}), int32},
        {floats({1}), int8},
        {bytes({1}), int8},
        {floats({}), int8},
        {floats({-1, 0}), int8},
        {pock_from_bytes(""), wchar8},
        {pock_from_vector(int64, longs, 2), int64},
        {pock_from_vector(cmpx, real, 2), int8},
        {pock_from_vector(cmpx, imaginary, 2), cmpx},
        {pock_from_vector(wchar32, latin, 2), wchar8},
        {pock_from_vector(wchar32, greek, 2), wchar16},
        {decimal("300"), int16},
        {decimal("0.5"), decf_bid},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << "case " << &c - cases);
        temp_entry array(c.array);
        const double first = pock_item_float(array.get(), 0, 0);
        const element_type before = array->element();
        EXPECT_EQ(pock_squeeze(array.get()), before != c.narrowest);
        EXPECT_EQ(array->element(), c.narrowest);
        EXPECT_EQ(-array->length, pock_words_needed(c.narrowest, 1, array->item_count()));
        EXPECT_FALSE(pock_squeeze(array.get()));
        EXPECT_EQ(pock_item_float(array.get(), 0, 0), first);
    }
}

TEST_F(conversion, coercion_to_a_wanted_type) {
    const std::int32_t large[] = {300, 1};
    const struct {
        held array;
        element_type target;
        std::uint32_t error;
        std::int32_t first;
    } cases[] = {
        {pock_from_vector(int32, large, 2), int8, err::domain, 0},
        {pock_from_vector(int32, large, 2), int16, 0, 300},
        {floats({2.9999999999999996, 1}), int32, 0, 3},
        {floats({2.5, 1}), int32, err::domain, 0},
        {pock_from_bytes("ab"), int32, err::domain, 0},
        {floats({1, 0}), boolean, 0, 1},
        {bytes({5, 1}), float64, 0, 5},
        {bytes({1}), boolean, 0, 1},
        {bytes({5, 1}), decf_bid, 0, 5},
        {list({reg.scalar_one}), int8, err::domain, 0},
        {floats({}), wchar8, 0, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << "case " << &c - cases);
        temp_entry array(c.array);
        const element_type before = array->element();
        EXPECT_EQ(err_guard([&] { pock_coerce_slot(array, c.target); }), c.error);
        EXPECT_EQ(array->element(), c.error ? before : c.target);
        EXPECT_EQ(c.error ? 0 : pock_item_int(array.get(), 0, 0), c.first);
    }
    const struct {
        held array;
        element_type type;
        std::uint32_t error;
    } integral[] = {
        {floats({-1, 1}), int8, 0},      {floats({0, 1}), boolean, 0}, {floats({2.5}), float64, err::domain},
        {floats({1e10, 1}), float64, 0}, {floats({200, 0}), int16, 0}, {decimal("70000"), int32, 0},
    };
    for (const auto& c : integral) {
        temp_entry array(c.array);
        EXPECT_EQ(err_guard([&] { pock_make_integral(array); }), c.error);
        EXPECT_EQ(array->element(), c.type);
    }
}

TEST_F(conversion, scalars_are_shared_or_small) {
    const struct {
        held h;
        element_type type;
        double value;
    } cases[] = {
        {pock_from_int(128), int16, 128},
        {pock_from_int(40000), int32, 40000},
        {pock_from_int(-128), int8, -128},
        {pock_from_int64(1LL << 31), int64, 2147483648.0},
        {pock_from_int64((1LL << 31) - 1), int32, 2147483647},
        {pock_from_u64(word(1) << 63), float64, 9223372036854775808.0},
        {pock_from_complex({3, 0}), int8, 3},
    };
    for (const auto& c : cases) {
        temp_entry kept(c.h);
        EXPECT_EQ(kept->element(), c.type);
        EXPECT_EQ(pock_item_float(kept.get(), 0, 0), c.value);
    }
    temp_entry one(pock_from_int(1)), none(pock_from_wstr(u""));
    EXPECT_EQ(one.value, reg.scalar_one);
    EXPECT_EQ(none.value, reg.empty_text);
}

TEST_F(conversion, nested_arrays_of_scalars_become_simple_and_back) {
    const struct {
        held (*make)();
        element_type type;
    } cases[] = {
        {[] { return list({pock_from_int(1), pock_from_float(2.5), pock_from_int(3)}); }, float64},
        {[] { return list({pock_char('a'), pock_char('b')}); }, wchar8},
        {[] { return list({pock_from_int(1), pock_char('a')}); }, nested},
        {[] { return list({pock_from_int(1)}); }, int8},
        {[] { return list({pock_from_int(0), pock_from_int(1)}); }, boolean},
        {[] { return list({pock_from_int(0), bytes({1})}); }, nested},
        {[] { return list({pock_from_int64(1LL << 40), pock_from_float(0.5)}); }, float64}, // the fraction survives
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << "case " << &c - cases);
        temp_entry array(c.make());
        ws_set_stress(1);
        const word count = array->item_count();
        pock_simplify(array);
        EXPECT_EQ(array->element(), c.type);
        pock_to_nested(array);
        EXPECT_EQ(array->element(), nested);
        pock_simplify(array);
        EXPECT_EQ(array->element(), c.type);
        EXPECT_EQ(array->item_count(), count);
        ws_set_stress(0);
    }
}

TEST_F(conversion, a_private_copy_counts_its_items) {
    temp_entry item(bytes({4, 5}));
    temp_entry array(list({pock_share(item.value)}));
    pock_unshare(array);
    temp_entry other(pock_share(array.value));
    const pocket* const before = array.get();
    pock_unshare(array);
    EXPECT_NE(array.get(), before);
    EXPECT_EQ(array->count, 1u);
    EXPECT_EQ(other->count, 1u);
    EXPECT_EQ(item->count, 3u);
}

TEST_F(conversion, options_are_single_whole_numbers) {
    const word matrix[] = {1, 1};
    temp_entry seven;
    pock_new_shaped(seven, int8, 2, matrix)->data()[0] = 7;
    EXPECT_EQ(pock_require_numeric_singleton(seven.value, 0, 10, 0), 7);
    EXPECT_EQ(pock_item_int(seven.get(), 5, -1), 7);
    EXPECT_EQ(pock_item_float(seven.get(), 5, -1), -1);
    for (const held bad : {bytes({7, 8}), bytes({11}), pock_from_bytes("a")}) {
        temp_entry kept(bad);
        EXPECT_EQ(err_guard([&] { pock_require_numeric_singleton(kept.value, 0, 10, 0); }), err::domain);
    }
}

TEST_F(conversion, decimal_numbers_keep_the_digits_of_floats) {
    for (const double x : {0.1, -2.5, 1e22, 123456789012345680.0, 5e-324, 1.7976931348623157e308, 3.0})
        EXPECT_EQ(dec_to_double(dec_from_double(x)), x);
    EXPECT_TRUE(dec_from_double(0.1) == dec_from_text("0.1"));
    EXPECT_TRUE(dec_from_double(0.1) * dec_from_int64(3) == dec_from_text("0.3"));
    EXPECT_TRUE(dec_tolerant_equal(dec_from_text("1"), dec_from_text("1.000000000000001"), dec_make(1, -14)));
    EXPECT_FALSE(dec_tolerant_equal(dec_from_text("1"), dec_from_text("1.0000001"), dec_make(1, -14)));
}

TEST_F(conversion, workspace_services) {
    pocket* freed = ws_alloc(20);
    temp_entry behind(bytes({1}));
    freed->words()[5] = 0x1234;
    ws_free(freed);
    reg.right.set(pock_from_int(3));
    EXPECT_EQ(err_guard([] { (void)ws_scrub_free_memory(); }), err::rank);
    reg.right.set(pock_empty_numeric());
    EXPECT_EQ(ws_scrub_free_memory(), action::act_none);
    EXPECT_EQ(freed->words()[5], 0xAAAAAAAAAAAAAAAA);
    EXPECT_EQ(behind->data()[0], 1);
    EXPECT_EQ(ws_alloc(4)->type, 0u);

    reg.right.set(pock_from_int(0));
    reg.global_value = pock_from_int(5);
    reg.left.set(bytes({4, 2}));
    EXPECT_EQ(ws_swap_global_value(), action::act_none);
    reg.left.release();
    EXPECT_EQ(ws_swap_global_value(), action::act_none);
    EXPECT_EQ(pock_item_int(reg.result.get(), 1, 0), 2);
    pock_release(reg.global_value);
}
