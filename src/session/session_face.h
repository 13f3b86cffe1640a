// Whoever shows a session or follows it: a terminal, a window, a remote client. The session's model draws nothing; it
// tells its faces, of which there may be several or none, what has happened. A face overrides what concerns it.
#pragma once

#include "platform/windows/desktop/box_plan.h"

#include <optional>
#include <string_view>

namespace zalvor {

// What the session waits for. The numbers are those that remote clients know.
enum class prompt_kind { nothing = 0, line = 1, evaluated_input = 2, line_editor = 3, character_input = 4, other = 5 };

// Rows of the log, counted from its oldest line.
struct row_range {
    int first = 0, count = 0;
};

class session_face {
  public:
    virtual ~session_face() = default;

    // As it happens, on the interpreter's thread. None of these may fail or run APL code.
    virtual void written(std::u32string_view) {}  // '\n' ends a line
    virtual void accepted(std::u32string_view) {} // a line that was typed, as it begins to run
    virtual void asks(prompt_kind) {}
    virtual void flush() {} // somebody waits to see what was written

    virtual int columns() const { return 0; } // where longer lines are broken; 0: nowhere

    // From the log, at most once a frame.
    virtual void lines_changed(row_range) {}
    virtual void scrolled(int /*rows*/) {} // positive: towards the newest line
    virtual void caret_moved() {}

    // Nothing from a face that cannot ask.
    virtual std::optional<box_choice> question(const message_box_plan&) { return {}; }
};

// From here on it is told; until it is taken away, it must live.
void sess_add_face(session_face& face);
void sess_remove_face(session_face& face);
int sess_line_width(int wanted); // so many columns, or fewer where a face breaks lines earlier

struct session_log;      // the face that keeps all that was typed and answered: see log/session_log.h
session_log* sess_log(); // null: only sessions with a window have one

} // namespace zalvor
