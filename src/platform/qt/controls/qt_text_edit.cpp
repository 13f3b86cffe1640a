// Qt takes time and room for each paragraph. So in a long text lines share them, parted by QChar::LineSeparator, until
// the user changes one: then those around it are paragraphs of their own.
#include "platform/qt/controls/qt_any_edit.h"

#include <QKeyEvent>
#include <QMenu>
#include <QMimeData>
#include <QPlainTextDocumentLayout>
#include <QPlainTextEdit>
#include <QScopeGuard>
#include <QScrollBar>
#include <QTextBlock>

namespace zalvor::qt {

namespace {

// Each paragraph is laid out from one side, by its letters.
bool may_run_left(QStringView line) {
    constexpr QChar hebrew = u'\u0590', first_of_1024 = u'\xDC00';
    return std::ranges::any_of(line, [=](QChar unit) {
        if (unit < hebrew) return false;
        const char32_t letter = unit.isHighSurrogate() ? QChar::surrogateToUcs4(unit, first_of_1024) : unit.unicode();
        return QChar::direction(letter) == QChar::DirR || QChar::direction(letter) == QChar::DirAL;
    });
}

QString with_shared_paragraphs(QString text) {
    constexpr int most_lines = 64, most_units = 1 << 13; // both are laid out anew at each key
    int lines = 0, paragraph = 0;
    bool stands_alone = true;
    for (int start = 0, end; start < text.size(); start = end + 1) {
        end = text.indexOf(u'\n', start);
        if (end < 0) end = text.size();
        const bool stood_alone =
            std::exchange(stands_alone, may_run_left(QStringView(text).sliced(start, end - start)));
        if (stood_alone || stands_alone || ++lines > most_lines || end - paragraph > most_units) {
            lines = 1;
            paragraph = start;
        } else {
            text[start - 1] = QChar::LineSeparator;
        }
    }
    return text;
}

class asking_lines final : public never_dragged<QPlainTextEdit> { // before it pastes, or takes a dropped text
  public:
    asking_lines(window_id id, QWidget* parent) : never_dragged(parent), id(id) {
        connect(this, &QPlainTextEdit::undoAvailable, this, &asking_lines::forget_lost_partings);
        connect(this, &QPlainTextEdit::redoAvailable, this, &asking_lines::forget_lost_partings);
    }

    bool lines_share_paragraphs = false;

    void share_paragraphs() {
        lines_share_paragraphs = true;
        partings.clear();
        while_sized = {};
        count_lines();
    }

    // Together with the partings of lines on the way, which the user knows nothing of.
    void undo() {
        const QTextCursor top = start_of_view();
        while (follows_parting()) {
            const QSignalBlocker quiet(this);
            QPlainTextEdit::undo();
        }
        QPlainTextEdit::undo();
        show_caret_from(top);
    }
    void redo() {
        const QTextCursor top = start_of_view();
        QPlainTextEdit::redo();
        while (follows_parting() && document()->isRedoAvailable()) QPlainTextEdit::redo();
        show_caret_from(top);
    }

    // Qt takes a paragraph for one line until it has laid it out, and forgets what it knew with each new width.
    void count_lines() {
        for (QTextBlock at = document()->begin(); at.isValid(); at = at.next())
            at.setLineCount(std::max(at.lineCount(), int(at.text().count(QChar::LineSeparator)) + 1));
        QAbstractTextDocumentLayout& layout = *document()->documentLayout();
        layout.documentSizeChanged(layout.documentSize()); // the scroll bars follow
    }

  private:
    const window_id id;
    // When lines part, that is a step of its own for Qt's undo. For each: how many steps could be undone just after it.
    std::vector<int> partings;
    // A window is sized many times in a row, and its lines break elsewhere each time. What was at the top of the view
    // before the first time stays there, until the user scrolls.
    struct {
        QTextCursor top;
        int shown_at = -1; // where the scroll bar was left
    } while_sized;

    bool follows_parting() const { return std::ranges::count(partings, document()->availableUndoSteps()) > 0; }
    void forget_partings_to_redo() {
        std::erase_if(partings, [&](int steps) { return steps > document()->availableUndoSteps(); });
    }
    void forget_lost_partings() {
        if (!document()->isRedoAvailable()) forget_partings_to_redo();
    }

    void part_lines(const QTextBlock& shared) {
        const QString text = shared.text();
        if (!lines_share_paragraphs || !text.contains(QChar::LineSeparator)) return;
        const QSignalBlocker quiet(this);
        const QTextCursor top = start_of_view();
        forget_partings_to_redo();
        const bool can_undo = document()->isUndoAvailable();
        if (!can_undo) document()->setUndoRedoEnabled(false);
        QTextCursor at(shared);
        at.beginEditBlock();
        for (int i = text.size(); i > 0 && (i = text.lastIndexOf(QChar::LineSeparator, i - 1)) >= 0;) {
            at.setPosition(shared.position() + i + 1); // behind the old one, so that no cursor moves
            at.insertBlock();
            at.setPosition(shared.position() + i);
            at.deleteChar();
        }
        at.endEditBlock();
        can_undo ? partings.push_back(document()->availableUndoSteps()) : document()->setUndoRedoEnabled(true);
        scroll_to(top);
    }

