// Starts the browser engine, once, in a process whose application is running already.
#include "platform/environment.h"
#include "platform/qt/qt_process.h"
#include "platform/web/web_page.h"

#include <QLoggingCategory>
#include <QQuickWindow>
#include <QVersionNumber>
#include <QWebEngineProfile>
#include <sched.h>
#include <sys/wait.h>
#include <unistd.h>

namespace zalvor::web {

namespace {

constexpr char switches_variable[] = "QTWEBENGINE_CHROMIUM_FLAGS";

class engine final : public browser_engine {
    std::unique_ptr<browser_page> connect_to_page(browser_site& site) override {
        const qt::keep_floating_flags flags;
        return make_page(site);
    }

    std::array<int, 6> get_version() override {
        const QVersionNumber own = QVersionNumber::fromString(QLatin1String(qWebEngineVersion())),
                             renderer = QVersionNumber::fromString(QLatin1String(qWebEngineChromiumVersion()));
        return {own.majorVersion(),    own.minorVersion(),    renderer.segmentAt(0),
                renderer.segmentAt(1), renderer.segmentAt(2), renderer.segmentAt(3)};
    }
};

// Without its sandbox the engine would end our process, so we ask first.
bool sandbox_can_be_made() {
    if (geteuid() == 0) return false;
    const pid_t trial = vfork();
    if (trial == 0) _exit(unshare(CLONE_NEWUSER) != 0);
    int status = 0;
    while (trial > 0 && waitpid(trial, &status, 0) < 0 && errno == EINTR) {
    }
    return status == 0;
}

// Pages are drawn by the processor, as all our windows are: no form has to be made anew for a graphics card.
void start(const std::string& switches) {
    const passing_variables setting({{switches_variable, "--disable-gpu --log-level=3 " + switches}});
    const qt::keep_floating_flags flags;
    const kept_locale locale;
    QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
    QLoggingCategory::setFilterRules("qt.webenginecontext=false"); // that report reads a context that we do not have
    QWebEngineProfile::defaultProfile();
}

} // namespace

} // namespace zalvor::web

extern "C" [[gnu::visibility("default")]] void zalvor::zalvor_open_browser(const std::vector<std::string>& switches,
                                                                           engine_start& outcome) {
    QByteArray all = qgetenv(web::switches_variable);
    for (const std::string& one : switches) all += ' ' + QByteArray::fromStdString(one);
    const bool unguarded =
        qEnvironmentVariableIsSet("QTWEBENGINE_DISABLE_SANDBOX") || all.split(' ').contains("--no-sandbox");
    if (!unguarded && !web::sandbox_can_be_made()) {
        outcome.hindrance = "The browser engine cannot make its sandbox as root, or without user namespaces";
        return;
    }
    web::start(all.toStdString());
    outcome = {.engine = new web::engine};
}
