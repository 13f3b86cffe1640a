/*
 * Connects an editable text to the pane that shows it, translating between rows in view and lines
 * of the text, some of which may be folded away. Edits and scrolling go through the ed_ functions,
 * which work on the shared text. Live sources are listed here, so that copying from a text can
 * find one that shows it and take over its colours.
 */
#include "ide/panes/edited_pane.h"

#include "ide/panes/copied_code.h"

namespace zalvor {

namespace {

// Never destroyed, so that a source which goes away while the program exits can still remove
// itself.
std::vector<const edited_source*>& sources = *new std::vector<const edited_source*>;

// The first source that shows this very text supplies the colours; without one the result is
// empty.
std::string selection_as_html(const edited_text& text) {
    const auto shown = std::ranges::find_if(sources, [&](const edited_source* one) { return one->shows(text); });
    return shown == sources.end() ? "" : pock_clipboard_html((*shown)->selected_lines(), (*shown)->colours());
}

} // namespace

edited_source::edited_source(edited_text& shown) : text(shown) {
    sources.push_back(this);
    ed_selection_as_html = selection_as_html;
}
edited_source::~edited_source() { std::erase(sources, this); }

// Columns may reach past the end of the line: the text is cut to what is there, or left empty.
// colour_line is called even then, so it must go by the text it gets.
coloured_line edited_source::part_of(int line, text_range columns) const {
    coloured_line part;
    const std::u32string& whole = text.lines.text(line);
    if (columns.from < int(whole.size()))
        part.text = whole.substr(std::size_t(columns.from), std::size_t(columns.to - columns.from));
    colour_line(line, columns, part);
    return part;
}

coloured_line edited_source::row(int in_view, text_range columns) {
    const int line = line_at(in_view);
    return line < 0 || line >= lines() ? coloured_line{} : part_of(line, columns);
}

std::vector<coloured_line> edited_source::selected_lines() const {
    // The end is held to the last line, as the loop reads the text of each line up to it.
    const int first = text.selection.from().line, last = std::min(text.selection.to().line, text.last_line());
    std::vector<coloured_line> selected;
    selected.reserve(std::size_t(last - first + 1));
    for (int line = first; line <= last; ++line) selected.push_back(part_of(line, ed_selected_columns(text, line)));
    return selected;
}

// Vertical values count shown lines only: with 100 lines, 10 of them folded away, there are 90 to
// scroll through.
text_reach edited_source::reach(direction along) const {
    if (along == direction::horizontal) return {text.view.left, text.lines.widest() + 1}; // the cursor behind the end
    return {text.view.folds.shown_before(text.view.top), text.view.folds.shown_before(lines())};
}

// While something is selected no names are offered.
completion_offer edited_source::complete(std::uint32_t how) {
    if (!text.selection.empty()) return {};
    return sess_ac_query(text.lines.text(text.cursor.line), std::size_t(text.cursor.column), completes() | how);
}

void edited_source::click(text_place at, int) {
    ed_select_nothing(text);
    ed_set_cursor(text, at);
}

void edited_source::drop_selection(text_place at, bool copies) {
    ed_move_text(text, at, ed_selected_text(text), !copies);
}

// `proposed` counts shown lines or columns. With 90 lines and 20 rows it is held to 0 to 70, and
// to 0 when everything fits.
void edited_source::scroll(direction along, scroll_action action, int proposed) {
    const int all = reach(along).all;
    const bool is_vertical = along == direction::vertical;
    const int most = std::max(0, all - (is_vertical ? text.view.rows : text.view.columns));
    if (action == scroll_action::to_start) proposed = 0;
    if (action == scroll_action::to_end) proposed = most;
    proposed = std::clamp(proposed, 0, most);
    if (is_vertical)
        ed_scroll_to(text, text.view.folds.shown_line(proposed), text.view.left);
    else
        ed_scroll_to(text, text.view.top, proposed);
}

void edited_source::fitted(cell_count fit) {
    // Stored first, because scroll works out its limit from the new size.
    text.view.rows = fit.rows;
    text.view.columns = fit.columns;
    const text_reach down = reach(direction::vertical);
    // For example, 90 lines scrolled to 70 in 20 rows: when 30 rows fit, 70 + 30 exceeds 90, and
    // scroll moves the top back to 60.
    if (down.first > 0 && down.first + fit.rows > down.all) // more fits now: no room is left below the text
        scroll(direction::vertical, scroll_action::thumb_set, down.first);
}

} // namespace zalvor
