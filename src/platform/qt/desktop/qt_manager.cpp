#include "platform/qt/desktop/qt_manager.h"

#include "platform/qt/keys/qt_held_keys.h"
#include "platform/qt/qt_input.h"
#include "platform/qt/qt_mouse_event.h"
#include "platform/qt/qt_surface.h"

#include <QAbstractNativeEventFilter>
#include <QApplication>
#include <QPointer>
#include <QThread>
#include <QWindow>
#include <cstdlib>
#include <memory>
#include <xcb/xcb.h>

namespace zalvor::qt {

namespace {

template <class Reply> using reply_of = std::unique_ptr<Reply, decltype(&std::free)>;

xcb_atom_t atom(std::string_view name) {
    constexpr std::uint8_t make_if_missing = 0;
    const auto asked = xcb_intern_atom(x_server(), make_if_missing, std::uint16_t(name.size()), name.data());
    const reply_of<xcb_intern_atom_reply_t> known(xcb_intern_atom_reply(x_server(), asked, nullptr), std::free);
    return known ? known->atom : xcb_atom_t(XCB_ATOM_NONE);
}

xcb_window_t root_of(xcb_window_t window) {
    const auto asked = xcb_query_tree(x_server(), window);
    const reply_of<xcb_query_tree_reply_t> place(xcb_query_tree_reply(x_server(), asked, nullptr), std::free);
    return place ? place->root : xcb_window_t(XCB_WINDOW_NONE);
}

enum class change : std::uint32_t { remove, add };
void ask_for_state(const QWidget& window, change how, std::string_view state, std::string_view second = {}) {
    constexpr std::uint8_t bits = 32, to_all = 0;
    constexpr std::uint32_t from_a_program = 1;
    const auto id = xcb_window_t(window.internalWinId());
    xcb_client_message_event_t wish{};
    wish.response_type = XCB_CLIENT_MESSAGE;
    wish.format = bits;
    wish.window = id;
    wish.type = atom("_NET_WM_STATE");
    const std::uint32_t words[] = {std::uint32_t(how), atom(state), second.empty() ? 0 : atom(second), from_a_program};
    std::ranges::copy(words, wish.data.data32);
    constexpr std::uint32_t manager = XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY;
    xcb_send_event(x_server(), to_all, root_of(id), manager, reinterpret_cast<const char*>(&wish));
}

// Some desktops put a window that is not to be active behind the one that is, point to it, and don't make it as large
// as it says. They can be told better only when it has come. These are the windows to come, and what has been raised
// since the first of them, from back to front.
class coming_windows {
    struct one {
        QPointer<QWidget> window;
        bool is_to_come, is_maximised;
    };
    std::vector<one> all;

  public:
    bool expects(const QWidget& window) const {
        return std::ranges::any_of(all, [&](const one& each) { return each.window == &window && each.is_to_come; });
    }

    void add(QWidget& window, bool is_to_come) {
        if (all.empty() && !is_to_come) return;
        is_to_come = is_to_come || expects(window);
        std::erase_if(all, [&](const one& each) { return !each.window || each.window == &window; });
        all.push_back({&window, is_to_come, window.isMaximized()});
    }

