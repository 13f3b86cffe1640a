// Roll: a random number for each item.
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "memory/heap/stretches.h"
#include "memory/values/pockutil.h"
#include "scalar/monadic/scalm_arrays.h"
#include "scalar/scalsource.h"
#include "spaces/sysvars/quadvar.h"
#include "spaces/sysvars/random.h"

#include <algorithm>
#include <limits>
#include <optional>

namespace zalvor {

namespace {

using enum element_type;

// Set afresh by scal_monadic_roll; the code here uses it without asking whether it holds a value.
std::optional<random_draws> draws; // of the application that runs, through all the arrays that it meets

[[noreturn]] void refuse_item() { err_signal(err::domain, why::roll_needs_non_negative_integers); }
[[noreturn]] void refuse_range() { err_signal(err::domain, why::random_number_generator_range_too_small); }

// What the items allow: whole numbers read where they lie, others converted before anything is drawn.
class upper_limits {
  public:
    std::int64_t low = std::numeric_limits<std::int64_t>::max(), high = std::numeric_limits<std::int64_t>::min();

    // The conversion must come before in_runs, which reads converted_ when it is filled. Both
    // tests come before a result is made or a number drawn.
    upper_limits() {
        if (reg.right->element() > int32) {
            refuse_floats_out_of_range();
            converted_ = pock_ints(reg.right, why::roll_needs_non_negative_integers);
        }
        in_runs([this](const auto* items, word, word n) {
            const auto [least, greatest] = std::minmax_element(items, items + n);
            low = std::min<std::int64_t>(low, *least);
            high = std::max<std::int64_t>(high, *greatest);
        });
        // From here on high is at least 0 as well, so its conversion to word below keeps the
        // value.
        if (low < 0) refuse_item();
        if (word(high) > draws->highest()) refuse_range();
    }

    template <class T, class Draw> void write(element_type type, Draw draw) const {
        pock_new_like(reg.result, type, reg.right);
        T* const out = reg.result->data<T>();
        in_runs([=](const auto* items, word first, word n) { std::transform(items, items + n, out + first, draw); });
    }

    // Where all limits are equal, roll_alike fills whole runs at once; otherwise each item is
    // drawn for alone. T must hold the highest draw, which scal_roll_array sees to.
    template <class T> void roll(element_type type) const {
        if (low != high) return write<T>(type, [](std::int64_t n) { return T(draws->roll(n)); });
        pock_new_like(reg.result, type, reg.right);
        T* const out = reg.result->data<T>();
        in_runs([=, this](const auto*, word first, word n) { draws->roll_alike(out + first, n, word(high)); });
    }

  private:
    std::vector<std::int64_t> converted_;

    static void refuse_floats_out_of_range() { // each fault has its own message
        if (reg.right->element() != float64) return;
        const auto items = pock_span<double>(reg.right.get());
        const auto [least, greatest] = std::minmax_element(items.begin(), items.end());
        // What lies between ¯1e¯14 and 0 is left to pock_ints. 2 to the 63rd is the first float
        // beyond std::int64_t.
        if (*least <= -1e-14) refuse_item();
        if (*greatest >= 0x1p63) refuse_range();
    }
    template <class Visit> void in_runs(Visit&& visit) const { // visit(items, position of the first, count)
        const word count = reg.right->item_count();
        if (!converted_.empty())
            return ws_in_stretches(count,
                                   [&](word start, word end) { visit(converted_.data() + start, start, end - start); });
        scal_in_stretches<std::int32_t>(reg.right, int32, 0, count, [&](const std::int32_t* items, word start, word n) {
            visit(items, start, n);
            return true;
        });
    }
};

} // namespace

void scal_roll_array() {
    const upper_limits limits;
    // Booleans with a least item of 1 are all 1, and 1 can only give the origin: the argument
    // itself is the result with origin 1, else zeros are.
    if (limits.low == 1 && reg.right->element() == boolean) { // nothing is left to chance
        if (draws->origin() == 1) return reg.result.take(reg.right);
        return limits.write<std::int8_t>(int8, [](auto) { return 0; });
    }
    // The highest number that can come: a limit of 128 gives 127 with origin 0, which fits int8,
    // but 128 with origin 1, which needs int16. It counts only if low is over 0, since high is
    // then at least 1.
    const word top = word(limits.high) - 1 + draws->origin();
    if (limits.low > 0 && top <= 2147483647) {
        if (top <= 127) return limits.roll<std::int8_t>(int8);
        if (top <= 32767) return limits.roll<std::int16_t>(int16);
        return limits.roll<std::int32_t>(int32);
    }
    // A single 0 among the items gives the whole result a fractional type: for 0 6, a fraction and
    // a whole number stored alike.
    if (decimal_arithmetic())
        return limits.write<decimal_value>(
            decf_bid, [](std::int64_t n) { return n == 0 ? draws->decimal_fraction() : dec_from_u64(draws->roll(n)); });
    limits.write<double>(float64, [](std::int64_t n) { return n == 0 ? draws->fraction() : double(draws->roll(n)); });
}

// keep() comes last, when the numbers for the whole argument have been drawn.
action scal_monadic_roll() {
    draws.emplace();
    PASS_ON(scal_monadic(token::roll));
    draws->keep();
    return action::act_none;
}

} // namespace zalvor
