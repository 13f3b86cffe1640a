// Qt's half as our half sees it: the application, its turn in the wait, and what belongs to no window.
#include "platform/environment.h"
#include "platform/qt/desktop/qt_desktop.h"
#include "platform/qt/desktop/qt_manager.h"
#include "platform/qt/desktop/qt_tray.h"
#include "platform/qt/drawing/qt_canvas.h"
#include "platform/qt/drawing/qt_font.h"
#include "platform/qt/drawing/qt_look.h"
#include "platform/qt/keys/qt_held_keys.h"
#include "platform/qt/keys/qt_interrupt_key.h"
#include "platform/qt/keys/qt_list_keys.h"
#include "platform/qt/keys/qt_symbol_keys.h"
#include "platform/qt/printing/qt_printer.h"
#include "platform/qt/qt_dialog.h"
#include "platform/qt/qt_guest.h"
#include "platform/qt/qt_input.h"
#include "platform/qt/qt_menu.h"
#include "platform/qt/qt_process.h"
#include "platform/qt/qt_right_alt.h"
#include "platform/qt/qt_spoken_text.h"
#include "platform/qt/qt_threads.h"
#include "platform/qt/qt_window.h"

#include <QAbstractEventDispatcher>
#include <QAccessible>
#include <QApplication>
#include <QBuffer>
#include <QClipboard>
#include <QDrag>
#include <QFileDialog>
#include <QMessageBox>
#include <QMimeData>
#include <QScreen>
#include <QSessionManager>
#include <QSocketNotifier>
#include <QTimer>
#include <QToolTip>
#include <QWindow>
#include <clocale>
#include <cmath>
#include <deque>
#include <fcntl.h>
#include <poll.h>
#include <unistd.h>
#include <xcb/xcb.h>

namespace zalvor::qt {

// Set before Qt starts, because Qt's signals and events use it without asking whether it is there.
backend_host* host = nullptr;

namespace {

// What start_application found; once the display is lost, kind() answers `none` instead.
display kind_of_display = display::none;
pid_t our_thread = 0;
// How many are under way, one within another: waits for Qt's events, calls that Qt makes of our half (send_up), and
// waits in which nobody is served (meanwhile.h).
int waits_under_way = 0, calls_up = 0, waits_meanwhile = 0;

struct display_lost {};
// It stays true once it is set, and from then on unless_lost does no work.
bool display_is_lost = false;

// After this warning Qt would end the process: the one exception that crosses it.
void take_warning(QtMsgType type, const QMessageLogContext&, const QString& text) {
    // Only our thread has an unless_lost around its calls; on another one the exception would find
    // nobody to catch it. The words are Qt's own, and the test depends on them.
    if (text.startsWith("The X11 connection broke") && gettid() == our_thread) {
        display_is_lost = true;
        throw display_lost{};
    }
    // Other warnings are dropped unless the variable asks for them, but the last words before Qt
    // ends the process are always written.
    if (type == QtFatalMsg || qEnvironmentVariableIsSet("ZALVOR_QT_WARNINGS"))
        fprintf(stderr, "%s\n", qPrintable(text));
}

// For all calls in which Qt listens to the display.
template <class F> auto unless_lost(F work) -> decltype(work()) {
    // Gives what the work gives or, if the display is gone or goes meanwhile, an empty value of
    // that type: false, no text, a null picture.
    try {
        if (!display_is_lost) return work();
    } catch (const display_lost&) {
    }
    return decltype(work())();
}

class silenced_standard_error { // libpng writes there what it thinks of a damaged file
  public:
    silenced_standard_error() {
        // This holds for the whole process: what other threads write meanwhile is lost, too.
        const int nowhere = open("/dev/null", O_WRONLY | O_CLOEXEC);
        // Without a copy to return to, standard error stays as it is.
        if (kept >= 0) dup2(nowhere, STDERR_FILENO);
        close(nowhere);
    }
    ~silenced_standard_error() { dup2(kept, STDERR_FILENO), close(kept); }

