/*
 * Shows the marks of a line as discs in narrow columns and toggles them by mouse. The columns that
 * show are one set of line_mark bits for all windows, read from the settings at first use and
 * stored at each change. columns_in turns that set into places, and width, painting and clicks all
 * rely on it. A click takes two steps: the press starts a mouse grab, and only its end may change
 * the mark.
 */
#include "ide/editor/mark_margin.h"

#include "ide/documents/look/document_marks.h"
#include "ide/panes/pane_fonts.h"
#include "parts/mouse/mouse_grab.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/settings.h"

namespace zalvor {

namespace {

constexpr char setting[] = "TraceStopMonitor";
constexpr int usual_columns = line_mark::stop;

struct mark_column {
    std::uint8_t mark;
    colour fill;
};
constexpr mark_column columns[] = {
    // in the order in which they stand
    {line_mark::trace, colour::rgb(255, 255, 0)},
    {line_mark::stop, colour::rgb(255, 0, 0)},
    {line_mark::monitor, colours::white},
};

// Returned by reference, so that a toggle changes the value that all later calls see.
int& shown_columns() {
    static int shown = cfg_get_int(setting, usual_columns);
    return shown;
}

int column_width() { return swin_fonts().cell.width + 2; }

struct placed_column {
    mark_column column;
    rect place;
};
std::vector<placed_column> columns_in(rect margin) {
    std::vector<placed_column> placed;
    for (const mark_column& column : columns) {
        if (!swin_tsm_column_shown(column.mark)) continue;
        // Counts the columns placed so far, not their rows in the table, so a hidden one leaves no
        // gap.
        const int left = margin.left + int(placed.size()) * column_width();
        placed.push_back({column, {left, margin.top, left + column_width(), margin.bottom}});
    }
    return placed;
}

void draw_mark(canvas& on, const placed_column& one) {
    const int size = swin_fonts().cell.width + 1;
    const point centre = one.place.centre();
    const rect disc = rect::at({centre.x - size / 2, centre.y - size / 2}, {size, size});
    on.ellipse(disc, {colours::black}, {one.column.fill});
    // Only a monitor goes on to get two hands, one up and one to the left.
    if (one.column.mark != line_mark::monitor) return;
    constexpr int from_edge = 2;
    on.line(disc.centre(), {disc.centre().x, disc.top + from_edge}, {colours::black});
    on.line(disc.centre(), {disc.left + from_edge, disc.centre().y}, {colours::black});
}

// The mark that is being set, for as long as the button is down.
std::optional<mouse_grab> pressed;

} // namespace

bool swin_tsm_column_shown(std::uint8_t mark) { return shown_columns() & mark; }

int swin_tsm_width() { return int(columns_in({}).size()) * column_width(); }

void swin_tsm_paint(canvas& on, rect margin, const document& shown, int line) {
    for (const placed_column& one : columns_in(margin))
        if (shown.text.lines[line].marks & one.column.mark) draw_mark(on, one);
}

void swin_tsm_click(window_id pane, rect margin, document& shown, int line, point at) {
    for (const placed_column& one : columns_in(margin)) {
        if (!one.place.contains(at)) continue;
        // Holds the id and copies of the rest, not the document itself, which may be closed while
        // the button is down. Hence the look-up at the end, and the check that the line still
        // exists.
        const auto follow = [=, id = shown.id](message& m) -> reply {
            const auto* const up = m.as<msg::mouse_up>();
            if (!up && !m.as<msg::capture_lost>()) return m.pass();
            // Losing the capture ends the grab as well, but leaves the mark as it was.
            const bool is_set = up && one.place.contains(up->at);
            document* const marked = ed_window_by_id(id);
            if (marked && is_set && line < marked->text.lines.count())
                ed_set_line_markers(*marked, line, marked->text.lines[line].marks ^ one.column.mark);
            // Comes last, as ending the grab may take the handler and its copies with it.
            pressed.reset();
            return 0;
        };
        pressed.emplace(pane, follow, cursor{cursor_shape::hand});
        return;
    }
}

void swin_tsm_toggle_column(std::uint8_t mark) {
    shown_columns() ^= mark;
    cfg_set_string(setting, std::to_string(shown_columns()));
    for (const auto& one : ed_windows()) ed_tell_faces(*one, [](document_face& face) { face.kind_changed(); });
}

} // namespace zalvor
