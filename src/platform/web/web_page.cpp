/*
 * Shows a web page in a widget of the program through Qt WebEngine, carries out the program's
 * calls on it and sends its events back as messages. `page` takes the calls and hands them to
 * `page_view`, which owns the engine's page, the table of aliases and the listener. Scripts,
 * prints and departures that must wait for a print go through one queue, `steps`; `go_on` takes
 * from it what the state of loading and printing allows, and runs again when that state changes.
 * `make_page` opens the listener and stores its port before the program can load anything.
 */
#include "platform/web/web_page.h"

#include "platform/qt/qt_written_file.h"
#include "platform/web/web_listener.h"

#include <QAction>
#include <QApplication>
#include <QBoxLayout>
#include <QDeadlineTimer>
#include <QFileInfo>
#include <QScreen>
#include <QSslCertificate>
#include <QTimer>
#include <QWebEngineClientCertificateSelection>
#include <QWebEngineLoadingInfo>
#include <QWebEngineNewWindowRequest>
#include <QWebEnginePage>
#include <QWebEngineSettings>
#include <QWebEngineView>
#include <cmath>
#include <deque>

namespace zalvor::web {

namespace {

constexpr double zoom_step = 1.2, least_zoom = 0.25, most_zoom = 5;
double zoom_factor(double level) { // pages are written for 96 dots to the inch
    constexpr double usual_dpi = 96;
    const double of_screen = QGuiApplication::primaryScreen()->logicalDotsPerInch() / usual_dpi;
    // On a screen of 96 dots level 2 gives 1.44, on one of 120 dots 1.8. At 96 dots level 9 would
    // give 5.16 and is held at 5, level -8 would give 0.23 and is held at 0.25.
    return std::clamp(std::pow(zoom_step, level) * of_screen, least_zoom, most_zoom);
}

// The paper's size comes in micrometres: 210000 by 297000 is A4. A width or height of 0 or less
// gives A4 too. Margins that are neither usual nor given stay at zero.
QPageLayout layout_of(const pdf_settings& given) {
    constexpr double micrometres = 1000, usual_margin = 10; // in a millimetre; millimetres
    using kind = pdf_settings::margin_kind;
    const QPageSize own(QSizeF(given.width, given.height) / micrometres, QPageSize::Millimeter);
    const auto [top, right, bottom, left] = given.margins;
    QMarginsF margins;
    if (given.margins_are == kind::usual) margins += usual_margin;
    // The settings begin with the top margin, `QMarginsF` with the left one.
    if (given.margins_are == kind::given) margins = QMarginsF(left, top, right, bottom);
    return {given.width > 0 && given.height > 0 ? own : QPageSize(QPageSize::A4),
            given.landscape ? QPageLayout::Landscape : QPageLayout::Portrait, margins, QPageLayout::Millimeter};
}

// A name that the certificate lacks becomes an empty string. Qt writes the serial number as hex
// digits with colons between them, which `fromHex` skips: 01:a2 becomes two bytes.
certificate certificate_of(const QSslCertificate& given) {
    const auto first = [](const QStringList& all) { return all.value(0).toStdString(); };
    return {{first(given.subjectInfo(QSslCertificate::CommonName)), given.subjectDisplayName().toStdString(),
             first(given.subjectInfo(QSslCertificate::CountryName))},
            {first(given.issuerInfo(QSslCertificate::CommonName)), given.issuerDisplayName().toStdString(),
             first(given.issuerInfo(QSslCertificate::CountryName))},
            QByteArray::fromHex(given.serialNumber()).toStdString(),
            given.toDer().toStdString()};
}

// A script's boxes wait for the user. Where there is none they are cancelled at once.
class scripted_page final : public QWebEnginePage {
  public:
    using QWebEnginePage::QWebEnginePage;

