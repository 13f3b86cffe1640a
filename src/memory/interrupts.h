// An interrupt is for the line that runs, whoever meets it first. What guards itself against errors may catch it on its
// way there: then it is raised again where running code looks next.
#pragma once

namespace zalvor {

void ws_hand_interrupt_on(); // raises one again that has been caught: each safe point does so
void ws_interrupt_arrived(); // the line has met it, or another line begins: it isn't raised again

// What runs in the middle of a line has a ws_in_passing around it. `served` is work for windows, such as painting: an
// interrupt may break it off once, and the line meets it afterwards. `called` is APL code that is called from outside,
// and meets interrupts as any other does.
enum class in_passing { served, called };

class ws_in_passing {
    const bool armed_, was_on_its_way_;
    const in_passing before_;
    const int exceptions_;

  public:
    explicit ws_in_passing(in_passing what);
    ~ws_in_passing();
    ws_in_passing(const ws_in_passing&) = delete;
};

} // namespace zalvor
