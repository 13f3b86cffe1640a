#include "platform/qt/controls/qt_browser.h"

#include "platform/windows/controls/browser.h"

#include <QKeyEvent>
#include <set>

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
    QWidget* typed_into() override {
        QWidget* at = widget();
        while (at->focusProxy()) at = at->focusProxy();
        return at;
    }
    std::function<void(queued_message)> mailer() override {
        return [to = id](queued_message posted) {
            posted.to = to;
            host->post(std::move(posted));
            stop_waiting();
        };
    }
};

// What a page has seen go down as it came: it must see that come up again, too.
struct {
    Qt::MouseButtons buttons;
    std::set<int> keys;
} seen_down;

} // namespace

std::unique_ptr<qt_control> make_browser_site(window_id id, QWidget* parent) {
    return std::make_unique<site>(id, new site_widget(id, parent));
}

window_id browser_around(const QWidget& widget) {
    for (const QWidget* at = &widget; !at->isWindow(); at = at->parentWidget())
        if (const auto* const found = dynamic_cast<const site_widget*>(at)) return found->id;
    return window_id::none;
}

bool page_input_waits(window_id browser, const QEvent& event) {
    const auto& mouse = static_cast<const QMouseEvent&>(event);
    const auto& key = static_cast<const QKeyEvent&>(event);
    const auto must_wait = [&] { return nobody_is_served() || tell(browser, msg::earlier_input_waits{}); };
    switch (event.type()) {
    case QEvent::MouseMove: return mouse.buttons() ? !(mouse.buttons() & seen_down.buttons) : nobody_is_served();
    case QEvent::MouseButtonRelease: {
        const bool was_seen = seen_down.buttons & mouse.button();
        seen_down.buttons &= mouse.buttons();
        return !was_seen;
    }
    case QEvent::KeyRelease: return seen_down.keys.erase(key.key()) == 0;
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
        if (must_wait()) return true;
        seen_down.buttons |= mouse.button();
        return false;
    case QEvent::KeyPress:
        if (must_wait()) return true;
        seen_down.keys.insert(key.key());
        return false;
    default: return must_wait();
    }
}

} // namespace zalvor::qt
