// What a control of several lines can do beyond any edit.
#pragma once

#include "platform/text_place.h"
#include "platform/windows/controls/controls.h"

namespace zalvor {

struct range_in_lines {
    text_place from, to;
};

// These take no longer in a long text: a program may select and format each of its words in turn.
class lines_control : public edit_control {
  public:
    virtual range_in_lines selection_in_lines() const = 0;
    virtual void select_in_lines(range_in_lines range) = 0; // a place beyond the text or a line is the nearest in it
    // Called again and again while a long text is set. If it throws, a rich edit keeps what it has so far, any other
    // the text that it had before.
    virtual void call_while_filling(void (*routine)()) = 0;
};

} // namespace zalvor
