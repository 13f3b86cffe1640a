/*
 * Implements an edit control whose characters and paragraphs have looks, on top of QTextEdit.
 * rich_edit takes the program's calls, finds the text they mean with cursor_of() and hands them to
 * rich_widget, which translates between rich_document and Qt's document. Both ways lead through
 * two look_table objects, whose numbers are kept in Qt's formats. Changes of looks gather in one
 * open edit, so whatever alters the text has to call finish_restyling() first. Keys, input methods
 * and pasting are checked against locked text, and the markers of lists are painted over the
 * finished page.
 */
#include "platform/qt/controls/qt_any_edit.h"
#include "platform/windows/controls/rich_text.h"

#include <QAbstractTextDocumentLayout>
#include <QGuiApplication>
#include <QMenu>
#include <QMimeData>
#include <QPainter>
#include <QScopeGuard>
#include <QScreen>
#include <QScrollBar>
#include <QTextBlock>
#include <QTextEdit>
#include <map>

namespace zalvor::qt {

namespace {

// From twips, of which 1440 make an inch: at 96 dots per inch 720 of them are 48 pixels.
qreal pixels(int length) {
    return length * QGuiApplication::primaryScreen()->logicalDotsPerInchY() / twips::in_an_inch;
}

// What the look leaves open stays unset in the format, so that the widget's own font and colours
// show through.
QTextCharFormat to_format(const text_look& look) {
    constexpr int usual_size = 10 * twips::in_a_point;
    constexpr qreal percent = 100;
    QTextCharFormat format;
    if (!look.face.empty()) format.setFontFamilies({to_qt(look.face)});
    if (look.size > 0) format.setProperty(QTextFormat::FontPixelSize, std::max(1, qRound(pixels(look.size))));
    // Qt wants the rise in percent of the font's height: 60 twips at a size of 240 make 25. Text
    // without a size is taken to be 10 points high, which is 200 twips.
    if (look.rise != 0) format.setBaselineOffset(percent * look.rise / (look.size > 0 ? look.size : usual_size));
    if (look.ink) format.setForeground(to_qt(colour::hex(*look.ink)));
    if (look.ground) format.setBackground(to_qt(colour::hex(*look.ground)));
    if (look.bold) format.setFontWeight(QFont::Bold);
    if (look.italic) format.setFontItalic(true);
    if (look.underline) format.setFontUnderline(true);
    if (look.struck_out) format.setFontStrikeOut(true);
    if (look.level == script::raised) format.setVerticalAlignment(QTextCharFormat::AlignSuperScript);
    if (look.level == script::lowered) format.setVerticalAlignment(QTextCharFormat::AlignSubScript);
    return format;
}

// Qt counts them from the start of a line. A hanging indent is one too.
QList<QTextOption::Tab> tabs_of(const paragraph_look& look) {
    // With the first line at 360, the others at 720 and a stop at 1440, the tabs stand 360 and
    // 1080 twips from where the first line starts. Stops at or before that start are dropped.
    std::vector<int> stops = look.tab_stops;
    stops.push_back(look.other_lines_at());
    std::ranges::sort(stops);
    QList<QTextOption::Tab> tabs;
    for (const int stop : stops)
        if (stop > look.first_line_at()) tabs.emplace_back(pixels(stop - look.first_line_at()), QTextOption::LeftTab);
    return tabs;
}

QTextBlockFormat to_format(const paragraph_look& look) {
    // Indexed by look.across, so the order here must be that of its enumeration.
    constexpr Qt::Alignment alignments[] = {Qt::AlignLeft, Qt::AlignRight, Qt::AlignHCenter, Qt::AlignJustify};
    QTextBlockFormat format;
    format.setAlignment(alignments[int(look.across)]);
    format.setLeftMargin(pixels(look.other_lines_at()));
    // Negative for a hanging indent: a first line at 360 and others at 720 give a margin of 720
    // and an indent of -360.
    format.setTextIndent(pixels(look.first_line_at() - look.other_lines_at()));
    format.setRightMargin(pixels(std::max(0, look.right_indent)));
    format.setTopMargin(pixels(look.space_before));
    format.setBottomMargin(pixels(look.space_after));
    format.setTabPositions(tabs_of(look));
    return format;
}

// A format carries the number of the look that it was made from, so that looks read back exactly.
template <class Look> class look_table {
  public:
    // Gives number 0 to the default look. A format without the property reads as 0 as well, so
    // whatever Qt has formatted by itself has the default look.
    look_table() { format_of({}); }

    auto format_of(const Look& look) {
        // A look met before keeps its number, a new one gets the next. Numbers are not given back,
        // so a size() above 1 says that another look than the default has been asked for since the
        // table was made.
        const auto [entry, is_new] = numbers.try_emplace(look, int(looks.size()));
        if (is_new) looks.push_back(&entry->first);
        auto format = to_format(look);
        format.setProperty(QTextFormat::UserProperty, entry->second);
        return format;
    }
    std::size_t size() const { return looks.size(); }
    const Look& look_of(const QTextFormat& format) const {
        const std::size_t number = format.intProperty(QTextFormat::UserProperty);
        return *looks[number < looks.size() ? number : 0];
    }

  private:
    std::map<Look, int> numbers;
    // Point at the keys of the map, which stay where they are when it grows or when the table is
    // moved. In a copy they would still point into the table it was copied from.
    std::vector<const Look*> looks;
};

struct stretch {
    int from, to; // in Qt's units
};

// Both places must lie within the document, for Qt does not move a cursor beyond it.
QTextCursor cursor_over(QTextDocument* document, stretch over) {
    QTextCursor cursor(document);
    cursor.setPosition(over.from);
    cursor.setPosition(over.to, QTextCursor::KeepAnchor);
    return cursor;
}

// A selection that ends where a paragraph begins reaches that one too.
template <class Visit> void each_block(const QTextCursor& over, Visit visit) {
    // Given the paragraphs "ab" and "cd", the second begins at 3, so a selection from 0 to 3
    // visits both. A mere caret visits the paragraph it stands in.
    for (QTextBlock block = over.document()->findBlock(over.selectionStart());
         block.isValid() && block.position() <= over.selectionEnd(); block = block.next())
        visit(block);
}

template <class Visit> void each_fragment(const QTextBlock& block, const QTextCursor& over, Visit visit) {
    for (auto at = block.begin(); !at.atEnd(); ++at) {
        const QTextFragment fragment = at.fragment();
        // The part of the fragment that is selected. With a mere caret none is left, and visit is
        // not called.
        const stretch inside{std::max(fragment.position(), over.selectionStart()),
                             std::min(fragment.position() + fragment.length(), over.selectionEnd())};
        if (inside.from < inside.to) visit(fragment, inside);
    }
}

class rich_widget final : public never_dragged<QTextEdit> {
  public:
    rich_widget(window_id id, QWidget* parent) : never_dragged(parent), id(id) {
        setAcceptDrops(false);
        setTabStopDistance(pixels(twips::between_tabs));
    }

