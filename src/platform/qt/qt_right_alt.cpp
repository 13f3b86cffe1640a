#include "platform/qt/qt_right_alt.h"

#include "platform/qt/keys/qt_symbol_keys.h"
#include "platform/qt/qt_surface.h"
#include "platform/qt/qt_values.h"

#include <QAbstractNativeEventFilter>
#include <QApplication>
#include <QKeyEvent>
#include <algorithm>
#include <bitset>
#include <xcb/xcb.h>

namespace zalvor::qt {

namespace {

constexpr xcb_keycode_t no_key = 8; // the lowest number, which no keyboard uses

// In the state of other keys and buttons: a bit that means nothing there, and a symbol. Input methods leave what comes
// with Ctrl and Alt alone.
constexpr unsigned carries_symbol = 1 << 15, symbol_place = 8;
std::uint16_t state_with(char32_t symbol) {
    return std::uint16_t(carries_symbol | number_of_symbol(symbol) << symbol_place | XCB_MOD_MASK_CONTROL |
                         XCB_MOD_MASK_1);
}
char32_t symbol_in(unsigned state) { return symbol_numbered((state & ~carries_symbol) >> symbol_place); }

// A pop-up and a dialog of the desktop's belong to the window behind them. The session's dialogs all have one.
bool is_for_a_program(xcb_window_t window) {
    const QWidget* at = QWidget::find(window);
    while (at && !dynamic_cast<const frame_surface*>(at)) at = at->parentWidget();
    return host->is_of_a_program(at ? static_cast<const frame_surface*>(at)->id : window_id::none);
}

// Such a press can't become a message here: it would overtake keys that Qt still has in its queue, and an accent would
// be kept from us. So it travels on as a press of no key, with its symbol in place of the state of other keys.
class right_alt_listener final : public QAbstractNativeEventFilter {
  public:
    bool nativeEventFilter(const QByteArray&, void* event, qintptr*) override {
        constexpr int sent_by_a_program = 0x80;
        switch (static_cast<const xcb_generic_event_t*>(event)->response_type & ~sent_by_a_program) {
        case XCB_KEY_PRESS: return take_press(*static_cast<xcb_key_press_event_t*>(event));
        case XCB_KEY_RELEASE: return take_release(*static_cast<const xcb_key_release_event_t*>(event));
        case XCB_FOCUS_OUT: keys.clear(); return false; // its release may go elsewhere
        default: return false;
        }
    }

  private:
    std::vector<symbol_key> keys; // while it is down
    keyboard desktop;
    std::bitset<keyboard::keys> taken;

    bool take_press(xcb_key_press_event_t& press) {
        if (press.detail == right_alt_key) {
            keys.clear();
            if (host->right_alt_types_symbols()) {
                desktop = read_keyboard(); // the layout may be another one
                keys = symbol_keys_on(desktop);
            }
            return taken[press.detail] = !keys.empty();
        }
        // A desktop that used the key itself, to change between windows for example, doesn't tell that it was let go.
        if (const unsigned held = desktop.right_alt_modifiers; held != 0 && !(press.state & held)) keys.clear();
        const bool shift = press.state & XCB_MOD_MASK_SHIFT;
        const auto found = std::ranges::find_if(
            keys, [&](const symbol_key& one) { return one.key == press.detail && one.shift == shift; });
        if (found == keys.end() || press.state & XCB_MOD_MASK_CONTROL) return false;
        if (desktop.letters[shift][press.detail] && is_for_a_program(press.event)) return false;
        taken[press.detail] = true;
        if (found->symbol == 0) return true;
        press.detail = no_key;
        press.state = state_with(found->symbol);
        return false;
    }

    bool take_release(const xcb_key_release_event_t& release) {
        if (release.detail == right_alt_key) keys.clear();
        const bool was_taken = taken[release.detail];
        taken[release.detail] = false;
        return was_taken;
    }
};

} // namespace

void watch_right_alt() {
    static right_alt_listener listener;
    qApp->installNativeEventFilter(&listener);
}

bool deliver_symbol(QWidget& receiver, const QKeyEvent& press) {
    const quint32 state = press.nativeModifiers();
    if (press.nativeScanCode() != no_key || !(state & carries_symbol)) return false;
    QInputMethodEvent typed;
    typed.setCommitString(QChar(symbol_in(state)));
    QApplication::sendEvent(&receiver, &typed);
    return true;
}

} // namespace zalvor::qt