  private:
    // Members are set before the constructor's body runs, so this is still the real standard
    // error.
    const int kept = fcntl(STDERR_FILENO, F_DUPFD_CLOEXEC, 0);
};

// Every event that Qt delivers on its main thread comes through notify, which lets us see input
// before the widget does and take it away.
class application final : public QApplication {
  public:
    using QApplication::QApplication;
    // Some of the browser engine's objects have no type information, which that check takes for damage.
    [[gnu::no_sanitize("vptr")]] bool notify(QObject* receiver, QEvent* event) override {
        if (receiver == this && event->type() == QEvent::Quit) { // from the manager of the desktop's session
            host->logged_out();
            // The event goes no further, or Qt would close the windows itself; whether and how to
            // end is for our half to say.
            stop_waiting();
            return true;
        }
        // Qt sends this before a widget is first shown, which is the time to change its ready-made
        // boxes.
        if (event->type() == QEvent::Polish) {
            if (auto* const box = qobject_cast<QFileDialog*>(receiver)) spare_files(*box);
            if (auto* const box = qobject_cast<QMessageBox*>(receiver)) take_no_unseen_answers(*box);
        }
        // Windows get keys and touches before their widgets do; here they are only watched, and go
        // on.
        if (receiver->isWindowType()) {
            watch_keys(*event);
            watch_fingers(static_cast<QWindow&>(*receiver), *event);
        }
        // What take_input has used up doesn't reach the widget.
        if (receiver->isWidgetType() && take_input(static_cast<QWidget&>(*receiver), *event)) return true;
        return QApplication::notify(receiver, event);
    }
};

void report_screens() {
    host->screens_changed();
    // Without this, our half would learn of it only when something else ends the wait.
    stop_waiting();
}

void report_shade() {
    host->shade_changed();
    stop_waiting();
}

void watch_screens() {
    const auto watch = [](QScreen* screen) {
        QObject::connect(screen, &QScreen::geometryChanged, qApp, report_screens);
    };
    std::ranges::for_each(QApplication::screens(), watch);
    // Screens that come later need the same connection as those that are there now.
    QObject::connect(qApp, &QGuiApplication::screenAdded, qApp, watch);
    QObject::connect(qApp, &QGuiApplication::screenAdded, qApp, report_screens);
    QObject::connect(qApp, &QGuiApplication::screenRemoved, qApp, report_screens);
}

void answer_session_manager(QSessionManager& manager) {
    manager.setRestartHint(QSessionManager::RestartNever);
    // Without leave to ask the user, nobody is asked and the session may end.
    if (manager.allowsInteraction() && !host->may_log_out()) manager.cancel();
    // Gives the right to ask back, so that the next program can have its turn.
    manager.release();
}

void start_application() {
    const bool offscreen_asked = qgetenv("QT_QPA_PLATFORM").startsWith("offscreen");
    const bool try_desktop = !offscreen_asked && !qEnvironmentVariableIsEmpty("DISPLAY");
    const passing_variables settings({
        {"QT_QPA_PLATFORM", try_desktop ? "xcb;offscreen" : "offscreen"}, // without the second, Qt would abort
        {"QT_ENABLE_HIGHDPI_SCALING", "0"},                               // a pixel is a pixel
        {"QT_SCALE_FACTOR", {}},
        {"QT_SCREEN_SCALE_FACTORS", {}},
        {"QT_NO_GLIB", "1"},
    });
    const keep_floating_flags flags;
    // Qt sets the locale from the environment when it starts. The name is copied, because a later
    // setlocale may overwrite the text that this one returns.
    const std::string locale = std::setlocale(LC_ALL, nullptr);
    // take_warning compares with it, so it comes before the handler.
    our_thread = gettid();
    qInstallMessageHandler(take_warning);
    QApplication::setAttribute(Qt::AA_DontUseNativeDialogs); // they need loops of their own
    QApplication::setAttribute(Qt::AA_DontUseNativeMenuBar);
    // QApplication keeps references to both for as long as it lives, so they can't be on the
    // stack.
    static char name[] = "zalvor", *arguments[] = {name, nullptr};
    static int count = 1;
    // From here on qApp leads to it, and close() deletes it.
    new application(count, arguments);
    keep_last_threads();
    std::setlocale(LC_ALL, locale.c_str());
    // A program without windows may still have work to do.
    QApplication::setQuitOnLastWindowClosed(false);
    note_desktop_theme(report_shade);
    set_look();
    offer_spoken_texts();
    QObject::connect(qApp, &QGuiApplication::focusWindowChanged, qApp, activation_changed);
    // The answer must be given while Qt waits for it; the manager can't be used after the signal.
    QObject::connect(qApp, &QGuiApplication::commitDataRequest, qApp, answer_session_manager, Qt::DirectConnection);
    watch_screens();
    // If DISPLAY is set but no server answers, Qt falls back to its offscreen platform. As nobody
    // asked for that, it counts as no display.
    kind_of_display = offscreen_asked ? display::offscreen : display::none;
    if (QApplication::platformName() == "xcb") kind_of_display = display::desktop;
    // What follows needs the X server.
    if (kind_of_display != display::desktop) return;
    watch_window_manager(window_has_come, keyboard_has_come);
    watch_right_alt();
    watch_held_keys();
}

// What ends Qt's sleep, besides its own events.
class wakers {
  public:
    // A descriptor to be read and written gets two notifiers; negative ones are skipped, as poll
    // does.
    wakers(std::span<const pollfd> descriptors, double seconds) {
        constexpr double longest = 3600, milliseconds = 1000;
        for (const pollfd& entry : descriptors) {
            if (entry.fd >= 0 && entry.events & POLLIN) notifiers.emplace_back(entry.fd, QSocketNotifier::Read);
            if (entry.fd >= 0 && entry.events & POLLOUT) notifiers.emplace_back(entry.fd, QSocketNotifier::Write);
        }
        // Below zero there is no limit. A longer wait than an hour ends after an hour, which keeps
        // the milliseconds well within an int, and rounding up keeps a tiny wait from becoming
        // none.
        if (seconds > 0)
            limit.start(int(std::ceil(std::min(seconds, longest) * milliseconds)), Qt::PreciseTimer, &bell);
    }