    rich_document contents(const QTextCursor& over) const {
        rich_document found{{}};
        each_block(over, [&](const QTextBlock& block) {
            // A mere caret gives one paragraph without runs. Its look is the caret's, which may
            // have been chosen without anything being typed in it yet.
            const QTextCharFormat bare = over.hasSelection() ? block.charFormat() : over.charFormat();
            found.paragraphs.push_back({paragraph_looks.look_of(block.blockFormat()), {}, text_looks.look_of(bare)});
            each_fragment(block, over, [&](const QTextFragment& fragment, stretch inside) {
                const QString text = fragment.text().mid(inside.from - fragment.position(), inside.to - inside.from);
                found.paragraphs.back().append(from_qt(text), text_looks.look_of(fragment.charFormat()));
            });
        });
        return found;
    }

    void set_contents(const rich_document& contents, void (*meanwhile)()) {
        finish_restyling();
        // Switching undo off also clears Qt's undo steps, so the user can't go back to the text
        // that was there before.
        setUndoRedoEnabled(false);
        const QScopeGuard at_last([&] {
            setUndoRedoEnabled(true);
            setTextCursor(QTextCursor(document()));
        });
        document()->clear();
        // Emptied only after clear(), as the formats in the old text refer to numbers in these
        // tables.
        text_looks = {};
        paragraph_looks = {};
        insert(QTextCursor(document()), contents, true, meanwhile);
    }

