// A question may come while somebody types. What he types on before he can have seen it answers nothing, and is
// nobody's.
#pragma once

#include "platform/windows/message.h"

#include <algorithm>
#include <chrono>

namespace zalvor {

class unseen_question {
    using clock = std::chrono::steady_clock;
    clock::time_point seen_from = clock::time_point::max();
    bool has_typed_on = false;

  public:
    void shows() {
        constexpr std::chrono::milliseconds to_see_it(350);
        seen_from = std::min(seen_from, clock::now() + to_see_it);
    }

    // Enter and Escape answer at once, unless they end what he has typed on.
    bool ignores(const msg::key_down& press) {
        constexpr std::chrono::milliseconds to_stop_typing(500);
        const bool answers = press.code == key::enter || press.code == key::escape;
        const bool moves = press.code >= key::page_up && press.code <= key::down;
        const bool is_typed = (moves || !press.text.empty()) && !press.shift.control && !press.shift.alt;
        if (!is_typed || clock::now() >= seen_from || (answers && !has_typed_on)) return false;
        has_typed_on = true;
        seen_from = clock::now() + to_stop_typing;
        return true;
    }
};

} // namespace zalvor