    // Qt knows the first line in view by the number of its paragraph, which changes when lines part or join.
    QTextCursor start_of_view() const {
        QTextCursor start(firstVisibleBlock());
        const int line = verticalScrollBar()->value() - start.block().firstLineNumber();
        const QTextLayout& lines = *start.block().layout();
        if (line > 0 && line < lines.lineCount()) start.setPosition(start.position() + lines.lineAt(line).textStart());
        return start;
    }
    void scroll_to(const QTextCursor& start) {
        const QTextBlock block = start.block();
        document()->documentLayout()->blockBoundingRect(block); // lays it out
        const QTextLine line = block.layout()->lineForTextPosition(start.positionInBlock());
        verticalScrollBar()->setValue(block.firstLineNumber() + (line.isValid() ? line.lineNumber() : 0));
        scrollContentsBy(0, 0); // also where the number of the line is the same
    }
    void show_caret_from(const QTextCursor& top) {
        if (!lines_share_paragraphs) return;
        scroll_to(top);
        ensureCursorVisible();
    }

    static std::pair<int, int> ends_of_line(const QTextCursor& caret) {
        const QString lines = caret.block().text() + QChar::LineSeparator;
        const int at = caret.positionInBlock(), paragraph = caret.block().position();
        return {paragraph + int(QStringView(lines).first(at).lastIndexOf(QChar::LineSeparator)) + 1,
                paragraph + int(lines.indexOf(QChar::LineSeparator, at))};
    }

    // By words the caret stops at both ends of a line, where Qt would only see blanks of the paragraph.
    bool stops_at_line_end(const QKeyEvent& press) {
        using C = QTextCursor;
        constexpr std::tuple<QKeySequence::StandardKey, C::MoveOperation, C::MoveMode> moves[] = {
            {QKeySequence::MoveToNextWord, C::NextWord, C::MoveAnchor},
            {QKeySequence::SelectNextWord, C::NextWord, C::KeepAnchor},
            {QKeySequence::MoveToPreviousWord, C::PreviousWord, C::MoveAnchor},
            {QKeySequence::SelectPreviousWord, C::PreviousWord, C::KeepAnchor}};
        const auto* const move =
            std::ranges::find_if(moves, [&](auto& any) { return press.matches(std::get<0>(any)); });
        if (!lines_share_paragraphs || move == std::end(moves)) return false;
        const auto [keys, way, mode] = *move;
        C caret = textCursor();
        const auto [line_start, line_end] = ends_of_line(caret);
        const int from = caret.position();
        caret.movePosition(way, mode);
        const int to = caret.position();
        const int stop = std::clamp(to, std::min(line_start, from - 1), std::max(line_end, from + 1));
        if (stop == to) return false;
        caret.setPosition(stop, mode);
        setTextCursor(caret);
        return true;
    }

