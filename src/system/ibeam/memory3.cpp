/*
 * Reports and tunes the sizes and counters of the workspace heap, and compacts it on request. A
 * list of codes is either read or, with a left argument, set. Reading goes through a heap_survey
 * that lasts for one call, so several codes share one walk, while setting writes straight to
 * ws_heap and the global counters. Users see bytes but the heap is measured in words, and bytes_to
 * converts places in it.
 */
#include "system/ibeam/memory3.h"

#include "codes/messages/component_messages.h"
#include "memory/compact.h"
#include "memory/heap/memory1.h"
#include "memory/heap/region.h"
#include "memory/values/pockutil.h"
#include "spaces/modes.h"

#include <optional>

namespace zalvor {

namespace {

enum class statistic : std::int64_t {
    available = 0,
    used = 1,
    compactions = 2,
    collections = 3, // that found garbage
    garbage_blocks = 4,
    free_blocks = 9,
    used_blocks = 10,
    lowest_free = 12,
    heap_size = 13,
    high_water = 14,
    size_minimum = 15,
    size_limit = 16,
    compactions_asked = 19,
};
constexpr std::int64_t counters_of_old[] = {5, 6, 8, 11, 17}; // nothing counts them; they may still be reset

std::int64_t bytes_to(const pocket* place) { return ws_distance(ws_heap.start, place) * std::int64_t(sizeof(word)); }
// A stored limit of 0 means that none was set, and the whole workspace size counts.
std::int64_t size_limit() { return ws_heap.size_limit != 0 ? ws_heap.size_limit : std::int64_t(ws_size); }

struct census {
    std::int64_t used_bytes = 0, used_blocks = 0, free_blocks = 0;
};

class heap_survey { // walks the heap once at most for each kind of question
    std::optional<census> census_;
    std::optional<word> garbage_;

    const census& counted() {
        if (census_) return *census_;
        census& c = census_.emplace();
        // A block of length 0 ends the heap. A block is used only if its length is negative and
        // its count is not zero; what nobody refers to any more is counted as free.
        for (pocket* b = ws_heap.start; b->length != 0; b = ws_after(b, b->block_words()))
            if (b->length < 0 && b->count != 0) {
                ++c.used_blocks;
                c.used_bytes += b->block_words() * std::int64_t(sizeof(word));
            } else
                ++c.free_blocks;
        return c;
    }

  public:
    std::int64_t value_of(statistic code) {
        switch (code) {
        // This covers the free blocks as well as the room that the heap has not yet taken: with a
        // limit of 1000 bytes and 300 used it is 700.
        case statistic::available: return size_limit() - counted().used_bytes;
        case statistic::used: return counted().used_bytes;
        case statistic::compactions: return ws_compactions;
        case statistic::collections: return ws_freed_passes;
        case statistic::garbage_blocks:
            return std::int64_t(garbage_ ? *garbage_ : garbage_.emplace(ws_count_unreachable()));
        case statistic::free_blocks: return counted().free_blocks;
        case statistic::used_blocks: return counted().used_blocks;
        case statistic::lowest_free: return bytes_to(ws_heap.lowest_free);
        case statistic::heap_size: return bytes_to(ws_heap.top);
        case statistic::high_water: return bytes_to(ws_heap.high_water);
        case statistic::size_minimum: return ws_heap.size_minimum;
        case statistic::size_limit: return size_limit();
        case statistic::compactions_asked: return ws_compactions_asked;
        }
        // Codes come from the user by a plain cast, so the switch can meet numbers without a name.
        // They answer ¯1, and so do the counters of old, such as 5.
        return -1;
    }
};

void set_statistic(std::int64_t code, std::int64_t value) {
    const auto within = [=](std::int64_t low, std::int64_t high) {
        if (value < low || value > high) err_signal(err::domain);
        return value;
    };
    const auto reset = [&](std::uint32_t& counter) { counter = std::uint32_t(within(0, 0)); };
    switch (statistic(code)) {
    case statistic::compactions: return reset(ws_compactions);
    case statistic::collections: return reset(ws_freed_passes);
    case statistic::compactions_asked: return reset(ws_compactions_asked);
    case statistic::high_water:
        within(0, 0);
        ws_heap.high_water = ws_heap.top;
        return;
    case statistic::size_minimum: ws_heap.size_minimum = within(0, bytes_to(ws_heap.top)); return;
    case statistic::size_limit:
        // 0 takes the limit away. Any other value must lie between what the heap occupies now and
        // the workspace size, so a limit cannot cut off blocks in place.
        ws_heap.size_limit = value == 0 ? 0 : within(bytes_to(ws_heap.top), std::int64_t(ws_size));
        return;
    default:
        // Codes that are only measured, such as 0 and 1, end here and are refused even with the
        // value 0.
        if (value != 0 || std::ranges::count(counters_of_old, code) == 0) err_signal(err::domain);
    }
}

std::vector<std::int64_t> numbers_in(slot& argument) {
    pock_require_array(argument);
    if (argument->rank() > 1) err_signal(err::rank);
    return pock_ints(argument);
}

} // namespace

action ws_memory_stats() {
    const std::vector<std::int64_t> codes = numbers_in(reg.right);
    if (reg.left) {
        const std::vector<std::int64_t> values = numbers_in(reg.left);
        if (values.size() != 1 && values.size() != codes.size()) err_signal(err::length);
        // A single value serves all codes, so 0 with the codes 2 3 19 resets three counters. Pairs
        // are carried out in order, and those before a failing one stay in force.
        for (std::size_t i = 0; i < codes.size(); ++i) set_statistic(codes[i], values[i % values.size()]);
        return give(pock_empty_numeric());
    }
    // The answer is allocated before the survey, so the figures describe a heap that already
    // contains it.
    double* answer = pock_new_like(reg.result, element_type::float64, reg.right)->data<double>();
    heap_survey survey;
    for (const std::int64_t code : codes) *answer++ = double(survey.value_of(statistic(code)));
    return action::act_none;
}

action ws_compact_to() {
    constexpr auto wrong = why::component_invalid_option_value;
    pock_require_array(reg.right, wrong);
    if (reg.right->item_count() != 1) err_signal(err::length, wrong);
    const std::int64_t bytes = pock_ints(reg.right, wrong)[0];
    if (bytes < 0) err_signal(err::domain, wrong);
    ++ws_compactions_asked;
    // Bytes are rounded up to whole words without an addition that could overflow: with words of 8
    // bytes, 8 gives 1 and 9 gives 2, while 0 still asks for one word.
    ws_compact(0, (bytes - 1) / std::int64_t(sizeof(word)) + 1);
    if (exec.modes.result_expected) reg.result.set(pock_from_float(double(bytes_to(ws_heap.top))));
    return action::act_none;
}

} // namespace zalvor
