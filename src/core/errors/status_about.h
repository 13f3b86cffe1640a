// Reports about a text in the editor, such as the faults that are found when it is fixed. They leave the Status window
// once the text is in order, or has been closed. A text goes by the id of its document.
// Tested in session_window_test.py.
#pragma once

#include <utility>

namespace zalvor {

// What is reported while one of these lives is about that text.
class status_about {
    const int before_;

  public:
    inline static int now = 0; // 0: reports are about no text of the editor

    explicit status_about(int text) : before_(std::exchange(now, text)) {}
    ~status_about() { now = before_; }
    status_about(const status_about&) = delete;
    status_about& operator=(const status_about&) = delete;
};
inline void (*ide_status_settled_hook)(int text) = [](int) {};

} // namespace zalvor
