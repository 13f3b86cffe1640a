// What fingers do on a touch screen. The first of them also acts as the mouse.
#pragma once

#include "platform/windows/message.h"

#include <optional>

namespace zalvor {

enum class gesture_kind { zoom, pan, rotate, two_finger_tap, press_and_tap };

namespace msg {
struct gesture { // to the window in which it began; the default offers it to the parent
    gesture_kind kind;
    point at; // between the fingers; for press_and_tap, of the one that stays
    bool begins = false, ends = false;
    int distance = 0;  // between the fingers
    double angle = 0;  // in radians, against the clock: at first that of the fingers, then how far they have turned
    point to_tap = {}; // from the finger that stays
};
} // namespace msg

struct touch {
    std::vector<point> fingers = {}; // that are down now, in the order in which they came
    std::int64_t milliseconds = 0;
};

// The first clear movement decides what a gesture is, until a finger comes or goes.
class gesture_reader {
  public:
    std::vector<msg::gesture> read(const touch& now);

  private:
    std::optional<gesture_kind> movement_in(const touch& now) const;
    std::optional<msg::gesture> tap_ended_by(const touch& now) const;

    touch first, last;           // since the number of fingers changed
    std::int64_t first_down = 0; // the time of the very first finger
    bool may_be_tap = false;     // no finger has moved or gone since then, or one stays after a press and tap
    std::optional<msg::gesture> under_way;
};

void os_simulate_touch(window_id over, touch now); // as if the user did it

} // namespace zalvor
