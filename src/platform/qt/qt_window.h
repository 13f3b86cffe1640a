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
void activation_changed();
void await_activation(QWidget& top_level); // which is then not the user's doing
void window_has_come(QWidget& top_level);  // onto the desktop
void keyboard_has_come(QWidget& top_level);

} // namespace zalvor::qt
