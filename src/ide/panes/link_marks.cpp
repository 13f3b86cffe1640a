/*
 * Keeps track of a single link for all panes, the one under the mouse. Mouse moves replace it and
 * repaint the lines concerned, painting asks for its columns, and opening uses its text. When the
 * mouse leaves, the mark goes but the text stays, so the link can still be opened.
 */
#include "ide/panes/link_marks.h"

#include "codes/err.h"
#include "core/doors/callin.h"
#include "ide/documents/opening.h"
#include "ide/panes/text_pane.h"
#include "ide/source/text_links.h"
#include "platform/windows/input.h"
#include "runtime/settings/session_options.h"

namespace zalvor {

namespace {

struct tracked_link {
    window_id pane = window_id::none; // none: it isn't marked any more
    int line = 0;
    text_range columns = {};
    std::u32string text = {};
    bool operator==(const tracked_link&) const = default;
};
tracked_link link;

// The pane must have a source. Where there is no link the result is a default tracked_link, with
// no pane and no text.
tracked_link link_at(window_id pane, text_place at) {
    const pane_source& source = *pane_source_of(pane);
    if (!cfg_options.url_highlight || at.line < 0 || at.line >= source.lines() || at.column < 0) return {};
    const std::u32string_view line = source.text_of(at.line);
    const text_link found = ed_link_at(line, std::size_t(at.column));
    if (found.length == 0) return {};
    const int first = int(found.start);
    // The text is copied, as the line it comes from may change later. A link at 5 with length 10
    // covers columns 5 up to 15.
    return {pane, at.line, {first, first + int(found.length)}, std::u32string(line.substr(found.start, found.length))};
}

void repaint_line_of(const tracked_link& marked) {
    if (const pane_source* const source = pane_source_of(marked.pane)) {
        const int row = source->row_of(marked.line);
        win_invalidate_lines(marked.pane, row, row);
    }
}

bool open_linked_file(std::u32string_view path) {
    const exec_context aside;
    // An error while opening ends here and becomes false, rather than passing through the caller.
    return err_guard([&] { ed_open_file(path); }) == 0;
}

} // namespace

void swin_track_link(window_id pane, point at, shift_state shift) {
    tracked_link now = link_at(pane, pane_cell_at(pane, at));
    // Set before the comparison, because Ctrl may change while the mouse stays on the same link.
    os_set_cursor(pane, {now.text.empty() || !shift.control ? cursor_shape::text : cursor_shape::hand});
    if (now == link) return;
    // After the swap `link` is the new one, so the repainting removes the old mark and draws the
    // new.
    std::swap(now, link);
    repaint_line_of(now);
    repaint_line_of(link);
}

void swin_leave_link(window_id pane) {
    if (link.pane != pane) return;
    repaint_line_of(link);
    // Only the pane is cleared. Coming back to the same link then counts as a change, and it is
    // marked again.
    link.pane = window_id::none;
}

text_range swin_marked_link(window_id pane, int line) {
    return link.pane == pane && link.line == line ? link.columns : text_range{};
}

const std::u32string& swin_link_text() { return link.text; }

bool swin_open_link() { return !link.text.empty() && ed_launch_link(link.text, open_linked_file); }

} // namespace zalvor