    // Without any looks, lines that stay need not be set again. Says whether it is so.
    bool change_plain_text(const QString& before, const QString& now) {
        if (before.isEmpty() || text_looks.size() > 1 || paragraph_looks.size() > 1) return false;
        const auto [start, old_size, new_size] = changed_lines(before, now);
        // Worth it only if at most half of the old text goes and the new piece is no longer than
        // all of the old text. Of 1000 characters 400 may give way to 900, but 600 count as 1200,
        // and the caller has to set everything.
        if (std::max(2 * old_size, new_size) > before.size()) return false;
        finish_restyling();
        setUndoRedoEnabled(false);
        // Offsets in the strings serve as places in the document, so before must be its exact
        // text, with one character for each line break.
        cursor_over(document(), {start, start + old_size}).insertText(now.sliced(start, new_size));
        setUndoRedoEnabled(true);
        setTextCursor(QTextCursor(document()));
        return true;
    }

    // Lays out what has been restyled. It must come before any change of the text: as a part of the same edit, that
    // would pass untold, since signals are blocked here.
    void finish_restyling() {
        if (!restyled_at) return;
        // Emptied before the edit is closed, so that a call from within returns at once.
        QTextCursor selected = *std::exchange(restyled_at, {});
        {
            const QSignalBlocker quiet(this);
            selected.endEditBlock();
        }
        // Cursors compare by position, so this scrolls only if the caret has moved since the
        // restyling began.
        if (selected != textCursor()) ensureCursorVisible(); // before the layout Qt couldn't scroll there
    }

    // Calls change for each piece of text and for the formats of paragraphs and caret too, so
    // change must go by the look it is given and not by how often it runs.
    void change_look(QTextCursor over, const std::function<void(text_look&)>& change) {
        bool locks = false;
        const auto changed = [&](const QTextCharFormat& format) {
            text_look look = text_looks.look_of(format);
            change(look);
            locks |= look.locked && !is_locked(format);
            return text_looks.format_of(look);
        };
        std::vector<std::pair<stretch, QTextCharFormat>> pieces;
        begin_restyling();
        each_block(over, [&](const QTextBlock& block) {
            // A paragraph's own character format is what it has to show when it is empty. It
            // changes if the selection covers the paragraph's start, or if the caret stands in an
            // empty one.
            if (block.position() >= over.selectionStart() && (over.hasSelection() || block.text().isEmpty()))
                QTextCursor(block).setBlockCharFormat(changed(block.charFormat()));
            each_fragment(block, over, [&](const QTextFragment& fragment, stretch inside) {
                pieces.emplace_back(inside, changed(fragment.charFormat()));
            });
        });
        // Done after the walk, since setting a format can split or join the very fragments that
        // each_fragment() is going through.
        for (const auto& [piece, format] : pieces) cursor_over(document(), piece).setCharFormat(format);
        // Nothing is selected, so the look is for what will be typed next.
        if (!over.hasSelection()) setCurrentCharFormat(changed(over.charFormat()));
        if (locks) document()->clearUndoRedoStacks(); // or the user could take the lock off
    }

    void change_look(QTextCursor over, const std::function<void(paragraph_look&)>& change) {
        // Takes back what each_block() would reach too far: over "ab" and "cd" a selection from 0
        // to 3 becomes 0 to 2, and "cd" keeps its look.
        if (over.hasSelection() && document()->findBlock(over.selectionEnd()).position() == over.selectionEnd())
            over = cursor_over(document(), {over.selectionStart(), over.selectionEnd() - 1});
        begin_restyling();
        each_block(over, [&](const QTextBlock& block) {
            paragraph_look look = paragraph_looks.look_of(block.blockFormat());
            change(look);
            QTextCursor(block).setBlockFormat(paragraph_looks.format_of(look));
        });
    }

