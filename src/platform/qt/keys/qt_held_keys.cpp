#include "platform/qt/keys/qt_held_keys.h"

#include "platform/qt/keys/qt_interrupt_key.h"
#include "platform/qt/keys/qt_keymap.h"
#include "platform/qt/qt_values.h"

#include <QAbstractNativeEventFilter>
#include <QApplication>
#include <map>
#include <xcb/xcb.h>
#include <xcb/xinput.h>

namespace zalvor::qt {

namespace {

// In the state of other keys and buttons, with which a press travels through Qt: a bit that means nothing there.
constexpr std::uint16_t marks_repeat = 1 << 15;

class held_key_listener final : public QAbstractNativeEventFilter {
    const std::uint8_t input;
    std::map<xcb_keycode_t, xcb_window_t> held; // and in which window each went down

  public:
    explicit held_key_listener(std::uint8_t input_extension) : input(input_extension) {}

    bool nativeEventFilter(const QByteArray&, void* event, qintptr*) override {
        constexpr int sent_by_a_program = 0x80;
        const int kind = static_cast<const xcb_generic_event_t*>(event)->response_type & ~sent_by_a_program;
        if (kind == XCB_KEY_PRESS) return take_press(*static_cast<xcb_key_press_event_t*>(event));
        if (kind == XCB_KEY_RELEASE) held.erase(static_cast<const xcb_key_release_event_t*>(event)->detail);
        return kind == XCB_GE_GENERIC && take_move(*static_cast<const xcb_ge_generic_event_t*>(event));
    }

  private:
    // True: it is nobody's. Back in its own window it goes on, as after a box that a callback has shown for a moment.
    bool take_press(xcb_key_press_event_t& press) {
        const auto [key, is_new] = held.try_emplace(press.detail, press.event);
        if (!is_new) press.state |= marks_repeat;
        return key->second != press.event;
    }

    // Of the key itself, whoever gets it: it comes before the press, and not before one that is repeated. Its latest
    // release may have gone to another program, or to nobody while the focus moved.
    bool take_move(const xcb_ge_generic_event_t& event) {
        if (event.extension != input) return false;
        if (event.event_type == XCB_INPUT_RAW_KEY_PRESS)
            held.erase(xcb_keycode_t(reinterpret_cast<const xcb_input_raw_key_press_event_t&>(event).detail));
        return event.event_type == XCB_INPUT_RAW_KEY_PRESS || event.event_type == XCB_INPUT_RAW_KEY_RELEASE;
    }
};

} // namespace

void watch_held_keys() {
    const auto* const x = qApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!x || !leave_out_made_up_releases(x->display())) return;
    const xcb_query_extension_reply_t* const input = xcb_get_extension_data(x->connection(), &xcb_input_id);
    if (!input || !input->present) return;
    ask_for_all_keys(*x->connection());
    static held_key_listener listener(input->major_opcode);
    qApp->installNativeEventFilter(&listener);
}

bool is_repeated(unsigned state) { return state & marks_repeat; }

} // namespace zalvor::qt
