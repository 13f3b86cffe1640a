// The right Alt key types the symbols of APL: they reach whoever has the focus as the text of an input method would.
#pragma once

class QKeyEvent;
class QWidget;

namespace zalvor::qt {

void watch_right_alt(); // for good

// True: the press was made with the right Alt key, and the widget has got the symbol instead.
bool deliver_symbol(QWidget& receiver, const QKeyEvent& press);

} // namespace zalvor::qt
