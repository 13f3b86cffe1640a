// A canvas on pixels of ours, or on a page.
#pragma once

#include "platform/qt/qt_values.h"

class QPainter;

namespace zalvor::qt {

std::unique_ptr<canvas> draw_on(const image& pixels);
// Hatches and the dashes of thin lines are magnified: a printer's dots are too small for them.
std::unique_ptr<canvas> draw_on_paper(QPainter& page, double dots_in_a_pixel);

QPainter& painter_of(canvas& on); // one that these two gave

} // namespace zalvor::qt
