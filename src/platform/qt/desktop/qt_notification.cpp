/*
 * Shows one desktop notification at a time over D-Bus, and closes it again. Both methods go
 * through one blocking call, and the id that the service answers with links them: zero means that
 * nothing is known to be shown.
 */
#include "platform/qt/desktop/qt_notification.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <utility>

namespace zalvor::qt {

namespace {

// Without a bus the empty message is no reply, so show takes it as a failure.
QDBusMessage call_service(const QString& method, const QVariantList& arguments) {
    constexpr int patience_ms = 1000;
    if (!qEnvironmentVariableIsSet("DBUS_SESSION_BUS_ADDRESS")) return {}; // or a bus would be started for us
    QDBusMessage call = QDBusMessage::createMethodCall(
        "org.freedesktop.Notifications", "/org/freedesktop/Notifications", "org.freedesktop.Notifications", method);
    call.setArguments(arguments);
    return QDBusConnection::sessionBus().call(call, QDBus::Block, patience_ms);
}

} // namespace

bool desktop_notification::show(const balloon_plan& plan, int milliseconds) {
    constexpr const char* icons[] = {"", "dialog-information", "dialog-warning", "dialog-error"};
    const QString text = to_qt(plan.text).toHtmlEscaped(); // the service may know tags
    // The old id goes along, so that the new text replaces that notification. It is zeroed first:
    // if the call fails, show answers false.
    const QDBusMessage reply =
        call_service("Notify", {"zalvor", std::exchange(id, 0), icons[int(plan.icon)], to_qt(plan.title), text,
                                QStringList(), QVariantMap(), milliseconds});
    if (reply.type() == QDBusMessage::ReplyMessage && !reply.arguments().isEmpty()) id = reply.arguments()[0].toUInt();
    return id != 0;
}

bool desktop_notification::close() {
    if (id == 0) return false;
    call_service("CloseNotification", {std::exchange(id, 0)});
    return true;
}

} // namespace zalvor::qt
