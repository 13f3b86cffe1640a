#include "platform/qt/controls/qt_any_edit.h"
#include "platform/qt/drawing/qt_look.h"

#include <QClipboard>
#include <QFocusEvent>
#include <QGuiApplication>
#include <QLineEdit>
#include <QMenu>
#include <QMimeData>
#include <QPlainTextDocumentLayout>
#include <QPlainTextEdit>
#include <QScopeGuard>
#include <QTextBlock>

namespace zalvor::qt {

namespace {

// Qt's would drop the selection with the focus, and when its window is activated. This one asks before it pastes.
class keeping_line final : public QLineEdit {
  public:
    keeping_line(window_id id, QWidget* parent) : QLineEdit(parent), id(id) {}

  private:
    const window_id id;

    bool may_paste(QClipboard::Mode from) const {
        return !tell_parent(id, msg::pasting{id, from_qt(QGuiApplication::clipboard()->text(from))});
    }
    void mouseReleaseEvent(QMouseEvent* release) override {
        if (release->button() != Qt::MiddleButton || may_paste(QClipboard::Selection))
            QLineEdit::mouseReleaseEvent(release);
    }
    void contextMenuEvent(QContextMenuEvent* asked) override {
        QMenu* const offered = createStandardContextMenu();
        for (QAction* const action : offered->actions())
            if (disconnect(action, SIGNAL(triggered()), this, SLOT(paste())))
                connect(action, &QAction::triggered, this, [this] {
                    if (may_paste(QClipboard::Clipboard)) paste();
                });
        offered->setAttribute(Qt::WA_DeleteOnClose);
        offered->popup(asked->globalPos());
    }
    bool event(QEvent* what) override {
        return what->type() == QEvent::WindowActivate ? QWidget::event(what) : QLineEdit::event(what);
    }
    void focusOutEvent(QFocusEvent*) override {
        QFocusEvent harmless(QEvent::FocusOut, Qt::ActiveWindowFocusReason);
        QLineEdit::focusOutEvent(&harmless);
    }
};

class asking_lines final : public never_dragged<QPlainTextEdit> { // before it pastes, or takes a dropped text
  public:
    asking_lines(window_id id, QWidget* parent) : never_dragged(parent), id(id) {}

  private:
    const window_id id;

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
        else if (now.size() <= piece)
            w->setPlainText(now);
        else
            replace(now);
    }

    // Where only a few lines of a long text differ, the others stay as they are. Says whether it is so.
    bool change_lines(const QString& before, const QString& now) {
        const int same = std::ranges::mismatch(before, now).in1 - before.begin();
        const int start = same > 0 ? before.lastIndexOf(u'\n', same - 1) + 1 : 0;
        const auto old_lines = QStringView(before).sliced(start), new_lines = QStringView(now).sliced(start);
        const auto last = std::mismatch(old_lines.rbegin(), old_lines.rend(), new_lines.rbegin(), new_lines.rend());
        const int same_at_end = last.first - old_lines.rbegin();
        const int line_end = before.indexOf(u'\n', before.size() - same_at_end);
        const int kept = line_end < 0 ? 0 : int(before.size()) - line_end;
        const int old_size = old_lines.size() - kept, new_size = new_lines.size() - kept;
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
    }

    void fill(QTextCursor at, const QString& text) {
        QTextDocument& document = *at.document();
        document.setUndoRedoEnabled(false);
        const QScopeGuard at_last([&] { document.setUndoRedoEnabled(true); });
        for (int from = 0, to; from < text.size(); from = to) {
            const int line_end = text.indexOf(u'\n', from + piece) + 1;
            to = line_end > 0 ? line_end : int(text.size());
            QTextBlock line = at.block();
            at.beginEditBlock(); // or Qt would place the cursor, and for that look through all lines
            at.insertText(text.sliced(from, to - from));
            at.endEditBlock();
            if (text.size() <= piece) continue;
            for (; line.isValid(); line = line.next()) line.layout(); // or all are made at once at the next resize
            if (while_filling) while_filling();
        }
    }
};

class line_edit final : public any_edit<QLineEdit> {
  public:
    line_edit(window_id id, QWidget* parent, bool in_combo) : any_edit(id, new keeping_line(id, parent)) {
        tells_our_changes = !in_combo;
        w->setMaxLength(INT32_MAX);
        w->setAcceptDrops(false);
        QObject::connect(w, &QLineEdit::textEdited, w, [this] { user_changed(); });
    }

    void set_border(border edge) override { w->setFrame(edge != border::none); }

    void set_options(const edit_options& options) override {
        chosen = options;
        note_length();
        w->setReadOnly(options.read_only);
        w->setPlaceholderText(to_qt(options.cue));
        w->setAlignment(to_qt(options.across) | Qt::AlignVCenter);
        w->setClearButtonEnabled(options.clear_button);
        w->setProperty(password_property, int(options.password));
        QEvent restyled(QEvent::StyleChange); // it asks for the character only then
        static_cast<QObject*>(w)->event(&restyled);
        w->setEchoMode(options.password ? QLineEdit::Password : QLineEdit::Normal);
    }

    text_range selection() const override {
        const bool any = w->hasSelectedText();
        return {position_of(text(), any ? w->selectionStart() : w->cursorPosition()),
                position_of(text(), any ? w->selectionEnd() : w->cursorPosition())};
    }
    void select(text_range range) override {
        const int from = units_before(text(), range.from), to = units_before(text(), range.to);
        from == to ? w->setCursorPosition(to) : w->setSelection(from, to - from);
    }
    bool can_undo() const override { return w->isUndoAvailable(); }
    int position_at(point at) const override { return position_of(text(), w->cursorPositionAt(to_qt(at))); }
    rect caret_rect() const override { return from_qt(w->inputMethodQuery(Qt::ImCursorRectangle).toRect()); }

  private:
    QString text() const override { return w->text(); }
    void insert(const QString& more) override { w->insert(more); }
    void put_text(const QString& now) override {
        w->setText(now);
        w->setCursorPosition(0);
    }
};

} // namespace

std::unique_ptr<qt_control> make_line_edit(window_id id, QWidget* parent) {
    return std::make_unique<line_edit>(id, parent, false);
}
std::unique_ptr<qt_control> make_combo_field(window_id id, QWidget* parent) {
    return std::make_unique<line_edit>(id, parent, true);
}
std::unique_ptr<qt_control> make_text_edit(window_id id, QWidget* parent) {
    return std::make_unique<text_edit>(id, parent);
}

} // namespace zalvor::qt