  private:
    // A notifier can't be moved, and a deque leaves its elements where they are.
    std::deque<QSocketNotifier> notifiers;
    // The timer needs a receiver; it does nothing with the event, whose coming is enough to end
    // the sleep.
    QObject bell;
    QBasicTimer limit;
};

QMimeData* mime_data_of(const clipboard_contents& contents) {
    // Whoever gets it owns it; set_clipboard passes it on to Qt's clipboard.
    auto* const data = new QMimeData;
    if (contents.text) data->setText(to_qt(*contents.text));
    if (contents.picture) data->setImageData(to_qt(contents.picture));
    for (const auto& [type, bytes] : contents.others) data->setData(type.c_str(), QByteArray::fromStdString(bytes));
    return data;
}

template <class Reader> auto read_clipboard(Reader read) {
    return unless_lost([&] {
        // The clipboard keeps this object and may replace it later, so readers copy what they
        // need.
        const QMimeData* const data = QApplication::clipboard()->mimeData();
        return data ? read(*data) : decltype(read(*data))();
    });
}

// The calls of our half into Qt. Many only pass on to functions of this namespace; what is kept
// here is the wait and its counts, and the care for a display that may go during a call.
class qt_backend final : public backend {
    // A member, not a local of wait(), so that an inner wait can drop what an outer one has set
    // up.
    std::optional<wakers> sleep_ends;

    display kind() override { return display_is_lost ? display::none : kind_of_display; }

    bool close() override {
        // While Qt is still at work further up the stack, deleting the application would take it
        // from under its callers. False: it is still there.
        if (gettid() != our_thread || waits_under_way > 0 || calls_up > 0) return false;
        return unless_lost([] {
            delete qApp;
            return true;
        });
    }

