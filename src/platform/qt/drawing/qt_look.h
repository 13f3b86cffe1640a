// Qt's Fusion style in our colours, with the few things that it cannot be told otherwise.
#pragma once

#include "platform/qt/qt_values.h"

class QPainter;
class QPalette;
class QWidget;

namespace zalvor::qt {

int on_this_screen(int pixels); // what is so long on one with 96 dots to the inch
void set_look();
const QPalette& palette_now(); // of the window that is being served
void draw_look_part(QPainter& painter, look_part which, QRect area, look_state state);
void set_colours(QWidget& control, std::optional<colour> ink, std::optional<colour> ground);

// Properties that the style reads: of a line edit, and of the action of a menu item.
constexpr char password_property[] = "zalvor password", ink_property[] = "zalvor ink",
               ground_property[] = "zalvor ground", raised_property[] = "zalvor raised";
constexpr char columns_property[] = "zalvor columns"; // of a menu: it has several, and so doesn't scroll
constexpr QChar filler_mark = u'\1';                  // an entry whose text is this and 24 is a gap 24 pixels high

} // namespace zalvor::qt
