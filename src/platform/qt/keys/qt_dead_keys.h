// A dead key and the letter behind it become one press where no input method joins them, as in lists and buttons.
#pragma once

#include <QKeyEvent>
#include <QWidget>

namespace zalvor::qt {

bool deliver_accented(QWidget& receiver,
                      const QKeyEvent& press); // true: a part of a letter, which comes when it is whole

} // namespace zalvor::qt