  private:
    // On the offscreen platform nobody could close a box, and the script would stand still in it.
    // Returning false is what a script sees as Cancel.
    static bool has_user() { return QApplication::platformName() != "offscreen"; }

    void javaScriptAlert(const QUrl& from, const QString& text) override {
        if (has_user()) QWebEnginePage::javaScriptAlert(from, text);
    }
    bool javaScriptConfirm(const QUrl& from, const QString& text) override {
        return has_user() && QWebEnginePage::javaScriptConfirm(from, text);
    }
    bool javaScriptPrompt(const QUrl& from, const QString& text, const QString& first, QString* typed) override {
        return has_user() && QWebEnginePage::javaScriptPrompt(from, text, first, typed);
    }
};

// It is a child of its site, and goes with that at the latest.
class page_view final : public QWebEngineView {
  public:
    page_view(QWidget* site, mailer to)
        : QWebEngineView(site), post{[this, to](queued_message posted) {
              // Once the page is leaving, its messages are dropped here, those of the listener and
              // its sockets included, since they were given this same `post`.
              if (!is_leaving) to.send(std::move(posted));
          }},
          server(sites, post) {
        // Comes first, because the settings, actions and signals used below are those of the page
        // that is set at the time.
        setPage(new scripted_page(this));
        page()->setUrlRequestInterceptor(&sites);
        settings()->setAttribute(QWebEngineSettings::AutoLoadIconsForPage, false);
        settings()->setAttribute(QWebEngineSettings::LocalContentCanAccessRemoteUrls, true); // as in any browser
        for (const auto unserved :
             {QWebEnginePage::SavePage, QWebEnginePage::ViewSource, QWebEnginePage::DownloadLinkToDisk,
              QWebEnginePage::DownloadImageToDisk, QWebEnginePage::DownloadMediaToDisk})
            page()->action(unserved)->setVisible(false);
        connect(page(), &QWebEnginePage::loadingChanged, this, &page_view::follow_loading);
        connect(page(), &QWebEnginePage::urlChanged, this, [this](const QUrl& now) {
            sites.shown = now;
            // A move to a fragment of the same page starts no load, so `follow_loading` would not
            // hear of it and the queue would wait on.
            if (now == destination && !page()->isLoading()) arrive(); // at another place of the same page
        });
        connect(page(), &QWebEnginePage::titleChanged, this, &page_view::report_title);
        connect(page(), &QWebEnginePage::newWindowRequested, this, &page_view::report_popup);
        connect(page(), &QWebEnginePage::selectClientCertificate, this, &page_view::ask_for_certificate);
        connect(page(), &QWebEnginePage::windowCloseRequested, this, [this] { post(msg::page_close_asked{}); });
        connect(page(), &QWebEnginePage::renderProcessTerminated, this, &page_view::lose_process);
        setZoomFactor(zoom_factor(level));
        departure.setSingleShot(true);
        connect(&departure, &QTimer::timeout, this, [this] { load(destination); });
        patience.setSingleShot(true);
        connect(&patience, &QTimer::timeout, this, &page_view::hurry);
    }
    // The page uses `sites` as its interceptor, and the queued steps hold pointers to the page and
    // to this view. Left to the base class, the page would outlive these members. `setPage`
    // deletes a page that is a child of its view; the `QPointer` is null after that, and the
    // `delete` does nothing.
    ~page_view() override { // while what they use is still there
        steps.clear();
        tools.reset();
        const QPointer<QWebEnginePage> shown = page();
        shown->disconnect(this);
        setPage(nullptr);
        delete shown;
    }

    const mailer post;
    // Addresses that APL answers are loaded from our own listener, each site under an alias: see web_sites.h.
    site_table sites;
    // Must stand after `post` and `sites`: it is built from both and keeps a reference to `sites`,
    // and members go in the reverse order.
    listener server;
    double level = 0; // of the zoom, as it was last set

