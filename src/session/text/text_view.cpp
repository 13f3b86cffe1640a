/*
 * Works out where a view scrolls to, and converts between lines of the text and the lines that
 * show while folds are closed. The folds are kept sorted, and the queries that convert lines use
 * runs, in which folds that overlap or touch are merged, so that no hidden line is counted twice.
 * Runs are built when first asked for: whatever changes the folds must reset runs_hold_, or the
 * old runs go on being used.
 */
#include "session/text/text_view.h"

#include <algorithm>

namespace zalvor {

int ed_scroll_target(int first, int target, int page, int total, bool centred) {
    if (target < first) // the same as downwards, with the lines counted from the end
        return total - page - ed_scroll_target(total - first - page, total - target - 1, page, total, centred);
    if (target < first + page) return first;
    const int just_enough = target - page + 1;
    // With first 0, page 10 and total 100, target 11 is less than a quarter page below and scrolls
    // to 2, while target 50 scrolls to 46. Target 97 would give 93, but is held at 90, the last
    // full page.
    if (!centred && target < first + page + page / 4) return just_enough;
    const int middle = std::min(total - page, target - (page + 1) / 2 + 1);
    return target < middle + page ? middle : just_enough;
}

const std::vector<text_folds::hidden_run>& text_folds::runs() const {
    if (runs_hold_) return runs_;
    runs_.clear();
    for (const line_range& fold : folds_) {
        if (!runs_.empty() && fold.first <= runs_.back().lines.end()) {
            line_range& above = runs_.back().lines;
            // The fold may lie wholly within the run, so the further end counts: {3, 4} and {7, 2}
            // make {3, 6}, but {3, 4} and {4, 1} stay {3, 4}.
            above.count = std::max(above.end(), fold.end()) - above.first;
            continue;
        }
        const int hidden = runs_.empty() ? 0 : runs_.back().hidden_before + runs_.back().lines.count;
        runs_.push_back({fold, hidden});
    }
    runs_hold_ = true;
    return runs_;
}

int text_folds::hidden_depth(int line) const {
    int depth = 0;
    for (const line_range& fold : folds_) {
        if (fold.first > line) break;
        depth += fold.contains(line);
    }
    return depth;
}

bool text_folds::is_hidden(int line) const {
    const auto below = std::upper_bound(runs().begin(), runs().end(), line,
                                        [](int at, const hidden_run& run) { return at < run.lines.first; });
    return below != runs().begin() && std::prev(below)->lines.contains(line);
}

void text_folds::close(line_range body) {
    if (body.count <= 0) return;
    // Puts an outer fold before an inner one that begins at the same line. hidden_depth relies on
    // the order of first lines to stop early, and runs to merge in one pass.
    const auto place = std::lower_bound(folds_.begin(), folds_.end(), body, [](line_range a, line_range b) {
        return a.first != b.first ? a.first < b.first : a.count > b.count;
    });
    folds_.insert(place, body);
    runs_hold_ = false;
}

void text_folds::open(line_range body) {
    const auto found = std::find(folds_.begin(), folds_.end(), body);
    if (found == folds_.end()) return;
    folds_.erase(found);
    runs_hold_ = false;
}

void text_folds::open_around(int line) {
    if (std::erase_if(folds_, [line](line_range fold) { return fold.contains(line); }) > 0) runs_hold_ = false;
}

void text_folds::clear() {
    folds_.clear();
    runs_hold_ = false;
}

void text_folds::follow(line_range was, int now) {
    const int more = now - was.count;
    if (folds_.empty() || (more == 0 && now == 1)) return;
    for (line_range& fold : folds_) {
        if (was.end() <= fold.first)
            fold.first += more;
        else if (was.first >= fold.end())
            continue;
        else if (was.first >= fold.first)
            fold.count = std::max(fold.end() + more, was.first) - fold.first;
        else { // its beginning was replaced
            const int end = std::max(fold.end(), was.end()) + more;
            fold = {was.first + now, end - (was.first + now)};
        }
    }
    std::erase_if(folds_, [](line_range fold) { return fold.count <= 0; });
    runs_hold_ = false;
}

int text_folds::shown_before(int line) const {
    if (folds_.empty()) return line;
    const auto below = std::lower_bound(runs().begin(), runs().end(), line,
                                        [](const hidden_run& run, int at) { return run.lines.first < at; });
    if (below == runs().begin()) return line;
    const hidden_run& above = *std::prev(below);
    return line - above.hidden_before - std::min(above.lines.count, line - above.lines.first);
}

int text_folds::previous_shown(int line) const {
    const int above = shown_before(line);
    return above == 0 ? -1 : shown_line(above - 1);
}

int text_folds::shown_line(int nth) const {
    if (folds_.empty()) return nth;
    const auto below = std::upper_bound(runs().begin(), runs().end(), nth, [](int shown, const hidden_run& run) {
        return shown < run.lines.first - run.hidden_before;
    });
    if (below == runs().begin()) return nth;
    const hidden_run& above = *std::prev(below);
    return nth + above.hidden_before + above.lines.count;
}

} // namespace zalvor
