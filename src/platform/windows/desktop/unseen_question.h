// A question may come while somebody types. What he types before he can have seen the question must not answer it:
// these keys are thrown away.
#pragma once

#include "platform/windows/message.h"

#include <algorithm>
#include <chrono>

namespace zalvor {

class unseen_question {
    using clock = std::chrono::steady_clock;
    clock::time_point seen_from = clock::time_point::max(), rested_from = clock::time_point::min();
    bool is_asked_for; // by a button, say: he may know it, and what he presses is meant for it

  public:
    explicit unseen_question(bool is_asked_for) : is_asked_for(is_asked_for) {}

    void shows() {
        constexpr std::chrono::milliseconds to_see_it(350);
        seen_from = std::min(seen_from, clock::now() + to_see_it);
    }

    // True: the key is thrown away, and nothing counts before he has rested. In a question that he has asked for,
    // arrows, Tab, Enter and Escape count at once, unless they are held down. All else has to wait until it was in
    // sight for a moment.
    bool ignores(const msg::key_down& press) {
        constexpr std::chrono::milliseconds to_rest(500);
        const bool moves = press.code == key::tab || (press.code >= key::page_up && press.code <= key::down);
        const bool ends = press.code == key::enter || press.code == key::escape;
        if (press.shift.control || press.shift.alt || !(moves || ends || !press.text.empty())) return false;
        const clock::time_point now = clock::now();
        const bool is_known = is_asked_for && (moves || ends) && !press.repeated;
        if (now >= rested_from && (is_known || now >= seen_from)) return false;
        rested_from = now + to_rest;
        return true;
    }
};

} // namespace zalvor