    // Asked before the user replaces these characters, or types at this place.
    bool may_change(const QTextCursor& over) const {
        // A refusal is told to the program, so this is for real attempts. Where nothing is being
        // changed yet, holds_locked_text() asks quietly.
        if (!(over.hasSelection() ? holds_locked_text(over) : lies_in_locked_text(over.position()))) return true;
        tell(id, msg::locked_text_touched{});
        return false;
    }

  private:
    const window_id id;
    look_table<text_look> text_looks;
    look_table<paragraph_look> paragraph_looks;
    std::optional<QTextCursor> restyled_at; // the selection, when the restyling that is under way began

    // After each edit Qt walks through all the paragraphs that follow. So a run of changes of looks is one edit.
    void begin_restyling() {
        if (restyled_at) return;
        // The edit stays open on return. It is closed by the next event for the widget or its
        // viewport, by the queued call at the latest, or by a method that is about to change the
        // text.
        restyled_at.emplace(textCursor()).beginEditBlock();
        QMetaObject::invokeMethod(this, &rich_widget::finish_restyling, Qt::QueuedConnection);
    }

    bool event(QEvent* any) override {
        finish_restyling();
        return QTextEdit::event(any);
    }
    bool viewportEvent(QEvent* any) override {
        // Painting arrives here, and the layout of what was restyled waits for the end of the
        // edit.
        finish_restyling();
        return QTextEdit::viewportEvent(any);
    }

    // The last of several paragraphs lends no look to the one that it joins, unless it is the whole text.
    void insert(QTextCursor at, const rich_document& contents, bool is_whole, void (*meanwhile)() = nullptr) {
        at.beginEditBlock();
        const QScopeGuard at_last([&] { at.endEditBlock(); });
        at.removeSelectedText();
        // Read after the removal, which may have joined two paragraphs.
        const QTextBlockFormat joined = at.blockFormat();
        for (const rich_paragraph& paragraph : contents.paragraphs) {
            // Say three paragraphs are pasted between the x and y of "xy". The first joins x and
            // its look is dropped, as it isn't at the start of a block; the second brings its own;
            // the third takes the look that "xy" had, and y follows it.
            const bool has_own_look = is_whole || &paragraph != &contents.paragraphs.back();
            const QTextBlockFormat format = has_own_look ? paragraph_looks.format_of(paragraph.look) : joined;
            const QTextCharFormat bare = text_looks.format_of(paragraph.first_look());
            if (&paragraph != &contents.paragraphs.front()) {
                at.insertBlock(format, bare);
            } else if (has_own_look && at.atBlockStart()) {
                at.setBlockFormat(format);
                at.setBlockCharFormat(bare);
            }
            for (const rich_run& run : paragraph.runs) at.insertText(to_qt(run.text), text_looks.format_of(run.look));
            // Still inside the open edit, once for each paragraph.
            if (meanwhile) meanwhile();
        }
    }

    // Locked text.

    bool is_locked(const QTextFormat& format) const { return text_looks.look_of(format).locked; }

    bool is_locked_at(int position) const { // the end of a paragraph is, when what comes on both sides is
        const QTextBlock block = document()->findBlock(position);
        const auto before = [&](int end) { return is_locked(cursor_over(document(), {end, end}).charFormat()); };
        // Qt tells the format of the character before a cursor, so position + 1 asks about the one
        // at position. Past a paragraph's end that cursor is at the start of the next, where Qt
        // tells of the character that follows. The position must lie before the end of the
        // document, as one more is looked up.
        return before(position + 1) && (position < block.position() + block.length() - 1 || before(position));
    }

    bool holds_locked_text(const QTextCursor& over) const {
        bool found = is_locked_at(over.selectionStart()); // the start may be a paragraph's end, which is in no fragment
        each_block(over, [&](const QTextBlock& block) {
            each_fragment(block, over, [&](const QTextFragment& in, stretch) { found |= is_locked(in.charFormat()); });
        });
        return found;
    }

