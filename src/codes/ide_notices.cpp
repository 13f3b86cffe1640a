/*
 * Keeps the live listeners and the union of what they want, which lets ide_notice drop unwanted
 * bits at once.
 */
#include "codes/ide_notices.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace zalvor {

namespace {

std::vector<notice_listener*>& listeners = *new std::vector<notice_listener*>; // windows may outlive all else

} // namespace

notice_listener::notice_listener(unsigned wanted, std::function<void(unsigned raised)> hear)
    : wanted_(0), hear_(std::move(hear)) {
    listeners.push_back(this);
    want(wanted);
}

notice_listener::~notice_listener() {
    // Must come before want(0), which then builds the union from the others alone.
    std::erase(listeners, this);
    want(0);
}

void notice_listener::want(unsigned notices) {
    wanted_ = notices;
    ide_notices.wanted = 0;
    for (const notice_listener* one : listeners) ide_notices.wanted |= one->wanted_;
}

void ide_tell_notices() {
    // Taken before the calls, so a bit raised by a listener waits for the next round.
    const unsigned raised = std::exchange(ide_notices.raised, 0);
    const std::vector<notice_listener*> now = listeners;
    for (notice_listener* const one : now) {
        // An earlier listener may have ended this one: look it up before touching it.
        if (std::ranges::find(listeners, one) == listeners.end() || !(one->wanted_ & raised)) continue;
        const auto hear = one->hear_; // it may end its listener
        hear(one->wanted_ & raised);
    }
}

} // namespace zalvor
