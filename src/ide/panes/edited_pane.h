// A text that can be edited, as a pane shows it. Log and editor build on this; they add colours, and what keys do.
#pragma once

#include "ide/panes/text_pane.h"
#include "session/text/text_edit.h"

namespace zalvor {

// Holds a reference to the text and no copy, so the text must outlive it. Cursor, selection and
// scroll position are read from that text, and two sources on the same text therefore share them.
// Its address is registered from construction to destruction.
class edited_source : public pane_source {
  public:
    explicit edited_source(edited_text& shown);
    ~edited_source() override;

    coloured_line row(int in_view, text_range columns) override;
    int lines() const override { return text.lines.count(); }
    int line_at(int row) const override { return text.view.line_at(row); }
    int row_of(int line) const override { return text.view.row_of(line); }
    int left_column() const override { return text.view.left; }
    text_reach reach(direction along) const override;
    text_place cursor() const override { return text.cursor; }
    // Follows the insert habit that ed_habits keeps for all texts, not a state of this one.
    caret_shape shape() const override { return ed_habits.inserts ? caret_shape::bar : caret_shape::underline; }
    text_selection selection() const override { return text.selection; }
    std::u32string selected_text() const override { return ed_selected_text(text); }
    completion_offer complete(std::uint32_t how) override;
    std::u32string_view text_of(int line) const override { return text.lines.text(line); }
    std::optional<value_tip> value_at(text_place at) override {
        return sess_vtip_remote(text_of(at.line), std::size_t(at.column), scrolled_tip);
    }

    void paste(std::u32string_view pasted) override { ed_paste(text, pasted); }
    void click(text_place at, int clicks) override;
    void select(const text_selection& wanted) override { ed_select(text, wanted); }
    void drop_selection(text_place at, bool copies) override;
    void scroll(direction along, scroll_action action, int proposed) override;
    void fitted(cell_count fit) override;

    // One entry for each line that the selection touches, with only its selected columns, and
    // coloured like the rows on screen.
    std::vector<coloured_line> selected_lines() const;
    // Compares addresses, so another text with equal contents doesn't count.
    bool shows(const edited_text& wanted) const { return &text == &wanted; }

  protected:
    edited_text& text;

    // The kinds of names offered without being asked for. complete adds the caller's flags to
    // these, so an override changes the basis but can't take away what the caller asks for.
    virtual std::uint32_t completes() const { return completing::names | completing::in_function; }

    // The colours of these columns, which `shown` has the text of already.
    virtual void colour_line(int /*line*/, text_range /*columns*/, coloured_line& /*shown*/) const {}

  private:
    // Used for rows on screen and for copied lines alike, which keeps their colours the same.
    coloured_line part_of(int line, text_range columns) const;
};

} // namespace zalvor
