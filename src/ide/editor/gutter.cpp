/*
 * Lays out, paints and serves the columns beside a text: line numbers, numbers within a function,
 * marks, errors and folds. A table holds for each column its width, its painter and what a press
 * does. Width, painting and clicks all walk that table through each_column, so they agree on where
 * a column stands. Which columns show is a set of bits for each kind of text, read from the
 * settings once and written back at each toggle.
 */
#include "ide/editor/gutter.h"

#include "ide/colours/schemes.h"
#include "ide/documents/edit_kinds.h"
#include "ide/documents/look/document_colours.h"
#include "ide/documents/look/document_outline.h"
#include "ide/editor/mark_margin.h"
#include "ide/panes/pane_fonts.h"
#include "ide/panes/text_painter.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"
#include "syntax/keywords.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace zalvor {

namespace {

// The enumerator is the position of the bit: line_numbers = 2 gives 4. Other numbers would change
// the meaning of choices already stored.
unsigned bit(gutter_column column) { return 1u << unsigned(column); }

std::string setting_of(source_kind kind) { return "Editor\\Columns\\" + utf8_from_utf32(ed_kind_row(kind).name); }

// The setting is read at the first request for a kind; later ones get the value in memory. Callers
// may change it through the reference, which stays valid because a map does not move its entries.
unsigned& columns_of(source_kind kind) {
    static std::map<source_kind, unsigned> chosen;
    const auto [at, is_new] = chosen.try_emplace(kind, 0);
    if (is_new) at->second = unsigned(cfg_get_int(setting_of(kind).c_str(), int(ed_kind_row(kind).margins)));
    return at->second;
}

int cells(int count) { return count * swin_fonts().cell.width; }

// As wide as the highest number, in brackets.
int number_width(const document& shown) {
    constexpr int brackets_and_gap = 3;
    // With 1200 lines this is 4 digits and 3 more, 7 cells. The column of function line numbers
    // uses the same width, as a number within a block cannot exceed that of the text.
    return cells(int(std::to_string(shown.text.lines.count()).size()) + brackets_and_gap);
}

void paint_number(canvas& on, rect place, int number) {
    const std::u32string text = U"[" + utf32_digits(number) + U"]";
    const class_colours& look = ide_colours(colours_for::editor)[colour_class::line_number];
    swin_draw_cells(on, place.corner(), text, {swin_fonts().styled(look.style), look.ink});
}

void paint_function_number(canvas& on, rect place, const gutter_line& at) {
    const outline_block* const function =
        oo_outline_innermost_of(at.shown.outline, at.line, {control::definition, control::open_brace});
    // Counts from the first line of the innermost block, which itself shows [0]. Lines outside a
    // block stay empty.
    if (function && function->contains(at.line)) paint_number(on, place, at.line - function->first_line());
}

// Gives the first block that begins at this line and goes on below it, or null. Blocks that end on
// the line where they begin have nothing to fold and are passed over. The binary search needs an
// outline sorted by first lines.
const outline_block* block_beginning_at(const source_outline& outline, int line) {
    const auto begins_earlier = [](const outline_block& block, int at) { return block.first_line() < at; };
    auto block = std::lower_bound(outline.begin(), outline.end(), line, begins_earlier);
    for (; block != outline.end() && block->first_line() == line; ++block)
        if (block->last_line() > line) return &*block;
    return nullptr;
}

// A box with a minus before an open block, with a plus before a folded one.
void paint_fold(canvas& on, rect place, const gutter_line& at) {
    if (!block_beginning_at(at.shown.outline, at.line)) return;
    const pen ink{ide_colours(colours_for::editor)[colour_class::line_number].ink};
    // A cell 8 wide gives a box of 9, with its middle 4 from the left edge.
    const int size = swin_fonts().cell.width | 1; // odd, so that it has a middle
    const point centre = place.centre();
    const rect box = rect::at({centre.x - size / 2, centre.y - size / 2}, {size, size});
    on.rectangle(box, ink, brush::none());
    constexpr int gap = 2;
    const point middle{box.left + size / 2, box.top + size / 2};
    on.line({box.left + gap, middle.y}, {box.right - gap, middle.y}, ink);
    // The upright stroke turns the minus into a plus.
    if (at.shown.text.view.folds.begins_below(at.line))
        on.line({middle.x, box.top + gap}, {middle.x, box.bottom - gap}, ink);
}

void paint_error(canvas& on, rect place, const gutter_line& at) {
    if (!ed_fault_in(at.shown, at.line)) return;
    constexpr int thickness = 2;
    const rect cross = rect::at(place.centre(), {}).grown(swin_fonts().cell.width / 2 - 1);
    const pen red{colour::rgb(220, 0, 0), thickness};
    on.line(cross.corner(), {cross.right, cross.bottom}, red);
    on.line({cross.left, cross.bottom}, {cross.right, cross.top}, red);
}

// A null `press` means that the column ignores clicks.
struct column_row {
    gutter_column column;
    int (*width)(const document&);
    void (*paint)(canvas&, rect place, const gutter_line&);
    void (*press)(window_id pane, document&, const gutter_line&, point);
};

constexpr int fold_cells = 2;
// long_lines and tree have a bit but no row here, so they take no room in the gutter.
const column_row columns[] = {
    // from left to right
    {gutter_column::line_numbers, number_width,
     [](canvas& on, rect place, const gutter_line& at) { paint_number(on, place, at.line); }, nullptr},
    {gutter_column::function_line_numbers, number_width, paint_function_number, nullptr},
    {gutter_column::marks, [](const document&) { return swin_tsm_width(); },
     [](canvas& on, rect place, const gutter_line& at) { swin_tsm_paint(on, place, at.shown, at.line); },
     [](window_id pane, document& shown, const gutter_line& at, point where) {
         swin_tsm_click(pane, at.place, shown, at.line, where);
     }},
    {gutter_column::errors, [](const document&) { return cells(fold_cells); }, paint_error, nullptr},
    {gutter_column::outline, [](const document&) { return cells(fold_cells); }, paint_fold,
     [](window_id, document& shown, const gutter_line& at, point) {
         if (const outline_block* const block = block_beginning_at(at.shown.outline, at.line))
             ed_toggle_fold(shown, block->first_line());
     }},
};

// Visits the columns that show, from left to right, each with its own part of `whole`. Widths of
// 56 and 18 from 0 give 0 to 56 and 56 to 74. A hidden column leaves no gap. The right edge of
// `whole` is not looked at.
template <class Visit> void each_column(const document& shown, rect whole, Visit visit) {
    for (const column_row& row : columns) {
        if (!ed_gutter_column_shown(shown.kind, row.column)) continue;
        const int width = row.width(shown);
        visit(row, rect{whole.left, whole.top, whole.left + width, whole.bottom});
        whole.left += width;
    }
}

} // namespace

