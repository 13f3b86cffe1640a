/*
 * Two watchers, each with a thread and a display connection of its own, call back when a key press
 * asks for an interrupt. One grabs its key for the whole display and reports each press. The other
 * hears raw key events, picks out Ctrl+C, checks that the focus is in a session window, and
 * reports only if note_key_taken doesn't tell in time that the key was served. The time noted
 * there is shared between threads, hence atomic. The callbacks run on the watching threads, so
 * they must not count on the caller's.
 */
#include "platform/qt/keys/qt_interrupt_key.h"

#include "platform/qt/qt_threads.h"

#include <QGuiApplication>
#include <X11/keysym.h>
#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string_view>
#include <thread>
#include <utility>
#include <vector>
#include <xcb/xcb.h>
#include <xcb/xinput.h>

namespace zalvor::qt {

namespace {

// What xcb returns as a reply or event was allocated with malloc, and belongs to whoever receives
// it.
template <class T> using answer = std::unique_ptr<T, decltype(&std::free)>;

// Looks symbols up in a copy of the keyboard map that is fetched once; a later change of the map
// doesn't reach it. first_ must stay declared before count_, which is worked out from it.
class key_codes {
    const int first_, count_;
    const answer<xcb_get_keyboard_mapping_reply_t> mapping_;

  public:
    explicit key_codes(xcb_connection_t& x)
        : first_(xcb_get_setup(&x)->min_keycode), count_(xcb_get_setup(&x)->max_keycode - first_ + 1),
          mapping_(xcb_get_keyboard_mapping_reply(
                       &x, xcb_get_keyboard_mapping(&x, xcb_keycode_t(first_), std::uint8_t(count_)), nullptr),
                   std::free) {}

    xcb_keycode_t operator[](xcb_keysym_t wanted) const { // 0: this keyboard has no such key
        if (!mapping_) return 0;
        const xcb_keysym_t* const symbols = xcb_get_keyboard_mapping_keysyms(mapping_.get());
        // Compares just the first symbol of each key, the one without Shift: 'c' is found, 'C' is
        // not. The first key that fits wins.
        for (int key = 0; key < count_; ++key)
            if (symbols[key * mapping_->keysyms_per_keycode] == wanted) return xcb_keycode_t(first_ + key);
        return 0;
    }
};

void grab(xcb_connection_t& x, xcb_keycode_t key) {
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(&x)).data->root;
    constexpr int caps_lock = XCB_MOD_MASK_LOCK, num_lock = XCB_MOD_MASK_2;
    // A grab holds for exactly the modifiers it names, so each state of the two locks needs its
    // own: masks 1, 3, 17 and 19.
    for (const int locks : {0, caps_lock, num_lock, caps_lock | num_lock})
        xcb_grab_key(&x, true, root, std::uint16_t(XCB_MOD_MASK_SHIFT | locks), key, XCB_GRAB_MODE_ASYNC,
                     XCB_GRAB_MODE_ASYNC);
    xcb_flush(&x);
}

void watch(void (*pressed)()) {
    constexpr xcb_keysym_t pause = XK_Pause;
    constexpr int sent_by_a_program = 0x80;
    xcb_connection_t* const x = xcb_connect(nullptr, nullptr);
    const xcb_keycode_t key = xcb_connection_has_error(x) ? 0 : key_codes(*x)[pause];
    if (key) grab(*x, key);
    while (key) {
        const answer<xcb_generic_event_t> event(xcb_wait_for_event(x), std::free);
        // No event means that the connection has broken, which ends the thread.
        if (!event) break;
        // The top bit marks an event that another client has sent; without it 0x82 is a press just
        // as 2 is.
        if ((event->response_type & ~sent_by_a_program) == XCB_KEY_PRESS) pressed();
    }
    xcb_disconnect(x);
}

std::atomic<std::uint32_t> latest_key_taken = 0; // by the display's clock, in milliseconds; 0: none yet

// Some keys that do the same.
class key_group {
    // A symbol that the keyboard lacks leaves a 0 in keys_. That matches no real key, as the codes
    // of X begin at 8.
    std::vector<xcb_keycode_t> keys_, down_;

