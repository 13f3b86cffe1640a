#include "platform/qt/qt_desktop.h"

#include <QApplication>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVariant>
#include <QPalette>
#include <optional>

namespace zalvor::qt {

namespace {

bool theme_is_dark = false; // as Qt found it

// Most desktops answer this question, whichever toolkit they are made with.
std::optional<bool> ask_settings_portal() {
    enum preference : uint { none, dark, light };
    constexpr int patience_ms = 300;
    if (!qEnvironmentVariableIsSet("DBUS_SESSION_BUS_ADDRESS")) return {}; // or a bus would be started for us
    QDBusMessage question = QDBusMessage::createMethodCall(
        "org.freedesktop.portal.Desktop", "/org/freedesktop/portal/desktop", "org.freedesktop.portal.Settings", "Read");
    question << "org.freedesktop.appearance"
             << "color-scheme";
    const QDBusMessage reply = QDBusConnection::sessionBus().call(question, QDBus::Block, patience_ms);
    if (reply.type() != QDBusMessage::ReplyMessage || reply.arguments().isEmpty()) return {};
    QVariant value = reply.arguments().front();
    while (value.canConvert<QDBusVariant>()) value = value.value<QDBusVariant>().variant();
    const uint prefers = value.toUInt();
    return prefers == none ? std::nullopt : std::optional(prefers == dark);
}

} // namespace

void note_desktop_theme() {
    constexpr int half = 128;
    theme_is_dark = QApplication::palette().color(QPalette::Window).lightness() < half;
}

bool desktop_is_dark() {
    static const bool answer = [] { // asked once: it takes a call of another program
        if (const QString theme = qEnvironmentVariable("GTK_THEME"); !theme.isEmpty())
            return theme.endsWith("dark", Qt::CaseInsensitive);
        return ask_settings_portal().value_or(theme_is_dark);
    }();
    return answer;
}

} // namespace zalvor::qt
