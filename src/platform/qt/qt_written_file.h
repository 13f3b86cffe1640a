// Where a finished file goes: it takes the place of the old one as a whole. A device or a pipe is written as it is.
#pragma once

#include <QFileInfo>
#include <QSaveFile>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <fcntl.h>
#include <memory>
#include <unistd.h>

namespace zalvor::qt {

// Who waits for a pipe's other end can be interrupted. Qt's own file would wait on.
class written_stream final : public QFile {
  public:
    using QFile::QFile;
    bool open(OpenMode mode) override {
        const int opened = ::open(encodeName(fileName()), O_WRONLY | O_CLOEXEC);
        if (opened < 0) setErrorString(qt_error_string(errno));
        return opened >= 0 && QFile::open(opened, mode | Unbuffered, AutoCloseHandle);
    }

  protected:
    qint64 writeData(const char* from, qint64 size) override {
        constexpr qint64 piece = PIPE_BUF; // goes as a whole: a larger one would begin again after an interrupt
        for (qint64 done = 0; done < size;) {
            const ssize_t taken = ::write(handle(), from + done, std::size_t(std::min(piece, size - done)));
            if (taken < 0) {
                setErrorString(qt_error_string(errno));
                return -1;
            }
            done += taken;
        }
        return size;
    }
};

inline std::unique_ptr<QFileDevice> file_to_replace(const QString& path) {
    const QFileInfo old(path);
    if (old.exists() && !old.isFile()) return std::make_unique<written_stream>(path);
    return std::make_unique<QSaveFile>(path);
}

inline bool commit(QFileDevice& file) {
    auto* const replacement = qobject_cast<QSaveFile*>(&file);
    return !replacement || (replacement->flush() && replacement->commit()); // Qt 6.4 forgets an error of its last write
}

} // namespace zalvor::qt