  public:
    key_group(const key_codes& codes, std::initializer_list<xcb_keysym_t> symbols) {
        for (const xcb_keysym_t symbol : symbols) keys_.push_back(codes[symbol]);
    }
    bool has(xcb_keycode_t key) const { return std::ranges::find(keys_, key) != keys_.end(); }
    bool is_held() const { return !down_.empty(); }
    void follow(xcb_keycode_t key, bool is_press) {
        // Erasing first keeps a repeated press from being listed twice, so one release is enough.
        // With both Ctrl keys down, letting go of one still leaves the group held.
        std::erase(down_, key);
        if (is_press && has(key)) down_.push_back(key);
    }
};

// The keys that matter for copying.
struct copying_keys {
    key_group control, shift, a, c, moves;
    bool has_selected = false; // the latest key that was pressed, apart from control and shift

    explicit copying_keys(const key_codes& codes)
        : control(codes, {XK_Control_L, XK_Control_R}), shift(codes, {XK_Shift_L, XK_Shift_R}), a(codes, {'a'}),
          c(codes, {'c'}),
          moves(codes, {XK_Home, XK_End, XK_Left, XK_Right, XK_Up, XK_Down, XK_Page_Up, XK_Page_Down}) {}

    // True for a Ctrl+C, but not for one that follows a selecting key: that is there to copy, however late the session
    // looks at the two.
    bool interrupts(xcb_keycode_t key, bool is_press) {
        control.follow(key, is_press);
        shift.follow(key, is_press);
        if (!is_press || control.has(key) || shift.has(key)) return false;
        const bool selects = (control.is_held() && a.has(key)) || (shift.is_held() && moves.has(key));
        // After Ctrl+A the flag is set; the first Ctrl+C takes it and clears it, and so only
        // copies. A second Ctrl+C finds it clear and interrupts.
        const bool copies = std::exchange(has_selected, selects);
        return control.is_held() && c.has(key) && !copies;
    }
};

// Every key of the desktop as it is pressed or let go, whoever gets it.
class keyboard_listener {
    xcb_connection_t* const x_ = xcb_connect(nullptr, nullptr);
    std::optional<copying_keys> keys_; // while there is a display

  public:
    keyboard_listener() {
        // Without a display keys_ stays empty. Then next_interrupt gives up at once and
        // has_lost_display is false, as there was none to lose.
        if (xcb_connection_has_error(x_)) return;
        keys_.emplace(key_codes(*x_));
        ask_for_all_keys(*x_);
    }
    keyboard_listener(const keyboard_listener&) = delete;
    ~keyboard_listener() { xcb_disconnect(x_); }

    std::optional<std::uint32_t> next_interrupt() { // when it was pressed; nothing: the display has gone
        while (const answer<xcb_generic_event_t> event{keys_ ? xcb_wait_for_event(x_) : nullptr, std::free}) {
            if (event->response_type != XCB_GE_GENERIC) continue;
            // This connection has asked for raw presses and releases alone, and both have the same
            // layout; event_type tells them apart.
            const auto& key = reinterpret_cast<const xcb_input_raw_key_press_event_t&>(*event);
            if (keys_->interrupts(xcb_keycode_t(key.detail), key.event_type == XCB_INPUT_RAW_KEY_PRESS))
                return key.time;
        }
        return {};
    }

    bool has_lost_display() const { return keys_ && xcb_connection_has_error(x_); }

