// What the user has changed in the log and not yet run. It can be taken away and put back while others write, and each
// earlier state comes back by undoing.
#pragma once

#include <cstddef>
#include <deque>
#include <string>
#include <vector>

namespace zalvor {

struct session_log;
struct text_line;

struct log_changes {
    struct changed_line {
        const text_line* line = nullptr; // null: where the prompt stands
        bool is_changed = false;
        std::u32string text = {};
        std::vector<std::u32string> below = {}; // lines that he has put in there
        bool operator==(const changed_line&) const = default;
    };
    std::vector<changed_line> lines = {}; // from the oldest on

    struct place {
        const text_line* line = nullptr;
        int below = 0, column = 0; // below 2: in the second line that he has put in below that one
        bool operator==(const place&) const = default;
    } cursor = {};
};

log_changes sess_log_changes(const session_log& log);
void sess_put_back_changes(session_log& log, const log_changes& changes); // in place of those that are there

struct log_undo {
    std::deque<log_changes> undo, redo; // the latest last
    bool goes_on = false;               // a word is being typed, which is one step,
    log_changes::place typed_to = {};   // as long as the cursor stays behind it
    int depth = 0;                      // of steps within steps
};

// All that is changed while one of these lives is one step for undo. One of the kind types_on joins the step before, if
// that was typing, too, and ended where this one begins.
enum class step_kind { whole, begins_word, types_on };
class log_step {
    session_log& log_;
    const step_kind kind_;
    log_changes before_;

  public:
    explicit log_step(session_log& log, step_kind kind = step_kind::whole);
    ~log_step();
    log_step(const log_step&) = delete;
    log_step& operator=(const log_step&) = delete;
};
void sess_take_back(session_log& log, bool again); // undoes a step, or does one again that was undone
void sess_forget_steps(session_log& log);          // what was typed runs

} // namespace zalvor