    // Of several in a row only the last is loaded.
    void go_to(const QUrl& url, const std::optional<std::string>& html = {}) {
        // All of this changes at the departure and not at the call: while a print is pending, the
        // page shown may still ask for its HTML, and is judged by the site trusted so far.
        const auto depart = [=, this] {
            server.home_page = html;
            destination = url;
            sites.trust(url);
            is_on_its_way = true;
            departure.start(0);
        };
        // Without a pending print there is no need to queue. Scripts that still wait for the
        // former page then run in the new one, once it has arrived.
        is_to_be_printed() ? in_turn({step::departure, depart}) : depart();
    }

    void when_loaded(std::function<void()> work) { in_turn({step::script, std::move(work)}); }

    // `job` must call `when_done` exactly when its print has ended, well or badly. Until then
    // `is_printing` holds back the whole queue, departures too.
    void print(std::function<void(const std::function<void()>& when_done)> job) {
        in_turn({step::print, [=, this] {
                     if (page()->renderProcessPid() == 0) return; // it broke, and would never answer
                     is_printing = true;
                     job([this] {
                         is_printing = false;
                         go_on();
                     });
                 }});
    }

    bool is_to_be_printed() const { return is_printing || std::ranges::count(steps, step::print, &step::is); }

    // True means that the page still needs time: a print is running or queued, or the engine is
    // settling. Setting `is_leaving` first silences the messages and lets `go_on` start `patience`
    // for a page that is still loading.
    bool prints_before_it_goes() {
        is_leaving = true;
        go_on();
        return is_to_be_printed() || !settling.hasExpired();
    }

    void show_tools(bool shown) {
        constexpr QSize first_size{900, 600};
        // Hiding destroys the window. One that the user has closed still exists, and `show` below
        // brings it back.
        if (!shown) return tools.reset();
        if (!tools) {
            tools = std::make_unique<QWebEngineView>();
            tools->setWindowTitle("Developer Tools");
            tools->resize(first_size);
            page()->setDevToolsPage(tools->page());
        }
        tools->show();
    }

  private:
    std::unique_ptr<QWebEngineView> tools;
    QUrl destination;
    QTimer departure;
    bool is_on_its_way = false, was_stopped = false, is_leaving = false;

    // A page stays as it is until it has been printed: what the program asks for after that waits.
    struct step {
        enum kind { departure, script, print } is;
        std::function<void()> take;
    };
    // Taken from the front, in the order of the calls. A departure may be taken while a page is
    // still on its way; scripts and prints need one that has arrived.
    std::deque<step> steps;
    bool is_printing = false; // one file at a time: the engine forgets what else it is asked for
    QTimer patience;          // with a page that comes so slowly that another one, or the session's end, waits
    QDeadlineTimer settling;  // of the engine, once a page's process has gone: a session that ends sooner breaks it

    void in_turn(step next) {
        steps.push_back(std::move(next));
        go_on();
    }

    // Take script, print, departure, script on a page that has arrived. The first script runs and
    // the print starts, which ends the loop. `when_done` calls again: the departure is taken and
    // sets `is_on_its_way`, so the last script waits until `arrive` calls.
    void go_on() {
        constexpr int longest = 10'000; // milliseconds
        while (!steps.empty() && !is_printing && (!is_on_its_way || steps.front().is == step::departure)) {
            // Taken off the queue before it runs, since a step may come back into `go_on` and
            // would otherwise be taken twice.
            const step next = std::move(steps.front());
            steps.pop_front();
            next.take();
        }
        const bool others_wait = is_leaving || std::ranges::count(steps, step::departure, &step::is);
        // A timer that already runs is left alone, so that further calls don't prolong the wait.
        if (is_on_its_way && others_wait && !patience.isActive()) patience.start(longest);
    }

