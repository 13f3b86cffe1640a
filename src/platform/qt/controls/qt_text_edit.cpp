// Qt takes time and room for each paragraph. So in a long text lines share them, parted by QChar::LineSeparator, until
// the user changes one: then those around it are paragraphs of their own.
#include "platform/qt/controls/qt_any_edit.h"

#include <QKeyEvent>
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
    asking_lines(window_id id, QWidget* parent) : never_dragged(parent), id(id) {}

    bool lines_share_paragraphs = false;

    // Qt takes a paragraph for one line until it has laid it out, and forgets what it knew with each new width.
    void count_lines() {
        for (QTextBlock at = document()->begin(); at.isValid(); at = at.next())
            at.setLineCount(std::max(at.lineCount(), int(at.text().count(QChar::LineSeparator)) + 1));
        QAbstractTextDocumentLayout& layout = *document()->documentLayout();
        layout.documentSizeChanged(layout.documentSize()); // the scroll bars follow
    }

  private:
    const window_id id;

    void part_lines(const QTextBlock& shared) {
        const QString text = shared.text();
        if (!lines_share_paragraphs || !text.contains(QChar::LineSeparator)) return;
        const QSignalBlocker quiet(this);
        const bool joins_undo = document()->isUndoAvailable();
        if (!joins_undo) document()->setUndoRedoEnabled(false);
        QTextCursor at(shared);
        joins_undo ? at.joinPreviousEditBlock() : at.beginEditBlock();
        for (int i = text.size(); i > 0 && (i = text.lastIndexOf(QChar::LineSeparator, i - 1)) >= 0;) {
            at.setPosition(shared.position() + i + 1); // behind the old one, so that no cursor moves
            at.insertBlock();
            at.setPosition(shared.position() + i);
            at.deleteChar();
        }
        at.endEditBlock();
        if (!joins_undo) document()->setUndoRedoEnabled(true);
    }

    void keyPressEvent(QKeyEvent* press) override {
        const bool changes_text = press->matches(QKeySequence::DeleteEndOfLine) || press->text() >= u" ";
        if (changes_text && !isReadOnly()) part_lines(textCursor().block());
        never_dragged::keyPressEvent(press);
    }
    void inputMethodEvent(QInputMethodEvent* typed) override {
        if (!isReadOnly()) part_lines(textCursor().block());
        never_dragged::inputMethodEvent(typed);
    }
    void mouseDoubleClickEvent(QMouseEvent* press) override { // a third click selects a paragraph
        if (!document()->isRedoAvailable()) part_lines(cursorForPosition(press->pos()).block());
        never_dragged::mouseDoubleClickEvent(press);
    }
    void resizeEvent(QResizeEvent* resized) override {
        const QTextBlock top = firstVisibleBlock();
        const int line = verticalScrollBar()->value() - top.firstLineNumber();
        never_dragged::resizeEvent(resized);
        if (!lines_share_paragraphs || resized->size().width() == resized->oldSize().width()) return;
        count_lines();
        verticalScrollBar()->setValue(top.firstLineNumber() + line);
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
        if (more.size() > piece) {
            w->lines_share_paragraphs = true;
            w->count_lines();
        }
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
        w->lines_share_paragraphs = true;
        w->count_lines();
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
