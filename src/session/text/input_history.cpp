/*
 * Keeps typed lines in a queue and walks through them from a current place. sess_history_add
 * appends a line and drops the oldest beyond the limit, while sess_history_recall moves the place
 * and stores the text it leaves in `changed`. Both work on now_, which start() puts behind the
 * newest line.
 */
#include "session/text/input_history.h"

#include "runtime/settings/cmdline.h"

#include <utility>

namespace zalvor {

void input_history::sess_history_add(std::u32string_view typed) {
    // This also drops what was set aside, whose places would no longer fit once lines come or go.
    start();
    if (typed.find_first_not_of(U' ') == typed.npos || (!lines_.empty() && lines_.back() == typed)) return;
    lines_.emplace_back(typed);
    bytes_ += typed.size();
    // The newest line stays even if it exceeds the limit alone. older_ shrinks along, so that
    // lines_of_session() still begins at the same line.
    while (bytes_ > most_bytes_ && lines_.size() > 1) {
        bytes_ -= lines_.front().size();
        lines_.pop_front();
        if (older_ > 0) --older_;
    }
    start();
}

void input_history::start(bool comes_between) {
    if (!comes_between)
        set_aside_.reset();
    else if (!set_aside_)
        set_aside_ = std::move(now_);
    now_ = {lines_.size()};
}

void input_history::go_on() {
    if (set_aside_) now_ = std::move(*set_aside_);
    set_aside_.reset();
}

std::optional<std::u32string> input_history::sess_history_recall(int steps, std::u32string_view typed,
                                                                 std::u32string_view prompt) {
    const std::size_t to = now_.place + std::size_t(steps);
    if (to > lines_.size()) return {}; // also above the first, where the number wraps
    now_.changed[now_.place] = typed;
    now_.place = to;
    const auto changed = now_.changed.find(to);
    // lines_ is not read at its size: start() begins at that place, so leaving it has put a text
    // into `changed`.
    return changed == now_.changed.end() ? std::u32string(prompt) + lines_[to] : changed->second;
}

input_history& sess_history() {
    constexpr std::size_t least = 10'240;
    static input_history history(rt_startup_size(least, least, "HISTORY_SIZE"));
    return history;
}

} // namespace zalvor