    // What has come of the page is printed. A page that doesn't answer to that either is given up.
    void hurry() {
        // The first time the load is merely stopped, which normally leads to `arrive` and so to
        // the waiting prints. If it doesn't, `go_on` starts the timer anew, and the second time
        // the steps before the next departure are discarded. With no departure in the queue that
        // is all of them, so a session's end is not held up.
        if (std::exchange(was_stopped, true))
            steps.erase(steps.begin(), std::ranges::find(steps, step::departure, &step::is));
        page()->triggerAction(QWebEnginePage::Stop);
        go_on();
    }

    // Failure counts as arrival just as success does, or the steps would wait for ever. While
    // `departure` is active, events still belong to the page being left. Addresses are compared in
    // their original form, because `destination` is what the program named and the engine reports
    // the alias.
    void follow_loading(const QWebEngineLoadingInfo& loading) {
        if (loading.status() == QWebEngineLoadingInfo::LoadStartedStatus || departure.isActive()) return;
        const QUrl loaded = sites.original_of(loading.url()).value_or(loading.url());
        if (loading.status() == QWebEngineLoadingInfo::LoadStoppedStatus && loaded != destination) return; // the former
        arrive();
    }

    void arrive() {
        is_on_its_way = was_stopped = false;
        patience.stop();
        go_on();
    }

    // It will never answer, and the next page gets another one.
    void lose_process() {
        constexpr int moment = 200; // milliseconds
        // `prints_before_it_goes` answers true until this has run out.
        settling.setRemainingTime(moment);
        // The engine's callback will not come any more, so `when_done` can't reset this. Prints
        // that still wait are skipped in `print`, as long as there is no process.
        is_printing = false;
        go_on();
    }

    // For an intercepted page that address would hold the alias, which means nothing to the
    // program.
    void report_title(const QString& title) { // a page that has none is called by its address
        if (!sites.mentions_alias(title)) post(msg::page_titled{title.toStdString()});
    }

    // The request is not given a page, so the engine opens no window; what happens is left to the
    // program. An empty geometry means that the script asked for no particular place.
    void report_popup(QWebEngineNewWindowRequest& request) {
        const QUrl url = sites.original_of(request.requestedUrl()).value_or(request.requestedUrl());
        const QRect asked = request.requestedGeometry();
        const auto place = zalvor::rect::at({asked.x(), asked.y()}, {asked.width(), asked.height()});
        post(msg::page_popup_asked{url.toEncoded().toStdString(), asked.isEmpty() ? std::nullopt : std::optional(place),
                                   request.isUserInitiated(),
                                   request.destination() == QWebEngineNewWindowRequest::InNewDialog});
    }

    void ask_for_certificate(QWebEngineClientCertificateSelection selection) {
        const QList<QSslCertificate> all = selection.certificates();
        std::vector<certificate> choice;
        std::ranges::transform(all, std::back_inserter(choice), certificate_of);
        const QUrl host = selection.host();
        // The answer is an index into `all`, whose order `choice` keeps. Null, from a question
        // dropped unanswered, becomes -1, and like any index out of range it continues without a
        // certificate.
        const auto settle = [=](const int* chosen) mutable {
            const int index = chosen ? *chosen : -1;
            index >= 0 && index < all.size() ? selection.select(all[index]) : selection.selectNone();
        };
        post(msg::page_certificate_asked{host.host().toStdString(), host.port(), choice, ask<int>(this, settle)});
    }
};

// Doesn't own the view, which is a child of the site's widget.
class page final : public browser_page {
  public:
    explicit page(page_view* made) : view(made) {}

    void window_seturl(const std::string& url) override {
        // Going home without HTML clears `home_page`. `fromUserInput` also takes what people type,
        // such as a host name without a scheme.
        view->go_to(url.empty() ? home_url() : QUrl::fromUserInput(QString::fromStdString(url)));
    }
    void window_sethtml(const std::string& bytes) override { view->go_to(home_url(), bytes); }

