#include "session/text/input_history.h"

#include "runtime/settings/cmdline.h"

namespace zalvor {

void input_history::sess_history_add(std::u32string_view typed) {
    start();
    if (typed.find_first_not_of(U' ') == typed.npos || (!lines_.empty() && lines_.back() == typed)) return;
    lines_.emplace_back(typed);
    bytes_ += typed.size();
    while (bytes_ > most_bytes_ && lines_.size() > 1) {
        bytes_ -= lines_.front().size();
        lines_.pop_front();
        if (older_ > 0) --older_;
    }
    start();
}

void input_history::start() {
    changed_.clear();
    place_ = lines_.size();
}

std::optional<std::u32string> input_history::sess_history_recall(int steps, std::u32string_view typed,
                                                                 std::u32string_view prompt) {
    const std::size_t to = place_ + std::size_t(steps);
    if (to > lines_.size()) return {}; // also above the first, where the number wraps
    changed_[place_] = typed;
    place_ = to;
    const auto changed = changed_.find(to);
    return changed == changed_.end() ? std::u32string(prompt) + lines_[to] : changed->second;
}

input_history& sess_history() {
    constexpr std::size_t least = 10'240;
    static input_history history(rt_startup_size(least, least, "HISTORY_SIZE"));
    return history;
}

} // namespace zalvor
