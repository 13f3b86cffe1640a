// A question may come while somebody types. What he types before he can have seen the question must not answer it:
// these keys are thrown away.
#pragma once

#include "platform/windows/message.h"

#include <algorithm>
#include <chrono>
#include <utility>

namespace zalvor {

class unseen_question {
    using clock = std::chrono::steady_clock;
    static constexpr std::chrono::milliseconds to_stop_typing{500};
    clock::time_point seen_from = clock::time_point::max(), typed_until = clock::time_point::min();
    clock::time_point unsure_until = clock::time_point::min();  // a lost key would have led to another button
    clock::time_point insists_since = clock::time_point::max(); // when the latest key was first pressed
    key latest = key::none;
    bool answers_user; // his own act has brought it: he may know it
    bool has_choice;   // of buttons

  public:
    explicit unseen_question(bool answers_user, bool has_choice = true)
        : answers_user(answers_user), has_choice(has_choice) {}

    void begins_after_lost_step() { // he pressed it while the program was about to ask
        if (has_choice) unsure_until = clock::now() + to_stop_typing;
    }
    void shows() {
        constexpr std::chrono::milliseconds to_see_it(350);
        seen_from = std::min(seen_from, clock::now() + to_see_it);
    }

    // True: the key is thrown away. A letter or an arrow counts once the question has been in sight for a moment, and
    // no key has been thrown away for half a second. Enter and Escape need only the second of these, unless they are
    // held down. Whoever presses the same key again, with the question in sight, means it: Enter counts then, and a
    // letter a little later, as a word may have it twice. But if a step to another button was thrown away he may mean
    // that one, and all but Escape and letters, which name their answer, has to rest first. Left and Right answer
    // nothing: in a question that he has asked for they count as soon as it shows, and only what he presses behind them
    // has to be meant.
    bool ignores(const msg::key_down& press) {
        constexpr std::chrono::milliseconds to_type_twice(250);
        const bool answers = (press.code == key::enter || press.code == key::escape) && !press.repeated;
        const bool moves = press.code >= key::page_up && press.code <= key::down;
        const bool is_typed = (moves || !press.text.empty()) && !press.shift.control && !press.shift.alt;
        const bool steps = press.code == key::left || press.code == key::right;
        const clock::time_point now = clock::now();
        const bool names_answer = press.code == key::escape || (!press.text.empty() && press.text.front() > U' ');
        const bool is_unsure = now < unsure_until && !names_answer;
        const bool is_early = now < (answers ? typed_until : std::max(seen_from, typed_until));
        if (!is_typed || !(is_early || is_unsure)) return false;
        const bool is_another = std::exchange(latest, press.code) != press.code;
        if (is_another) insists_since = now;
        const bool insists = !is_another && !is_unsure && !press.repeated && now >= seen_from;
        if (insists && (answers || now - insists_since >= to_type_twice)) return false;
        typed_until = now + to_stop_typing;
        const bool has_stepped = steps && answers_user && !press.repeated;
        const bool is_lost_step = has_choice && !has_stepped && (moves || press.code == key::tab);
        if (is_lost_step || now < unsure_until) unsure_until = typed_until;
        return !has_stepped;
    }
};

} // namespace zalvor
