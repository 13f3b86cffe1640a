// A dead key and the letter behind it become one press where no input method joins them, as in lists and buttons.
#pragma once

#include <QKeyEvent>
#include <QWidget>

namespace zalvor::qt {

bool deliver_accented(QWidget& receiver, const QKeyEvent& press); // true: it comes with its accent, or will

} // namespace zalvor::qt
