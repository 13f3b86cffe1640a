/*
 * Lets a screen reader read and steer the text that a surface shows. Qt asks make_reading() about
 * a widget, and a surface gets a surface_reading, which looks up the spoken text afresh at each
 * call and keeps no copy. Reading goes straight to that text, while a wish to move the caret or
 * the selection travels as a message to the frame around the surface. The other way round, the
 * tell_reader functions send Qt's accessibility events once the text, its caret or its selection
 * has changed.
 */
#include "platform/qt/qt_spoken_text.h"

#include "platform/qt/qt_surface.h"

#include <QAccessible>
#include <QAccessibleWidget>
#include <QTextBoundaryFinder>

namespace zalvor::qt {

namespace {

class surface_reading final : public QAccessibleWidget, public QAccessibleTextInterface {
    surface& shown() const { return static_cast<surface&>(*widget()); }
    // Needs a spoken text. Qt reaches the text methods through interface_cast(), which withholds
    // the text interface while there is none.
    const spoken_text& read() const { return *shown().spoken; }

  public:
    explicit surface_reading(surface& of) : QAccessibleWidget(&of) {}

    QAccessible::Role role() const override {
        if (!shown().spoken) return QAccessibleWidget::role();
        return read().kind() == spoken_kind::printed ? QAccessible::Terminal : QAccessible::EditableText;
    }
    QAccessible::State state() const override {
        QAccessible::State now = QAccessibleWidget::state();
        if (shown().spoken) now.focusable = now.multiLine = now.selectableText = now.editable = true;
        return now;
    }
    // The cast to the base matters: the text interface lies at another address than the start of
    // the object, and a void pointer can't be corrected afterwards.
    void* interface_cast(QAccessible::InterfaceType wanted) override {
        const bool is_text = wanted == QAccessible::TextInterface && shown().spoken;
        return is_text ? static_cast<QAccessibleTextInterface*>(this) : QAccessibleWidget::interface_cast(wanted);
    }

    // ---- the text
    int characterCount() const override { return read().length(); }
    QString text(int from, int to) const override { return to_qt(read().part({from, to})); }
    using QAccessibleWidget::text;
    QString textAtOffset(int place, QAccessible::TextBoundaryType unit, int* from, int* to) const override {
        return give(unit_around(place, unit), from, to);
    }
    // Takes the unit around the last character before the current unit. At the start of the text
    // there is none, and the range is {0, 0}.
    QString textBeforeOffset(int place, QAccessible::TextBoundaryType unit, int* from, int* to) const override {
        const int start = unit_around(place, unit).from;
        return give(start > 0 ? unit_around(start - 1, unit) : text_range{}, from, to);
    }
    QString textAfterOffset(int place, QAccessible::TextBoundaryType unit, int* from, int* to) const override {
        const int end = unit_around(place, unit).to;
        return give(end < read().length() ? unit_around(end, unit) : text_range{end, end}, from, to);
    }
    QString attributes(int, int* from, int* to) const override {
        *from = 0;
        *to = read().length();
        return {};
    }

    // ---- caret and selection, which the user of a reader sets through it
    int cursorPosition() const override { return read().caret(); }
    void setCursorPosition(int place) override { ask_selection({place, place}); }
    int selectionCount() const override { return read().selection() != text_range{}; }
    void selection(int, int* from, int* to) const override {
        *from = read().selection().from;
        *to = read().selection().to;
    }
    void addSelection(int from, int to) override { ask_selection({from, to}); }
    void setSelection(int, int from, int to) override { ask_selection({from, to}); }
    // Asks for an empty range at the caret, so the caret stays where it is.
    void removeSelection(int) override { setCursorPosition(cursorPosition()); }

    // ---- on the screen
    QRect characterRect(int place) const override {
        const QRect cell = to_qt(read().cell(place));
        return {shown().mapToGlobal(cell.topLeft()), cell.size()};
    }
    int offsetAtPoint(const QPoint& on_screen) const override {
        return read().place_at(from_qt(shown().mapFromGlobal(on_screen)));
    }
    void scrollToSubstring(int from, int) override { setCursorPosition(from); }