    // A procedure that Qt calls may wait in its turn. The outer wait is over by then: it gives up its wakers.
    bool wait(std::span<const pollfd> descriptors, double seconds) override {
        const keep_floating_flags flags;
        ++waits_under_way;
        sleep_ends.reset();
        // With 0 it doesn't sleep, so there is nothing to wake it from.
        if (seconds != 0) sleep_ends.emplace(descriptors, seconds);
        unless_lost([&] {
            if (!nobody_is_served()) note_keys_served();
            // With 0 it serves what is there already; otherwise it sleeps until something comes,
            // serves that and returns.
            QApplication::processEvents(seconds == 0 ? QEventLoop::AllEvents : QEventLoop::WaitForMoreEvents);
            tell_of_guest_presses();
            // Objects given to deleteLater wait for a loop that exec() runs, and here there is
            // none, so they are deleted by hand. That has to wait while calls from Qt are under
            // way, for those may still use them.
            if (calls_up == 0 && waits_meanwhile == 0) QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        });
        // No notifier may stay on a descriptor that the caller closes after the wait.
        sleep_ends.reset();
        // A lost display doesn't skip this, since its exception ends in unless_lost.
        --waits_under_way;
        return !display_is_lost;
    }

    bool wait_meanwhile(std::span<const pollfd> descriptors, double seconds) override {
        if (calls_up > 0 && seconds == 0) return !display_is_lost; // Qt is in the middle of something
        // The count tells the wait within, and whoever asks nobody_is_served, that keys aren't
        // being served and objects must stay.
        ++waits_meanwhile;
        const bool has_display = wait(descriptors, seconds);
        --waits_meanwhile;
        return has_display;
    }

    void play_deferred_input() override { unless_lost(qt::play_deferred_input); }

    void flush() override {
        // Paints what is due first, so that the requests for it are among those that are flushed.
        unless_lost([] { QApplication::sendPostedEvents(nullptr, QEvent::UpdateRequest); });
        if (!display_is_lost && x_server()) xcb_flush(x_server()); // Qt does so only when it sleeps
    }

    bool has_window_to_come() override {
        return !display_is_lost && std::ranges::any_of(QApplication::topLevelWidgets(), [](const QWidget* window) {
            // It is shown, but the server hasn't brought it up yet. A minimised one isn't waited
            // for, as it may not come at all.
            return window->isVisible() && !window->isMinimized() && !window->windowHandle()->isExposed();
        });
    }

    std::unique_ptr<window_peer> make_peer(window_id window, const window_plan& plan, window_peer* parent) override {
        return qt::make_peer(window, plan, parent);
    }
    window_id active_window() override { return qt::active_window(); }

    void pop_up_menu(window_id owner, const menu& shown, point on_screen, alignment across) override {
        qt::pop_up_menu(owner, shown, on_screen, across);
    }
    bool pop_up_is_open() override { return QApplication::activePopupWidget(); }
    bool box_is_open() override { return pop_up_is_open() || QApplication::activeModalWidget(); }
    void close_pop_ups() override {
        // They lie one upon another and the top one goes first. One that refuses to close ends the
        // loop, which would otherwise never end.
        while (QWidget* const open = QApplication::activePopupWidget())
            if (!open->close()) return;
    }

    // Plays the key to an open pop-up or else to a modal box, and answers whether it ends there.
    // If a list closes by a Tab that it doesn't claim, the answer is false, and the form gets the
    // Tab, too.
    bool keeps_key(const msg::key_down& press) override {
        const bool was_open = pop_up_is_open();
        // A pop-up may be open above a modal box, so it comes first.
        QWidget* const keeper = was_open ? QApplication::activePopupWidget() : QApplication::activeModalWidget();
        is_kept_by_list = press.code != key::tab;
        if (keeper) play_key(keeper->focusWidget() ? *keeper->focusWidget() : *keeper, press);
        // Reads the list's answer and clears it in one step, so that it doesn't hold for a later
        // key.
        const bool is_kept = std::exchange(is_kept_by_list, false);
        const bool leads_on = !is_kept && was_open && !pop_up_is_open(); // from a list that it has closed
        // The keeper may be gone by now; this only asks whether there was one.
        return keeper && !leads_on;
    }

