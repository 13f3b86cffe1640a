#include "platform/qt/controls/qt_browser.h"

#include "platform/windows/controls/browser.h"

namespace zalvor::qt {

namespace {

class site_widget final : public QWidget {
  public:
    site_widget(window_id id, QWidget* parent) : QWidget(parent), id(id) {}
    const window_id id;

  protected:
    bool focusNextPrevChild(bool forward) override { return tell(id, msg::page_tabbed_out{forward}); }
};

class site final : public control_of<browser_site, site_widget> {
  public:
    using control_of::control_of;
    void* toolkit_widget() override { return widget(); }
    std::function<void(queued_message)> mailer() override {
        return [to = id](queued_message posted) {
            posted.to = to;
            host->post(std::move(posted));
            stop_waiting();
        };
    }
};

} // namespace

std::unique_ptr<qt_control> make_browser_site(window_id id, QWidget* parent) {
    return std::make_unique<site>(id, new site_widget(id, parent));
}

window_id browser_around(const QWidget& widget) {
    for (const QWidget* at = &widget; !at->isWindow(); at = at->parentWidget())
        if (const auto* const found = dynamic_cast<const site_widget*>(at)) return found->id;
    return window_id::none;
}

} // namespace zalvor::qt
