/*
 * Draws a stroke for each visible column of a text pane, lined up with its cells, and turns
 * presses into cursor moves there. The ruler's window keeps just the pane's id and asks for the
 * pane's source again at each paint or press. Without a source it paints plain white and ignores
 * presses.
 */
#include "ide/editor/ruler.h"

#include "ide/panes/pane_fonts.h"
#include "ide/panes/text_pane.h"
#include "platform/windows/input.h"

namespace zalvor {

namespace {

struct ruler_state {
    window_id pane = window_id::none;
};

// Where the first column in view begins.
int origin_of(window_id ruler, window_id pane, const pane_source& source) {
    // The cell's corner is in the pane's coordinates; the way through the screen makes it right
    // for the ruler, wherever the two windows begin.
    const point corner = pane_cell_rect(pane, {source.cursor().line, source.left_column()}).corner();
    return os_from_screen(ruler, os_to_screen(pane, corner)).x;
}

void paint(canvas& on, window_id ruler) {
    const rect whole = os_client_rect(ruler);
    const window_id pane = os_data<ruler_state>(ruler).pane;
    const pane_source* const source = pane_source_of(pane);
    if (!source) return on.fill(whole, colours::white);
    const class_colours& look = source->colours()[colour_class::line_number];
    on.fill(whole, source->colours()[source->plain()].ground);
    const int width = swin_fonts().cell.width, origin = origin_of(ruler, pane, *source);
    const auto stroke = [&](int column, int part, int thickness) { // of the height, in tenths
        constexpr int tenths = 10;
        const int x = origin + (column - source->left_column()) * width;
        on.line({x, whole.bottom - whole.height() * part / tenths}, {x, whole.bottom}, {look.ink, thickness});
    };
    const int last = source->left_column() + (whole.right - origin) / width;
    for (int column = source->left_column(); column <= last; ++column) {
        int part = 2;
        // A multiple of ten passes both tests, so the test for ten comes last: column 20 gets 4,
        // then 7.
        if (column % 5 == 0) part = 4;
        if (column % 10 == 0) part = 7;
        stroke(column, part, 1);
    }
    constexpr int whole_height = 10, cursor_thickness = 2;
    if (source->cursor().column >= source->left_column())
        stroke(source->cursor().column, whole_height, cursor_thickness);
}

void go_to_column(window_id ruler, point at) {
    const window_id pane = os_data<ruler_state>(ruler).pane;
    pane_source* const source = pane_source_of(pane);
    if (!source) return;
    const int width = swin_fonts().cell.width;
    // Half a cell is added so that a press goes to the nearest stroke: with origin 4, width 8 and
    // nothing scrolled, x 15 gives column 1 and x 17 gives column 2.
    const int column = source->left_column() + (at.x - origin_of(ruler, pane, *source) + width / 2) / width;
    source->click({source->cursor().line, std::max(0, column)}, 1);
    os_set_focus(pane);
}

reply ruler_procedure(message& m) {
    return m.handle([&](msg::paint& it) { paint(it.on, m.to); },
                    [&](msg::mouse_down& it) { go_to_column(m.to, it.at); },
                    [&](msg::mouse_move& it) {
                        // Moves come without a button as well; just a drag takes the cursor along.
                        if (os_buttons_held() != 0) go_to_column(m.to, it.at);
                    });
}

} // namespace

int ed_ruler_height() { return swin_fonts().cell.height + 2; }

window_id ed_create_ruler(window_id parent) {
    return os_create_window({.kind = window_kind::plain, .parent = parent}, ruler_procedure);
}

void ed_set_ruler_pane(window_id ruler, window_id pane) {
    os_data<ruler_state>(ruler).pane = pane;
    os_invalidate(ruler);
}

} // namespace zalvor