    std::vector<screen_facts> screens() override {
        std::vector<screen_facts> all;
        for (const QScreen* const screen : QApplication::screens())
            all.push_back({from_qt(screen->geometry()), from_qt(screen->availableGeometry()),
                           from_qt(screen->physicalSize().toSize()), qRound(screen->logicalDotsPerInch()),
                           screen->depth()});
        return all;
    }
    point pointer() override { return from_qt(QCursor::pos()); }
    int buttons_held() override { return QApplication::mouseButtons().toInt(); }
    void move_pointer(point to) override { QCursor::setPos(to_qt(to)); }
    bool key_is_locked(key code) override { return qt::key_is_locked(code); }
    void end_letter_search() override { end_search(); }
    std::u32string key_for_character(char32_t c) override { return qt::key_for_character(c); }

    void set_overriding_cursor(const cursor& shown) override {
        // Qt stacks these cursors. Taking the last one off first leaves at most one, and
        // `inherited` without a picture leaves none.
        QApplication::restoreOverrideCursor();
        if (shown.picture || shown.shape != cursor_shape::inherited) QApplication::setOverrideCursor(to_qt(shown));
    }
    void show_tip(point on_screen, std::u32string_view text) override {
        QToolTip::showText(to_qt(on_screen), tip_text(text));
    }
    std::unique_ptr<tray_icon> make_tray_icon(window_id told) override { return qt::make_tray_icon(told); }
    void beep() override { QApplication::beep(); }
    bool has_reader() override { return QAccessible::isActive(); }
    void watch_interrupt_key(void (*pressed)()) override { qt::watch_interrupt_key(pressed); }
    void watch_ctrl_c(void (*pressed)(), void (*display_has_gone)()) override {
        qt::watch_ctrl_c(pressed, display_has_gone);
    }
    int menu_bar_height() override { return qt::menu_bar_height(); }
    bool desktop_is_dark() override { return qt::desktop_is_dark(); }

    font make_font(const font_plan& plan) override { return std::make_shared<qt_typeface>(plan); }
    std::vector<font_plan> font_faces() override { return qt::font_faces(); }
    bool add_font_file(std::u32string_view path) override {
        return QFontDatabase::addApplicationFont(to_qt(path)) >= 0;
    }
    std::unique_ptr<canvas> draw_on(const image& pixels) override { return qt::draw_on(pixels); }

