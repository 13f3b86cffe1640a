#include "platform/qt/qt_lost_display.h"

#include <QGuiApplication>

#include <X11/Xlibint.h> // its macros would spoil what follows

namespace zalvor::qt {

namespace {

Display* shown_on = nullptr;
XIOErrorHandler handler_of_qt = nullptr;
void (*tell_it_has_gone)() = nullptr;

int take_error(Display* lost) {
    if (lost != shown_on) return handler_of_qt(lost); // it warns, and that is thrown
    // While others use the connection Xlib has no room for a request, and writes it all the same.
    if (lost->bufmax == lost->buffer) lost->bufmax += BUFSIZE;
    tell_it_has_gone();
    return 0;
}

} // namespace

void outlive_display(void (*gone)()) {
    tell_it_has_gone = gone;
    shown_on = qApp->nativeInterface<QNativeInterface::QX11Application>()->display();
    XSetIOErrorExitHandler(shown_on, [](Display*, void*) {}, nullptr);
    handler_of_qt = XSetIOErrorHandler(take_error);
}

} // namespace zalvor::qt
