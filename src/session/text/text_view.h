// The part of a text that shows: where it begins, how much there is room for, and what is folded away. Rows are counted
// from the top of the view, lines from the top of the text.
#pragma once

#include "session/text/text_lines.h"

#include <optional>

namespace zalvor {

// The first place of `total` to show so that `target` is among the `page` that show, when `first` is the first now.
// A short way scrolls just enough, a long one puts the target in the middle.
int ed_scroll_target(int first, int target, int page, int total, bool centred = false);

// Closed folds. Each hides lines below its head; they may lie in each other.
class text_folds {
    std::vector<line_range> folds_; // in order; of two that begin together the longer one comes first
    struct hidden_run {
        line_range lines;
        int hidden_before; // in all runs above
    };
    mutable std::vector<hidden_run> runs_; // what the folds hide together
    mutable bool runs_hold_ = true;

    const std::vector<hidden_run>& runs() const;

  public:
    bool any() const { return !folds_.empty(); }
    const std::vector<line_range>& all() const { return folds_; }
    int hidden_depth(int line) const; // how many folds hide it
    bool is_hidden(int line) const;
    bool begins_below(int line) const { return hidden_depth(line + 1) > hidden_depth(line); } // the line heads a fold

    void close(line_range body);
    void open(line_range body);
    void open_around(int line); // all that hide it
    void clear();
    void follow(line_range was, int now); // these lines were replaced by so many others

    // Among the lines that show. The line of a row behind the last is beyond the text.
    int shown_before(int line) const;
    int shown_line(int nth) const;
    int next_shown(int line) const { return shown_line(shown_before(line + 1)); }
    int previous_shown(int line) const; // -1 above the first
};

struct text_view {
    int top = 0, left = 0;
    int rows = 0, columns = 0; // room for text
    text_folds folds = {};

    // Rows count from the top of the view, and folded lines have none.
    int row_of(int line) const { return folds.shown_before(line) - folds.shown_before(top); }
    int line_at(int row) const { return folds.shown_line(folds.shown_before(top) + row); }
};

} // namespace zalvor
