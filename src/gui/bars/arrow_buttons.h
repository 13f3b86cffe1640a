// Small buttons with arrows that we draw ourselves, and that act again and again while they are held.
#pragma once

#include "platform/windows/canvas.h"

namespace zalvor {

class arrow_buttons {
  public:
    struct arrow {
        rect place; // in the window's client coordinates, even if it lies in the frame
        look_part sign;
        bool doubled = false;
    };

    static void draw(canvas& on, const arrow& one, look_state state);
    bool is_down(int which) const { return which == down; }

    // These answer which of the arrows acts now, if any.
    std::optional<int> press(window_id window, std::span<const arrow> arrows, point at);
    std::optional<int> tick(window_id window, std::span<const arrow> arrows);
    void release(window_id window);

    double seconds_held() const;
    static bool is_its_timer(const msg::timer& timer);

  private:
    std::optional<int> held, down; // it is up while the pointer is elsewhere
    int ticks = 0;

    void show_down(window_id window, std::optional<int> which);
};

} // namespace zalvor