    void keyPressEvent(QKeyEvent* press) override {
        if (!isReadOnly() && press->matches(QKeySequence::Undo)) return undo();
        if (!isReadOnly() && press->matches(QKeySequence::Redo)) return redo();
        const bool erases_back = press->key() == Qt::Key_Backspace && !textCursor().atStart();
        const bool changes_text = erases_back || press->matches(QKeySequence::DeleteEndOfLine) || press->text() >= u" ";
        if (changes_text && !isReadOnly()) part_lines(textCursor().block());
        if (!stops_at_line_end(*press)) never_dragged::keyPressEvent(press);
    }
    void inputMethodEvent(QInputMethodEvent* typed) override {
        if (!isReadOnly()) part_lines(textCursor().block());
        never_dragged::inputMethodEvent(typed);
    }
    void mousePressEvent(QMouseEvent* press) override {
        never_dragged::mousePressEvent(press);
        QTextCursor selected = textCursor();
        const bool is_third_click =
            press->button() == Qt::LeftButton && !(press->modifiers() & Qt::ShiftModifier) && selected.hasSelection();
        if (!lines_share_paragraphs || !is_third_click) return;
        const auto [start, end] = ends_of_line(cursorForPosition(press->pos()));
        const int behind = std::min(end + 1, selected.selectionEnd());
        selected.setPosition(start);
        selected.setPosition(behind, QTextCursor::KeepAnchor);
        setTextCursor(selected);
    }
    void mouseDoubleClickEvent(QMouseEvent* press) override { // a third click selects a paragraph
        if (!document()->isRedoAvailable()) part_lines(cursorForPosition(press->pos()).block());
        never_dragged::mouseDoubleClickEvent(press);
    }
    void contextMenuEvent(QContextMenuEvent* asked) override {
        QMenu* const offered = createStandardContextMenu();
        const auto lead = [&](const char* name, void (asking_lines::*to)()) {
            if (QAction* const action = offered->findChild<QAction*>(name)) {
                disconnect(action, &QAction::triggered, nullptr, nullptr);
                connect(action, &QAction::triggered, this, to);
            }
        };
        lead("edit-undo", &asking_lines::undo);
        lead("edit-redo", &asking_lines::redo);
        offered->setAttribute(Qt::WA_DeleteOnClose);
        offered->popup(asked->globalPos());
    }
    void resizeEvent(QResizeEvent* resized) override {
        const bool has_scrolled = verticalScrollBar()->value() != while_sized.shown_at;
        if (lines_share_paragraphs && has_scrolled) while_sized.top = start_of_view();
        never_dragged::resizeEvent(resized);
        if (!lines_share_paragraphs || resized->size().width() == resized->oldSize().width()) return;
        count_lines();
        scroll_to(while_sized.top);
        while_sized.shown_at = verticalScrollBar()->value();
    }
    void insertFromMimeData(const QMimeData* source) override {
        const QString text = source->text();
        if (!tell_parent(id, msg::pasting{id, from_qt(text)})) insertPlainText(text);
    }
};

class text_edit final : public lines_edit<asking_lines> {
  public:
    text_edit(window_id id, QWidget* parent) : lines_edit(id, new asking_lines(id, parent)) {}

  private:
    static constexpr int piece = 1 << 18; // of a long text, in Qt's units

    void put_text(const QString& now) override {
        const QString before = text();
        if (!before.isEmpty() && now.startsWith(before))
            append(now.sliced(before.size()));
        else if (before.size() > piece && change_lines(before, now))
            return;
        else if (now.size() > piece)
            replace(now);
        else {
            w->setPlainText(now);
            w->lines_share_paragraphs = false;
        }
    }

    // Where only a few lines of a long text differ, the others stay as they are. Says whether it is so.
    bool change_lines(const QString& before, const QString& now) {
        const auto [start, old_size, new_size] = changed_lines(before, now);
        if (std::max(old_size, new_size) > piece) return false;
        QTextCursor changed(w->document());
        changed.setPosition(start);
        changed.setPosition(start + old_size, QTextCursor::KeepAnchor);
        if (new_size == 0) changed.removeSelectedText();
        fill(changed, now.sliced(start, new_size));
        w->setTextCursor(QTextCursor(w->document()));
        return true;
    }

    // Lines that a program adds to a long text need not lay out the others again.
    void append(const QString& more) {
        QTextCursor end(w->document());
        end.movePosition(QTextCursor::End);
        const int start = end.position();
        try {
            fill(end, more);
        } catch (...) {
            end.setPosition(start, QTextCursor::KeepAnchor);
            end.removeSelectedText();
            throw;
        }
        if (more.size() > piece) w->share_paragraphs();
        w->setTextCursor(QTextCursor(w->document()));
    }

    // The old text shows until the new one is complete.
    void replace(const QString& now) {
        const QTextDocument& old = *w->document();
        auto fresh = std::make_unique<QTextDocument>();
        fresh->setDocumentLayout(new QPlainTextDocumentLayout(fresh.get()));
        fresh->setDefaultFont(old.defaultFont());
        fresh->setDocumentMargin(old.documentMargin());
        fresh->setDefaultTextOption(old.defaultTextOption());
        fill(QTextCursor(fresh.get()), now);
        fresh->setParent(old.parent()); // which so deletes the old one
        w->setDocument(fresh.release());
        w->share_paragraphs();
    }

    void fill(QTextCursor at, const QString& text) {
        QTextDocument& document = *at.document();
        document.setUndoRedoEnabled(false);
        const QScopeGuard at_last([&] { document.setUndoRedoEnabled(true); });
        const bool is_long = text.size() > piece;
        for (int from = 0, to; from < text.size(); from = to) {
            const int line_end = text.indexOf(u'\n', from + piece) + 1;
            to = line_end > 0 ? line_end : int(text.size());
            const QString lines = text.sliced(from, to - from);
            at.beginEditBlock(); // or Qt would place the cursor, and for that look through all lines
            at.insertText(is_long ? with_shared_paragraphs(lines) : lines);
            at.endEditBlock();
            if (is_long && while_filling) while_filling();
        }
    }
};

} // namespace

std::unique_ptr<qt_control> make_text_edit(window_id id, QWidget* parent) {
    return std::make_unique<text_edit>(id, parent);
}

} // namespace zalvor::qt
