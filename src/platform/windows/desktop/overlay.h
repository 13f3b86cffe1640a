// What is drawn for a moment above everything: outlines that follow a drag, rubber bands, insertion marks.
// Nothing beneath is touched, so nothing needs to be erased; and the mouse does not notice it.
#pragma once

#include "platform/windows/drawing/canvas.h"

namespace zalvor {

class overlay {
  public:
    // Above a window's client area and its children, in its coordinates; with none, above the screen, in the screen's.
    explicit overlay(window_id over = window_id::none) : over(over) {}
    overlay(const overlay&) = delete;
    ~overlay();

    // Each of these takes the place of what it showed before.
    void show(rect area,
              const std::function<void(canvas&)>& draw); // what is not drawn stays clear; no raster operations
    void show_frame(rect outer, int thickness = 1);      // checkered, to be seen on any ground
    void hide();

    void move_by(point by); // what it shows, which is not drawn again

  private:
    void show_pixels(const image& pixels, point corner);

    const window_id over;
    window_id window = window_id::none; // only as large as what it shows
};

} // namespace zalvor