    bool lies_in_locked_text(int position) const { // and not just beside it
        const int end = document()->characterCount() - 1;
        // At either end of the document the one neighbour counts for both sides. In "abc", all
        // locked, place 3 asks twice about character 2, so nothing can be typed there.
        return end > 0 && is_locked_at(std::max(position - 1, 0)) && is_locked_at(std::min(position, end - 1));
    }

    bool may_type() { // what is typed beside locked text is not locked
        if (isReadOnly() || !may_change(textCursor())) return false;
        // So this is more than a question: a caret behind locked text has taken on its format, and
        // here loses the lock but keeps the rest of the look. Call it just before text goes in.
        if (is_locked(currentCharFormat()) && !textCursor().hasSelection()) {
            text_look look = text_looks.look_of(currentCharFormat());
            look.locked = false;
            setCurrentCharFormat(text_looks.format_of(look));
        }
        return true;
    }

    // What the key would take away.
    std::optional<QTextCursor> erased_by(const QKeyEvent& press) const {
        using C = QTextCursor;
        // Tried before the plain test for Backspace below, so that Backspace with a modifier is
        // judged by the whole word where the platform erases one.
        constexpr std::pair<QKeySequence::StandardKey, C::MoveOperation> erasers[] = {
            {QKeySequence::Cut, C::NoMove},
            {QKeySequence::Delete, C::NextCharacter},
            {QKeySequence::DeleteStartOfWord, C::PreviousWord},
            {QKeySequence::DeleteEndOfWord, C::NextWord},
            {QKeySequence::DeleteEndOfLine, C::EndOfBlock}};
        const auto reaching = [&](C::MoveOperation far) {
            C over = textCursor();
            // A selection is itself what goes, whichever of the keys is pressed.
            if (!over.hasSelection()) over.movePosition(far, C::KeepAnchor);
            return over;
        };
        for (const auto& [keys, far] : erasers)
            if (press.matches(keys)) return reaching(far);
        return press.key() == Qt::Key_Backspace ? std::optional(reaching(C::PreviousCharacter)) : std::nullopt;
    }

    void begin_paragraph() {
        QTextCursor at = textCursor();
        paragraph_look look = paragraph_looks.look_of(at.blockFormat());
        // Otherwise each paragraph begun from one that starts a page would start a page as well.
        look.on_a_new_page = false;
        at.insertBlock(paragraph_looks.format_of(look), currentCharFormat());
        setTextCursor(at);
    }

    void keyPressEvent(QKeyEvent* press) override {
        const bool breaks = press->matches(QKeySequence::InsertParagraphSeparator);
        const QChar typed = press->text().isEmpty() ? QChar() : press->text().front();
        // Half of a surrogate pair isn't printable by itself, but it is typing. The control
        // character that Ctrl+C brings is none of these, so copying works in locked text too.
        const bool types = typed.isPrint() || typed.isSurrogate() || typed == u'\t' || typed.unicode() > INT8_MAX ||
                           breaks || press->matches(QKeySequence::InsertLineSeparator);
        if (const std::optional<QTextCursor> erased = erased_by(*press)) {
            if (!may_change(*erased)) return;
        } else if (types && !may_type()) {
            return;
        }
        breaks ? begin_paragraph() : QTextEdit::keyPressEvent(press);
    }

    void inputMethodEvent(QInputMethodEvent* composed) override {
        // Text that is still being composed counts as typing. An event with neither kind is let
        // through, so that a composition can be cleared.
        const bool types = !composed->commitString().isEmpty() || !composed->preeditString().isEmpty();
        if (!types || may_type()) QTextEdit::inputMethodEvent(composed);
    }