    void set_intercept_maps(const std::vector<url_rule>& rules) override { view->sites.set_rules(rules); }
    void allowcontextmenu(bool allowed) override {
        view->setContextMenuPolicy(allowed ? Qt::DefaultContextMenu : Qt::PreventContextMenu);
    }

    void setzoomlevel(double level) override { view->setZoomFactor(zoom_factor(view->level = level)); }
    double getzoomlevel() const override { // the user may have turned the wheel
        const double factor = view->zoomFactor();
        // Comparing with the factor of the last level returns that level unchanged even where it
        // was clamped: after setting 10 the factor is 5, and the answer is still 10.
        return qFuzzyCompare(float(factor), float(zoom_factor(view->level))) ? view->level
                                                                             : std::log(factor) / std::log(zoom_step);
    }

    void executejavascript(const std::string& script) override {
        view->when_loaded([in = view->page(), text = QString::fromStdString(script)] { in->runJavaScript(text); });
    }
    void showdevtools(bool shown) override { view->show_tools(shown); }

    // True says that the print has been accepted, not that the file is written. The file is opened
    // here as a trial, so that a path that can't be written is reported at once.
    bool PrintToPdf(const std::string& path, const pdf_settings& settings) override {
        // The path is made absolute now, because the current directory may be another one by the
        // time the print's turn comes.
        const auto open = [at = QFileInfo(QString::fromStdString(path)).absoluteFilePath()] {
            std::shared_ptr<QFileDevice> file = qt::file_to_replace(at);
            return file->open(QIODevice::WriteOnly) ? file : nullptr;
        };
        const QPageLayout layout = layout_of(settings);
        if (!layout.isValid() || layout.paintRect().isEmpty()) return false;
        std::shared_ptr<QFileDevice> stream = open();
        if (!stream) return false;
        // A `QSaveFile` that is dropped without a commit leaves the existing file as it was, so it
        // can be opened again later. Any other device stays open until its print is done.
        if (qobject_cast<QSaveFile*>(stream.get())) stream.reset(); // a thousand may wait: too many open files
        const auto print = [=, printed = view->page()](const std::function<void()>& when_done) {
            const auto save = [=](const QByteArray& bytes) {
                // With a `QSaveFile`, an empty result opens nothing and the old file stays.
                const auto file = bytes.isEmpty() || stream ? stream : open();
                if (file && file->write(bytes) == bytes.size()) qt::commit(*file);
                // Needed after a failure as well, or the queue would stand still.
                when_done();
            };
            // The setting belongs to the page and not to the job, so each print sets its own just
            // before it starts.
            printed->settings()->setAttribute(QWebEngineSettings::PrintElementBackgrounds, settings.backgrounds);
            printed->printToPdf(save, layout);
        };
        view->print(print);
        return true;
    }

    bool prints_before_it_goes() override { return view->prints_before_it_goes(); }

    void websocket_send(const std::string& socket, const std::string& data, socket_data is,
                        bool is_last_part) override {
        // The link deletes itself when its socket closes, so a name the program still uses may be
        // gone; the call then does nothing.
        if (socket_link* const link = view->server.socket_named(socket)) link->send(data, is, is_last_part);
    }
    void websocket_close(const std::string& socket, int code, const std::string& reason) override {
        if (socket_link* const link = view->server.socket_named(socket)) link->close(code, reason);
    }

  private:
    page_view* const view;
};

} // namespace

std::unique_ptr<browser_page> make_page(browser_site& site) {
    auto* const place = static_cast<QWidget*>(site.toolkit_widget());
    auto* const view = new page_view(place, {site.mailer()});
    auto* const filling = new QVBoxLayout(place);
    filling->setContentsMargins({});
    filling->addWidget(view);
    place->setFocusProxy(view);
    // Aliases contain the port, so it must be known before the first request is redirected.
    view->sites.port = view->server.open();
    return view->sites.port != 0 ? std::make_unique<page>(view) : nullptr;
}

} // namespace zalvor::web
