#include "platform/qt/desktop/qt_desktop.h"

#include <QApplication>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVariant>
#include <QPalette>
#include <QTimer>
#include <optional>
#include <utility>

namespace zalvor::qt {

namespace {

bool theme_is_dark = false; // as Qt found it
bool is_dark = false;
void (*tell_of_shade)() = nullptr;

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

// It takes a call of another program, so it is asked only when it says that something has changed. A timer stands
// between, since one change of the desktop may be told as several.
void watch_settings_portal() {
    is_dark = ask_settings_portal().value_or(theme_is_dark);
    if (!qEnvironmentVariableIsSet("DBUS_SESSION_BUS_ADDRESS")) return;
    auto* const soon = new QTimer(qApp);
    soon->setSingleShot(true);
    QObject::connect(soon, &QTimer::timeout, qApp, [] {
        const bool now = ask_settings_portal().value_or(theme_is_dark);
        if (std::exchange(is_dark, now) != now) tell_of_shade();
    });
    QDBusConnection::sessionBus().connect("org.freedesktop.portal.Desktop", "/org/freedesktop/portal/desktop",
                                          "org.freedesktop.portal.Settings", "SettingChanged", soon, SLOT(start()));
}

} // namespace

void note_desktop_theme(void (*shade_changed)()) {
    tell_of_shade = shade_changed;
    constexpr int half = 128;
    theme_is_dark = QApplication::palette().color(QPalette::Window).lightness() < half;
}

bool desktop_is_dark() {
    if (const QString theme = qEnvironmentVariable("GTK_THEME"); !theme.isEmpty())
        return theme.endsWith("dark", Qt::CaseInsensitive);
    static const bool watched = (watch_settings_portal(), true);
    return watched && is_dark;
}

} // namespace zalvor::qt
