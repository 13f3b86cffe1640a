// What we say to the desktop's window manager, and hear from it, beside Qt. All of it is about top-level windows.
#pragma once

class QWidget;

namespace zalvor::qt {

void watch_window_manager(void (*has_come)(QWidget& window), void (*has_keyboard)(QWidget& window)); // from the start

bool keyboard_is_elsewhere(); // in another program: for a moment Qt thinks so of each menu that has gone

void keep_covered_pixels(const QWidget& window);
void tell_whom_it_is_before(const QWidget& window, const QWidget* other); // null: nobody

void expect_window(QWidget& window);     // it is about to be shown, and is to be in front
bool is_expected(const QWidget& window); // and hasn't come yet
void note_raised(QWidget& window);

void withdraw_from_desktop(QWidget& window); // it is about to become a child

// Before it is hidden: what is typed in between would be lost.
void hand_keyboard_on(QWidget& leaving, QWidget& next);

} // namespace zalvor::qt
