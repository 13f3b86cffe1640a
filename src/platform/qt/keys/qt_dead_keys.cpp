#include "platform/qt/keys/qt_dead_keys.h"

#include "platform/qt/keys/qt_list_keys.h"

#include <QApplication>
#include <string_view>
#include <utility>

namespace zalvor::qt {

namespace {

// In the order of Qt's keys: what stands upon a letter, and what a space makes of it.
constexpr std::u16string_view marks = u"\u0300\u0301\u0302\u0303\u0304\u0306\u0307\u0308\u030A\u030B\u030C\u0327\u0328",
                              signs = u"`'^~¯˘˙\"°˝ˇ¸˛";
static_assert(marks.size() == signs.size());

struct {
    const QWidget* in = nullptr; // null: none waits for its letter
    std::size_t number = 0;
    quint64 typed_at = 0; // milliseconds
} accent;

bool is_accent(const QKeyEvent& press) {
    const bool is_command = press.modifiers() & (Qt::ControlModifier | Qt::AltModifier);
    return !is_command && press.key() >= Qt::Key_Dead_Grave && press.key() < Qt::Key_Dead_Grave + int(marks.size());
}

} // namespace

bool deliver_accented(QWidget& receiver, const QKeyEvent& press) {
    if (is_modifier(press)) return false;
    const bool is_forgotten = press.timestamp() - accent.typed_at >= longest_pause; // who hits it by mistake goes on
    const bool has_accent = std::exchange(accent.in, nullptr) == &receiver && !is_forgotten;
    if (is_accent(press)) {
        accent = {&receiver, std::size_t(press.key() - Qt::Key_Dead_Grave), press.timestamp()};
        return true;
    }
    if (!has_accent || !types_text(press)) return false;
    const QString letter = press.text() == " "
                               ? QString(QChar(signs[accent.number]))
                               : (press.text() + QChar(marks[accent.number])).normalized(QString::NormalizationForm_C);
    if (letter.size() != 1) return false;
    QInputMethodEvent whole;
    whole.setCommitString(letter);
    QApplication::sendEvent(&receiver, &whole);
    return true;
}

} // namespace zalvor::qt