    bool focus_is_in_session(std::uint32_t resources) const { // of the client that has these
        const answer<xcb_get_input_focus_reply_t> focus(xcb_get_input_focus_reply(x_, xcb_get_input_focus(x_), nullptr),
                                                        std::free);
        // Without the bits of the mask a window's number is the base of its client: with a mask of
        // 0x1FFFFF, 0x3A00007 belongs to 0x3A00000.
        if (!focus || (focus->focus & ~xcb_get_setup(x_)->resource_id_mask) != resources) return false;
        constexpr std::string_view name = "WM_WINDOW_ROLE"; // that qt_peer gives to the session's windows alone
        const answer<xcb_intern_atom_reply_t> role(
            xcb_intern_atom_reply(x_, xcb_intern_atom(x_, false, name.size(), name.data()), nullptr), std::free);
        if (!role) return false;
        const auto asked = xcb_get_property(x_, false, focus->focus, role->atom, XCB_ATOM_STRING, 0, 1);
        const answer<xcb_get_property_reply_t> told(xcb_get_property_reply(x_, asked, nullptr), std::free);
        // Whether the window has the property is all that counts; its text isn't looked at.
        return told && told->type != XCB_ATOM_NONE;
    }
};

void listen(void (*pressed)(), void (*display_has_gone)(), std::uint32_t our_resources) {
    using namespace std::chrono_literals;
    constexpr auto patience = 300ms, between_looks = 10ms;
    keyboard_listener keyboard;
    while (const std::optional<std::uint32_t> when = keyboard.next_interrupt()) {
        if (!keyboard.focus_is_in_session(our_resources)) continue; // elsewhere it copies, as soon as that is served
        // The signed difference survives the clock's wrap after some 49 days: a key taken at 5 is
        // 10 later than one pressed at 0xFFFFFFFB. A later key that was taken counts for this one
        // too.
        const auto was_taken = [&] { return latest_key_taken != 0 && std::int32_t(latest_key_taken - *when) >= 0; };
        // Looks every 10 ms for up to 300. Keys pressed meanwhile wait in the connection and are
        // heard afterwards.
        for (auto waited = 0ms; waited < patience && !was_taken(); waited += between_looks)
            std::this_thread::sleep_for(between_looks);
        if (!was_taken()) pressed();
    }
    if (keyboard.has_lost_display()) display_has_gone();
}

} // namespace

void watch_interrupt_key(void (*pressed)()) {
    static bool watched = false;
    // Only the first call starts a thread; the callback of a later one is dropped.
    if (!std::exchange(watched, true)) start_thread([=] { watch(pressed); });
}

void watch_ctrl_c(void (*pressed)(), void (*display_has_gone)()) {
    static bool watched = false;
    const auto* const x = qApp->nativeInterface<QNativeInterface::QX11Application>();
    // The order matters: without X11 the flag stays unset, and a later call may still succeed.
    if (!x || std::exchange(watched, true)) return;
    start_thread(
        [=, ours = xcb_get_setup(x->connection())->resource_id_base] { listen(pressed, display_has_gone, ours); });
}

std::uint8_t ask_for_all_keys(xcb_connection_t& x) {
    const xcb_query_extension_reply_t* const input = xcb_get_extension_data(&x, &xcb_input_id);
    if (!input || !input->present) return 0; // to ask would end the connection
    constexpr int major = 2, minor = 2;
    // XInput 2 expects a client to announce its version before it selects events. The answer is
    // fetched only to be freed.
    std::free(xcb_input_xi_query_version_reply(&x, xcb_input_xi_query_version(&x, major, minor), nullptr));
    // The header promises one word of mask, which the request reads from right behind it, so
    // events must directly follow head.
    const struct {
        xcb_input_event_mask_t head{XCB_INPUT_DEVICE_ALL_MASTER, 1};
        std::uint32_t events = XCB_INPUT_XI_EVENT_MASK_RAW_KEY_PRESS | XCB_INPUT_XI_EVENT_MASK_RAW_KEY_RELEASE;
    } wanted;
    xcb_input_xi_select_events(&x, xcb_setup_roots_iterator(xcb_get_setup(&x)).data->root, 1, &wanted.head);
    xcb_flush(&x);
    return input->major_opcode;
}

void note_key_taken(std::uint32_t when) { latest_key_taken = when; }

} // namespace zalvor::qt
