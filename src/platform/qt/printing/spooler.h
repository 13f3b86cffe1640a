// What Qt neither tells of a queue nor does for it. The spooler's library is slow to load, so it is opened on demand.
#pragma once

#include "platform/qt/qt_values.h"

namespace zalvor::qt {

QStringList trays_of(const QString& queue);

// Sends the file to the printer's queue, and answers what went wrong; nothing: it is on its way. `landscape` in the
// settings has no effect here, for the pages of the file are turned already.
std::optional<QString> spool(const QString& pdf_file, const QString& title, const print_settings& settings);

} // namespace zalvor::qt
