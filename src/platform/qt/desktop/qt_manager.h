// What we say to the desktop's window manager, and hear from it, beside Qt. All of it is about top-level windows.
#pragma once

class QWidget;

namespace zalvor::qt {

// Called once, at the start. From then on it tells which window has come to the screen, and which gets the keyboard.
void watch_window_manager(void (*has_come)(QWidget& window), void (*has_keyboard)(QWidget& window));

// The keyboard is in one of our windows, but no longer in the one that Qt still calls active. Qt will notice soon.
bool has_moved_on_from(const QWidget& active);
// The keyboard is in another program. Qt can't say: for a moment after each menu it has no active window either.
bool keyboard_is_elsewhere();

void keep_covered_pixels(const QWidget& window); // the server keeps what other windows cover, as we may be busy
// The window is to stay in front of the other one. Null: of none.
void tell_whom_it_is_before(const QWidget& window, const QWidget* other);

void expect_window(QWidget& window);     // it is about to be shown, and is to be in front
bool is_expected(const QWidget& window); // expect_window has named it, and it hasn't come to the screen yet
void note_raised(QWidget& window);       // so it stays in front of windows that were expected before, and come later

void withdraw_from_desktop(QWidget& window); // it is about to become a child

// Before it is hidden: what is typed in between would be lost.
void hand_keyboard_on(QWidget& leaving, QWidget& next);

} // namespace zalvor::qt
