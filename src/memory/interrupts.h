// An interrupt is for the line that runs, whoever meets it first. What guards itself against errors may catch it on its
// way there: then it is raised again where running code looks next.
#pragma once

namespace zalvor {

void ws_hand_interrupt_on(); // at the safe point
void ws_interrupt_arrived(); // or is forgotten

// What is served while a line runs, such as a picture, is disturbed only once: the line meets the interrupt behind it.
// APL code that is called from outside meets it as any other does.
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
