/*
 * Makes the single-line edit, both as a control of its own and as the field of a combo. The inner
 * widget changes how QLineEdit treats focus, pasting and passwords, and the control around it
 * translates options, positions and text between the program and Qt. Text put in by typing,
 * pasting or the program goes in while a secrecy object lives, so a password isn't read aloud.
 * Pasting by mouse or menu first asks the parent, then joins several lines into one, and only then
 * falls back on Qt.
 */
#include "platform/qt/controls/qt_any_edit.h"
#include "platform/qt/drawing/qt_look.h"
#include "platform/windows/desktop/clipboard.h"

#include <QAccessible>
#include <QClipboard>
#include <QFocusEvent>
#include <QGuiApplication>
#include <QLineEdit>
#include <QMenu>

namespace zalvor::qt {

namespace {

// While it lives no screen reader is told what comes into the field, if that is a password. Qt would tell each letter.
class secrecy {
    const bool is_needed_;
    QAccessible::UpdateHandler before_ = nullptr;

  public:
    // The need is settled once, so a change of echo mode in between can't leave the handler
    // replaced. Nested ones work too, as each puts back what it found.
    explicit secrecy(const QLineEdit& field) : is_needed_(field.echoMode() != QLineEdit::Normal) {
        if (is_needed_) before_ = QAccessible::installUpdateHandler([](QAccessibleEvent*) {});
    }
    secrecy(const secrecy&) = delete;
    ~secrecy() {
        if (is_needed_) QAccessible::installUpdateHandler(before_);
    }
};

// Qt's would drop the selection with the focus, and when its window is activated. This one asks before it pastes.
class keeping_line final : public QLineEdit {
  public:
    keeping_line(window_id id, QWidget* parent) : QLineEdit(parent), id(id) {}

  private:
    const window_id id;

    static std::u32string text_on(QClipboard::Mode board) { return from_qt(QGuiApplication::clipboard()->text(board)); }
    bool may_paste(QClipboard::Mode from) const {
        // If the parent answers true, it has dealt with the paste and nothing more is inserted.
        return !tell_parent(id, msg::pasting{id, os_in_one_line(text_on(from))});
    }
    bool pastes_lines(QClipboard::Mode from) { // as one, where Qt would put the line ends in; false: there are none
        const std::u32string text = text_on(from), line = os_in_one_line(text);
        const secrecy pasted(*this);
        if (text != line && !isReadOnly()) insert(to_qt(line));
        // Also true for a read-only field, which gets nothing, so that the caller doesn't go on to
        // Qt's own paste.
        return text != line;
    }
    void mouseReleaseEvent(QMouseEvent* release) override {
        const bool pastes = release->button() == Qt::MiddleButton;
        // The middle button pastes the selection, not the clipboard. The parent is asked first, so
        // a refused paste never reaches pastes_lines.
        if (pastes && (!may_paste(QClipboard::Selection) || pastes_lines(QClipboard::Selection))) return;
        const secrecy pasted(*this);
        QLineEdit::mouseReleaseEvent(release);
    }
    void contextMenuEvent(QContextMenuEvent* asked) override {
        QMenu* const offered = createStandardContextMenu();
        // Only the action that was connected to paste() can be disconnected from it, which finds
        // the right one without looking at its name. It then gets our own steps instead.
        for (QAction* const action : offered->actions())
            if (disconnect(action, SIGNAL(triggered()), this, SLOT(paste())))
                connect(action, &QAction::triggered, this, [this] {
                    if (!may_paste(QClipboard::Clipboard) || pastes_lines(QClipboard::Clipboard)) return;
                    const secrecy pasted(*this);
                    paste();
                });
        // popup() returns at once, so the menu has to delete itself when it closes.
        offered->setAttribute(Qt::WA_DeleteOnClose);
        offered->popup(asked->globalPos());
    }
    bool event(QEvent* what) override {
        if (what->type() == QEvent::WindowActivate) return QWidget::event(what);
        // Only keys and input methods bring in typed text; the rest needs no secrecy.
        if (what->type() != QEvent::KeyPress && what->type() != QEvent::InputMethod) return QLineEdit::event(what);
        const bool pastes =
            what->type() == QEvent::KeyPress && static_cast<QKeyEvent*>(what)->matches(QKeySequence::Paste);
        if (pastes && pastes_lines(QClipboard::Clipboard)) return true;
        const secrecy typed(*this);
        return QLineEdit::event(what);
    }
    void focusOutEvent(QFocusEvent* lost) override {
        // The modified mark tells a combo whether typing has begun, so opening its list, which
        // takes the focus as a popup, must not clear it.
        if (lost->reason() != Qt::PopupFocusReason) setModified(false);
        // QLineEdit keeps its selection when the focus goes for this reason, so it is given this
        // one whatever the real reason was.
        QFocusEvent harmless(QEvent::FocusOut, Qt::ActiveWindowFocusReason);
        QLineEdit::focusOutEvent(&harmless);
    }
};

class line_edit final : public any_edit<QLineEdit> {
  public:
    line_edit(window_id id, QWidget* parent, bool in_combo) : any_edit(id, new keeping_line(id, parent)) {
        tells_our_changes = !in_combo;
        // Qt's own limit is 32767 characters.
        w->setMaxLength(INT32_MAX);
        w->setAcceptDrops(false);
        // setText doesn't emit textEdited, so text put in that way isn't taken for the user's.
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
        // Without a selection selectionStart() is -1, so both ends are the cursor.
        const bool any = w->hasSelectedText();
        return {position_of(text(), any ? w->selectionStart() : w->cursorPosition()),
                position_of(text(), any ? w->selectionEnd() : w->cursorPosition())};
    }
    void select(text_range range) override {
        const int from = units_before(text(), range.from), to = units_before(text(), range.to);
        // A backwards range gives a negative length: from 5 to 2 selects -3 and leaves the cursor
        // at 2. An empty range only moves the cursor.
        from == to ? w->setCursorPosition(to) : w->setSelection(from, to - from);
    }
    bool can_undo() const override { return w->isUndoAvailable(); }
    int position_at(point at) const override { return position_of(text(), w->cursorPositionAt(to_qt(at))); }
    rect caret_rect() const override { return from_qt(w->inputMethodQuery(Qt::ImCursorRectangle).toRect()); }

  private:
    QString text() const override { return w->text(); }
    void insert(const QString& more) override {
        const secrecy inserted(*w);
        w->insert(more);
    }
    void put_text(const QString& now) override {
        const secrecy all(*w);
        w->setText(now);
        // setText leaves the cursor at the end, which would scroll a long text out of sight at its
        // beginning.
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

} // namespace zalvor::qt
