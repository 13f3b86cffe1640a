/*
 * Presents the text of a pane to a screen reader as one run of characters, in which a line end
 * counts as one. Requests are answered from the live text by converting places in that run to
 * lines and columns and back; a selection that the reader asks for goes to the pane's source. Both
 * the reader's object and the procedure keep a reference to the text, which must outlive them.
 */
#include "ide/panes/spoken_pane.h"

#include "ide/panes/text_pane.h"

namespace zalvor {

namespace {

class read_pane final : public spoken_text {
    const window_id pane_;
    const edited_text& text_;
    const spoken_kind kind_;

  public:
    read_pane(window_id pane, const edited_text& text, spoken_kind kind) : pane_(pane), text_(text), kind_(kind) {}

    spoken_kind kind() const override { return kind_; }
    int length() const override { return text_.lines.characters(); }

    std::u32string part(text_range places) const override {
        // Places outside are cut: of 10 characters, 8 to 20 gives the last 2. This also ends the
        // loop below, as no more is wanted than the lines hold.
        const int first = std::clamp(places.from, 0, length());
        const text_place from = text_.lines.place_behind(first);
        const auto wanted = std::size_t(std::clamp(places.to, first, length()) - first);
        std::u32string found = text_.lines.text(from.line).substr(std::size_t(from.column));
        for (int line = from.line + 1; found.size() < wanted; ++line) found += U'\n' + text_.lines.text(line);
        found.resize(wanted);
        return found;
    }

    text_range line_around(int place) const override {
        const int line = text_.lines.place_behind(place).line;
        const int start = text_.lines.characters_before({line, 0});
        // One more for the line end, which the last line doesn't have.
        return {start, std::min(start + text_.lines.length(line) + 1, length())};
    }

    int caret() const override { return text_.lines.characters_before(text_.cursor); }
    text_range selection() const override {
        if (text_.selection.empty()) return {};
        return {text_.lines.characters_before(text_.selection.from()),
                text_.lines.characters_before(text_.selection.to())};
    }
    rect cell(int place) const override { return pane_cell_rect(pane_, text_.lines.place_behind(place)); }
    int place_at(point in_client) const override {
        return text_.lines.characters_before(pane_cell_at(pane_, in_client));
    }
};

void select_for_reader(pane_source& source, text_place from, text_place to) {
    // An empty range only places the cursor.
    from == to ? source.click(from, 1) : source.select({from, to});
}

} // namespace

void pane_let_be_read(window_id pane, const edited_text& text, spoken_kind kind) {
    os_set_spoken_text(pane, std::make_shared<read_pane>(pane, text, kind));
    os_push_procedure(pane, [&text](message& m) {
        return m.handle([&](msg::selection_asked& it) {
            // The pane must have a source by then, as it is used without a test.
            select_for_reader(*pane_source_of(m.to), text.lines.place_behind(it.wanted.from),
                              text.lines.place_behind(it.wanted.to));
        });
    });
}

} // namespace zalvor
