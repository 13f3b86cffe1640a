#include "platform/qt/keys/qt_held_keys.h"

#include "platform/qt/keys/qt_keymap.h"
#include "platform/qt/qt_values.h"

#include <QAbstractNativeEventFilter>
#include <QApplication>
#include <QWindow>
#include <cstdlib>
#include <map>
#include <memory>
#include <utility>
#include <xcb/xcb.h>

namespace zalvor::qt {

namespace {

// In the state of other keys and buttons, with which a press travels through Qt: a bit that means nothing there.
constexpr std::uint16_t marks_repeat = 1 << 15;

class held_key_listener final : public QAbstractNativeEventFilter {
    std::map<xcb_keycode_t, xcb_window_t> held; // and in which window each went down
    bool focus_has_come = false;

  public:
    bool nativeEventFilter(const QByteArray&, void* event, qintptr*) override {
        constexpr int sent_by_a_program = 0x80;
        const int kind = static_cast<const xcb_generic_event_t*>(event)->response_type & ~sent_by_a_program;
        const bool is_about_focus = std::exchange(focus_has_come, kind == XCB_FOCUS_IN);
        if (kind == XCB_KEY_PRESS) return take_press(*static_cast<xcb_key_press_event_t*>(event));
        if (kind == XCB_KEY_RELEASE) held.erase(static_cast<const xcb_key_release_event_t*>(event)->detail);
        if (kind == XCB_KEYMAP_NOTIFY && is_about_focus)
            forget_all_but(*static_cast<const xcb_keymap_notify_event_t*>(event));
        return false;
    }

  private:
    // True: it is nobody's. Back in its own window it goes on, as after a box that a callback has shown for a moment.
    bool take_press(xcb_key_press_event_t& press) {
        const auto [key, is_new] = held.try_emplace(press.detail, press.event);
        if (!is_new) press.state |= marks_repeat;
        return key->second != press.event;
    }

    // The release of another one has gone to another program.
    void forget_all_but(const xcb_keymap_notify_event_t& down) {
        constexpr int bits = 8; // the display leaves out the first eight
        std::erase_if(held, [&](const auto& each) {
            const int key = each.first;
            return key < bits || !(down.keys[key / bits - 1] >> key % bits & 1);
        });
    }
};

} // namespace

void watch_held_keys() {
    const auto* const x = qApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!x || !leave_out_made_up_releases(x->display())) return;
    static held_key_listener listener;
    qApp->installNativeEventFilter(&listener);
}

void ask_for_held_keys(QWindow& of, const QEvent& event) {
    if (event.type() != QEvent::PlatformSurface || !x_server() || !of.isTopLevel() ||
        static_cast<const QPlatformSurfaceEvent&>(event).surfaceEventType() != QPlatformSurfaceEvent::SurfaceCreated)
        return;
    const auto window = xcb_window_t(of.winId());
    const std::unique_ptr<xcb_get_window_attributes_reply_t, decltype(&std::free)> now(
        xcb_get_window_attributes_reply(x_server(), xcb_get_window_attributes(x_server(), window), nullptr), std::free);
    if (!now) return;
    const std::uint32_t events = now->your_event_mask | XCB_EVENT_MASK_KEYMAP_STATE;
    xcb_change_window_attributes(x_server(), window, XCB_CW_EVENT_MASK, &events);
}

bool is_repeated(unsigned state) { return state & marks_repeat; }

} // namespace zalvor::qt