    void has_come(const QWidget& window) {
        const auto found = std::ranges::find(all, &window, [](const one& each) { return each.window; });
        if (found == all.end() || !std::exchange(found->is_to_come, false)) return;
        if (found->is_maximised)
            ask_for_state(window, change::add, "_NET_WM_STATE_MAXIMIZED_VERT", "_NET_WM_STATE_MAXIMIZED_HORZ");
        for (auto each = found; each != all.end(); ++each)
            if (each->window) each->window->raise();
        ask_for_state(window, change::remove, "_NET_WM_STATE_DEMANDS_ATTENTION");
        if (std::ranges::none_of(all, &one::is_to_come)) all.clear();
    }
};
coming_windows& coming = *new coming_windows;

// The manager has taken its frame away, and what it had noted of the window.
bool is_withdrawn(xcb_window_t window) {
    constexpr std::uint8_t keep = 0;
    xcb_connection_t* const server = x_server();
    const auto asked_note = xcb_get_property(server, keep, window, atom("WM_STATE"), XCB_ATOM_ANY, 0, 1);
    const auto asked_place = xcb_query_tree(server, window);
    const reply_of<xcb_get_property_reply_t> note(xcb_get_property_reply(server, asked_note, nullptr), std::free);
    const reply_of<xcb_query_tree_reply_t> place(xcb_query_tree_reply(server, asked_place, nullptr), std::free);
    if (!note || !place) return true; // the window has gone
    constexpr std::uint32_t withdrawn = 0;
    const bool has_note = xcb_get_property_value_length(note.get()) >= int(sizeof withdrawn);
    return place->parent == place->root &&
           (!has_note || *static_cast<const std::uint32_t*>(xcb_get_property_value(note.get())) == withdrawn);
}

xcb_window_t window_with_keyboard() {
    const auto asked = xcb_get_input_focus(x_server());
    const reply_of<xcb_get_input_focus_reply_t> now(xcb_get_input_focus_reply(x_server(), asked, nullptr), std::free);
    return now ? now->focus : xcb_window_t(XCB_WINDOW_NONE);
}
bool has_keyboard(const QWidget& window) { return window_with_keyboard() == window.internalWinId(); }

// Qt drops a key for a window that it has destroyed by now, as it does with each menu that closes. Widgets are no help
// here: Qt may have given one another window without a word to it.
void address_anew(xcb_key_press_event_t& stroke) {
    const bool is_known = std::ranges::any_of(QGuiApplication::allWindows(), [&](const QWindow* window) {
        return window->handle() && window->winId() == stroke.event;
    });
    const QWidget* const next = is_known || is_repeated(stroke.state) ? nullptr : active_or_awaited();
    if (next) stroke.event = xcb_window_t(next->internalWinId());
}

// Qt keeps the window in which a button is down until that is hidden. One that it hears of only later it would keep
// beyond its end, and call when it hides the next.
bool comes_too_late(const xcb_input_button_press_event_t& mouse) {
    if (mouse.event_type == XCB_INPUT_BUTTON_RELEASE) return false;
    const QWindowList all = QGuiApplication::allWindows();
    const auto found = std::ranges::find_if(
        all, [&](const QWindow* window) { return window->handle() && window->winId() == mouse.event; });
    const QWindow* around = found == all.end() ? nullptr : *found;
    while (around && around->isVisible()) around = around->parent();
    return around;
}

} // namespace

void watch_window_manager(void (*has_come)(QWidget&), void (*has_keyboard)(QWidget&)) {
    struct listener final : QAbstractNativeEventFilter {
        void (*const has_come)(QWidget&);
        void (*const has_keyboard)(QWidget&);
        listener(void (*come)(QWidget&), void (*keyboard)(QWidget&)) : has_come(come), has_keyboard(keyboard) {}

        bool nativeEventFilter(const QByteArray&, void* event, qintptr*) override {
            constexpr int sent_by_a_program = 0x80;
            const int kind = static_cast<const xcb_generic_event_t*>(event)->response_type & ~sent_by_a_program;
            if (kind == XCB_KEY_PRESS || kind == XCB_KEY_RELEASE)
                address_anew(*static_cast<xcb_key_press_event_t*>(event));
            if (kind == XCB_GE_GENERIC)
                if (const auto* const mouse = mouse_event_in(*static_cast<const xcb_ge_generic_event_t*>(event)))
                    return comes_too_late(*mouse);
            if (kind == XCB_MAP_NOTIFY)
                if (auto* const frame = frame_of(static_cast<xcb_map_notify_event_t*>(event)->window)) {
                    coming.has_come(*frame);
                    has_come(*frame);
                }
            if (kind == XCB_FOCUS_IN) {
                const auto& change = *static_cast<const xcb_focus_in_event_t*>(event);
                frame_surface* const frame = frame_of(change.event);
                if (frame && change.detail != XCB_NOTIFY_DETAIL_POINTER) has_keyboard(*frame);
            }
            if (kind != XCB_DESTROY_NOTIFY) return false;
            const auto* const torn = frame_of(static_cast<xcb_destroy_notify_event_t*>(event)->window);
            if (torn) queue_input(*torn, {.what = raw_input::torn_down{}});
            return false;
        }

        // Qt itself destroys some windows, and gives the widget another one.
        static frame_surface* frame_of(xcb_window_t window) {
            auto* const frame = dynamic_cast<frame_surface*>(QWidget::find(window));
            const QWindow* const now = frame && frame->isWindow() ? frame->windowHandle() : nullptr;
            return now && now->winId() == window ? frame : nullptr;
        }
    };
    static listener listening(has_come, has_keyboard);
    qApp->installNativeEventFilter(&listening);
}

bool keyboard_is_elsewhere() {
    if (!x_server()) return true;
    const xcb_setup_t& ours = *xcb_get_setup(x_server());
    return (window_with_keyboard() & ~ours.resource_id_mask) != ours.resource_id_base;
}

bool has_moved_on_from(const QWidget& active) {
    const auto* const now = x_server() ? dynamic_cast<frame_surface*>(QWidget::find(window_with_keyboard())) : nullptr;
    return now && now->window() != &active;
}

// While a foreign function runs nobody can paint: the server itself keeps what others cover.
void keep_covered_pixels(const QWidget& window) {
    if (!x_server()) return;
    constexpr std::uint32_t kept = XCB_BACKING_STORE_WHEN_MAPPED;
    xcb_change_window_attributes(x_server(), xcb_window_t(window.winId()), XCB_CW_BACKING_STORE, &kept);
}

// Qt tells the desktop only when it shows a dialog.
void tell_whom_it_is_before(const QWidget& window, const QWidget* other) {
    if (!x_server()) return;
    constexpr std::uint8_t bits = 32;
    const auto id = xcb_window_t(window.winId());
    if (const xcb_window_t behind = other ? xcb_window_t(other->window()->winId()) : 0)
        xcb_change_property(x_server(), XCB_PROP_MODE_REPLACE, id, XCB_ATOM_WM_TRANSIENT_FOR, XCB_ATOM_WINDOW, bits, 1,
                            &behind);
    else
        xcb_delete_property(x_server(), id, XCB_ATOM_WM_TRANSIENT_FOR);
    xcb_flush(x_server());
}

void expect_window(QWidget& window) { coming.add(window, true); }
bool is_expected(const QWidget& window) { return x_server() && coming.expects(window); }
void note_raised(QWidget& window) { coming.add(window, false); }

// The manager gives a hidden window back to the screen some time later, and would take it out of its new parent again.
void withdraw_from_desktop(QWidget& window) {
    constexpr int patience_ms = 500;
    if (!x_server() || !window.internalWinId()) return;
    window.hide();
    for (const QDeadlineTimer patience(patience_ms); !is_withdrawn(xcb_window_t(window.internalWinId()));) {
        if (patience.hasExpired()) return;
        QThread::msleep(1);
    }
}

void hand_keyboard_on(QWidget& leaving, QWidget& next) {
    constexpr int patience_ms = 200;
    if (!x_server() || !leaving.internalWinId() || !has_keyboard(leaving)) return;
    ask_for_state(leaving, change::remove, "_NET_WM_STATE_MODAL"); // a modal window would get the keyboard back
    next.activateWindow();
    for (const QDeadlineTimer patience(patience_ms); has_keyboard(leaving) && !patience.hasExpired();)
        QThread::msleep(1);
}

} // namespace zalvor::qt
