// What was changed in a text, and how to take it back: steps, each of them the changes of one command.
#pragma once

#include "session/text/text_lines.h"

#include <optional>
#include <utility>

namespace zalvor {

// From where the user began to select to where the cursor went. In columns: the rectangle between the two.
struct text_selection {
    text_place anchor = {}, end = {};
    bool in_columns = false;
    bool operator==(const text_selection&) const = default;

    bool empty() const { return anchor == end; }
    text_place from() const; // its first corner in the text
    text_place to() const;   // behind its last character
};

// What comes back with the text.
struct text_position {
    text_place cursor = {};
    text_selection selection = {};
    bool operator==(const text_position&) const = default;
};

struct undo_step {
    std::vector<line_change> changes = {};           // the first to make stands last
    text_position before = {}, after = {};           // the step as the user made it
    std::uint64_t state_before = 0, state_after = 0; // see edited_text
};

class text_history {
    std::vector<undo_step> undo_, redo_;
    text_position before_ = {};
    std::uint64_t state_before_ = 0;
    int depth_ = 0;        // of steps within steps, which are one
    bool begun_ = false;   // the step that is being made has changed something
    int open_line_ = none; // its old text is known: whatever is typed there belongs to the latest step

  public:
    static constexpr int none = -1;
    bool is_kept = true; // a log and a typed line have no history

    bool can_undo() const { return !undo_.empty(); }
    bool can_redo() const { return !redo_.empty(); }
    int open_line() const { return open_line_; }

    void begin(const text_position& now, std::uint64_t state);
    void begin_from(const text_position& earlier) { before_ = earlier; } // what was done since was no change
    void end(const text_position& now, std::uint64_t state);
    void record(line_change inverse); // between begin and end; what could be redone is gone
    void open(int line) { open_line_ = line; }
    void close() { open_line_ = none; }
    void clear();

    std::optional<undo_step> take(bool redo);
    void put_back(bool redo, undo_step inverse);

    // For a change that will be taken back again: it would forget what could be redone. So that is taken out before,
    // and put in again afterwards.
    std::vector<undo_step> exchange_redo(std::vector<undo_step> steps) {
        return std::exchange(redo_, std::move(steps));
    }
};

} // namespace zalvor