bool ed_gutter_column_shown(source_kind kind, gutter_column column) { return columns_of(kind) & bit(column); }

// The choice belongs to the kind, so every open window of that kind is told, and no others.
void ed_toggle_gutter_column(source_kind kind, gutter_column column) {
    columns_of(kind) ^= bit(column);
    cfg_set_string(setting_of(kind), std::to_string(columns_of(kind)));
    for (const auto& one : ed_windows())
        if (one->kind == kind) ed_tell_faces(*one, [](document_face& face) { face.kind_changed(); });
}

int ed_gutter_width(const document& shown) {
    int width = 0;
    // Laid out from 0, the right edge of the last column is the whole width; without columns it
    // stays 0.
    each_column(shown, {}, [&](const column_row&, rect place) { width = place.right; });
    return width;
}

void ed_paint_gutter_line(canvas& on, const gutter_line& at) {
    each_column(at.shown, at.place, [&](const column_row& row, rect place) { row.paint(on, place, at); });
}

std::u32string_view ed_gutter_tooltip_text(document& shown, int line) {
    // Without the errors column there is no cross to explain, so there is no text either.
    if (!ed_gutter_column_shown(shown.kind, gutter_column::errors)) return {};
    const auto fault = ed_fault_in(shown, line);
    return fault ? fault->message : std::u32string_view();
}

void ed_gutter_click(window_id pane, document& shown, const gutter_line& at, const msg::mouse_down& press) {
    const column_row* pressed = nullptr;
    rect place_of_it;
    each_column(shown, at.place, [&](const column_row& row, rect place) {
        if (place.contains(press.at)) pressed = &row, place_of_it = place;
    });
    // The column gets its own place instead of the whole gutter's, because the marks divide theirs
    // further into narrow columns.
    if (pressed && pressed->press) pressed->press(pane, shown, {shown, at.line, place_of_it}, press.at);
}

void ed_paint_long_line_mark(canvas& on, rect row, colour ink) {
    const int size = swin_fonts().cell.width * 2 / 3;
    // A triangle that points right. With a cell 9 wide the size is 6: it is 6 wide and 12 high,
    // and its tip is 6 above the bottom of the row.
    const point tip{row.right - 1, row.bottom - size};
    const point corners[] = {{tip.x - size, tip.y - size}, tip, {tip.x - size, tip.y + size}};
    on.polygon(corners, {ink}, brush{ink});
}

} // namespace zalvor
