// A notification of the desktop's, in place of a balloon where no panel shows icons. A click on it is not told.
#pragma once

#include "platform/qt/qt_values.h"

namespace zalvor::qt {

class desktop_notification {
  public:
    bool show(const balloon_plan& plan, int milliseconds); // false: the desktop has none
    bool close();                                          // false: there was none

  private:
    unsigned id = 0;
};

} // namespace zalvor::qt
