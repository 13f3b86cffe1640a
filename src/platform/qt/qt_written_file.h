// Where a finished file goes: it takes the place of the old one as a whole. A device or a pipe is written as it is.
#pragma once

#include <QFileInfo>
#include <QSaveFile>

#include <memory>

namespace zalvor::qt {

inline std::unique_ptr<QFileDevice> file_to_replace(const QString& path) {
    const QFileInfo old(path);
    if (old.exists() && !old.isFile()) return std::make_unique<QFile>(path);
    return std::make_unique<QSaveFile>(path);
}

inline bool commit(QFileDevice& file) {
    auto* const replacement = qobject_cast<QSaveFile*>(&file);
    return replacement ? replacement->commit() : file.flush();
}

} // namespace zalvor::qt
