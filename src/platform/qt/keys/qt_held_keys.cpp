#include "platform/qt/keys/qt_held_keys.h"

#include "platform/qt/keys/qt_interrupt_key.h"

#include <QAbstractNativeEventFilter>
#include <QApplication>
#include <array>
#include <bitset>
#include <cstdlib>
#include <limits>
#include <memory>
#include <utility>
#include <xcb/xcb.h>
#include <xcb/xinput.h>

namespace zalvor::qt {

namespace {

// In the state of other keys and buttons, with which a press travels through Qt: a bit that means nothing there.
constexpr std::uint16_t marks_repeat = 1 << 15;

// Before each press that repeats a held key the display makes up a release, while the key is still down: the keyboard
// itself tells us so, whoever gets its keys.
class held_key_listener final : public QAbstractNativeEventFilter {
    static constexpr std::size_t keys = std::numeric_limits<xcb_keycode_t>::max() + 1;
    const std::uint8_t input_extension;
    std::bitset<keys> is_down; // not one that a changed key map puts in the place of another
    std::array<xcb_window_t, keys> went_down_in{};
    xcb_keycode_t repeated = 0; // by the next press

  public:
    held_key_listener(xcb_connection_t& x, std::uint8_t input) : input_extension(input) {
        const std::unique_ptr<xcb_query_keymap_reply_t, decltype(&std::free)> now(
            xcb_query_keymap_reply(&x, xcb_query_keymap(&x), nullptr), std::free);
        constexpr std::size_t bits = 8;
        for (std::size_t key = 0; now && key < keys; ++key) is_down[key] = now->keys[key / bits] >> key % bits & 1;
    }

    // True: it is nobody's.
    bool nativeEventFilter(const QByteArray&, void* event, qintptr*) override {
        switch (static_cast<const xcb_generic_event_t*>(event)->response_type) {
        case XCB_GE_GENERIC: return is_of_keyboard(*static_cast<const xcb_ge_generic_event_t*>(event));
        case XCB_KEY_RELEASE: return is_made_up(static_cast<const xcb_key_release_event_t*>(event)->detail);
        case XCB_KEY_PRESS: return is_held_from_elsewhere(*static_cast<xcb_key_press_event_t*>(event));
        default: return false;
        }
    }

  private:
    bool is_of_keyboard(const xcb_ge_generic_event_t& event) {
        const bool is_press = event.event_type == XCB_INPUT_RAW_KEY_PRESS;
        if (event.extension != input_extension || (!is_press && event.event_type != XCB_INPUT_RAW_KEY_RELEASE))
            return false;
        const auto key = xcb_keycode_t(reinterpret_cast<const xcb_input_raw_key_press_event_t&>(event).detail);
        is_down[key] = is_press;
        if (!is_press) went_down_in[key] = XCB_WINDOW_NONE;
        return true;
    }

    bool is_made_up(xcb_keycode_t release) {
        if (is_down[release]) repeated = release;
        return is_down[release];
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
    static held_key_listener listener(*x->connection(), input_extension);
    qApp->installNativeEventFilter(&listener);
}

bool is_repeated(unsigned state) { return state & marks_repeat; }

} // namespace zalvor::qt
