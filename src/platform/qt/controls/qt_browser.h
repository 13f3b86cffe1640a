// The place for a web page, which platform/web/ fills. Unlike other controls a page keeps its own input: a script must
// see every move of the mouse and every key as it came.
#pragma once

#include "platform/qt/controls/qt_control.h"

namespace zalvor::qt {

std::unique_ptr<qt_control> make_browser_site(window_id id, QWidget* parent);
window_id browser_around(const QWidget& widget); // none: it is no part of a page

} // namespace zalvor::qt
