// What the controls to type in have in common.
#pragma once

#include "platform/qt/controls/qt_control.h"

#include <QFrame>
#include <QScopedValueRollback>
#include <QTextCursor>
#include <QTextOption>

namespace zalvor::qt {

template <class Widget, class Interface = edit_control> class any_edit : public control_of<Interface, Widget> {
  public:
    using control_of<Interface, Widget>::control_of;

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

    template <class Work> void change(Work work) {
        {
            const QScopedValueRollback quiet(ours, true);
            work();
        }
        note_length();
        if (tells_our_changes) tell_parent(this->id, msg::text_changed{this->id});
    }

  private:
    bool ours = false;
    int length_before = 0;

    int length() const { return position_of(text(), INT32_MAX); }
};

// On a QPlainTextEdit or a QTextEdit.
template <class Widget, class Interface = edit_control> class lines_edit : public any_edit<Widget, Interface> {
  public:
    lines_edit(window_id id, Widget* made) : any_edit<Widget, Interface>(id, made) {
        constexpr int margin = 2;
        w->document()->setDocumentMargin(margin);
        set_options({});
        QObject::connect(w, &Widget::textChanged, w, [this] {
            if (!restyling) this->user_changed();
        });
    }

    void set_border(border edge) override {
        w->setFrameShape(edge == border::none ? QFrame::NoFrame : QFrame::StyledPanel);
    }

    void set_options(const edit_options& options) override {
        const QScopedValueRollback quiet(restyling, true);
        this->chosen = options;
        this->note_length();
        w->setReadOnly(options.read_only);
        if (options.read_only) w->setTextInteractionFlags(Qt::TextSelectableByMouse | Qt::TextSelectableByKeyboard);
        w->setPlaceholderText(to_qt(options.cue));
        w->setLineWrapMode(options.wrap ? Widget::WidgetWidth : Widget::NoWrap);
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

  protected:
    using any_edit<Widget, Interface>::w;
    bool restyling = false;

    // The plain text would have lost its hard blanks.
    QString text() const override {
        return w->document()->toRawText().replace(QChar::ParagraphSeparator, '\n').replace(QChar::LineSeparator, '\n');
    }
    void insert(const QString& more) override { w->insertPlainText(more); }
    void put_text(const QString& now) override { w->setPlainText(now); }
};

} // namespace zalvor::qt
