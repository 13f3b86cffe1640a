// Roll: a random number for each item.
#include "core/err.h"
#include "memory/pockutil.h"
#include "numeric/random.h"
#include "scalar/scalm_arrays.h"
#include "system/quadvar.h"

#include <algorithm>
#include <optional>

namespace zalvor {

namespace {

using enum element_type;

std::optional<random_draws> draws; // of the application that runs, through all the arrays that it meets

[[noreturn]] void refuse_item() { err_signal(err::domain, msg::roll_right_argument_consist_non_negative); }
[[noreturn]] void refuse_range() { err_signal(err::domain, msg::selected_random_number_generator_does_not); }

// Floats that no whole number can hold are refused first, so that each fault gets its own message.
std::vector<std::int64_t> upper_limits() {
    if (reg.right->element() == float64) {
        const auto items = pock_span<double>(reg.right.get());
        const auto [low, high] = std::minmax_element(items.begin(), items.end());
        if (*low <= -1e-14) refuse_item();
        if (*high >= 0x1p63) refuse_range();
    }
    return pock_ints(reg.right, msg::roll_right_argument_consist_non_negative);
}

template <class T, class Draw> void write(element_type type, const std::vector<std::int64_t>& limits, Draw draw) {
    pock_new_like(reg.result, type, reg.right);
    std::transform(limits.begin(), limits.end(), reg.result->data<T>(), draw);
}

} // namespace

void scal_roll_array() {
    if (reg.right->element() == boolean && draws->origin() == 1) {
        const word count = reg.right->item_count();
        const std::uint8_t* const bits = reg.right->data();
        word ones = 0;
        while (ones < count && bit_at(bits, ones)) ++ones;
        if (ones == count) return reg.result.take(reg.right); // nothing is left to chance
    }
    const std::vector<std::int64_t> limits = upper_limits();
    const auto [low, high] = std::minmax_element(limits.begin(), limits.end());
    if (*low < 0) refuse_item();
    if (word(*high) > draws->highest()) refuse_range();

    const auto whole = [](std::int64_t n) { return draws->roll(n); };
    const word top = word(*high) - 1 + draws->origin();
    if (*low > 0 && top <= 2147483647) {
        if (top <= 127) return write<std::int8_t>(int8, limits, whole);
        if (top <= 32767) return write<std::int16_t>(int16, limits, whole);
        return write<std::int32_t>(int32, limits, whole);
    }
    if (decimal_arithmetic())
        return write<decimal_value>(decf_bid, limits, [](std::int64_t n) {
            return n == 0 ? draws->decimal_fraction() : dec_from_u64(draws->roll(n));
        });
    write<double>(float64, limits, [](std::int64_t n) { return n == 0 ? draws->fraction() : double(draws->roll(n)); });
}

action scal_monadic_roll() {
    draws.emplace();
    PASS_ON(scal_monadic(token::roll));
    draws->keep();
    return action::act_none;
}

} // namespace zalvor
