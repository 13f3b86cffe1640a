// Small buttons with arrows that we draw ourselves, and that act again and again while they are held.
#pragma once

#include "platform/windows/drawing/canvas.h"

#include <array>

namespace zalvor {

class arrow_buttons {
  public:
    struct arrow {
        rect place; // in the window's client coordinates, even if it lies in the frame
        look_part sign;
        bool doubled = false;
    };

    static std::array<arrow, 2> up_and_down(rect both);

    static void draw(canvas& on, const arrow& one, look_state state);
    void draw(canvas& on, std::span<const arrow> arrows, bool disabled) const;
    bool is_down(int which) const { return which == down; }

    // These answer which of the arrows acts now, if any.
    std::optional<int> press(window_id window, std::span<const arrow> arrows, point at);
    std::optional<int> tick(window_id window, std::span<const arrow> arrows);
    void release(window_id window);

    // Calls one of these three if the message is for it. The caller passes the message on all the same.
    std::optional<int> serve(message& m, std::span<const arrow> arrows);

    double seconds_held() const;
    static bool is_its_timer(const msg::timer& timer);

  private:
    std::optional<int> held, down; // the same one, but none is down while the pointer is elsewhere
    int ticks = 0;

    void show_down(window_id window, std::optional<int> which);
};

} // namespace zalvor
