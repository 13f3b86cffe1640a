/*
 * Gathers the inverse changes of a command into one step and hands steps out for undo and redo.
 * The first record after the outermost begin makes the step and empties the redo list, so a
 * command that changes nothing costs no redo. The outermost end fills in where the step led, and
 * take and put_back move steps out of and into either list.
 */
#include "session/text/text_undo.h"

#include <algorithm>

namespace zalvor {

text_place text_selection::from() const {
    if (!in_columns) return std::min(anchor, end);
    return {std::min(anchor.line, end.line), std::min(anchor.column, end.column)};
}

text_place text_selection::to() const {
    if (!in_columns) return std::max(anchor, end);
    return {std::max(anchor.line, end.line), std::max(anchor.column, end.column)};
}

void text_history::begin(const text_position& now, std::uint64_t state) {
    if (depth_++ > 0) return;
    before_ = now;
    state_before_ = state;
    begun_ = false;
}

void text_history::end(const text_position& now, std::uint64_t state) {
    if (--depth_ > 0) return;
    // While a line is open, a command without a recorded change still belongs to the latest step
    // and moves its end on.
    const bool goes_on = begun_ || open_line_ != none;
    if (!goes_on || undo_.empty()) return;
    undo_.back().after = now;
    undo_.back().state_after = state;
}

void text_history::record(line_change inverse) {
    if (!is_kept) return;
    if (!begun_) {
        redo_.clear();
        undo_.push_back({{}, before_, before_, state_before_, state_before_});
        begun_ = true;
    }
    undo_.back().changes.push_back(std::move(inverse));
}

void text_history::clear() {
    undo_.clear();
    redo_.clear();
    begun_ = false;
    close();
}

std::optional<undo_step> text_history::take(bool redo) {
    std::vector<undo_step>& steps = redo ? redo_ : undo_;
    if (steps.empty()) return {};
    undo_step latest = std::move(steps.back());
    steps.pop_back();
    return latest;
}

void text_history::put_back(bool redo, undo_step inverse) { (redo ? redo_ : undo_).push_back(std::move(inverse)); }

} // namespace zalvor
