/*
 * Measures how long a piece of work takes, and answers the ticks of each sample as 32-bit
 * integers. One template checks the arguments, runs the loop and clips each sample, while its two
 * callers supply the work: executing the text, or only tokenising it. The left argument is a pair,
 * the number of samples and the runs in each.
 */
#include "core/watch/timing.h"

#include "codes/messages/general_messages.h"
#include "core/doors/callin.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "platform/process.h"
#include "session/io.h"

namespace zalvor {

bool si_timing_mode = false;

namespace {

template <class Run> action sampled(Run run) {
    constexpr std::int64_t most_samples = 800;
    if (reg.left->rank() != 1 || reg.right->rank() > 1) err_signal(err::rank);
    if (reg.left->item_count() != 2) err_signal(err::length);
    const std::vector<std::int64_t> pair = pock_ints(reg.left);
    const std::int64_t samples = pair[0], runs = pair[1];
    if (samples < 0 || runs < 0 || !reg.right->is_character()) err_signal(err::domain);
    if (samples > most_samples) err_signal(err::limit);

    // The runs may put other values into the registers, so the text is held apart from them until
    // the last sample.
    const temp_entry text{pock_share(reg.right.value)};
    std::vector<std::int32_t> ticks(samples + 1); // the first only warms up
    for (std::int32_t& sample : ticks) {
        const std::int64_t start = os_steady_time();
        // The check for an interrupt lies inside the timed loop, so its cost is part of each
        // sample.
        for (std::int64_t i = 0; i < runs; ++i) ws_meet_interrupt(), run(text);
        sample = std::int32_t(std::min<std::int64_t>(os_steady_time() - start, INT32_MAX));
    }
    return give(pock_from_vector(element_type::int32, ticks.data() + 1, samples));
}

} // namespace

action si_timed_execute() {
    // Cleared before the arguments are checked, so an error in them ends the mode as well.
    si_timing_mode = false;
    return sampled([](const slot& text) {
        const slot execute{held::immediate(token::execute)};
        if (const std::uint32_t error = exec_call_from_outside({.quiet = true}, nullptr, &text, execute, nullptr))
            err_signal(error);
    });
}

action si_tokeniser_timing() {
    // This has to come first, for sampled() looks at the rank of the left argument at once.
    if (reg.left.empty()) err_signal(err::domain, why::function_requires_left_argument);
    return sampled([](const slot& text) {
        const exec_context aside;
        reg.right.share(text.value);
        if (io_tokenise_input_line() != 0) err_signal(err::limit);
    });
}

} // namespace zalvor
