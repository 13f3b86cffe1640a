// The lines that were typed earlier, for log and terminal alike. What the user changes in one of them, or has begun
// below them, stays while he looks at the others.
#pragma once

#include <cstddef>
#include <deque>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace zalvor {

class input_history {
    struct place_among_lines {
        std::size_t place = 0;
        // By place. At lines_.size() stands the new line, once the user has left it for an older one.
        std::map<std::size_t, std::u32string> changed = {};
    };

    std::deque<std::u32string> lines_; // the newest last
    place_among_lines now_;
    std::optional<place_among_lines> set_aside_; // while a question came in between
    std::size_t bytes_ = 0;
    std::size_t older_ = 0; // of other sessions
    const std::size_t most_bytes_;

  public:
    explicit input_history(std::size_t most_bytes) : most_bytes_(most_bytes) {}

    void sess_history_add(std::u32string_view typed); // blank lines and repeated ones are passed over
    void start(bool comes_between = false);           // a new line is typed, maybe before another is typed on
    void go_on();                                     // with that other one

    // The line so many steps away, newer ones with a positive number, while `typed` stands here. One that the user has
    // left comes back as it was, any other behind the prompt. Nothing: there is none.
    std::optional<std::u32string> sess_history_recall(int steps, std::u32string_view typed,
                                                      std::u32string_view prompt = {});

    const std::deque<std::u32string>& lines() const { return lines_; }
    std::size_t most_bytes() const { return most_bytes_; }
    void begin_session() { older_ = lines_.size(); } // those that are there come from others
    std::vector<std::u32string> lines_of_session() const {
        return {lines_.begin() + std::ptrdiff_t(older_), lines_.end()};
    }
};

input_history& sess_history(); // of the session

} // namespace zalvor
