#include "ide/panes/edited_pane.h"

namespace zalvor {

coloured_line edited_source::row(int in_view, text_range columns) {
    coloured_line shown;
    const int line = line_at(in_view);
    if (line < 0 || line >= lines()) return shown;
    const std::u32string& whole = text.lines.text(line);
    if (columns.from < int(whole.size()))
        shown.text = whole.substr(std::size_t(columns.from), std::size_t(columns.to - columns.from));
    colour_line(line, columns, shown);
    return shown;
}

text_reach edited_source::reach(direction along) const {
    if (along == direction::horizontal) return {text.view.left, text.lines.widest() + 1}; // the cursor behind the end
    return {text.view.folds.shown_before(text.view.top), text.view.folds.shown_before(lines())};
}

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

void edited_source::scroll(direction along, scroll_action action, int proposed) {
    const int all = reach(along).all;
    const bool up = along == direction::vertical;
    const int most = std::max(0, all - (up ? text.view.rows : text.view.columns));
    if (action == scroll_action::to_start) proposed = 0;
    if (action == scroll_action::to_end) proposed = most;
    proposed = std::clamp(proposed, 0, most);
    if (up)
        ed_scroll_to(text, text.view.folds.shown_line(proposed), text.view.left);
    else
        ed_scroll_to(text, text.view.top, proposed);
}

void edited_source::fitted(cell_count fit) {
    text.view.rows = fit.rows;
    text.view.columns = fit.columns;
    const text_reach down = reach(direction::vertical);
    if (down.first > 0 && down.first + fit.rows > down.all) // more fits now: no room is left below the text
        scroll(direction::vertical, scroll_action::thumb_set, down.first);
}

} // namespace zalvor
