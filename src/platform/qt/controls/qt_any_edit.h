// What the controls to type in have in common.
#pragma once

#include "platform/qt/controls/qt_control.h"
#include "platform/windows/controls/lines_control.h"

#include <QFrame>
#include <QMouseEvent>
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

// A press inside the selection begins a new one. Qt would drag the text: in a loop of its own, which waits for a
// release that may be in our queue already, and past all that protects the text.
template <class Widget> class never_dragged : public Widget {
  public:
    using Widget::Widget;

  protected:
    void mousePressEvent(QMouseEvent* press) override {
        if (press->button() == Qt::LeftButton && !(press->modifiers() & Qt::ShiftModifier))
            this->setTextCursor(this->cursorForPosition(press->pos()));
        Widget::mousePressEvent(press);
    }
};

// The run of lines that differ between two texts, in Qt's units.
struct changed_lines {
    int start, old_size, new_size;

    changed_lines(const QString& before, const QString& now) {
        const int same = std::ranges::mismatch(before, now).in1 - before.begin();
        start = same > 0 ? before.lastIndexOf(u'\n', same - 1) + 1 : 0;
        const auto old_lines = QStringView(before).sliced(start), new_lines = QStringView(now).sliced(start);
        const auto last = std::mismatch(old_lines.rbegin(), old_lines.rend(), new_lines.rbegin(), new_lines.rend());
        const int same_at_end = last.first - old_lines.rbegin();
        const int line_end = before.indexOf(u'\n', before.size() - same_at_end);
        const int kept = line_end < 0 ? 0 : int(before.size()) - line_end;
        old_size = old_lines.size() - kept;
        new_size = new_lines.size() - kept;
    }
};

// A text, and where its lines begin. Offsets are in Qt's units.
class text_in_lines {
  public:
    explicit text_in_lines(QString whole) : all(std::move(whole)) {
        for (int at = 0; (at = all.indexOf(u'\n', at) + 1) > 0;) starts.push_back(at);
        starts.push_back(all.size() + 1);
    }

    text_place place_of(int offset) const {
        const int line = std::ranges::upper_bound(starts, offset) - starts.begin() - 1;
        return {line, position_of(text_of(line), offset - starts[line])};
    }
    int offset_of(text_place place) const {
        const int line = std::clamp<int>(place.line, 0, starts.size() - 2);
        return starts[line] + units_before(text_of(line), place.column);
    }

    const QString all;

  private:
    std::vector<int> starts{0}; // and where one more would

    QString text_of(int line) const {
        return QString::fromRawData(all.data() + starts[line], starts[line + 1] - 1 - starts[line]);
    }
};

// On a QPlainTextEdit or a QTextEdit.
template <class Widget, class Interface = lines_control> class lines_edit : public any_edit<Widget, Interface> {
  public:
    lines_edit(window_id id, Widget* made) : any_edit<Widget, Interface>(id, made) {
        constexpr int margin = 2;
        w->document()->setDocumentMargin(margin);
        set_options({});
        QObject::connect(w, &Widget::textChanged, w, [this] {
            if (restyling) return;
            known.reset();
            this->user_changed();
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
        select_units(units_before(text(), range.from), units_before(text(), range.to));
    }
    range_in_lines selection_in_lines() const override {
        return {lines().place_of(w->textCursor().selectionStart()), lines().place_of(w->textCursor().selectionEnd())};
    }
    void select_in_lines(range_in_lines range) override {
        select_units(lines().offset_of(range.from), lines().offset_of(range.to));
    }
    void call_while_filling(void (*routine)()) override { while_filling = routine; }
    bool can_undo() const override { return w->document()->isUndoAvailable(); }
    int position_at(point at) const override {
        return position_of(text(), w->cursorForPosition(to_qt(at) - w->viewport()->pos()).position());
    }
    rect caret_rect() const override { return from_qt(w->cursorRect().translated(w->viewport()->pos())); }

  protected:
    using any_edit<Widget, Interface>::w;
    bool restyling = false;
    void (*while_filling)() = nullptr;

    QString text() const override { return lines().all; }
    void insert(const QString& more) override { w->insertPlainText(more); }

  private:
    mutable std::optional<text_in_lines> known; // until the next change

    const text_in_lines& lines() const {
        if (known) return *known;
        QString raw = w->document()->toRawText(); // the plain text would have lost its hard blanks
        return known.emplace(raw.replace(QChar::ParagraphSeparator, '\n').replace(QChar::LineSeparator, '\n'));
    }

    void select_units(int from, int to) {
        QTextCursor marked = w->textCursor();
        marked.setPosition(from);
        marked.setPosition(to, QTextCursor::KeepAnchor);
        w->setTextCursor(marked);
    }
};

} // namespace zalvor::qt
