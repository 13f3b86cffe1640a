#include "platform/qt/keys/qt_held_keys.h"

#include "platform/qt/keys/qt_interrupt_key.h"

#include <QAbstractNativeEventFilter>
#include <QApplication>
#include <array>
#include <limits>
#include <utility>
#include <xcb/xcb.h>
#include <xcb/xinput.h>

namespace zalvor::qt {

namespace {

// In the state of other keys and buttons, with which a press travels through Qt: a bit that means nothing there.
constexpr std::uint16_t marks_repeat = 1 << 15;

// Before each press that repeats a held key the display makes up a release. The keyboard knows nothing of that: it
// tells us of each key that is let go, whoever gets the release. The two have the same time, but not always the same
// code: a key map may put another key in the place of one.
class held_key_listener final : public QAbstractNativeEventFilter {
    const std::uint8_t input_extension;
    xcb_timestamp_t latest_let_go = 0;
    std::array<xcb_window_t, std::numeric_limits<xcb_keycode_t>::max() + 1> went_down_in{};
    xcb_keycode_t repeated = 0; // by the next press

  public:
    explicit held_key_listener(std::uint8_t input) : input_extension(input) {}

    // True: it is nobody's.
    bool nativeEventFilter(const QByteArray&, void* event, qintptr*) override {
        switch (static_cast<const xcb_generic_event_t*>(event)->response_type) {
        case XCB_GE_GENERIC: hear_keyboard(*static_cast<const xcb_ge_generic_event_t*>(event)); return false;
        case XCB_KEY_RELEASE: return is_made_up(*static_cast<const xcb_key_release_event_t*>(event));
        case XCB_KEY_PRESS: return is_held_from_elsewhere(*static_cast<xcb_key_press_event_t*>(event));
        default: return false;
        }
    }

  private:
    void hear_keyboard(const xcb_ge_generic_event_t& event) {
        if (event.extension != input_extension || event.event_type != XCB_INPUT_RAW_KEY_RELEASE) return;
        const auto& key = reinterpret_cast<const xcb_input_raw_key_release_event_t&>(event);
        latest_let_go = key.time;
        went_down_in[xcb_keycode_t(key.detail)] = XCB_WINDOW_NONE;
    }

    bool is_made_up(const xcb_key_release_event_t& release) {
        if (release.time == latest_let_go) return false;
        repeated = release.detail;
        return true;
    }

    // Back in its own window a held key goes on, as after a box that a callback has shown for a moment.
    bool is_held_from_elsewhere(xcb_key_press_event_t& press) {
        if (std::exchange(repeated, 0) == press.detail)
            press.state |= marks_repeat;
        else
            went_down_in[press.detail] = press.event;
        return went_down_in[press.detail] != press.event;
    }
};

} // namespace

void watch_held_keys() {
    const auto* const x = qApp->nativeInterface<QNativeInterface::QX11Application>();
    const std::uint8_t input_extension = x ? ask_for_all_keys(*x->connection()) : 0;
    if (!input_extension) return;
    static held_key_listener listener(input_extension);
    qApp->installNativeEventFilter(&listener);
}

bool is_repeated(unsigned state) { return state & marks_repeat; }

} // namespace zalvor::qt
