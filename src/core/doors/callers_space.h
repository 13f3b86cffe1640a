// Names in the text of F.onClose←'quit' are those of that statement, not those of F.
#pragma once

#include "spaces/space.h"
#include "spaces/stack.h"

namespace zalvor {

class in_callers_space : space_guard { // until the end of the scope
  public:
    explicit in_callers_space(const si_frame* frame); // the innermost one of the dotted reference
};

const si_frame* core_below_assignment(); // for who assigns to a cell

} // namespace zalvor
