// The widgets of one window.
#pragma once

#include "platform/qt/qt_values.h"

class QCursor;
class QWidget;

namespace zalvor::qt {

std::unique_ptr<window_peer> make_peer(window_id window, const window_plan& plan, window_peer* parent);
QWidget* frame_of(window_peer* peer); // null for null
QCursor to_qt(const cursor& given);
QString tip_text(std::u32string_view text); // not to be taken for HTML

window_id active_window();
void activation_changed();                  // Qt says that another window is active, or none
void await_activation(QWidget& top_level);  // we ask for it, so the change that follows isn't the user's doing
void window_has_come(QWidget& top_level);   // the window manager has put it onto the desktop
void keyboard_has_come(QWidget& top_level); // the window manager has given it the keyboard

} // namespace zalvor::qt