    void contextMenuEvent(QContextMenuEvent* asked) override {
        QMenu* const offered = createStandardContextMenu();
        // Asks without telling the program, since opening a menu changes nothing. Pasting needs no
        // such step, because insertFromMimeData() checks for itself.
        if (textCursor().hasSelection() && holds_locked_text(textCursor()))
            for (QAction* const action : offered->actions())
                if (action->objectName() == "edit-cut" || action->objectName() == "edit-delete")
                    action->setEnabled(false);
        // popup() returns while the menu is still open, so the menu has to delete itself.
        offered->setAttribute(Qt::WA_DeleteOnClose);
        offered->popup(asked->globalPos());
    }

    // The clipboard.

    QString rtf_type() const { return QString::fromStdString(rtf_media_type); }

    QMimeData* createMimeDataFromSelection() const override {
        const rich_document selected = contents(textCursor());
        msg::rtf_wanted wanted{selected};
        auto* const data = new QMimeData;
        // Qt separates selected paragraphs and lines by Unicode characters of its own choice,
        // where other programs expect line feeds.
        data->setText(
            textCursor().selectedText().replace(QChar::ParagraphSeparator, '\n').replace(QChar::LineSeparator, '\n'));
        // The answer must be in wanted when this returns, as the next line reads it.
        send_up({id, &typeid(wanted), &wanted});
        data->setData(rtf_type(), QByteArray::fromStdString(wanted.rtf));
        return data;
    }

    bool canInsertFromMimeData(const QMimeData* data) const override {
        return data->hasText() || data->hasFormat(rtf_type());
    }

    void insertFromMimeData(const QMimeData* data) override {
        // Both forms are copied before anybody is told anything; data is not touched after that.
        const std::string rtf = data->data(rtf_type()).toStdString();
        const QString plain = data->text();
        msg::rtf_offered offered{rtf};
        if (!may_type()) return;
        send_up({id, &typeid(offered), &offered});
        // If nobody has read the RTF, the plain text goes in, with the format that may_type() has
        // left at the caret.
        offered.read ? insert(textCursor(), *offered.read, false) : insertPlainText(plain);
        ensureCursorVisible();
    }

    // The markers of lists are ours: they are no part of the text.

    numbering marking_of(const QTextBlock& block) const { return paragraph_looks.look_of(block.blockFormat()).marked; }

    int place_in_list(const QTextBlock& block) const {
        // Counts back over neighbours with the same marking, and anything else ends the list. Two
        // numbered paragraphs, a plain one and another numbered one get 1, 2, nothing and 1.
        int nth = 1;
        for (QTextBlock at = block.previous(); at.isValid() && marking_of(at) == marking_of(block); at = at.previous())
            ++nth;
        return nth;
    }

    void paint_marker(QPainter& on, const QTextBlock& block, QPointF corner) const {
        const paragraph_look& look = paragraph_looks.look_of(block.blockFormat());
        const QTextLine line = block.layout()->lineAt(0);
        // A paragraph that has not been laid out has no first line to stand beside.
        if (look.marked == numbering::none || !line.isValid()) return;
        const QTextCharFormat format = QTextCursor(block).charFormat();
        QFont face = format.font().resolve(font());
        face.setUnderline(false);
        face.setStrikeOut(false);
        const QString marker = to_qt(list_marker(look.marked, place_in_list(block)));
        const qreal before_text = pixels(look.first_line_at() - std::max(0, look.first_indent));
        // A marker too wide for the room before the text is made smaller. If it takes 60 pixels
        // with its space where there are 48, a face of 16 pixels shrinks to 12.
        if (const qreal width = QFontMetricsF(face).horizontalAdvance(marker + u' '); width > before_text)
            face.setPixelSize(std::max(1, int(QFontInfo(face).pixelSize() * before_text / width)));
        on.setFont(face);
        on.setPen(format.hasProperty(QTextFormat::ForegroundBrush) ? format.foreground().color()
                                                                   : palette().text().color());
        // Measured from where the text of the line really begins, so the marker goes along with a
        // centred line, and shares its baseline.
        on.drawText(corner + QPointF(line.naturalTextRect().left() - before_text, line.y() + line.ascent()), marker);
    }

