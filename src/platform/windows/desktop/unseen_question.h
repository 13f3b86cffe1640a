// A question may come while somebody types. What he types on before he can have seen it answers nothing, and is
// nobody's.
#pragma once

#include "platform/windows/message.h"

#include <algorithm>
#include <chrono>

namespace zalvor {

class unseen_question {
    using clock = std::chrono::steady_clock;
    clock::time_point seen_from = clock::time_point::max(), typed_until = clock::time_point::min();

  public:
    void shows() {
        constexpr std::chrono::milliseconds to_see_it(350);
        seen_from = std::min(seen_from, clock::now() + to_see_it);
    }

    // Enter and Escape answer at once, unless they end what he has typed on, or were pressed before and are still held.
    bool ignores(const msg::key_down& press) {
        constexpr std::chrono::milliseconds to_stop_typing(500);
        const bool answers = (press.code == key::enter || press.code == key::escape) && !press.repeated;
        const bool moves = press.code >= key::page_up && press.code <= key::down;
        const bool is_typed = (moves || !press.text.empty()) && !press.shift.control && !press.shift.alt;
        const clock::time_point now = clock::now();
        if (!is_typed || now >= (answers ? typed_until : std::max(seen_from, typed_until))) return false;
        typed_until = now + to_stop_typing;
        return true;
    }
};

} // namespace zalvor