    image scale(const image& from, extent to) override {
        // The picture fills the new size even if its proportions change.
        return from_qt(view_of(from).scaled(to_qt(to), Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
    }
    image decode(std::string_view bytes) override {
        const silenced_standard_error meanwhile;
        const QByteArrayView data(bytes.data(), bytes.size());
        const QImage picture = QImage::fromData(data);
        // Qt knows most formats by their first bytes; what it doesn't recognise is tried once more
        // as a cursor.
        return from_qt(picture.isNull() ? QImage::fromData(data, "cur") : picture);
    }
    std::string encode(const image& picture, image_format format) override {
        // In the order of image_format, whose value is the index. A picture that can't be saved
        // gives an empty string.
        constexpr const char* names[] = {"png", "bmp", "ico", "jpeg"};
        QBuffer file;
        return view_of(picture).save(&file, names[int(format)]) ? file.data().toStdString() : std::string();
    }

    dialog<box_choice> message_box(window_peer* owner, const message_box_plan& plan) override {
        return qt::message_box(frame_of(owner), plan);
    }
    dialog<file_choice> file_box(window_peer* owner, const file_box_plan& plan) override {
        return qt::file_box(frame_of(owner), plan);
    }
    dialog<font_choice> font_box(window_peer* owner, const font_choice& first, font_filter offered) override {
        return qt::font_box(frame_of(owner), first, offered);
    }
    dialog<colour> colour_box(window_peer* owner, colour first, shared_colours own) override {
        return qt::colour_box(frame_of(owner), first, own);
    }

    std::vector<std::u32string> printers() override { return qt::printers(); }
    std::optional<printer_facts> facts_of(const printer_address& printer) override { return qt::facts_of(printer); }
    page_metrics measure_page(const print_settings& settings) override { return qt::measure_page(settings); }
    std::unique_ptr<print_job> start_print_job(const print_settings& settings, std::u32string_view title) override {
        return qt::start_print_job(settings, title);
    }
    dialog<print_choice> print_box(window_peer* owner, const print_choice& first) override {
        return qt::print_box(frame_of(owner), first);
    }

    void watch_clipboard(window_id observer) override {
        // Nothing ends this connection but the end of the application; a further call adds another
        // observer.
        QObject::connect(QApplication::clipboard(), &QClipboard::dataChanged, qApp,
                         [=] { post(observer, clipboard_changed{}); });
    }
    void set_clipboard(const clipboard_contents& contents) override {
        unless_lost([&] { QApplication::clipboard()->setMimeData(mime_data_of(contents)); });
    }
    std::optional<std::u32string> clipboard_text() override {
        return read_clipboard(
            [](const QMimeData& data) { return data.hasText() ? std::optional(from_qt(data.text())) : std::nullopt; });
    }
    image clipboard_picture() override {
        // Without a picture the value is empty and becomes a null one.
        return read_clipboard([](const QMimeData& data) { return from_qt(data.imageData().value<QImage>()); });
    }
    std::optional<std::string> clipboard_bytes(const std::string& type) override {
        return read_clipboard([&](const QMimeData& data) {
            return data.hasFormat(type.c_str()) ? std::optional(data.data(type.c_str()).toStdString()) : std::nullopt;
        });
    }
    std::vector<std::string> clipboard_types() override {
        return read_clipboard([](const QMimeData& data) {
            std::vector<std::string> types;
            for (const QString& type : data.formats()) types.push_back(type.toStdString());
            return types;
        });
    }
    void set_selected_text(std::u32string_view text) override {
        // X's second clipboard, which holds the selected text and is pasted with the middle
        // button; the usual one stays as it is.
        unless_lost([&] { QApplication::clipboard()->setText(to_qt(text), QClipboard::Selection); });
    }
    std::u32string selected_text() override {
        return unless_lost([] { return from_qt(QApplication::clipboard()->text(QClipboard::Selection)); });
    }
    void drag_text(std::u32string_view text) override {
        unless_lost([&] {
            QDrag* const dragged = new QDrag(qApp); // it goes by itself
            dragged->setMimeData(new QMimeData);
            dragged->mimeData()->setText(to_qt(text));
            // Returns when the text has been dropped or the drag given up; events are served
            // meanwhile.
            dragged->exec(Qt::CopyAction);
        });
    }
};

} // namespace

bool on_desktop() { return kind_of_display == display::desktop; }
xcb_connection_t* x_server() {
    const auto* const x11 = qApp->nativeInterface<QNativeInterface::QX11Application>();
    // Null on another platform, such as offscreen.
    return x11 ? x11->connection() : nullptr;
}
bool has_lost_the_display() { return display_is_lost; }
bool called_from_qt() { return calls_up > 0; }
bool nobody_is_served() { return waits_meanwhile > 0; }

void stop_waiting() {
    // Outside a wait the dispatcher would remember the call, and the next sleep would end at once
    // for no reason.
    if (waits_under_way > 0) QAbstractEventDispatcher::instance()->wakeUp();
}

reply send_up(message sent) {
    // While this is above 0, Qt is in the middle of a call: close() refuses, and wait() leaves
    // deferred deletions for later.
    ++calls_up;
    const reply answered = host->send(sent);
    --calls_up;
    // The message may have changed what our half waits for, so both its wait and Qt's sleep end.
    // Outside a wait there is nobody to wake.
    if (waits_under_way > 0) host->wake();
    stop_waiting();
    return answered;
}

} // namespace zalvor::qt

extern "C" [[gnu::visibility("default")]] zalvor::backend* zalvor::zalvor_open_backend(backend_host& host) {
    // Comes first, because starting the application already connects signals that use it.
    qt::host = &host;
    // Null tells the caller that there is no backend; Qt hasn't been started then.
    if (!qt::prepare_system()) return nullptr;
    qt::start_application();
    static auto* const one = new qt::qt_backend; // never destroyed
    return one;
}