    void paintEvent(QPaintEvent* wanted) override {
        QTextEdit::paintEvent(wanted);
        QPainter on(viewport());
        // Layouts count from the top of the document, the painter from that of the viewport. A
        // paragraph at 500 is painted at 20 when 480 are scrolled off.
        const QPoint scrolled(horizontalScrollBar()->value(), verticalScrollBar()->value());
        const QTextCursor top = cursorForPosition({}), bottom = cursorForPosition(viewport()->rect().bottomRight());
        each_block(cursor_over(document(), {top.position(), bottom.position()}),
                   [&](const QTextBlock& block) { paint_marker(on, block, block.layout()->position() - scrolled); });
    }
};

class rich_edit final : public lines_edit<rich_widget, rich_control> {
  public:
    rich_edit(window_id id, QWidget* parent) : lines_edit(id, new rich_widget(id, parent)) {}

    rich_document document(text_part part) const override { return w->contents(cursor_of(part)); }
    void set_document(const rich_document& document) override {
        change([&] { w->set_contents(document, while_filling); });
    }

    void change_text_look(text_part part, const std::function<void(text_look&)>& change) override {
        w->change_look(cursor_of(part), change);
    }
    void change_paragraph_look(text_part part, const std::function<void(paragraph_look&)>& change) override {
        w->change_look(cursor_of(part), change);
    }

    void set_page_width(int width) override {
        const QScopedValueRollback quiet(restyling, true);
        // Qt's width includes the document's margin on both sides. At 96 dots per inch 9360 twips
        // are 624 pixels, and margins of 4 make 632. With a width of 0 or less the text wraps at
        // the widget's edge instead.
        w->setLineWrapColumnOrWidth(qRound(pixels(width) + 2 * w->document()->documentMargin()));
        w->setLineWrapMode(width > 0 ? QTextEdit::FixedPixelWidth : QTextEdit::WidgetWidth);
    }

    void perform(edit_command command) override {
        // Any command may change the text, so the open edit is closed even before the locks are
        // looked at.
        w->finish_restyling();
        const bool erases = command == edit_command::cut || command == edit_command::erase;
        if (!erases || w->may_change(w->textCursor())) lines_edit::perform(command);
    }

  private:
    void insert(const QString& more) override {
        w->finish_restyling();
        lines_edit::insert(more);
    }

    void put_text(const QString& given) override {
        // Makes a line break one character, as it is one place in the document;
        // change_plain_text() relies on that.
        const QString now = QString(given).replace("\r\n", "\n");
        if (w->change_plain_text(text(), now)) return;
        rich_document plain{{}};
        // split() yields at least one line, so an empty text still becomes one empty paragraph.
        for (const QString& line : now.split(u'\n')) plain.paragraphs.emplace_back().append(from_qt(line), {});
        w->set_contents(plain, while_filling);
    }

    QTextCursor cursor_of(text_part part) const {
        const QTextCursor selected = w->textCursor();
        const auto is_in_word = [&](int at) { return w->document()->characterAt(at).isLetterOrNumber(); };
        stretch over{selected.selectionStart(), selected.selectionEnd()};
        // The count includes the end of the last paragraph, which can't be selected.
        if (part == text_part::all) over = {0, w->document()->characterCount() - 1};
        if (part == text_part::words) {
            const bool is_caret = over.from == over.to;
            // An end of a selection grows only if it cuts into a word. In "one two" a selection
            // from 3 to 5 starts with the space and stays at 3, but its end grows to 7. Beyond the
            // document characterAt() gives a null character, which stops the loops.
            if (is_caret || is_in_word(over.from))
                while (is_in_word(over.from - 1)) --over.from;
            if (is_caret || is_in_word(over.to - 1))
                while (is_in_word(over.to)) ++over.to;
        }
        // The caret's own cursor is returned because it carries the format chosen for typing,
        // which a new cursor would lack.
        return over.from == over.to ? selected : cursor_over(w->document(), over);
    }
};

} // namespace

std::unique_ptr<qt_control> make_rich_edit(window_id id, QWidget* parent) {
    return std::make_unique<rich_edit>(id, parent);
}

} // namespace zalvor::qt
