/*
 * Gathers the letters typed into a list and finds the item that begins with them. note_letter adds
 * the text of a press to one search state that all lists share, and item_by_letters only reads it,
 * so note_letter has to see a press before the list asks. The state belongs to one widget at a
 * time; another widget, a pause, a key without text or end_search empties it.
 */
#include "platform/qt/keys/qt_list_keys.h"

#include <QElapsedTimer>
#include <QTreeView>

namespace zalvor::qt {

namespace {

// The widget is only compared, never used, so it may be gone by then.
struct {
    const QWidget* in = nullptr;
    QString letters;
    QElapsedTimer since_latest;
} search;

QModelIndex first_item(const QAbstractItemView& view) { return view.model()->index(0, 0, view.rootIndex()); }
QModelIndex item_below(const QAbstractItemView& view, const QModelIndex& item) {
    const auto* const tree = qobject_cast<const QTreeView*>(&view);
    return tree ? tree->indexBelow(item) : item.siblingAtRow(item.row() + 1);
}

// Turkish has two letters i, each with its own capital.
QString with_one_i(QString text) { return text.replace(u'ı', 'i').replace(u'İ', 'i'); }

QModelIndex item_beginning(const QAbstractItemView& view, const QModelIndex& from, const QString& letters,
                           bool any_i = false) {
    // It gives up when it meets the end a second time: from the third of five items it sees 3, 4,
    // 5 and then 1 to 5.
    QModelIndex item = from;
    for (int rounds = 0; rounds < 2 && item.isValid();) {
        const bool is_enabled = item.flags().testFlag(Qt::ItemIsEnabled);
        const QString text = item.data().toString();
        if (is_enabled && (any_i ? with_one_i(text) : text).startsWith(letters, Qt::CaseInsensitive)) return item;
        const QModelIndex next = item_below(view, item);
        rounds += !next.isValid();
        item = next.isValid() ? next : first_item(view);
    }
    // A second pass takes all letters i for one, in the items as in the search; any_i keeps it
    // from a third.
    const QString alike = with_one_i(letters);
    return any_i || !alike.contains('i', Qt::CaseInsensitive) ? QModelIndex() : item_beginning(view, from, alike, true);
}

} // namespace

bool is_modifier(const QKeyEvent& press) {
    const int key = press.key();
    return (key >= Qt::Key_Shift && key <= Qt::Key_ScrollLock) || key == Qt::Key_AltGr || key == Qt::Key_Mode_switch;
}

bool types_text(const QKeyEvent& press) {
    // Ctrl or Alt alone makes a command of a key; both or neither leave it text.
    const Qt::KeyboardModifiers held = press.modifiers();
    return !press.text().isEmpty() && press.text().front().isPrint() &&
           held.testFlag(Qt::ControlModifier) == held.testFlag(Qt::AltModifier);
}

void note_letter(const QWidget& to, const QKeyEvent& press) {
    // Shift, pressed for a capital, mustn't end the search.
    if (is_modifier(press)) return;
    // Without a search the widget is null and differs, so a timer that never started isn't read.
    if (search.in != &to || search.since_latest.elapsed() >= longest_pause) end_search();
    if (!types_text(press)) return end_search();
    if (search.letters.isEmpty() && press.text() == " ") return; // it marks an item, or opens a list
    search.in = &to;
    search.letters += press.text();
    search.since_latest.start();
}

void end_search() {
    search.in = nullptr;
    search.letters.clear();
}

QModelIndex item_by_letters(const QAbstractItemView& view, const QModelIndex& from) {
    const QString &letters = search.letters, letter = letters.left(1);
    if (letters.isEmpty()) return {};
    const QModelIndex below = item_below(view, from), next = below.isValid() ? below : first_item(view);
    // A longer search may stay on the current item, a first letter leaves it. After b and b, "bb"
    // is tried from here, then "b" from the item below.
    const QModelIndex found = item_beginning(view, letters.size() > 1 && from.isValid() ? from : next, letters);
    const bool is_the_same = letters == letter.repeated(letters.size());
    return found.isValid() || !is_the_same ? found : item_beginning(view, next, letter);
}

} // namespace zalvor::qt
