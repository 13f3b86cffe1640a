/*
 * Keeps cursor places on a stack for each document and returns to the most recent one across all
 * windows. One counter numbers the pushes of every document, so comparing the top entries is
 * enough to find it.
 */
#include "ide/documents/location_marks.h"

#include "ide/documents/document.h"

#include <algorithm>

namespace zalvor {

void location_marks::push(text_place place) {
    static std::uint64_t pushed = 0;
    marks_.push_back({++pushed, place});
}

// Needs at least one mark; ed_mark_pop makes sure of that through latest().
text_place location_marks::pop() {
    const text_place place = marks_.back().place;
    marks_.pop_back();
    return place;
}

// A line that was only changed keeps its mark; one that has gone takes it along.
void location_marks::lines_changed(line_range was, int now) {
    std::erase_if(marks_,
                  [=](const mark& one) { return was.contains(one.place.line) && one.place.line >= was.first + now; });
    for (mark& one : marks_)
        if (one.place.line >= was.end()) one.place.line += now - was.count;
}

void ed_mark_push(document& left) { left.places.push(left.text.cursor); }

bool ed_mark_pop() {
    const auto& windows = ed_windows();
    const auto latest = std::ranges::max_element(windows, {}, [](const auto& one) { return one->places.latest(); });
    // Numbers start at 1, so 0 can only mean an empty stack.
    if (latest == windows.end() || (*latest)->places.latest() == 0) return false;
    document& back = **latest;
    const text_place place = back.places.pop();
    ed_bring_forward(back);
    ed_select_nothing(back.text);
    ed_set_cursor(back.text, {std::min(place.line, back.text.last_line()), place.column});
    ed_show_cursor(back.text);
    return true;
}

} // namespace zalvor
