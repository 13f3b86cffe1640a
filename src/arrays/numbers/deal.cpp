#include "arrays/numbers/deal.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "memory/heap/stretches.h"
#include "memory/values/pockutil.h"
#include "spaces/sysvars/random.h"

#include <bit>
#include <utility>

namespace zalvor {

namespace {

using enum element_type;

template <class T> T* new_result(element_type type, word count) {
    reg.result.set(pock_new(type, 1, count));
    return reg.result->data<T>();
}

// Calls body(items) with a new result for numbers up to the highest.
template <class Body> void with_numbers_to(word highest, word count, Body&& body) {
    if (highest <= 127) return body(new_result<std::int8_t>(int8, count));
    if (highest <= 32767) return body(new_result<std::int16_t>(int16, count));
    if (highest <= 2147483647) return body(new_result<std::int32_t>(int32, count));
    if (highest <= word(1) << 53) return body(new_result<double>(float64, count));
    body(new_result<decimal_value>(decf_bid, count));
}
template <class T> void store(T& to, word number) {
    if constexpr (std::is_same_v<T, decimal_value>)
        to = dec_from_u64(number);
    else
        to = T(number);
}

// Apart from the shuffle, whose loop is faster alone.
template <class T> [[gnu::noinline]] void store_range(T* items, word count, word origin) {
    ws_in_stretches(count, [=](word start, word end) {
        for (word i = start; i < end; ++i) store(items[i], i + origin);
    });
}

// The whole range, of which the first numbers have changed places with any behind them.
void shuffle(random_draws& draws, word wanted, word range) {
    const word origin = draws.origin();
    with_numbers_to(range + origin - 1, range, [&](auto* items) {
        store_range(items, range, origin);
        for (word i = 0; i < wanted; ++i) {
            ws_work_on();
            std::swap(items[i], items[i + draws.below(range - i)]);
        }
    });
    pock_shrink_vector(reg.result.get(), wanted);
}

// Numbers are drawn until enough different ones have come up.
void draw_different(random_draws& draws, word wanted, word range) {
    temp_entry seen{pock_new(int64, 1, std::bit_ceil(2 * wanted + 2))};
    const word last = seen->item_count() - 1;
    constexpr word golden_ratio = 0x9E3779B97F4A7C15; // neighbours get places far apart
    ws_fill(seen->data<word>(), last + 1, word(0));
    with_numbers_to(range + draws.origin() - 1, wanted, [&](auto* items) {
        word* const places = seen->data<word>();
        for (word i = 0; i < wanted;) {
            ws_work_on();
            const word number = draws.below(range) + 1;
            word place = (number * golden_ratio) >> 20 & last;
            while (places[place] != 0 && places[place] != number) place = (place + 1) & last;
            if (places[place] == number) continue;
            places[place] = number;
            store(items[i++], number - 1 + draws.origin());
        }
    });
}

std::int64_t only_item(slot& s) {
    const std::vector<std::int64_t> items = pock_ints(s);
    if (items.size() != 1) err_signal(err::length);
    return items[0];
}

} // namespace

action prim_deal() {
    const std::int64_t wanted = only_item(reg.left), range = only_item(reg.right);
    if (range < 0) err_signal(err::domain, why::deal_right_argument_is_negative);
    if (wanted < 0) err_signal(err::domain, why::deal_left_argument_is_negative);
    if (wanted > range) err_signal(err::domain, why::deal_asks_for_more_than_there_are);
    if (wanted == 0) {
        reg.result.set(pock_empty_numeric());
        return action::act_none;
    }
    random_draws draws;
    if (word(range) > draws.highest()) err_signal(err::domain, why::random_number_generator_range_too_small);
    // The two ways draw different numbers. With a seed in ⎕RL a program must always get the same ones, so the choice
    // between them never changes there.
    if (wanted == range || (draws.seedless() && wanted >= range / 16))
        shuffle(draws, word(wanted), word(range));
    else
        draw_different(draws, word(wanted), word(range));
    draws.keep();
    return action::act_none;
}

} // namespace zalvor
