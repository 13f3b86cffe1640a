// The place for a web page, which platform/web/ fills. Unlike other controls a page keeps its own input: a script must
// see every move of the mouse and every key as it came. Only what would overtake earlier input is queued and played.
#pragma once

#include "platform/qt/controls/qt_control.h"

namespace zalvor::qt {

std::unique_ptr<qt_control> make_browser_site(window_id id, QWidget* parent);
window_id browser_around(const QWidget& widget); // none: it is no part of a page

// True: earlier input of the user hasn't been served yet, so this event is to be queued behind it. False: the page gets
// it at once. A release goes the way of its press.
bool page_input_waits(window_id browser, const QEvent& event);

} // namespace zalvor::qt
