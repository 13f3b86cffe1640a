/*
 * Puts an icon into the desktop's panel and posts what happens to it to one window. Clicks become
 * mouse messages, and a balloon is told as shown and then as clicked, hidden or timed out. Where
 * there is no system tray, the balloon goes to a desktop notification instead, with the same
 * timer. That timer also records whether a balloon is still up, so its end is told once.
 */
#include "platform/qt/desktop/qt_tray.h"

#include "platform/qt/desktop/qt_notification.h"
#include "platform/qt/qt_input.h"

#include <QApplication>
#include <QSystemTrayIcon>
#include <QTimer>

namespace zalvor::qt {

namespace {

constexpr int balloon_milliseconds = 10'000;

// Nothing is sent from here, only posted: so it is never deleted inside one of its own signals.
class qt_tray_icon final : public tray_icon {
    using balloon = msg::balloon_changed;

  public:
    // The application owns the icon, and the icon owns the timer. If the application goes first it
    // deletes both, and the QPointer turns null.
    explicit qt_tray_icon(window_id told) : told(told), icon(new QSystemTrayIcon(qApp)), expiry(new QTimer(icon)) {
        expiry->setSingleShot(true);
        QObject::connect(icon, &QSystemTrayIcon::activated, [this](auto reason) { report_click(reason); });
        QObject::connect(icon, &QSystemTrayIcon::messageClicked, [this] { end_balloon({balloon::clicked}); });
        QObject::connect(expiry, &QTimer::timeout, [=] { post(told, balloon{balloon::timed_out}); });
    }
    ~qt_tray_icon() override {
        if (can_call_qt()) delete icon;
    }

    void set_picture(const image& picture) override {
        if (!can_call_qt()) return;
        // A null picture becomes a single pixel, so that the icon still has something to show.
        icon->setIcon(QPixmap::fromImage(to_qt(picture ? picture : blank_picture())));
        icon->show();
    }

    void set_tip(std::u32string_view text) override {
        if (can_call_qt()) icon->setToolTip(to_qt(text));
    }

    bool show_balloon(const balloon_plan& plan) override {
        if (!can_call_qt()) return false;
        // This comes before the new balloon restarts the timer: otherwise the end of the old one
        // would go untold.
        end_balloon({balloon::hidden});
        if (!QSystemTrayIcon::isSystemTrayAvailable()) return show_notification(plan);
        // An empty text takes the balloon away; its end has just been posted, and no timer is
        // started.
        if (plan.text.empty()) {
            icon->showMessage({}, {});
            return true;
        }
        // The cast below needs both enumerations to number their icons alike.
        static_assert(int(balloon_icon::error) == QSystemTrayIcon::Critical);
        const QString title = to_qt(plan.title), text = to_qt(plan.text);
        if (plan.picture)
            icon->showMessage(title, text, QPixmap::fromImage(to_qt(plan.picture)), balloon_milliseconds);
        else
            icon->showMessage(title, text, QSystemTrayIcon::MessageIcon(plan.icon), balloon_milliseconds);
        note_shown();
        return true;
    }

  private:
    bool show_notification(const balloon_plan& plan) {
        if (plan.text.empty()) return notification.close();
        const bool shows = notification.show(plan, balloon_milliseconds);
        if (shows) note_shown();
        return shows;
    }

    void note_shown() {
        expiry->start(balloon_milliseconds);
        post(told, balloon{balloon::shown});
    }

    static image blank_picture() { return std::make_shared<pixel_grid>(extent{1, 1}, colours::clear, true); }
    bool can_call_qt() const { return icon && !has_lost_the_display(); } // the application may have gone first

    // Any reason but Context and MiddleClick counts as the left button. A double click comes as a
    // press marked as double, then a release.
    void report_click(QSystemTrayIcon::ActivationReason reason) {
        button which = button::left;
        if (reason == QSystemTrayIcon::Context) which = button::right;
        if (reason == QSystemTrayIcon::MiddleClick) which = button::middle;
        const shift_state shift = shift_of(QApplication::queryKeyboardModifiers());
        post(told, msg::mouse_down{{}, which, shift, reason == QSystemTrayIcon::DoubleClick});
        post(told, msg::mouse_up{{}, which, shift});
    }

    // Posts only while the timer runs. A click after 4 seconds posts clicked and stops the timer,
    // so timed_out doesn't follow; a click after the 10 seconds posts nothing.
    void end_balloon(balloon how) {
        if (expiry->isActive()) post(told, how);
        expiry->stop();
    }

    const window_id told;
    const QPointer<QSystemTrayIcon> icon;
    QTimer* const expiry;
    desktop_notification notification;
};

} // namespace

std::unique_ptr<tray_icon> make_tray_icon(window_id told) { return std::make_unique<qt_tray_icon>(told); }

} // namespace zalvor::qt
