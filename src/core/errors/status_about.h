// Messages about one text that somebody mends: they go from the Status window when it is in order, or has gone.
// Tested in session_window_test.py.
#pragma once

#include <utility>

namespace zalvor {

// What is reported while one of these lives is about the text with that number.
class status_about {
    const int before_;

  public:
    inline static int now = 0; // 0: the text is about nothing that could be mended

    explicit status_about(int text) : before_(std::exchange(now, text)) {}
    ~status_about() { now = before_; }
    status_about(const status_about&) = delete;
    status_about& operator=(const status_about&) = delete;
};
inline void (*ide_status_settled_hook)(int text) = [](int) {};

} // namespace zalvor
