#include "platform/qt/controls/qt_control.h"
#include "platform/qt/qt_look.h"

#include <QClipboard>
#include <QFocusEvent>
#include <QGuiApplication>
#include <QLineEdit>
#include <QMenu>
#include <QPlainTextEdit>
#include <QScopedValueRollback>

namespace zalvor::qt {

namespace {

template <class Widget> class any_edit : public control_of<edit_control, Widget> {
  public:
    using control_of<edit_control, Widget>::control_of;

    const edit_options& options() const override { return chosen; }
    std::optional<QString> edited_text() override { return text(); }
    void set_text(const QString& now) override {
        change([&] { put_text(now); });
    }
    void replace_selection(std::u32string_view with) override {
        change([&] { insert(to_qt(with)); });
    }

    void perform(edit_command command) override {
        Widget& edit = *this->w;
        if (command == edit_command::copy) return edit.copy();
        if (command == edit_command::select_all) return edit.selectAll();
        if (chosen.read_only) return;
        if (command == edit_command::undo) edit.undo();
        if (command == edit_command::redo) edit.redo();
        if (command == edit_command::cut) edit.cut();
        if (command == edit_command::paste) edit.paste();
        if (command == edit_command::erase) insert({});
    }

  protected:
    edit_options chosen;
    bool tells_our_changes = true;

    virtual QString text() const = 0;
    virtual void put_text(const QString& now) = 0;
    virtual void insert(const QString& more) = 0;

    // What was typed or pasted beyond the limit is taken out again.
    void user_changed() {
        if (ours) return;
        if (const int over = chosen.longest > 0 ? length() - std::max(chosen.longest, length_before) : 0; over > 0) {
            const QScopedValueRollback quiet(ours, true);
            const int caret = this->selection().to;
            this->select({caret - over, caret});
            insert({});
            if (length() == length_before) return;
        }
        note_length();
        tell_parent(this->id, msg::text_changed{this->id});
    }

    void note_length() { length_before = chosen.longest > 0 ? length() : 0; }

  private:
    bool ours = false;
    int length_before = 0;

    int length() const { return position_of(text(), INT32_MAX); }

    template <class Work> void change(Work work) {
        {
            const QScopedValueRollback quiet(ours, true);
            work();
        }
        note_length();
        if (tells_our_changes) tell_parent(this->id, msg::text_changed{this->id});
    }
};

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

class text_edit final : public any_edit<QPlainTextEdit> {
  public:
    text_edit(window_id id, QWidget* parent) : any_edit(id, new QPlainTextEdit(parent)) {
        constexpr int margin = 2;
        w->document()->setDocumentMargin(margin);
        set_options({});
        QObject::connect(w, &QPlainTextEdit::textChanged, w, [this] {
            if (!restyling) user_changed();
        });
    }

    void set_border(border edge) override {
        w->setFrameShape(edge == border::none ? QFrame::NoFrame : QFrame::StyledPanel);
    }

    void set_options(const edit_options& options) override {
        const QScopedValueRollback quiet(restyling, true);
        chosen = options;
        note_length();
        w->setReadOnly(options.read_only);
        if (options.read_only) w->setTextInteractionFlags(Qt::TextSelectableByMouse | Qt::TextSelectableByKeyboard);
        w->setPlaceholderText(to_qt(options.cue));
        w->setLineWrapMode(options.wrap ? QPlainTextEdit::WidgetWidth : QPlainTextEdit::NoWrap);
        w->setHorizontalScrollBarPolicy(to_policy(options.horizontal_bar));
        w->setVerticalScrollBarPolicy(to_policy(options.vertical_bar));
        QTextOption lines = w->document()->defaultTextOption();
        lines.setAlignment(to_qt(options.across));
        w->document()->setDefaultTextOption(lines);
    }

    text_range selection() const override {
        const QString all = text();
        return {position_of(all, w->textCursor().selectionStart()), position_of(all, w->textCursor().selectionEnd())};
    }
    void select(text_range range) override {
        const QString all = text();
        QTextCursor marked = w->textCursor();
        marked.setPosition(units_before(all, range.from));
        marked.setPosition(units_before(all, range.to), QTextCursor::KeepAnchor);
        w->setTextCursor(marked);
    }
    bool can_undo() const override { return w->document()->isUndoAvailable(); }
    int position_at(point at) const override {
        return position_of(text(), w->cursorForPosition(to_qt(at) - w->viewport()->pos()).position());
    }
    rect caret_rect() const override { return from_qt(w->cursorRect().translated(w->viewport()->pos())); }

  private:
    bool restyling = false;

    // The plain text would have lost its hard blanks.
    QString text() const override {
        return w->document()->toRawText().replace(QChar::ParagraphSeparator, '\n').replace(QChar::LineSeparator, '\n');
    }
    void insert(const QString& more) override { w->insertPlainText(more); }
    void put_text(const QString& now) override { w->setPlainText(now); }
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
