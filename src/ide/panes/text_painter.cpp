/*
 * Paints a row as runs of neighbouring cells that look alike, so that one fill and one call for
 * the text serve a whole run. The look of a cell is built in layers, from its colour class through
 * dimming, search and bracket marks to the selection, and a later layer covers an earlier one.
 * Cells behind the end of the text are painted too, with the look of the rest of the line. The
 * selected columns are worked out apart from this, for painting and for the mouse.
 */
#include "ide/panes/text_painter.h"

#include "ide/panes/pane_fonts.h"
#include "platform/windows/look.h"
#include "runtime/settings/settings.h"
#include "runtime/text/unicode.h"

namespace zalvor {

namespace {

constexpr int whole = 256; // colours are mixed in parts of it

struct painter_settings {
    int pendent = cfg_get_int("Editor\\PendDim", 192);
    int suspended = cfg_get_int("Editor\\SuspDim", 224);
    int match = cfg_get_int("Editor\\MatchAlpha", 196);
};
const painter_settings& settings() {
    // Read at the first use and then kept, so a later change of these settings has no effect on a
    // running program.
    static const painter_settings read;
    return read;
}

colour mix(colour a, colour b, int parts_of_a) {
    // With 192 parts of 256, 200 over 0 gives 200 * 192 / 256 = 150.
    const auto part = [&](int x, int y) { return (x * parts_of_a + y * (whole - parts_of_a)) / whole; };
    return colour::rgb(part(a.red, b.red), part(a.green, b.green), part(a.blue, b.blue));
}

// All that makes two neighbours look alike.
struct cell_look {
    class_colours colours = {};
    bool underlined = false;
    bool operator==(const cell_look&) const = default;
};

cell_look look_of(const coloured_line& line, const row_look& row, int cell) {
    const bool has_character = cell < int(line.text.size());
    // Without colours of its own, a character also takes the class of the rest of the line.
    const colour_class what = has_character && !line.colours.empty() ? line.colours[std::size_t(cell)] : line.rest;
    const std::uint32_t extra = has_character && !line.attributes.empty() ? line.attributes[std::size_t(cell)] : 0;
    cell_look look{row.colours[what], has_character && what == colour_class::link};
    auto& [ink, ground, style] = look.colours;
    // Code has the ground of its text, unless its class has one of its own.
    if (ground == row.colours[colour_class::background].ground) ground = row.colours[line.rest].ground;
    style |= extra & (text_attribute::bold | text_attribute::italic);
    // Dimmed before the marks below are applied, so that found text and the selection keep their
    // full colours.
    ink = swin_dim_colour(ink, line.dimming);
    ground = swin_dim_colour(ground, line.dimming);
    if (extra & text_attribute::searched) {
        const class_colours& found = row.colours[colour_class::searched];
        ink = found.ink, ground = found.ground; // other inks can't be read on it
    }
    if (extra & text_attribute::matching_bracket)
        ground = mix(ground, os_system_colour(system_colour::highlight), settings().match);
    // Last, so that it wins over search and bracket colours; style and underline remain.
    if (cell >= row.selected.from && cell < row.selected.to) {
        ink = os_system_colour(system_colour::highlight_text);
        ground = os_system_colour(system_colour::highlight);
    }
    return look;
}

bool is_blank(char32_t c) { return c <= U' ' || c == U'\u00A0'; }

// Drawn in a cell of its own it would lie over its neighbour.
bool has_no_width(char32_t c) {
    constexpr char32_t first = 0x300;
    if (c < first) return c < U' ';
    const uc_category what = uc_general_category(c);
    return what == uc_category::Mn || what == uc_category::Me || what == uc_category::Cf;
}

void draw_run(canvas& on, point corner, std::u32string_view text, int cells, const cell_look& look) {
    const extent cell = swin_fonts().cell;
    const rect place = rect::at(corner, {cells * cell.width, cell.height});
    on.fill(place, look.colours.ground);
    // True for an empty text as well, so a run behind the end of the line is only filled. Blank
    // links get no underline here.
    if (std::ranges::all_of(text, is_blank)) return;
    swin_draw_cells(on, corner, text, {swin_fonts().styled(look.colours.style), look.colours.ink});
    if (look.underlined) on.line({place.left, place.bottom - 1}, {place.right, place.bottom - 1}, {look.colours.ink});
}

} // namespace

colour swin_dim_colour(colour undimmed, line_dimming how) {
    if (how == line_dimming::none) return undimmed;
    // The parts are what remains of the colour: 256 would leave it as it is, 0 makes it black.
    return mix(undimmed, colours::black, how == line_dimming::pendent ? settings().pendent : settings().suspended);
}

void swin_draw_cells(canvas& on, point corner, std::u32string_view text, const text_style& style) {
    std::u32string shown(text);
    // Replaced, not removed: each character keeps its cell, and those after it stay in their
    // columns.
    std::ranges::replace_if(shown, has_no_width, U' ');
    on.cells(corner, shown, swin_fonts().cell.width, style);
}

void swin_paint_row(canvas& on, const coloured_line& line, const row_look& row) {
    const std::u32string_view text(line.text);
    int start = 0;
    cell_look look = row.cells > 0 ? look_of(line, row, 0) : cell_look{};
    // Goes one past the last cell to draw the final run. With looks A A B B B, cell 2 draws cells
    // 0 to 1 and cell 5 draws 2 to 4.
    for (int cell = 1; cell <= row.cells; ++cell) {
        const cell_look next = cell < row.cells ? look_of(line, row, cell) : cell_look{};
        if (cell < row.cells && next == look) continue;
        // A run can start behind the text, where `substr` would throw.
        const std::size_t from = std::min(std::size_t(start), text.size());
        draw_run(on, row.corner + point{start * swin_fonts().cell.width, 0},
                 text.substr(from, std::size_t(cell - start)), cell - start, look);
        start = cell;
        look = next;
    }
}

text_range swin_selected_columns(const text_selection& selection, int line, int length) {
    const auto [a, b] = std::minmax(selection.anchor, selection.end);
    if (selection.empty() || line < a.line || line > b.line) return {};
    // A block isn't cut to `length`: it has the same columns on short lines, whichever corner it
    // was begun from.
    if (selection.in_columns) {
        const auto [left, right] = std::minmax(a.column, b.column);
        return {left, right};
    }
    return {line == a.line ? std::min(a.column, length) : 0, line == b.line ? std::min(b.column, length) : length};
}

} // namespace zalvor
