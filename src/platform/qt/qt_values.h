// Our values as Qt's and back, and the way up from Qt's half of the window layer to ours, platform/windows/.
#pragma once

#include "platform/windows/backend.h"

#include <QFont>
#include <QImage>
#include <QString>

struct xcb_connection_t;

namespace zalvor::qt {

extern backend_host* host;
bool on_desktop();            // and not offscreen, where nothing that Qt reports of its own accord is of interest
xcb_connection_t* x_server(); // null: there is none
void stop_waiting();          // ends a wait for Qt's events: our half has something to do

bool has_lost_the_display(); // then Qt must not be called
bool called_from_qt();       // our half runs inside a `tell`
bool nobody_is_served();     // the interpreter computes: see meanwhile.h

// `tell` gives our half a message now and answers what it replies; one that is posted waits for os_next_message.
reply send_up(message sent);
template <class M> reply tell(window_id window, M body) { return send_up({window, &typeid(M), &body}); }
template <class M> reply tell_parent(window_id control, M body) { return tell(host->parent_of(control), body); }

template <class M> void post(window_id window, M body) {
    host->post(queued_message::of(window, body));
    stop_waiting();
}

inline QPoint to_qt(point p) { return {p.x, p.y}; }
inline QSize to_qt(extent size) { return {size.width, size.height}; }
inline QRect to_qt(rect r) { return {r.left, r.top, std::max(0, r.width()), std::max(0, r.height())}; }
inline QColor to_qt(colour c) { return {c.red, c.green, c.blue, c.opacity}; }
inline point from_qt(QPoint p) { return {p.x(), p.y()}; }
inline extent from_qt(QSize size) { return {size.width(), size.height()}; }
inline rect from_qt(QRect r) { return rect::at(from_qt(r.topLeft()), from_qt(r.size())); }
inline colour from_qt(const QColor& c) { return colour::rgb(c.red(), c.green(), c.blue()); }
inline QColor qt_colour(system_colour which) { return to_qt(host->colour_of(which)); }

QString to_qt(std::u32string_view text);
std::u32string from_qt(const QString& text);
// Qt counts in units of 16 bits, we in characters.
int units_before(const QString& text, int position);
int position_of(const QString& text, int units);

QImage view_of(const image& pixels); // the same memory
inline QImage to_qt(const image& pixels) { return view_of(pixels).copy(); }
image from_qt(const QImage& picture);

Qt::Alignment to_qt(alignment across);

} // namespace zalvor::qt
