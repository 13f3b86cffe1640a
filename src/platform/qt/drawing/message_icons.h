// The icons of message boxes, sharp at any size. Qt's are pictures of 32 pixels.
#pragma once

#include <QIcon>
#include <QStyle>

namespace zalvor::qt {

QIcon message_icon(QStyle::StandardPixmap which); // null: that is none of them

} // namespace zalvor::qt
