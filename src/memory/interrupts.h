// An interrupt is for the line that runs, whoever meets it first. What guards itself against errors may catch it on its
// way there: then it is raised again where running code looks next.
#pragma once

namespace zalvor {

void ws_hand_interrupt_on(); // at the safe point
void ws_interrupt_arrived(); // or is forgotten

// Whatever is served while a line runs, or called from outside. An interrupt that it catches is the line's.
class ws_in_passing {
    const bool armed_, was_on_its_way_;
    const int exceptions_;

  public:
    ws_in_passing();
    ~ws_in_passing();
    ws_in_passing(const ws_in_passing&) = delete;
};

} // namespace zalvor