  private:
    // Nothing changes here yet: cursorPosition() and selection() go on giving what the spoken text
    // holds. The surface's parent must be a frame_surface, since the static_cast doesn't check it.
    void ask_selection(text_range wanted) {
        post(static_cast<const frame_surface&>(*shown().parentWidget()).id, msg::selection_asked{wanted});
    }

    QString give(text_range found, int* from, int* to) const {
        *from = found.from;
        *to = found.to;
        return text(found.from, found.to);
    }

    // Qt's own way copies the whole text. What is longer than a line is a line here.
    text_range unit_around(int place, QAccessible::TextBoundaryType unit) const {
        if (unit == QAccessible::NoBoundary) return {0, read().length()};
        if (unit == QAccessible::CharBoundary) return {place, std::min(place + 1, read().length())};
        const text_range line = read().line_around(place);
        return unit == QAccessible::WordBoundary ? word_around(place, line) : line;
    }

    // Places count whole characters, but the finder counts the UTF-16 units of a QString, hence
    // the conversions both ways. The end must be sought first, as the start is the boundary before
    // it. In a line "ab cd" that starts at 10, place 11 is unit 1: the next boundary is 2, the one
    // before that 0, and the word is {10, 12}.
    text_range word_around(int place, text_range line) const {
        const QString words = text(line.from, line.to);
        QTextBoundaryFinder finder(QTextBoundaryFinder::Word, words);
        finder.setPosition(units_before(words, place - line.from));
        const auto end = finder.toNextBoundary(), start = finder.toPreviousBoundary();
        // At the end of the line no boundary follows, which gives an empty range there.
        if (end < 0) return {line.to, line.to};
        return {line.from + position_of(words, int(start)), line.from + position_of(words, int(end))};
    }
};

// Qt also asks about the parts of a web page, which have no type information: a dynamic_cast of them crashes. A surface
// is told from them by its metaObject, which is QWidget's own as long as no Q_OBJECT stands in the class.
QAccessibleInterface* make_reading(const QString&, QObject* of) {
    const bool may_be_surface = of->metaObject() == &QWidget::staticMetaObject;
    auto* const shown = may_be_surface ? dynamic_cast<surface*>(of) : nullptr;
    // Qt's accessibility cache takes the reading over and deletes it. Null lets Qt try its other
    // factories.
    return shown ? new surface_reading(*shown) : nullptr;
}

} // namespace

void offer_spoken_texts() { QAccessible::installFactory(make_reading); }

void tell_reader_of_caret(surface& shown) {
    if (!shown.spoken || !QAccessible::isActive()) return;
    const text_range selection = shown.spoken->selection();
    // Only a difference from what was told last is worth an event. While no reader is active, told
    // stays as it is, so the first call afterwards reports what has changed since.
    if (std::exchange(shown.told.selection, selection) != selection) {
        QAccessibleTextSelectionEvent change(&shown, selection.from, selection.to);
        QAccessible::updateAccessibility(&change);
    }
    const int caret = shown.spoken->caret();
    if (std::exchange(shown.told.caret, caret) == caret) return;
    QAccessibleTextCursorEvent move(&shown, caret);
    QAccessible::updateAccessibility(&move);
}

void tell_reader_of_print(surface& shown, std::u32string_view latest) {
    if (!shown.spoken || !QAccessible::isActive()) return;
    // The print must already stand at the end of the spoken text: with a length of 120 and 20 new
    // characters, it was inserted at 100. If the text holds less than was printed, the place is 0.
    const int before = std::max(0, shown.spoken->length() - int(latest.size()));
    QAccessibleTextInsertEvent print(&shown, before, to_qt(latest));
    QAccessible::updateAccessibility(&print);
}

} // namespace zalvor::qt
