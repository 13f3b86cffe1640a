#include "platform/qt/keys/qt_held_keys.h"

#include "platform/qt/keys/qt_keymap.h"
#include "platform/qt/qt_values.h"

#include <QAbstractNativeEventFilter>
#include <QApplication>
#include <QTimer>
#include <cstdlib>
#include <map>
#include <memory>
#include <xcb/xcb.h>

namespace zalvor::qt {

namespace {

// In the state of other keys and buttons, with which a press travels through Qt: a bit that means nothing there.
constexpr std::uint16_t marks_repeat = 1 << 15;

class held_key_listener final : public QAbstractNativeEventFilter {
    std::map<xcb_keycode_t, xcb_window_t> held; // and in which window each went down

  public:
    bool nativeEventFilter(const QByteArray&, void* event, qintptr*) override {
        constexpr int sent_by_a_program = 0x80;
        const int kind = static_cast<const xcb_generic_event_t*>(event)->response_type & ~sent_by_a_program;
        if (kind == XCB_KEY_PRESS) return take_press(*static_cast<xcb_key_press_event_t*>(event));
        if (kind == XCB_KEY_RELEASE) held.erase(static_cast<const xcb_key_release_event_t*>(event)->detail);
        if (kind == XCB_FOCUS_IN) QTimer::singleShot(settling_ms, qApp, [this] { forget_released(); });
        return false;
    }

  private:
    // True: it is nobody's. Back in its own window it goes on, as after a box that a callback has shown for a moment.
    bool take_press(xcb_key_press_event_t& press) {
        const auto [key, is_new] = held.try_emplace(press.detail, press.event);
        if (!is_new) press.state |= marks_repeat;
        return key->second != press.event;
    }

    // The release of another one has gone to another program. Some desktops let go of all keys while the focus moves.
    static constexpr int settling_ms = 100;
    void forget_released() {
        const std::unique_ptr<xcb_query_keymap_reply_t, decltype(&std::free)> down(
            xcb_query_keymap_reply(x_server(), xcb_query_keymap(x_server()), nullptr), std::free);
        constexpr int bits = 8;
        if (down)
            std::erase_if(held,
                          [&](const auto& each) { return !(down->keys[each.first / bits] >> each.first % bits & 1); });
    }
};

} // namespace

void watch_held_keys() {
    const auto* const x = qApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!x || !leave_out_made_up_releases(x->display())) return;
    static held_key_listener listener;
    qApp->installNativeEventFilter(&listener);
}

bool is_repeated(unsigned state) { return state & marks_repeat; }

} // namespace zalvor::qt
