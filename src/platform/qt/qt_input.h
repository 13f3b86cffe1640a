// Keys and the mouse: taken away from Qt's widgets on arrival, and played to them when our half says so.
#pragma once

#include "platform/qt/qt_values.h"

#include <QEvent>
#include <QPointer>
#include <QWidget>

namespace zalvor::qt {

inline QPointer<QWidget> activation_asked; // our window that the desktop is to make the active one, until it is
QWidget* active_or_awaited();              // null: the user is in another program

bool take_input(QWidget& receiver, QEvent& event);         // true: the widget is not to see it
void play_deferred_input();                                // the oldest that came while nobody was served
void note_keys_served();                                   // all that came so far: no Ctrl+C among them is overdue
void queue_input(const QWidget& inside, raw_input input);  // for the top-level window that the widget is in
void watch_keys(const QEvent& event);                      // as it comes to a window, before a widget gets it
void watch_fingers(QWindow& touched, const QEvent& event); // Qt goes on to make a mouse of the first
bool key_is_locked(key code);
key code_of(const QKeyEvent& event);
bool is_of_another_script(const QKeyEvent& event); // a Russian or Greek letter, say: its code is the key's Latin one
msg::key_down press_of(const QKeyEvent& event);
shift_state shift_of(Qt::KeyboardModifiers held);

bool play_key(QWidget& to, const msg::key_down& press); // false: it had no use for it

// Moves and the release go to the inner widget that had the press.
class input_player {
  public:
    bool play(QWidget& control, QWidget& typed_into, message& input);

  private:
    bool play_mouse(QWidget& control, QEvent::Type type, point at, button which, shift_state shift);
    QPointer<QWidget> pressed;
    Qt::MouseButtons held;
};

} // namespace zalvor::qt
